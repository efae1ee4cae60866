#pragma once

// Registers something while the library is loaded.
template <class F>
bool AtLoad(F f) {
  f();
  return true;
}
