#pragma once
#include "base/Std.h"
#include "gui/ListIterator.h"

namespace GUIEx {
// children of one element of an XML or INFO document; attributes and comments are no rows
class PropertyTreeIteratorC : public GUI::ListIteratorC {
 public:
  bool Advance() override;
  bool StepBack() override;
  void Reset(bool toEnd = false) override;
  bool IsAtBegin() const override;
  bool IsAtEnd() const override;
  const StringC& GetElementStr() const override;
  int GetItemCount() const override;
  PropertyTreeIteratorC();
  ~PropertyTreeIteratorC() override;
  PropertyTreeIteratorC(const PropertyTreeIteratorC&) = delete;
  PropertyTreeIteratorC& operator=(const PropertyTreeIteratorC&) = delete;
  // after a failed read the document is empty
  bool ReadXml(std::istream&);
  bool ReadInfo(std::istream&);
  bool WriteXml(std::ostream&) const;
  bool WriteInfo(std::ostream&) const;
  void Clear();
  // "a.b.c"; subKey: the value that names a row, else its key does. Not found: no rows
  bool SetKey(const std::string& path, const std::string& subKey = {});
  // keeps the order of equals
  std::string GetKey() const;
  std::string GetSubKey() const;
  void ResetToRoot();
  void SortBy(const std::string& subPath);
  // of the current row; below it; from the root, as UTF-8. "" when absent
  StringC GetValue() const;
  StringC GetValueAt(const std::string& path) const;
  std::string GetPathValue(const std::string& path) const;
  // over what lies below the current row; they keep the document
  bool Find(const std::string& key);
  std::unique_ptr<PropertyTreeIteratorC> GetChildIterator() const;
  std::unique_ptr<PropertyTreeIteratorC> GetChildrens(const std::string& path, const std::string& subKey) const;
  // path of the first one in document order; prefix declared there for a name that contains the marker
  std::string FindTag(const std::string& localName) const;
  std::string GetNamespacePrefix(const std::string& path, const std::string& marker) const;
  void SetNamespacePrefix(const std::string&);
  std::string QualifyName(const std::string&) const;
  bool IsChecked() const override;
  bool SetChecked(bool) override;
  bool IsDeletable() const override;
  bool Delete() override;
  // ticks are kept by key and survive a new reading
  void CheckAll();
  void UncheckAll();
  size_t GetCheckedCount() const;
  bool DeleteAll();

 private:
  struct TreeT;
  std::unique_ptr<TreeT> m;
};
}
