#pragma once
#include "cloud/WPX_CloudServices.h"
#include "gui/Model.h"
#include "measure/WPX_MeasurementEngine.h"
#include "schedule/WPX_Scheduler.h"

namespace WPX {
// What the app is set to, the sets in use, and what happens when. Lengths and times are days, the interval is hours.
// First starts are local, next starts UTC; a recurrence is a text, "fix:61".
class AppModel : public GUI::GModelC {
 public:
  enum ItemT {
    MI_IsVigilActive = 1,
    MI_VigilUser,
    MI_VigilPass,
    MI_VigilScheduleRepeat,  // FT_Auto: after each cycle, else FT_Scheduled; as for the other services
    MI_VigilScheduleStart,
    MI_VigilScheduleRecurrenceCfgStr,
    MI_VigilServer,
    MI_VigilPath,
    MI_VigilManualUploadUser,
    MI_VigilManualUploadPass,
    MI_IsSendToMailActive = 12,
    MI_MailAddress,
    MI_MailScheduleRepeat,
    MI_MailScheduleStart,
    MI_MailScheduleRecurrenceCfgStr,
    MI_MailAlert,
    MI_MailAlertReportStr = 19,  // ReportChoiceS, as the next one
    MI_MailReportStr1 = 22,
    MI_RebootScheduleRepeat = 23,  // FT_Auto or FT_Scheduled
    MI_RebootScheduleStart,
    MI_RebootScheduleRecurrenceCfgStr,
    MI_IsStrongboxActive = 26,
    MI_StrongboxScheduleRepeat,
    MI_StrongboxScheduleStart,
    MI_StrongboxScheduleRecurrenceCfgStr,
    MI_StrongboxFolderName,
    MI_StrongboxPath,
    MI_StrongboxReportStr = 34,
    MI_MonitoringMode = 100,
    MI_MonitoringSetsToMeas,
    MI_MonitoringSetsInterval = 103,
    MI_MonitoringScheduleStart,
    MI_MonitoringScheduleRecurrenceCfgStr,
    MI_NextSet = 107,
    MI_NextSetup,
    MI_NextReboot,
    MI_NextSend2Mail,
    MI_NextVigilant,
    MI_NextStrongbox,
    MI_NextSchedule = 114,
    MI_EngineeExportTpsObs
  };
  enum ModeT {
    MM_Measure = 1,           // so many cycles
    MM_MeasureAndResults,     // the same, then their results
    MM_MeasureConsecutively,  // without a break
    MM_MeasureEvery,          // at an interval
    MM_MeasureScheduled       // by the calendar
  };
  struct EngineeringSettings {
    bool ResendMessagesLost = false, StoreMeasPoint = true;
  };

  static constexpr const wchar_t* DEFAULT_VigilPath = L"/api_0.3/rest.svc/";
  enum SendRateT { SR_Never, SR_Cycle, SR_Scheduled };
  struct ServiceS {
    const char* Id;
    int IsActive, Repeat, Start, Recurrence;  // its items
  };
  static const ServiceS& GetService(const std::string& id);

  AppModel();

  // ---- Settings

  void LoadConfig();
  bool StoreConfig();
  bool StoreServices();             // their accounts and times. Passwords are kept unreadable
  StringC GetText(int item) const;  // "": it has none
  ModeT GetMode() const;
  bool HasTimes() const { return GetMode() >= MM_MeasureEvery; }  // the scheduler begins each cycle
  bool IsExportingReadings() const;                               // reports also have what the instrument read
  SendRateT GetSendRate(const std::string& service) const;
  bool IsMailingAlarms() const;
  VigilantCloud::AccountS GetVigilAccount() const;
  EngineeringSettings GetEngineeringSettings() const;
  bool SetEngineeringSettings(const EngineeringSettings&);
  bool IsRemoteModeSet() const { return m_isRemoteModeSet; }  // the serial line is open, and a peer may take control
  void SetRemoteMode(bool isOn) { m_isRemoteModeSet = isOn; }
  // Where the terms for sending mail stand; empty: there are none. Others have to be accepted anew.
  const StringC& GetTermsAddress() const { return m_termsAddress; }
  void SetTermsAddress(const StringC&);
  bool AreTermsOpen() const { return !m_termsAddress.IsEmpty() && !m_areTermsAccepted; }
  void AcceptTerms() { m_areTermsAccepted = true; }

  // ---- In use

  std::shared_ptr<MonitoringSet> GetMonitoringSet() const { return m_set; }
  void SetActiveSet(std::shared_ptr<MonitoringSet> set) { m_set = std::move(set); }
  std::shared_ptr<ResectionSet> GetResectionSet() const { return m_resection; }
  void SetActiveSet(std::shared_ptr<ResectionSet> set) { m_resection = std::move(set); }
  MeasurementEngineI* GetEngine() const { return m_engine; }  // null: nothing measures
  void SetEngine(MeasurementEngineI*);
  OBS::SubjectC& GetEngineSubject() { return m_engineSubject; }  // what any engine says
  RunReporterI* GetReporter() const { return m_reporter; }       // may be none
  void SetReporter(RunReporterI* reporter) { m_reporter = reporter; }
  // Seconds between the cycles of a run from outside; 0: it has none, and no times of its own. Empty: what the user has
  // chosen counts.
  void SetOutsideInterval(std::optional<int> seconds) { m_outsideInterval = seconds; }

  // ---- What happens when

  Scheduler& GetScheduler() { return m_scheduler; }
  void InitScheduler();     // its events as the settings and sets say. It runs on when it did
  bool IsCycleDue() const;  // always, when they have no times
  void PlanNextSet();       // a cycle has begun: the next one follows at its time
  void StopScheduler();     // and forgets what was to come
  static StringC GetEventText(const std::string& eventId);

  // ---- What goes out

  CloudUploader& GetUploader() { return m_uploader; }
  void InitCloudServices();  // as the settings say

 private:
  void OnScheduler(int, int);
  void OnUploader(int result, int left);
  void PlanNextTry();
  void PlanSending();
  bool IsOn(int item) const;
  void Plan(const std::string& eventId, double firstLocal, const std::string& recurrence,
            std::unique_ptr<SchedulerCommand>);
  static constexpr double SHORTEST_PAUSE = 1.0 / 1440, LONGEST_PAUSE = 5.0 / 1440;
  double GetItem(int item) const;  // 0: empty
  double GetInterval() const;      // between two cycles
  std::string GetRecurrence(int item) const;
  std::shared_ptr<MonitoringSet> m_set;
  std::shared_ptr<ResectionSet> m_resection;
  MeasurementEngineI* m_engine = nullptr;
  RunReporterI* m_reporter = nullptr;
  std::optional<int> m_outsideInterval;
  bool m_isRemoteModeSet = false, m_areTermsAccepted = false;
  StringC m_termsAddress;
  OBS::SubjectC m_engineSubject;
  Scheduler m_scheduler;
  CloudUploader m_uploader;
  double m_pause = SHORTEST_PAUSE;  // until what could not be sent is tried again
  OBS::ObserverC m_onScheduler{this, &AppModel::OnScheduler}, m_onUploader{this, &AppModel::OnUploader};
  OBS::ObserverC m_onEngine{[this](int event, int value) { m_engineSubject.Notify(event, value); }};
};
}
