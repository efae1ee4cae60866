#include "model/WPX_AppModel.h"

#include "WPX_Texts.h"
#include "brannlib/jobs/GUIEx_GModelPersistence.h"
#include "schedule/WPX_Commands.h"
#include "sets/WPX_SetDefaults.h"

namespace WPX {
namespace {
constexpr unsigned ARCHIVE_Schedule = 7, VERSION_Schedule = 7;

struct EventS {
  const char* id;
  int nextItem;
  TextTokenT text;
};
constexpr EventS EVENTS[] = {
    {EVENT_MeasSet, AppModel::MI_NextSet, P_WPX_NEXT_MEAS_SET},
    {EVENT_StationWizard, AppModel::MI_NextSetup, P_WPX_NEXT_SETUP},
    {EVENT_AutoReboot, AppModel::MI_NextReboot, P_WPX_NEXT_REBOOT},
    {EVENT_SendToMail, AppModel::MI_NextSend2Mail, P_WPX_NEXT_SEND2MAIL},
    {EVENT_SendToVigil, AppModel::MI_NextVigilant, P_WPX_NEXT_SEND2VIGIL},
    {EVENT_Strongbox, AppModel::MI_NextStrongbox, P_WPX_NEXT_STRONGBOX},
};

GUIEx::GModelPersistence MakeArchive() {
  GUIEx::GModelPersistence archive(WPX_APP_ID, ARCHIVE_Schedule, GUIEx::GModelPersistence::InConfigurationSet);
  archive.AddItem(AppModel::MI_MonitoringMode, AppModel::MM_Measure, AppModel::MM_MeasureScheduled);
  archive.AddItems({AppModel::MI_MonitoringSetsToMeas, AppModel::MI_MonitoringSetsInterval,
                    AppModel::MI_MonitoringScheduleStart, AppModel::MI_MonitoringScheduleRecurrenceCfgStr,
                    AppModel::MI_RebootScheduleRepeat, AppModel::MI_RebootScheduleStart,
                    AppModel::MI_RebootScheduleRecurrenceCfgStr, AppModel::MI_EngineeExportTpsObs,
                    AppModel::MI_NextReboot, AppModel::MI_NextSetup, AppModel::MI_NextSet, AppModel::MI_NextSend2Mail,
                    AppModel::MI_NextVigilant, AppModel::MI_NextStrongbox});
  return archive;
}
}

AppModel::AppModel() {
  for (const int item :
       {MI_RebootScheduleStart, MI_MonitoringSetsInterval, MI_MonitoringScheduleStart, MI_MonitoringManualStartDateTime,
        MI_NextSet, MI_NextSetup, MI_NextReboot, MI_NextSend2Mail, MI_NextVigilant, MI_NextStrongbox, MI_NextSchedule})
    AddItem(item, VT_Real);
  AddItem(MI_RebootScheduleRepeat, VT_ULong);
  AddItem(MI_RebootScheduleRecurrenceCfgStr, VT_ASCIIString);
  AddItem(MI_MonitoringMode, VT_Short);
  AddItem(MI_MonitoringSetsToMeas, VT_ULong);
  AddItem(MI_MonitoringScheduleRecurrenceCfgStr, VT_ASCIIString);
  AddItem(MI_EngineeExportTpsObs, VT_Boolean);

  SetItemVal(MI_MonitoringMode, int(MM_MeasureAndResults));
  SetItemVal(MI_MonitoringSetsToMeas, 1);
  SetItemVal(MI_MonitoringSetsInterval, 1.0);
  SetItemVal(MI_MonitoringScheduleRecurrenceCfgStr, MakeRecurrence(Time::FT_Hour));
  SetItemVal(MI_RebootScheduleRepeat, int(Time::FT_Auto));
  SetItemVal(MI_RebootScheduleRecurrenceCfgStr, MakeRecurrence(Time::FT_Week));
  SetItemVal(MI_EngineeExportTpsObs, false);
  m_onScheduler.Attach(m_scheduler.GetSubject());
}

// ---- Settings

void AppModel::LoadConfig() { MakeArchive().Load(this, VERSION_Schedule); }
bool AppModel::StoreConfig() { return QTN_ASSERT(MakeArchive().Store(this, VERSION_Schedule)); }

AppModel::ModeT AppModel::GetMode() const {
  int mode = MM_Measure;
  QTN_ASSERT(GetItemVal(MI_MonitoringMode, mode));
  return ModeT(mode);
}

bool AppModel::IsExportingReadings() const {
  bool isOn = false;
  return GetItemVal(MI_EngineeExportTpsObs, isOn) && isOn;
}

AppModel::EngineeringSettings AppModel::GetEngineeringSettings() const {
  const MonitoringSet defaults = LoadMonitoringSetConfig();
  return {defaults.BackupOn, defaults.StoreMeasPoint};
}

bool AppModel::SetEngineeringSettings(const EngineeringSettings& settings) {
  MonitoringSet defaults = LoadMonitoringSetConfig();
  defaults.BackupOn = settings.ResendMessagesLost;
  defaults.StoreMeasPoint = settings.StoreMeasPoint;
  return StoreMonitoringSetConfig(defaults);
}

double AppModel::GetItem(int item) const {
  double value = 0;
  GetItemVal(item, value);
  return value;
}

std::string AppModel::GetRecurrence(int item) const {
  std::string recurrence;
  GetItemVal(item, recurrence);
  return recurrence;
}

// ---- What happens when

void AppModel::Plan(const std::string& eventId, double firstLocal, const std::string& recurrence,
                    std::unique_ptr<SchedulerCommand> command) {
  const int fixTime = ParseFixId(recurrence);
  if (fixTime != Time::FT_Auto)
    m_scheduler.Add({.Id = eventId, .FirstLocal = firstLocal, .Recurrence = fixTime}, std::move(command));
}

void AppModel::InitScheduler() {
  const double nextSet = GetItem(MI_NextSet), now = BSS::ClockC::Instance().NowUtc();
  m_scheduler.Clear();
  if (GetMode() == MM_MeasureScheduled)
    Plan(EVENT_MeasSet, GetItem(MI_MonitoringScheduleStart), GetRecurrence(MI_MonitoringScheduleRecurrenceCfgStr),
         std::make_unique<MeasureSetCmd>(*this));
  if (GetMode() == MM_MeasureEvery && nextSet > 0) {  // it runs already: the raster stays
    const double interval = GetItem(MI_MonitoringSetsInterval) / 24;
    const double missed = std::max(std::floor((now - nextSet) / interval) + 1, 0.0);
    m_scheduler.Add({.Id = EVENT_MeasSet, .StartUtc = nextSet + missed * interval, .Repeat = interval},
                    std::make_unique<MeasureSetCmd>(*this));
  }
  if (m_resection && m_resection->ScheduleMethod == Time::FT_Scheduled)
    Plan(EVENT_StationWizard, m_resection->SchStart, m_resection->SchRecurrenceCfg,
         std::make_unique<MeasureResectionCmd>(*this));
  if (GetItem(MI_RebootScheduleRepeat) > 0)
    Plan(EVENT_AutoReboot, GetItem(MI_RebootScheduleStart), GetRecurrence(MI_RebootScheduleRecurrenceCfgStr),
         std::make_unique<ResetCmd>(*this));
}

void AppModel::PlanNextSet() {
  if (GetMode() != MM_MeasureEvery || m_scheduler.GetEvent(EVENT_MeasSet)) return;
  const double interval = GetItem(MI_MonitoringSetsInterval) / 24;
  m_scheduler.Add({.Id = EVENT_MeasSet, .StartUtc = BSS::ClockC::Instance().NowUtc() + interval, .Repeat = interval},
                  std::make_unique<MeasureSetCmd>(*this));
}

void AppModel::StopScheduler() {
  m_scheduler.Stop();
  m_scheduler.Clear();
}

void AppModel::OnScheduler(int, int) {
  const auto show = [this](int item, const std::optional<ScheduleEvent>& event) {
    event ? SetItemVal(item, event->StartUtc) : SetItemEmpty(item);
  };
  for (const EventS& event : EVENTS) show(event.nextItem, m_scheduler.GetEvent(event.id));
  show(MI_NextSchedule, m_scheduler.GetFirstEvent());
}

StringC AppModel::GetEventText(const std::string& eventId) {
  for (const EventS& event : EVENTS)
    if (event.id == eventId) return Text(event.text);
  return eventId == EVENT_SendPending ? Text(P_WPX_NEXT_SENT) : StringC(eventId);
}
}
