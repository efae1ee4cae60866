#pragma once
#include "base/Std.h"

namespace RCL {
// What lies as files in a folder of the data job. Read when that job is chosen, or on the first question after the
// start.
class DataJobFilesC {
 public:
  using ReadT =
      std::function<void(const std::vector<std::filesystem::path>&)>;  // none: the job was closed, or has no such files
  DataJobFilesC(const char* folder, const char* extension, ReadT read);
  void Update();

 private:
  void Clear();
  const char *m_folder, *m_extension;
  ReadT m_read;
  std::filesystem::path m_job;  // whose files were read
  bool m_isReading = false;
  std::shared_ptr<void> m_observer;
};
}
