#include "traverse/WHK_ConfigMeasurementController.h"

namespace WHK {
ConfigMeasurementControllerC::ConfigMeasurementControllerC(ConfigModelC& config)
    : m_model(MakePtr<TraverseModelC>(config)) {}

void ConfigMeasurementControllerC::OnInitController() {
  QTN_ASSERT(AddDialog(DID_Begin, CreateBeginDialog(), true));
  ControllerC::OnInitController();
}

void ConfigMeasurementControllerC::Measure() {
  QTN_ASSERT(Run(CID_Measurement, [this] { return CreateMeasController(); }));
}

// The begin page is gone by then; it comes back when the user returns.
void ConfigMeasurementControllerC::OnActiveDialogClosed(int id, int result) {
  ControllerC::OnActiveDialogClosed(id, result);
  if (id == DID_Begin && result == GUI::EC_KEY_CONT) Measure();
}

void ConfigMeasurementControllerC::OnActiveControllerClosed(int id, int result) {
  ControllerC::OnActiveControllerClosed(id, result);
  if (id != CID_Measurement || result == GUI::EC_KEY_QUIT) return;
  RemoveController(id);
  if (result == GUI::EC_KEY_CONT)
    OnMeasured();
  else
    QTN_ASSERT(SetActiveDialog(DID_Begin));
}
}
