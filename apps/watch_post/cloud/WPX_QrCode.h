#pragma once
#include "base/Std.h"
#include "base/StringC.h"

namespace WPX {
// A QR code as ISO/IEC 18004 has it: rows of modules, true for dark. It is still read with 15 % of it damaged. Empty:
// the text has more than 180 bytes.
std::vector<std::vector<bool>> MakeQrCode(std::string_view text);

// The code as a picture for GUI::ImageCtrlC. Empty: as above, or the file cannot be written.
StringC MakeQrPicture(std::string_view text);
}
