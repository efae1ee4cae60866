#pragma once
#include "base/Std.h"
#include "causeway/design/CW_RoadLayer.h"

namespace CW {
// What the user changes in one layer of a design: its centreline, which lines it uses, and the chainage at which the
// centreline starts. The job gets all of it at once. It tells (EV_Typed, 0) of each change.
class EditDataModelC : public GUI::ModelC {
 public:
  struct LineS {
    uint32_t id;
    StringC name;
    bool isIncluded, wasIncluded;
    RCL::DoubleC start, formerStart;  // undefined: the line has no chainage
  };

  EditDataModelC(ODM::DbDatabaseC&, const Ptr<RoadLayerC>&);
  ODM::DbDatabaseC& GetDatabase() const { return m_job; }
  const Ptr<RoadLayerC>& GetLayer() const { return m_layer; }
  const std::vector<LineS>& GetLines() const { return m_lines; }
  void SetIncluded(uint32_t lineId, bool);
  void SetAllIncluded(bool);

  uint32_t GetCentrelineId() const { return m_centreline; }  // 0: none
  bool CanBeCentreline(uint32_t lineId) const;               // profiles of a tunnel lead nowhere
  void SetCentrelineId(uint32_t);
  const LineS* GetCentreline() const;  // null: none
  void SetStartChainage(const RCL::DoubleC&);
  RCL::DoubleC GetEndChainage() const;  // on the ground
  void ResetStartChainage();            // to that of the design as it came

  bool Store();  // false: the user has been told why, and the job is as it was

 private:
  const LineS* Find(uint32_t lineId) const;
  void Change(const std::function<void(LineS&)>&);  // of all lines
  bool HasChanged() const;
  bool StoreLine(const LineS&) const;
  ODM::DbDatabaseC& m_job;
  Ptr<RoadLayerC> m_layer;
  std::vector<LineS> m_lines;
  uint32_t m_centreline = 0, m_formerCentreline = 0;
};

// Edits a layer. F1 stores and closes; going back changes nothing.
class EditDataControllerC : public GUI::ControllerC {
 public:
  EditDataControllerC(ODM::DbDatabaseC&, const Ptr<RoadLayerC>&);
  void OnControllerActivated() override;
  void OnControllerClosed(int result) override;
  void OnF1Pressed() override;

 private:
  Ptr<EditDataModelC> m_model;
  GUI::TabbedDialogC* m_pages;
};
}
