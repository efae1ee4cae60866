#pragma once
#include <libxml/parser.h>

#include "base/StringC.h"

namespace XML {
using DocumentT = std::shared_ptr<xmlDoc>;
// Reads a file without the network. One that declares texts of its own (entities, values for missing attributes) is
// refused: a few of them can fill the memory. Empty: error holds the reason, with its line if there is one.
DocumentT ReadDocument(const std::filesystem::path&, StringC& error);
// The same piece by piece. Each element is shown once it is complete, and goes when the answer is true.
DocumentT ReadLargeDocument(const std::filesystem::path&, StringC& error, const std::function<bool(xmlNode*)>& take);
// the same as the first, from memory
DocumentT ParseDocument(std::string_view content, const std::string& uri, StringC& error);
// the same for a document that others will free, and that shares the names of one of theirs
xmlDoc* Parse(std::string_view content, const std::string& uri, StringC& error, xmlDict* names);
DocumentT Own(xmlDoc*);

StringC FromXml(const xmlChar*);
std::string QualifiedName(const xmlNode*);                                  // as written in the file, with its prefix
std::vector<std::pair<std::string, StringC>> AttributesOf(const xmlNode*);  // namespace declarations first
}
