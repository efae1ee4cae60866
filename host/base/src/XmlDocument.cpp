#include "XmlDocument.h"

#include <climits>

#include "base/SafeFile.h"

namespace XML {
DocumentT Own(xmlDoc* document) {
  return {document, [](xmlDoc* d) {
            if (d) xmlFreeDoc(d);
          }};
}

namespace {
void Refuse(void* parser) {
  auto* context = static_cast<xmlParserCtxt*>(parser);
  context->_private = context;
  xmlStopParser(context);
  context->wellFormed = 0;
}
void OnEntity(void* parser, const xmlChar*, int, const xmlChar*, const xmlChar*, xmlChar*) { Refuse(parser); }
void OnAttribute(void* parser, const xmlChar*, const xmlChar*, int, int, const xmlChar* value, xmlEnumeration* tree) {
  xmlFreeEnumeration(tree);  // the parser leaves it to whoever it tells
  if (value) Refuse(parser);
}
}

DocumentT ReadDocument(const std::filesystem::path& path, StringC& error) {
  if (const auto content = BSS::ReadFile(path)) return ParseDocument(*content, path, error);
  error = L"The file cannot be read: " + StringC::FromPath(path);
  return {};
}

DocumentT ParseDocument(std::string_view content, const std::string& uri, StringC& error) {
  return Own(Parse(content, uri, error, nullptr));
}

xmlDoc* Parse(std::string_view content, const std::string& uri, StringC& error, xmlDict* names) {
  if (content.size() > INT_MAX) {
    error = L"The file is too large.";
    return nullptr;
  }
  const std::unique_ptr<xmlParserCtxt, decltype(&xmlFreeParserCtxt)> parser(xmlNewParserCtxt(), xmlFreeParserCtxt);
  if (names) {
    xmlDictFree(parser->dict);
    parser->dict = names;
    xmlDictReference(names);
  }
  parser->sax->entityDecl = OnEntity;
  parser->sax->attributeDecl = OnAttribute;
  constexpr int options = XML_PARSE_NONET | XML_PARSE_NOERROR | XML_PARSE_NOWARNING | XML_PARSE_NOCDATA;
  xmlDoc* document =
      xmlCtxtReadMemory(parser.get(), content.data(), static_cast<int>(content.size()), uri.c_str(), nullptr, options);
  if (parser->_private) {
    xmlFreeDoc(document);
    error = L"The file declares texts of its own. Such files are not read.";
    return nullptr;
  }
  if (document) return document;
  const xmlError* last = xmlCtxtGetLastError(parser.get());
  error = StringC::FromUtf8(last && last->message ? last->message : "no XML document");
  error.Trim(L" \n");
  if (last) error += StringC::Formatted(L" (line %d)", last->line);
  return nullptr;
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
