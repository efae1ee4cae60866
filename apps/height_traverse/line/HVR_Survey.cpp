#include "line/HVR_Survey.h"

#include "HVR_Texts.h"
#include "base/Clock.h"
#include "base/Rsc.h"
#include "gui/Message.h"
#include "lists/HVR_Coding.h"

namespace HVR {
namespace {
using BoxC = GUI::MessageDialogC;
enum { DLG_Survey = 1, DLG_DistAvg, DLG_LineEndRequest };
enum { CTL_MeasStart = 1, CTL_Coding };
enum LineEndChoiceT { LE_KeepPoints = 1, LE_RemovePoints, LE_MeasureForesight };
enum MessageT {
  MSG_SightsIncomplete = 8201,
  MSG_ClearBacksight = 8202,
  MSG_StoreStation = 8203,
  MSG_Leave = 8204,
  MSG_StoreOneFace = 8211,
  MSG_BacksightIncomplete = 8212,
  MSG_ClearForesight = 8218,
  MSG_ClearIntermediate = 8219,
  MSG_NextIntermediate = 8220
};
}

SurveyControllerC::SurveyControllerC(ModelC& model) : MeasuringT({.AveragingDialog = DLG_DistAvg}), m_model(model) {
  QTN_ASSERT(ModelHandlerC::SetModel(&model));
  SetSurveyModel(&model);
  QTN_ASSERT(AddGuardController(CTL_MeasStart, CreateMeasStartController(TBL::MSF_Null)));
}

void SurveyControllerC::OnInitController() {
  m_dialog = AddDialog(DLG_Survey, std::make_unique<SurveyDialogC>(m_model));
  m_lineEnd = AddDialog(DLG_LineEndRequest, std::make_unique<GUIEx::RadioButtonMenuDialog>(true));
  m_lineEnd->SetTitle(Text(T_HVR_LINE_END));
  m_lineEnd->AddCtrl(std::make_unique<GUI::TextCtrlC>())->SetText(Text(I_HVR_LINE_END));
  m_lineEnd->AddItem(Text(P_HVR_KEEP_POINTS), LE_KeepPoints);
  m_lineEnd->AddItem(Text(P_HVR_REMOVE_POINTS), LE_RemovePoints);
  m_lineEnd->AddItem(Text(P_HVR_MEASURE_FORESIGHT), LE_MeasureForesight);
  for (int key = GUI::FK2; key < GUI::FK_COUNT; ++key)
    if (key != GUI::SHFK1) m_lineEnd->SetFunctionKey(key, HostText(NO_TEXT), nullptr, false);
  QTN_ASSERT(SetActiveDialog(DLG_Survey, false));
  MeasuringT::OnInitController();
}

void SurveyControllerC::OnControllerActivated() {
  m_hasMotors = TPI::HasMotors();
  MeasuringT::OnControllerActivated();
  m_model.InitNewStation();
  if (!m_model.IsLineEmpty() && !m_model.HasOpenStation())  // the turning points go on
    ProposeIdAfter(m_model.GetPoint(ST_Backsight).m_strPointId);
  BeginStation();
  if (m_model.HasOpenStation()) AskAboutOpenStation(LE_MeasureForesight);
}

void SurveyControllerC::OnReturned() {
  const bool hasBacksight = m_model.ReadBacksight();
  // Another one when a survey in front has taken the proposed id.
  m_model.GetForwardPoint().m_strPointId = m_model.GetPointId();
  m_dialog->RefreshControls();
  MeasuringT::OnReturned();
  if (!hasBacksight && !m_model.CanGoOn()) Close(GUI::EC_KEY_ESC);
}

void SurveyControllerC::BeginStation() {
  m_model.InitNewStation();
  StringC id;
  if (m_model.GetPointId().IsEmpty() && GetIdGenerator()->GetNextPointId(id, false)) m_model.SetPointId(id, false);
  m_model.GetPoint(ST_Foresight).m_strPointId = m_model.GetPointId();
  ShowSights();
}

void SurveyControllerC::ProposeIdAfter(const StringC& id) {
  StringC next;
  ABL::IdGeneratorC::Increment(id, next);
  GetIdGenerator()->StartFrom(next);
  if (GetIdGenerator()->GetNextPointId(next, false)) GetIdGenerator()->StartFrom(next);
}

void SurveyControllerC::ShowSights() {
  m_dialog->SetTitle(Text(IsIntermediate() ? T_HVR_INTERMEDIATE : T_HVR_SURVEY));
  m_dialog->ShowSights();
  UpdateDisplay(GetMeasState());
}

// ---- keys

bool SurveyControllerC::IsReady() const { return GetMeasState() == TBL::SS_Ready && !IsSightComing(); }

void SurveyControllerC::UpdateDisplay(TBL::SurveyStateT state) {
  m_keys.Layout(state);
  if (!m_dialog) return;
  const bool isReady = state == TBL::SS_Ready;
  const auto show = [this](int key, const StringC& text, bool isOffered) {
    isOffered ? SetFunctionKey(key, text, this) : RemoveFunctionKey(key);
  };
  if (isReady) {
    show(GUI::FK1, Text(K_HVR_STORE), !IsIntermediate() || m_model.GetCurrentPoint().IsMeasured());
    show(GUI::FK2, Text(K_HVR_MEASURE), true);
    RemoveFunctionKey(GUI::FK3);
  }
  show(GUI::FK4, Text(K_HVR_CHANGE_FACE), isReady && m_hasMotors);
  show(GUI::FK5, Text(IsIntermediate() ? V_HVR_FORESIGHT : K_HVR_INTERMEDIATE), isReady);
  show(GUI::FK6, Text(K_HVR_CLEAR_SIGHT), isReady);
  show(GUI::SHFK5,
       HostText(m_model.GetPointIdMode() == ABL::PointIdModelC::PI_Individual ? HOST_RunningId : HOST_IndividualId),
       isReady);
  show(GUI::SHFK6, Text(K_HVR_QUIT), true);
  RefreshFunctionKeys();
}

// Whoever corrects its reflector height late stands on its line, and aims at the foresight.
bool SurveyControllerC::HasLeftBacksight() const {
  double hz = 0, v = 0;
  if (m_model.GetSightType() != ST_Backsight || !TPI::Sensor()->GetAngles(hz, v)) return false;
  TPI::SensorC::ConvertToFace(1, hz, v);
  return m_model.GetPoint(ST_Backsight).IsMeasuredElsewhere(hz);
}

void SurveyControllerC::OnF2Pressed() {
  if (GetMeasState() != TBL::SS_Ready) return m_keys.PressF2();
  if (!IsReady() || !m_dialog->HasReflectorHeight(m_model.GetSightType())) return;
  if (HasLeftBacksight()) {
    if (!GUI::Ask(MSG_ClearBacksight, Text(M_HVR_CLEAR_BACKSIGHT))) return m_dialog->GoToForesight();
    m_model.GetPoint(ST_Backsight).ForgetMeasurement();
  }
  m_measured = m_model.GetSightType();  // the user may go on to the next one meanwhile
  StartMeas({TBL::STEP_Measure, TBL::STEP_NeedDistance, TBL::STEP_Record});
}

void SurveyControllerC::OnF4Pressed() {
  if (IsReady()) StartMeas({TBL::STEP_ChangeFace});
}

void SurveyControllerC::OnF6Pressed() {
  SightTypeT sight = m_model.GetSightType();  // a measured backsight has already sent the user on to the foresight
  if (sight == ST_Foresight && !m_model.GetCurrentPoint().IsMeasured() && !m_model.HasOpenStation())
    sight = ST_Backsight;
  if (!IsReady()) return;
  if (!m_model.GetPoint(sight).IsMeasured()) return GUI::ShowInfo(GUI::GetHostMessage(MESSAGE_MeasureFirst, 0));
  static constexpr std::pair<int, TextTokenT> questions[] = {{MSG_ClearBacksight, M_HVR_CLEAR_BACKSIGHT},
                                                             {MSG_ClearForesight, M_HVR_CLEAR_FORESIGHT},
                                                             {MSG_ClearIntermediate, M_HVR_CLEAR_INTERMEDIATE}};
  const auto& [number, text] = questions[sight - 1];
  if (!GUI::Ask(number, Text(text))) return;
  m_model.GetPoint(sight).ForgetMeasurement();
  m_model.SetSightType(sight);
  ShowSights();
}

void SurveyControllerC::OnSHF5Pressed() {
  if (!IsReady() || !GetIdGenerator()->TogglePointIdMode()) return;
  m_model.GetForwardPoint().m_strPointId = m_model.GetPointId();
  m_dialog->RefreshControls();
  UpdateDisplay(GetMeasState());
}

void SurveyControllerC::OnSHF6Pressed() { Close(GUI::EC_KEY_QUIT, true); }

// ---- a face is measured

bool SurveyControllerC::Store() {
  TPI::MeasDataC data = m_model.GetMeasData();
  data.SetTime(BSS::ClockC::Instance().Now());
  if (!m_model.GetPoint(m_measured).Add(data)) {
    GUI::ShowHostMessage(MESSAGE_MeasureFirst);
    return false;
  }
  m_hasNewFace = true;
  if (GetMeasState() == TBL::SS_Ready) TPI::Sensor()->ResetDistance();
  m_dialog->RefreshControls();
  if (m_model.GetPoint(ST_Backsight).IsComplete() && !m_model.GetPoint(ST_Foresight).IsMeasured())
    m_dialog->GoToForesight();
  UpdateDisplay(GetMeasState());
  return true;
}

// Only an instrument that finds the prism again by itself can go on after the turn: else the user must aim first.
void SurveyControllerC::OnTargetPointMeasFinished(int result) {
  MeasuringT::OnTargetPointMeasFinished(result);
  if (!std::exchange(m_hasNewFace, false) || result != TBL::MR_Ok || GetMeasState() != TBL::SS_Ready) return;
  if (!m_hasMotors || !m_model.GetConfigModel().AutoTurningFace || m_model.GetPoint(m_measured).IsComplete()) return;
  if (m_model.GetMeasConfig().GetATRMode() == TPI::MeasDataC::AM_Off)
    StartMeas({TBL::STEP_ChangeFace});
  else
    StartMeas({TBL::STEP_ChangeFace, TBL::STEP_Measure, TBL::STEP_NeedDistance, TBL::STEP_Record});
}

// ---- a sight is stored

bool SurveyControllerC::CanStore() {
  if (!m_dialog->ConfirmInput()) return false;
  if (IsIntermediate())
    return m_model.GetCurrentPoint().IsComplete() || GUI::Ask(MSG_StoreOneFace, Text(M_HVR_STORE_ONE_FACE));
  if (m_model.HasBacksight() && m_model.GetPoint(ST_Foresight).IsComplete())
    return GUI::Ask(MSG_StoreStation, Text(M_HVR_STORE_STATION));
  GUI::ShowMessage(BoxC::MT_Warning, MSG_SightsIncomplete, Text(M_HVR_SIGHTS_INCOMPLETE));
  return false;
}

void SurveyControllerC::OnF1Pressed() {
  if (GetMeasState() != TBL::SS_Ready) return m_keys.PressF1();
  if (!IsReady() || (IsIntermediate() && !m_model.GetCurrentPoint().IsMeasured()) || !CanStore()) return;
  const ConfigModelC& config = m_model.GetConfigModel();
  const bool wantsCode = IsIntermediate() ? config.PromptForIntermediateSightCode : config.PromptForForesightCode;
  const bool isIndividual = IsIntermediate() && m_model.GetPointIdMode() == ABL::PointIdModelC::PI_Individual;
  if (!(IsIntermediate() ? m_model.StoreIntermediateSight() : m_model.StoreForesight())) return;
  RSC::Announce(6, "POINT_STORED", L"");
  m_model.SetPointId(m_model.GetForwardPoint().m_strPointId, false);
  GetIdGenerator()->GenerateNextPointIdAfterStore();
  if (isIndividual) GetIdGenerator()->TogglePointIdMode();  // the next one is named, too
  if (!wantsCode) return GoOn();
  QTN_ASSERT(
      Run(CTL_Coding, [this] { return std::make_unique<CodingControllerC>(m_model.GetStoredPoint(), m_lastCode); }));
}

void SurveyControllerC::GoOn() {
  if (!IsIntermediate()) return BeginStation();
  LevelPointC& point = m_model.GetCurrentPoint();
  const StringC question = Text(M_HVR_NEXT_INTERMEDIATE, point.m_strPointId);
  point = {};
  point.m_strPointId = m_model.GetPointId();
  ShowSights();
  if (!GUI::Ask(MSG_NextIntermediate, question)) MeasureForesight();
}

void SurveyControllerC::OnActiveControllerClosed(int id, int result) {
  MeasuringT::OnActiveControllerClosed(id, result);
  const auto* coding = dynamic_cast<CodingControllerC*>(GetController(id));
  if (!coding) return;
  if (result == GUI::EC_KEY_CONT) m_lastCode = coding->GetCode();
  RemoveController(id);
  if (result != GUI::EC_KEY_QUIT) GoOn();
}

// ---- intermediate sights

void SurveyControllerC::OnF5Pressed() {
  if (!IsReady()) return;
  if (IsIntermediate()) {
    if (!m_model.GetCurrentPoint().IsMeasured() || GUI::Ask(MSG_ClearIntermediate, Text(M_HVR_CLEAR_INTERMEDIATE)))
      MeasureForesight();
  } else if (!m_model.HasBacksight()) {
    GUI::ShowMessage(BoxC::MT_Warning, MSG_BacksightIncomplete, Text(M_HVR_BACKSIGHT_INCOMPLETE));
  } else if (m_model.HasOpenStation() ||
             (m_dialog->HasReflectorHeight(ST_Backsight) && m_model.CheckHeightDifference(ST_Backsight))) {
    MeasureIntermediateSights();
  }
}

// The next id goes to the next sight, whichever that is.
void SurveyControllerC::MeasureIntermediateSights() {
  LevelPointC& foresight = m_model.GetPoint(ST_Foresight);
  LevelPointC& sight = m_model.GetPoint(ST_Intermediate);
  m_model.SetSightType(ST_Intermediate);
  sight = {};
  if (foresight.IsMeasured())
    ProposeIdAfter(foresight.m_strPointId);
  else
    foresight.m_strPointId.Empty();
  sight.m_strPointId = m_model.GetPointId();
  ShowSights();
}

void SurveyControllerC::MeasureForesight() {
  if (m_model.GetPointIdMode() == ABL::PointIdModelC::PI_Individual)
    GetIdGenerator()->TogglePointIdMode();  // that id was for the intermediate sight
  LevelPointC& foresight = m_model.GetPoint(ST_Foresight);
  if (foresight.m_strPointId.IsEmpty())
    foresight.m_strPointId = m_model.GetPointId();
  else
    m_model.SetPointId(foresight.m_strPointId, false);
  m_model.GetPoint(ST_Intermediate) = {};
  m_model.SetSightType(ST_Foresight);
  ShowSights();
}

// ---- leaving

bool SurveyControllerC::MayDropSights() {
  return !m_model.HasNewSights() || GUI::Ask(MSG_Leave, Text(M_HVR_LEAVE_SURVEY));
}

bool SurveyControllerC::ConfirmClose(bool esc) {
  if (esc && m_keys.StopOnBack()) return false;
  if (esc && m_model.HasOpenStation()) {
    AskAboutOpenStation(LE_KeepPoints);
    return false;
  }
  return MayDropSights() && MeasuringT::ConfirmClose(esc);
}

void SurveyControllerC::AskAboutOpenStation(int proposed) {
  m_lineEnd->SelectItem(proposed);
  QTN_ASSERT(SetActiveDialog(DLG_LineEndRequest));
}

void SurveyControllerC::OnActiveDialogClosed(int id, int result) {
  if (id != DLG_LineEndRequest || result == GUI::EC_KEY_QUIT) return MeasuringT::OnActiveDialogClosed(id, result);
  if (result != GUI::EC_KEY_CONT || m_lineEnd->GetSelectedId() == LE_MeasureForesight || !MayDropSights()) return;
  if (m_lineEnd->GetSelectedId() == LE_KeepPoints) {
    if (m_model.EndLine()) Close(GUI::EC_KEY_ESC);
  } else if (m_model.DiscardLastStation()) {
    Close(GUI::EC_KEY_CONT);
  }
}
}
