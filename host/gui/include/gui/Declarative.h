#pragma once
#include "base/Std.h"
#include "base/StringC.h"
#include "gui/Ctrl.h"

namespace GUI {
// Shows a QML document, which exchanges numbered properties with the app.
class DeclarativeCtrlC : public CtrlC {
 public:
  using ValueT = std::variant<std::monostate, bool, int, double, std::string, StringC>;  // monostate: empty
  explicit DeclarativeCtrlC(const StringC& url);

  bool RegisterProperty(int index, const char* name, const ValueT& initial);  // false when the index exists
  bool SetProperty(int index, const ValueT&);
  ValueT GetProperty(int index) const;
  // (index, 16) when the DOCUMENT changed a property; never for SetProperty.
  OBS::SubjectC& GetPropertySubject();

  // ---- For whoever draws the document

  const StringC& GetUrl() const;
  std::vector<int> GetProperties() const;
  const std::string& GetPropertyName(int index) const;
  // A change that the document made; a turn of its own. False: no such property, or another type.
  bool ChangeByDocument(int index, const ValueT&);
  void Describe(CtrlInfoT&) const override;

 protected:
  bool OnAction(const ActionT&) override;

 private:
  struct PropertyT {
    std::string name;
    ValueT value;
  };

  StringC m_url;
  std::map<int, PropertyT> m_properties;
  OBS::SubjectC m_propertySubject;
};
}
