#pragma once
#include "base/TestHost.h"

// Registers something while the library is loaded.
template <class F>
bool AtLoad(F f) {
  f();
  return true;
}

// The one T of the process. It is never destroyed, and each test finds a fresh one.
template <class T>
T& TheOnly() {
  static T* object = new T;
  static const bool reset = AtLoad([] { BSS::TestHostC::AtReset([] { *object = T(); }); });
  (void)reset;
  return *object;
}
