#pragma once
#include <libxml/parser.h>

#include "base/StringC.h"

namespace XML {
using DocumentT = std::shared_ptr<xmlDoc>;
// Reads a file with neither network nor external entities. Empty: error holds the reason, with its line if there is
// one.
DocumentT ReadDocument(const std::filesystem::path&, StringC& error);
DocumentT ParseDocument(std::string_view content, const std::filesystem::path& name,
                        StringC& error);  // the same, from memory
DocumentT Own(xmlDoc*);

StringC FromXml(const xmlChar*);
std::string QualifiedName(const xmlNode*);                                  // as written in the file, with its prefix
std::vector<std::pair<std::string, StringC>> AttributesOf(const xmlNode*);  // namespace declarations first
}
