#include "brannlib/files/IO_ReplaceFile.h"

#include <fcntl.h>
#include <unistd.h>

#include <random>

#include "Hidden.h"
#include "brannlib/files/IO_Files.h"

namespace IO {
namespace {
bool Flush(const std::filesystem::path& path, int flags) {
  const int file = open(path.c_str(), flags | O_RDONLY | O_CLOEXEC);
  if (file < 0) return false;
  const bool ok = fsync(file) == 0;
  return close(file) == 0 && ok;
}
}

std::filesystem::path HiddenBeside(const std::filesystem::path& target) {
  static std::atomic<unsigned> count = std::random_device{}();
  char name[40];
  std::snprintf(name, sizeof name, "%ls%x-%x", HIDDEN_PREFIX, static_cast<unsigned>(getpid()), ++count);
  return target.parent_path() / (name + target.extension().string());
}

void SweepHidden(const std::filesystem::path& folder) {
  {
    static auto* mutex = new std::mutex;  // writers live on any thread
    static auto* swept = new std::set<std::filesystem::path>;
    const std::lock_guard lock(*mutex);
    if (!swept->insert(folder).second) return;  // once a run: a folder may hold thousands of pictures
  }
  std::error_code error;
  const auto yesterday = std::filesystem::file_time_type::clock::now() - std::chrono::hours(24);
  for (std::filesystem::directory_iterator i(folder, error), end; !error && i != end; i.increment(error)) {
    std::error_code ignored;
    if (IsHidden(i->path()) && i->last_write_time(ignored) < yesterday) std::filesystem::remove_all(i->path(), ignored);
  }
}

ReplaceFileC::ReplaceFileC(const StringC& target) : m_target(target.ToPath()) {
  SweepHidden(m_target.has_parent_path() ? m_target.parent_path() : ".");
  m_path = StringC::FromPath(HiddenBeside(m_target));
}

ReplaceFileC::~ReplaceFileC() {
  if (!m_done) unlink(m_path.ToPath().c_str());
}

const StringC& ReplaceFileC::GetPath() const { return m_path; }

bool ReplaceFileC::Commit() {
  const std::filesystem::path fresh = m_path.ToPath();
  if (m_done || m_target.empty() || (File::GetAttributes(StringC::FromPath(m_target)) & 0x11)) return false;
  if (!Flush(fresh, 0) || rename(fresh.c_str(), m_target.c_str()) != 0) return false;
  m_done = true;
  Flush(m_target.has_parent_path() ? m_target.parent_path() : ".", O_DIRECTORY);
  return true;
}
}
