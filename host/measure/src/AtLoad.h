#pragma once
#include "base/Assert.h"

// Registers something while the library is loaded.
template <class F>
bool AtLoad(F f) {
  try {
    f();
  } catch (const QTN::NotWrittenErrorC&) {
  }
  return true;
}
