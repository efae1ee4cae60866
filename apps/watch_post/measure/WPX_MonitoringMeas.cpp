#include "measure/WPX_MonitoringMeas.h"

#include "WPX_Texts.h"
#include "app/AppSystemInfo.h"
#include "app/Helpers.h"
#include "base/Archive.h"
#include "base/Cpi.h"
#include "brannlib/run/UTLEx_ThisApp.h"
#include "brannlib/survey/points/ABLEx_PointRecords.h"
#include "gui/Message.h"
#include "measure/Setup.h"
#include "results/WPX_ActivityLog.h"
#include "sets/WPX_PositionSetModel.h"

namespace WPX {
namespace {
constexpr int CTL_StationWizard = 102, RESULT_Kind = 80, OP_Distance = 1, OP_Search = 3, MSG_Alarm = 9999, PAGE_Map = 3;
constexpr unsigned ARCHIVE_Page = 8;
constexpr int AFTER_A_FAULT = 60, FOR_OTHERS = 20;  // seconds
constexpr std::chrono::milliseconds LIVE_INTERVAL{200};
constexpr double PRISM_SIZE = 0.05;  // metres. Two can't stand nearer to each other

LOG::ChannelC& Log() { return UTLEx::ThisAppC::Log(); }

// A job that cannot even be read costs its records. An exception would leave the run in the middle of its cycle for
// good.
bool Try(const std::function<bool()>& work) {
  try {
    return work();
  } catch (const ODM::DbErrorC& error) {
    Log().Write(LOG::Error, "The job takes nothing: %s", error.what());
    return false;
  }
}

StringC FormatLength(double metres) { return GUI::Value2String(metres, GUI::ComboLineCtrlC::IC_Distance, true, 4); }
}

std::unique_ptr<GUI::ControllerC> CreateMonitoringMeas(AppModel& model, const RunS& run) {
  if (!QTN_ASSERT(model.GetMonitoringSet())) return nullptr;
  return std::make_unique<MonitoringMeasController>(model.GetMonitoringSet(), model, run);
}

MonitoringMeasController::MonitoringMeasController(std::shared_ptr<MonitoringSet> set, AppModel& model, const RunS& run)
    : MeasController(set, model, run), m_set(std::move(set)) {
  // A run that ends forgets what was planned: this one goes on after a cut.
  double nextSetup = 0;
  m_isSetupMissed = model.GetItemVal(AppModel::MI_NextSetup, nextSetup) && nextSetup > 0 &&
                    nextSetup <= BSS::ClockC::Instance().NowUtc();
  m_onNextSet.Attach(m_nextSet.GetSubject());
  AddActivateListener(*this);
}

// ---- Life

void MonitoringMeasController::OnInitController() {
  MeasController::OnInitController();
  GUI::TabbedDialogC& tabs = *GetTabbedDialog();
  m_calcsPage = tabs.AddPage(std::make_unique<CalcsPage>(), Text(TT_WPX_MOVEMENT));
  tabs.AddPage(std::make_unique<InfoPage>(*this, GetAppModel()), Text(TT_WPX_MONITORING_INFO));
  m_map = tabs.AddPage(std::make_unique<GSV::GeospatialViewDialogC>(), HostText(HOST_Map))->GetGsvCtrl();
  m_canvas.Attach(*m_map);
  TakePrisms();
  Try([this] { return m_history.LoadReferences(*m_set); });
  CPI::ConfigSetArchiveC archive(WPX_APP_ID, ARCHIVE_Page);
  int page = 0;
  if (archive.Open() && archive.Read(page)) tabs.SetActivePage(page);
  GetMeasResults()->SetResultKind(RESULT_Kind);
}

void MonitoringMeasController::TakePrisms() {
  m_segments.SetSegments(m_set->Segments.Segments);
  m_canvas.Clear();
  m_canvas.AddSetPositions(*m_set);
  for (const SegmentResults& length : m_segments.GetResults()) m_canvas.AddSegment(length.Design, COLOUR_Pale);
}

void MonitoringMeasController::OnControllerActivated() {
  GetAppModel().SetEngine(this);
  GetAppModel().InitScheduler();
  GetAppModel().GetScheduler().Start();
  m_onScheduler.Attach(GetAppModel().GetScheduler().GetSubject());
  MeasController::OnControllerActivated();
}

void MonitoringMeasController::OnControllerClosed(int result) {
  m_nextSet.Stop();
  m_onScheduler.Detach();
  GetAppModel().SetEngine(nullptr);
  CPI::ConfigSetArchiveC archive(WPX_APP_ID, ARCHIVE_Page);
  archive.SetVersionNumber(1);
  archive.Write(GetTabbedDialog()->GetActivePage());
  QTN_ASSERT(archive.Store());
  MeasController::OnControllerClosed(result);
}

void MonitoringMeasController::OnTabChange(int newPage, int oldPage) {
  MeasController::OnTabChange(newPage, oldPage);
  if (newPage == PAGE_Map) m_map->ZoomToAppData();
}

void MonitoringMeasController::UpdateView() {
  const bool isMeasuring = GetState() == S_Measuring || GetState() == S_WaitingUser;
  double next = 0;
  if (isMeasuring)
    GetTabbedDialog()->SetTitle(GetProgress() + L", " + Text(P_WPX_SET_NUMBER) +
                                StringC::Formatted(L" %d", m_set->CycleCount + 1));
  else if (GetAppModel().GetItemVal(AppModel::MI_NextSet, next))
    GetTabbedDialog()->SetTitle(Text(T_WPX_NEXT_SET_AT, FormatUtcAsLocal(next)));
  else
    GetTabbedDialog()->SetTitle(Text(T_WPX_MEAS_SET_FORMAT, m_set->Name));
  if (GetCurrent()) {
    m_map->GetSelection()->Clear();
    m_canvas.SelectPosition(GetCurrent());
  }
  MeasController::UpdateView();
}

// ---- A cycle

void MonitoringMeasController::OnBeginSet() {
  ActivityLog::Write("MeasSet", 0, m_set->Name);
  m_cycle.Reset();
  m_result = {};
  m_set->FollowPoints();
  TakePrisms();
  m_clockSetBack += m_history.FollowClock();
  m_segments.PrepareForNewSet();
  m_calcsPage->Clear();
  GetAppModel().PlanNextSet();
  if (m_set->StoreMeasPoint) Try([this] { return CreateCycleRecord(); });
}

bool MonitoringMeasController::CreateCycleRecord() {
  auto* job = ABL::GetMeasJob();
  const bool isWritten = job && ABL::WriteToJob(job, [&] {
                           m_cycle = ABLEx::CreateApplicationEntry(*job, APPLICATION_Measurements);
                           m_cycle->SetStatus(ODM::DbApplicationC::AS_KeepsPositions);
                           DbMonitoringMeasResultAccessor record;
                           if (!record.AttachResults(m_cycle)) return false;
                           record.SetSetUniqueId(m_set->Record.GetUniqueId());
                           for (const PositionPtr& position : m_set->Positions) WriteLastPlace(*position);
                           return true;
                         });
  if (!isWritten) m_cycle.Reset();
  GetMeasResults()->SetApplication(m_cycle);
  return isWritten;
}

GMPEx::Point MonitoringMeasController::GetAim(const Position& position) const {
  if (m_set->PositToLast) return MeasController::GetAim(position);
  const Measurement now{BSS::ClockC::Instance().Now(), position.GetLastPlace(), ODM::NULL_ID, 0};
  const Measurement* reference = m_history.FindReference(position, now);
  GMPEx::Point aim = reference ? reference->Place : position.Design;
  if (std::isnan(aim.z)) aim.z = now.Place.z;
  return aim;
}

// A single prism whose distances keep coming is followed wherever it goes, also between two cycles.
bool MonitoringMeasController::CanFollow(const Position& position) const {
  const TPI::MeasConfigC& config = position.MeasConfig;
  return m_set->Positions.size() == 1 && m_set->PositToLast && config.GetATRMode() != TPI::MeasDataC::AM_Off &&
         TPI::MeasDataC::EDMIsInTrackingMode(TPI::MeasDataC::EDMModeT(config.GetEDMMode()));
}

TPI::MeasConfigC MonitoringMeasController::GetMeasConfig(const Position& position) const {
  TPI::MeasConfigC config = position.MeasConfig;
  if (CanFollow(position))
    config.SetATRMode(TPI::MeasDataC::AM_Lock);  // or stays as it is, where the instrument cannot
  return config;
}

bool MonitoringMeasController::GetDirection(const Position& position, double& hz, double& v) const {
  if (!m_lock || !m_lock->IsOn() || !TPI::Sensor()->GetAngles(hz, v))
    return MeasController::GetDirection(position, hz, v);
  TPI::SensorC::ConvertToFace(1, hz, v);
  return true;
}

void MonitoringMeasController::Follow(const Position& position) {
  m_lock.reset();
  if (CanFollow(position)) m_lock.emplace();
}

// While a prism is hidden, its neighbour may answer, and would be aimed at ever after. That one may have moved since it
// was seen itself. distance: from where the hidden one is expected.
bool MonitoringMeasController::IsNeighbour(const Position& position, const GMPEx::Point& place, double distance) const {
  if (!(distance > PRISM_SIZE)) return false;
  const double reach = std::clamp(PRISM_SIZE, distance / 10, distance / 2);
  const auto stoodThere = [&](const PositionPtr& other) {
    return other->Name != position.Name && GetDistance(other->GetLastPlace(), place) < reach;
  };
  const auto setup = GetAppModel().GetResectionSet();
  return std::ranges::any_of(m_set->Positions, stoodThere) ||
         (setup && std::ranges::any_of(setup->Positions, stoodThere));
}

bool MonitoringMeasController::OnPositionMeas(const PositionPtr& position, const GMPEx::Point& place) {
  const GMPEx::Point expected = GetAim(*position);
  const double distance = GetDistance(expected, place);
  const bool isBlunder = (m_set->UseBlunder && distance > m_set->Blunder) || IsNeighbour(*position, place, distance);
  if (isBlunder)
    m_lock.reset();
  else
    Follow(*position);
  const bool isStored = Try([&] { return StorePosition(*position, place, isBlunder); });
  Report(*position, isBlunder ? MS_Blunder : MS_Measured);
  if (isStored) ActivityLog::Write("MeasPos", isBlunder ? MS_Blunder : 0, position->Name);
  if (isBlunder) {
    GUI::ShowInfo(Text(I_WPX_PT_BLANDER_ERR, FormatLength(distance), position->Name));
    return isStored;
  }
  if (m_set->AsSolid && m_set->PositToLast && position->IsMaster)
    ShiftRemaining({place.x - expected.x, place.y - expected.y, place.z - expected.z});
  // What could not be stored is judged all the same: a full card is no reason to keep an alarm back.
  const uint32_t pointId = isStored ? GetMeasResults()->GetTechPointRef().GetUniqueId() : uint32_t(ODM::NULL_ID);
  TakeResults(position, {BSS::ClockC::Instance().Now(), place, pointId, m_set->CycleCount + 1});
  return isStored;
}

// In the job a prism and where it stands now arrive together, or not at all. The next cycle looks for it there anyway.
bool MonitoringMeasController::StorePosition(Position& position, const GMPEx::Point& place, bool isBlunder) {
  if (!isBlunder) position.Last = place;
  if (!m_set->StoreMeasPoint) {
    GUI::ShowInfo(Text(I_WPX_PT_MEASURED, position.Name));
    ABL::WriteToJob(ABL::GetMeasJob(), [&] { return WriteLastPlace(position), true; });
    return true;
  }
  // Its point may have got another id since the cycle began.
  if (position.Point.IsValid()) GetSurveyModel()->SetPointId(position.Point->GetPointId(), false);
  auto* results = GetMeasResults();
  const bool isStored =
      (m_cycle.IsValid() || CreateCycleRecord()) && PrepareStore() && ABL::WriteToJob(m_cycle->GetDatabase(), [&] {
        results->SetTime(BSS::ClockC::Instance().Now());
        if (!results->Store()) return false;
        if (isBlunder) results->GetTechPointRef()->SetCoordinateClass(SDI::PositionC::CC_Estimated);
        WriteLastPlace(position);
        return true;
      });
  results->Finish();
  return isStored;
}

void MonitoringMeasController::ShiftRemaining(const GMPEx::Point& by) {
  for (const PositionPtr& other : GetRemaining()) {
    const GMPEx::Point from = GetAim(*other);
    other->Last = {from.x + by.x, from.y + by.y, std::isnan(by.z) ? from.z : from.z + by.z};
  }
}

PositionResults MonitoringMeasController::Calculate(const PositionPtr& position, const Measurement& measured) const {
  return PositionCalculator::Calculate(*m_set, position, measured.Place, m_history.FindReference(*position, measured),
                                       m_segments.CheckPosition(position, measured));
}

void MonitoringMeasController::TakeResults(const PositionPtr& position, const Measurement& measured) {
  const PositionResults results = Calculate(position, measured);
  m_result.Places.push_back({position, measured});
  for (const auto& [number, length] : m_segments.AddPosition(position, measured)) {
    const Segment& segment = *m_segments.GetResults()[number].Design;
    m_canvas.AddMeasureLine(segment.A->Last, segment.B->Last, GetLengthColour(m_set->Tolerances, length.GetChange()));
  }
  m_canvas.AddMeasuredPoint(position->Last);
  m_canvas.RemovePositionItems();
  m_canvas.DrawPositionResults(results, m_set->GetAlignment(*position));
  m_calcsPage->Show(results);
  TakeAlarms(results);
}

void MonitoringMeasController::TakeAlarms(const PositionResults& results) {
  for (const auto& [kind, value] : PositionCalculator::GetMovements(results)) {
    if (!results.ToleranceFlags.test(size_t(kind))) continue;
    ActivityLog::Write("Tolerance", kind, results.Design->Name + L" " + FormatLength(value));
    m_result.Alarms.push_back(results.Design->Name + L", " + ToleranceCollection::GetLabel(kind) + L": " +
                              FormatLength(value));
  }
}

// One box for the whole cycle. The run goes on beneath it, and what it finds meanwhile comes in the next one, above
// what nobody has seen yet.
void MonitoringMeasController::ShowAlarms() {
  const std::vector<StringC>& alarms = m_result.Alarms;
  if (alarms.empty() || !m_set->ShowMeasErrors) return;
  std::vector<StringC> next = alarms;
  for (const StringC& waiting : m_box->Next) {
    const StringC what = waiting.Left(waiting.ReverseFind(L':') + 1);
    if (std::ranges::none_of(alarms, [&](const StringC& alarm) { return alarm.Find(what) == 0; }))
      next.push_back(waiting);
  }
  m_box->Next = next;
  if (std::exchange(m_box->IsShown, true)) return;
  BSS::EventQueueC::Ui().Post([box = m_box, seconds = m_set->MeasErrorTimeout] {
    using BoxT = GUI::MessageDialogC;
    constexpr int longest = 65534;  // without a time of its own a box closes soon, as nobody is there
    constexpr size_t mostLines = 8;
    while (!box->Next.empty()) {
      const std::vector<StringC> shown = std::exchange(box->Next, {});
      StringC text = Text(M_WPX_TOLERANCES_EXCEEDED);
      for (size_t i = 0; i < std::min(shown.size(), mostLines); ++i) text += L"\n" + shown[i];
      if (shown.size() > mostLines) text += L"\n...";
      const int answer =
          GUI::ShowMessage(BoxT::MT_Warning, MSG_Alarm, text, BoxT::MBR_Ok, -1, seconds > 0 ? seconds : longest);
      if (answer == BoxT::MBR_TimeOut && seconds == 0 && box->Next.empty()) box->Next = shown;
    }
    box->IsShown = false;
  });
}

void MonitoringMeasController::OnPositionMeasError(const Position& position, int error) {
  Report(position, error + 1);
  ActivityLog::Write("MeasPos", error ? error : -1, position.Name);
}

// Distances that keep coming, while one prism is followed.
void MonitoringMeasController::OnDistMeasMethodEvent(int event, int operation) {
  MeasController::OnDistMeasMethodEvent(event, operation);
  if (event == ABL::OE_Fail) m_lock.reset();
  // Something stood in the way for a moment, and the telescope has the prism again.
  if (event == ABL::OE_Success && operation == OP_Search && GetState() != S_Stoped) Follow(*m_set->Positions.front());
  const auto now = BSS::ClockC::Instance().Tick();
  if (event != ABL::OE_Success || operation != OP_Distance || GetMeasState() != TBL::SS_Tracking || !GetCurrent() ||
      now - m_lastLive < LIVE_INTERVAL)
    return;
  m_lastLive = now;
  const GMPEx::Point place(GetSurveyModel()->GetPosition());
  m_calcsPage->Show(Calculate(GetCurrent(), {BSS::ClockC::Instance().Now(), place, ODM::NULL_ID, 0}));
}

// ---- Between two cycles

bool MonitoringMeasController::WriteCycleEnd(int number) {
  if (!m_cycle.IsValid()) return false;
  const bool isWritten = ABL::WriteToJob(m_cycle->GetDatabase(), [&] {
    const double now = BSS::ClockC::Instance().Now();
    DbMonitoringMeasResultAccessor cycle, set;
    if (!cycle.AttachResults(m_cycle)) return false;
    cycle.SetSetCount(number);
    if (m_clockSetBack > 0) cycle.SetSetBack(m_clockSetBack);
    m_cycle->SetModificationTime(now);
    if (set.AttachResults(m_set->Record)) {
      set.SetSetCount(set.GetSetCount() + 1);
      m_set->Record->SetModificationTime(now);
    }
    return true;
  });
  if (isWritten) m_clockSetBack = 0;
  return isWritten;
}

void MonitoringMeasController::Send(bool isInJob) {
  constexpr size_t mostWaiting = 1000;
  const bool isWhole = std::ranges::none_of(
      m_result.Places, [](const PlaceInCycle& place) { return place.Measured.PointId == ODM::NULL_ID; });
  if (isInJob && isWhole && m_waiting.empty()) m_result.CycleId = m_cycle.GetUniqueId();
  const std::vector<StringC> alarms = m_result.Alarms;
  m_result.Alarms.insert(m_result.Alarms.begin(), m_waiting.begin(), m_waiting.end());
  if (SendAfterCycle(GetAppModel(), m_result, m_history)) return m_waiting.clear();
  const StringC now = FormatUtcAsLocal(BSS::ClockC::Instance().NowUtc());
  for (const StringC& alarm : alarms) m_waiting.push_back(now + L" " + alarm);
  if (m_waiting.size() > mostWaiting) m_waiting.erase(m_waiting.begin(), m_waiting.end() - mostWaiting);
}

void MonitoringMeasController::OnSetCompleted() {
  const AppModel::ModeT mode = GetAppModel().GetMode();
  const bool hasEnd = mode == AppModel::MM_Measure || mode == AppModel::MM_MeasureAndResults;
  // Whoever wants three cycles does not want three of an instrument without power.
  const bool counts = !hasEnd || !IsInstrumentLost() || std::ranges::any_of(m_set->Positions, &Position::Measured);
  const int number = m_set->CycleCount + 1;
  const bool isInJob = counts && Try([&] { return WriteCycleEnd(number); });
  if (counts) m_set->CycleCount = number;
  m_history.Append(m_result.Places);
  ShowAlarms();
  // Each hidden prism costs the time of its messages. Whoever relies on the interval reads that it does not hold.
  const bool isLate = !IsInstrumentLost() && GetAppModel().HasTimes() && GetAppModel().IsCycleDue();
  const StringC remark = isLate ? Text(L_CYCLE_TOO_LONG) : StringC();
  ActivityLog::Write("EndMeasSet", IsInstrumentLost() ? TPI::ME_AbortedOrOccupied : isLate ? -1 : 0, remark);
  if (isLate) GUI::ShowInfo(remark);
  Log().Write(LOG::Detail, "Cycle %d ended. Battery: %d", number, CPI::Sensor()->GetBatteryLevel());
  GetEngineSubject().Notify(EE_SetCompleted, number);
  m_set->FollowPoints();
  Send(isInJob);

  int wanted = 1;
  if (hasEnd && counts && (!GetAppModel().GetItemVal(AppModel::MI_MonitoringSetsToMeas, wanted) || number >= wanted)) {
    SetState(S_Stoped);
    Close(GUI::EC_KEY_CONT);
    return;
  }
  SetState(S_Paused);                              // what is due runs now
  const int pause = m_isInFront ? 0 : FOR_OTHERS;  // whoever surveys meanwhile has his turn
  GoOn(IsInstrumentLost() ? AFTER_A_FAULT : pause);
}

void MonitoringMeasController::GoOn(int afterSeconds) {
  if (!GetAppModel().HasTimes()) m_nextSet.Start(afterSeconds * 1000, false);
}

void MonitoringMeasController::OnNextSet(int, int) {
  if (GetState() == S_Paused && !GetController(CTL_StationWizard)) Start();
}

// From a tripod that has settled meanwhile all prisms would seem to move.
void MonitoringMeasController::Start() {
  if (m_startsAfterSetup) return;
  if (m_isSetupMissed) {
    SetState(S_Paused);
    RunStationWizard();
    m_startsAfterSetup = GetController(CTL_StationWizard);
  }
  if (!m_startsAfterSetup) MeasController::Start();
}

void MonitoringMeasController::Stop() {
  m_lock.reset();
  m_nextSet.Stop();
  GetAppModel().GetScheduler().Remove(EVENT_MeasSet);  // the next start plans it anew
  MeasController::Stop();
}

// ---- The station

// Somebody who sets up the instrument in front of it is not disturbed.
bool MonitoringMeasController::RunStationWizard() {
  if (!IsActive() && !TBL::STP::SetupHelperC::MayBegin()) return false;
  if (GetState() == S_Measuring || GetState() == S_WaitingUser || GetController(CTL_StationWizard)) return false;
  const auto set = GetAppModel().GetResectionSet();
  if (!set) return true;
  set->ShowResults = false;
  auto* wizard = AddController(CTL_StationWizard, CreateResectionMeas(GetAppModel(), {.StartNow = true}));
  return !wizard || QTN_ASSERT(SetActiveController(CTL_StationWizard, IsActive()));
}

void MonitoringMeasController::OnActiveControllerClosed(int id, int result) {
  MeasController::OnActiveControllerClosed(id, result);
  if (id != CTL_StationWizard) return;
  if (result == EC_ResectionDone) m_isSetupMissed = false;
  const bool startsNow = std::exchange(m_startsAfterSetup, false);
  if (GetState() == S_Paused) startsNow ? MeasController::Start() : GoOn(0);
}
}
