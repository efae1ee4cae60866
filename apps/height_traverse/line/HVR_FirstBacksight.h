#pragma once
#include "gui/ComboLine.h"
#include "gui/StandardDialog.h"
#include "job/KeptPoint.h"
#include "line/HVR_Model.h"

namespace HVR {
// The point of known height where a line begins: typed, or chosen among the points of the data job.
class FirstBacksightControllerC : public GUI::ControllerC {
 public:
  explicit FirstBacksightControllerC(ModelC&);
  void OnInitController() override;
  void OnControllerActivated() override;
  void OnReturned() override;
  void OnActiveControllerClosed(int id, int result) override;
  void OnF1Pressed() override;
  void OnF4Pressed() override;

 private:
  void Show(const ODM::DbTechnicalPointRefC&);
  void OnTyped(int event, int);
  ModelC& m_model;
  GUI::StandardDialogC* m_dialog = nullptr;
  GUI::ComboLineCtrlC *m_pointId = nullptr, *m_elevation = nullptr;
  ODM::KeptPointC m_chosen;  // null as soon as the user types
  OBS::ObserverC m_onTyped{this, &FirstBacksightControllerC::OnTyped};
};
}
