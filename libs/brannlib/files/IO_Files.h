#pragma once
#include "base/Std.h"
#include "base/StringC.h"

namespace IO {
// What the readers and writers of files throw. what() gives source and message: "StreamReaderC: Opening file failed."
struct IOException : std::exception {
  IOException() = default;
  IOException(const StringC& source, const StringC& message);
  const char* what() const noexcept override;
  StringC Source, Message;

 private:
  mutable std::string m_what;
};

namespace Path {
// With exactly one separator at the seam. One part empty: the other one.
StringC Combine(const StringC& folder, const StringC& name);
StringC GetFileName(const StringC& path);       // behind the last separator
StringC GetDirectoryName(const StringC& path);  // before it, without the separator
// ".xml", with its dot; "" without a dot or when that is the last character
StringC GetExtension(const StringC& path);
StringC GetFileNameWithoutExtension(const StringC& path);  // up to the LAST dot: a.b.c is a.b
bool IsValidFileName(const StringC& name);
StringC NormalizeFileName(const StringC& name);  // a name that is valid; bad characters become '_'
// * stands for any run, ? for one character. Case is ignored; *.* also finds names without a dot.
bool Matches(const StringC& name, const StringC& wildcard);
bool IsSeparator(wchar_t);
std::filesystem::path ToPath(const StringC&);
StringC GetFileNameOfPath(const std::filesystem::path&);
}

namespace File {
bool Exists(const StringC&);  // a regular file
// True when it is gone, also when there was none.
bool Delete(const StringC&, bool clearReadOnly = false);
// Refuses an existing target unless told to replace it.
bool Copy(const StringC& from, const StringC& to, bool overwrite = false);
// Refuses an existing target. Works between devices.
bool Move(const StringC& from, const StringC& to);
bool Create(const StringC&);              // an empty file; an existing one is emptied
uint64_t GetSize(const StringC&);         // 0 on error, as with the next two
double GetLastWriteTime(const StringC&);  // days, local time
unsigned GetAttributes(const StringC&);   // 0x80 file, 0x10 folder, 0x01 read-only
}

namespace Directory {
bool Exists(const StringC&);
bool CreateDirectory(const StringC&);  // with its parents; true when it is there afterwards
bool DeleteAll(const StringC&);        // with everything in it
// Move and Copy: false when any file was not copied. Links to folders, and those that lead out, are no part of the
// folder. Copy leaves the files that the target has already.
bool Move(const StringC& from, const StringC& to);
bool Copy(const StringC& from, const StringC& to);
// Full paths, sorted by name. A missing folder has none.
std::vector<StringC> GetFiles(const StringC& folder, const StringC& wildcard, bool recursive = false);
uint64_t GetSize(const StringC&);
// The app's resource files into a device folder, by default into the stylesheets of device 1.
void CopyNewerFiles(const StringC& wildcard, const StringC& target = {});
}

namespace Utils {
// The folders of a device, and those of the jobs in use.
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

// With a separator at its end; "" when the device is missing. F_MeasJob and what follows ignore the device; unknown
// kinds count as F_Data.
StringC GetFolderPath(unsigned device, unsigned kind);
// F_Root to F_Stylesheets on the default device, the others as above.
StringC GetSpecialFolderPath(unsigned kind);
// "Data", or "Data/Inventory" with sub; made when missing
StringC GetDataFolder(unsigned device, const StringC& sub = {});
StringC GetDeviceFolder(unsigned device);    // the same as F_Data
unsigned GetDeviceCPI(const StringC& path);  // the device that a path lies on; 0: on none

// A file that closes itself. Null: it could not be opened.
using FileT = std::unique_ptr<std::FILE, int (*)(std::FILE*)>;
FileT OpenFile(const StringC& path, const StringC& mode);
}

using Utils::FolderT;  // IO::F_MeasJob
using enum Utils::FolderT;
}
