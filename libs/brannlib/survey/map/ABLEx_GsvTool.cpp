#include "brannlib/survey/map/ABLEx_GsvTool.h"

#include "app/AppSystemInfo.h"
#include "app/JobHelper.h"
#include "base/HostTexts.h"
#include "job/Points.h"

namespace ABLEx {
namespace {
struct EntryC {  // id 0: a separator; a submenu has no command, its entries follow with its id as parent
  int id;
  unsigned text;
  int parent = -1;
};
struct GroupC {
  uint32_t bits;
  std::vector<EntryC> entries;
};
constexpr EntryC SEPARATOR{0, 0};

// The entries of map menus, in order. Where two groups end with one separator, it belongs to both.
const std::vector<GroupC>& StandardMenu() {
  static const std::vector<GroupC> menu = {
      {0x1,
       {{ABL::CMD_IMPORT_IFC_POI, HOST_ImportCorners},
        {ABL::CMD_IMPORT_IFC_GEOMETRY, HOST_ImportEdges},
        {4107, 11222},
        {ABL::CMD_SHOW_IFC_LINES, HOST_ShowEdges},
        {ABL::CMD_HIDE_IFC_LINES, HOST_HideEdges},
        {ABL::CMD_HIDE_IFC_OBJECTS, HOST_HideObjects},
        {ABL::CMD_HIDE_UNSELECTED_IFC_OBJECTS, HOST_HideAllOthers},
        {ABL::CMD_OPEN_IFC_TREE_VIEW, HOST_ObjectTree},
        SEPARATOR}},
      {0x2,
       {{ABL::CMD_IMPORT_CAD_ENTITY, HOST_ImportObject},
        {ABL::CMD_HIDE_LAYERS, HOST_HideLayers},
        {ABL::CMD_SHOW_ALL_HIDDEN, HOST_ShowAllHidden},
        {ABL::CMD_SHOW_CAD_ENTITY_INFORMATION, HOST_ObjectInformation},
        {ABL::CMD_MANAGE_CAD_LAYERS, HOST_ManageLayers},
        SEPARATOR}},
      {0x4, {{ABL::CMD_CREATE_POINT_HERE, HOST_CreatePointHere}}},
      {0x8, {{ABL::CMD_TURN_TO_HERE, HOST_TurnToHere}, {ABL::CMD_TURN_TO_POINT, HOST_TurnToPoint}}},
      {0x4 | 0x8, {SEPARATOR}},
      {0x10, {{1015, 8148}, {1016, 8149}, SEPARATOR}},
      {0x20, {{ABL::CMD_EDIT_POINT, HOST_EditPoint}, {ABL::CMD_DELETE_POINT, HOST_DeletePoint}}},
      {0x40, {{ABL::CMD_EDIT_FEATURE, HOST_EditLine}, {ABL::CMD_DELETE_FEATURE, HOST_DeleteLine}}},
      {0x20 | 0x40, {{ABL::CMD_DELETE_OBJECTS, HOST_DeleteObjects}, SEPARATOR}},
      {0x80, {{1024, 8153}, {1028, 8155}, {1025, 9666}, {1070, 10380}, {1071, 10381}, SEPARATOR}},
      {0x100,
       {{1040, 8157}, {1041, 8158, 1040}, {1042, 8159, 1040}, {1043, 8160, 1040}, {1044, 8161, 1040}, SEPARATOR}},
      {0x200,
       {{1063, 8420},
        {1064, 8421, 1063},
        {1065, 8422, 1063},
        {1066, 8423, 1063},
        {1067, 8424, 1063},
        {1068, 8425, 1063},
        {1069, 8426, 1063},
        SEPARATOR}},
      {0x400,
       {{4050, 10182},
        {1014, 8147, 4050},
        {4051, 10183, 4050},
        {4052, 10184, 4050},
        {4053, 10185, 4050},
        {1026, 8154, 4050},
        {4056, 10185, 4050},
        {4055, 10185, 4050},
        {4054, 10222, 4050},
        {4057, 4057, 4050},
        {4058, 10265, 4050},
        {4059, 10266, 4050},
        {4060, 10267, 4050},
        {4061, 10325, 4050},
        {4062, 10326, 4050},
        {4063, 10370, 4050},
        {4064, 10415, 4050},
        SEPARATOR}},
      {0x800,
       {{1072, 10422},
        SEPARATOR,
        {ABL::CMD_CLEAR_SELECTED_OBJECT, HOST_ClearSelectedObject},
        {ABL::CMD_CLEAR_SELECTED_OBJECTS, HOST_ClearSelectedObjects},
        {1073, 10430}}}};
  return menu;
}

bool IsSubmenu(int id) { return id == 1040 || id == 1063 || id == 4050; }
}

GsvTool::GsvTool(GSV::GeospatialViewCtrlC* map) : m_map(map) { QTN_ASSERT(map); }

bool GsvTool::AddContextMenuItem(int id, const StringC& text, int parent) {
  std::unique_ptr<UTL::CommandI> command;
  if (id == ABL::CMD_CLEAR_SELECTED_OBJECT)
    command = std::make_unique<ClearSelectedObjectCommand>();
  else if (id == ABL::CMD_CLEAR_SELECTED_OBJECTS)
    command = std::make_unique<ClearSelectedObjectsCommand>();
  else
    command = ABL::MapCommandFactoryContainerC::Instance()->CreateCommandObject(id);
  return QTN_ASSERT(command) && m_map && m_map->AddContextMenuItem(std::move(command), text, id, parent);
}

bool GsvTool::AddContextMenuCommand(std::unique_ptr<UTL::CommandI> command, const StringC& text, int id) {
  return m_map && command && m_map->AddContextMenuItem(std::move(command), text, id);
}

bool GsvTool::AddSubmenu(int id, const StringC& text) { return m_map && m_map->AddContextMenuItem(nullptr, text, id); }

void GsvTool::AddSeparator() {
  if (m_map) m_map->AddContextMenuItem(nullptr, {}, -1);
}

void GsvTool::AddStandardContextMenu(uint32_t groups) {
  for (const GroupC& group : StandardMenu()) {
    if (!(group.bits & groups)) continue;
    for (const EntryC& entry : group.entries) {
      if (!entry.id)
        AddSeparator();
      else if (IsSubmenu(entry.id))
        AddSubmenu(entry.id, {0, entry.text});
      else
        AddContextMenuItem(entry.id, {0, entry.text}, entry.parent);
    }
  }
}

void GsvTool::AddSelectionContextMenu(std::unique_ptr<UTL::CommandI> ifcCommand) {
  for (const EntryC& entry : StandardMenu().front().entries) {
    if (entry.id)
      AddContextMenuItem(entry.id, {0, entry.text});
    else
      AddSeparator();
    if (entry.id == 4107 && ifcCommand) AddContextMenuCommand(std::move(ifcCommand), HostText(HOST_UseAsCode), 15);
  }
}

namespace {
constexpr int NOTICE_Cleared = 15;
}

bool ClearSelectedObjectCommand::Execute() {
  const bool done = ClearSelectedObjectCommandC::Execute();
  if (GSV::SelectionC* selection = GetSelection()) selection->GetSubject().Notify(0, NOTICE_Cleared);
  return done;
}

bool ClearSelectedObjectsCommand::Execute() {
  const bool done = ClearSelectedObjectsCommandC::Execute();
  if (GSV::SelectionC* selection = GetSelection()) selection->GetSubject().Notify(0, NOTICE_Cleared);
  return done;
}

bool SetUpSurveyMap(GSV::GeospatialViewCtrlC& map, const SurveyMapT& options) {
  ODM::DbDatabaseC* job = options.Job ? options.Job : ABL::GetMeasJob();
  const bool done = GSV::GeospatialViewCtrlSetupHelperC::SetupTemplate8(map, ABL::JobHelperRefC(job), {});
  if (options.Selectable) map.GetSelection()->SetSelectableTypes(*options.Selectable);
  if (options.Menu) GsvTool(&map).AddStandardContextMenu(options.Menu);
  if (job) map.SetReducedDisplay(ODM::DbTechnicalPointExtentC(*job).Count() >= options.ReducedFrom);
  return done;
}
}
