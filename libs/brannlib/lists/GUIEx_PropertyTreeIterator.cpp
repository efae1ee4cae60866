#include "brannlib/lists/GUIEx_PropertyTreeIterator.h"

#include <boost/property_tree/info_parser.hpp>
#include <boost/property_tree/xml_parser.hpp>

#include "base/Xml.h"
#include "brannlib/run/UTLEx_ThisApp.h"

namespace GUIEx {
namespace {
namespace pt = boost::property_tree;
using NodeT = pt::ptree;

std::string LocalName(const std::string& name) { return name.substr(name.rfind(':') + 1); }
bool IsRow(const std::string& key) { return !key.starts_with("<xml"); }

const NodeT* FindNode(const NodeT& start, const std::string& path) {
  const auto found = start.get_child_optional(path);
  return found ? &*found : nullptr;
}

std::string FindBelow(const NodeT& parent, const std::string& path, const std::string& tag) {
  for (const auto& [key, child] : parent) {
    if (!IsRow(key)) continue;
    const std::string here = path.empty() ? key : path + "." + key;
    if (LocalName(key) == tag) return here;
    if (std::string below = FindBelow(child, here, tag); !below.empty()) return below;
  }
  return {};
}

struct ElementC : XML::XMLDocObjectC {
  void SetAttribute(const char* name, const StringC& value) override {
    attributes.push_back({name, NodeT(value.ToUtf8())});
  }
  NodeT attributes;
};

// The reader refuses documents that are nested too deep for this.
NodeT TakeElement(XML::ReaderC& reader, const XML::XMLDocObjectC& element) {
  NodeT node(element.GetText().ToUtf8());
  const NodeT& attributes = static_cast<const ElementC&>(element).attributes;
  if (!attributes.empty()) node.push_back({"<xmlattr>", attributes});
  for (auto child = reader.FirstChild(element); child; child = reader.NextChild(element))
    node.push_back({child->GetTag(), TakeElement(reader, *child)});
  return node;
}

void ReadXmlTree(std::istream& in, NodeT& tree) {
  const std::string text{std::istreambuf_iterator<char>(in), {}};
  XML::ReaderC reader;
  reader.SetDefault([]() -> XML::XMLDocObjectC* { return new ElementC; });
  const auto root = reader.ReadText(text);
  if (!root) throw pt::ptree_error(reader.GetError().ToUtf8());
  tree.push_back({root->GetTag(), TakeElement(reader, *root)});
}
}

struct PropertyTreeIteratorC::TreeT {
  std::shared_ptr<NodeT> document = std::make_shared<NodeT>();
  NodeT* listed = nullptr;
  std::vector<NodeT::iterator> rows;
  std::size_t index = 0;
  std::string key, subKey, prefix;
  std::set<std::string> unchecked;
  mutable StringC text;

  void List(NodeT* node) {
    listed = node;
    rows.clear();
    index = 0;
    if (!node) return;
    for (auto i = node->begin(); i != node->end(); ++i) {
      if (IsRow(i->first)) rows.push_back(i);
    }
  }
  const NodeT::value_type* Current() const { return index < rows.size() ? &*rows[index] : nullptr; }

  template <class F>
  bool Read(const char* what, F read) {
    document = std::make_shared<NodeT>();
    bool ok = true;
    try {
      read(*document);
    } catch (const pt::ptree_error& error) {
      UTLEx::ThisAppC::Log().Write(6, "Error when reading %s: %.512s", what, error.what());
      document = std::make_shared<NodeT>();
      ok = false;
    }
    List(document.get());
    return ok;
  }
  template <class F>
  static bool Write(const char* what, std::ostream& out, F write) {
    try {
      write();
      return out.good();
    } catch (const pt::ptree_error& error) {
      UTLEx::ThisAppC::Log().Write(6, "Error when writing %s: %.512s", what, error.what());
      return false;
    }
  }
};

PropertyTreeIteratorC::PropertyTreeIteratorC() : m(std::make_unique<TreeT>()) {}
PropertyTreeIteratorC::~PropertyTreeIteratorC() = default;

bool PropertyTreeIteratorC::ReadXml(std::istream& in) {
  return m->Read("xml", [&in](NodeT& tree) { ReadXmlTree(in, tree); });
}
bool PropertyTreeIteratorC::ReadInfo(std::istream& in) {
  return m->Read("info", [&in](NodeT& tree) { pt::read_info(in, tree); });
}
bool PropertyTreeIteratorC::WriteXml(std::ostream& out) const {
  return TreeT::Write("xml", out,
                      [&] { pt::write_xml(out, *m->document, pt::xml_writer_settings<std::string>(' ', 0, "utf-8")); });
}
bool PropertyTreeIteratorC::WriteInfo(std::ostream& out) const {
  return TreeT::Write("info", out, [&] { pt::write_info(out, *m->document); });
}
void PropertyTreeIteratorC::Clear() {
  m->document = std::make_shared<NodeT>();
  m->prefix.clear();
  ResetToRoot();
}

bool PropertyTreeIteratorC::SetKey(const std::string& path, const std::string& subKey) {
  m->key = path;
  m->subKey = subKey;
  m->List(const_cast<NodeT*>(FindNode(*m->document, path)));
  return m->listed;
}
std::string PropertyTreeIteratorC::GetKey() const { return m->key; }
std::string PropertyTreeIteratorC::GetSubKey() const { return m->subKey; }
void PropertyTreeIteratorC::ResetToRoot() { m->List(m->document.get()); }

void PropertyTreeIteratorC::SortBy(const std::string& subPath, bool turnsEquals) {
  if (!m->listed) return;
  const auto value = [&](const NodeT::value_type& child) { return child.second.get_optional<std::string>(subPath); };
  std::vector<const NodeT::value_type*> order;
  for (const auto& child : *m->listed) order.push_back(&child);
  const auto known =
      std::stable_partition(order.begin(), order.end(), [&](const auto* child) { return value(*child).has_value(); });
  if (turnsEquals) std::reverse(order.begin(), known);
  std::stable_sort(order.begin(), known, [&](const auto* a, const auto* b) { return *value(*a) < *value(*b); });
  std::unordered_map<const NodeT::value_type*, std::size_t> rank;
  for (const auto* child : order) rank.emplace(child, rank.size());
  m->listed->sort([&](const auto& a, const auto& b) { return rank.at(&a) < rank.at(&b); });
  m->List(m->listed);
}

// ---- rows

int PropertyTreeIteratorC::GetItemCount() const { return static_cast<int>(m->rows.size()); }
bool PropertyTreeIteratorC::IsAtBegin() const { return m->rows.empty() || m->index == 0; }
bool PropertyTreeIteratorC::IsAtEnd() const { return m->index + 1 >= m->rows.size(); }
bool PropertyTreeIteratorC::Advance() { return !IsAtEnd() && (++m->index, true); }
bool PropertyTreeIteratorC::StepBack() { return !IsAtBegin() && (--m->index, true); }
void PropertyTreeIteratorC::Reset(bool toEnd) { m->index = toEnd && !m->rows.empty() ? m->rows.size() - 1 : 0; }

const StringC& PropertyTreeIteratorC::GetElementStr() const {
  const auto* row = m->Current();
  return m->text = !row ? StringC() : m->subKey.empty() ? StringC::FromUtf8(row->first) : GetValueAt(m->subKey);
}

bool PropertyTreeIteratorC::IsChecked() const {
  const auto* row = m->Current();
  return row && !m->unchecked.contains(row->first);
}
bool PropertyTreeIteratorC::SetChecked(bool ticked) {
  const auto* row = m->Current();
  if (!row) return false;
  if (ticked)
    m->unchecked.erase(row->first);
  else
    m->unchecked.insert(row->first);
  return true;
}
void PropertyTreeIteratorC::CheckAll() { m->unchecked.clear(); }
void PropertyTreeIteratorC::UncheckAll() {
  for (const auto& row : m->rows) m->unchecked.insert(row->first);
}
std::size_t PropertyTreeIteratorC::GetCheckedCount() const {
  return static_cast<std::size_t>(std::count_if(
      m->rows.begin(), m->rows.end(), [this](const auto& row) { return !m->unchecked.contains(row->first); }));
}

bool PropertyTreeIteratorC::IsDeletable() const { return m->Current() && ListIteratorC::IsDeletable(); }

bool PropertyTreeIteratorC::Delete() {
  if (!IsDeletable()) return false;
  m->unchecked.erase(m->Current()->first);
  m->listed->erase(m->rows[m->index]);
  const std::size_t next = m->index;
  m->List(m->listed);
  m->index = std::min(next, m->rows.empty() ? 0 : m->rows.size() - 1);
  return true;
}

bool PropertyTreeIteratorC::DeleteAll() {
  if (!IsDeletable()) return false;
  for (const auto& row : m->rows) m->listed->erase(row);
  m->unchecked.clear();
  m->List(m->listed);
  return true;
}

// ---- values

StringC PropertyTreeIteratorC::GetValue() const {
  const auto* row = m->Current();
  return row ? StringC::FromUtf8(row->second.data()) : StringC();
}

StringC PropertyTreeIteratorC::GetValueAt(const std::string& path) const {
  const auto* row = m->Current();
  const NodeT* node = row ? FindNode(row->second, path) : nullptr;
  return node ? StringC::FromUtf8(node->data()) : StringC();
}

std::string PropertyTreeIteratorC::GetPathValue(const std::string& path) const {
  const NodeT* node = FindNode(*m->document, path);
  return node ? node->data() : std::string();
}

bool PropertyTreeIteratorC::Find(const std::string& key) {
  const auto found =
      std::find_if(m->rows.begin(), m->rows.end(), [&key](const auto& row) { return row->first == key; });
  if (found == m->rows.end()) return false;
  m->index = static_cast<std::size_t>(found - m->rows.begin());
  return true;
}

std::unique_ptr<PropertyTreeIteratorC> PropertyTreeIteratorC::GetChildIterator() const { return GetChildrens({}, {}); }

std::unique_ptr<PropertyTreeIteratorC> PropertyTreeIteratorC::GetChildrens(const std::string& path,
                                                                           const std::string& subKey) const {
  auto children = std::make_unique<PropertyTreeIteratorC>();
  const auto* row = m->Current();
  const NodeT* node = row ? FindNode(row->second, path) : nullptr;
  if (!node) return children;
  children->m->document = m->document;
  children->m->key = path.empty() ? m->key : path;
  children->m->subKey = subKey;
  children->m->prefix = m->prefix;
  children->m->List(const_cast<NodeT*>(node));
  return children;
}

std::string PropertyTreeIteratorC::FindTag(const std::string& localName) const {
  return FindBelow(*m->document, {}, localName);
}

std::string PropertyTreeIteratorC::GetNamespacePrefix(const std::string& path, const std::string& marker) const {
  const NodeT* node = FindNode(*m->document, path);
  const auto attributes = node ? node->get_child_optional("<xmlattr>") : boost::none;
  if (!attributes) return {};
  for (const auto& [name, value] : *attributes) {
    if (value.data().find(marker) != std::string::npos) return name == "xmlns" ? std::string() : LocalName(name);
  }
  return {};
}

void PropertyTreeIteratorC::SetNamespacePrefix(const std::string& prefix) { m->prefix = prefix; }
std::string PropertyTreeIteratorC::QualifyName(const std::string& name) const {
  return m->prefix.empty() || name.find(':') != name.npos ? name : m->prefix + ":" + name;
}
}
