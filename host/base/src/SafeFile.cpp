#include "SafeFile.h"

#include <fcntl.h>
#include <sys/stat.h>
#include <unistd.h>

#include <fstream>

namespace BSS {
namespace {
void FlushFolder(const std::filesystem::path& folder) {
  const int directory = open(folder.empty() ? "." : folder.c_str(), O_RDONLY | O_DIRECTORY | O_CLOEXEC);
  if (directory < 0) return;
  fsync(directory);
  close(directory);
}

void MakePrivateFolder(const std::filesystem::path& folder) {
  if (folder.empty() || std::filesystem::exists(folder)) return;
  MakePrivateFolder(folder.parent_path());
  mkdir(folder.c_str(), 0700);
}

bool WriteAll(SafeFileC&& file, std::string_view content) {
  file.Write(content);
  return file.Commit();
}
}

SafeFileC::SafeFileC(std::filesystem::path path, int mode) : m_path(std::move(path)), m_fresh(m_path) {
  m_fresh += ".new";
  m_file = open(m_fresh.c_str(), O_WRONLY | O_CREAT | O_TRUNC | O_CLOEXEC, mode);
  m_ok = m_file >= 0;
}

SafeFileC::~SafeFileC() {
  if (!IsOpen()) return;
  Close();
  unlink(m_fresh.c_str());
}

bool SafeFileC::IsOpen() const { return m_file >= 0; }

void SafeFileC::Close() {
  m_ok = close(m_file) == 0 && m_ok;
  m_file = -1;
}

void SafeFileC::Write(std::string_view content) {
  while (m_ok && !content.empty()) {
    const ssize_t written = write(m_file, content.data(), content.size());
    if (written < 0 && errno == EINTR) continue;
    m_ok = written > 0;
    if (m_ok) content.remove_prefix(static_cast<std::size_t>(written));
  }
}

bool SafeFileC::Commit() {
  if (!IsOpen()) return false;
  m_ok = m_ok && fsync(m_file) == 0;
  Close();
  if (!m_ok || rename(m_fresh.c_str(), m_path.c_str()) != 0) {
    unlink(m_fresh.c_str());
    return false;
  }
  FlushFolder(m_path.parent_path());
  return true;
}

bool WriteFileSafely(const std::filesystem::path& path, std::string_view content) {
  return WriteAll(SafeFileC(path), content);
}

bool WritePrivateFileSafely(const std::filesystem::path& path, std::string_view content) {
  MakePrivateFolder(path.parent_path());
  return WriteAll(SafeFileC(path, 0600), content);
}

std::optional<std::string> ReadFile(const std::filesystem::path& path) {
  std::error_code error;
  if (!std::filesystem::is_regular_file(path, error)) return {};
  std::ifstream file(path, std::ios::binary);
  std::string content((std::istreambuf_iterator<char>(file)), std::istreambuf_iterator<char>());
  if (!file.is_open() || file.bad()) return {};
  return content;
}
}
