#pragma once
#include "base/Std.h"
#include "app/JobHelper.h"
#include "app/Points.h"
#include "gui/ComboBox.h"
#include "gui/ComboLine.h"
#include "gui/ListIterator.h"
#include "gui/Controller.h"

namespace ABL {
class JobModelC { public: explicit JobModelC(AppSystemInfoC::eDevicesT);
  void SetDevice(AppSystemInfoC::eDevicesT); AppSystemInfoC::eDevicesT GetDevice() const; ODM::DbDatabaseInfoC& GetDBInfo(); void SetName(const StringC&); void SetCreator(const StringC&); void SetDescription(const StringC&);
  void SetTemplate(const ODM::DbDatabaseInfoC&); void SetCoordSystem(const ODM::DbTransformationSetRefC&); bool HasCoordSystem() const;   // a null one: none, not even the inherited
 private:
  friend struct JobManagementControllerC;
  AppSystemInfoC::eDevicesT m_device;  ODM::DbDatabaseInfoC m_info, m_template;  ODM::DbTransformationSetRefC m_coordSystem;  bool m_isCoordSystemChosen = false; };
class RoadJobManagementModelC : public GUI::ModelC { public: StringC GetJobName() const;  ODM::DbJobC::SubKindT GetSubKind() const;  AppSystemInfoC::eDevicesT GetDevice() const;
  void SetJobName(const StringC&);  void SetSubKind(ODM::DbJobC::SubKindT);  void SetDevice(AppSystemInfoC::eDevicesT);
 private: StringC m_jobName;  ODM::DbJobC::SubKindT m_subKind = ODM::DbJobC::SK_None;  AppSystemInfoC::eDevicesT m_device = AppSystemInfoC::eLocalMemory;
};
struct JobManagementControllerC {
  static bool CreateNewJob(JobModelC*, bool inheritSettings);         // true: code list, coordinate system and settings of the measuring job.
                                                                      // False when the name exists. The model's info then names the new job
  static bool DeleteJob(const ODM::DbDatabaseInfoC*, AppSystemInfoC::eDevicesT);   // false while open
};
class DatabaseListIteratorC : public IndexedListIteratorC {           // jobs of one or more devices, by name
 public: const StringC& GetElementStr() const override;  const StringC& GetUniqueStr() const override;  int GetItemCount() const override;  bool SearchUnique(const StringC&, bool nearest = false) override;
  explicit DatabaseListIteratorC(unsigned deviceMask = 0, std::set<int> kinds = {});  // 0: every device that the user may choose; no kinds: all of them
  void SetDeviceMask(unsigned);  void Refresh();
  const ODM::DbDatabaseInfoC* GetDbInfo() const;  AppSystemInfoC::eDevicesT GetDevice() const;
  bool Select(const StringC& uniqueName, AppSystemInfoC::eDevicesT);  // a copied job has the same unique name on both devices
 private:
  struct JobT { StringC Name, UniqueName;  ODM::DbDatabaseInfoC Info;  AppSystemInfoC::eDevicesT Device; };
  const JobT* GetCurrent() const;
  unsigned m_deviceMask;  std::set<int> m_kinds;  std::vector<JobT> m_jobs; };  // element text: job name; unique text: database name
class JobComboBoxC : public GUI::ComboBoxDynCtrlC {                   // the box of control lines 60 to 65
 public:
  explicit JobComboBoxC(AppSystemInfoC::JobModeT = AppSystemInfoC::JM_None);   // starts with the job that has the role
  GUI::ListIteratorC* CreateListIterator() override;
  const ODM::DbDatabaseInfoC* GetSelectedDbInfo() const;  AppSystemInfoC::eDevicesT GetSelectedDevice() const;
  bool SetSelectedJobUnique(const StringC& uniqueName, AppSystemInfoC::eDevicesT);  void SetDeviceMask(unsigned);
  bool Apply();                                                       // ActivateJob for the role of the line
  static bool ActivateJob(const ODM::DbDatabaseInfoC*, AppSystemInfoC::eDevicesT, AppSystemInfoC::JobModeT = AppSystemInfoC::JM_MeasJob);
  static void ReleaseRole(AppSystemInfoC::JobModeT);                  // no job has the role any more; not for the measuring job
 protected:
  void OnListCreated() override;
 private:
  DatabaseListIteratorC& Jobs() const;
  AppSystemInfoC::JobModeT m_mode;  unsigned m_deviceMask = 0;  mutable std::unique_ptr<DatabaseListIteratorC> m_jobs;
};
class JobComboLineC : public GUI::ComboLineCtrlC {                    // line with such a box; without a role it only chooses
 public: explicit JobComboLineC(AppSystemInfoC::JobModeT = AppSystemInfoC::JM_None);  JobComboBoxC* GetJobBox(); };
}

namespace ABL {
struct JobSpaceSettingsC { bool IsUsed() const;  static bool SetUsed(bool); };   // "must the user choose a working job first?" On at start
class JobSpaceControllerC : public GUI::ControllerC {                 // dialog 10: a page each for the data, DTM, road, rail and tunnel job
 public: explicit JobSpaceControllerC(int textAppId = 0);  void OnInitController() override;  void OnF1Pressed() override; };
}
