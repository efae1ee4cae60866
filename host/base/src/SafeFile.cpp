#include "base/SafeFile.h"

#include <fcntl.h>
#include <sys/stat.h>
#include <unistd.h>

#include <fstream>
#include <random>

#include "base/StringC.h"

namespace BSS {
namespace {
constexpr std::string_view HIDDEN_PREFIX = ".~";

bool Flush(const std::filesystem::path& path, int flags) {
  const int file = open(path.c_str(), flags | O_RDONLY | O_CLOEXEC);
  if (file < 0) return false;
  const bool ok = fsync(file) == 0;
  return close(file) == 0 && ok;
}

std::filesystem::path FolderOf(const std::filesystem::path& file) {
  return file.has_parent_path() ? file.parent_path() : ".";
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

SafeFileC::SafeFileC(std::filesystem::path path, int mode) : m_path(std::move(path)), m_fresh(HiddenBeside(m_path)) {
  SweepHidden(FolderOf(m_path));
  m_file = open(m_fresh.c_str(), O_WRONLY | O_CREAT | O_EXCL | O_CLOEXEC, mode);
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
  Close();
  if (m_ok && MoveIntoPlace(m_fresh, m_path)) return true;
  unlink(m_fresh.c_str());
  return false;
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

bool HasExtension(const std::filesystem::path& name) {
  const std::string extension = name.extension();
  return std::ranges::any_of(extension, [](unsigned char c) { return std::isalpha(c) || c > 0x7F; });
}

std::filesystem::path HiddenBeside(const std::filesystem::path& target) {
  static std::atomic<unsigned> count = std::random_device{}();
  const std::string name = StrFormatA("%s%x-%x", std::string(HIDDEN_PREFIX), unsigned(getpid()), unsigned(++count));
  return target.parent_path() / (name + target.extension().string());
}

bool IsHidden(const std::filesystem::path& path) { return path.filename().native().starts_with(HIDDEN_PREFIX); }

void SweepHidden(const std::filesystem::path& folder) {
  {
    static auto* mutex = new std::mutex;  // writers live on any thread
    static auto* swept = new std::set<std::filesystem::path>;
    const std::lock_guard lock(*mutex);
    if (!swept->insert(folder).second) return;  // a folder may hold thousands of pictures
  }
  std::error_code error;
  const auto yesterday = std::filesystem::file_time_type::clock::now() - std::chrono::hours(24);
  for (std::filesystem::directory_iterator i(folder, error), end; !error && i != end; i.increment(error)) {
    std::error_code ignored;
    if (IsHidden(i->path()) && i->last_write_time(ignored) < yesterday) std::filesystem::remove_all(i->path(), ignored);
  }
}

bool MoveIntoPlace(const std::filesystem::path& fresh, const std::filesystem::path& target) {
  if (!Flush(fresh, 0) || rename(fresh.c_str(), target.c_str()) != 0) return false;
  Flush(FolderOf(target), O_DIRECTORY);
  return true;
}

bool LiesIn(const std::filesystem::path& file, const std::filesystem::path& folder) {
  std::error_code noFile, noFolder;
  const auto place = std::filesystem::canonical(file, noFile), root = std::filesystem::canonical(folder, noFolder);
  const auto name = place.lexically_relative(root);
  return !noFile && !noFolder && !name.empty() && *name.begin() != "..";
}
}
