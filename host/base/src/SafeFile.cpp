#include "SafeFile.h"

#include <fcntl.h>
#include <sys/stat.h>
#include <unistd.h>

#include <fstream>

namespace BSS {
namespace {
bool WriteAndFlush(const std::filesystem::path& path, std::string_view content) {
  const int file = open(path.c_str(), O_WRONLY | O_CREAT | O_TRUNC | O_CLOEXEC, 0600);
  if (file < 0) return false;
  while (!content.empty()) {
    const ssize_t written = write(file, content.data(), content.size());
    if (written < 0 && errno == EINTR) continue;
    if (written <= 0) break;
    content.remove_prefix(static_cast<std::size_t>(written));
  }
  const bool flushed = content.empty() && fsync(file) == 0;
  return close(file) == 0 && flushed;
}

void FlushFolder(const std::filesystem::path& folder) {
  const int directory = open(folder.c_str(), O_RDONLY | O_DIRECTORY | O_CLOEXEC);
  if (directory < 0) return;
  fsync(directory);
  close(directory);
}

void MakePrivateFolder(const std::filesystem::path& folder) {
  if (folder.empty() || std::filesystem::exists(folder)) return;
  MakePrivateFolder(folder.parent_path());
  mkdir(folder.c_str(), 0700);
}
}

bool WriteFileSafely(const std::filesystem::path& path, std::string_view content) {
  MakePrivateFolder(path.parent_path());
  std::filesystem::path fresh = path;
  fresh += ".new";
  std::error_code error;
  if (!WriteAndFlush(fresh, content)) {
    std::filesystem::remove(fresh, error);
    return false;
  }
  std::filesystem::rename(fresh, path, error);
  if (error) return false;
  FlushFolder(path.parent_path());
  return true;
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
