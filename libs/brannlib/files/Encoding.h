#pragma once
#include "base/StringC.h"

// Texts in files that others have written or will read.
namespace IO {
constexpr std::string_view UTF8_MARK = "\xEF\xBB\xBF";
bool IsUtf8(std::string_view bytes);         // plain ASCII too
StringC DecodeText(std::string_view bytes);  // UTF-8 when it is valid, else Windows-1252
bool FitsWindows1252(const StringC&);        // false: a letter would become a question mark there
}
