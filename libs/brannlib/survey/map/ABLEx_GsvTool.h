#pragma once
#include "base/Std.h"
#include "map/MapCtrl.h"
#include "screens/MapCommands.h"

namespace ABLEx {
// fills the menu of a map; owns nothing
class GsvTool {
 public:
  explicit GsvTool(GSV::GeospatialViewCtrlC*);
  // host command of that id; none: asserted, nothing added
  bool AddContextMenuItem(int id, const StringC& text, int parent = -1);
  // refused: destroyed
  bool AddContextMenuCommand(std::unique_ptr<UTL::CommandI>, const StringC& text, int id);
  bool AddSubmenu(int id, const StringC& text);
  void AddSeparator();
  void AddStandardContextMenu(uint32_t groups = 0xfff);
  // group 0x1 with this command after 4107, as entry 15, text 11234
  void AddSelectionContextMenu(std::unique_ptr<UTL::CommandI> ifcCommand);

 private:
  GSV::GeospatialViewCtrlC* m_map;
};

// the host's, then (0, 15) on the selection's subject: "cleared"
class ClearSelectedObjectCommand : public ABL::ClearSelectedObjectCommandC {
 public:
  bool Execute() override;
};

// likewise
class ClearSelectedObjectsCommand : public ABL::ClearSelectedObjectsCommandC {
 public:
  bool Execute() override;
};
}

namespace ABLEx {
struct SurveyMapT {
  ODM::DbDatabaseC* Job = nullptr;
  uint32_t Menu = 0xfff;
  std::optional<GSV::ObjectTypeSetC> Selectable;
  unsigned ReducedFrom = 500;
};

// host template 8, menu, plain symbols in big jobs. Null: measuring job
bool SetUpSurveyMap(GSV::GeospatialViewCtrlC&, const SurveyMapT& = {});
}
