#pragma once
#include "base/StringC.h"

namespace BSS {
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
}
