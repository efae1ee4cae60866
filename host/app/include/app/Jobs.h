#pragma once
#include "app/JobHelper.h"
#include "app/Points.h"
#include "base/Std.h"
#include "gui/ComboBox.h"
#include "gui/ComboLine.h"
#include "gui/Controller.h"
#include "gui/ListIterator.h"

namespace ABL {
// What a new job gets.
class JobModelC {
 public:
  explicit JobModelC(AppSystemInfoC::eDevicesT);
  void SetDevice(AppSystemInfoC::eDevicesT);
  AppSystemInfoC::eDevicesT GetDevice() const;
  ODM::DbDatabaseInfoC& GetDBInfo();
  void SetName(const StringC&);
  void SetCreator(const StringC&);
  void SetDescription(const StringC&);
  void SetTemplate(const ODM::DbDatabaseInfoC&);
  // A null one: none, not even the inherited one.
  void SetCoordSystem(const ODM::DbTransformationSetRefC&);

 private:
  friend struct JobManagementControllerC;
  AppSystemInfoC::eDevicesT m_device;
  ODM::DbDatabaseInfoC m_info, m_template;
  ODM::DbTransformationSetRefC m_coordSystem;
  bool m_isCoordSystemChosen = false;
};

// The choice of a design job by name, kind and device.
class RoadJobManagementModelC : public GUI::ModelC {
 public:
  StringC GetJobName() const;
  void SetJobName(const StringC&);
  ODM::DbJobC::SubKindT GetSubKind() const;
  void SetSubKind(ODM::DbJobC::SubKindT);
  AppSystemInfoC::eDevicesT GetDevice() const;
  void SetDevice(AppSystemInfoC::eDevicesT);

 private:
  StringC m_jobName;
  ODM::DbJobC::SubKindT m_subKind = ODM::DbJobC::SK_None;
  AppSystemInfoC::eDevicesT m_device = AppSystemInfoC::eLocalMemory;
};

// Makes and deletes jobs.
struct JobManagementControllerC {
  // inheritSettings: code list, coordinate system and settings of the measuring job. False when the name exists. The
  // model's info then names the new job.
  static bool CreateNewJob(JobModelC*, bool inheritSettings);
  static bool DeleteJob(const ODM::DbDatabaseInfoC*, AppSystemInfoC::eDevicesT);  // false while open
};

// The jobs of one or more devices, by name.
class DatabaseListIteratorC : public IndexedListIteratorC {
 public:
  // 0: every device that the user may choose; no kinds: all of them
  explicit DatabaseListIteratorC(unsigned deviceMask = 0, std::set<int> kinds = {});
  void SetDeviceMask(unsigned);
  void Refresh();

  const ODM::DbDatabaseInfoC* GetDbInfo() const;
  AppSystemInfoC::eDevicesT GetDevice() const;
  // With the device, since a copied job has the same database name on both.
  bool Select(const StringC& databaseName, AppSystemInfoC::eDevicesT);

  const StringC& GetElementStr() const override;  // job name, with the device where there are several of that name
  const StringC& GetUniqueStr() const override;
  int GetItemCount() const override;
  bool Search(const StringC&, bool nearest) override;  // also by the job name alone
  bool SearchUnique(const StringC&, bool nearest = false) override;

 private:
  struct JobT {
    StringC Text, UniqueName;
    ODM::DbDatabaseInfoC Info;
    AppSystemInfoC::eDevicesT Device;
  };

  const JobT* GetCurrent() const;
  bool SetFirst(const std::function<bool(const JobT&)>&);
  unsigned m_deviceMask;
  std::set<int> m_kinds;
  std::vector<JobT> m_jobs;
};

// A choice of jobs, which may give the chosen one a role.
class JobComboBoxC : public GUI::ComboBoxDynCtrlC {
 public:
  explicit JobComboBoxC(AppSystemInfoC::JobModeT = AppSystemInfoC::JM_None);  // starts with the job that has the role
  GUI::ListIteratorC* CreateListIterator() override;
  void SetDeviceMask(unsigned);
  const ODM::DbDatabaseInfoC* GetSelectedDbInfo() const;
  AppSystemInfoC::eDevicesT GetSelectedDevice() const;
  // By its database name: another job may have the same job name, now or later. False: it is gone, and none is chosen.
  bool SetSelectedJobUnique(const StringC& uniqueName, AppSystemInfoC::eDevicesT);
  void SelectJobInUse(AppSystemInfoC::JobModeT);  // that has this role now; without one the choice stays

  bool Apply();  // the chosen job gets the role of the box
  static bool ActivateJob(const ODM::DbDatabaseInfoC*, AppSystemInfoC::eDevicesT,
                          AppSystemInfoC::JobModeT = AppSystemInfoC::JM_MeasJob);
  // No job has the role any more; not for the measuring job.
  static void ReleaseRole(AppSystemInfoC::JobModeT);

 protected:
  GUI::BaseDialogC* ActivateSelection() override;
  void OnListCreated() override;

 private:
  DatabaseListIteratorC& Jobs() const;
  AppSystemInfoC::JobModeT m_mode;
  unsigned m_deviceMask = 0;
  mutable std::unique_ptr<DatabaseListIteratorC> m_jobs;
};

// A line with such a box. Without a role it only chooses.
class JobComboLineC : public GUI::ComboLineCtrlC {
 public:
  explicit JobComboLineC(AppSystemInfoC::JobModeT = AppSystemInfoC::JM_None);
  JobComboBoxC* GetJobBox();
};

// Must the user choose working jobs before a stake-out? On at start.
struct JobSpaceSettingsC {
  bool IsUsed() const;
  bool IsNeeded() const;  // it is used, and there is something to choose: a job beside the measuring one
  static bool SetUsed(bool);
};

// Lets him choose: a page each for the data, DTM, road, rail and tunnel job, in dialog 10.
class JobSpaceControllerC : public GUI::ControllerC {
 public:
  explicit JobSpaceControllerC(int textAppId = 0);
  void OnInitController() override;
  void OnF1Pressed() override;
};
}
