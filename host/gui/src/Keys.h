#pragma once
#include "gui/Types.h"

namespace GUI {
constexpr Key KEY_ESCAPE = 0x01000000, KEY_HOME = 0x01000010, KEY_F1 = 0x01000030;
}
