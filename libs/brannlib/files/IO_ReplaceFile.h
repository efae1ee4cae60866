#pragma once
#include "base/Std.h"
#include "base/StringC.h"

namespace IO {
// for writers that are not streams of ours: shapelib, libxslt, zip, images
class ReplaceFileC {
 public:
  // without Commit: the new file goes, the old one stays
  explicit ReplaceFileC(const StringC& target);
  ~ReplaceFileC();
  ReplaceFileC(const ReplaceFileC&) = delete;
  ReplaceFileC& operator=(const ReplaceFileC&) = delete;
  const StringC& GetPath() const;  // write here: same folder, same extension, a name that no listing shows
  // flush to the device, rename over the target. False: target untouched, as when it is read-only
  bool Commit();

 private:
  std::filesystem::path m_target;
  StringC m_path;
  bool m_done = false;
};
}
