#include "model/WPX_AppModel.h"

#include "WPX_Texts.h"
#include "base/Secret.h"
#include "brannlib/jobs/GUIEx_GModelPersistence.h"
#include "model/WPX_ReportChoice.h"
#include "report/WPX_Sending.h"
#include "results/WPX_ActivityLog.h"
#include "results/WPX_Measurements.h"
#include "schedule/WPX_Commands.h"
#include "schedule/WPX_TransferTimes.h"
#include "sets/WPX_SetDefaults.h"

namespace WPX {
namespace {
constexpr unsigned ARCHIVE_Flags = 2, VERSION_Flags = 2, ARCHIVE_Schedule = 7, VERSION_Schedule = 7, ARCHIVE_Vigil = 3,
                   VERSION_Vigil = 4, ARCHIVE_Mail = 4, VERSION_Mail = 3, ARCHIVE_Strongbox = 9, VERSION_Strongbox = 3;

constexpr AppModel::ServiceS SERVICES[] = {
    {SERVICE_Vigil, AppModel::MI_IsVigilActive, AppModel::MI_VigilScheduleRepeat, AppModel::MI_VigilScheduleStart,
     AppModel::MI_VigilScheduleRecurrenceCfgStr},
    {SERVICE_Mail, AppModel::MI_IsSendToMailActive, AppModel::MI_MailScheduleRepeat, AppModel::MI_MailScheduleStart,
     AppModel::MI_MailScheduleRecurrenceCfgStr},
    {SERVICE_Strongbox, AppModel::MI_IsStrongboxActive, AppModel::MI_StrongboxScheduleRepeat,
     AppModel::MI_StrongboxScheduleStart, AppModel::MI_StrongboxScheduleRecurrenceCfgStr}};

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

GUIEx::GModelPersistence MakeServiceArchive(unsigned key) {
  using M = AppModel;
  GUIEx::GModelPersistence archive(WPX_APP_ID, key, GUIEx::GModelPersistence::InConfigurationSet);
  if (key == ARCHIVE_Vigil)
    for (int item = M::MI_IsVigilActive; item <= M::MI_VigilManualUploadPass; ++item) archive.AddItem(item);
  else if (key == ARCHIVE_Mail)
    archive.AddItems({M::MI_IsSendToMailActive, M::MI_MailAddress, M::MI_MailScheduleRepeat, M::MI_MailScheduleStart,
                      M::MI_MailScheduleRecurrenceCfgStr, M::MI_MailAlert, M::MI_MailAlertReportStr,
                      M::MI_MailReportStr1});
  else
    archive.AddItems({M::MI_IsStrongboxActive, M::MI_StrongboxFolderName, M::MI_StrongboxPath,
                      M::MI_StrongboxScheduleRepeat, M::MI_StrongboxScheduleStart,
                      M::MI_StrongboxScheduleRecurrenceCfgStr, M::MI_StrongboxReportStr});
  return archive;
}
}

AppModel::AppModel() {
  for (const int item :
       {MI_RebootScheduleStart, MI_MonitoringSetsInterval, MI_MonitoringScheduleStart, MI_NextSet, MI_NextSetup,
        MI_NextReboot, MI_NextSend2Mail, MI_NextVigilant, MI_NextStrongbox, MI_NextSchedule})
    AddItem(item, VT_Real);
  for (const int item : {MI_IsVigilActive, MI_IsSendToMailActive, MI_MailAlert, MI_IsStrongboxActive}) {
    AddItem(item, VT_Boolean);
    SetItemVal(item, false);
  }
  for (const int item : {MI_VigilUser, MI_VigilPass, MI_VigilServer, MI_VigilPath, MI_VigilManualUploadUser,
                         MI_VigilManualUploadPass, MI_MailAddress, MI_MailAlertReportStr, MI_MailReportStr1,
                         MI_StrongboxFolderName, MI_StrongboxPath, MI_StrongboxReportStr}) {
    AddItem(item, VT_WString);
    SetItemVal(item, StringC());
  }
  for (const ServiceS& service : SERVICES) {
    AddItem(service.Repeat, VT_ULong);
    AddItem(service.Start, VT_Real);
    AddItem(service.Recurrence, VT_ASCIIString);
    SetItemVal(service.Repeat, int(Time::FT_Scheduled));
    SetItemVal(service.Start, 0.0);
    SetItemVal(service.Recurrence, MakeRecurrence(Time::FT_Day));
  }
  SetItemVal(MI_VigilPath, StringC(DEFAULT_VigilPath));
  SetItemVal(MI_MailAlertReportStr, ReportChoiceS{false, L"WatchPostReport_ToleranceExceed[EN].xsl"}.ToText());
  for (const int item : {MI_MailReportStr1, MI_StrongboxReportStr})
    SetItemVal(item, ReportChoiceS{true, L"WatchPostReport[EN].xsl"}.ToText());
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
  m_onUploader.Attach(m_uploader.GetSubject());
}

// ---- Settings

void AppModel::LoadConfig() {
  MakeArchive().Load(this, VERSION_Schedule);
  if (CPI::ConfigSetArchiveC flags(WPX_APP_ID, ARCHIVE_Flags); flags.Open())
    flags.Read(m_isRemoteModeSet) && flags.Read(m_areTermsAccepted) && flags.Read(m_termsAddress);
  MakeServiceArchive(ARCHIVE_Mail).Load(this, VERSION_Mail);
  MakeServiceArchive(ARCHIVE_Strongbox).Load(this, VERSION_Strongbox);
  if (!MakeServiceArchive(ARCHIVE_Vigil).Load(this, VERSION_Vigil)) return;
  for (const int item : {MI_VigilPass, MI_VigilManualUploadPass}) {
    StringC clear;
    if (!GetText(item).IsEmpty()) BSS::SecretC::Reveal(GetText(item), clear);
    SetItemVal(item, clear);
  }
}

bool AppModel::StoreServices() {
  std::map<int, StringC> clear;
  for (const int item : {MI_VigilPass, MI_VigilManualUploadPass}) {
    clear[item] = GetText(item);
    if (!clear[item].IsEmpty()) SetItemVal(item, BSS::SecretC::Protect(clear[item]));
  }
  bool isStored = MakeServiceArchive(ARCHIVE_Vigil).Store(this, VERSION_Vigil);
  for (const auto& [item, password] : clear) SetItemVal(item, password);
  isStored &= MakeServiceArchive(ARCHIVE_Mail).Store(this, VERSION_Mail);
  isStored &= MakeServiceArchive(ARCHIVE_Strongbox).Store(this, VERSION_Strongbox);
  return QTN_ASSERT(isStored);
}

bool AppModel::StoreConfig() {
  CPI::ConfigSetArchiveC flags(WPX_APP_ID, ARCHIVE_Flags);
  flags.SetVersionNumber(VERSION_Flags);
  flags.Write(m_isRemoteModeSet);
  flags.Write(m_areTermsAccepted);
  flags.Write(m_termsAddress);
  return QTN_ASSERT(flags.Store()) && QTN_ASSERT(MakeArchive().Store(this, VERSION_Schedule));
}

void AppModel::SetTermsAddress(const StringC& address) {
  if (std::exchange(m_termsAddress, address) != address) m_areTermsAccepted = false;
}

AppModel::ModeT AppModel::GetMode() const {
  int mode = MM_Measure;
  QTN_ASSERT(GetItemVal(MI_MonitoringMode, mode));
  if (!m_outsideInterval) return ModeT(mode);
  return *m_outsideInterval > 0 ? MM_MeasureEvery : mode < MM_MeasureEvery ? ModeT(mode) : MM_Measure;
}

bool AppModel::IsOn(int item) const {
  bool isOn = false;
  return GetItemVal(item, isOn) && isOn;
}

StringC AppModel::GetText(int item) const {
  StringC text;
  GetItemVal(item, text);
  return text;
}

bool AppModel::IsExportingReadings() const { return IsOn(MI_EngineeExportTpsObs); }

const AppModel::ServiceS& AppModel::GetService(const std::string& id) {
  return *std::ranges::find(SERVICES, id, &ServiceS::Id);
}

AppModel::SendRateT AppModel::GetSendRate(const std::string& id) const {
  const ServiceS& service = GetService(id);
  const bool hasReport = id != SERVICE_Mail || ReportChoiceS::Parse(GetText(MI_MailReportStr1)).IsUsed;
  const bool isFromMemory = id != SERVICE_Mail && GetItem(service.Repeat) == 0;
  // A run goes on as it began.
  const bool isInJob = m_engine && m_set ? m_set->StoreMeasPoint : GetEngineeringSettings().StoreMeasPoint;
  if (!IsOn(service.IsActive) || !hasReport || !(isFromMemory || isInJob)) return SR_Never;
  return GetItem(service.Repeat) > 0 ? SR_Scheduled : SR_Cycle;
}

bool AppModel::IsMailingAlarms() const { return IsOn(MI_IsSendToMailActive) && IsOn(MI_MailAlert); }

VigilantCloud::AccountS AppModel::GetVigilAccount() const {
  return {GetText(MI_VigilServer), GetText(MI_VigilPath), GetText(MI_VigilUser), GetText(MI_VigilPass)};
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

double AppModel::GetInterval() const {
  constexpr double secondsOfDay = 86400, hoursOfDay = 24;
  return m_outsideInterval ? *m_outsideInterval / secondsOfDay : GetItem(MI_MonitoringSetsInterval) / hoursOfDay;
}

std::string AppModel::GetRecurrence(int item) const {
  std::string recurrence;
  GetItemVal(item, recurrence);
  return recurrence;
}

void AppModel::SetEngine(MeasurementEngineI* engine) {
  m_engine = engine;
  m_onEngine.Detach();
  if (engine) m_onEngine.Attach(engine->GetEngineSubject());
}

// ---- What happens when

void AppModel::Plan(const std::string& eventId, double firstLocal, const std::string& recurrence,
                    std::unique_ptr<SchedulerCommand> command) {
  const int fixTime = ParseFixId(recurrence);
  // Below a week only the time of day is shown: a date that lies ahead is left from an earlier choice.
  const double ahead = firstLocal - BSS::ClockC::Instance().Now(), period = TimeRangeToDays(fixTime);
  if (fixTime != Time::FT_Auto && fixTime < Time::FT_Week && ahead > 0)
    firstLocal -= std::ceil(ahead / period) * period;
  if (fixTime != Time::FT_Auto)
    m_scheduler.Add({.Id = eventId, .FirstLocal = firstLocal, .Recurrence = fixTime}, std::move(command));
}

void AppModel::InitScheduler() {
  const double nextSet = GetItem(MI_NextSet), now = BSS::ClockC::Instance().NowUtc();
  m_scheduler.Clear();
  const bool isStopped = m_engine && m_engine->GetState() == MeasurementEngineI::S_Stoped;
  if (GetMode() == MM_MeasureScheduled && !isStopped) PlanNextSet();
  if (GetMode() == MM_MeasureEvery && nextSet > 0) {  // it runs already: the raster stays
    const double interval = GetInterval();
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
  PlanSending();
  PlanNextTry();
}

void AppModel::PlanSending() {
  for (const ServiceS& service : SERVICES) {
    const SendRateT rate = GetSendRate(service.Id);
    // What was measured before it was switched on does not go out: that may be a year.
    if (rate != SR_Never && m_set && GetLastTransfer(service.Id).Time == 0) {
      uint32_t last = GetLastCycleId(*m_set);
      // All cycles of a set come after its own record. By the time alone a clock that is set back would hold them back.
      if (last == 0 && m_set->Record.IsValid()) last = m_set->Record.GetUniqueId();
      SetLastTransfer(service.Id, {BSS::ClockC::Instance().Now(), last});
    }
    if (rate == SR_Scheduled)
      Plan(service.Id, GetItem(service.Start), GetRecurrence(service.Recurrence),
           std::make_unique<SendResultsCmd>(*this));
  }
}

bool AppModel::IsCycleDue() const {
  const double next = GetItem(MI_NextSet);
  return !HasTimes() || (next > 0 && next <= BSS::ClockC::Instance().NowUtc());
}

void AppModel::PlanNextSet() {
  if (m_scheduler.GetEvent(EVENT_MeasSet)) return;
  if (GetMode() == MM_MeasureScheduled)
    Plan(EVENT_MeasSet, GetItem(MI_MonitoringScheduleStart), GetRecurrence(MI_MonitoringScheduleRecurrenceCfgStr),
         std::make_unique<MeasureSetCmd>(*this));
  if (GetMode() != MM_MeasureEvery) return;
  const double interval = GetInterval();
  m_scheduler.Add({.Id = EVENT_MeasSet, .StartUtc = BSS::ClockC::Instance().NowUtc() + interval, .Repeat = interval},
                  std::make_unique<MeasureSetCmd>(*this));
}

void AppModel::StopScheduler() {
  m_scheduler.Stop();
  m_scheduler.Clear();
  PlanNextTry();
}

// ---- What goes out

void AppModel::InitCloudServices() {
  m_uploader.SetCacheFolder(ActivityLog::GetFolder());
  m_uploader.ClearServices();
  m_uploader.AddService(std::make_unique<VigilantCloud>(GetVigilAccount()));
  m_uploader.AddService(std::make_unique<SendToMailCloud>(GetText(MI_MailAddress)));
  m_uploader.AddService(std::make_unique<StrongboxCloud>(GetText(MI_StrongboxPath)));
}

void AppModel::OnUploader(int result, int left) {
  if (result == UR_Delivered || left == 0) m_pause = SHORTEST_PAUSE;
  if (m_uploader.IsSending()) return;
  if (left == 0) return void(m_scheduler.Remove(EVENT_SendPending));
  if (result >= 0) return;
  m_scheduler.Remove(EVENT_SendPending);
  PlanNextTry();
  m_pause = std::min(2 * m_pause, LONGEST_PAUSE);
}

// Also without a run: a last report is not to wait for the next one.
void AppModel::PlanNextTry() {
  if (m_uploader.IsSending() || m_uploader.GetPending().empty()) return;
  m_scheduler.Add({.Id = EVENT_SendPending, .StartUtc = BSS::ClockC::Instance().NowUtc() + m_pause},
                  std::make_unique<SendPendingCmd>(*this));
  if (!m_scheduler.IsActive()) m_scheduler.Start();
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
