#include "protocol/TBU_ProjectXml.h"

#include "brannlib/files/Encoding.h"
#include "brannlib/files/IO_TextRecord.h"
#include "brannlib/survey/points/ABLEx_PointRecords.h"
#include "link/IO_Lines.h"

namespace TBU {
XmlC XmlC::Take(XML::ReaderC& reader, const XML::XMLDocObjectC& source) {
  XmlC element;
  element.m_tag = source.GetTag();
  element.m_text = source.GetText();
  element.m_text.Trim(L" \t\r\n");
  for (const char* name : {"Name", "ID"})
    if (const StringC* value = source.GetAttribute(name)) element.m_attributes.emplace_back(name, *value);
  for (auto child = reader.FirstChild(source); child; child = reader.NextChild(source))
    element.m_children.push_back(Take(reader, *child));
  return element;
}

std::optional<XmlC> XmlC::FromText(const std::string& text) {
  XML::ReaderC reader;
  const auto root = reader.ReadText(IO::DecodeText(text).ToUtf8());
  return root ? std::optional(Take(reader, *root)) : std::nullopt;
}

std::optional<XmlC> XmlC::FromFile(const StringC& path) {
  XML::ReaderC reader(path);
  const auto root = reader.ReadRoot();
  return root ? std::optional(Take(reader, *root)) : std::nullopt;
}

void XmlC::Collect(std::string_view path, std::vector<const XmlC*>& found, bool firstOnly) const {
  const size_t slash = path.find('/');
  for (const XmlC& child : m_children) {
    if (child.m_tag != path.substr(0, slash)) continue;
    if (slash == std::string_view::npos)
      found.push_back(&child);
    else
      child.Collect(path.substr(slash + 1), found, firstOnly);
    if (firstOnly && !found.empty()) return;
  }
}

const XmlC* XmlC::Find(std::string_view path) const {
  std::vector<const XmlC*> found;
  Collect(path, found, true);
  return found.empty() ? nullptr : found.front();
}

std::vector<const XmlC*> XmlC::FindAll(std::string_view path) const {
  std::vector<const XmlC*> found;
  Collect(path, found, false);
  return found;
}

const XmlC* XmlC::FindLast(std::string_view tag) const {
  for (auto child = m_children.rbegin(); child != m_children.rend(); ++child) {
    if (const XmlC* below = child->FindLast(tag)) return below;
    if (child->m_tag == tag) return &*child;
  }
  return nullptr;
}

std::optional<StringC> XmlC::GetText(std::string_view path) const {
  const XmlC* element = Find(path);
  return element ? std::optional(element->m_text) : std::nullopt;
}

std::optional<StringC> XmlC::GetAttribute(std::string_view name) const {
  for (const auto& [known, value] : m_attributes)
    if (known == name) return value;
  return {};
}

double XmlC::GetNumber(std::string_view path) const {
  double value = 0;
  const auto text = GetText(path);
  return text && IO::ToNumber(text->ToUtf8(), value) ? value : GMP::NaN();
}

// ---- points

PointInfoC ReadPoint(const XmlC& point) {
  // The mean of several measurements counts when there is one.
  const auto read = [&point](const std::string& place, const char* axis) {
    const double level = point.GetNumber(place + "/Mittelung/Stufe");
    const double value = point.GetNumber(place + (std::abs(level) >= 1 ? "/Mittelung/" : "/") + axis);
    return std::abs(value) <= ABLEx::FARTHEST ? value : GMP::NaN();
  };
  PointInfoC info;
  info.m_strName = point.GetAttribute("Name").value_or(StringC());
  info.X = read("Lagen/Lage", "X");
  info.Y = read("Lagen/Lage", "Y");
  info.Z = read("Hoehen/Hoehe", "Z");
  info.m_strCode = point.GetText("Attribute/PC");
  info.m_strAttibute1 = point.GetText("Attribute/VC");
  info.m_strAttibute2 = point.GetText("Attribute/VHTC");
  return info;
}

StringC EscapeXml(const StringC& text) {
  std::wstring plain;
  const StringC escaped = StringC::FromUtf8(XML::EscapeUtf8(text.str()));
  for (const wchar_t c : escaped.str()) {
    if (c < 127)
      plain += c;
    else
      plain += L"&#" + std::to_wstring(unsigned(c)) + L";";
  }
  return plain;
}

StringC WritePoint(const PointInfoC& point, const ProjectInfoC& project) {
  const auto element = [](const wchar_t* tag, double value) {
    return StringC(L"<") + tag + L">" + StringC(IO::ToDecimals(value, 4)) + L"</" + tag + L">";
  };
  const auto begin = [](const wchar_t* tag, const StringC& name) {
    return StringC(L"<") + tag + L" Name=\"" + EscapeXml(name) + L"\">";
  };
  StringC text = begin(L"Punkt", point.m_strName);
  if (point.HasPlan())
    text += L"<Lagen>" + begin(L"Lage", project.PositionSystem) + element(L"Y", point.Y) + element(L"X", point.X) +
            L"<Stufe>1</Stufe></Lage></Lagen>";
  if (std::isfinite(point.Z))
    text += L"<Hoehen>" + begin(L"Hoehe", project.HeightSystem) + element(L"Z", point.Z) +
            L"<Stufe>1</Stufe></Hoehe></Hoehen>";
  return text + L"</Punkt>";
}
}
