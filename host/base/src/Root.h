#pragma once
#include "base/Std.h"

namespace BSS {
// Everything the controller stores: VIREO_ROOT, else ~/.vireo. Any thread.
std::filesystem::path RootFolder();
void SetRootFolder(const std::filesystem::path&);  // empty: as the environment says
}
