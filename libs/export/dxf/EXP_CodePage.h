#pragma once
#include "base/StringC.h"

namespace EXP {
// The 8-bit form of a drawing's texts: one code page for the whole file. Control characters become blanks, a letter
// that the page lacks becomes \U+0416.
class CodePageC {
 public:
  CodePageC() = default;  // Latin-1, which readers take without being told
  explicit CodePageC(
      const std::set<wchar_t>& letters);  // the page that has most of them; those below U+0100 may be missing
  const std::string& GetName() const { return m_name; }  // as drawings name it, "ANSI_1251"; empty for Latin-1
  std::string Encode(const StringC&, size_t maxBytes = std::string::npos) const;  // no letter is cut in half

 private:
  const std::string& EncodeLetter(wchar_t) const;
  std::string m_name;
  mutable std::unordered_map<wchar_t, std::string> m_letters;  // those seen so far
};
}
