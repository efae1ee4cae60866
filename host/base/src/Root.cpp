#include "Root.h"

#include <pwd.h>
#include <unistd.h>

namespace BSS {
namespace {
struct RootT {
  std::mutex mutex;
  std::filesystem::path folder;
};
RootT& Root() {
  static auto* root = new RootT;
  return *root;
}

std::filesystem::path FromEnvironment() {
  if (const char* root = std::getenv("VIREO_ROOT"); root && *root) return std::filesystem::absolute(root);
  if (const char* home = std::getenv("HOME"); home && *home) return std::filesystem::path(home) / ".vireo";
  if (const passwd* user = getpwuid(getuid()); user && user->pw_dir && std::filesystem::is_directory(user->pw_dir))
    return std::filesystem::path(user->pw_dir) / ".vireo";
  std::string folder = "/tmp/vireo-XXXXXX";  // a name that nobody can have filled with settings before
  return mkdtemp(folder.data()) ? folder : "/nonexistent";
}
}

std::filesystem::path RootFolder() {
  std::lock_guard lock(Root().mutex);
  if (Root().folder.empty()) Root().folder = FromEnvironment();
  return Root().folder;
}

void SetRootFolder(const std::filesystem::path& folder) {
  std::lock_guard lock(Root().mutex);
  Root().folder = folder;
}
}
