#pragma once
#include "base/Std.h"
#include "base/StringC.h"

namespace IO {
// Writes a file that takes the place of an older one when it is whole. For writers that want a path: shapefiles,
// stylesheets, zip, pictures. StreamWriterC does it by itself.
class ReplaceFileC {
 public:
  // Without Commit the new file goes, and the old one stays.
  explicit ReplaceFileC(const StringC& target);
  ~ReplaceFileC();
  ReplaceFileC(const ReplaceFileC&) = delete;
  ReplaceFileC& operator=(const ReplaceFileC&) = delete;
  // Where to write: in the same folder with the same extension, under a name that no listing shows.
  const StringC& GetPath() const;
  // On the device before it takes the place. False: the old file is untouched, as when it is read-only.
  bool Commit();

 private:
  std::filesystem::path m_target;
  StringC m_path;
  bool m_done = false;
};
}
