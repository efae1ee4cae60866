#include "XmlDocument.h"

#include <libxml/SAX2.h>

#include <climits>
#include <fstream>

#include "base/SafeFile.h"

namespace XML {
DocumentT Own(xmlDoc* document) {
  return {document, [](xmlDoc* d) {
            if (d) xmlFreeDoc(d);
          }};
}

namespace {
using ParserT = std::unique_ptr<xmlParserCtxt, decltype(&xmlFreeParserCtxt)>;

struct ParsingS {  // what the parser's calls need
  std::function<bool(xmlNode*)> take;
  bool isRefused = false;
  std::exception_ptr failure;  // may not pass through the parser
};

void Stop(xmlParserCtxt* parser) {
  xmlStopParser(parser);
  parser->wellFormed = 0;
}
void Refuse(void* context) {
  auto* parser = static_cast<xmlParserCtxt*>(context);
  static_cast<ParsingS*>(parser->_private)->isRefused = true;
  Stop(parser);
}
void OnEntity(void* parser, const xmlChar*, int, const xmlChar*, const xmlChar*, xmlChar*) { Refuse(parser); }
void OnAttribute(void* parser, const xmlChar*, const xmlChar*, int, int, const xmlChar* value, xmlEnumeration* tree) {
  xmlFreeEnumeration(tree);  // the parser leaves it to whoever it tells
  if (value) Refuse(parser);
}

void Remove(xmlNode* node) {
  xmlUnlinkNode(node);
  xmlFreeNode(node);
}
void OnEnd(void* context, const xmlChar* name, const xmlChar* prefix, const xmlChar* uri) {
  auto* parser = static_cast<xmlParserCtxt*>(context);
  xmlNode* node = parser->node;
  xmlSAX2EndElementNs(context, name, prefix, uri);
  auto& parsing = *static_cast<ParsingS*>(parser->_private);
  if (!node || parsing.failure) return;
  try {
    if (!parsing.take(node)) return;
  } catch (...) {
    parsing.failure = std::current_exception();
    return Stop(parser);
  }
  if (node->prev && xmlIsBlankNode(node->prev)) Remove(node->prev);
  Remove(node);
  parser->nodemem = 0;  // the text that is last now has no room behind it, as the parser would believe
}

ParserT MakeParser(ParsingS& parsing) {
  ParserT parser(xmlNewParserCtxt(), xmlFreeParserCtxt);
  parser->_private = &parsing;
  parser->sax->entityDecl = OnEntity;
  parser->sax->attributeDecl = OnAttribute;
  if (parsing.take) parser->sax->endElementNs = OnEnd;
  return parser;
}
constexpr int OPTIONS = XML_PARSE_NONET | XML_PARSE_NOERROR | XML_PARSE_NOWARNING | XML_PARSE_NOCDATA;

// The document if it can be taken
xmlDoc* Check(xmlParserCtxt* parser, const ParsingS& parsing, xmlDoc* document, StringC& error) {
  if (parsing.isRefused) {
    xmlFreeDoc(document);
    error = L"The file declares texts of its own. Such files are not read.";
    return nullptr;
  }
  if (document) return document;
  const xmlError* last = xmlCtxtGetLastError(parser);
  error = StringC::FromUtf8(last && last->message ? last->message : "no XML document");
  error.Trim(L" \n");
  if (last) error += StringC::Formatted(L" (line %d)", last->line);
  return nullptr;
}

int ReadBytes(void* file, char* to, int size) {
  auto& stream = *static_cast<std::ifstream*>(file);
  stream.read(to, size);
  return stream.bad() ? -1 : int(stream.gcount());
}
}

DocumentT ReadDocument(const std::filesystem::path& path, StringC& error) {
  if (const auto content = BSS::ReadFile(path)) return ParseDocument(*content, path, error);
  error = L"The file cannot be read: " + StringC::FromPath(path);
  return {};
}

DocumentT ReadLargeDocument(const std::filesystem::path& path, StringC& error,
                            const std::function<bool(xmlNode*)>& take) {
  std::error_code none;
  std::ifstream file(path, std::ios::binary);
  if (!std::filesystem::is_regular_file(path, none) || !file) {
    error = L"The file cannot be read: " + StringC::FromPath(path);
    return {};
  }
  ParsingS parsing{take};
  const ParserT parser = MakeParser(parsing);
  xmlDoc* document =
      xmlCtxtReadIO(parser.get(), ReadBytes, nullptr, &file, path.c_str(), nullptr, OPTIONS | XML_PARSE_COMPACT);
  if (parsing.failure) {
    xmlFreeDoc(document);
    std::rethrow_exception(parsing.failure);
  }
  return Own(Check(parser.get(), parsing, document, error));
}

DocumentT ParseDocument(std::string_view content, const std::string& uri, StringC& error) {
  return Own(Parse(content, uri, error, nullptr));
}

xmlDoc* Parse(std::string_view content, const std::string& uri, StringC& error, xmlDict* names) {
  if (content.size() > INT_MAX) {
    error = L"The file is too large.";
    return nullptr;
  }
  ParsingS parsing;
  const ParserT parser = MakeParser(parsing);
  if (names) {
    xmlDictFree(parser->dict);
    parser->dict = names;
    xmlDictReference(names);
  }
  xmlDoc* document =
      xmlCtxtReadMemory(parser.get(), content.data(), static_cast<int>(content.size()), uri.c_str(), nullptr, OPTIONS);
  return Check(parser.get(), parsing, document, error);
}

StringC FromXml(const xmlChar* text) {
  return text ? StringC::FromUtf8(reinterpret_cast<const char*>(text)) : StringC();
}

std::string QualifiedName(const xmlNode* node) {
  const StringC name = FromXml(node->name);
  return (node->ns && node->ns->prefix ? FromXml(node->ns->prefix) + L":" + name : name).ToAscii();
}

std::vector<std::pair<std::string, StringC>> AttributesOf(const xmlNode* node) {
  std::vector<std::pair<std::string, StringC>> attributes;
  for (const xmlNs* ns = node->nsDef; ns; ns = ns->next) {
    attributes.emplace_back(ns->prefix ? "xmlns:" + FromXml(ns->prefix).ToAscii() : "xmlns", FromXml(ns->href));
  }
  for (const xmlAttr* a = node->properties; a; a = a->next) {
    xmlChar* value = xmlNodeListGetString(node->doc, a->children, 1);
    attributes.emplace_back(QualifiedName(reinterpret_cast<const xmlNode*>(a)), FromXml(value));
    xmlFree(value);
  }
  return attributes;
}
}
