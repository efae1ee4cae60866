#pragma once
#include "app/Points.h"
#include "base/Std.h"
#include "gui/ComboLine.h"
#include "gui/Controller.h"
#include "gui/StandardDialog.h"

namespace GSV {
class ItemT;
}

namespace ABL {
// base of both point lines
class PointSelectionCtrlC : public GUI::ComboLineCtrlC {
 public:
  StringC GetPointId() const;
  bool SetPointId(const StringC&);
  ODM::DbTechnicalPointRefC GetPointRef() const;
  bool SetPointRef(const ODM::DbTechnicalPointRefC&);
  // SetPointId: an id that no point has is shown too; false then
  virtual ODM::DbDatabaseC* GetDatabase() const;
  // used by the remote stake-outs
  bool StepForward();
  bool StepBack();
  bool GoToFirst();
  bool GoToLast();
  void Apply();
  bool IsEmpty() const override;

 protected:
  void SetBox(std::unique_ptr<class PointBoxC>);
  class PointBoxC* m_box = nullptr;
};

class DataManagementPointCtrlC : public PointSelectionCtrlC {
 public:
  explicit DataManagementPointCtrlC(ODM::DbDatabaseC*, const DMPointFilterSettingC& = DMPointFilterSettingC());
  void SetDatabase(ODM::DbDatabaseC*);
  void SetFilter(const DMPointFilterSettingC&);
};

// points of all control-data jobs; GetDatabase() is the job of the chosen one
class CdatPointSelectionCtrlC : public PointSelectionCtrlC {
 public:
  explicit CdatPointSelectionCtrlC(const DMPointFilterSettingC& = DMPointFilterSettingC());
};

// the same points as a list to choose from; F1 closes with 1
class CdatPointSelectionListC : public GUI::ControllerC {
 public:
  explicit CdatPointSelectionListC(const DMPointFilterSettingC&);
  ODM::DbTechnicalPointRefC GetSelectedPoint() const;
  ODM::DbDatabaseC* GetDatabase() const;
  ~CdatPointSelectionListC() override;
  void OnInitController() override;

 private:
  friend class ControlPointBoxC;
  std::shared_ptr<class ControlPointIteratorC> m_points;
};

// a line or area of the job; this one: areas
class DataManagementFeatureCtrlC : public GUI::ComboLineCtrlC {
 public:
  explicit DataManagementFeatureCtrlC(ODM::DbDatabaseC* = nullptr, unsigned kindMask = 192);
  ODM::DbFeatureRefC GetFeatureRef() const;
  bool SetFeatureRef(const ODM::DbFeatureRefC&);
  void SetDatabase(ODM::DbDatabaseC*);
  bool AssignFromMap(const GSV::ItemT&);  // false when the tapped object is none that the line offers

 private:
  class FeatureBoxC* m_box = nullptr;
  unsigned m_kindMask = 0;
};

class DataManagementLineCtrlC : public DataManagementFeatureCtrlC {
 public:
  explicit DataManagementLineCtrlC(ODM::DbDatabaseC*);
};
}

namespace ABL {
struct FeatureEditC {
  static std::unique_ptr<GUI::ControllerC> Create(ODM::DbDatabaseC*, const ODM::DbFeatureRefC&,
                                                  const StringC& code = {});
};
}
