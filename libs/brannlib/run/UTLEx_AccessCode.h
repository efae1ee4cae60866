#pragma once
#include "base/Std.h"
#include "base/StringC.h"

namespace UTLEx {
// A code that unlocks a page: the preset until the owner sets another.
class AccessCodeC {
 public:
  // orSerialNumber: the controller's serves, too.
  AccessCodeC(unsigned appId, unsigned key, const wchar_t* preset, bool orSerialNumber = false);
  bool Set(const StringC&);  // refuses an empty code
  bool Check(const StringC& typed) const;

 private:
  unsigned m_appId, m_key;
  StringC m_preset;
  bool m_orSerialNumber;
};
}
