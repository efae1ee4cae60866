#pragma once
#include "base/Std.h"
#include "base/StringC.h"

namespace UTLEx {
// Passwords that an app must send again.
struct SecretC {
  // What goes into the archive. Empty, with an assertion, when this device cannot keep a key.
  static StringC Protect(const StringC& clear);
  // False: it comes from another device or is damaged, and the user types it again.
  static bool Reveal(const StringC& stored, StringC& clear);
};

// A code that is only compared: what is stored does not tell it, and trying codes out takes long.
struct CodeHashC {
  static StringC Make(const StringC& code);  // another one each time; empty, with an assertion, when it fails
  static bool Fits(const StringC& code, const StringC& stored);
};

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
