#include "survey/WZD_SurveyControllerBase.h"

#include "WZD_Texts.h"
#include "app/HostNumbers.h"
#include "app/JobHelper.h"
#include "brannlib/pages/GUIEx_Lines.h"
#include "gui/Message.h"
#include "gui/StandardDialog.h"
#include "gui/TabbedDialog.h"
#include "job/CoordSystem.h"

namespace WZD {
namespace {
using BoxC = GUI::MessageDialogC;
enum MessageT { MSG_Question = 8003, MSG_TooFewTargets = 8004 };
constexpr size_t FEWEST_PRISMS = 2;
constexpr int ID_GivenByApp = 4;

std::unique_ptr<GUI::StandardDialogC> MakeMeasurePage(TBL::SurveyModelC* survey) {
  auto page = std::make_unique<GUI::StandardDialogC>();
  std::vector<GUI::CtrlC*> lines;
  for (const int kind :
       {ABL::LINE_REFLECTOR_HEIGHT, ABL::LINE_REFLECTOR, ABL::LINE_HZ, ABL::LINE_V, ABL::LINE_SLOPE_DISTANCE})
    lines.push_back(GUIEx::AddHostLine(*page, kind, survey));
  QTN_ASSERT(page->Group(lines[0], lines[1]) && page->Group(lines[2], lines[4]));
  return page;
}
}

SurveyControllerBase::SurveyControllerBase(AppModel& model, TBLEx::OwnSightsC& sights)
    : m_model(model), m_sights(sights), m_errors(this) {
  QTN_ASSERT(ModelHandlerC::SetModel(&model));
  SetSurveyModel(model.GetSurveyModel());
  m_errors.SetTiltQuestion(-1);
  QTN_ASSERT(AddGuardController(CTL_MeasStart, CreateMeasStartController(TBL::MSF_Null)));
}

void SurveyControllerBase::OnInitController() {
  m_isManual = !m_model.GetConfigModel()->IsAutomaticSearch();
  m_onStart.Attach(m_start);
  GetTabbedDialog()->AddPage(MakeMeasurePage(GetSurveyModel()), HostText(HOST_Measure));
  auto map = std::make_unique<ResectionMapController>(ResectionMapController::MM_Prisms);
  QTN_ASSERT(map->SetModel(&m_model));
  m_map = AddPage(std::move(map), HostText(HOST_Map));
  MeasuringT::OnInitController();
}

void SurveyControllerBase::OnControllerActivated() {
  TPI::PrismSearchConfigC search;
  m_usersSearch.Keep(TBLEx::MeasConfigGuardC::Search);
  search.Get();
  search.EnableExclusionRegions(false);  // the prisms of an earlier station are wanted again
  search.Activate();
  // Nobody stands at the telescope. The user has his aiming back with the other settings.
  if (TPI::MeasConfigC config; !m_isManual && config.Get() && config.SetATRMode(TPI::MeasDataC::AM_On))
    GetSurveyModel()->SetMeasConfig(config, false, true);
  GetSurveyModel()->SetPointIdMode(ID_GivenByApp);
  m_errors.Activate();
  if (TPI::CameraC* camera = TPI::Sensor()->GetCamera())
    camera->SetLinkImageHandler(std::make_unique<AutoCaptureLinkImageHandler>());
  ShowState();
  MeasuringT::OnControllerActivated();
  if (!m_isManual) m_start.Post(0);
}

void SurveyControllerBase::OnControllerClosed(int result) {
  if (TPI::CameraC* camera = TPI::Sensor()->GetCamera()) camera->SetLinkImageHandler(nullptr);
  m_errors.Deactivate();
  m_sights.End();
  MeasuringT::OnControllerClosed(result);
  m_usersSearch.Restore();
}

bool SurveyControllerBase::ConfirmClose(bool esc) {
  if (!esc) return MeasuringT::ConfirmClose(esc);
  if (m_keys.StopOnBack()) return false;
  if (m_model.GetReflectors().empty()) return MeasuringT::ConfirmClose(esc);
  RemoveLastReflector();
  return false;
}

void SurveyControllerBase::RemoveLastReflector() {
  m_model.RemoveLastReflector();
  ShowState();
}

// ---- keys

void SurveyControllerBase::ShowState() {
  const unsigned next = m_model.GetNextNumber();
  GetSurveyModel()->SetPointId(StringC::Formatted(L"%u", next), false);
  GetTabbedDialog()->SetTitle(StringC::Formatted(L"%s %u", Text(T_WZD_MEASURE_TARGET), next));
  UpdateDisplay(GetMeasState());
  if (m_map && GetActivePage() == m_map) m_map->Refresh();
}

void SurveyControllerBase::UpdateDisplay(TBL::SurveyStateT state) {
  m_keys.Layout(state);
  if (m_model.GetReflectors().size() >= FEWEST_PRISMS)
    SetFunctionKey(GUI::FK5, Text(K_WZD_CALCULATE), this);
  else
    RemoveFunctionKey(GUI::FK5);
  RefreshFunctionKeys();
}

void SurveyControllerBase::OnF5Pressed() {
  if (!IsSightComing() && !IsMeasuring()) ComputeAndClose();
}

// ---- measuring

bool SurveyControllerBase::HasTwoFaces() const { return m_model.GetConfigModel()->UseTwoFaces; }

bool SurveyControllerBase::IsFaceAllowed() const {
  if (HasTwoFaces() || TPI::Sensor()->GetFace() == 1) return true;
  GUI::ShowMessage(BoxC::MT_Info, 0, HostText(HOST_FaceOneOnly));
  return false;
}

// The second sight waits for the user where the instrument cannot find the prism again by itself.
bool SurveyControllerBase::MeasureBothFaces(bool withDistance) {
  const bool aims = TPI::HasMotors() && GetSurveyModel()->GetMeasConfig().GetATRMode() != TPI::MeasDataC::AM_Off;
  return StartTwoFaceMeas(aims ? TURN_ByItself : TURN_AtTrigger, withDistance ? FIRST_Measure : FIRST_TakeShown,
                          MEAN_Store);
}

bool SurveyControllerBase::Measure(bool unattended) {
  using namespace TBL;
  m_outcome = OC_None;
  SetUnattended(unattended);
  m_errors.SetMessageTime(unattended ? 0 : -1);
  if (HasTwoFaces()) return MeasureBothFaces(true);
  return StartMeas({STEP_Measure, STEP_NeedDistance, STEP_Validate, STEP_CheckLevel, STEP_Record});
}

void SurveyControllerBase::MeasureFound(bool unattended) {
  m_sights.Begin([=, this] {
    if (!Measure(unattended)) AskToResume();
  });
}

// Both answer true also when nothing was started: the user has read why.
bool SurveyControllerBase::ExecuteAll() {
  if (IsWaitingForSecondFaceMeasTrigger())
    TriggerSecondFace();
  else if (!IsSightComing() && IsFaceAllowed())
    Measure();
  return true;
}

bool SurveyControllerBase::ExecuteStore() {
  if (IsWaitingForSecondFaceMeasTrigger())
    TriggerSecondFace();
  else if (IsSightComing())
    return true;
  else if (!IsDistanceMeasured())
    GUI::ShowHostMessage(MESSAGE_MeasureFirst);
  else if (IsFaceAllowed()) {
    m_outcome = OC_None;
    HasTwoFaces() && GetMeasState() == TBL::SS_Ready ? MeasureBothFaces(false) : MeasuringT::ExecuteStore();
  }
  return true;
}

// A prism that was measured before is recognised by its first distance: the second face can be spared.
bool SurveyControllerBase::ContinueMeas(int result, int done, int next) {
  const bool isFirstSight = done == TBL::STEP_Measure && next != 0 && !IsFirstFaceMeasured();
  if (result == 0 && isFirstSight && IsDistanceMeasured() &&
      m_model.IsAlreadyMeasured(GetSurveyModel()->GetPosition())) {
    m_outcome = OC_Known;
    return false;
  }
  return MeasuringT::ContinueMeas(result, done, next);
}

bool SurveyControllerBase::Store() {
  const TBL::SurveyModelC& survey = *GetSurveyModel();
  if (!ValidateMeasData()) {
    GUI::ShowHostMessage(MESSAGE_MeasureFirst);
    return false;
  }
  const bool isKnown = m_model.IsAlreadyMeasured(survey.GetPosition());
  m_outcome = isKnown ? OC_Known : OC_Stored;
  if (!isKnown) m_model.AddReflector(survey.GetMeasData(), survey.GetPosition(), m_isManual);
  return true;
}

void SurveyControllerBase::OnTargetPointMeasFinished(int result) {
  MeasuringT::OnTargetPointMeasFinished(result);
  SetUnattended(false);
  const int error = m_errors.TakeLastError();
  const OutcomeT outcome = std::exchange(m_outcome, OC_None);
  if (outcome == OC_Pictured) return OnReflectorStored();
  if (outcome == OC_None) {
    if (result == TBL::MR_Fail) OnReflectorFailed(error);
    return;
  }
  if (GetMeasState() != TBL::SS_Tracking) TPI::Sensor()->ResetDistance();  // the next prism needs its own
  FinishMeas();
  GUI::ShowInfo(Text(outcome == OC_Stored ? I_WZD_POINT_MEASURED : I_WZD_POINT_ALREADY_MEASURED));
  ShowState();
  if (outcome == OC_Known) return OnKnownReflector();
  if (TakePicture(CFA::CT_Overview))  // ends here again, before the telescope turns on
    m_outcome = OC_Pictured;
  else
    OnReflectorStored();
}

void SurveyControllerBase::OnImageStored(bool isStored) {
  const ABL::JobHelperRefC job;
  ODM::DbImgImageIteratorC it;
  if (!isStored || !job.GetDatabase() || m_model.GetReflectors().empty()) return;
  ODM::DbImgImageExtentC(*job.GetDatabase()).Select(it);
  if (it.Last()) m_model.GetReflectors().rbegin()->second->GetImages().Append(it.GetCurrent());
}

// ---- an instrument that is not level

bool SurveyControllerBase::IsTilted(int error) {
  return error >= TPI::ME_AngleGeneral && error <= TPI::ME_InclineMeasFail;
}

void SurveyControllerBase::OnReflectorFailed(int error) {
  if (IsTilted(error)) OnTilted(error, true);
}

void SurveyControllerBase::OnTilted(int error, bool isTold) {
  if (!isTold) m_errors.HandleMeasError(error, TBL::ES_Angles);
  if (auto level = m_errors.CreateLevelController())
    QTN_ASSERT(AddController(CTL_ErrorHandler, std::move(level)) && SetActiveController(CTL_ErrorHandler));
  else if (!m_isManual)
    AskToResume();
}

void SurveyControllerBase::AskToResume() { AskToContinue(M_WZD_SEARCH_STOP) ? Resume() : SwitchToManualMode(); }

bool SurveyControllerBase::IsInterrupted() {
  if (TPI::Sensor()->IsConnected()) return false;
  CheckSensor(true);
  AskToResume();
  return true;
}

// ---- turning

void SurveyControllerBase::PositTelescope(double hz, double v) {
  TPI::SensorC::ConvertToFace(TPI::Sensor()->GetFace(), hz, v);
  auto turn = std::make_unique<TBL::PositTelescopeControllerC>();
  turn->SetAngles(hz, v);
  QTN_ASSERT(AddController(CTL_PositTelescope, std::move(turn)) && SetActiveController(CTL_PositTelescope));
}
void SurveyControllerBase::ChangeFace() {
  QTN_ASSERT(AddController(CTL_PositTelescope, std::make_unique<TBL::ChangeFaceControllerC>()) &&
             SetActiveController(CTL_PositTelescope));
}

void SurveyControllerBase::OnActiveControllerClosed(int id, int result) {
  MeasuringT::OnActiveControllerClosed(id, result);
  if (id != CTL_MeasStart) RemoveController(id);
  if (result == GUI::EC_KEY_QUIT)
    Close(result);
  else if (id == CTL_PositTelescope)
    OnPositioned(result == GUI::EC_KEY_CONT);
  else if (id == CTL_ErrorHandler)
    Resume();
}

void SurveyControllerBase::SwitchToManualMode() {
  m_isManual = true;
  ShowState();
}

bool SurveyControllerBase::AskToContinue(int textToken) const {
  const StringC again = HostText(HOST_Repeat), byHand = Text(K_WZD_MANUAL);
  BoxC box;
  box.SetType(BoxC::MT_Question, MSG_Question);
  box.SetText(Text(TextTokenT(textToken), again, byHand));
  box.SetFunctionKey(GUI::FK4, again, nullptr);
  box.SetFunctionKey(GUI::FK6, byHand, nullptr);
  return box.DoModal() == GUI::FK4;
}

// ---- the station

bool SurveyControllerBase::CalculateResection() {
  using SearcherT = TechnicalPointSearcher;
  ABL::JobHelperC job;
  auto result = SearcherT::SR_None;
  if (job.Open(ABL::JobHelperC::JUT_DataJob)) {
    GUIEx::ProgressDialog progress;
    progress.ShowCancelKey();
    std::vector<ODM::DbDatabaseC*> jobs = ABL::ControlDataC::Instance()->GetJobs();
    std::erase_if(jobs, [](ODM::DbDatabaseC* control) { return ODM::HasOtherCoordSystem(*control); });
    jobs.push_back(job.GetDatabase());
    result = m_model.LocateReflectors(jobs, &progress);
  }
  switch (result) {
    case SearcherT::SR_Found:
      m_model.Calculate();
      return true;
    case SearcherT::SR_Cancelled:
      GUI::ShowInfo(Text(I_WZD_SEARCH_CANCELLED));
      return false;
    case SearcherT::SR_DbError:
      GUI::ShowHostMessage(MESSAGE_DatabaseError, 0, m_model.GetSearchError()->GetText());
      return false;
    case SearcherT::SR_None:
      break;
  }
  GUI::ShowMessage(BoxC::MT_Warning, MSG_TooFewTargets,
                   Text(M_WZD_NO_ENOUGH_TARGETS_FOUND, unsigned(m_model.GetReflectors().size())));
  return false;
}

void SurveyControllerBase::ComputeAndClose() {
  if (CalculateResection()) Close(GUI::EC_KEY_CONT);
}
}
