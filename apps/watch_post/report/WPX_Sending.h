#pragma once
#include "model/WPX_AppModel.h"
#include "results/WPX_ResultsModel.h"
#include "schedule/WPX_Scheduler.h"

namespace WPX {
// What is sent runs unattended: it asks nothing, and what fails becomes an activity.

// What a cycle has found. An alarm leaves also when the job could not take any of it.
struct CycleResultS {
  std::vector<PlaceInCycle> Places;
  std::vector<StringC> Alarms;      // "P1, Movement in plan: 0.050 m"
  uint32_t CycleId = ODM::NULL_ID;  // of the application that has all this; else it stands here alone
};
// What the settings want after each cycle, which is the last one of that past. False: its alarms did not get into the
// outbox.
bool SendAfterCycle(AppModel&, const CycleResultS&, const MeasurementsReader& past);

class SendResultsCmd : public SchedulerCommand {
 public:
  explicit SendResultsCmd(AppModel& model) : m_model(model) {}
  bool Execute(const ScheduleEvent&) override;  // the event has the id of the service

 private:
  AppModel& m_model;
};

// Reports that will fail, while somebody is there who can choose another style sheet.
void TellMissingSheets(const AppModel&);

// The results of all sets of the job, as the monitoring server reads them, in a file among the user's data. Empty:
// cancelled, or the error tells why.
StringC WriteVigilImportFile(const AppModel&, StringC& error, GUIEx::ProgressI* = nullptr);
// The station and each measurement of the prisms, in columns, for the monitoring server. Throws an IO::IOException.
void WriteVigilTextFile(const StringC& path, const ResultsModel&);
// The same of one cycle, below its alarms.
void WriteAlarmTextFile(const StringC& path, const MonitoringSet&, const CycleResultS&);

// Names of files: local time and job. "20240102_08000012_Dam.xml", "20240102_080000_Dam.txt"
StringC MakeExportFileName(const StringC& extension);
StringC MakeTextFileName();

// What the monitoring server is told about a file.
std::map<std::string, StringC> GetVigilMetadata();
}
