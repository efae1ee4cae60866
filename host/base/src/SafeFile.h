#pragma once
#include "base/Std.h"

namespace BSS {
// Replaces a file as a whole: after a power cut there is the old one or the new one. Readable by the owner only;
// missing folders are made. False: the old file is as it was.
bool WriteFileSafely(const std::filesystem::path&, std::string_view content);
std::optional<std::string> ReadFile(const std::filesystem::path&);  // empty: missing or unreadable
}
