#pragma once
#include "base/Std.h"

// Files and folders that are still being written. No listing shows them.
namespace IO {
constexpr const wchar_t* HIDDEN_PREFIX = L".~";

inline bool IsHidden(const std::filesystem::path& path) { return path.filename().native().starts_with(".~"); }

// a new name in the same folder, with the same extension
std::filesystem::path HiddenBeside(const std::filesystem::path& target);
// what a power cut left there more than a day ago; once a run
void SweepHidden(const std::filesystem::path& folder);
}
