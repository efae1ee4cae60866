#pragma once
#include "base/Log.h"

namespace WZD {
inline LOG::ChannelC& Log() { return LOG::ChannelC::Get("BRANN_Lib"); }
}
