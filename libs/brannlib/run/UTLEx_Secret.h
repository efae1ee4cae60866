#pragma once
#include "base/Std.h"
#include "base/StringC.h"

namespace UTLEx {
// passwords that an app must send again
struct SecretC {
  // what goes into the archive. Empty, with an assertion, when this device cannot keep a key
  static StringC Protect(const StringC& clear);
  // false: other device, damaged; the user types it again
  static bool Reveal(const StringC& stored, StringC& clear);
};

// a code that unlocks a page: the preset until the owner sets another
class AccessCodeC {
 public:
  // Set refuses an empty code
  AccessCodeC(unsigned appId, unsigned key, const wchar_t* preset, bool orSerialNumber = false);
  bool Set(const StringC&);
  bool Check(const StringC& typed) const;

 private:
  unsigned m_appId, m_key;
  StringC m_preset;
  bool m_orSerialNumber;
};
}
