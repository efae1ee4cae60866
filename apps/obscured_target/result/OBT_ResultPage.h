#pragma once
#include "gui/ComboLine.h"
#include "gui/Controller.h"
#include "gui/StandardDialog.h"
#include "model/OBT_Model.h"

namespace OBT {
class HptResultPageDialogC : public GUI::StandardDialogC {  // the hidden point in numbers
 public:
  explicit HptResultPageDialogC(OBTModelC*);
  void OnInitDialog() override;
  void RefreshControls() override;
  void OnDialogActivated() override;

 private:
  void BuildControls();
  void OnSettings(int, int);

  OBTModelC& m_model;
  int m_coordinateOrder = 0;  // that the page was built with
  OBS::ObserverC m_settings;
};

class HiddenPtResultControllerC : public GUI::ControllerC {
 public:
  explicit HiddenPtResultControllerC(OBTModelC*);
  bool CanRun(WhereToRunFlagT) const override { return true; }
  HptResultPageDialogC* GetPage() const { return m_page; }

 private:
  HptResultPageDialogC* m_page = nullptr;
};
}
