#pragma once
#include "base/Std.h"

namespace GSV {
// 0xAARRGGBB of an X11 name, "#RRGGBB" or "#AARRGGBB", any case. Unknown: black, with one line in the log.
uint32_t ParseColour(const char*);
}
