#include "design/Scan.h"

namespace SIO {
namespace {
constexpr const wchar_t* FOLDER = L"Scans";

std::filesystem::path GetJobFolder(ODM::DbDatabaseC& job) {
  return (job.GetPath() + job.GetJob()->GetSubFolder()).ToPath();
}

// The last part of a path as a name that leads nowhere else.
StringC GetLast(StringC path) {
  path.TrimRight(L"/\\");
  const size_t separator = path.str().find_last_of(L"/\\");
  StringC name = path.Mid(separator == std::wstring::npos ? 0 : int(separator) + 1);
  name.ReplaceInvalidFileChars();
  return name;
}
}

std::filesystem::path GetScanPath(ODM::DbDatabaseC& job, const SDI::ScanC& scan) {
  const StringC folder = GetLast(scan.GetScanDataFilePath());
  return GetJobFolder(job) / (folder.IsEmpty() ? StringC(FOLDER) : folder).ToPath() /
         GetLast(scan.GetScanDataFileName()).ToPath();
}

StringC MakeScanFileName(ODM::DbDatabaseC& job, const StringC& scanName) {
  StringC stem = scanName;
  stem.ReplaceInvalidFileChars();
  StringC name = stem + StringC(L".sdb");
  for (int number = 2; std::filesystem::exists(GetJobFolder(job) / FOLDER / name.ToPath()); ++number)
    name = StringC::Formatted(L"%s-%d.sdb", stem, number);
  return name;
}
}
