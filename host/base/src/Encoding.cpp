#include "Encoding.h"

namespace BSS {
namespace {
constexpr wchar_t REPLACEMENT = 0xFFFD;
constexpr std::array<wchar_t, 32> CODE_PAGE_80_TO_9F = {0x20AC, 0x0081, 0x201A, 0x0192, 0x201E, 0x2026, 0x2020, 0x2021,
                                                        0x02C6, 0x2030, 0x0160, 0x2039, 0x0152, 0x008D, 0x017D, 0x008F,
                                                        0x0090, 0x2018, 0x2019, 0x201C, 0x201D, 0x2022, 0x2013, 0x2014,
                                                        0x02DC, 0x2122, 0x0161, 0x203A, 0x0153, 0x009D, 0x017E, 0x0178};

bool IsCharacter(std::uint32_t c) { return c < 0xD800 || (c > 0xDFFF && c <= 0x10FFFF); }

// Reads one character and moves on; a byte that belongs to none is skipped alone.
wchar_t TakeCharacter(std::string_view& s) {
  const auto first = static_cast<unsigned char>(s.front());
  s.remove_prefix(1);
  if (first < 0x80) return first;
  const int more = first >= 0xF0 && first < 0xF8   ? 3
                   : first >= 0xE0 && first < 0xF0 ? 2
                   : first >= 0xC2 && first < 0xE0 ? 1
                                                   : 0;
  if (more == 0 || s.size() < static_cast<std::size_t>(more)) return REPLACEMENT;
  std::uint32_t c = first & (0x3F >> more);
  for (int i = 0; i < more; ++i) {
    const auto next = static_cast<unsigned char>(s[i]);
    if ((next & 0xC0) != 0x80) return REPLACEMENT;
    c = c << 6 | (next & 0x3F);
  }
  constexpr std::array<std::uint32_t, 4> smallest = {0, 0x80, 0x800, 0x10000};
  if (c < smallest[more] || !IsCharacter(c)) return REPLACEMENT;
  s.remove_prefix(more);
  return static_cast<wchar_t>(c);
}
}

std::wstring FromNarrow(std::string_view narrow) {
  std::wstring wide(narrow.size(), L'\0');
  std::transform(narrow.begin(), narrow.end(), wide.begin(), [](char c) -> wchar_t {
    const auto byte = static_cast<unsigned char>(c);
    return byte >= 0x80 && byte < 0xA0 ? CODE_PAGE_80_TO_9F[byte - 0x80] : byte;
  });
  return wide;
}

std::string ToNarrow(std::wstring_view wide) {
  std::string narrow(wide.size(), '\0');
  std::transform(wide.begin(), wide.end(), narrow.begin(), [](wchar_t c) -> char {
    if ((c >= 0 && c < 0x80) || (c >= 0xA0 && c <= 0xFF)) return static_cast<char>(c);
    const auto found = std::find(CODE_PAGE_80_TO_9F.begin(), CODE_PAGE_80_TO_9F.end(), c);
    return found == CODE_PAGE_80_TO_9F.end() ? '?' : static_cast<char>(0x80 + (found - CODE_PAGE_80_TO_9F.begin()));
  });
  return narrow;
}

std::wstring FromUtf8(std::string_view utf8) {
  std::wstring wide;
  wide.reserve(utf8.size());
  while (!utf8.empty()) wide += TakeCharacter(utf8);
  return wide;
}

std::string ToUtf8(std::wstring_view wide) {
  std::string utf8;
  utf8.reserve(wide.size());
  const auto add = [&](std::uint32_t byte) { utf8 += static_cast<char>(byte); };
  for (const wchar_t w : wide) {
    const auto c = IsCharacter(static_cast<std::uint32_t>(w)) ? static_cast<std::uint32_t>(w) : REPLACEMENT;
    if (c < 0x80) {
      add(c);
    } else if (c < 0x800) {
      add(0xC0 | c >> 6), add(0x80 | (c & 0x3F));
    } else if (c < 0x10000) {
      add(0xE0 | c >> 12), add(0x80 | (c >> 6 & 0x3F)), add(0x80 | (c & 0x3F));
    } else {
      add(0xF0 | c >> 18), add(0x80 | (c >> 12 & 0x3F)), add(0x80 | (c >> 6 & 0x3F)), add(0x80 | (c & 0x3F));
    }
  }
  return utf8;
}
}
