#include "MMR_Application.h"

#include "MMR_MainMenu.h"
#include "MMR_Texts.h"
#include "app/Registry.h"
#include "gui/AppMgnt.h"
#include "inverse/MMR_InverseController.h"
#include "setup/MMR_Setup.h"

namespace MMR {
namespace {
enum ControllerIdT { CTL_MainMenu = 1, CTL_SetupTrueNorth, CTL_SetupMagneticNorth, CTL_CogoInverse };
enum HostCommandT { CMD_KnownPointSetup = 783, CMD_Resection = 786, CMD_Survey = 10000 };
}

MapMeridianApplicationC::MapMeridianApplicationC()
    : m_commandEnd([this](int, int) {
        m_commandEnd.Detach();
        SetActiveController(CTL_MainMenu, true);
      }) {
  SetApplId(MMR_APP_ID);
}

MapMeridianApplicationC::~MapMeridianApplicationC() = default;

void MapMeridianApplicationC::OnInitApplication() {
  auto* pModel = new MmrModelC;
  QTN_ASSERT(SetModel(pModel));
  QTN_ASSERT(AddController(CTL_MainMenu, std::make_unique<MainMenuControllerC>(pModel), false));
  SetActiveController(CTL_MainMenu, true);
  ApplicationC::OnInitApplication();
}

template <class ControllerT>
void MapMeridianApplicationC::Run(int id) {
  QTN_ASSERT(AddController(id, std::make_unique<ControllerT>(dynamic_cast<MmrModelC*>(GetModel())), false));
  QTN_ASSERT(SetActiveController(id, true));
}

void MapMeridianApplicationC::RunHostCommand(int command) {
  if (ABL::CommandFactoryContainerC::Instance()->ExecuteCommand(command))
    m_commandEnd.Attach(GUI::AppMgntC::Instance()->GetAppClosedSubject());
  else
    SetActiveController(CTL_MainMenu, true);
}

void MapMeridianApplicationC::OnMenuEntry(int entry) {
  MmrModelC& model = dynamic_cast<MmrModelC&>(*GetModel());
  switch (entry) {
    case MENU_SetupGrid:
      model.setupType = SETUP_KnownPoint;
      return RunHostCommand(CMD_KnownPointSetup);
    case MENU_SetupResection:
      model.setupType = SETUP_Resection;
      return RunHostCommand(CMD_Resection);
    case MENU_Survey:
      return RunHostCommand(CMD_Survey);
    case MENU_SetupTrueNorth:
      model.setupType = SETUP_TrueNorth;
      return Run<SetupControllerC>(CTL_SetupTrueNorth);
    case MENU_SetupCompass:
      model.setupType = SETUP_MagneticNorth;
      return Run<SetupControllerC>(CTL_SetupMagneticNorth);
    case MENU_Inverse:
      return Run<CogoInverseControllerC>(CTL_CogoInverse);
    default:
      Close(-1);
  }
}

void MapMeridianApplicationC::OnActiveControllerClosed(int id, int result) {
  if (id == CTL_MainMenu) return OnMenuEntry(result);
  RemoveController(id);
  QTN_ASSERT(SetActiveController(CTL_MainMenu, true));
}

namespace {
const ABL::ApplicationCommandFactoryC<MapMeridianApplicationC, MMR_APP_ID> s_factory;
}
}

extern "C" __attribute__((visibility("default"))) int Start15061(int, int) {
  return ABL::RunApplication(std::make_unique<MMR::MapMeridianApplicationC>(),
                             std::make_unique<ABL::DefaultExecuteTesterC>(), MMR::MMR_APP_ID);
}
