#pragma once
#include "app/JobHelper.h"
#include "app/Points.h"
#include "base/Std.h"
#include "gui/ComboBox.h"
#include "gui/ComboLine.h"
#include "gui/Controller.h"
#include "gui/ListIterator.h"

namespace ABL {
class JobModelC {
 public:
  explicit JobModelC(AppSystemInfoC::eDevicesT);
  void SetDevice(AppSystemInfoC::eDevicesT);
  AppSystemInfoC::eDevicesT GetDevice() const;
  ODM::DbDatabaseInfoC& GetDBInfo();
  void SetName(const StringC&);
  void SetCreator(const StringC&);
  void SetDescription(const StringC&);
  // a null one: none, not even the inherited
  void SetTemplate(const ODM::DbDatabaseInfoC&);
  void SetCoordSystem(const ODM::DbTransformationSetRefC&);
  bool HasCoordSystem() const;

 private:
  friend struct JobManagementControllerC;
  AppSystemInfoC::eDevicesT m_device;
  ODM::DbDatabaseInfoC m_info, m_template;
  ODM::DbTransformationSetRefC m_coordSystem;
  bool m_isCoordSystemChosen = false;
};

class RoadJobManagementModelC : public GUI::ModelC {
 public:
  StringC GetJobName() const;
  ODM::DbJobC::SubKindT GetSubKind() const;
  AppSystemInfoC::eDevicesT GetDevice() const;
  void SetJobName(const StringC&);
  void SetSubKind(ODM::DbJobC::SubKindT);
  void SetDevice(AppSystemInfoC::eDevicesT);

 private:
  StringC m_jobName;
  ODM::DbJobC::SubKindT m_subKind = ODM::DbJobC::SK_None;
  AppSystemInfoC::eDevicesT m_device = AppSystemInfoC::eLocalMemory;
};

struct JobManagementControllerC {
  // true: code list, coordinate system and settings of the measuring job. False when the name exists. The
  // model's info then names the new job
  static bool CreateNewJob(JobModelC*, bool inheritSettings);
  static bool DeleteJob(const ODM::DbDatabaseInfoC*, AppSystemInfoC::eDevicesT);  // false while open
};

// jobs of one or more devices, by name
class DatabaseListIteratorC : public IndexedListIteratorC {
 public:
  const StringC& GetElementStr() const override;
  const StringC& GetUniqueStr() const override;
  int GetItemCount() const override;
  bool SearchUnique(const StringC&, bool nearest = false) override;
  // 0: every device that the user may choose; no kinds: all of them
  explicit DatabaseListIteratorC(unsigned deviceMask = 0, std::set<int> kinds = {});
  void SetDeviceMask(unsigned);
  void Refresh();
  const ODM::DbDatabaseInfoC* GetDbInfo() const;
  AppSystemInfoC::eDevicesT GetDevice() const;
  // a copied job has the same unique name on both devices
  bool Select(const StringC& uniqueName, AppSystemInfoC::eDevicesT);

 private:
  struct JobT {
    StringC Name, UniqueName;
    ODM::DbDatabaseInfoC Info;
    AppSystemInfoC::eDevicesT Device;
  };

  const JobT* GetCurrent() const;
  // element text: job name; unique text: database name
  unsigned m_deviceMask;
  std::set<int> m_kinds;
  std::vector<JobT> m_jobs;
};

// the box of control lines 60 to 65
class JobComboBoxC : public GUI::ComboBoxDynCtrlC {
 public:
  // starts with the job that has the role
  explicit JobComboBoxC(AppSystemInfoC::JobModeT = AppSystemInfoC::JM_None);
  GUI::ListIteratorC* CreateListIterator() override;
  const ODM::DbDatabaseInfoC* GetSelectedDbInfo() const;
  AppSystemInfoC::eDevicesT GetSelectedDevice() const;
  bool SetSelectedJobUnique(const StringC& uniqueName, AppSystemInfoC::eDevicesT);
  void SetDeviceMask(unsigned);
  bool Apply();  // ActivateJob for the role of the line
  static bool ActivateJob(const ODM::DbDatabaseInfoC*, AppSystemInfoC::eDevicesT,
                          AppSystemInfoC::JobModeT = AppSystemInfoC::JM_MeasJob);
  // no job has the role any more; not for the measuring job
  static void ReleaseRole(AppSystemInfoC::JobModeT);

 protected:
  void OnListCreated() override;

 private:
  DatabaseListIteratorC& Jobs() const;
  AppSystemInfoC::JobModeT m_mode;
  unsigned m_deviceMask = 0;
  mutable std::unique_ptr<DatabaseListIteratorC> m_jobs;
};

// line with such a box; without a role it only chooses
class JobComboLineC : public GUI::ComboLineCtrlC {
 public:
  explicit JobComboLineC(AppSystemInfoC::JobModeT = AppSystemInfoC::JM_None);
  JobComboBoxC* GetJobBox();
};
}

namespace ABL {
// "must the user choose a working job first?" On at start
struct JobSpaceSettingsC {
  bool IsUsed() const;
  // IsUsed, and there is something to choose: a job beside the measuring one.
  bool IsNeeded() const;
  static bool SetUsed(bool);
};

// dialog 10: a page each for the data, DTM, road, rail and tunnel job
class JobSpaceControllerC : public GUI::ControllerC {
 public:
  explicit JobSpaceControllerC(int textAppId = 0);
  void OnInitController() override;
  void OnF1Pressed() override;
};
}
