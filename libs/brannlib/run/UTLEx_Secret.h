#pragma once
#include "base/Std.h"
#include "base/StringC.h"

namespace UTLEx {
struct SecretC {                          // passwords that an app must send again
  static StringC Protect(const StringC& clear);  // what goes into the archive. Empty, with an assertion, when this device cannot keep a key
  static bool Reveal(const StringC& stored, StringC& clear);  // false: other device, damaged; the user types it again
};
class AccessCodeC {                       // a code that unlocks a page: the preset until the owner sets another
 public: AccessCodeC(unsigned appId, unsigned key, const wchar_t* preset, bool orSerialNumber = false);  bool Set(const StringC&);  bool Check(const StringC& typed) const;  // Set refuses an empty code
 private: unsigned m_appId, m_key;  StringC m_preset;  bool m_orSerialNumber;
};
}
