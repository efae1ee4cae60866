#include "model/WPX_ReportChoice.h"

namespace WPX {
ReportChoiceS ReportChoiceS::Parse(const StringC& text) {
  const int colon = text.Find(L':');
  if (text.IsEmpty() || text.GetAt(0) != L'U' || colon < 2) return {};
  return {text.GetAt(1) != L'0', text.Mid(colon + 1)};
}

StringC ReportChoiceS::ToText() const { return StringC::Formatted(L"U%d:%s", int(IsUsed), Sheet); }
}
