#include "gui/ListIterator.h"

namespace GUI {
ListIteratorC::SerialT::SerialT() {
  static std::uint64_t last = 0;
  number = ++last;
}

ListIteratorC::~ListIteratorC() = default;

// Texts repeat, so the way back is counted in steps, never searched.
bool ListIteratorC::Search(const StringC& wanted, bool nearest) {
  if (IsEmpty()) return false;
  const StringC text = wanted;  // it may lie in a row that the next step overwrites
  int start = 0;
  while (StepBack()) ++start;
  int found = -1, last = 0;
  StringC lowest;
  for (;; ++last) {
    const StringC& element = GetElementStr();
    if (element == text) {
      found = last;
      break;
    }
    if (nearest && element > text && (found < 0 || element < lowest)) {
      found = last;
      lowest = element;
    }
    if (!Advance()) break;
  }
  const int target = found >= 0 ? found : nearest ? 0 : start;
  for (; last > target; --last) StepBack();
  return nearest || found >= 0;
}

bool ListIteratorC::SearchUnique(const StringC& text, bool nearest) { return Search(text, nearest); }
const StringC& ListIteratorC::GetUniqueStr() const { return GetElementStr(); }
ListIteratorC* ListIteratorC::Clone() const { return nullptr; }
bool ListIteratorC::IsDeletable() const { return !IsNoneSelected(); }
bool ListIteratorC::Delete() { return false; }
bool ListIteratorC::IsEmpty() const { return GetItemCount() == 0; }
bool ListIteratorC::IsChecked() const { return true; }
bool ListIteratorC::SetChecked(bool) { return false; }

bool ListIteratorC::GetElementImage(StringC& url) const {
  url.Empty();
  return false;
}

void ListIteratorC::SelectNone(bool none) { m_none = none; }
bool ListIteratorC::IsNoneSelected() const { return m_none; }
}
