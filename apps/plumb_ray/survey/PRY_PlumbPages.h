#pragma once
#include "gui/Declarative.h"
#include "gui/StandardDialog.h"
#include "model/PRY_Models.h"

namespace PRY {
// The prism as seen from above, with the reference in the middle.
class BullEyeCtrl : public GUI::DeclarativeCtrlC {
 public:
  BullEyeCtrl();
  void SetSafeZone(double radius);                   // metres; negative: no limit is drawn
  void SetOffsets(double dx, double dy, double dz);  // metres; NO_VALUE and more: there is none

  static constexpr double NO_VALUE = 999'999;

 private:
  double GetNumber(int property) const { return std::get<double>(GetProperty(property)); }
  void RefreshTexts();
  void RefreshScaleText();
  OBS::ObserverC m_units, m_changes;
};

class VerticalPlumbDialog : public GUI::DialogC {
 public:
  explicit VerticalPlumbDialog(AppModel*);
  void RefreshControls() override;

 private:
  Ptr<AppModel> m_model;
  BullEyeCtrl* m_uxPlumb;
};

class InfoDialog : public GUI::StandardDialogC {  // the figures
 public:
  explicit InfoDialog(AppModel*);
  void RefreshControls() override;

 private:
  Ptr<AppModel> m_model;
};
}
