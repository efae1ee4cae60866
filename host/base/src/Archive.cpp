#include "base/Archive.h"

#include <charconv>

#include "Root.h"
#include "base/Log.h"
#include "base/SafeFile.h"
#include "base/TestHost.h"

namespace CPI {
namespace {
constexpr unsigned CURRENT_SET_KEY = 1;  // of the host's own system archive
const StringC DEFAULT_SET = L"Default";
constexpr const char* SYSTEM_FOLDER = "system";

std::optional<StringC>& CachedSet() {
  static auto* name = new std::optional<StringC>;
  return *name;
}

const StringC& CurrentSet() {
  auto& name = CachedSet();
  if (!name) {
    name = DEFAULT_SET;
    SystemArchiveC archive(0, CURRENT_SET_KEY);
    if (archive.Open()) archive.Read(*name);
  }
  return *name;
}

StringC FolderName(StringC set) {
  set.ReplaceInvalidFileChars();
  return set;
}

std::string Escape(const std::string& text) {
  std::string line;
  for (const char c : text) {
    if (c == '\\')
      line += "\\\\";
    else if (c == '\n')
      line += "\\n";
    else
      line += c;
  }
  return line;
}

std::string Unescape(std::string_view line) {
  std::string text;
  for (std::size_t i = 0; i < line.size(); ++i) {
    if (line[i] == '\\' && i + 1 < line.size())
      text += line[++i] == 'n' ? '\n' : line[i];
    else
      text += line[i];
  }
  return text;
}

std::string ToLine(const StringC& v) { return "s " + Escape(v.ToUtf8()); }
std::string ToLine(std::int64_t v) { return "i " + std::to_string(v); }
std::string ToLine(std::uint64_t v) { return "u " + std::to_string(v); }
template <class T>
std::string ToLine(T v) {
  char text[64];
  const auto end = std::to_chars(text, text + sizeof text, v, std::chars_format::hex).ptr;
  return (std::is_same_v<T, float> ? "f " : "d ") + std::string(text, end);
}

template <class T, class... FormatT>
std::optional<T> ToNumber(std::string_view text, FormatT... format) {
  T value{};
  const auto [end, error] = std::from_chars(text.data(), text.data() + text.size(), value, format...);
  if (error != std::errc() || end != text.data() + text.size()) return {};
  return value;
}
}

// Where records are kept.
class RecordsC {
 public:
  using RecordT = ArchiveC::RecordT;
  using KeyT = std::pair<unsigned, unsigned>;

  static std::map<KeyT, RecordT>& Temporary() {
    static auto* records = new std::map<KeyT, RecordT>;
    return *records;
  }

  static std::filesystem::path FileOf(const ArchiveC& a) {
    const std::string folder = a.m_place == ArchiveC::System ? SYSTEM_FOLDER : FolderName(CurrentSet()).ToUtf8();
    return BSS::RootFolder() / "config" / folder / (std::to_string(a.m_appId) + "-" + std::to_string(a.m_key) + ".txt");
  }

  static std::string ToText(const RecordT& record) {
    std::string text = "v " + std::to_string(record.version) + "\n";
    for (const auto& value : record.values) text += std::visit([](const auto& v) { return ToLine(v); }, value) + "\n";
    return text;
  }

  static std::optional<RecordT> FromText(std::string_view text) {
    std::optional<RecordT> record;
    while (!text.empty()) {
      const std::size_t end = text.find('\n');
      if (end == text.npos || end < 2) return {};
      const std::string_view value = text.substr(2, end - 2);
      if (!record) {
        const auto version = ToNumber<unsigned long>(value);
        if (text.front() != 'v' || !version) return {};
        record = RecordT{*version, {}};
      } else if (auto read = ToValue(text.front(), value)) {
        record->values.push_back(std::move(*read));
      } else {
        return {};
      }
      text.remove_prefix(end + 1);
    }
    return record;
  }

 private:
  static std::optional<ArchiveC::ValueT> ToValue(char type, std::string_view text) {
    switch (type) {
      case 'i':
        return ToNumber<std::int64_t>(text);
      case 'u':
        return ToNumber<std::uint64_t>(text);
      case 'f':
        return ToNumber<float>(text, std::chars_format::hex);
      case 'd':
        return ToNumber<double>(text, std::chars_format::hex);
      case 's':
        return StringC::FromUtf8(Unescape(text));
      default:
        return {};
    }
  }
};

static const bool resetWithTests = [] {
  BSS::TestHostC::AtReset([] {
    RecordsC::Temporary().clear();
    CachedSet().reset();
  });
  return true;
}();

ArchiveC::ArchiveC() = default;
ArchiveC::ArchiveC(PlaceT place, unsigned appId, unsigned key) : m_place(place), m_appId(appId), m_key(key) {}
ArchiveC::~ArchiveC() = default;

bool ArchiveC::Open() {
  m_next = 0;
  m_writing = false;
  if (m_place == Nowhere) return m_record.has_value();
  m_record.reset();
  if (m_place == Temporary) {
    const auto found = RecordsC::Temporary().find({m_appId, m_key});
    if (found != RecordsC::Temporary().end()) m_record = found->second;
  } else if (const auto text = BSS::ReadFile(RecordsC::FileOf(*this))) {
    m_record = RecordsC::FromText(*text);
    if (!m_record)
      LOG::ChannelC::Get("Vireo").Write(LOG::Warning, "Settings %u-%u are damaged and left out", m_appId, m_key);
  }
  return m_record.has_value();
}

bool ArchiveC::GetVersionNumber(unsigned long* v) {
  if (!m_record) return false;
  *v = m_record->version;
  return true;
}

bool ArchiveC::SetVersionNumber(unsigned long v) {
  m_record = RecordT{v, {}};
  m_next = 0;
  return m_writing = true;
}

const ArchiveC::ValueT* ArchiveC::Peek() const { return m_writing || IsAtEnd() ? nullptr : &m_record->values[m_next]; }

bool ArchiveC::Append(ValueT value) {
  if (!m_writing) return false;
  m_record->values.push_back(std::move(value));
  return true;
}

bool ArchiveC::Store() {
  if (!m_writing || m_place == Nowhere) return false;
  if (m_place != Temporary) return BSS::WritePrivateFileSafely(RecordsC::FileOf(*this), RecordsC::ToText(*m_record));
  RecordsC::Temporary()[{m_appId, m_key}] = *m_record;
  return true;
}

bool ArchiveC::IsAtEnd() const { return !m_record || m_next >= m_record->values.size(); }

ConfigSetArchiveC::ConfigSetArchiveC(unsigned appId, unsigned key) : ArchiveC(ConfigSet, appId, key) {}
SystemArchiveC::SystemArchiveC(unsigned appId, unsigned key) : ArchiveC(System, appId, key) {}
TemporaryArchiveC::TemporaryArchiveC(unsigned appId, unsigned key) : ArchiveC(Temporary, appId, key) {}

OBS::SubjectC& ConfigSetArchiveC::GetSubject() {
  static auto* subject = new OBS::SubjectC;
  return *subject;
}

bool ConfigSetArchiveC::SelectSet(const StringC& name) {
  if (name == CurrentSet()) return true;
  if (name.IsEmpty() || FolderName(name) == StringC(SYSTEM_FOLDER)) return false;
  SystemArchiveC archive(0, CURRENT_SET_KEY);
  if (!archive.SetVersionNumber(1) || !archive.Write(name) || !archive.Store()) return false;
  CachedSet() = name;
  GetSubject().Notify(0, 65534);
  return true;
}
}
