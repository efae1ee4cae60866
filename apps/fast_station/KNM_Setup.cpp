#include "KNM_Setup.h"

#include "KNM_Texts.h"
#include "app/AppSystemInfo.h"
#include "app/HostNumbers.h"
#include "app/SystemState.h"
#include "brannlib/survey/coding/ABLEx_NewCode.h"
#include "brannlib/survey/instrument/TBLEx_InstrumentHeight.h"
#include "gui/Message.h"
#include "job/Codes.h"
#include "measure/SubControllers.h"

namespace KNM {
namespace {
constexpr int DLG_Setup = 1, CTL_Config = 1, CTL_NewCode = 2, CTL_GuardController = 3;
enum CtrlT {
  CTRL_StationId = 1,
  CTRL_InstrumentHgt,
  CTRL_OrientationId,
  CTRL_OrientationInfo,
  CTRL_Azimuth,
  CTRL_AzimuthInfo,
  CTRL_PointCode,
  CTRL_PointAttb1
};
constexpr const wchar_t* EXTERNAL_CODE = L"M09";
using LineC = GUI::ComboLineCtrlC;

ODM::DbTechnicalPointRefC FindInJob(const StringC& id) {
  ODM::DbDatabaseC* job = ABL::GetMeasJob();
  return job ? job->FindTechnicalPoint(id, SDI::PositionC::CCF_All) : ODM::DbTechnicalPointRefC();
}

// Its point may have got another id. True: it has.
bool FollowId(StringC& id, ODM::KeptPointC& point) {
  const StringC former = point.GetId();
  point.Find();
  if (!(id == former) || id == point.GetId()) return false;
  id = point.GetId();
  return true;
}
}

SetupDlgC::SetupDlgC(FastSetupModelC* model)
    : m_model(model), m_ctrlEvents(this, &SetupDlgC::OnCtrlEvent), m_directions([this](int, int) { ShowDirection(); }) {
  const auto* job = ABL::AppSystemInfoC::Instance()->GetJobInfo(ABL::AppSystemInfoC::JM_MeasJob);
  SetTitle(Text(T_KNM_SETUP_LITE) + L": " + (job ? job->GetJobName() : StringC()));
  AddLines();
  SetCtrlStates();
  ShowStationCode();
  m_directions.Attach(TPI::Sensor()->GetSubject(TPI::SensorC::SU_Direction));
}

void SetupDlgC::AddLines() {
  const auto add = [this](CtrlT id, std::unique_ptr<LineC> line) {
    line->SetId(id);
    return AddCtrl(std::move(line));
  };
  const auto addHostLine = [&](CtrlT id, int kind) {
    return add(id, ABL::ControlFactoryContainerC::Instance()->Create(kind, &m_model->GetSurveyModel()));
  };
  const auto addTextLine = [&](CtrlT id, unsigned caption) {
    LineC* line = add(id, std::make_unique<LineC>(LineC::IC_String));
    line->SetCaption(HostText(caption));
    line->GetStringInputCtrl()->SetAllowedCharsDef(GUI::EditStringCtrlC::AC_PointId);
    line->GetStringInputCtrl()->SetCharsCountMax(ABL::PointIdModelC::MAX_ID);
    return line;
  };
  m_ctrlEvents.Attach(addTextLine(CTRL_StationId, HOST_StationId)->GetSubject());
  add(CTRL_InstrumentHgt, std::make_unique<TBLEx::InstrumentHeightCtrl>(this, GUI::FK5));
  LineC* code = addHostLine(CTRL_PointCode, ABL::LINE_CODE);
  if (!m_model->m_strPointCodeName.IsEmpty()) code->SetCaption(m_model->m_strPointCodeName);
  if (m_model->m_eRunningMode == RM_External) addHostLine(CTRL_PointAttb1, ABL::LINE_FIRST_ATTRIBUTE);
  m_ctrlEvents.Attach(addTextLine(CTRL_OrientationId, HOST_BacksightId)->GetSubject());
  addHostLine(CTRL_OrientationInfo, ABL::LINE_REFLECTOR_HEIGHT);
  LineC* azimuth = add(CTRL_Azimuth, std::make_unique<LineC>(LineC::IC_Azimuth));
  azimuth->SetCaption(HostText(HOST_Azimuth));
  m_ctrlEvents.Attach(azimuth->GetSubject());
  addHostLine(CTRL_AzimuthInfo, ABL::LINE_HORIZONTAL_DISTANCE);
  QTN_ASSERT(Group(CTRL_StationId, CTRL_InstrumentHgt));
  if (m_model->m_eRunningMode == RM_External) QTN_ASSERT(Group(CTRL_PointCode, CTRL_PointAttb1));
  QTN_ASSERT(Group(CTRL_OrientationId, CTRL_OrientationInfo));
  QTN_ASSERT(Group(CTRL_Azimuth, CTRL_AzimuthInfo));
}

void SetupDlgC::SetCtrlStates() {
  for (const int id : {CTRL_OrientationId, CTRL_OrientationInfo, CTRL_Azimuth, CTRL_AzimuthInfo})
    GetCtrl(id)->SetHidden(!m_model->GetConfigModel().m_bMeasOrientation);
}

void SetupDlgC::RefreshControls() {
  StandardDialogC::RefreshControls();
  GetCtrlAs<LineC>(CTRL_StationId)->GetStringInputCtrl()->SetString(m_model->m_strStationId);
  GetCtrlAs<LineC>(CTRL_OrientationId)->GetStringInputCtrl()->SetString(m_model->m_strOrientationId);
  const double proposed = GMP::IsNAN(m_model->m_dDefInstHgt)
                              ? double(m_model->GetSurveyModel().GetSetup().GetInstrumentHeight())
                              : m_model->m_dDefInstHgt;
  GetCtrlAs<LineC>(CTRL_InstrumentHgt)
      ->GetDistanceInputCtrl()
      ->SetValue(m_model->m_fInstrumentHgt ? double(*m_model->m_fInstrumentHgt) : proposed);
  if (m_model->m_bAzimuthForced)
    GetCtrlAs<LineC>(CTRL_Azimuth)->GetAzimuthInputCtrl()->SetValue(m_model->m_dAzimuth);
  else
    ShowAzimuth();
}

void SetupDlgC::UpdateData() {
  StandardDialogC::UpdateData();
  m_model->m_strStationId = GetCtrlAs<LineC>(CTRL_StationId)->GetStringInputCtrl()->GetString();
  m_model->m_strOrientationId = GetCtrlAs<LineC>(CTRL_OrientationId)->GetStringInputCtrl()->GetString();
  auto* height = GetCtrlAs<LineC>(CTRL_InstrumentHgt);
  m_model->m_fInstrumentHgt.reset();
  if (!height->IsEmpty()) m_model->m_fInstrumentHgt = float(height->GetDistanceInputCtrl()->GetValue());
}

void SetupDlgC::FollowSetup() {
  UpdateData();
  const StringC former = m_model->m_strStationId;
  FollowId(m_model->m_strStationId, m_model->m_station);
  const bool isNewBacksight = FollowId(m_model->m_strOrientationId, m_backsight);
  const bool isNewSetup = m_model->ReadSetup(), isNewId = m_model->m_strStationId != former;
  ShowStationCode();
  if (isNewSetup || isNewId || isNewBacksight) RefreshControls();
  ShowAzimuth();
}

void SetupDlgC::ShowMarks() {
  ShowStationCode();
  RefreshControls();
}

void SetupDlgC::ShowStationCode() {
  const auto station = FindInJob(m_model->m_strStationId);
  m_model->m_station = station;
  ABL::SurveyModelC& survey = m_model->GetSurveyModel();
  if (station.IsValid()) survey.ProposeCodeOf(station);  // a new one gets the code of the station before
  ODM::DbDatabaseC* job = ABL::GetMeasJob();
  const bool hasCode = station.IsValid() && survey.GetCode().IsValid();
  if (m_model->m_eRunningMode != RM_External || !job || hasCode) return;
  for (const auto& code : ODM::DbCodeDescriptorExtentC(*job).Select())
    if (code->GetName() == EXTERNAL_CODE) return survey.ProposeCode(code);
}

bool SetupDlgC::Validate() {
  UpdateData();
  const auto refuse = [this](CtrlT line) {
    SetChildFocus(line);
    return false;
  };
  const bool hasId = !m_model->m_strStationId.IsEmpty();
  if (!hasId || GetCtrlAs<LineC>(CTRL_InstrumentHgt)->IsEmpty()) {
    GUI::ShowInfo(HostText(HOST_ValueMissing));
    return refuse(hasId ? CTRL_InstrumentHgt : CTRL_StationId);
  }
  if (!m_model->GetConfigModel().m_bMeasOrientation) return true;
  if (m_model->m_strOrientationId.IsEmpty()) {
    GUI::ShowMessage(GUI::MessageDialogC::MT_Error, 8004, HostText(HOST_OrientationIdMissing));
    return refuse(CTRL_OrientationId);
  }
  if (m_model->m_strOrientationId == m_model->m_strStationId) {
    GUI::ShowMessage(GUI::MessageDialogC::MT_Error, 8003, Text(M_KNM_STATION_AND_BACKSIGH_IDENTICAL));
    return refuse(CTRL_OrientationId);
  }
  return true;
}

void SetupDlgC::OnCtrlEvent(int event, int ctrlId) {
  if (ctrlId == CTRL_StationId && event == GUI::CE_EditEnd) {
    const StringC id = GetCtrlAs<LineC>(CTRL_StationId)->GetStringInputCtrl()->GetString();
    const StringC former = std::exchange(m_model->m_strStationId, id);
    if (!former.IsEmpty() && former != id) m_model->GetSurveyModel().ReleaseCode();
    ShowStationCode();
    ShowAzimuth();
  }
  if (ctrlId == CTRL_OrientationId && event == GUI::CE_EditEnd) {
    const StringC id = GetCtrlAs<LineC>(CTRL_OrientationId)->GetStringInputCtrl()->GetString();
    const StringC former = std::exchange(m_model->m_strOrientationId, id);
    // An azimuth that was entered for another backsight is none where the job knows this one.
    if (!former.IsEmpty() && former != id && !std::isnan(FindAzimuth(*m_model))) m_model->m_bAzimuthForced = false;
    ShowAzimuth();
  }
  if (ctrlId != CTRL_Azimuth) return;
  const double azimuth = GetCtrlAs<LineC>(CTRL_Azimuth)->GetAzimuthInputCtrl()->GetValue();
  if (event == GUI::CE_EditBegin) m_azimuthBefore = azimuth;
  if (event != GUI::CE_EditEnd || !m_azimuthBefore) return;
  const double before = *std::exchange(m_azimuthBefore, {});
  if (GetCtrlAs<LineC>(CTRL_Azimuth)->IsEmpty())
    m_model->m_bAzimuthForced = false;            // as the telescope reads
  else if (!(std::abs(azimuth - before) < 1e-9))  // NaN: the line was empty
    ForceAzimuth(azimuth);
}

void SetupDlgC::ShowAzimuth() {
  m_backsight = FindInJob(m_model->m_strOrientationId);
  m_azimuthInJob = FindAzimuth(*m_model);
  ShowDirection();
}

void SetupDlgC::ShowDirection() {
  double hz = 0, v = 0;
  if (m_model->m_bAzimuthForced || m_azimuthBefore || !TPI::Sensor()->GetAngles(hz, v)) return;
  TPI::SensorC::ConvertToFace(1, hz, v);
  GetCtrlAs<LineC>(CTRL_Azimuth)->GetAzimuthInputCtrl()->SetValue(std::isnan(m_azimuthInJob) ? hz : m_azimuthInJob);
}

void SetupDlgC::ForceAzimuth(double azimuth) {
  m_model->m_bAzimuthForced = true;
  m_model->m_dAzimuth = azimuth;
  GetCtrlAs<LineC>(CTRL_Azimuth)->GetAzimuthInputCtrl()->SetValue(azimuth);
}

// ---- controller

SetupControllerC::SetupControllerC(GUI::ModelC* model) : m_model(dynamic_cast<FastSetupModelC*>(model)) {
  if (!m_model) {
    m_model = new FastSetupModelC;
    m_model->GetConfigModel().Load();
  }
  SetTextApplId(KNM_APP_ID);
  QTN_ASSERT(SetModel(m_model.Get()));
  SetSurveyModel(&m_model->GetSurveyModel());
  SetDistMandatory(false);  // a direction is enough
  AddActivateListener(std::make_unique<ABL::LockActiveMeasSysC>());
  AddActivateListener(m_pole);
  QTN_ASSERT(AddGuardController(CTL_GuardController, CreateMeasStartController(TBL::MSF_Null)));
  SetFunctionKey(GUI::SHFK1, HostText(HOST_Settings), this);
}

SetupDlgC* SetupControllerC::GetSetupDialog() const { return dynamic_cast<SetupDlgC*>(GetDialog(DLG_Setup)); }

void SetupControllerC::OnControllerActivated() {
  m_model->ReadDataExchange();
  if (!GetDialog(DLG_Setup)) QTN_ASSERT(AddDialog(DLG_Setup, std::make_unique<SetupDlgC>(m_model.Get())));
  QTN_ASSERT(SetActiveDialog(DLG_Setup));
  MeasuringT::OnControllerActivated();
}

void SetupControllerC::OnReturned() {  // another app may have set the instrument up
  MeasuringT::OnReturned();
  GetSetupDialog()->FollowSetup();
}

void SetupControllerC::UpdateDisplay(TBL::SurveyStateT state) {
  const bool orientation = m_model->GetConfigModel().m_bMeasOrientation;
  const auto set = [this](int key, const StringC& text, bool offered) {
    offered ? SetFunctionKey(key, text, this) : RemoveFunctionKey(key);
  };
  TPI::InstrumentInfoC instrument;
  // One that is lost at the moment comes back.
  const bool canMeasure = !instrument.Get() || (instrument.GetCapabilities() & TPI::CAP_Distance);
  const unsigned distance = state == TBL::SS_Ready ? HOST_Distance : state == TBL::SS_Tracking ? HOST_Stop : HOST_Clear;
  set(GUI::FK1, HostText(state == TBL::SS_Ready ? HOST_Set : HOST_Stop), state != TBL::SS_Tracking);
  set(GUI::FK2, HostText(distance), state != TBL::SS_Ready || (orientation && canMeasure));
  set(GUI::FK3, Text(T_KNM_NEW_CODE), state == TBL::SS_Ready);
  set(GUI::FK4, Text(C_KNM_HZ_ZERO), state == TBL::SS_Ready && orientation);
  RefreshFunctionKeys();
}

void SetupControllerC::OnF1Pressed() {
  if (GetMeasState() != TBL::SS_Ready) return StopMeas();
  if (IsSightComing()) return;
  if (!QTN_ASSERT(GetSetupDialog()) || !GetSetupDialog()->Validate() || !CheckBeforeMeas()) return;
  if (AskForMarks(*m_model)) GetSetupDialog()->ShowMarks();
  if (!IsBacksightSeen(*m_model, m_off)) return;
  m_bStoreRequested = MeasureDirection();
}

void SetupControllerC::OnF2Pressed() {
  if (GetMeasState() == TBL::SS_Ready)
    StartDist();
  else if (GetMeasState() == TBL::SS_Tracking)
    StopMeas();
  else
    RestartAveraging();
}

void SetupControllerC::OnF3Pressed() {
  GetSetupDialog()->UpdateData();
  QTN_ASSERT(Run(CTL_NewCode, [this] {
    return std::make_unique<ABLEx::NewCodeControllerC>(&m_model->GetSurveyModel(), Text(T_KNM_NEW_CODE));
  }));
}

void SetupControllerC::OnF4Pressed() { GetSetupDialog()->ForceAzimuth(0); }

void SetupControllerC::OnSHF1Pressed() {
  GetSetupDialog()->UpdateData();
  QTN_ASSERT(Run(CTL_Config, [this] { return std::make_unique<ConfigControllerC>(&m_model->GetConfigModel()); }));
}

void SetupControllerC::OnActiveControllerClosed(int id, int result) {
  ControllerC::OnActiveControllerClosed(id, result);
  RemoveController(id);
  if (id != CTL_Config || result != GUI::EC_KEY_CONT) return;
  GetSetupDialog()->SetCtrlStates();
  UpdateDisplay(GetMeasState());
}

void SetupControllerC::OnTargetPointMeasFinished(int result) {
  MeasurementC::OnTargetPointMeasFinished(result);
  const bool isSet = std::exchange(m_bStoreRequested, false) && result == TBL::MR_Ok && StoreSetup(*m_model);
  if (!isSet || !m_pole.AskFor()) return;
  if (!std::isnan(m_off.distance))
    ABL::TellStationSet(m_model->m_strStationId, m_model->m_strOrientationId, m_off.distance, m_off.height);
  Close(GUI::EC_KEY_CONT);
}

bool SetupControllerC::ConfirmClose(bool esc) { return MeasuringT::ConfirmClose(esc) && m_pole.AskFor(); }

namespace {
const ABL::ControllerFactoryC<SetupControllerC, ABL::CTL_QUICK_SETUP> s_factory;
}
}
