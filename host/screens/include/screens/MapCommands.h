#pragma once
#include "base/Std.h"
#include "map/MapCtrl.h"

namespace ABL {
// The commands of the standard menu of a map. Each says by CanExecute whether it is offered.
enum MapCommandT {
  // ---- Drawings
  CMD_IMPORT_CAD_ENTITY = 1005,            // copies the selected point, line or area into the map's job
  CMD_HIDE_LAYERS = 1006,                  // those of the selection
  CMD_SHOW_ALL_HIDDEN = 1007,              // layers and objects
  CMD_SHOW_CAD_ENTITY_INFORMATION = 1008,  // layer and coordinates of the pressed object
  CMD_MANAGE_CAD_LAYERS = 1009,            // a list with check marks

  // ---- The place that was pressed
  CMD_CREATE_POINT_HERE = 1010,
  CMD_TURN_TO_HERE = 1011,  // the telescope; wants motors and a station

  // ---- Selected objects of jobs
  CMD_TURN_TO_POINT = 1013,
  CMD_EDIT_POINT = 1020,
  CMD_DELETE_POINT = 1021,
  CMD_CLEAR_SELECTED_OBJECT = 1022,   // the pressed one leaves the selection
  CMD_CLEAR_SELECTED_OBJECTS = 1023,  // all leave it
  CMD_EDIT_FEATURE = 1046,            // a line or an area
  CMD_DELETE_FEATURE = 1047,
  CMD_DELETE_OBJECTS = 1062,  // all that are selected, after one question

  // ---- Building models
  CMD_IMPORT_IFC_GEOMETRY = 4100,  // edges of the selected objects as lines of the map's job
  CMD_IMPORT_IFC_POI = 4101,       // their corners as points
  CMD_HIDE_IFC_OBJECTS = 4102,
  CMD_HIDE_UNSELECTED_IFC_OBJECTS = 4103,
  CMD_OPEN_IFC_TREE_VIEW = 4104,  // ticks select
  CMD_HIDE_IFC_LINES = 4105,
  CMD_SHOW_IFC_LINES = 4106
};

// An entry of the map's menu that knows its map and the tapped place. Apps derive theirs from it. UTL::CommandI comes
// with it: nobody lists it again.
class TapMapCommandC : public GSV::ContextMenuCommandI {
 public:
  // Null: the map that shows the entry.
  explicit TapMapCommandC(GSV::GeospatialViewCtrlC* = nullptr);
  void SetGsv(GSV::GeospatialViewCtrlC*) override;
  void SetTapPosition(const GMP::Point3DC&) override;

 protected:
  GSV::GeospatialViewCtrlC* GetGsv() const;
  GSV::SelectionC* GetSelection() const;  // null without a map
  GMP::Point3DC GetTapPosition() const;   // grid, metres

 private:
  GSV::GeospatialViewCtrlC *m_gsv, *m_shownBy = nullptr;
  GMP::Point3DC m_tap;
};

// Takes the selected object on which the menu was opened out of the selection.
class ClearSelectedObjectCommandC : public TapMapCommandC {
 public:
  using TapMapCommandC::TapMapCommandC;
  bool CanExecute() override;
  bool Execute() override;

 private:
  std::optional<GSV::UniqueObjectIdT> FindPressed() const;
};

// Takes everything out of it.
class ClearSelectedObjectsCommandC : public TapMapCommandC {
 public:
  using TapMapCommandC::TapMapCommandC;
  bool CanExecute() override;
  bool Execute() override;
};

// The edges of building models in the map.
class ShowIfcLinesCommandC : public TapMapCommandC {
 public:
  using TapMapCommandC::TapMapCommandC;
  bool CanExecute() override;
  bool Execute() override;
};

class HideIfcLinesCommandC : public TapMapCommandC {
 public:
  using TapMapCommandC::TapMapCommandC;
  bool CanExecute() override;
  bool Execute() override;
};

// The commands of the standard menu of a map.
class MapCommandFactoryContainerC {
 public:
  static MapCommandFactoryContainerC* Instance();
  // A new one for a MapCommandT. The menu has further numbers whose commands are never offered; null for all others:
  // the caller asserts and adds nothing.
  std::unique_ptr<UTL::CommandI> CreateCommandObject(int id);
};
}
