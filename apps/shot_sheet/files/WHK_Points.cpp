#include "files/WHK_Points.h"

#include "brannlib/files/IO_TextRecord.h"
#include "files/WHK_Units.h"
#include "measure/IdGenerator.h"

namespace WHK {
namespace {
constexpr int EVENT_Points = 1;

// In the quotation marks that the office has put around it.
std::string Quote(StringC name) {
  name.Replace(L"\"", L"\"\"");
  return '"' + EncodeText(name) + '"';
}
}

bool IsPointName(const StringC& name) {
  const std::wstring& letters = name.str();
  return !letters.empty() && std::none_of(letters.begin(), letters.end(), [](wchar_t c) {
    return c < 0x20 || c == 0x7f || c == L',' || c == L';' || c == L'"';
  });
}

StringC GetNextName(const StringC& name) {
  std::wstring letters = name.str();
  if (letters.empty()) return L"1";
  StringC next;
  wchar_t& last = letters.back();
  if (last >= L'0' && last <= L'9') return ABL::IdGeneratorC::Increment(name, next) ? next : StringC();
  if (last == L'Z' || last == L'z') {
    last = last == L'Z' ? L'A' : L'a';
    letters += last;
  } else {
    do ++last;
    while (std::wcschr(L"*?\"<>|\\/,;", last));  // what a line for ids would not take
  }
  return letters.size() <= size_t(ABL::PointIdModelC::MAX_ID) ? StringC(letters) : StringC();
}

bool CsvPointC::IsEmpty() const { return Name.IsEmpty() || !std::isfinite(Easting) || !std::isfinite(Northing); }

bool CsvPointCollectionC::ReadFrom(const StringC& tieFile, const StringC& traverseFile) {
  auto fresh = std::make_unique<FilesS>();
  fresh->names[PF_Tie - 1] = tieFile;
  fresh->names[PF_Traverse - 1] = traverseFile;
  if (!Read(*fresh, PF_Traverse) || !Read(*fresh, PF_Tie)) return false;
  m_files = std::move(fresh);
  m_notifier.Notify(EVENT_Points);
  return true;
}

bool CsvPointCollectionC::Read(FilesS& files, PointFileKindT kind) {
  const StringC& name = files.names[kind - 1];
  if (name.IsEmpty()) return true;
  const auto take = [&](const IO::TextRecordC& row, int) {
    CsvPointC point{row.GetText(0), name};
    if (point.Name.IsEmpty()) return false;
    double* const values[] = {&point.Easting, &point.Northing, &point.Height};
    for (int i = 0; i < 3; ++i)
      if (row.GetNumber(i + 1, *values[i]) != IO::TextRecordC::FT_Ok) return false;
    Add(files, std::move(point), kind);
    return true;
  };
  std::vector<int> rejected;
  const IO::ReadResultT result = IO::ReadRecords(GetDataPath(name), {.minFields = 4}, take, nullptr, &rejected);
  files.skipped[kind - 1] = int(rejected.size());
  return result == IO::RR_Done || result == IO::RR_EmptyFile;
}

void CsvPointCollectionC::Add(FilesS& files, CsvPointC point, PointFileKindT kind) {
  ++files.counts[kind - 1];
  const CsvPointC& kept = files.points.emplace_back(std::move(point));
  const auto [place, isNew] = files.byName.try_emplace(kept.Name);
  NameS& entry = place->second;
  if (kind == PF_Traverse)
    entry.station = &kept;
  else if (!entry.tie)
    entry.tie = &kept;
  if (!isNew) return;
  entry.index = files.order.size();
  files.order.push_back(&entry);
}

int CsvPointCollectionC::GetSkippedCount(PointFileKindT kind) const { return m_files->skipped[kind - 1]; }
const StringC& CsvPointCollectionC::GetFilename(PointFileKindT kind) const { return m_files->names[kind - 1]; }

bool CsvPointCollectionC::Write(AdditionsC& additions, const CsvPointC& point) const {
  const bool isPlain = IsPointName(point.Name);
  if (!isPlain && !Find(point.Name, PF_Tie)) return false;
  if (point.IsEmpty() || !std::isfinite(point.Height)) return false;
  std::string row = isPlain ? EncodeText(point.Name) : Quote(point.Name);
  for (const double value : {point.Easting, point.Northing, point.Height}) row += ',' + FormatNumber(value, 3);
  return additions.Append(GetFilename(PF_Traverse), row + "\r\n");
}

void CsvPointCollectionC::Add(CsvPointC point) {
  point.Filename = GetFilename(PF_Traverse);
  Add(*m_files, std::move(point), PF_Traverse);
  m_notifier.Notify(EVENT_Points);
}

bool CsvPointCollectionC::AppendPoint(const CsvPointC& point) {
  AdditionsC additions;
  if (!Write(additions, point)) return false;
  additions.Keep();
  Add(point);
  return true;
}

StringC CsvPointCollectionC::GetNewName() const {
  StringC name;
  for (int number = GetCount(PF_Traverse) + 1; name.IsEmpty() || Find(name); ++number)
    name = m_prefix + StringC(std::to_wstring(number));
  return name;
}

const CsvPointC* CsvPointCollectionC::Find(const StringC& name, int kind) const {
  const auto found = m_files->byName.find(name);
  if (found == m_files->byName.end()) return nullptr;
  const NameS& entry = found->second;
  if (kind == PF_Traverse) return entry.station;
  return entry.tie || kind == PF_Tie ? entry.tie : entry.station;
}

int CsvPointCollectionC::GetCount(int kind) const {
  return kind == PF_Any ? int(m_files->order.size()) : m_files->counts[kind - 1];
}
const CsvPointC& CsvPointCollectionC::GetAt(size_t index) const {
  const NameS& entry = *m_files->order.at(index);
  return entry.tie ? *entry.tie : *entry.station;
}
std::optional<size_t> CsvPointCollectionC::GetIndex(const StringC& name) const {
  const auto found = m_files->byName.find(name);
  return found == m_files->byName.end() ? std::nullopt : std::optional(found->second.index);
}
}
