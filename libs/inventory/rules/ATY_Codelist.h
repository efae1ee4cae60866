#pragma once
#include "base/Archive.h"
#include "base/Std.h"
#include "base/StringC.h"
#include "brannlib/survey/points/ABLEx_ItemId.h"

// A file may write codes, attributes and choices in another case than the job. When it is checked they become those of
// the job: from then on they are equal or not. In a forest H is the height of a tree, and h that of its stem.
namespace ATY {
inline bool IsSame(const StringC& a, const StringC& b) { return a.Compare(b, false) == 0; }  // item ids, words of files
StringC JoinNames(const std::vector<StringC>&, const wchar_t* separator = L", ");

// The attribute applies while its parent is shown with one of the values.
struct AttributeParentConditionC {
  StringC parent;
  std::vector<StringC> values;
};

// What is offered while the parent has that value. All filters that match intersect.
struct AttributeChoiceListFilterC {
  StringC parent, parentValue;
  std::vector<StringC> values;
};

struct AttributeC {
  StringC name;
  std::vector<AttributeParentConditionC> conditions;  // one at most in rules that were checked
  std::vector<AttributeChoiceListFilterC> filters;
};

struct CodeC {
  StringC name;
  std::vector<AttributeC> attributes;
  const AttributeC* FindAttribute(const StringC&) const;  // the first; null: none
};

struct CodelistC {
  std::vector<CodeC> codes;
  const CodeC* FindCode(const StringC&) const;
};

// Which code or attribute of the code list stands for a feature of an application.
struct CodeMappingS {
  StringC application;
  std::vector<std::pair<StringC, StringC>> names;  // internal name, name in the code list
};

// What a rules file holds.
struct CodeRulesS {
  CodelistC codelist;
  std::vector<CodeMappingS> mappings;
};

// The codes that a list shows.
struct CodeFilterS {
  static constexpr size_t MAX_CODES = 30;
  bool multiple = false;  // all of codes, else code alone
  StringC code;
  std::vector<StringC> codes;
  std::vector<StringC> GetNames() const;  // of the codes that pass; none: everything does
  bool Passes(const StringC& code) const;
  bool Read(CPI::ArchiveC&);
  void Write(CPI::ArchiveC&) const;
};

using ABLEx::ItemIdGeneratorC;
}
