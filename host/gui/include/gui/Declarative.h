#pragma once
#include "base/Std.h"
#include "gui/Ctrl.h"
#include "base/StringC.h"

namespace GUI {
class DeclarativeCtrlC : public CtrlC {       // a QML document and numbered properties
 public:
  using ValueT = std::variant<std::monostate, bool, int, double, std::string, StringC>;   // monostate: empty
  explicit DeclarativeCtrlC(const StringC& url);
  bool RegisterProperty(int index, const char* name, const ValueT& initial);        // false when the index exists
  bool SetProperty(int index, const ValueT&);  ValueT GetProperty(int index) const;
  OBS::SubjectC& GetPropertySubject();        // (index, 16) when the DOCUMENT changed a property; never for SetProperty
};
}
