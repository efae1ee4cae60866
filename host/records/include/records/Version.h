#pragma once
#include "base/Std.h"
#include "base/StringC.h"

namespace SDI {
class VersionC {                          // of an app; three 16-bit parts, compared in order
 public: VersionC(int major=0, int minor=0, int build=0);  uint32_t GetNumber() const;      // major<<24 | minor<<16 | build
  StringC GetText(int form) const; };          // forms 0 and 4 "8.00", 5 and 6 "8.00.1234"
}
