#include "AZF_AzimuthFixGUI.h"

#include "AZF_Texts.h"
#include "app/AppSystemInfo.h"
#include "brannlib/survey/instrument/TBLEx_Station.h"
#include "gui/ComboLine.h"
#include "gui/Message.h"
#include "gui/ValueText.h"
#include "measure/Setup.h"

namespace AZF {
namespace {
constexpr int DLG_Direction = 1, CTL_MeasStart = 1;
}

AzimuthFixDlgC::AzimuthFixDlgC() {
  auto* line = AddCtrl(std::make_unique<GUI::ComboLineCtrlC>(GUI::ComboLineCtrlC::IC_Azimuth));
  line->SetId(AzimuthFixModelC::MI_ORI);
  line->SetCaption(Text(P_AZF_DIRECTION));
  SetMessageText(Text(P_AZF_ENTER_STN_ORI));
}

AzimuthFixControllerC::AzimuthFixControllerC(AzimuthFixModelC* model) : m_model(*model) {
  QTN_ASSERT(GControllerC::SetModel(model));
  SetSurveyModel(m_model.m_pSurveyModel);
  SetDistMandatory(false);  // a direction is enough
  SetTitle(Text(T_AZF_SET_STN_ORI));
  QTN_ASSERT(AddDialog(DLG_Direction, std::make_unique<AzimuthFixDlgC>(), true));
  SetFunctionKey(GUI::FK1, HostText(HOST_Set), this);
  SetFunctionKey(GUI::FK4, Text(K_AZF_AZI0), this);
  bool canRun = false;  // else the user has read why
  if (m_model.GetItemVal(AzimuthFixModelC::MI_CANRUN, canRun) && canRun)
    QTN_ASSERT(AddGuardController(CTL_MeasStart, CreateMeasStartController()));
}

AzimuthFixControllerC::~AzimuthFixControllerC() = default;

void AzimuthFixControllerC::OnControllerActivated() {
  bool bCanRun = false, bAzi0 = false;
  QTN_ASSERT(m_model.GetItemVal(AzimuthFixModelC::MI_CANRUN, bCanRun));
  if (!bCanRun) {
    Close(GUI::EC_KEY_CONT);
    return;
  }
  ActivateMeasurement();
  QTN_ASSERT(m_model.GetItemVal(AzimuthFixModelC::MI_AZI0, bAzi0));
  TPI::MeasDataC oMeasDataNew;
  const bool reads = TPI::Sensor()->GetMeasurementRunning(TPI::Sensor()->GetMeasHandleLast(), oMeasDataNew);
  m_model.SetItemVal(AzimuthFixModelC::MI_ORI, bAzi0 || !reads ? 0.0 : oMeasDataNew.GetAzimuth());
  if (TPI::InstrumentSetupC setup; setup.Get()) m_station = setup.GetStationPosition();
  m_onStation.Attach(TPI::Sensor()->GetSubject(TPI::SensorC::SU_Station));
  GControllerC::OnControllerActivated();
  if (bAzi0) StartMeasurement();
}

void AzimuthFixControllerC::OnF1Pressed() {
  if (m_model.IsItemEmpty(AzimuthFixModelC::MI_ORI))
    GUI::ShowInfo(HostText(HOST_ValueMissing));
  else
    StartMeasurement();
}
void AzimuthFixControllerC::OnF4Pressed() { QTN_ASSERT(m_model.SetItemVal(AzimuthFixModelC::MI_ORI, 0.0)); }

void AzimuthFixControllerC::OnStation(int, int) {
  TPI::InstrumentSetupC setup;
  if (!setup.Get() || setup.GetStationPosition() == m_station) return;
  m_station = setup.GetStationPosition();
  m_model.SetItemEmpty(AzimuthFixModelC::MI_ORI);
}

void AzimuthFixControllerC::StartMeasurement() {
  if (!CheckBeforeMeas()) return;
  FinishMeas();
  TBL::MeasMethodC method;
  TPI::MeasConfigC config;
  if (config.Get() && config.GetATRMode() == SDI::TPSMeasDataC::AM_On) method.Add(TBL::STEP_FineAiming);
  method.Add(TBL::STEP_TakeFirstFace);
  method.Add(TBL::STEP_Record);
  method.SetMeasOnly(true);  // the measurement belongs to the station, it makes no point
  StartMeas(method, 0, 0, true);
}

void AzimuthFixControllerC::OnTargetPointMeasFinished(int result) {
  MeasurementC::OnTargetPointMeasFinished(result);
  if (result != TBL::MR_Ok) return;
  WriteOrientation();
  Close(GUI::EC_KEY_CONT);
}

bool AzimuthFixControllerC::WriteOrientation() {
  TPI::InstrumentSetupC oSetup;
  QTN_ASSERT(oSetup.Get());
  if (!QTN_ASSERT(ABL::GetMeasJob())) return false;
  double dAzi = 0;
  if (!QTN_ASSERT(m_model.GetItemVal(AzimuthFixModelC::MI_ORI, dAzi))) return false;
  TBL::STP::StationSetupC setup;
  setup.backsightId = TBLEx::BACKSIGHT_AzimuthFix;
  setup.sight = m_model.m_pSurveyModel->GetMeasData();
  setup.azimuth = dAzi;
  const auto record = TBL::STP::CurrentRecordsC::GetSetup();
  if (record.IsValid()) setup.station = record->GetStationPoint();
  setup.instrumentHeight = oSetup.GetInstrumentHeight();
  if (!setup.Apply()) {  // writes and commits by itself; a station that the job does not know is refused there
    TBL::STP::StationSetupC::ShowLastError();
    return false;
  }
  GUI::ShowInfo(Text(M_AZE_AZIMUTH_FIX, TBL::STP::SetupHelperC::GetStationId(),
                     GUI::Value2String(dAzi, GUI::ComboLineCtrlC::IC_Azimuth, true)));
  return true;
}

void AzimuthFixControllerC::OnControllerClosed(int result) {
  DeactivateMeasurement(result);
  GControllerC::OnControllerClosed(result);
}
}
