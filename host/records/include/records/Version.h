#pragma once
#include "base/Std.h"
#include "base/StringC.h"

namespace SDI {
// of an app; three 16-bit parts, compared in order
class VersionC {
 public:
  VersionC(int major = 0, int minor = 0, int build = 0) : m_parts{uint16_t(major), uint16_t(minor), uint16_t(build)} {}

  // major<<24 | minor<<16 | build
  uint32_t GetNumber() const { return uint32_t(m_parts[0]) << 24 | uint32_t(m_parts[1]) << 16 | m_parts[2]; }

  StringC GetText(int form) const;  // forms 0 and 4 "8.00", 5 and 6 "8.00.1234"
  auto operator<=>(const VersionC&) const = default;

 private:
  std::array<uint16_t, 3> m_parts;
};
}
