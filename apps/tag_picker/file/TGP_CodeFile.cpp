#include "file/TGP_CodeFile.h"

#include <bit>
#include <fstream>

#include "TGP_Texts.h"
#include "base/Archive.h"
#include "brannlib/files/IO_Files.h"

static_assert(std::endian::native == std::endian::little);

namespace TGP {
namespace {
constexpr int HEADER = 45, NAME = 13, TEXT = 26, ENTRY = 34, PAIR = 8, REAL = 8;
constexpr size_t MAX_MainMenu = 9, MAX_SubMenus = 250, MAX_Records = 3500, MAX_Parameters = 8;
constexpr int MAX_Commands = 100;
constexpr char FILL = '~';

std::string Narrow(const StringC& text) {  // one byte a character
  std::string narrow;
  for (const wchar_t c : text.str()) narrow += c < 256 ? char(c) : '?';
  return narrow;
}
StringC Wide(std::string_view text) {
  std::wstring wide;
  for (const char c : text.substr(0, text.find('\0'))) wide += wchar_t(static_cast<unsigned char>(c));
  return StringC(wide);
}

// The file has one byte a letter, and a question mark for what that cannot be. Such texts are kept whole beside it.
class TypedTextsC {
 public:
  explicit TypedTextsC(const StringC& path) : m_path(path) {
    CPI::SystemArchiveC archive(TGP_APP_ID, KEY);
    TextS text;
    if (!archive.Open()) return;
    while (archive.Read(text.path) && archive.Read(text.number) && archive.Read(text.typed)) m_texts.push_back(text);
  }
  StringC Find(int number, const StringC& inFile) const {
    for (const TextS& text : m_texts)
      if (IsOf(text, number) && Wide(Narrow(text.typed)) == inFile) return text.typed;
    return inFile;
  }
  void Keep(int number, const StringC& typed) {
    const bool isKnown = std::erase_if(m_texts, [&](const TextS& text) { return IsOf(text, number); }) > 0;
    const bool isWhole = Wide(Narrow(typed)) == typed;
    if (!isWhole) m_texts.push_back({m_path, number, typed});
    if (isWhole && !isKnown) return;
    CPI::SystemArchiveC archive(TGP_APP_ID, KEY);
    archive.SetVersionNumber(1);
    for (const TextS& text : m_texts) {
      archive.Write(text.path);
      archive.Write(text.number);
      archive.Write(text.typed);
    }
    QTN_ASSERT(archive.Store());
  }

 private:
  static constexpr unsigned KEY = 1;
  struct TextS {
    StringC path;
    int number = 0;
    StringC typed;
  };
  bool IsOf(const TextS& text, int number) const { return text.number == number && text.path == m_path; }
  const StringC m_path;
  std::vector<TextS> m_texts;
};

std::string_view TrimEnd(std::string_view text) {
  text = text.substr(0, text.find('\0'));
  const size_t last = text.find_last_not_of(" \t");
  return text.substr(0, last == text.npos ? 0 : last + 1);
}

class BytesC {  // a run of the file; reading past its end fails
 public:
  explicit BytesC(std::string_view bytes) : m_bytes(bytes) {}
  template <class T>
  bool Get(T& value) {
    std::string_view bytes;
    if (!Get(sizeof(T), bytes)) return false;
    std::memcpy(&value, bytes.data(), sizeof(T));
    return true;
  }
  bool Get(size_t size, std::string_view& out) {
    if (m_bytes.size() < size) return false;
    out = m_bytes.substr(0, size);
    m_bytes.remove_prefix(size);
    return true;
  }
  size_t GetRest() const { return m_bytes.size(); }

 private:
  std::string_view m_bytes;
};

std::optional<std::string> ReadWhole(const StringC& path) {
  std::ifstream file(IO::Path::ToPath(path), std::ios::binary);
  std::string bytes((std::istreambuf_iterator<char>(file)), {});
  if (!file.good() && !file.eof()) return {};
  return bytes;
}
}

const ParameterC& CommandC::Get(size_t number) const {
  static const ParameterC none;
  return number >= 1 && number <= parameters.size() ? parameters[number - 1] : none;
}
int CommandC::GetNumber(size_t number) const {
  const double value = Get(number).real;
  return std::abs(value) < 1e9 ? int(value) : 0;  // NaN is not below anything
}

FileErrorT CodeFileC::Read(const StringC& path) {
  const auto fail = [this](FileErrorT error) { return m_error = error; };
  auto bytes = path.IsEmpty() ? std::nullopt : ReadWhole(path);
  if (!bytes || bytes->size() < size_t(HEADER) || bytes->size() > size_t(INT32_MAX)) return fail(FE_NotOpened);
  CodeFileC read;
  read.m_path = path;
  read.m_bytes = std::move(*bytes);
  const std::string_view whole = read.m_bytes;
  read.m_name = Wide(whole.substr(0, NAME));
  read.m_name.Trim();

  BytesC header(whole.substr(NAME));
  int reserved, procedures, headers, entries, mainMenu, texts;
  header.Get(read.m_realBase);
  header.Get(read.m_stringBase);
  header.Get(reserved);
  for (int* start : {&procedures, &headers, &entries, &mainMenu, &texts}) header.Get(*start);

  // The records of a section, each a run of that size.
  const auto section = [&](int from, int64_t to, int size, size_t most, FileErrorT error, auto take) {
    if (from < HEADER || to < from || to > int64_t(whole.size())) return error;
    const size_t count = size_t(to - from) / size_t(size);
    if (count > most) return error;
    read.m_sections.push_back({from, to});
    for (size_t i = 0; i < count; ++i) take(whole.substr(size_t(from) + i * size_t(size), size_t(size)));
    return FE_None;
  };
  const auto toEntry = [](std::string_view record) {
    BytesC bytes(record.substr(TEXT));
    MenuEntryC entry{.description = Wide(record.substr(0, TEXT))};
    unsigned char isSubMenu = 0;
    bytes.Get(entry.call);
    bytes.Get(isSubMenu);
    entry.isSubMenu = isSubMenu != 0;
    return entry;
  };
  std::vector<std::pair<int, int>> menuRanges;
  std::vector<MenuEntryC> subEntries;
  const auto toPair = [](std::string_view record) {
    BytesC bytes(record);
    std::pair<int, int> pair;
    bytes.Get(pair.first);
    bytes.Get(pair.second);
    return pair;
  };
  if (const auto error = section(mainMenu, texts, ENTRY, MAX_MainMenu, FE_MainMenu,
                                 [&](auto record) { read.m_mainMenu.push_back(toEntry(record)); }))
    return fail(error);
  if (const auto error = section(headers, entries, PAIR, MAX_SubMenus, FE_SubMenus,
                                 [&](auto record) { menuRanges.push_back(toPair(record)); }))
    return fail(error);
  if (const auto error = section(entries, mainMenu, ENTRY, MAX_Records, FE_SubMenuEntries,
                                 [&](auto record) { subEntries.push_back(toEntry(record)); }))
    return fail(error);
  if (const auto error = section(procedures, headers, PAIR, MAX_Records, FE_Procedures,
                                 [&](auto record) { read.m_procedures.push_back(toPair(record)); }))
    return fail(error);
  if (const auto error = section(texts, int64_t(whole.size()), TEXT, MAX_Records, FE_Texts,
                                 [&](auto record) { read.m_texts.push_back(Wide(TrimEnd(record))); }))
    return fail(error);

  for (const auto& [before, count] : menuRanges) {
    if (before < 0 || count < 0 || int64_t(before) + count > int64_t(subEntries.size())) return fail(FE_SubMenus);
    read.m_subMenus.emplace_back(subEntries.begin() + before, subEntries.begin() + before + count);
  }
  for (int procedure = 1; size_t(procedure) <= read.m_procedures.size(); ++procedure)
    if (RangeT place{}; read.ParseCommands(procedure, place)) read.m_sections.push_back(place);
  read.m_error = FE_None;
  *this = std::move(read);
  return FE_None;
}

const std::vector<MenuEntryC>* CodeFileC::GetSubMenu(int number) const {
  return number >= 1 && size_t(number) <= m_subMenus.size() ? &m_subMenus[size_t(number) - 1] : nullptr;
}

std::optional<std::vector<CommandC>> CodeFileC::ReadCommands(int procedure) const {
  RangeT place{};
  return ParseCommands(procedure, place);
}

std::optional<std::vector<CommandC>> CodeFileC::ParseCommands(int procedure, RangeT& place) const {
  const std::string_view whole = m_bytes;
  if (procedure < 1 || size_t(procedure) > m_procedures.size()) return {};
  const auto [position, count] = m_procedures[size_t(procedure) - 1];
  if (position < 1 || size_t(position) > whole.size()) return {};
  BytesC file(whole.substr(size_t(position) - 1));
  std::vector<CommandC> commands;
  for (int i = 0; i < std::min(count, MAX_Commands); ++i) {
    CommandC command;
    unsigned parameters = 0;
    if (!file.Get(command.type) || !file.Get(parameters) || parameters > MAX_Parameters) return {};
    for (unsigned p = 0; p < parameters; ++p) {
      ParameterC parameter;
      if (!file.Get(parameter.dataType)) return {};
      int number = 0;
      switch (parameter.dataType) {
        case DT_StringVar:
        case DT_RealVar:
          if (!file.Get(parameter.position)) return {};
          break;
        case DT_Real:
        case DT_Word:
          if (!file.Get(parameter.real)) return {};
          break;
        case DT_Text:
          if (!file.Get(number)) return {};
          if (number >= 1 && size_t(number) <= m_texts.size()) parameter.text = m_texts[size_t(number) - 1];
          parameter.text.Replace(L"~", L"");
          break;
        default:
          return {};
      }
      command.parameters.push_back(parameter);
    }
    commands.push_back(command);
  }
  place = {position - 1, int64_t(whole.size() - file.GetRest())};
  return commands;
}

// ---- variables

std::optional<CodeFileC::RangeT> CodeFileC::GetVariable(int base, int size, int number) const {
  const int64_t from = int64_t(base) + int64_t(size) * number - (size - 1);
  const RangeT place{from, from + size};
  if (number < 1 || place.from < HEADER || place.to > int64_t(m_bytes.size())) return {};
  for (const RangeT& section : m_sections)
    if (place.from < section.to && section.from < place.to) return {};
  return place;
}
void CodeFileC::WriteAt(int64_t offset, const void* from, size_t size) {
  std::memcpy(m_bytes.data() + offset, from, size);
  std::fstream file(IO::Path::ToPath(m_path), std::ios::binary | std::ios::in | std::ios::out);
  if (!file.seekp(offset) || !file.write(static_cast<const char*>(from), std::streamsize(size)) || !file.flush())
    m_isWritten = false;
}

StringC CodeFileC::GetStringVar(int number) const {
  const auto place = GetVariable(m_stringBase, TEXT, number);
  if (!place) return {};
  std::string text = m_bytes.substr(size_t(place->from), TEXT);
  std::erase(text, FILL);
  const StringC inFile = Wide(text);
  return inFile.Find(L'?') < 0 ? inFile : TypedTextsC(m_path).Find(number, inFile);
}
double CodeFileC::GetRealVar(int number) const {
  const auto place = GetVariable(m_realBase, REAL, number);
  double value = -1;
  if (place) std::memcpy(&value, m_bytes.data() + place->from, REAL);
  return value;
}
bool CodeFileC::SetStringVar(int number, const StringC& text) {
  const auto place = GetVariable(m_stringBase, TEXT, number);
  std::string narrow = Narrow(text);
  narrow.resize(TEXT, FILL);
  if (!place) return false;
  WriteAt(place->from, narrow.data(), TEXT);
  TypedTextsC(m_path).Keep(number, text.Left(TEXT));
  return true;
}
bool CodeFileC::SetRealVar(int number, double value) {
  const auto place = GetVariable(m_realBase, REAL, number);
  if (place) WriteAt(place->from, &value, REAL);
  return place.has_value();
}
}
