#pragma once
#include "base/Std.h"
#include "base/StringC.h"

namespace XML {
class DomC {
 public:
  static std::unique_ptr<DomC> Load(const StringC& path, StringC& error);     // null: error holds the parser's reason, never empty
  bool SelectVariable(const char* xpath, StringC& value) const;              // first node: its "select" attribute, else its text
  std::vector<std::pair<std::string, StringC>> GetRootAttributes() const;    // namespace declarations INCLUDED, in document order
  bool Transform(const DomC& stylesheet, const StringC& outPath, StringC& error) const;   // XSLT 1.0; bytes as xsl:output says

 private:
  DomC();
  std::shared_ptr<void> m_document;
};
}
