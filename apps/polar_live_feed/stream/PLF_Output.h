#pragma once
#include <fstream>

#include "config/PLF_Config.h"
#include "requests/PLF_Requests.h"

namespace PLF {
// Whole records, one below the other. What a full card or a dead battery has cut off goes away.
class RecordFileC {
 public:
  void Open(const std::filesystem::path&);  // empty: none
  bool IsOpen() const { return m_file.is_open(); }
  bool Append(const std::string& record);  // false: nothing of it stands there, and the file is closed

 private:
  std::filesystem::path m_path;
  std::ofstream m_file;
};

// Where the records go: over the link, or into a file.
class OutputC {
 public:
  OutputC(RequestsC& link, const PLFConfigModelC& config) : m_link(link), m_config(config) {}
  // As the settings are now. False: it is not there yet; a link goes on trying.
  bool Open();
  bool IsOpen() const;
  bool Write(const std::string& record);  // false: it did not go out
  bool HasFileFailed() const { return m_hasFailed; }
  bool HasCopyFailed() const { return m_hasCopyFailed; }

 private:
  RequestsC& m_link;
  const PLFConfigModelC& m_config;
  RecordFileC m_file, m_copy;
  bool m_hasFailed = false, m_hasCopyFailed = false;
};
}
