#include "base/Xsl.h"

#include <libexslt/exslt.h>
#include <libxml/uri.h>
#include <libxml/xpathInternals.h>
#include <libxslt/documents.h>
#include <libxslt/extensions.h>
#include <libxslt/extra.h>
#include <libxslt/security.h>
#include <libxslt/transform.h>
#include <libxslt/xsltutils.h>
#include <malloc.h>

#include <future>

#include "XmlDocument.h"
#include "base/Platform.h"
#include "base/SafeFile.h"

namespace XML {
namespace {
const xmlChar* Chars(const char* text) { return reinterpret_cast<const xmlChar*>(text); }

thread_local std::filesystem::path t_folder;  // of the stylesheet at work: the only one it may read from

// What stylesheets include, import or ask for with document(). The file that is checked is the one that is read: the
// name may be escaped once more than whoever asked for it knew.
xmlDoc* LoadForStylesheet(const xmlChar* uri, xmlDict* dictionary, int, void*, xsltLoadType) {
  std::string name = reinterpret_cast<const char*>(uri);
  if (name.starts_with("file://")) name.erase(0, std::min(name.find('/', 7), name.size()));
  const std::unique_ptr<char, void (*)(void*)> plain(xmlURIUnescapeString(name.c_str(), 0, nullptr),
                                                     [](void* text) { xmlFree(text); });
  for (const std::string& path : {name, std::string(plain ? plain.get() : "")}) {
    StringC error;
    if (!BSS::LiesIn(path, t_folder)) continue;
    if (const auto content = BSS::ReadFile(path))
      return Parse(*content, reinterpret_cast<const char*>(uri), error, dictionary);
  }
  return nullptr;
}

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

// ---- What a stylesheet may take. A few lines can double a text until the memory is full.

constexpr int64_t MOST_MEMORY = 400 << 20;  // then it is asked to stop
constexpr int64_t LAST_PART = 150;          // per cent of it: from there on it gets no large block more
constexpr int64_t MEMORY_PER_BYTE = 12;     // of a file, once it is read: that is what jobs take
constexpr size_t LARGE_BLOCK = 1 << 20;     // a text; without small ones the library crashes
constexpr auto LONGEST_UNWATCHED = std::chrono::minutes(2);  // nobody can stop it

struct WatchS {
  xsltTransformContext* context;
  int64_t most, memory = 0;
  std::atomic<bool> isTooLarge = false, isStopped = false;

  void Stop() {  // at the next instruction or part of an expression
    std::atomic_ref(context->xpathCtxt->opLimit).store(1);
    std::atomic_ref(context->opLimit).store(1);
    isStopped = true;
  }
  void Refuse() {
    if (!isTooLarge.exchange(true)) Stop();
  }
  void Count(int64_t bytes) {
    memory += bytes;
    if (memory > most) Refuse();
  }
};
thread_local WatchS* t_watch = nullptr;

void* Counted(void* block) {
  if (t_watch && block) t_watch->Count(static_cast<int64_t>(malloc_usable_size(block)));
  return block;
}
bool IsTooMuch(size_t size) {
  if (!t_watch || size < LARGE_BLOCK ||
      100 * (t_watch->memory + static_cast<int64_t>(size)) <= LAST_PART * t_watch->most)
    return false;
  t_watch->Refuse();
  return true;
}
void Free(void* block) {
  if (t_watch && block) t_watch->memory -= static_cast<int64_t>(malloc_usable_size(block));
  std::free(block);
}
void* Allocate(size_t size) { return IsTooMuch(size) ? nullptr : Counted(std::malloc(size)); }
void* Reallocate(void* block, size_t size) {
  if (IsTooMuch(size)) return nullptr;
  const auto before = static_cast<int64_t>(block ? malloc_usable_size(block) : 0);
  void* moved = std::realloc(block, size);
  if (t_watch && moved) t_watch->memory -= before;
  return Counted(moved);
}
char* Duplicate(const char* text) {
  const size_t size = std::strlen(text) + 1;
  void* copy = Allocate(size);
  return copy ? static_cast<char*>(std::memcpy(copy, text, size)) : nullptr;
}

int64_t GetFreeMemory() {
  PLT::MemoryStatusT memory{};
  return PLT::GetMemoryStatus(memory) ? static_cast<int64_t>(memory.availPhys) : std::numeric_limits<int64_t>::max();
}

void Prepare() {
  static const bool done = [] {
    xmlMemSetup(Free, Allocate, Reallocate, Duplicate);  // blocks from before are the same ones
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

// No template sees the blanks between elements, and they are a third of a job. Those of xsl:text are meant.
bool RemoveBlankTexts(xmlNode* parent) {
  const bool isMeant =
      parent->ns && xmlStrEqual(parent->ns->href, XSLT_NAMESPACE) && xmlStrEqual(parent->name, Chars("text"));
  std::optional<bool> isKept;
  for (xmlNode* node = isMeant ? nullptr : parent->children; node;) {
    xmlNode* next = node->next;
    if (xmlIsBlankNode(node)) {
      if (!isKept) isKept = xmlNodeGetSpacePreserve(parent) == 1;
      if (*isKept) break;
      xmlUnlinkNode(node);
      xmlFreeNode(node);
    }
    node = next;
  }
  return false;  // the element itself stays
}
}

DomC::DomC() = default;

std::unique_ptr<DomC> DomC::Load(const StringC& path, StringC& error) {
  std::error_code none;
  const auto size = std::filesystem::file_size(path.ToPath(), none);
  if (!none && static_cast<int64_t>(size) > GetFreeMemory() / MEMORY_PER_BYTE) {
    error = L"Not enough memory for " + path;
    return nullptr;
  }
  const DocumentT document = ReadLargeDocument(path.ToPath(), error, RemoveBlankTexts);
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

StringC DomC::GetText(const char* variable) const {
  StringC value;
  SelectVariable(("/*/xsl:variable[@name='" + std::string(variable) + "']").c_str(), value);
  value.Trim(L" \t\r\n'\"");
  return value;
}

std::vector<std::pair<std::string, StringC>> DomC::GetRootAttributes() const {
  return AttributesOf(xmlDocGetRootElement(static_cast<xmlDoc*>(m_document.get())));
}

namespace {
struct BytesS {
  std::unique_ptr<xmlChar, void (*)(xmlChar*)> text{nullptr, [](xmlChar* t) { xmlFree(t); }};
  int size = 0;
};

bool Apply(xsltStylesheet& sheet, xmlDoc& source, xsltTransformContext& context, BytesS& bytes) {
  const DocumentT result = Own(xsltApplyStylesheetUser(&sheet, &source, nullptr, nullptr, nullptr, &context));
  if (!result || context.state != XSLT_STATE_OK) return false;
  xmlChar* text = nullptr;
  const bool isSaved = xsltSaveResultToString(&text, &bytes.size, result.get(), &sheet) == 0;
  bytes.text.reset(text);
  return isSaved;
}
}

bool DomC::Transform(const DomC& stylesheet, const StringC& outPath, StringC& error,
                     const std::function<bool()>& goOn) const {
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
  auto* source = static_cast<xmlDoc*>(m_document.get());  // there may be no room for a copy of a large job
  const std::unique_ptr<xsltTransformContext, decltype(&xsltFreeTransformContext)> context(
      xsltNewTransformContext(compiled.get(), source), xsltFreeTransformContext);
  xsltSetCtxtSecurityPrefs(Security(), context.get());

  WatchS watch{context.get(), std::min(MOST_MEMORY, GetFreeMemory() / LAST_PART * 100)};
  BytesS bytes;
  auto work = std::async(std::launch::async, [&, folder = t_folder] {
    t_folder = folder;
    t_watch = &watch;
    const bool isDone = Apply(*compiled, *source, *context, bytes);
    t_watch = nullptr;
    return isDone;
  });
  const auto start = std::chrono::steady_clock::now();
  while (work.wait_for(std::chrono::milliseconds(100)) == std::future_status::timeout) {
    const bool isWanted = goOn ? goOn() : std::chrono::steady_clock::now() - start < LONGEST_UNWATCHED;
    if (!isWanted) watch.Stop();
  }
  const bool isDone = work.get();
  if (watch.isTooLarge || watch.isStopped || !isDone) {
    error = watch.isTooLarge  ? StringC(L"The stylesheet needs too much memory.")
            : watch.isStopped ? StringC(L"The stylesheet was stopped.")
                              : errors.Get(L"The stylesheet could not be applied.");
    return false;
  }
  const std::string_view written(reinterpret_cast<const char*>(bytes.text.get()), static_cast<size_t>(bytes.size));
  if (BSS::WriteFileSafely(outPath.ToPath(), written)) return true;
  error = L"The file cannot be written: " + outPath;
  return false;
}
}
