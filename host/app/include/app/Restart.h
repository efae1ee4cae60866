#pragma once
#include "base/Std.h"

namespace ABL {
// For apps that run for months with nobody beside them: the program comes up again with its app.
struct RestartC {
  // The app that is started with the program, also after a power cut. 0: none. False: not stored. Safe on the device
  // when it returns.
  static bool SetFirstApp(int appId);
  static int GetFirstApp();

  // Any thread. All apps close, nobody is asked, and the program ends with EXIT_CODE. It does not start itself again:
  // whatever started it does so, as after a crash or a boot.
  static void Request();
  static bool IsRequested();
  static constexpr int EXIT_CODE = 3;
};
}
