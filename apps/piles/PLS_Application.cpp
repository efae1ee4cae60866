#include "PLS_Texts.h"
#include "app/HostNumbers.h"
#include "brannlib/pages/GUIEx_MenuApp.h"
#include "brannlib/pages/GUIEx_Menus.h"
#include "brannlib/run/BRANN_App.h"
#include "check/PLS_CheckController.h"
#include "model/PLS_Catalogue.h"
#include "model/PLS_DatabaseHelper.h"
#include "model/PLS_Import.h"
#include "stakeout/PLS_Stakeout.h"

namespace PLS {
// Piles from their design to the check after driving: import, stake, measure, compare.
class PilesAppC : public GUIEx::MenuAppC {
 public:
  PilesAppC() : MenuAppC(PLS_APP_ID) {}

  void OnInitApplication() override {
    MenuAppC::OnInitApplication();
    QTN_ASSERT(m_model->ReadDesignPiles());
    Show(CTL_MainMenu);
  }
  void OnJobEdited() override { m_model->OnJobEdited(); }
  bool LosesSights() const override {
    const auto* check = dynamic_cast<const SelectPileMethodControllerC*>(GetController(CTL_CheckPiles));
    return check && check->HasPoints();
  }
  StringC GetQuitQuestion() const override { return Text(M_PLS_EXIT_RESULTS_WIHOUT_STORE); }
  bool UsesDataJob() const override { return true; }

 private:
  enum ControllerIdT {
    CTL_DataManagerMenu = 1,
    CTL_StakePiles = 2,
    CTL_CheckPiles = 3,
    CTL_EditDesignPiles = 4,
    CTL_ImportPiles = 5,
    CMD_ExportData = ABL::CMD_EXPORT_STYLE_SHEET
  };

  int GetNext(int id, int) const override {
    return id == CTL_EditDesignPiles || id == CTL_ImportPiles ? CTL_DataManagerMenu : CTL_MainMenu;
  }

  ScreenT Create(int id) override {
    using MenuT = GUIEx::GraphMenuControllerC;
    using EntriesT = std::vector<MenuT::EntryT>;
    switch (id) {
      case CTL_MainMenu:
        return std::make_unique<MenuT>(PLS_APP_ID, Text(T_PLS_TITLE),
                                       EntriesT{{CTL_StakePiles, Text(EPMT_PLS_STAKE_PILES), "StakePiles"},
                                                {CTL_CheckPiles, Text(EPMT_PLS_CHECK_PILES), "CheckPiles"},
                                                {CTL_DataManagerMenu, Text(EPMT_PLS_DATA_MANAGER), "DataManager"}});
      case CTL_DataManagerMenu:
        return std::make_unique<MenuT>(
            PLS_APP_ID, Text(T_PLS_DATA_MANAGER),
            EntriesT{{CTL_EditDesignPiles, Text(EPMT_PLS_EDIT_DESIGN_PILES), "ViewAndEditPiles"},
                     {CTL_ImportPiles, Text(EPMT_PLS_IMPORT_PILES), "ImportPiles"},
                     {CMD_ExportData, Text(EPMT_PLS_EXPORT_DATA), "StylesheetExporter"}});
      case CTL_StakePiles:
        m_model->BeginTask(TASK_Stake);
        return std::make_unique<TpsStakeoutControllerC>(*m_model, m_catalogue);
      case CTL_CheckPiles:
        m_model->BeginTask(TASK_Check);
        return std::make_unique<SelectPileMethodControllerC>(*m_model, m_catalogue);
      case CTL_EditDesignPiles: {
        m_model->BeginTask(TASK_Edit);
        m_model->RestoreDesignPile();
        auto list = std::make_unique<ABLEx::DataMngPointTabbedControllerC>(m_catalogue);
        list->GetTableDlg()->SelectPoint(m_model->GetDesignPoint());  // it stays the current one
        return list;
      }
      case CTL_ImportPiles:
        m_model->BeginTask(TASK_Import);
        return MakeImportController(m_catalogue, *m_model);
      default:
        return nullptr;
    }
  }

  const Ptr<ModelC> m_model{new ModelC(MakePtr<PilesConfigModelC>())};
  PileCatalogueC m_catalogue{*m_model};
};
}

BRANN_APP(PLS::PilesAppC, 15054, "PLS_Piles")
