#include "MIG_Texts.h"
#include "app/Registry.h"
#include "app/StandardApp.h"
#include "app/SystemState.h"
#include "brannlib/pages/GUIEx_Menus.h"
#include "brannlib/run/BRANN_App.h"
#include "config/MIG_Config.h"
#include "gui/Config.h"
#include "model/MIG_Catalogue.h"
#include "model/MIG_Import.h"
#include "setup/MIG_SetupMenu.h"

namespace MIG {
// Underground, with pegs in the roof: set up below one, carry them on, mark the slope of the drive.
class MiningAppC : public ABL::StandardAppC {
 public:
  MiningAppC() : StandardAppC(MIG_APP_ID) { AddActivateListener(std::make_unique<ABL::LockActiveMeasSysC>()); }

  void OnInitApplication() override {
    StandardAppC::OnInitApplication();
    QTN_ASSERT(m_model->ReadPegs());
    GUI::ConfigC::Instance()->SetCoordinateOrder(m_allowed->FormatGrid);
    Show(CTL_MainMenu);
  }

  void OnActiveControllerClosed(int id, int result) override {
    StandardAppC::OnActiveControllerClosed(id, result);
    if (result == GUI::EC_KEY_QUIT) return;
    const bool isMenu = dynamic_cast<GUIEx::GraphMenuControllerC*>(GetController(id));
    if (isMenu && result == GUI::EC_KEY_CONT)
      return Show(dynamic_cast<GUIEx::GraphMenuControllerC&>(*GetController(id)).GetSelectedItem());
    if (id == CTL_MainMenu) {
      Close(result);
      return;
    }
    RemoveController(id);
    Show(GetNext(id, result));
  }

 private:
  // The entries of the menus have the ids of what they open.
  enum ControllerIdT {
    CTL_MainMenu = 0,
    CTL_PegSurvey = WF_PegSurvey,
    CTL_LinePeg = WF_LinePeg,
    CTL_GradesAndOffsets = WF_GradesAndOffsets,
    CTL_GradesAndOffsetsMenu = 4,
    CTL_Grades = WF_Grades,
    CTL_Offsets = WF_Offsets,
    CTL_DataManagerMenu = 8,
    CTL_SettingsMenu = 9,
    CTL_Tolerances = 10,
    CTL_ImportPegPoints = WF_Import,
    CTL_ViewEditPegPoints = WF_Edit,
    CTL_RestrictAccess = 13,
    CMD_ExportWithStyleSheet = 14056,
    CMD_ExportWithFormatFile = 700
  };

  // Where the user goes when a screen has closed.
  int GetNext(int id, int) const {
    switch (id) {
      case CTL_Tolerances:
      case CTL_RestrictAccess:
        return CTL_SettingsMenu;
      case CTL_ImportPegPoints:
      case CTL_ViewEditPegPoints:
        return CTL_DataManagerMenu;
      default:
        return CTL_MainMenu;
    }
  }

  void Show(int id) {
    if (id == CMD_ExportWithStyleSheet || id == CMD_ExportWithFormatFile) {
      Show(CTL_DataManagerMenu);  // it is there again when the export ends
      ABL::CommandFactoryContainerC::Instance()->ExecuteCommand(id);
      return;
    }
    QTN_ASSERT(Run(id, [=, this] { return Create(id); }));
  }

  ScreenT Create(int id) {
    using MenuT = GUIEx::GraphMenuControllerC;
    using EntriesT = std::vector<MenuT::EntryT>;
    switch (id) {
      case CTL_MainMenu:
        return std::make_unique<MenuT>(MIG_APP_ID, Text(T_MIG_MINING),
                                       EntriesT{{CTL_PegSurvey, Text(MT_MIG_PEG_SURVEY), "PegSurvey"},
                                                {CTL_LinePeg, Text(MT_MIG_LINE_PEG), "LinePeg"},
                                                {CTL_DataManagerMenu, Text(MT_MIG_DATA_MANAGER), "DataManager"},
                                                {CTL_SettingsMenu, Text(MT_MIG_SETTINGS), "Settings"}});
      case CTL_DataManagerMenu:
        return std::make_unique<MenuT>(
            MIG_APP_ID, Text(T_MIG_DATA_MANAGER),
            EntriesT{{CTL_ViewEditPegPoints, Text(MT_MIG_VIEW_EDIT_PEG_POINTS), "ViewAndEditPoints"},
                     {CTL_ImportPegPoints, Text(MT_MIG_IMPORT_PEG_POINTS), "ImportPoints"},
                     {CMD_ExportWithStyleSheet, Text(MT_MIG_EXPORT_ASCII), "StylesheetExporter"},
                     {CMD_ExportWithFormatFile, Text(MT_MIG_FORMAT_FILE_EXPORTER), "FormatFileExporter"}});
      case CTL_SettingsMenu:
        return std::make_unique<MenuT>(MIG_APP_ID, Text(T_MIG_SETTINGS),
                                       EntriesT{{CTL_Tolerances, Text(MT_MIG_TOLERANCES), "Tolerances"},
                                                {CTL_RestrictAccess, Text(MT_MIG_RESTRICT_ACCESS), "RestrictAccess"}});
      case CTL_PegSurvey:
      case CTL_LinePeg:
        m_model->BeginWorkflow(WorkflowT(id));
        return MakeSetupMenuController(*m_model, *m_allowed, m_catalogue);
      case CTL_Tolerances:
        return MakeConfigController(m_model->GetConfig(), *m_allowed, CM_Settings);
      case CTL_RestrictAccess:
        return std::make_unique<UserRestrictControllerC>(*m_allowed);
      case CTL_ImportPegPoints:
        m_model->BeginWorkflow(WF_Import);
        return MakeImportController(m_catalogue, *m_model);
      case CTL_ViewEditPegPoints:
        m_model->BeginWorkflow(WF_Edit);
        return std::make_unique<ABLEx::DataMngPointTabbedControllerC>(m_catalogue);
      default:
        return nullptr;
    }
  }

  const Ptr<ModelC> m_model{new ModelC};
  const Ptr<UserRestrictModelC> m_allowed{new UserRestrictModelC};
  PegCatalogueC m_catalogue{*m_model, *m_allowed};
};
}

BRANN_APP(MIG::MiningAppC, 15045, "MIG_Mining")
