#pragma once
#include "base/Log.h"
#include "base/Std.h"

namespace UTLEx {
// Which app the classes of this library work for. Each app library has one static object of it.
struct ThisAppC {
  ThisAppC(unsigned appId, const char* logChannel = "BRANN_Lib");  // the name must be a literal
  static unsigned Id();                                            // 0 without such an object
  static LOG::ChannelC& Log();
};
}
