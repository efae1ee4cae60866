#pragma once
#include "base/Std.h"
#include "map/MapCtrl.h"
#include "screens/MapCommands.h"

namespace ABLEx {
// Fills the context menu of a map. Owns nothing.
class GsvTool {
 public:
  explicit GsvTool(GSV::GeospatialViewCtrlC*);
  // The host's command of that id. Without one it is asserted, and nothing added.
  bool AddContextMenuItem(int id, const StringC& text, int parent = -1);
  bool AddContextMenuCommand(std::unique_ptr<UTL::CommandI>, const StringC& text, int id);  // refused: it is destroyed
  bool AddSubmenu(int id, const StringC& text);
  void AddSeparator();
  void AddStandardContextMenu(uint32_t groups = 0xfff);
  // Selecting and deselecting, with this command among them.
  void AddSelectionContextMenu(std::unique_ptr<UTL::CommandI> ifcCommand);

 private:
  GSV::GeospatialViewCtrlC* m_map;
};

// The host's commands. Afterwards (0, 15) goes to the selection's subject: "cleared".
class ClearSelectedObjectCommand : public ABL::ClearSelectedObjectCommandC {
 public:
  bool Execute() override;
};

class ClearSelectedObjectsCommand : public ABL::ClearSelectedObjectsCommandC {
 public:
  bool Execute() override;
};

// What the map of a survey screen shows.
struct SurveyMapT {
  ODM::DbDatabaseC* Job = nullptr;  // null: the measuring job
  uint32_t Menu = 0xfff;            // groups of the standard context menu
  std::optional<GSV::ObjectTypeSetC> Selectable;
  unsigned ReducedFrom = 500;  // so many points are shown with plain symbols
};

bool SetUpSurveyMap(GSV::GeospatialViewCtrlC&, const SurveyMapT& = {});
}
