#pragma once
#include "base/Std.h"
#include "base/StringC.h"

namespace XML {
// A whole XML document to search and to transform. XML::ReaderC reads large ones piece by piece.
class DomC {
 public:
  static std::unique_ptr<DomC> Load(const StringC& path, StringC& error);  // null: the error tells why

  // Of the first node found: its attribute "select", else its text.
  bool SelectVariable(const char* xpath, StringC& value) const;
  StringC GetText(const char* variable) const;  // of a style sheet, without its quotation marks; "": it has none
  // In their order, the declarations of namespaces too.
  std::vector<std::pair<std::string, StringC>> GetRootAttributes() const;
  // XSLT 1.0; the encoding is what xsl:output says. False: the error tells why, and the file is as it was. A stylesheet
  // that needs more memory than is free, or some hundred megabytes, is stopped. `goOn` is asked ten times a second, and
  // false stops it; without it two minutes are the limit.
  bool Transform(const DomC& stylesheet, const StringC& outPath, StringC& error,
                 const std::function<bool()>& goOn = {}) const;

 private:
  DomC();
  std::shared_ptr<void> m_document;
};
}
