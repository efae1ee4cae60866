#include "stream/PLF_Output.h"

namespace PLF {
namespace {
bool Append(std::ofstream& file, const std::string& text) {
  file << text << std::flush;
  return file.good();
}
void OpenFile(std::ofstream& file, const std::filesystem::path& path) {
  file.close();
  file.clear();
  std::error_code error;
  if (path.empty() || std::filesystem::is_symlink(path, error)) return;  // a link may lead out of the folder
  file.open(path, std::ios::app | std::ios::binary);
}
}

bool OutputC::Open() {
  const bool isFile = !m_config.HasChannel();
  OpenFile(m_file, isFile ? m_config.GetStreamFile() : std::filesystem::path());
  OpenFile(m_copy, isFile ? std::filesystem::path() : m_config.GetLogFile());
  m_hasFailed = isFile && !m_file.is_open();
  m_hasCopyFailed = false;
  if (!isFile) return m_link.Connect(m_config.GetChannelSettings());
  m_link.Disconnect();
  return !m_hasFailed;
}

bool OutputC::IsOpen() const { return m_config.HasChannel() ? m_link.IsConnected() : m_file.is_open() && !m_hasFailed; }

bool OutputC::Write(const std::string& record) {
  if (!m_config.HasChannel()) {
    m_hasFailed = m_hasFailed || !Append(m_file, record);
    return !m_hasFailed;
  }
  if (!m_link.SendText(record)) return false;
  if (m_copy.is_open() && !m_hasCopyFailed) m_hasCopyFailed = !Append(m_copy, record);
  return true;
}
}
