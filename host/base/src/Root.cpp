#include "Root.h"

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
  const char* home = std::getenv("HOME");
  return std::filesystem::path(home && *home ? home : "/tmp") / ".vireo";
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
