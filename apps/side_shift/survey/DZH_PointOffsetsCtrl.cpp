#include "survey/DZH_PointOffsetsCtrl.h"

#include "DZH_Texts.h"
#include "app/AppSystemInfo.h"
#include "app/CoveredApps.h"
#include "app/HostNumbers.h"
#include "app/Points.h"
#include "app/Registry.h"
#include "brannlib/survey/coding/ODMEx_Coding.h"
#include "construction/DZH_ProloOrthoCtrl.h"
#include "gui/Message.h"
#include "measure/Business.h"
#include "survey/DZH_OffsetSelection.h"

namespace DZH {
using enum MeasMethodC::MeasModeT;
using enum MeasMethodC::OffsetKindT;
using ABLEx::CodeRequestC;

namespace {
enum SubControllerT {
  CID_PointAveringCtrl = 102,
  CID_ProloOrthoCtl = 103,
  CID_OffsetSelectionMenu = 105,
  CID_ToolsMenu = 106
};
constexpr int DID_MeasAveringDlg = 2, NOTICE_MeasureOrStore = 1;
constexpr GUI::Key KEY_F7 = 0x1000036;

ABLEx::SurveySetupT GetSetup() {
  ABLEx::SurveySetupT setup{.AppId = DZH_APP_ID, .RecordName = L"PointOffsets", .Version = 7, .ResultKind = 80};
  setup.ToolsId = CID_ToolsMenu;
  setup.AverageId = CID_PointAveringCtrl;
  setup.Tools = {1, 2, 3};
  setup.TpsKeys.AveragingDialog = DID_MeasAveringDlg;
  return setup;
}

bool CanContinueSetup() {
  std::shared_ptr<ABL::BusinessI> business;
  if (!ABL::BusinessContainerC::Instance()->GetBusiness(ABL::BUSINESS_TPS_SENSOR, business)) return false;
  auto* sensor = dynamic_cast<ABL::TpsSensorHelperI*>(business.get());
  return sensor && sensor->CanContinueOpenSetup();
}
}

PointOffsetsTabbedDialogC::PointOffsetsTabbedDialogC(PointOffModelC& model)
    : SurveyTabbedDialog(DZH_APP_ID), m_model(model) {}

bool PointOffsetsTabbedDialogC::OnKeyPress(GUI::Key key) {
  const int hotKey = m_model.GetConfigModel().HotKeyOffsetsMenu;
  if (hotKey == 1 || key != KEY_F7 + GUI::Key(hotKey - 2)) return SurveyTabbedDialog::OnKeyPress(key);
  m_model.GetChangeSubject().Notify(EVT_OffsetMenu);
  return false;
}

PointOffsetsCtrlC::PointOffsetsCtrlC(ConfigModelC* config)
    : TpsSurveyT(GetSetup()),
      m_model(new PointOffModelC(config)),
      m_codes([this](CodeRequestC::WhenT when) { OnCodeAnswered(when); }),
      m_offsetMenu([this](int event, int) {
        if (event == EVT_OffsetMenu) OpenOffsetSelectionMenu();
      }),
      m_dialogNotice([this](int event, int) { m_storeFromDialog = event == NOTICE_MeasureOrStore; }),
      m_configEvents([this](int, int) { TakeConfig(); }),
      m_distances([this](int event, int) {  // also one whose reflector the user has corrected
        if (event == ABL::SE_MeasData) CorrectOffsets();
      }) {
  SetSurveyModel(m_model);
  QTN_ASSERT(ModelHandlerC::SetModel(m_model.Get()));
  const auto* job = ABL::AppSystemInfoC::Instance()->GetJobInfo(ABL::AppSystemInfoC::JM_MeasJob);
  SetTitle(Text(T_DZH_POINT_OFF_JOB) + L": " + (job ? job->GetJobName() : StringC()));
  m_offsetMenu.Attach(m_model->GetChangeSubject());
  m_configEvents.Attach(config->GetChangeSubject());
  m_distances.Attach(m_model->GetSubject());
  TakeConfig();
}

std::unique_ptr<ABLEx::SurveyTabbedDialog> PointOffsetsCtrlC::CreateSurveyDialog() {
  auto dialog = std::make_unique<PointOffsetsTabbedDialogC>(GetModel());
  m_dialogNotice.Attach(dialog->GetNotifySubject());
  return dialog;
}

void PointOffsetsCtrlC::TakeConfig() {
  m_codes.Set(GetModel().GetConfigModel().CodeMode, GetModel().GetConfigModel().RecordCode);
  CorrectOffsets();
}

void PointOffsetsCtrlC::CorrectOffsets() {
  if (!GetModel().IsOffsetOn()) return;
  GetModel().ApplyOffsets();
  CorrectDistance();
}

void PointOffsetsCtrlC::SwitchOffsetOff() {
  GetModel().ResetMeasMethod();
  CorrectDistance();
}

void PointOffsetsCtrlC::CorrectDistance() {
  const SDI::TargetOffsetC& offset = GetModel().GetTargetOffset();
  TPI::MeasDataC data = GetModel().GetMeasData();
  const bool isSame = data.GetOffsetLength() == offset.along && data.GetOffsetRight() == offset.right;
  if (isSame || !GetModel().HasMeasData()) return;
  data.SetOffsetLength(offset.along);
  data.SetOffsetRight(offset.right);
  data.SetValidFlags(data.GetValidFlags() | TPI::MeasDataC::V_Offsets);
  SetMeasData(data);
}

void PointOffsetsCtrlC::OnControllerActivated() {
  GetModel().ResetMeasMethod();
  TpsSurveyT::OnControllerActivated();
}

void PointOffsetsCtrlC::OnControllerClosed(int result) {
  GetModel().ResetMeasMethod();
  m_codes.Reset();
  TpsSurveyT::OnControllerClosed(result);
}

bool PointOffsetsCtrlC::OnBack() {
  if (!GetModel().IsOffsetOn()) return true;
  SwitchOffsetOff();
  return false;
}

// ---- keys

void PointOffsetsCtrlC::UpdateDisplay(TBL::SurveyStateT state) {
  GetModel().restrictedMode = state == TBL::SS_Ready && GetKeys().HasSharedTracking();
  if (state == TBL::SS_Ready && CanContinueSetup())
    SetFunctionKey(GUI::FK4, HostText(HOST_OpenSetup), this);
  else
    RemoveFunctionKey(GUI::FK4);
  if (state == TBL::SS_Averaging)
    RemoveFunctionKey(GUI::FK5);
  else
    SetFunctionKey(GUI::FK5, Text(K_DZH_OFFSET_OFF), this);
  TpsSurveyT::UpdateDisplay(state);
  SetFunctionKey(GUI::SHFK6, HostText(HOST_Tools), this);  // while it tracks, too
  RefreshFunctionKeys();
}

void PointOffsetsCtrlC::OnF1Pressed() {
  m_storeFromDialog = false;
  TpsSurveyT::OnF1Pressed();
}

void PointOffsetsCtrlC::OnF2Pressed() {
  if (GetMeasState() == TBL::SS_Ready && !GetModel().restrictedMode) {
    GetModel().SetMeasMethod({MM_Dist, OFF_None});
    CorrectDistance();  // the former one can be stored until the next comes
  }
  TpsSurveyT::OnF2Pressed();
}

void PointOffsetsCtrlC::OnF3Pressed() {
  m_storeFromDialog = false;
  TpsSurveyT::OnF3Pressed();
}

void PointOffsetsCtrlC::OnF4Pressed() {
  QTN_ASSERT(ABL::CommandFactoryContainerC::Instance()->ExecuteCommand(ABL::CMD_FUNC_CONTINUE_OPEN_SETUP));
}

void PointOffsetsCtrlC::OnF5Pressed() { GetModel().GetChangeSubject().Notify(EVT_OffsetMenu); }

void PointOffsetsCtrlC::OpenOffsetSelectionMenu() {
  if (GetMeasState() == TBL::SS_Ready && IsSightComing()) return;  // that sight keeps its offset
  QTN_ASSERT(
      Run(CID_OffsetSelectionMenu, [this] { return std::make_unique<OffsetSelectionControllerC>(m_model.Get()); }));
}

// ---- measuring

void PointOffsetsCtrlC::StartOffsetMeasurement() {
  const MeasMethodC method = GetModel().GetMeasMethod();
  if (method.GetKind() == OFF_Prolo || method.GetKind() == OFF_Ortho) {
    if (IsPointIdEmpty()) return SwitchOffsetOff();
    StartConstruction(!TakePointsFromMap());
  } else if (GetMeasState() == TBL::SS_Tracking) {
    SetMeasData(TPI::Sensor()->GetMeasHandleLast());  // the distance on the screen gets the offset, too
  } else if (method.GetMode() == MM_All) {
    ExecuteAll();
  } else {
    StartDist();
  }
}

void PointOffsetsCtrlC::OnTargetPointMeasFinished(int result) {
  if (result != TBL::MR_Ok) m_storeFromDialog = false;
  TpsSurveyT::OnTargetPointMeasFinished(result);
}

// ---- storing

bool PointOffsetsCtrlC::Store() {
  if (!m_storeFromDialog && ValidateMeasData() && m_codes.Ask(CodeRequestC::Before)) {
    if (!m_waiting && GetModel().HasMeasData()) m_waiting = {GetModel().GetMeasData(), GetModel().GetSetup()};
    return true;
  }
  if (!TpsSurveyT::Store()) return false;
  if (std::exchange(m_storeFromDialog, false) || !AskForCodeOfLastPoint()) ReturnToConstruction();
  return true;
}

bool PointOffsetsCtrlC::AskForCodeOfLastPoint() {
  if (!m_codes.Ask(CodeRequestC::After)) return false;
  m_nextCode = GetModel().GetCode();
  GetModel().SetCode({});
  return true;
}

void PointOffsetsCtrlC::OnCodeAnswered(CodeRequestC::WhenT when) {
  if (when == CodeRequestC::After) {
    MoveCodeToLastPoint();
    return ReturnToConstruction();
  }
  if (const auto measured = std::exchange(m_waiting, std::nullopt)) {
    if (!GetModel().GetSetup().IsSameStation(measured->station)) {  // set up in front of the code menu
      m_codes.Reset();
      GUI::ShowHostMessage(MESSAGE_MeasureFirst);
      return;
    }
    TPI::MeasDataC data = measured->data;
    if (GetModel().HasMeasData())  // the code may have brought the height of the pole
      TPI::TakeOverReflector(data, GetModel().GetMeasData(), measured->station.GetInstrumentHeight());
    SetMeasData(data);
  }
  Store();
}

// The code menu hands its code to the survey, where it would go to the next point.
void PointOffsetsCtrlC::MoveCodeToLastPoint() {
  const ODM::DbCodeDescriptorRefC code = GetModel().GetCode();
  if (code.IsValid() && m_lastPoint.IsValid())
    ODMEx::Coding::StoreCodeAndAttibute(m_lastPoint, code, &GetModel());  // tells when it fails
  GetModel().SetCode(m_nextCode);
}

bool PointOffsetsCtrlC::OnStorePrepared(ABL::MeasResultsC&) {
  if (GetModel().GetConfigModel().RecordOffsetInfo) GetModel().WriteOffsetInfo();
  return true;
}

// The dialog has given it to lines of this app.
bool PointOffsetsCtrlC::StoreMeasuredPoint(const ODM::DbTechnicalPointRefC& point, const ODM::DbApplicationRefC&) {
  const int appWithLines = ABL::GetAppWithLines(DZH_APP_ID);
  return appWithLines == DZH_APP_ID || ABL::LinesAreasManagerC::Instance()->AddPoint(appWithLines, point);
}

void PointOffsetsCtrlC::OnStored(ABL::MeasResultsC& results) {
  m_lastPoint = results.GetTechPointRef();
  if (GetMeasState() != TBL::SS_Tracking) GetModel().ResetMeasMethod();
}

// ---- constructions

bool PointOffsetsCtrlC::TakePointsFromMap() {
  GSV::SelectionC* selection = GetMapCtrl() ? GetMapCtrl()->GetSelection() : nullptr;
  if (!selection || selection->GetItemCount() != 2) return false;
  std::array<StringC, 2> ids;
  for (int i = 0; i < 2; ++i) {
    const GLL::SelectionItemC item = selection->GetItem(i);
    if (item.GetObjectType() != GSV::OT_Point || !item.GetDatabase()) return false;
    const auto point = item.GetDatabase()->Get<ODM::DbTechnicalPointC>(item.GetUniqueId());
    if (!point.IsValid()) return false;
    ids[size_t(i)] = point->GetPointId();
  }
  GetModel().firstPointId = ids[0];
  GetModel().secondPointId = ids[1];
  return true;
}

void PointOffsetsCtrlC::StartConstruction(bool takeLatestPoints) {
  QTN_ASSERT(Run(CID_ProloOrthoCtl, [&] {
    return std::make_unique<ProloOrthoCtrlC>(m_model.Get(), *GetIdGenerator(), GetMeasResults()->GetApplication(),
                                             takeLatestPoints);
  }));
}

void PointOffsetsCtrlC::ReturnToConstruction() {
  const int state = GetModel().proloOrthoState;
  if (state == POS_None || GetController(CID_PointAveringCtrl)) return;  // its mean comes first
  const bool first = state == POS_ProloFirst || state == POS_OrthoFirst;
  (first ? GetModel().firstPointId : GetModel().secondPointId) =
      m_lastPoint.IsValid() ? m_lastPoint->GetPointId() : StringC();
  if (GetModel().otherPoint.Find().IsValid())  // it may have another id by now
    (first ? GetModel().secondPointId : GetModel().firstPointId) = GetModel().otherPoint.GetId();
  const bool prolongation = state == POS_ProloFirst || state == POS_ProloSecond;
  GetModel().SetMeasMethod({GetModel().GetMeasMethod().GetMode(), prolongation ? OFF_Prolo : OFF_Ortho});
  StartConstruction(false);
}

void PointOffsetsCtrlC::OnActiveControllerClosed(int id, int result) {
  TpsSurveyT::OnActiveControllerClosed(id, result);
  if (id == CID_OffsetSelectionMenu) {
    RemoveController(id);
    if (result == GUI::EC_KEY_CONT) StartOffsetMeasurement();
  } else if (id == CID_PointAveringCtrl) {
    if (result != GUI::EC_KEY_QUIT) ReturnToConstruction();
  } else if (id == CID_ProloOrthoCtl) {
    const auto* construction = dynamic_cast<ProloOrthoCtrlC*>(GetController(id));
    const auto constructed = construction ? construction->GetStoredPoint() : ODM::DbTechnicalPointRefC();
    SwitchOffsetOff();
    GetModel().SetAnnotation(0, {});
    GetModel().SetAnnotation(1, {});
    RemoveController(id);
    if (!constructed.IsValid() || result == GUI::EC_KEY_QUIT) return;
    if (GetMapCtrl()) GetMapCtrl()->GetSelection()->Clear();  // the next one is of other points
    m_lastPoint = constructed;
    AskForCodeOfLastPoint();
  }
}
}
