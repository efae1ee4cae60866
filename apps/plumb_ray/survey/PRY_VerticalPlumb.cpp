#include "survey/PRY_VerticalPlumb.h"

#include "PRY_Texts.h"
#include "app/AppSystemInfo.h"
#include "app/GivenPoints.h"
#include "base/Rsc.h"
#include "brannlib/run/UTLEx_ThisApp.h"
#include "brannlib/survey/instrument/TBLEx_Direction.h"
#include "brannlib/survey/map/ABLEx_GsvTool.h"
#include "brannlib/survey/screen/ABLEx_StorePoint.h"
#include "brannlib/survey/screen/ABLEx_ToolsMenu.h"
#include "geometry/Mat.h"
#include "gui/Menu.h"
#include "gui/Message.h"
#include "measure/IdGenerator.h"
#include "measure/KnownPoint.h"
#include "model/PRY_Records.h"
#include "survey/PRY_PlumbPages.h"

namespace PRY {
namespace {
using DataT = TPI::MeasDataC;
enum SubControllerT { CID_MeasStart = 1, CID_PositTelescop = 3, CID_Tools = 4 };
enum DialogT { DLG_Plumb = 1, DLG_Info, DLG_Mask, DLG_Averaging };
enum ToolT { MENU_PositToZenith = 1, MENU_PositToReference };
enum MessageT { MSG_OutOfTolerance = 6617 };
constexpr int OP_Distance = 1;

LOG::ChannelC& Log() { return UTLEx::ThisAppC::Log(); }
StringC GetIcon(const wchar_t* name) { return GUI::GetAppResourceUrl(PRY_APP_ID, name); }
}

VerticalPlumbController::VerticalPlumbController(AppModel* model, SessionGuard& session, TBLEx::OwnSightsC& sights,
                                                 StartT start)
    : m_model(model),
      m_session(session),
      m_sights(sights),
      m_keys(*this, *this, {.AveragingDialog = DLG_Averaging}),
      m_resume(start == ResumeRun) {
  SetTextApplId(PRY_APP_ID);
  SetTitle(Text(T_PRY_VERTICAL_PLUMB));
  QTN_ASSERT(ModelHandlerC::SetModel(model));
  SetSurveyModel(model->GetSurveyModel());
  GetSurveyModel()->SetPointIdMode(ABL::PointIdModelC::PI_ByCaller);
  GetIdGenerator()->SetNaming([this] {
    const StringC id = m_model->GetConfigModel().settings.GetPointId(m_model->GetReference().name);
    return ABL::FindFreeId(id, [this](const StringC& one) { return IsOfOtherPoint(one); });
  });
  if (m_resume)
    m_sight = session.GetSight();
  else
    QTN_ASSERT(AddGuardController(CID_MeasStart, CreateMeasStartController()));
  for (const int message : {MESSAGE_DatabaseError, MESSAGE_JobNotValid}) m_boxes.AddRule(message, GUI::FK4);
  m_positions.Attach(GetSurveyModel()->GetPositionSubject());
  m_ticks.Attach(m_timer.GetSubject());
}
VerticalPlumbController::~VerticalPlumbController() = default;

// ---- life

void VerticalPlumbController::OnInitController() {
  GUI::TabbedDialogC& tabs = *GetTabbedDialog();
  m_dlgPlumb = tabs.AddPage(std::make_unique<VerticalPlumbDialog>(m_model.Get()), Text(TT_PRY_PLUMB),
                            GetIcon(L"TabIcons/VerticalPlumb_$SCALEFACTOR$.png"));
  m_dlgInfo = tabs.AddPage(std::make_unique<InfoDialog>(m_model.Get()), Text(TT_PRY_DATA),
                           GetIcon(L"TabIcons/Info_$SCALEFACTOR$.png"));
  m_masks.AddDisplayMask(DLG_Mask);
  QTN_ASSERT(m_masks.AddPagesToDialog(&tabs, GetSurveyModel()));
  auto map = std::make_unique<GSV::GeospatialViewCtrlC>();
  QTN_ASSERT(ABLEx::SetUpSurveyMap(*map, {.Menu = 0}));
  tabs.SetMapCtrl(std::move(map));
  StoreReferenceRecord();
  TabbedControllerC::OnInitController();
}

void VerticalPlumbController::StoreReferenceRecord() {
  SDI::VersionC version;
  QTN_ASSERT(ABL::AppConfigModelC::ReadAppVersion(PRY_APP_ID, version));
  const auto run = CreateApplication(L"PlumbRay", ODM::DbApplicationC::AK_TPS, PRY_APP_ID, int(version.GetNumber()));
  GetMeasResults()->SetApplication(run);
  if (!run.IsValid()) return;
  ODM::DbTransactionC guard(run->GetDatabase());
  try {
    guard.Begin();
    StoreReference(run, m_model->GetReference());
    guard.Commit();
  } catch (const ODM::DbErrorC& error) {
    guard.HandleError(error);
  }
}

void VerticalPlumbController::OnControllerActivated() {
  GetSurveyModel()->SetPointId({}, false);  // that of the former reference
  GetSurveyModel()->SetTwoFaceMode(m_model->GetConfigModel().settings.twoFaces);
  ActivateMeasurement();
  TabbedControllerC::OnControllerActivated();
  if (std::exchange(m_resume, false)) {
    constexpr unsigned instrumentWakesUp = 5;
    m_keys.SetBlocked(true);
    m_timer.Start(instrumentWakesUp);
    UpdateDisplay(GetMeasState());
  }
}

void VerticalPlumbController::OnControllerClosed(int result) {
  EndAutoMeasure();  // as it stands in the session: the user may only switch off for the night
  m_model->GetLog().Close();
  DeactivateMeasurement(result);
  TabbedControllerC::OnControllerClosed(result);
}

void VerticalPlumbController::OnReturned() {
  FollowReference();  // the station may be a new one
  if (m_model->FollowStation()) RefreshDialogs();
  TabbedControllerC::OnReturned();
}

void VerticalPlumbController::FollowReference() {
  if (!m_model->FollowReference()) return;
  GetIdGenerator()->Renew();
  StoreReferenceRecord();  // what was stored before belongs to the former one
  if (IsAutoMeasuring()) m_session.Save(true, m_model->GetReference(), m_sight);
  RefreshDialogs();
}

bool VerticalPlumbController::ConfirmClose(bool esc) {
  if (!esc) return true;
  const bool wasMeasuring = IsMeasuring();
  if (IsAutoMeasuring())
    StopAutoMeasure();
  else if (wasMeasuring)
    StopMeas();
  return !wasMeasuring;
}

void VerticalPlumbController::OnActiveDialogClosed(int id, int result) {
  if (!m_keys.OnDialogClosed(id, result)) TabbedControllerC::OnActiveDialogClosed(id, result);
}

void VerticalPlumbController::OnActiveControllerClosed(int id, int result) {
  Log().Write(LOG::Info, "OnActiveControllerClosed(%d %d)", id, result);
  TabbedControllerC::OnActiveControllerClosed(id, result);
  const auto* tools = dynamic_cast<ABLEx::ToolsMenuControllerC*>(GetController(id));
  const int chosen = tools && result == GUI::EC_KEY_CONT ? tools->GetSelectedId() : 0;
  RemoveController(id);
  if (chosen == MENU_PositToZenith) PositTelescopeToZenith();
  if (chosen == MENU_PositToReference) PositTelescopeToReference();
}

// ---- what the user sees

// The points of former runs above the same reference go on. A measured reference keeps its id to itself: else it would
// move to the mean of both.
bool VerticalPlumbController::IsOfOtherPoint(const StringC& id) const {
  ODM::DbDatabaseC* job = ABL::GetMeasJob();
  const auto former = job ? job->FindTechnicalPoint(id, SDI::PositionC::CCF_Measured) : ODM::DbTechnicalPointRefC();
  const ReferenceT& reference = m_model->GetReference();
  const ODM::DbTechnicalPointRefC& point = reference.point.Get();
  const bool isTyped = point.IsValid() && point->GetCoordinateClass() == SDI::PositionC::CC_Control;
  DbReferenceAccessor run;
  return former.IsValid() && !(run.AttachResults(former->GetApplication(), false) &&
                               (run.GetText("RefName") == reference.name || (isTyped && id == reference.name)));
}

// In a run nobody is asked.
bool VerticalPlumbController::MayRunUnderId() const {
  const StringC& id = GetSurveyModel()->GetPointId();
  const GMPEx::Point& place = m_model->GetReference().place;
  return (!IsOfOtherPoint(id) || ABL::CheckPointId(id, ABL::SI_Any)) &&
         ABL::CheckKnownPoint(id, SDI::PositionC::InGrid(place.y, place.x));
}

void VerticalPlumbController::RefreshDialogs() {
  if (m_dlgInfo) m_dlgInfo->RefreshControls();
  if (m_dlgPlumb) m_dlgPlumb->RefreshControls();
}

void VerticalPlumbController::FollowHeight(int, int) {
  const PrismCalcResult& shown = m_model->GetCalcResult();
  const auto& survey = *GetSurveyModel();
  if (!shown.valid || survey.GetPosition().GetNumOfDimensions() == 0 ||
      survey.GetMeasData().GetReflectorHeight() == shown.measurement.GetReflectorHeight())
    return;
  m_model->CalculateResult();
  RefreshDialogs();
}

void VerticalPlumbController::OnConfigChanged(const AppConfigModel::SettingsT& former) {
  const AppConfigModel::SettingsT& now = m_model->GetConfigModel().settings;
  GetIdGenerator()->Renew();
  GetSurveyModel()->SetTwoFaceMode(now.twoFaces);
  if (IsAutoMeasuring() && former.interval != now.interval) StartAutoMeasure();
  m_logFaultTold = m_portFaultTold = false;
  RefreshDialogs();
}

void VerticalPlumbController::UpdateDisplay(TBL::SurveyStateT state) {
  m_keys.Layout(state);
  const bool isOn = IsAutoMeasuring();
  SetFunctionKey(GUI::FK5, isOn ? HostText(HOST_Stop) : Text(K_PRY_AUTO), this);
  if (state == TBL::SS_Ready)
    SetFunctionKey(GUI::SHFK6, HostText(HOST_Tools), this);
  else
    RemoveFunctionKey(GUI::SHFK6);
  GetTabbedDialog()->SetTitle(Text(isOn ? T_PRY_AUTO_ENABLED : T_PRY_VERTICAL_PLUMB));
  RefreshFunctionKeys();
}

void VerticalPlumbController::OnF5Pressed() {
  if (IsAutoMeasuring()) return StopAutoMeasure();
  if (m_model->GetConfigModel().settings.storeToJob && !MayRunUnderId()) return;
  m_sight = {};  // he has aimed at the prism of this run, which may be another one than he measured before
  StartAutoMeasure();
}

// ---- measuring

bool VerticalPlumbController::MeasuresTwoFaces() const {
  const int mode = GetSurveyModel()->GetMeasConfig().GetEDMMode();
  return m_model->GetConfigModel().settings.twoFaces && GetMeasState() == TBL::SS_Ready &&
         mode != DataT::EM_Averaging && !DataT::EDMIsInTrackingMode(DataT::EDMModeT(mode));
}

bool VerticalPlumbController::ExecuteAll() {
  m_model->ResetResult();
  RefreshDialogs();
  return MeasuresTwoFaces() ? StartTwoFaceMeas(TURN_ByItself, FIRST_Measure, MEAN_Store) : MeasurementC::ExecuteAll();
}

bool VerticalPlumbController::ExecuteStore() {
  return MeasuresTwoFaces() && IsDistanceMeasured() ? StartTwoFaceMeas(TURN_ByItself, FIRST_TakeShown, MEAN_Store)
                                                    : MeasurementC::ExecuteStore();
}

void VerticalPlumbController::OnDistMeasMethodEvent(int event, int operation) {
  Log().Write(LOG::Info, "OnDistMeasMethodEvent %d, %d", event, operation);
  MeasurementC::OnDistMeasMethodEvent(event, operation);
  if (operation != OP_Distance) return;
  if (event == ABL::OE_Success)
    m_model->CalculateResult();
  else if (event == ABL::OE_Fail)
    m_model->ResetResult();
  else
    return;
  RefreshDialogs();
}

bool VerticalPlumbController::HandleFirstFaceMeas(bool turn) {
  m_firstFace = GetSurveyModel()->GetMeasData();
  m_faces.SetTarget(GetSurveyModel()->GetPointId());
  m_faces.Clear();
  m_faces.Add(m_firstFace);
  return MeasurementC::HandleFirstFaceMeas(turn);
}

// Near the zenith the face that was read is not reliable; which way the circle was turned is.
bool VerticalPlumbController::HandleSecondFaceMeas() {
  DataT second = GetSurveyModel()->GetMeasData();
  const bool isTurned = std::abs(MAT::AngleDifference(m_firstFace.GetHzAngle(), second.GetHzAngle())) > ZETA::PI / 2;
  if (isTurned && second.GetFaceKind() == m_firstFace.GetFaceKind())
    second.SetFaceKind(second.GetFaceKind() == DataT::FK_Face1 ? DataT::FK_Face2 : DataT::FK_Face1);
  m_faces.Add(second);
  return MeasurementC::HandleSecondFaceMeas();
}

bool VerticalPlumbController::CreateTwoFaceAverageResult(bool tell) {
  Log().Write(LOG::Info, "CreateTwoFaceAverageResult: %d", tell);
  if (!m_faces.Calculate()) {
    if (!IsAutoMeasuring()) GUI::ShowHostMessage(MESSAGE_FacesDiffer);
    return false;
  }
  SetMeasData(m_faces.GetMean());
  m_model->CalculateResult();
  RefreshDialogs();
  return true;
}

// ---- storing

bool VerticalPlumbController::Store() {
  Log().Write(LOG::Info, "Store");
  if (!(IsAutoMeasuring() ? TakeUnattended() : StoreInJob())) return false;
  const SightT former = std::exchange(m_sight, SightT::Of(m_model->GetCalcResult().measurement));
  const bool isNew = !former.IsKnown() || !former.HasSameReflector(m_sight);
  if (isNew && IsAutoMeasuring()) m_session.Save(true, m_model->GetReference(), m_sight);
  LogResult();
  RefreshDialogs();
  return true;
}

bool VerticalPlumbController::StoreInJob() {
  if (!GetMeasResults()->GetApplication().IsInDB()) StoreReferenceRecord();  // the job was closed meanwhile
  ABLEx::StoreStepsT steps;
  steps.Prepared = [this](ABL::MeasResultsC&) {
    if (!m_model->CalculateResult() || !IsToleranceAccepted()) return false;
    const GMPEx::Point& reference = m_model->GetReference().place;
    return IsAutoMeasuring() ||
           ABL::CheckKnownPoint(GetSurveyModel()->GetPointId(), SDI::PositionC::InGrid(reference.y, reference.x));
  };
  steps.Write = [this](ABL::MeasResultsC& results) {
    if (IsAutoMeasuring()) results.GetApplication()->SetStatus(ODM::DbApplicationC::AS_KeepsPositions);
    StoreOffsets(results.GetApplication(), results.GetTechPointRef(), m_model->GetCalcResult());
    return true;
  };
  steps.Stored = [this](ABL::MeasResultsC&) { ShowStoreInfo(); };
  steps.Quiet = true;
  return TBLEx::StorePoint(*this, steps);
}

bool VerticalPlumbController::TakeUnattended() {
  if (!ValidateMeasData() || !m_model->GetCalcResult().valid) return false;
  // Somebody has turned the telescope to another prism meanwhile. All later sights would follow that one.
  if (m_sight.IsKnown() && !m_sight.CanBe(m_model->GetCalcResult().measurement)) return false;
  if (m_model->GetConfigModel().settings.storeToJob) {
    m_boxes.StartWatching();
    const bool isStored = StoreInJob();
    m_boxes.StopWatching();
    TellOnce(isStored, m_jobFaultTold, Text(M_PRY_JOB_FAILED));
    if (isStored) return true;
  }
  TPI::Sensor()->ResetDistance();
  FinishMeas();
  return true;
}

bool VerticalPlumbController::IsToleranceAccepted() const {
  using BoxT = GUI::MessageDialogC;
  if (IsAutoMeasuring() || !m_model->IsOutOfTolerance()) return true;
  const StringC deviation =
      GUI::Value2String(m_model->GetHorizontalDeviation(), GUI::ComboLineCtrlC::IC_Distance, true);
  return GUI::ShowMessage(BoxT::MT_Warning, MSG_OutOfTolerance, PRY_APP_ID, M_PRY_POSITION_DIFF,
                          BoxT::MBR_Ok | BoxT::MBR_Cancel, -1, deviation) == BoxT::MBR_Ok;
}

void VerticalPlumbController::ShowStoreInfo() const {
  const bool warn = IsAutoMeasuring() && m_model->IsOutOfTolerance();
  const StringC text = Text(warn ? I_PRY_POINT_OUT_TOLERANCE : I_PRY_POINT_STORED, GetSurveyModel()->GetPointId());
  warn ? GUI::ShowInfo(text) : RSC::Announce(6, "AUTO_LOGGED_POINTS", text);
}

// ---- log

void VerticalPlumbController::LogResult() {
  const auto& s = m_model->GetConfigModel().settings;
  PlumbLogC& log = m_model->GetLog();
  const StringC line = m_model->FormatLogLine(m_model->GetCalcResult());
  StringC fault;
  if (s.sendResults) {
    using PortT = ABL::ApplRemoteInterfaceC;
    fault.Format(Text(M_PRY_PORT_FAILED), PortT::GetInterfacePort(PortT::ApplInterfaceT(s.port)));
    TellOnce(log.SendLine(s.port, line), m_portFaultTold, fault);
  }
  CheckFreeSpace();
  if (!s.writeLog || log.IsStopped()) return;
  const StringC folder =
      IO::Utils::GetDeviceFolder(ABL::AppSystemInfoC::Instance()->GetJobDevice(ABL::AppSystemInfoC::JM_MeasJob));
  fault.Format(Text(M_PRY_LOG_FAILED), s.logFile);
  TellOnce(log.WriteLine(folder, s.logFile, line), m_logFaultTold, fault);
}

void VerticalPlumbController::CheckFreeSpace() {
  constexpr int64_t smallest = 51'200;
  const auto& s = m_model->GetConfigModel().settings;
  if (m_model->GetLog().IsStopped() || !(s.writeLog || s.storeToJob)) return;
  const auto device = ABL::AppSystemInfoC::Instance()->GetJobDevice(ABL::AppSystemInfoC::JM_MeasJob);
  const int64_t free = ABL::AppSystemInfoC::GetFreeSpace(device);
  if (free < 0 || free >= smallest) return;
  m_model->GetLog().Stop();
  TellFault(Text(M_PRY_NO_FREE_SPACE));
}

void VerticalPlumbController::TellOnce(bool isDone, bool& isTold, const StringC& fault) {
  const bool wasTold = std::exchange(isTold, !isDone);
  if (!isDone && !wasTold) TellFault(fault);
}

// In a run as a line that stays on the page until the user is back.
void VerticalPlumbController::TellFault(const StringC& text) {
  Log().Write(LOG::Error, "%s", text);
  if (IsAutoMeasuring())
    GetTabbedDialog()->SetMessageText(text);
  else
    GUI::ShowMessage(GUI::MessageDialogC::MT_Warning, 0, text);
}

// ---- tools

void VerticalPlumbController::OnSHF6Pressed() {
  auto* tools = AddController(CID_Tools, std::make_unique<ABLEx::ToolsMenuControllerC>(PRY_APP_ID));
  if (!tools) return;
  TPI::InstrumentSetupC station;
  const GMPEx::Point reference = m_model->GetReference().place;
  const bool isElsewhere =
      station.Get() && !(GMPEx::Point(station.GetStationPosition()).Distance3DTo(reference) < 0.001);
  tools->RefreshItem(MENU_PositToZenith, "PositZenith", Text(MT_PRY_POSIT_ZENITH), nullptr);
  tools->RefreshItem(MENU_PositToReference, "PositReference", Text(MT_PRY_POSIT_REFERENCE), nullptr, isElsewhere);
  QTN_ASSERT(SetActiveController(CID_Tools, true));
}

void VerticalPlumbController::PositTelescopeToZenith() {
  Log().Write(LOG::Info, "PositTelescopeToZenith");
  double hz = 0, v = 0;
  if (CheckSensor(true) && TPI::Sensor()->GetAngles(hz, v)) PositTelescope(hz, 0);
}

void VerticalPlumbController::PositTelescopeToReference() {
  Log().Write(LOG::Info, "PositTelescopeToReference");
  const auto target = GMP::ToPosition(m_model->GetReference().place.ToGMP());
  double hz = 0, v = 0;
  if (TBLEx::DirectionToPoint(target, GetSurveyModel()->GetMeasConfig().GetReflectorHeight(), hz, v))
    PositTelescope(hz, v);
  else
    PositTelescopeToZenith();  // it has no direction: it lies right above the station
}

void VerticalPlumbController::PositTelescope(double hz, double v) {
  Log().Write(LOG::Detail, "PositTelescope %.4f, %.4f", ZETA::ConvertAngle(hz, 0, 1), ZETA::ConvertAngle(v, 0, 1));
  auto* telescope = AddController(CID_PositTelescop, std::make_unique<TBL::PositTelescopeControllerC>());
  if (!QTN_ASSERT(telescope)) return;
  GMP::IsNAN(v) ? telescope->SetHz(hz) : telescope->SetAngles(hz, v);
  QTN_ASSERT(SetActiveController(CID_PositTelescop, true));
}
}
