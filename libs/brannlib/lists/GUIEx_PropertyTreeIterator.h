#pragma once
#include "base/Std.h"
#include "gui/ListIterator.h"

namespace GUIEx {
// Rows out of an XML or INFO document: the children of one element. Attributes and comments are no rows.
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
  bool ReadXml(std::istream&);  // after a failed read the document is empty
  bool ReadInfo(std::istream&);
  bool WriteXml(std::ostream&) const;
  bool WriteInfo(std::ostream&) const;
  void Clear();
  // "a.b.c". subKey: the value that names a row, else its key does. Not found: no rows.
  bool SetKey(const std::string& path, const std::string& subKey = {});
  std::string GetKey() const;
  std::string GetSubKey() const;
  void ResetToRoot();
  void SortBy(const std::string& subPath, bool turnsEquals = false);  // keeps the order of equals, or turns it around
  StringC GetValue() const;                                 // of the current row; "" when absent, as with the next two
  StringC GetValueAt(const std::string& path) const;        // below the current row
  std::string GetPathValue(const std::string& path) const;  // from the root, as UTF-8
  bool Find(const std::string& key);
  // Over what lies below the current row. They keep the document.
  std::unique_ptr<PropertyTreeIteratorC> GetChildIterator() const;
  std::unique_ptr<PropertyTreeIteratorC> GetChildrens(const std::string& path, const std::string& subKey) const;
  std::string FindTag(const std::string& localName) const;  // path of the first one in the order of the document
  // Declared at that path for a name that contains the marker.
  std::string GetNamespacePrefix(const std::string& path, const std::string& marker) const;
  void SetNamespacePrefix(const std::string&);
  std::string QualifyName(const std::string&) const;
  bool IsChecked() const override;
  bool SetChecked(bool) override;
  bool IsDeletable() const override;
  bool Delete() override;
  void CheckAll();  // ticks are kept by key and survive a new reading
  void UncheckAll();
  size_t GetCheckedCount() const;
  bool DeleteAll();

 private:
  struct TreeT;
  std::unique_ptr<TreeT> m;
};
}
