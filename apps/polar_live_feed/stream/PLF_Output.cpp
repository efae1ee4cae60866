#include "stream/PLF_Output.h"

namespace PLF {
namespace {
constexpr uintmax_t LONGEST_RECORD = 1024;

// Back to the last line end. False: there is none near, so the end may be anybody's.
bool CutToLine(const std::filesystem::path& path, uintmax_t size) {
  const uintmax_t from = size - std::min(size, LONGEST_RECORD);
  std::string end(size_t(size - from), 0);
  std::ifstream file(path, std::ios::binary);
  if (!file.seekg(std::streamoff(from)) || !file.read(end.data(), std::streamsize(end.size()))) return false;
  const size_t last = end.rfind('\n');
  if (last == std::string::npos) return false;
  std::error_code error;
  if (last + 1 < end.size()) std::filesystem::resize_file(path, from + last + 1, error);
  return !error;
}
}

void RecordFileC::Open(const std::filesystem::path& path) {
  m_file = std::ofstream();
  m_path = path;
  std::error_code error;
  if (path.empty() || std::filesystem::is_symlink(path, error)) return;  // a link may lead out of the folder
  const uintmax_t size = std::filesystem::file_size(path, error);
  const bool isWhole = error || size == 0 || CutToLine(path, size);
  m_file.rdbuf()->pubsetbuf(nullptr, 0);  // what finds no room must not come later
  m_file.open(path, std::ios::app | std::ios::binary);
  if (!isWhole) m_file << "\r\n";
}

bool RecordFileC::Append(const std::string& record) {
  std::error_code error;
  if (!std::filesystem::exists(m_path, error)) Open(m_path);  // deleted meanwhile
  const uintmax_t before = std::filesystem::file_size(m_path, error);
  m_file << record << std::flush;
  if (m_file.good()) return true;
  m_file.close();
  if (!error) std::filesystem::resize_file(m_path, before, error);
  return false;
}

bool OutputC::Open() {
  const bool isFile = !m_config.HasChannel();
  m_file.Open(isFile ? m_config.GetStreamFile() : std::filesystem::path());
  m_copy.Open(isFile ? std::filesystem::path() : m_config.GetLogFile());
  m_hasFailed = isFile && !m_file.IsOpen();
  m_hasCopyFailed = false;
  if (!isFile) return m_link.Connect(m_config.GetChannelSettings());
  m_link.Disconnect();
  return !m_hasFailed;
}

bool OutputC::IsOpen() const { return m_config.HasChannel() ? m_link.IsConnected() : m_file.IsOpen() && !m_hasFailed; }

bool OutputC::Write(const std::string& record) {
  if (!m_config.HasChannel()) {
    m_hasFailed = m_hasFailed || !m_file.Append(record);
    return !m_hasFailed;
  }
  if (!m_link.SendText(record)) return false;
  if (m_copy.IsOpen()) m_hasCopyFailed = !m_copy.Append(record);
  return true;
}
}
