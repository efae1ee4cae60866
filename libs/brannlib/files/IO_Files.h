#pragma once
#include "base/Std.h"
#include "base/StringC.h"

namespace IO {
// "StreamReaderC", "Opening file failed."; what() gives both
struct IOException : std::exception {
  IOException() = default;
  IOException(const StringC& source, const StringC& message);
  const char* what() const noexcept override;
  StringC Source, Message;

 private:
  mutable std::string m_what;
};

namespace Path {
// exactly one separator at the seam; one part empty: the other one
StringC Combine(const StringC& folder, const StringC& name);
// after, before the last separator
StringC GetFileName(const StringC& path);
StringC GetDirectoryName(const StringC& path);
// ".xml", dot included; "" without a dot or when it is the last character
StringC GetExtension(const StringC& path);
StringC GetFileNameWithoutExtension(const StringC& path);  // up to the LAST dot: a.b.c is a.b
bool IsValidFileName(const StringC& name);
StringC NormalizeFileName(const StringC& name);  // a name that is valid; bad characters become '_'
// * any run, ? one character; case is ignored, *.* also finds names without a dot
bool Matches(const StringC& name, const StringC& wildcard);
bool IsSeparator(wchar_t);
std::filesystem::path ToPath(const StringC&);
StringC GetFileNameOfPath(const std::filesystem::path&);
}

namespace File {
bool Exists(const StringC&);                              // a regular file
bool Delete(const StringC&, bool clearReadOnly = false);  // true when it is gone, also when there was none
// refuses an existing target unless told to replace it
bool Copy(const StringC& from, const StringC& to, bool overwrite = false);
bool Move(const StringC& from, const StringC& to);  // refuses an existing target; works between devices
bool Create(const StringC&);                        // empty file; an existing one is emptied
// 0 on error; 0x80 file, 0x10 folder, 0x01 read-only
uint64_t GetSize(const StringC&);
double GetLastWriteTime(const StringC&);
unsigned GetAttributes(const StringC&);
}

namespace Directory {
// with parents; true when it is there afterwards
bool Exists(const StringC&);
bool CreateDirectory(const StringC&);
bool DeleteAll(const StringC&);  // with everything in it
// false when any file was not copied
bool Move(const StringC& from, const StringC& to);
bool Copy(const StringC& from, const StringC& to);
// full paths, sorted by name; missing folder: empty
std::vector<StringC> GetFiles(const StringC& folder, const StringC& wildcard, bool recursive = false);
uint64_t GetSize(const StringC&);
// the app's resource files into a device folder (default: stylesheets of device 1)
void CopyNewerFiles(const StringC& wildcard, const StringC& target = {});
}

namespace Utils {
enum FolderT {
  F_Root = 0,
  F_Data = 1,
  F_Codes = 2,
  F_Rlx = 3,
  F_Stylesheets = 4,
  F_MeasJob = 5,
  F_RoadJob = 6,
  F_RailJob = 7,
  F_TunnelJob = 8,
  F_DataJob = 9
};

// 5 to 9 ignore the device; unknown kinds count as 1; "" when absent
StringC GetFolderPath(unsigned device, unsigned kind);
StringC GetSpecialFolderPath(unsigned kind);  // 0 to 4 on the default device; 5 to 9: that job's own folder
// "Data" or "Data/Inventory" of a device, made when missing
StringC GetDataFolder(unsigned device, const StringC& sub = {});
StringC GetDeviceFolder(unsigned device);    // same as kind 1
unsigned GetDeviceCPI(const StringC& path);  // device a path lies on, 0 for none
// null on failure
using FileT = std::unique_ptr<std::FILE, int (*)(std::FILE*)>;
FileT OpenFile(const StringC& path, const StringC& mode);
}

// apps write IO::F_MeasJob
using Utils::FolderT;
using enum Utils::FolderT;
}
