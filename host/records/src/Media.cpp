#include "records/Media.h"

namespace SDI {
std::string ImgImageC::ExtensionOf(int fileKind) {
  static constexpr const char* extensions[] = {"", ".jpg", ".tif", ".raw", ".bmp", ".mpg", ".avi"};
  return fileKind >= FK_Jpg && fileKind <= FK_Avi ? extensions[fileKind] : "";
}
}
