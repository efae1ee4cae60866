#pragma once
#include "base/Std.h"
#include "base/StringC.h"

namespace XML {
class DomC {
 public:
  // null: error holds the parser's reason, never empty
  static std::unique_ptr<DomC> Load(const StringC& path, StringC& error);
  // first node: its "select" attribute, else its text
  bool SelectVariable(const char* xpath, StringC& value) const;
  // namespace declarations INCLUDED, in document order
  std::vector<std::pair<std::string, StringC>> GetRootAttributes() const;
  // XSLT 1.0; bytes as xsl:output says
  bool Transform(const DomC& stylesheet, const StringC& outPath, StringC& error) const;

 private:
  DomC();
  std::shared_ptr<void> m_document;
};
}
