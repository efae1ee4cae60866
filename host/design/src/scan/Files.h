#pragma once
#include "design/Scan.h"

namespace SIO {
using FileT = std::shared_ptr<std::FILE>;  // null when it can't be opened
FileT OpenFile(const std::filesystem::path&, const char* mode);
bool CloseFile(FileT&);                                             // false: not everything has reached the disk
std::filesystem::path GetUnfinished(const std::filesystem::path&);  // stands in for a file until it is complete
bool Finish(const std::filesystem::path&);                          // gives it its name
}
