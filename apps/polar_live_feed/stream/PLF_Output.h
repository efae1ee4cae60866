#pragma once
#include <fstream>

#include "config/PLF_Config.h"
#include "requests/PLF_Requests.h"

namespace PLF {
// Where the records go: over the link, or into a file. Files only ever grow.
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
  std::ofstream m_file, m_copy;
  bool m_hasFailed = false, m_hasCopyFailed = false;
};
}
