#pragma once
#include "base/Std.h"
#include "app/JobHelper.h"
#include "gui/ComboBox.h"
#include "gui/ComboLine.h"
#include "gui/ListIterator.h"
#include "gui/Controller.h"

namespace ABL {
class JobModelC { public: explicit JobModelC(AppSystemInfoC::eDevicesT);
  void SetDevice(AppSystemInfoC::eDevicesT); AppSystemInfoC::eDevicesT GetDevice() const; ODM::DbDatabaseInfoC& GetDBInfo(); void SetName(const StringC&); void SetCreator(const StringC&); void SetDescription(const StringC&);
  void SetTemplate(const ODM::DbDatabaseInfoC&); void SetCoordSystem(const ODM::DbTransformationSetRefC&); bool HasCoordSystem() const; };
class RoadJobManagementModelC : public GUI::ModelC { public: StringC GetJobName() const;  ODM::DbJobC::SubKindT GetSubKind() const;  AppSystemInfoC::eDevicesT GetDevice() const;
  void SetJobName(const StringC&);  void SetSubKind(ODM::DbJobC::SubKindT);  void SetDevice(AppSystemInfoC::eDevicesT);
};
struct JobManagementControllerC {
  static bool CreateNewJob(JobModelC*, bool inheritSettings);         // true: code list, coordinate system and settings of the measuring job.
                                                                      // False when the name exists. The model's info then names the new job
  static bool DeleteJob(const ODM::DbDatabaseInfoC*, AppSystemInfoC::eDevicesT);   // false while open
};
class DatabaseListIteratorC : public GUI::ListIteratorC {             // jobs of one or more devices, by name
 public: bool Advance() override;  bool StepBack() override;  void Reset(bool toEnd = false) override;  bool IsAtBegin() const override;  bool IsAtEnd() const override;  const StringC& GetElementStr() const override;  int GetItemCount() const override;
  explicit DatabaseListIteratorC(unsigned deviceMask = 0);  void SetDeviceMask(unsigned);  void Refresh();
  const ODM::DbDatabaseInfoC* GetDbInfo() const;  AppSystemInfoC::eDevicesT GetDevice() const; };  // element text: job name; unique text: database name
class JobComboBoxC : public GUI::ComboBoxDynCtrlC {                   // the box of control lines 60 to 65
 public:
  GUI::ListIteratorC* CreateListIterator() override;
  const ODM::DbDatabaseInfoC* GetSelectedDbInfo() const;  AppSystemInfoC::eDevicesT GetSelectedDevice() const;
  bool SetSelectedJobUnique(const StringC& uniqueName, AppSystemInfoC::eDevicesT);  void SetDeviceMask(unsigned);
  bool Apply();                                                       // ActivateJob for the role of the line
  static bool ActivateJob(const ODM::DbDatabaseInfoC*, AppSystemInfoC::eDevicesT, AppSystemInfoC::JobModeT = AppSystemInfoC::JM_MeasJob);
};
class JobComboLineC : public GUI::ComboLineCtrlC { };                 // line with such a box, without a role
}

namespace ABL {
struct JobSpaceSettingsC { bool IsUsed() const; };                    // "must the user choose a working job first?"
class JobSpaceControllerC : public GUI::ControllerC { public: explicit JobSpaceControllerC(int textAppId = 0); };
}
