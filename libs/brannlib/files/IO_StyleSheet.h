#pragma once
#include "base/Std.h"
#include "base/StringC.h"

namespace IO {
// What a stylesheet says of itself, in its variables and namespaces. Version numbers are 0 where it names none.
struct StyleSheetInfo {
  StringC fileDesc, fileExt, xmlVersion;
  int landXmlMajor = 0, landXmlMinor = 0, tesXmlMajor = 0, tesXmlMinor = 0;
};

// The text of the error; "" on success.
StringC ReadStyleSheetInfo(const StringC& xsl, StyleSheetInfo&);
// The same. out is replaced only on success. After a second the user can cancel it.
StringC TransformXml(const StringC& xml, const StringC& xsl, const StringC& out);
// Is it declared on the root element? False also for a file that cannot be read.
bool CheckStyleSheetNamespace(const StringC& xsl, const char* ns);
}
