#pragma once
#include "app/JobHelper.h"
#include "brannlib/jobs/ODMEx_DbJob.h"
#include "gui/Model.h"
#include "model/JBC_Installation.h"
#include "model/JBC_TaskList.h"
#include "model/JBC_TaskRecord.h"
#include "service/JBC_PlotDesk.h"

namespace JBC {
// What all screens of the app share: the settings, the tasks from the service, the jobs that were made for them, and
// the task that is open.
class AppModel : public GUI::GModelC {
 public:
  enum ItemT {
    MI_PlotDeskUser = 1,
    MI_PlotDeskPass,
    MI_PlotServer,
    MI_PlotUrl,
    MI_PlotUseHttps,
    MI_TaskName,  // the task that was staked out last
    MI_TaskRemarkLn1,
    MI_TaskRemarkLn2,
    MI_TaskRemarkLn3,
    MI_UseCrSys = 30,
    MI_DefaultCrSec,
    MI_SecurityToken
  };

  AppModel();
  ~AppModel() override;

  // ---- Settings

  StringC GetText(int item) const;
  bool IsOn(int item) const;
  bool SaveCredentials();  // passwords are kept unreadable
  bool SaveServerSettings();
  bool SaveTaskName();
  ServiceS GetService() const;
  bool HasCredentials() const;  // false: the user was told
  void OnUserChanged();         // forgets what belongs to the former one
  TaskTypesC& GetTaskTypes() { return m_types; }

  // ---- Tasks from the service

  TaskListIterator& GetTasks() { return m_tasks; }
  std::filesystem::path GetTasksFilePath() const;  // of the user
  void LoadJson();                                 // reads them; the task that was staked out last is the current one
  void SyncTaskStates();                           // after a download: sent tasks that came back have changed

  // ---- Their jobs

  JobListC& GetJobs() { return m_jobs; }
  void ReadDbJobs();
  bool DeleteJob(const QvbItem&);  // false: it stays, and the user was told

  // ---- The open task

  // Opens the job of a task, or makes one. False: nothing is open, and the user knows why.
  bool ActivateQvbTask(const StringC& name);
  void ClearTask();
  // After another job was chosen in front. False: that of the task cannot be measured in, and the user was told.
  bool MeasureInTaskJob();
  bool IsTaskActivated() const { return !m_task.Name.IsEmpty(); }
  ActiveTask& GetTask() { return m_task; }
  TaskCfg GetCurrentTaskCfg() const { return m_types.Find(m_task.Type); }
  ODM::DbDatabaseC* GetTaskJob() const { return JobHlp.GetDatabase(); }
  std::array<StringC, TaskDbAccessor::REMARKS> GetRemarks() const;
  bool AllPointsStaked() const;
  bool StoreDbTask(bool sent = false);                // into its job
  void BuildAttachmentList();                         // what its type wants, and which of it is there
  StringC GetReportStylesheet(int reportKind) const;  // a path; "": no such report is wanted
  // Points, codes and areas, after something was staked out or deleted. False: the job could not be read or written.
  bool UpdateStaked(bool hasStored = false);  // a task that was given back counts as staked only then

 private:
  void LoadSettings();
  void RestoreTaskName();
  bool OpenJob(const StringC& name, const ODM::DbTransformationSetRefC& wanted);
  bool CreateJob(const StringC& name, const ODM::DbTransformationSetRefC& wanted, QvbItem&);
  bool FindCoordSystem(ODM::DbTransformationSetRefC&) const;
  bool UseCoordSystem(const ODM::DbTransformationSetRefC&);
  bool ReadDbTask();
  bool WriteDesignPoints();
  void TellMovedPoints() const;
  void ReadAttachments();

  ABL::JobHelperC JobHlp;
  TaskTypesC m_types;
  JobListC m_jobs;
  TaskListIterator m_tasks;
  ActiveTask m_task;
  ODM::DbDatabaseInfoC m_jobInfo;  // of its job
  bool m_isListed = false;         // false: the job can be looked at, its points stay as they are
  double m_reopened = 0;           // since then the task counts anew
  QvbItem m_formerJob;             // that was measured in before the first task
};
}
