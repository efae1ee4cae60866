#include "brannlib/files/IO_Files.h"

#include <fcntl.h>
#include <unistd.h>

#include "app/AppSystemInfo.h"
#include "base/Cpi.h"
#include "base/SafeFile.h"
#include "base/Txt.h"
#include "base/Zeta.h"
#include "brannlib/files/IO_ReplaceFile.h"
#include "brannlib/run/UTLEx_ThisApp.h"

namespace fs = std::filesystem;

namespace IO {
IOException::IOException(const StringC& source, const StringC& message) : Source(source), Message(message) {}
const char* IOException::what() const noexcept {
  m_what = (Source + L": " + Message).ToUtf8();
  return m_what.c_str();
}

namespace Path {
namespace {
int LastSeparator(const StringC& path) { return static_cast<int>(path.str().find_last_of(L"/\\")); }

constexpr std::size_t LONGEST_NAME = 255;  // bytes

// Names of devices on the computers that the cards go into, also with an extension.
bool IsDeviceName(const StringC& name) {
  StringC stem = name.Left(name.Find(L'.') < 0 ? name.GetLength() : name.Find(L'.'));
  stem.TrimRight();
  stem.MakeUpper();
  static const std::set<StringC> words = {L"AUX", L"CON", L"NUL", L"PRN", L"CLOCK$"};
  const bool numbered = stem.GetLength() == 4 && (stem.Left(3) == L"COM" || stem.Left(3) == L"LPT");
  return words.contains(stem) || (numbered && stem.GetAt(3) >= L'1' && stem.GetAt(3) <= L'9');
}

bool IsBadChar(wchar_t c) {
  return c < 0x20 || (c >= 0x7F && c < 0xA0) || std::wcschr(L"\"*/:<>?\\|", c) || (c >= 0xD800 && c < 0xE000) ||
         c > 0x10FFFF;
}
bool IsBadEnd(wchar_t c) { return c == L'.' || c == L' '; }
}

StringC Combine(const StringC& folder, const StringC& name) {
  if (folder.IsEmpty() || name.IsEmpty()) return folder + name;
  StringC left = folder, right = name;
  left.TrimRight(L"/\\");
  right.TrimLeft(L"/\\");
  return left + L"/" + right;
}

StringC GetFileName(const StringC& path) { return path.Mid(LastSeparator(path) + 1); }
StringC GetDirectoryName(const StringC& path) { return path.Left(std::max(LastSeparator(path), 0)); }

StringC GetExtension(const StringC& path) {
  const StringC name = GetFileName(path);
  const int dot = name.ReverseFind(L'.');
  return dot < 0 || dot == name.GetLength() - 1 ? StringC() : name.Mid(dot);
}

StringC GetFileNameWithoutExtension(const StringC& path) {
  const StringC name = GetFileName(path);
  const int dot = name.ReverseFind(L'.');
  return dot < 0 ? name : name.Left(dot);
}

bool IsValidFileName(const StringC& name) {
  const std::wstring& text = name.str();
  return !text.empty() && std::none_of(text.begin(), text.end(), IsBadChar) && !IsBadEnd(text.front()) &&
         !IsBadEnd(text.back()) && !IsDeviceName(name) && name.ToUtf8().size() <= LONGEST_NAME;
}

StringC NormalizeFileName(const StringC& name) {
  std::wstring text = name.str();
  std::replace_if(text.begin(), text.end(), IsBadChar, L'_');
  if (IsDeviceName(StringC(text))) text.insert(text.begin(), L'_');
  const std::size_t extension = std::min(text.rfind(L'.'), text.size());
  std::wstring stem = text.substr(0, extension), end = text.substr(extension);
  while (StringC(stem + end).ToUtf8().size() > LONGEST_NAME) (stem.empty() ? end : stem).pop_back();
  text = stem + end;
  if (text.empty()) return L"_";
  if (IsBadEnd(text.front())) text.front() = L'_';
  if (IsBadEnd(text.back())) text.back() = L'_';
  return text;
}

bool Matches(const StringC& name, const StringC& wildcard) {
  StringC text = name, pattern = wildcard;
  text.MakeLower();
  pattern.MakeLower();
  const std::wstring &t = text.str(), &p = pattern.str();
  std::size_t i = 0, k = 0, star = p.npos, resume = 0;
  while (true) {
    if (k < p.size() && p[k] == L'*') {
      star = k++;
      resume = i;
    } else if (k < p.size() && i < t.size() && (p[k] == L'?' || p[k] == t[i])) {
      ++i, ++k;
    } else if (k < p.size() && i == t.size() && p[k] == L'.') {
      ++k;
    } else if (k == p.size() && i == t.size()) {
      return true;
    } else if (star != p.npos && resume < t.size()) {
      i = ++resume;
      k = star + 1;
    } else {
      return false;
    }
  }
}

bool IsSeparator(wchar_t c) { return c == L'/' || c == L'\\'; }
fs::path ToPath(const StringC& path) { return path.ToPath(); }
StringC GetFileNameOfPath(const fs::path& path) { return StringC::FromPath(path.filename()); }
}

namespace File {
bool Exists(const StringC& path) {
  std::error_code error;
  return fs::is_regular_file(path.ToPath(), error);
}

bool Delete(const StringC& path, bool clearReadOnly) {
  std::error_code error;
  const fs::path file = path.ToPath();
  const fs::file_status status = fs::symlink_status(file, error);
  if (!fs::exists(status)) return true;
  if (fs::is_directory(status)) return false;
  if (GetAttributes(path) & 1) {
    if (!clearReadOnly) return false;
    fs::permissions(file, fs::perms::owner_write, fs::perm_options::add, error);
  }
  return fs::remove(file, error);
}

bool Copy(const StringC& from, const StringC& to, bool overwrite) {
  if (!Exists(from) || to.IsEmpty() || Directory::Exists(to) || (!overwrite && Exists(to))) return false;
  std::error_code error;
  ReplaceFileC target(to);
  const fs::path fresh = target.GetPath().ToPath();
  if (!fs::copy_file(from.ToPath(), fresh, error) || GetSize(from) != GetSize(target.GetPath())) return false;
  fs::permissions(fresh, fs::perms::owner_write, fs::perm_options::add, error);
  fs::last_write_time(fresh, fs::last_write_time(from.ToPath(), error), error);
  return target.Commit();
}

bool Move(const StringC& from, const StringC& to) {
  std::error_code error;
  if (!Exists(from) || to.IsEmpty() || fs::exists(to.ToPath(), error)) return false;
  fs::rename(from.ToPath(), to.ToPath(), error);
  if (!error) return true;
  if (error != std::errc::cross_device_link || !Copy(from, to)) return false;
  if (Delete(from, true)) return true;
  Delete(to);
  return false;
}

bool Create(const StringC& path) {
  ReplaceFileC target(path);
  return Utils::OpenFile(target.GetPath(), L"wb") && target.Commit();
}

uint64_t GetSize(const StringC& path) {
  std::error_code error;
  const auto size = fs::file_size(path.ToPath(), error);
  return error ? 0 : size;
}

double GetLastWriteTime(const StringC& path) {
  std::error_code error;
  const auto time = fs::last_write_time(path.ToPath(), error);
  return error ? 0 : ZETA::FromFileTime(time);
}

unsigned GetAttributes(const StringC& path) {
  std::error_code error;
  const fs::file_status status = fs::status(path.ToPath(), error);
  if (error || !fs::exists(status)) return 0;
  const bool readOnly = (status.permissions() & fs::perms::owner_write) == fs::perms::none;
  return (fs::is_directory(status) ? 0x10 : 0x80) | (readOnly ? 0x01 : 0);
}
}

namespace Directory {
bool Exists(const StringC& path) {
  std::error_code error;
  return fs::is_directory(path.ToPath(), error);
}

bool CreateDirectory(const StringC& path) {
  std::error_code error;
  fs::create_directories(path.ToPath(), error);
  return Exists(path);
}

bool DeleteAll(const StringC& path) {
  std::error_code error;
  return !path.IsEmpty() && fs::remove_all(path.ToPath(), error) > 0 && !error;
}

bool Move(const StringC& from, const StringC& to) {
  std::error_code error;
  if (!Exists(from) || to.IsEmpty() || fs::exists(to.ToPath(), error)) return false;
  fs::rename(from.ToPath(), to.ToPath(), error);
  if (!error) return true;
  if (error != std::errc::cross_device_link) return false;
  const StringC fresh = StringC::FromPath(BSS::HiddenBeside(to.ToPath()));
  if (!Copy(from, fresh)) {
    DeleteAll(fresh);
    return false;
  }
  fs::rename(fresh.ToPath(), to.ToPath(), error);
  return !error && DeleteAll(from);
}

bool Copy(const StringC& from, const StringC& to) {
  std::error_code error;
  const fs::path source = fs::weakly_canonical(from.ToPath(), error), target = fs::weakly_canonical(to.ToPath(), error);
  const bool inside = std::mismatch(source.begin(), source.end(), target.begin(), target.end()).first == source.end();
  if (!Exists(from) || inside || !CreateDirectory(to)) return false;
  bool all = true;
  for (fs::directory_iterator i(from.ToPath(), error), end; !error && i != end; i.increment(error)) {
    if (BSS::IsHidden(i->path())) continue;
    const StringC entry = StringC::FromPath(i->path()), copy = Path::Combine(to, Path::GetFileNameOfPath(i->path()));
    if (i->is_symlink() && (Exists(entry) || !BSS::LiesIn(i->path(), from.ToPath()))) continue;
    all = (Exists(entry) ? Copy(entry, copy) : File::Exists(copy) || File::Copy(entry, copy)) && all;
  }
  return all && !error;
}

std::vector<StringC> GetFiles(const StringC& folder, const StringC& wildcard, bool recursive) {
  std::vector<StringC> files;
  std::error_code error;
  for (fs::directory_iterator i(folder.ToPath(), error), end; !error && i != end; i.increment(error)) {
    if (BSS::IsHidden(i->path())) continue;
    const StringC path = StringC::FromPath(i->path());
    std::error_code ignored;
    if (recursive && !i->is_symlink(ignored) && i->is_directory(ignored)) {
      const auto below = GetFiles(path, wildcard, true);
      files.insert(files.end(), below.begin(), below.end());
    } else if (File::Exists(path) && Path::Matches(Path::GetFileNameOfPath(i->path()), wildcard)) {
      files.push_back(path);
    }
  }
  std::vector<std::pair<StringC, StringC>> sorted;
  for (StringC& path : files) {
    StringC name = Path::GetFileNameWithoutExtension(path);
    name.MakeLower();
    sorted.emplace_back(std::move(name), std::move(path));
  }
  std::ranges::sort(sorted);
  std::ranges::transform(sorted, files.begin(), [](auto& file) { return std::move(file.second); });
  return files;
}

uint64_t GetSize(const StringC& folder) {
  uint64_t size = 0;
  for (const StringC& file : GetFiles(folder, L"*", true)) size += File::GetSize(file);
  return size;
}

void CopyNewerFiles(const StringC& wildcard, const StringC& target) {
  const fs::path resources = RSC::AppResourceFolder(UTLEx::ThisAppC::Id());
  const StringC folder = target.IsEmpty() ? Utils::GetFolderPath(CPI::deviceLocalMemory, Utils::F_Stylesheets) : target;
  if (resources.empty()) return;
  for (const StringC& srcFile : GetFiles(StringC::FromPath(resources), wildcard)) {
    const StringC fmtFile = Path::Combine(folder, Path::GetFileName(srcFile));
    if (File::Exists(fmtFile)) {
      if (File::GetLastWriteTime(srcFile) <= File::GetLastWriteTime(fmtFile)) continue;
      std::error_code error;  // the app's own files may be write-protected
      fs::permissions(fmtFile.ToPath(), fs::perms::owner_write, fs::perm_options::add, error);
    }
    if (!File::Copy(srcFile, fmtFile, true)) QTN_REPORT("IO::File::Copy(srcFile, fmtFile)");
  }
}
}

namespace Utils {
namespace {
StringC GetJobFolder(unsigned kind) {
  using RolesT = ABL::AppSystemInfoC;
  static const std::map<unsigned, RolesT::JobModeT> roles = {{F_MeasJob, RolesT::JM_MeasJob},
                                                             {F_RoadJob, RolesT::JM_RoadJob},
                                                             {F_RailJob, RolesT::JM_RailJob},
                                                             {F_TunnelJob, RolesT::JM_TunnelJob},
                                                             {F_DataJob, RolesT::JM_DataJob}};
  if (ODM::DbDatabaseC* job = RolesT::Instance()->GetJobDatabase(roles.at(kind)))
    return Path::Combine(Path::Combine(job->GetPath(), job->GetJob()->GetSubFolder()), L"/");
  StringC jobs;
  CPI::Sensor()->GetPath(CPI::deviceLocalMemory, CPI::ftAddJobs, jobs);
  return jobs;
}
}

StringC GetFolderPath(unsigned device, unsigned kind) {
  if (kind >= F_MeasJob && kind <= F_DataJob) return GetJobFolder(kind);
  StringC path;
  CPI::Sensor()->GetPath(device, kind > F_DataJob ? CPI::ftUserAscii : static_cast<int>(kind), path);
  return path;
}

StringC GetSpecialFolderPath(unsigned kind) { return GetFolderPath(ABL::AppSystemInfoC::GetDefaultDevice(), kind); }

StringC GetDataFolder(unsigned device, const StringC& sub) {
  const StringC data = GetFolderPath(device, F_Data);
  if (data.IsEmpty() || sub.IsEmpty()) return data;
  const StringC folder = Path::Combine(data, sub);
  return Directory::CreateDirectory(folder) ? Path::Combine(folder, L"/") : StringC();
}

StringC GetDeviceFolder(unsigned device) { return GetFolderPath(device, F_Data); }

unsigned GetDeviceCPI(const StringC& path) {
  std::error_code error;
  const fs::path place = fs::weakly_canonical(path.ToPath(), error);
  for (const unsigned device :
       {CPI::deviceLocalMemory, CPI::deviceSystemMemory, CPI::deviceSDCard, CPI::deviceUSB, CPI::deviceCard2}) {
    StringC name;
    if (!CPI::Sensor()->GetPath(device, CPI::ftRoot, name)) continue;
    const fs::path root = fs::weakly_canonical(name.ToPath(), error).lexically_normal();
    const fs::path relative = place.lexically_relative(root);
    if (!relative.empty() && *relative.begin() != "..") return device;
  }
  return 0;
}

FileT OpenFile(const StringC& path, const StringC& mode) {
  std::FILE* file = path.IsEmpty() ? nullptr : std::fopen(path.ToPath().c_str(), (mode.ToAscii() + "e").c_str());
  return FileT(file, [](std::FILE* open) { return open ? std::fclose(open) : 0; });
}
}
}
