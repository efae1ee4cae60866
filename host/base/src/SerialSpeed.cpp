#include "SerialSpeed.h"

#include <asm/termbits.h>  // does not get along with <termios.h>, which knows only some speeds
#include <sys/ioctl.h>

namespace PLT {
bool SetSerialSpeed(int port, unsigned baud) {
  termios2 mode{};
  if (baud == 0 || ioctl(port, TCGETS2, &mode) != 0) return false;
  mode.c_cflag &= ~static_cast<tcflag_t>(CBAUD | CBAUD << IBSHIFT);
  mode.c_cflag |= BOTHER | BOTHER << IBSHIFT;
  mode.c_ispeed = mode.c_ospeed = baud;
  return ioctl(port, TCSETS2, &mode) == 0;
}
}
