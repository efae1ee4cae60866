#include "XmlDocument.h"

#include "SafeFile.h"

namespace XML {
DocumentT Own(xmlDoc* document) {
  return {document, [](xmlDoc* d) {
            if (d) xmlFreeDoc(d);
          }};
}

DocumentT ReadDocument(const std::filesystem::path& path, StringC& error) {
  if (const auto content = BSS::ReadFile(path)) return ParseDocument(*content, path, error);
  error = L"The file cannot be read: " + StringC::FromPath(path);
  return {};
}

DocumentT ParseDocument(std::string_view content, const std::filesystem::path& name, StringC& error) {
  const std::unique_ptr<xmlParserCtxt, decltype(&xmlFreeParserCtxt)> parser(xmlNewParserCtxt(), xmlFreeParserCtxt);
  constexpr int options = XML_PARSE_NONET | XML_PARSE_NOERROR | XML_PARSE_NOWARNING | XML_PARSE_NOCDATA;
  DocumentT document = Own(xmlCtxtReadMemory(parser.get(), content.data(), static_cast<int>(content.size()),
                                             name.c_str(), nullptr, options));
  if (document) return document;
  const xmlError* last = xmlCtxtGetLastError(parser.get());
  error = StringC::FromUtf8(last && last->message ? last->message : "no XML document");
  error.Trim(L" \n");
  if (last) error += StringC::Formatted(L" (line %d)", last->line);
  return {};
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
