#include "search/WZD_SurveyController.h"

#include "WZD_Texts.h"

namespace WZD {
void SurveyController::OnStart() {
  m_procedure.Initialize(GetTelescopeBearing());
  if (TPI::Sensor()->GetFace() == 2 && !GetAppModel().GetConfigModel()->UseTwoFaces)
    ChangeFace();
  else
    FindNextTarget();
}
void SurveyController::OnPositioned(bool there) {
  if (there)
    FindNextTarget();
  else if (!IsInterrupted())
    SwitchToManualMode();
}

void SurveyController::FindNextTarget() {
  QTN_ASSERT(AddController(CTL_PrismSearch, std::make_unique<PrismSearchController>(m_procedure)) &&
             SetActiveController(CTL_PrismSearch));
}

void SurveyController::OnActiveControllerClosed(int id, int result) {
  SurveyControllerBase::OnActiveControllerClosed(id, result);
  if (id == CTL_PrismSearch && result != GUI::EC_KEY_QUIT) OnSearchClosed();
}

void SurveyController::OnSearchClosed() {
  switch (m_procedure.GetResult()) {
    case PrismSearchProcedure::PrismFound:
      return OnPrismFound();
    case PrismSearchProcedure::Stopped:
      return AskToContinue(M_WZD_SEARCH_STOP) ? FindNextTarget() : SwitchToManualMode();
    case PrismSearchProcedure::Failed:
      if (IsInterrupted()) return;
      if (IsTilted(m_procedure.GetError())) return OnTilted(m_procedure.GetError(), false);
      if (!GetAppModel().GetReflectors().empty()) return OnSearchCompleted();
      return AskToContinue(M_WZD_NO_PRISMS_FOUND) ? OnStart() : SwitchToManualMode();
    default:
      return OnSearchCompleted();
  }
}

// With other reflector data for each prism the user enters them first and presses the key.
void SurveyController::OnPrismFound() {
  if (GetAppModel().GetConfigModel()->UseSameReflectorDataForNextTarget) MeasureFound();
}

// The next run passes over the prism on which the telescope stands.
void SurveyController::OnReflectorStored() {
  if (!IsManualMode()) FindNextTarget();
}
void SurveyController::OnKnownReflector() {
  if (IsManualMode()) return;
  const bool isRound = GetAppModel().IsNearFirstReflector(GetSurveyModel()->GetPosition());
  isRound ? OnSearchCompleted() : FindNextTarget();
}
// The run that failed has turned past a prism.
void SurveyController::Resume() {
  if (IsManualMode()) return;
  double hz = 0, v = 0;
  QTN_ASSERT(TPI::Sensor()->GetAngles(hz, v));
  TPI::SensorC::ConvertToFace(1, hz, v);
  PositTelescope(m_procedure.RepeatRun(), v);
}

void SurveyController::OnSearchCompleted() {
  const size_t fewest = 2, count = GetAppModel().GetReflectors().size();
  if (count < fewest && AskToContinue(M_WZD_SEARCH_NO_RESULTS)) {
    if (count > 0) RemoveLastReflector();
    return OnStart();
  }
  SwitchToManualMode();
  if (count >= fewest) ComputeAndClose();
}
}
