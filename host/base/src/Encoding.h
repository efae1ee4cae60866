#pragma once
#include "base/Std.h"

namespace BSS {
// Windows-1252 in both directions. The five bytes that the code page leaves free stand for the control characters of
// the same number, so that any bytes survive the way there and back. What does not fit becomes '?'.
std::wstring FromNarrow(std::string_view);
std::string ToNarrow(std::wstring_view);

std::wstring FromUtf8(std::string_view);  // bad bytes become U+FFFD
std::string ToUtf8(std::wstring_view);    // as do numbers that are no character
}
