#pragma once
#include "TBU_Model.h"
#include "base/Xml.h"

namespace TBU {
// An element of the documents of Tabuloplan. Documents with declarations of their own are refused.
class XmlC {
 public:
  static std::optional<XmlC> FromText(const std::string&);
  static std::optional<XmlC> FromFile(const StringC& path);

  const std::string& GetTag() const { return m_tag; }
  const XmlC* Find(std::string_view path) const;     // "Lagen/Lage/X"; null: there is none
  const XmlC* FindLast(std::string_view tag) const;  // at any depth
  std::vector<const XmlC*> FindAll(std::string_view path) const;
  std::optional<StringC> GetText(std::string_view path) const;
  std::optional<StringC> GetAttribute(std::string_view name) const;
  double GetNumber(std::string_view path) const;  // NaN: missing or no number

 private:
  static XmlC Take(XML::ReaderC&, const XML::XMLDocObjectC&);
  void Collect(std::string_view path, std::vector<const XmlC*>&, bool firstOnly) const;
  std::string m_tag;
  StringC m_text;
  std::vector<std::pair<std::string, StringC>> m_attributes;
  std::vector<XmlC> m_children;
};

PointInfoC ReadPoint(const XmlC& point);
// With plain letters only: any program reads it, whatever letters it expects. An unknown height is left out.
StringC WritePoint(const PointInfoC&, const ProjectInfoC&);
StringC EscapeXml(const StringC&);
}
