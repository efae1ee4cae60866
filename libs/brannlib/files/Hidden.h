#pragma once
#include "base/Std.h"

namespace IO {
// Files and folders that are still being written begin so. No listing shows them.
constexpr const wchar_t* HIDDEN_PREFIX = L".~";

inline bool IsHidden(const std::filesystem::path& path) { return path.filename().native().starts_with(".~"); }

// A new name in the same folder, with the same extension.
std::filesystem::path HiddenBeside(const std::filesystem::path& target);
void SweepHidden(const std::filesystem::path& folder);  // what a power cut left there more than a day ago; once a run
}
