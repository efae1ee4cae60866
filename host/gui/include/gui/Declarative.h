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
  const StringC& GetUrl() const;  std::vector<int> GetProperties() const;  const std::string& GetPropertyName(int index) const;     // for whoever draws the document
  bool ChangeByDocument(int index, const ValueT&);          // a change that the document made; a turn of its own. False: no such property, or another type
  void Describe(CtrlInfoT&) const override;
 protected:
  bool OnAction(const ActionT&) override;
 private:
  struct PropertyT { std::string name;  ValueT value; };
  StringC m_url;  std::map<int, PropertyT> m_properties;  OBS::SubjectC m_propertySubject;
};
}
