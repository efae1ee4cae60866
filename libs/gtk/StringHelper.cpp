#include "gtk/StringHelper.h"

namespace {
bool IsDigit(wchar_t c) { return c >= L'0' && c <= L'9'; }
int Sign(int comparison) { return (comparison > 0) - (comparison < 0); }
}

bool IsDigits(const StringC& text) { return std::all_of(text.str().begin(), text.str().end(), IsDigit); }

std::string ToNarrow(const StringC& text, char replacement) {
  std::string narrow;
  for (const wchar_t c : text.str()) {
    const std::string byte = StringC(std::wstring(1, c)).ToAscii();
    narrow += byte.size() == 1 && StringC(byte).str() == std::wstring(1, c) ? byte[0] : replacement;
  }
  return narrow;
}

int CompareWithNumbers(const StringC& first, const StringC& second, bool caseSensitive) {
  const std::wstring &a = first.str(), &b = second.str();
  size_t i = 0, j = 0;
  const auto takeRun = [](const std::wstring& text, size_t& from) {  // without leading zeros, so that longer is larger
    const size_t end =
        size_t(std::find_if_not(text.begin() + std::ptrdiff_t(from), text.end(), IsDigit) - text.begin());
    while (from + 1 < end && text[from] == L'0') ++from;
    const size_t begin = std::exchange(from, end);
    return std::wstring_view(text).substr(begin, end - begin);
  };
  while (i < a.size() && j < b.size()) {
    if (IsDigit(a[i]) && IsDigit(b[j])) {
      const std::wstring_view runA = takeRun(a, i), runB = takeRun(b, j);
      if (runA.size() != runB.size()) return runA.size() < runB.size() ? -1 : 1;
      if (const int order = runA.compare(runB)) return Sign(order);
    } else {
      const StringC charA(std::wstring(1, a[i++])), charB(std::wstring(1, b[j++]));
      if (const int order = charA.Compare(charB, caseSensitive)) return Sign(order);
    }
  }
  if (i < a.size() || j < b.size()) return i < a.size() ? 1 : -1;
  return Sign(first.Compare(second, caseSensitive));  // 007 and 7 differ all the same
}
