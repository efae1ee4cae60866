#include "MMR_MainMenu.h"
#include "MMR_Model.h"
#include "MMR_Texts.h"
#include "app/HostNumbers.h"
#include "app/Registry.h"
#include "app/StandardApp.h"
#include "brannlib/run/BRANN_App.h"
#include "gui/AppMgnt.h"
#include "inverse/MMR_InverseController.h"
#include "measure/Setup.h"
#include "setup/MMR_Setup.h"

namespace MMR {
namespace {
enum ControllerIdT { CTL_MainMenu = 1, CTL_SetupTrueNorth, CTL_SetupMagneticNorth, CTL_CogoInverse };
}

// Orients the total station against grid, true or magnetic north, and computes azimuths between job points.
class MapMeridianApplicationC : public ABL::StandardAppC {
 public:
  MapMeridianApplicationC() : StandardAppC(MMR_APP_ID) { QTN_ASSERT(SetModel(m_model.Get())); }

  void OnInitApplication() override {
    StandardAppC::OnInitApplication();
    ShowMenu();
  }

  void OnActiveControllerClosed(int id, int result) override {
    if (id == CTL_MainMenu) return OnMenuEntry(result);
    RemoveController(id);
    ShowMenu();
  }

 private:
  void ShowMenu() {
    QTN_ASSERT(Run(CTL_MainMenu, [this] { return std::make_unique<MainMenuControllerC>(m_model.Get()); }));
  }
  template <class ControllerT>
  void Show(int id) {
    QTN_ASSERT(Run(id, [this] { return std::make_unique<ControllerT>(m_model.Get()); }));
  }
  void OnMenuEntry(int entry);
  void ShowSetup(int id);
  void RunHostCommand(int command);  // the menu comes back when it has ended

  Ptr<MmrModelC> m_model{new MmrModelC};
  OBS::ObserverC m_commandEnd{[this](int, int) {
    m_commandEnd.Detach();
    ShowMenu();
  }};
};

void MapMeridianApplicationC::RunHostCommand(int command) {
  if (ABL::CommandFactoryContainerC::Instance()->ExecuteCommand(command))
    m_commandEnd.Attach(GUI::AppMgntC::Instance()->GetAppClosedSubject());
  else
    ShowMenu();
}

void MapMeridianApplicationC::ShowSetup(int id) {
  if (TBL::STP::SetupHelperC::MayBegin()) return Show<SetupControllerC>(id);
  ABL::TellToCloseApps(MMR_APP_ID);
  ShowMenu();
}

void MapMeridianApplicationC::OnMenuEntry(int entry) {
  switch (entry) {
    case MENU_SetupGrid:
      m_model->setupType = SETUP_KnownPoint;
      return RunHostCommand(ABL::CMD_SETUP_KNOWN_POINT);
    case MENU_SetupResection:
      m_model->setupType = SETUP_Resection;
      return RunHostCommand(ABL::CMD_RESECTION);
    case MENU_Survey:
      return RunHostCommand(ABL::CMD_SURVEY);
    case MENU_SetupTrueNorth:
      m_model->setupType = SETUP_TrueNorth;
      return ShowSetup(CTL_SetupTrueNorth);
    case MENU_SetupCompass:
      m_model->setupType = SETUP_MagneticNorth;
      return ShowSetup(CTL_SetupMagneticNorth);
    case MENU_Inverse:
      return Show<CogoInverseControllerC>(CTL_CogoInverse);
    default:
      Close(-1);
  }
}
}

BRANN_APP(MMR::MapMeridianApplicationC, 15061, "MapMeridian")
