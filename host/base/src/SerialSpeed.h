#pragma once

namespace PLT {
bool SetSerialSpeed(int port, unsigned baud);  // any number that the port can make
}
