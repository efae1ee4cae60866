#pragma once
#include "app/Points.h"
#include "base/Std.h"
#include "gui/ComboLine.h"
#include "gui/Controller.h"
#include "gui/StandardDialog.h"

namespace GSV {
class ItemT;
}

// Lines of a dialog in which the user chooses a point, a line or an area: from a list, or by typing its name.

namespace ABL {
// What both lines for points have in common.
class PointSelectionCtrlC : public GUI::ComboLineCtrlC {
 public:
  StringC GetPointId() const;
  // An id that no point has is shown, too; false then.
  bool SetPointId(const StringC&);
  ODM::DbTechnicalPointRefC GetPointRef() const;
  // No point: the line is empty, unless an id was typed that no point has. False then, too.
  bool SetPointRef(const ODM::DbTechnicalPointRefC&);
  // The job of the chosen point.
  virtual ODM::DbDatabaseC* GetDatabase() const;

  // ---- Steps through the points in the order of the list. False at its end and with an empty list. Nobody is told
  // before Apply.

  bool StepForward();
  bool StepBack();
  bool GoToFirst();
  bool GoToLast();
  // Tells the observers as if the user had chosen the point.
  void Apply();

  bool IsEmpty() const override;

 protected:
  void SetBox(std::unique_ptr<class PointBoxC>);
  class PointBoxC* m_box = nullptr;
};

// A point of one job. The list is that job's data management, where points can also be made.
class DataManagementPointCtrlC : public PointSelectionCtrlC {
 public:
  explicit DataManagementPointCtrlC(ODM::DbDatabaseC*, const DMPointFilterSettingC& = DMPointFilterSettingC());
  // Both keep the id that is shown.
  void SetDatabase(ODM::DbDatabaseC*);
  void SetFilter(const DMPointFilterSettingC&);
};

// ---- Which points a station can rest on

// One of the measuring job. The list has a page with those of the data job, too: `TakeFromDataJob` fetches them.
class StationPointCtrlC : public DataManagementPointCtrlC {
 public:
  StationPointCtrlC();
};
// Those with given coordinates, not the trees that stand before them in the list.
PointListIteratorC GetMarks(ODM::DbDatabaseC*);
// No prism stands on the base of a receiver, which may be kilometres away. The mark of a quick station has its class.
bool IsBaseOfReceiver(const ODM::DbTechnicalPointRefC&);

// A point of any control-data job. GetDatabase tells which job it is from.
class CdatPointSelectionCtrlC : public PointSelectionCtrlC {
 public:
  explicit CdatPointSelectionCtrlC(const DMPointFilterSettingC& = DMPointFilterSettingC());
};

// The same points as a page of its own. F1 closes it with EC_KEY_CONT.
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

// A line or an area of a job; as it stands, an area.
class DataManagementFeatureCtrlC : public GUI::ComboLineCtrlC {
 public:
  // kindMask: 48 lines, 192 areas.
  explicit DataManagementFeatureCtrlC(ODM::DbDatabaseC* = nullptr, unsigned kindMask = 192);
  ODM::DbFeatureRefC GetFeatureRef() const;
  bool SetFeatureRef(const ODM::DbFeatureRefC&);  // none: the line is empty
  void SetDatabase(ODM::DbDatabaseC*);
  // Takes what was tapped on a map. False: it is none that the line offers.
  bool AssignFromMap(const GSV::ItemT&);

 private:
  class FeatureBoxC* m_box = nullptr;
  unsigned m_kindMask = 0;
};

class DataManagementLineCtrlC : public DataManagementFeatureCtrlC {
 public:
  explicit DataManagementLineCtrlC(ODM::DbDatabaseC*);
};

// Edits name, code and the code's attributes of a line or an area. F1 stores and closes with EC_KEY_CONT.
struct FeatureEditC {
  // With a code: that one is proposed in place of the feature's own. Null without a valid feature.
  static std::unique_ptr<GUI::ControllerC> Create(ODM::DbDatabaseC*, const ODM::DbFeatureRefC&,
                                                  const StringC& code = {});
};
}
