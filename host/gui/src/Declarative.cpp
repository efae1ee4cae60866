#include "gui/Declarative.h"

#include "Focus.h"
#include "gui/CtrlInput.h"

namespace GUI {
namespace {
StringC ToText(const DeclarativeCtrlC::ValueT& value) {
  struct {
    StringC operator()(std::monostate) const { return {}; }
    StringC operator()(bool v) const { return StringC(v ? L"true" : L"false"); }
    StringC operator()(int v) const { return StringC(std::to_wstring(v)); }
    StringC operator()(double v) const { return StringC::Formatted(L"%g", v); }
    StringC operator()(const std::string& v) const { return StringC(v); }
    StringC operator()(const StringC& v) const { return v; }
  } text;
  return std::visit(text, value);
}

// A text in the type that the property has now.
bool FromText(const StringC& text, DeclarativeCtrlC::ValueT& value) {
  long whole = 0;
  double real = 0;
  if (std::holds_alternative<bool>(value)) {
    value = text == StringC(L"true");
    return text == StringC(L"true") || text == StringC(L"false");
  }
  if (std::holds_alternative<int>(value)) return text.ToLong(whole) && (value = static_cast<int>(whole), true);
  if (std::holds_alternative<double>(value)) return text.ToDouble(real) && (value = real, true);
  if (std::holds_alternative<std::string>(value)) return value = text.ToAscii(), true;
  return value = text, true;
}
}

DeclarativeCtrlC::DeclarativeCtrlC(const StringC& url) : m_url(url) {}

bool DeclarativeCtrlC::RegisterProperty(int index, const char* name, const ValueT& initial) {
  return m_properties.try_emplace(index, PropertyT{name, initial}).second && (Touch(), true);
}

bool DeclarativeCtrlC::SetProperty(int index, const ValueT& value) {
  const auto property = m_properties.find(index);
  if (property == m_properties.end()) return false;
  property->second.value = value;
  Touch();
  return true;
}

DeclarativeCtrlC::ValueT DeclarativeCtrlC::GetProperty(int index) const {
  const auto property = m_properties.find(index);
  return property == m_properties.end() ? ValueT() : property->second.value;
}

OBS::SubjectC& DeclarativeCtrlC::GetPropertySubject() { return m_propertySubject; }
const StringC& DeclarativeCtrlC::GetUrl() const { return m_url; }

std::vector<int> DeclarativeCtrlC::GetProperties() const {
  std::vector<int> indices;
  for (const auto& [index, property] : m_properties) indices.push_back(index);
  return indices;
}

const std::string& DeclarativeCtrlC::GetPropertyName(int index) const {
  static const std::string none;
  const auto property = m_properties.find(index);
  return property == m_properties.end() ? none : property->second.name;
}

bool DeclarativeCtrlC::ChangeByDocument(int index, const ValueT& value) {
  const auto property = m_properties.find(index);
  if (property == m_properties.end()) return false;
  const ValueT& now = property->second.value;
  if (now.index() != value.index() && !std::holds_alternative<std::monostate>(now)) return false;
  return FocusC::RunInput(*this, [&] {
    SetProperty(index, value);
    m_propertySubject.Notify(index, CE_PropertyChanged);
    return true;
  });
}

void DeclarativeCtrlC::Describe(CtrlInfoT& info) const {
  CtrlC::Describe(info);
  info.kind = CtrlInfoT::Declarative;
  info.text = m_url;
  for (const auto& [index, property] : m_properties)
    info.rows.push_back({StringC(std::to_wstring(index)), StringC(property.name), ToText(property.value)});
}

bool DeclarativeCtrlC::OnAction(const ActionT& action) {
  if (action.kind != ActionT::SetProperty) return CtrlC::OnAction(action);
  ValueT value = GetProperty(action.number);
  if (!m_properties.contains(action.number) || !FromText(action.text, value)) return false;
  SetProperty(action.number, value);
  m_propertySubject.Notify(action.number, CE_PropertyChanged);
  return true;
}
}
