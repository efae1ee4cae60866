#include "brannlib/survey/screen/ABLEx_ToolsMenu.h"

#include "app/HostNumbers.h"
#include "app/Registry.h"
#include "base/HostTexts.h"
#include "brannlib/run/UTLEx_ThisApp.h"
#include "gui/AppMgnt.h"
#include "measure/Setup.h"

namespace ABLEx {
namespace {
enum ItemT {
  MENU_TogglePointIdMode = 1,
  MENU_TwoFaceStore = 2,
  MENU_TwoFaceDist = 3,
  MENU_ResetBacksightPoint = 4,
  MENU_CheckBacksightPoint = 5
};
constexpr int DLG_Menu = 1;

// The controller runs the commands, so that apps can take part.
class MenuDialogC : public GUI::GraphMenuDialogC {
 protected:
  void OnItemSelected(int id) override { GetSubject().Notify(0, id); }
};

StringC GetPicture(int appId, const std::string& name) {
  return GUI::GetAppResourceUrl(appId, StringC("ToolsMenu/" + name + "_$SCALEFACTOR$.png"));
}

void RefreshToggle(ToolsMenuControllerC& menu, ABL::IdGeneratorC* ids) {
  if (!QTN_ASSERT(ids)) return;
  menu.RefreshItem(
      MENU_TogglePointIdMode, "IndividualPointIdRun",
      HostText(ids->GetPointIdMode() == ABL::PointIdModelC::PI_Running ? HOST_IndividualPointId : HOST_RunningPointId),
      std::make_shared<CmdTogglePointIdMode>(ids));
}
bool AllowsTwoFaces(const TBL::MeasurementC& measurement) {
  const int mode = measurement.GetSurveyModel()->GetMeasConfig().GetEDMMode();
  return mode < TPI::MeasDataC::EM_Tracking || mode > TPI::MeasDataC::EM_SyncTrack;
}
}

ToolsMenuControllerC::ToolsMenuControllerC(int appId)
    : m_appId(appId ? appId : int(UTLEx::ThisAppC::Id())),
      m_menu(AddDialog(DLG_Menu, std::make_unique<MenuDialogC>())) {
  m_menu->SetTitle(HostText(HOST_Tools));
  m_onChosen.Attach(m_menu->GetSubject());
  SetActiveDialog(DLG_Menu, false);
}

bool ToolsMenuControllerC::RefreshItem(int id, const char* picture, const StringC& text,
                                       std::shared_ptr<UTL::CommandI> command, bool offered) {
  m_menu->RemoveItem(id);
  m_commands.erase(id);
  if (!offered) return true;
  const std::string name = picture ? picture : "";
  const StringC icon = name.empty() ? StringC() : GetPicture(m_appId, name);
  const StringC focus = name.empty() ? StringC() : GetPicture(m_appId, name + "Focus");
  if (!QTN_ASSERT(m_menu->AddItem(icon, focus, text, {}, command.get(), id))) return false;
  m_commands[id] = std::move(command);
  return true;
}

int ToolsMenuControllerC::GetAppId() const { return m_appId; }
int ToolsMenuControllerC::GetSelectedId() const { return m_menu->GetSelectedItem(); }

void ToolsMenuControllerC::OnMenuItemSelected(int, int itemId) {
  const auto entry = m_commands.find(itemId);
  const auto command = entry == m_commands.end() ? nullptr : entry->second;
  if (command) command->Execute();
  Close(GUI::EC_KEY_CONT);
}

bool CmdTogglePointIdMode::Execute() { return m_ids && m_ids->TogglePointIdMode(); }
}

namespace TBLEx {
using namespace ABLEx;
using MeasT = TBL::MeasurementC;

bool CmdTwoFaceStore::Execute() {
  return m_measurement &&
         m_measurement->StartTwoFaceMeas(MeasT::TURN_ByItself, MeasT::FIRST_TakeShown, MeasT::MEAN_Store);
}
bool CmdTwoFaceDist::Execute() {
  return m_measurement && m_measurement->StartTwoFaceMeas(MeasT::TURN_ByItself, MeasT::FIRST_Measure, MeasT::MEAN_Show);
}
bool CmdResetBacksight::Execute() { return TBL::STP::SetupHelperC::ResetBacksight(); }
bool CmdCheckPoint::Execute() {
  auto screen = ABL::ControllerFactoryContainerC::Instance()->Create(ABL::CTL_CHECK_POINT);
  if (screen) screen->SetTitle(HostText(HOST_CheckBacksight));
  auto app = std::make_unique<GUI::SingleControllerAppC>();
  return screen && app->SetController(std::move(screen)) &&
         GUI::AppMgntC::Instance()->SetActiveApp(std::move(app), ABL::CMD_FUNC_CHECK_PT_ID);
}

void SurveyToolsController::RefreshTogglePointIdItem(ABL::IdGeneratorC* ids) { RefreshToggle(*this, ids); }
void SurveyToolsController::RefreshTwoFaceStoreItem(TBL::MeasurementC* measurement) {
  if (!QTN_ASSERT(measurement && measurement->GetSurveyModel())) return;
  const bool offered = AllowsTwoFaces(*measurement) && !(measurement->GetSurveyModel()->GetTwoFaceMode() & 1);
  RefreshItem(MENU_TwoFaceStore, "2Store", HostText(HOST_StoreInTwoFaces),
              std::make_shared<CmdTwoFaceStore>(measurement), offered);
}
void SurveyToolsController::RefreshTwoFaceDistItem(TBL::MeasurementC* measurement) {
  if (!QTN_ASSERT(measurement && measurement->GetSurveyModel())) return;
  RefreshItem(MENU_TwoFaceDist, "2Face", HostText(HOST_DistanceInTwoFaces),
              std::make_shared<CmdTwoFaceDist>(measurement), AllowsTwoFaces(*measurement));
}
void SurveyToolsController::RefreshResetBacksightPointItem() {
  RefreshItem(MENU_ResetBacksightPoint, "ResetBacksightPoint", HostText(HOST_ResetBacksight),
              std::make_shared<CmdResetBacksight>());
}
void SurveyToolsController::RefreshCheckBacksightPointItem() {
  RefreshItem(MENU_CheckBacksightPoint, "CheckBacksightPoint", HostText(HOST_CheckBacksight),
              std::make_shared<CmdCheckPoint>());
}
}

namespace GBLEx {
void SurveyToolsController::RefreshTogglePointIdItem(ABL::IdGeneratorC* ids) { ABLEx::RefreshToggle(*this, ids); }
}
