#pragma once
#include "base/Std.h"

namespace ABL {
// Names that a loaded library itself exports, not those of the libraries it links to.
std::vector<std::string> GetExportedNames(void* libraryHandle);
}
