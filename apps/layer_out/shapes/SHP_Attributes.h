#pragma once
#include "base/StringC.h"

namespace SHP {
constexpr size_t LONGEST_NAME = 10;                          // of a field in a table, bytes
std::string CutText(const std::string& utf8, size_t bytes);  // not longer than that, never half a character

// Named values of one record, in their order. A name that is there already, in whatever case, gets a number: "Code_1".
class AttributesC {
 public:
  enum TypeT { AT_Integer = 1, AT_Double = 2, AT_Text = 3 };
  struct ItemT {
    std::string name;
    TypeT type;
    std::string text;  // as it stands in the table, UTF-8; empty: no value
  };

  void AddField(const std::string& name, TypeT);  // without value
  void AddString(const std::string& name, const std::string& utf8);
  void AddString(const std::string& name, const StringC& text) { AddString(name, text.ToUtf8()); }
  void AddDouble(const std::string& name, double);  // four decimals; no value for what a table cannot hold
  void AddInteger(const std::string& name, long);

  // Texts like "_DRadius=2.5;_SName=Oak": pairs between delimiters, each with a separator. A pair without value is left
  // out.
  void Parse(const std::string& text, const std::string& delimiters, const std::string& separator);
  // Takes items whose names begin with _D, _I or _S, as numbers, whole numbers and texts, under the rest of their
  // names, cut to what a table holds.
  void Merge(const AttributesC&);
  void ParseAndMerge(const std::string& text, const std::string& delimiters, const std::string& separator);

  const std::vector<ItemT>& GetItems() const { return m_items; }

 private:
  std::string MakeUniqueName(const std::string& wanted) const;
  std::vector<ItemT> m_items;
};

bool IsSameName(const std::string& a, const std::string& b);  // readers ignore the case of field names
}
