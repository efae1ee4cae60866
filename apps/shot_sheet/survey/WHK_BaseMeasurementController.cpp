#include "survey/WHK_BaseMeasurementController.h"

#include "WHK_Texts.h"
#include "app/HostNumbers.h"
#include "app/Registry.h"
#include "base/Clock.h"
#include "base/Rsc.h"

namespace WHK {
namespace {
using BoxC = GUI::MessageDialogC;
using DataC = TPI::MeasDataC;
enum { CTL_MeasStart = 55, OP_Distance = 1 };
enum MessageT { MSG_FaceII = 8653, MSG_FaceI = 8654, MSG_TooFar = 8667, MSG_DropShots = 8669, MSG_OtherStation = 8685 };

}

void AnnounceStored() { RSC::Announce(6, "POINT_STORED", {}); }

BaseMeasurementControllerC::BaseMeasurementControllerC(BaseModelC* model, unsigned keyFlags)
    : MeasuringT({.AveragingDialog = DID_Averaging}), m_model(model), m_keyFlags(keyFlags) {
  QTN_ASSERT(ModelHandlerC::SetModel(model));
  SetSurveyModel(model->GetSurveyModel());
  SetDistMandatory(HasFlag(KF_DISTANCE));
  QTN_ASSERT(AddGuardController(CTL_MeasStart, CreateMeasStartController(TBL::MSF_Null)));
}

// ---- life

void BaseMeasurementControllerC::OnInitController() {
  QTN_ASSERT(AddDialog(DID_Measurement, CreateMeasDialog(), true));
  MeasuringT::OnInitController();
}

void BaseMeasurementControllerC::OnControllerActivated() {
  SurveySettingsC& settings = m_model->GetConfigModel().settings;
  settings.UseRoundPrism();
  settings.SetScaleFactor(DefineScaleFactor());
  if (const double height = DefineReflectorHeight(); std::isfinite(height)) settings.SetReflectorHeight(height);
  MeasuringT::OnControllerActivated();
  m_onModel.Attach(m_model->GetSurveyModel()->GetSubject());
  m_onDirection.Attach(TPI::Sensor()->GetSubject(TPI::SensorC::SU_Direction));
  OnSurveyModelChanged();
}

void BaseMeasurementControllerC::OnControllerClosed(int result) {
  m_onModel.Detach();
  m_onDirection.Detach();
  MeasuringT::OnControllerClosed(result);
  m_model->GetConfigModel().settings.SetScaleFactor(1);
}

bool BaseMeasurementControllerC::MayDropShots() {
  return GUI::Ask(MSG_DropShots, Text(M_WHK_RESET_MEASURES, m_model->GetSurveyModel()->GetPointId()));
}

bool BaseMeasurementControllerC::ConfirmClose(bool esc) {
  if ((esc && m_keys.StopOnBack()) || !MeasuringT::ConfirmClose(esc)) return false;
  if (m_model->HasMeasurements() && !MayDropShots()) return false;
  m_model->ClearMeasurements();
  return true;
}

void BaseMeasurementControllerC::OnActiveControllerClosed(int id, int result) {
  MeasuringT::OnActiveControllerClosed(id, result);
  if (result == GUI::EC_KEY_QUIT) return;
  RemoveController(id);
  RefreshPage();
}

void BaseMeasurementControllerC::RefreshPage() {
  if (GUI::BaseDialogC* page = GetDialog(DID_Measurement)) page->RefreshControls();
  UpdateDisplay(GetMeasState());
}

// A height that is corrected after measuring counts for what was measured. While another app is in front it is not that
// of the survey.
void BaseMeasurementControllerC::OnModel(int event, int) {
  TBL::SurveyModelC& survey = *m_model->GetSurveyModel();
  const float height = survey.GetMeasConfig().GetReflectorHeight();
  if (event == ABL::SE_MeasConfig && m_model->GetConfigModel().settings.IsInForce()) {
    m_model->SetReflectorHeight(height);
    if (IsDistanceMeasured() && survey.GetMeasData().GetReflectorHeight() != height) {
      DataC data = survey.GetMeasData();
      data.SetHeightDiff(data.GetHeightDiff() + double(data.GetReflectorHeight()) - double(height));
      data.SetReflectorHeight(height);
      return SetMeasData(data);  // tells of it once more
    }
  }
  OnSurveyModelChanged();
}

// ---- keys

void BaseMeasurementControllerC::ShowKey(int key, const StringC& text, bool isShown, bool isEnabled) {
  if (isShown)
    SetFunctionKey(key, text, this, isEnabled);
  else
    SetFunctionKey(key, HostText(NO_TEXT), nullptr, false);
}

void BaseMeasurementControllerC::UpdateDisplay(TBL::SurveyStateT state) {
  m_keys.Layout(state);
  const bool isReady = state == TBL::SS_Ready;
  if (isReady) {
    ShowKey(GUI::FK1, HostText(HasFlag(KF_CONTINUE) ? HOST_Continue : HOST_Store),
            HasFlag(KF_CONTINUE) || HasFlag(KF_OWN_F1), m_model->IsComplete());
    if (!HasFlag(KF_DISTANCE)) ShowKey(GUI::FK2, {}, false);
  }
  ShowKey(GUI::FK3, Text(K_WHK_REC), isReady);
  if (!isReady)
    ShowKey(GUI::FK5, HostText(HOST_Settings), true);
  else
    ShowKey(GUI::FK5, HasFlag(KF_POSITION) ? HostText(HOST_TurnTo) : Text(K_CHANGE_FACE),
            TPI::HasMotors() && (HasFlag(KF_POSITION) || HasFlag(KF_CHANGE_FACE)));
  ShowKey(GUI::SHFK6, HostText(HOST_Quit), isReady);
  RefreshFunctionKeys();
}

void BaseMeasurementControllerC::OnF1Pressed() { GetMeasState() == TBL::SS_Ready ? AcceptFaces() : m_keys.PressF1(); }

// In the wrong face nothing starts, and the user has read why.
void BaseMeasurementControllerC::OnF2Pressed() {
  if (GetMeasState() == TBL::SS_Ready)
    StartDist();
  else
    m_keys.PressF2();
}

void BaseMeasurementControllerC::AcceptFaces() {
  if (!CheckStation()) return;
  if (m_model->IsToleranceExceeded(true)) {
    m_model->ClearMeasurements();
    RefreshPage();
  } else if (StoreMeasurement()) {
    AnnounceStored();
    OnFacesStored();
  }
}

void BaseMeasurementControllerC::OnF5Pressed() {
  if (GetMeasState() != TBL::SS_Ready) {
    StopMeas();
    Run(CTL_DistanceSettings, [this] {
      return ABL::ControllerFactoryContainerC::Instance()->Create(ABL::CTL_TARGET_SETTINGS, m_model->GetSurveyModel());
    });
  } else if (HasFlag(KF_POSITION)) {
    TurnTo(GetTargetDirection());
  } else {
    QTN_ASSERT(Run(CTL_ChangeFace, [] { return std::make_unique<TBL::ChangeFaceControllerC>(); }));
  }
}

void BaseMeasurementControllerC::TurnTo(double azimuth) {
  if (!std::isfinite(azimuth) || !TPI::HasMotors()) return;
  auto turn = std::make_unique<TBL::PositTelescopeControllerC>();
  turn->SetHz(TPI::SensorC::AzimuthToHz(azimuth));
  AddController(CTL_PositTelescope, std::move(turn), true);
}

// ---- measuring

bool BaseMeasurementControllerC::CheckStation() const {
  TPI::InstrumentSetupC now;
  if (!now.Get() || now.GetStationId() == GetStationId()) return true;
  GUI::ShowMessage(BoxC::MT_Error, MSG_OtherStation, Text(M_WHK_OTHER_STATION));
  return false;
}

bool BaseMeasurementControllerC::CheckFace(int face) const {
  const int due = m_model->GetDueFace();
  if (due == 0 || face == due) return true;
  GUI::ShowMessage(BoxC::MT_Error, due == 1 ? MSG_FaceI : MSG_FaceII,
                   Text(due == 1 ? M_UNABLE_MEASURE_POSITION_II : M_UNABLE_MEASURE_POSITION_I));
  return false;
}

bool BaseMeasurementControllerC::CheckBeforeMeas() {
  TPI::MeasConfigC config;
  if (HasFlag(KF_SINGLE_DISTANCES) && config.Get() && DataC::EDMIsInTrackingMode(DataC::EDMModeT(config.GetEDMMode())))
    QTN_ASSERT(config.SetEDMMode(DataC::EM_Standard) && config.Activate());
  return MeasuringT::CheckBeforeMeas() && CheckStation() && CheckFace(TPI::Sensor()->GetFace());
}

bool BaseMeasurementControllerC::Remark(BoxC::MessageTypeT type, int number, const StringC& text) {
  m_hasRemark = true;
  if (!std::exchange(m_isTold, true)) GUI::ShowMessage(type, number, text);  // more distances come while it is open
  return false;
}
bool BaseMeasurementControllerC::CheckDistance(const DataC& data) {
  return data.GetHorizontalDist() <= m_model->GetConfigModel().parameters.maxDistance ||
         Remark(BoxC::MT_Error, MSG_TooFar, Text(M_WHK_MAX_DIST_EXCEDED));
}

void BaseMeasurementControllerC::OnDistMeasMethodEvent(int event, int op) {
  MeasuringT::OnDistMeasMethodEvent(event, op);
  if (event != ABL::OE_Success || op != OP_Distance || !IsDistanceMeasured()) return;
  DataC data = m_model->GetSurveyModel()->GetMeasData();
  const bool isSingle = GetMeasState() == TBL::SS_Ready;
  m_hasRemark = false;
  const bool counts = CheckDistance(data);
  if (isSingle || !m_hasRemark) m_isTold = false;
  if (counts) return;
  if (isSingle) return TPI::Sensor()->ResetDistance();
  data.SetValidFlags(data.GetValidFlags() & (DataC::V_HzAngle | DataC::V_VAngle));
  SetMeasData(data);
}

bool BaseMeasurementControllerC::OnReflectorChanged(int id, int type) {
  m_model->GetConfigModel().settings.UseRoundPrism();
  return MeasuringT::OnReflectorChanged(id, type);
}

bool BaseMeasurementControllerC::Store() {
  TBL::SurveyModelC& survey = *m_model->GetSurveyModel();
  if (!CheckStation() || !CheckFace(survey.GetMeasData().GetFaceKind()) || IsPointIdEmpty()) return false;
  if (!ValidateMeasData()) {
    GUI::ShowHostMessage(MESSAGE_MeasureFirst);
    return false;
  }
  DataC data = survey.GetMeasData();
  data.SetTime(BSS::ClockC::Instance().Now());
  survey.SetMeasData(data);
  if (m_model->GetMeasMode() == MM_SingleFace ? !StoreMeasurement() : !m_model->AddMeasurement(data)) return false;
  if (m_model->GetMeasMode() == MM_SingleFace) AnnounceStored();
  if (GetMeasState() == TBL::SS_Ready) TPI::Sensor()->ResetDistance();
  m_changesFace = m_model->GetMeasMode() == MM_FacePairs && TPI::HasMotors();
  RefreshPage();
  return true;
}

void BaseMeasurementControllerC::OnTargetPointMeasFinished(int result) {
  MeasuringT::OnTargetPointMeasFinished(result);
  if (std::exchange(m_changesFace, false) && result == TBL::MR_Ok)
    QTN_ASSERT(Run(CTL_ChangeFace, [] { return std::make_unique<TBL::ChangeFaceControllerC>(); }));
}
}
