#pragma once
#include "base/Std.h"
#include "base/Log.h"

namespace UTLEx { struct ThisAppC { ThisAppC(unsigned appId, const char* logChannel = "BRANN_Lib");  static unsigned Id();  static LOG::ChannelC& Log(); }; }
