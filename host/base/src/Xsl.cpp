#include "base/Xsl.h"

#include <libexslt/exslt.h>
#include <libxml/xpathInternals.h>
#include <libxslt/documents.h>
#include <libxslt/extensions.h>
#include <libxslt/extra.h>
#include <libxslt/security.h>
#include <libxslt/transform.h>
#include <libxslt/xsltutils.h>

#include "SafeFile.h"
#include "XmlDocument.h"

namespace XML {
namespace {
const xmlChar* Chars(const char* text) { return reinterpret_cast<const xmlChar*>(text); }

// What stylesheets include, import or ask for with document().
xmlDoc* LoadForStylesheet(const xmlChar* uri, xmlDict* dictionary, int, void*, xsltLoadType) {
  xmlParserCtxt* parser = xmlNewParserCtxt();
  if (!parser) return nullptr;
  if (dictionary) {
    xmlDictFree(parser->dict);
    parser->dict = dictionary;
    xmlDictReference(dictionary);
  }
  xmlDoc* document = xmlCtxtReadFile(parser, reinterpret_cast<const char*>(uri), nullptr,
                                     XML_PARSE_NONET | XML_PARSE_NOCDATA | XML_PARSE_NOERROR);
  xmlFreeParserCtxt(parser);
  return document;
}

thread_local std::filesystem::path t_folder;  // of the stylesheet at work: the only one it may read from

int MayRead(xsltSecurityPrefs*, xsltTransformContext*, const char* path) {
  std::error_code error;
  const auto file = std::filesystem::weakly_canonical(path, error).lexically_relative(t_folder);
  return !error && !file.empty() && *file.begin() != "..";
}

xsltSecurityPrefs* Security() {
  static xsltSecurityPrefs* const security = [] {
    xsltSecurityPrefs* made = xsltNewSecurityPrefs();
    xsltSetSecurityPrefs(made, XSLT_SECPREF_READ_FILE, MayRead);
    for (const auto option : {XSLT_SECPREF_WRITE_FILE, XSLT_SECPREF_CREATE_DIRECTORY, XSLT_SECPREF_READ_NETWORK,
                              XSLT_SECPREF_WRITE_NETWORK}) {
      xsltSetSecurityPrefs(made, option, xsltSecurityForbid);
    }
    return made;
  }();
  return security;
}

void Prepare() {
  static const bool done = [] {
    exsltRegisterAll();
    xsltRegisterExtModuleFunction(Chars("node-set"), Chars("urn:schemas-microsoft-com:xslt"), xsltFunctionNodeSet);
    xsltSetLoaderFunc(LoadForStylesheet);
    xsltSetDefaultSecurityPrefs(Security());
    return true;
  }();
  static_cast<void>(done);
}

void Collect(void* into, const char* format, ...) __attribute__((format(printf, 2, 3)));
void Collect(void* into, const char* format, ...) {
  char text[1000];
  va_list arguments;
  va_start(arguments, format);
  std::vsnprintf(text, sizeof text, format, arguments);
  va_end(arguments);
  static_cast<std::string*>(into)->append(text);
}

// The library reports faults of a stylesheet to one place for the whole program.
class CollectedErrorsC {
 public:
  CollectedErrorsC() { xsltSetGenericErrorFunc(&m_text, Collect); }
  ~CollectedErrorsC() { xsltSetGenericErrorFunc(nullptr, nullptr); }
  StringC Get(const wchar_t* otherwise) const {
    StringC text = StringC::FromUtf8(m_text);
    text.Trim(L" \n");
    return text.IsEmpty() ? StringC(otherwise) : text;
  }

 private:
  std::string m_text;
};

void RemoveBlankTexts(xmlNode* parent) {
  for (xmlNode* node = parent->children; node;) {
    xmlNode* next = node->next;
    if (node->type == XML_ELEMENT_NODE && xmlNodeGetSpacePreserve(node) != 1) RemoveBlankTexts(node);
    if (xmlIsBlankNode(node)) {
      xmlUnlinkNode(node);
      xmlFreeNode(node);
    }
    node = next;
  }
}
}

DomC::DomC() = default;

std::unique_ptr<DomC> DomC::Load(const StringC& path, StringC& error) {
  const DocumentT document = ReadDocument(path.ToPath(), error);
  if (!document) return nullptr;
  std::unique_ptr<DomC> dom(new DomC);
  dom->m_document = document;
  return dom;
}

bool DomC::SelectVariable(const char* xpath, StringC& value) const {
  auto* document = static_cast<xmlDoc*>(m_document.get());
  const std::unique_ptr<xmlXPathContext, decltype(&xmlXPathFreeContext)> context(xmlXPathNewContext(document),
                                                                                 xmlXPathFreeContext);
  const xmlNode* root = xmlDocGetRootElement(document);
  for (const xmlNs* ns = root ? root->nsDef : nullptr; ns; ns = ns->next) {
    if (ns->prefix) xmlXPathRegisterNs(context.get(), ns->prefix, ns->href);
  }
  xmlXPathRegisterNs(context.get(), Chars("xsl"), XSLT_NAMESPACE);
  context->error = [](void*, xmlError*) {};
  const std::unique_ptr<xmlXPathObject, decltype(&xmlXPathFreeObject)> found(
      xmlXPathEvalExpression(Chars(xpath), context.get()), xmlXPathFreeObject);
  if (!found || found->type != XPATH_NODESET || xmlXPathNodeSetIsEmpty(found->nodesetval)) return false;
  xmlNode* node = found->nodesetval->nodeTab[0];
  xmlChar* text = node->type == XML_ELEMENT_NODE ? xmlGetNoNsProp(node, Chars("select")) : nullptr;
  if (!text) text = xmlNodeGetContent(node);
  value = FromXml(text);
  xmlFree(text);
  return true;
}

std::vector<std::pair<std::string, StringC>> DomC::GetRootAttributes() const {
  return AttributesOf(xmlDocGetRootElement(static_cast<xmlDoc*>(m_document.get())));
}

bool DomC::Transform(const DomC& stylesheet, const StringC& outPath, StringC& error) const {
  Prepare();
  const CollectedErrorsC errors;
  xmlDoc* rules =
      xmlCopyDoc(static_cast<xmlDoc*>(stylesheet.m_document.get()), 1);  // goes over to the compiled stylesheet
  std::error_code noFolder;
  t_folder = std::filesystem::weakly_canonical(FromXml(rules->URL).ToPath(), noFolder).parent_path();
  const std::unique_ptr<xsltStylesheet, decltype(&xsltFreeStylesheet)> compiled(xsltParseStylesheetDoc(rules),
                                                                                xsltFreeStylesheet);
  if (!compiled || compiled->errors) {
    if (!compiled) xmlFreeDoc(rules);
    error = errors.Get(L"The stylesheet is not valid.");
    return false;
  }
  const DocumentT source = Own(xmlCopyDoc(static_cast<xmlDoc*>(m_document.get()), 1));
  RemoveBlankTexts(xmlDocGetRootElement(source.get()));
  const std::unique_ptr<xsltTransformContext, decltype(&xsltFreeTransformContext)> context(
      xsltNewTransformContext(compiled.get(), source.get()), xsltFreeTransformContext);
  xsltSetCtxtSecurityPrefs(Security(), context.get());
  const DocumentT result =
      Own(xsltApplyStylesheetUser(compiled.get(), source.get(), nullptr, nullptr, nullptr, context.get()));
  if (!result || context->state != XSLT_STATE_OK) {
    error = errors.Get(L"The stylesheet could not be applied.");
    return false;
  }
  xmlChar* bytes = nullptr;
  int size = 0;
  const bool saved = xsltSaveResultToString(&bytes, &size, result.get(), compiled.get()) == 0;
  const bool written = saved && BSS::WriteFileSafely(outPath.ToPath(), {reinterpret_cast<const char*>(bytes),
                                                                        static_cast<std::size_t>(size)});
  xmlFree(bytes);
  if (!written) error = L"The file cannot be written: " + outPath;
  return written;
}
}
