/*
 * Shows a map in which only building objects can be selected, and makes the selection the
 * reference when FK1 is pressed.
 */
#include "ifc/SAU_IfcPage.h"

#include "SAU_Texts.h"
#include "brannlib/survey/map/ABLEx_GsvTool.h"
#include "ifc/SAU_IfcCommand.h"
#include "ifc/SAU_IfcLogger.h"

namespace SAU {
DesignIfcController::DesignIfcController(AppModel& model) : m_model(model) {
  constexpr uint32_t buildingEntries = 1;
  constexpr int MENU_Log = 770;
  SetTitle(Text(T_SAU_REF_SELECT_IFCS));
  auto page = std::make_unique<GSV::GeospatialViewDialogC>();
  // Taken before the page is moved away below. The move passes on ownership but leaves the dialog
  // where it is, so the pointer still leads to its map.
  m_map = page->GetGsvCtrl();
  ABLEx::SurveyMapT options;
  options.Menu = buildingEntries;
  options.Selectable = GSV::ObjectTypeSetC{GSV::OT_Ifc};
  QTN_ASSERT(ABLEx::SetUpSurveyMap(*m_map, options));
  m_map->GetSelection()->SetMultiSelectionMode(true);
  ABLEx::GsvTool menu(m_map);
  menu.AddContextMenuItem(ABL::CMD_CLEAR_SELECTED_OBJECT, HostText(HOST_ClearSelectedObject));
  menu.AddContextMenuItem(ABL::CMD_CLEAR_SELECTED_OBJECTS, HostText(HOST_ClearSelectedObjects));
  // The log is offered in the menu and on FK3 only with the debug setting.
  if (model.GetConfigModel()->IsDebug()) {
    menu.AddContextMenuCommand(std::make_unique<LogIfcCommand>(m_map), L"_Log ifc", MENU_Log);
    SetFunctionKey(GUI::FK3, L" ", this);
  }
  AddDialog(1, std::move(page), true);
  SetFunctionKey(GUI::FK1, HostText(HOST_Continue), this);
  SetFunctionKey(GUI::SHFK2, HostText(HOST_View), this);
}

void DesignIfcController::OnF1Pressed() {
  IfcChoiceS choice = GetIfcChoice(*m_map);
  // Neither object nor face selected means the whole job. If the command returns false, the page
  // stays open for another try.
  choice.all = choice.IsEmpty();
  if (CmdCreateRefFromIfcs(m_model, choice).Execute()) Close(GUI::EC_KEY_CONT);
}
void DesignIfcController::OnF3Pressed() { LogIfcCommand(m_map).Execute(); }
void DesignIfcController::OnSHF2Pressed() { m_map->OnSHF2Pressed(); }
}
