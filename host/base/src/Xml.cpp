#include "base/Xml.h"

#include "XmlDocument.h"
#include "base/SafeFile.h"

namespace XML {
struct XMLDocObjectC::OriginT {
  std::weak_ptr<ReaderC::StateT> reader;
  xmlNode* node;       // valid while the reader's document is
  xmlNode* nextChild;  // where the walk over the children stands
  int depth;
};

struct ReaderC::StateT {
  ReaderC* reader;
  std::filesystem::path path;
  DocumentT document;
  StringC error;
  std::map<std::string, FactoryT, std::less<>> factories;
  FactoryT other = nullptr;
  std::map<std::string, TakeT, std::less<>> takers;
  std::unordered_map<const xmlNode*, std::any> kept;  // by the element around
};

struct WriterC::StateT {
  explicit StateT(const std::filesystem::path& path) : file(path) {
    file.Write("<?xml version=\"1.0\" encoding=\"UTF-8\"?>\n");
  }
  BSS::SafeFileC file;
  int depth = 0;
  bool inText = false;  // line breaks would change the text around them
};

namespace {
const wchar_t* const BLANKS = L" \t\r\n";

xmlNode* FirstElement(xmlNode* node) {
  while (node && node->type != XML_ELEMENT_NODE) node = node->next;
  return node;
}

StringC TextOf(const xmlNode* element) {
  StringC text;
  const xmlNode* node = element->children;
  for (; node && node->type != XML_ELEMENT_NODE; node = node->next) {
    if (node->type == XML_TEXT_NODE || node->type == XML_CDATA_SECTION_NODE) text += FromXml(node->content);
  }
  if (node) text.Trim(BLANKS);
  return text;
}
}

XMLDocObjectC::XMLDocObjectC() = default;
XMLDocObjectC::~XMLDocObjectC() = default;

void XMLDocObjectC::SetAttribute(const char* name, const StringC& value) {
  for (auto& [known, old] : m_attributes) {
    if (known == name) {
      old = value;
      return;
    }
  }
  m_attributes.emplace_back(name, value);
}

const StringC* XMLDocObjectC::GetAttribute(const char* name) const {
  for (const auto& [known, value] : m_attributes) {
    if (known == name) return &value;
  }
  return nullptr;
}

void XMLDocObjectC::SetTag(const char* tag) { m_tag = tag; }
std::string XMLDocObjectC::GetTag() const { return m_tag; }
void XMLDocObjectC::SetText(const StringC& text) { m_text = text; }
StringC XMLDocObjectC::GetText() const { return m_text; }
void XMLDocObjectC::AddChild(Ptr<XMLDocObjectC> child) {
  if (QTN_ASSERT(child)) m_children.push_back(std::move(child));
}
const std::vector<Ptr<XMLDocObjectC>>& XMLDocObjectC::GetChildren() const { return m_children; }
void XMLDocObjectC::SetReaderValue(int) {}

ReaderC* XMLDocObjectC::GetReader() const {
  const auto reader = m_origin ? m_origin->reader.lock() : nullptr;
  return reader ? reader->reader : nullptr;
}

bool XMLDocObjectC::Write(WriterC& writer) const {
  WriterC::StateT& out = *writer.m;
  if (!out.file.IsOpen()) return false;
  const auto lineBreak = [&] {
    if (!out.inText) out.file.Write("\n" + std::string(2 * out.depth, ' '));
  };
  const std::string tag = StringC(m_tag).ToUtf8();
  std::string start = "<" + tag;
  for (const auto& [name, value] : m_attributes)
    start += " " + StringC(name).ToUtf8() + "=\"" + EscapeUtf8(value.str()) + "\"";
  if (m_text.IsEmpty() && m_children.empty()) {
    out.file.Write(start + "/>");
  } else {
    out.file.Write(start + ">" + EscapeUtf8(m_text.str()));
    const bool outerText = std::exchange(out.inText, out.inText || !m_text.IsEmpty());
    ++out.depth;
    for (const auto& child : m_children) {
      lineBreak();
      if (!child->Write(writer)) return false;
    }
    --out.depth;
    if (!m_children.empty()) lineBreak();
    out.inText = outerText;
    out.file.Write("</" + tag + ">");
  }
  if (out.depth > 0) return true;
  out.file.Write("\n");
  return out.file.Commit();
}

ReaderC::ReaderC(const StringC& path) : m(std::make_shared<StateT>()) {
  m->reader = this;
  m->path = path.ToPath();
}
ReaderC::~ReaderC() = default;

void ReaderC::Register(const char* tag, FactoryT factory) {
  if (factory)
    m->factories[tag] = factory;
  else
    m->factories.erase(tag);
}
void ReaderC::SetDefault(FactoryT factory) { m->other = factory; }

void ReaderC::TakeEach(const char* tag, TakeT take) { m->takers[tag] = std::move(take); }

std::any& ReaderC::GetKept(const XMLDocObjectC& parent) {
  QTN_ASSERT(parent.GetReader() == this);
  return m->kept[parent.m_origin ? parent.m_origin->node : nullptr];
}

bool ReaderC::Take(void* place) {
  auto* node = static_cast<xmlNode*>(place);
  const auto taker = m->takers.find(QualifiedName(node));
  if (taker == m->takers.end() || !node->parent || node->parent->type != XML_ELEMENT_NODE) return false;
  int depth = 0;
  for (const xmlNode* above = node->parent; above->type == XML_ELEMENT_NODE; above = above->parent) ++depth;
  const auto element = Make(node, depth);
  if (!element) return false;
  taker->second(element, m->kept[node->parent]);
  element->m_origin.reset();
  const std::function<void(const xmlNode*)> forget = [&](const xmlNode* gone) {
    m->kept.erase(gone);
    for (const xmlNode* child = gone->children; child; child = child->next)
      if (child->type == XML_ELEMENT_NODE) forget(child);
  };
  forget(node);
  return true;
}

Ptr<XMLDocObjectC> ReaderC::ReadRoot() {
  if (!m->document) {
    m->document = m->takers.empty()
                      ? ReadDocument(m->path, m->error)
                      : ReadLargeDocument(m->path, m->error, [this](xmlNode* node) { return Take(node); });
  }
  return m->document ? Make(xmlDocGetRootElement(m->document.get()), 0) : nullptr;
}

Ptr<XMLDocObjectC> ReaderC::ReadText(std::string_view document) {
  m->document = ParseDocument(document, {}, m->error);
  return m->document ? ReadRoot() : nullptr;
}

Ptr<XMLDocObjectC> ReaderC::Make(void* place, int depth) {
  auto* node = static_cast<xmlNode*>(place);
  if (!node) return nullptr;
  const std::string tag = QualifiedName(node);
  const auto found = m->factories.find(tag);
  const FactoryT factory = found != m->factories.end() ? found->second : m->other;
  const Ptr<XMLDocObjectC> element = factory ? factory() : new AnyXMLDocObjectC;
  if (!QTN_ASSERT(element)) return nullptr;
  element->m_origin = std::make_shared<XMLDocObjectC::OriginT>(XMLDocObjectC::OriginT{m, node, nullptr, depth});
  element->SetTag(tag.c_str());
  for (const auto& [name, value] : AttributesOf(node)) element->SetAttribute(name.c_str(), value);
  element->SetText(TextOf(node));
  element->SetReaderValue(depth);
  return element;
}

Ptr<XMLDocObjectC> ReaderC::FirstChild(const XMLDocObjectC& parent) {
  if (!QTN_ASSERT(parent.GetReader() == this)) return nullptr;
  parent.m_origin->nextChild = FirstElement(parent.m_origin->node->children);
  return NextChild(parent);
}

Ptr<XMLDocObjectC> ReaderC::NextChild(const XMLDocObjectC& parent) {
  if (!QTN_ASSERT(parent.GetReader() == this)) return nullptr;
  xmlNode* node = parent.m_origin->nextChild;
  if (node) parent.m_origin->nextChild = FirstElement(node->next);
  return Make(node, parent.m_origin->depth + 1);
}

StringC ReaderC::GetError() const { return m->error; }

// Elements stay; their way back to the document does not.
void ReaderC::Close() {
  m->kept.clear();
  auto fresh = std::make_shared<StateT>(*m);
  fresh->document.reset();
  m = std::move(fresh);
}

WriterC::WriterC(const StringC& path) : m(std::make_shared<StateT>(path.ToPath())) {}
WriterC::~WriterC() = default;
bool WriterC::IsOpen() const { return m->file.IsOpen(); }

std::string EscapeUtf8(std::wstring_view text) {
  std::wstring escaped;
  escaped.reserve(text.size());
  for (const wchar_t c : text) {
    switch (c) {
      case L'&':
        escaped += L"&amp;";
        break;
      case L'<':
        escaped += L"&lt;";
        break;
      case L'>':
        escaped += L"&gt;";
        break;
      case L'"':
        escaped += L"&quot;";
        break;
      case L'\'':
        escaped += L"&apos;";
        break;
      case L'\t':
        escaped += L"&#9;";
        break;  // as they are, an attribute would get blanks and a text line feeds
      case L'\n':
        escaped += L"&#10;";
        break;
      case L'\r':
        escaped += L"&#13;";
        break;
      default:
        escaped +=
            (c >= 0 && c < L' ') || c == 0xFFFE || c == 0xFFFF ? wchar_t(0xFFFD) : c;  // XML has no place for these
    }
  }
  return StringC(escaped).ToUtf8();
}
}
