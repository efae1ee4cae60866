#pragma once
#include "base/Std.h"

namespace RCL {
// What lies as files in a folder of the data job. Read when it is first asked for, while a box shows how far it is and
// takes the cancel key. What was cancelled, or was written anew since, is read again when the job is chosen again.
class DataJobFilesC {
 public:
  using ReportT = std::function<bool(double part)>;  // how much is done, up to 1. False: the user has cancelled
  // Runs on a thread of its own; what it returns runs on the user's and puts the new content in place of the old one.
  // No files: the job was closed, or has none.
  using ReadT = std::function<std::function<void()>(const std::vector<std::filesystem::path>&, const ReportT&)>;
  DataJobFilesC(const char* folder, const char* extension, ReadT read);
  void Update();  // before each answer
  // For whoever reads: the user hears of it when all files are done
  static void TellUnread(const std::filesystem::path& file, const std::string& reason);

 private:
  using FilesT = std::map<std::filesystem::path, std::filesystem::file_time_type>;  // when they were written last
  FilesT Find() const;
  void Clear();
  void Read(const std::vector<std::filesystem::path>&);
  const char *m_folder, *m_extension;
  ReadT m_read;
  std::filesystem::path m_job;  // whose files were read
  FilesT m_files;               // these; none if that was cancelled
  bool m_isReading = false, m_isPosted = false;
  std::shared_ptr<void> m_observer;
};
}
