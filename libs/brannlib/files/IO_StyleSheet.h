#pragma once
#include "base/Std.h"
#include "base/StringC.h"

namespace IO {
struct StyleSheetInfo {
  StringC fileDesc, fileExt, xmlVersion;
  int landXmlMajor = 0, landXmlMinor = 0, tesXmlMajor = 0, tesXmlMinor = 0;
};

StringC ReadStyleSheetInfo(const StringC& xsl, StyleSheetInfo&);  // error text, empty on success
// the same; `out` is replaced only on success
StringC TransformXml(const StringC& xml, const StringC& xsl, const StringC& out);
// declared on the root element; false also for a file that cannot be read
bool CheckStyleSheetNamespace(const StringC& xsl, const char* ns);
}
