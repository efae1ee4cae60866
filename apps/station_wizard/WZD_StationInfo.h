#pragma once
#include "app/Jobs.h"
#include "resection/WZD_NewStation.h"

namespace WZD {
// The known points are those of the data job, or of the measuring job when there is none.
class StationInfoController : public NewStationController {
 public:
  using NewStationController::NewStationController;
  void OnInitController() override;

 protected:
  void AddJobLines(GUI::StandardDialogC&) override;
  bool TakeJob() override;

 private:
  ABL::JobComboBoxC* m_controlJob = nullptr;
};
}
