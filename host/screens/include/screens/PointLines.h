#pragma once
#include "base/Std.h"
#include "gui/ComboLine.h"
#include "app/Points.h"
#include "gui/Controller.h"

namespace ABL {
class PointSelectionCtrlC : public GUI::ComboLineCtrlC {       // base of both point lines
 public:
  StringC GetPointId() const;  bool SetPointId(const StringC&);  ODM::DbTechnicalPointRefC GetPointRef() const;  bool SetPointRef(const ODM::DbTechnicalPointRefC&);
  virtual ODM::DbDatabaseC* GetDatabase() const;  bool IsEmpty() const;
  bool StepForward(); bool StepBack(); bool GoToFirst(); bool GoToLast();  void Apply();                   // used by the remote stake-outs
};
class DataManagementPointCtrlC : public PointSelectionCtrlC {
 public: explicit DataManagementPointCtrlC(ODM::DbDatabaseC*, const DMPointFilterSettingC& = DMPointFilterSettingC());  void SetDatabase(ODM::DbDatabaseC*);
  void SetFilter(const DMPointFilterSettingC&); };
class CdatPointSelectionCtrlC : public PointSelectionCtrlC {   // points of all control-data jobs; GetDatabase() is the job of the chosen one
 public: explicit CdatPointSelectionCtrlC(const DMPointFilterSettingC& = DMPointFilterSettingC()); };
class CdatPointSelectionListC : public GUI::ControllerC {      // the same points as a list to choose from; F1 closes with 1
 public: explicit CdatPointSelectionListC(const DMPointFilterSettingC&);  ODM::DbTechnicalPointRefC GetSelectedPoint() const;  ODM::DbDatabaseC* GetDatabase() const; };
class DataManagementLineCtrlC; class DataManagementFeatureCtrlC;   // : GUI::ComboLineCtrlC. Lines; areas. GetFeatureRef, SetFeatureRef, AssignFromMap(const GSV::ItemT&)
}

namespace ABL {
struct FeatureEditC { static std::unique_ptr<GUI::ControllerC> Create(ODM::DbDatabaseC*, const ODM::DbFeatureRefC&, const StringC& code = {}); };
}
