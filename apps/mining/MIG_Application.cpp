#include "MIG_Texts.h"
#include "app/HostNumbers.h"
#include "brannlib/pages/GUIEx_MenuApp.h"
#include "brannlib/pages/GUIEx_Menus.h"
#include "brannlib/run/BRANN_App.h"
#include "brannlib/survey/instrument/TBLEx_FirstFace.h"
#include "brannlib/survey/instrument/TBLEx_MeasConfigGuard.h"
#include "config/MIG_Config.h"
#include "gui/Config.h"
#include "gui/Message.h"
#include "model/MIG_Catalogue.h"
#include "model/MIG_Import.h"
#include "setout/MIG_Survey.h"
#include "setup/MIG_SetupMenu.h"

namespace MIG {
namespace {
// What can be done from a stored setup. Leaving gives it up.
class GradesAndOffsetsMenuC : public GUIEx::GraphMenuControllerC {
 public:
  GradesAndOffsetsMenuC(SetupModelC& setup, const std::vector<EntryT>& entries)
      : GraphMenuControllerC(MIG_APP_ID, Text(T_MIG_GRADES_AND_OFFSETS), entries), m_setup(setup) {}
  bool ConfirmClose(bool esc) override {
    constexpr int question = 8000;
    if (!GraphMenuControllerC::ConfirmClose(esc)) return false;
    if (!esc) return true;
    if (!GUI::Ask(question, Text(M_MIG_GRADE_AND_OFFSETS_CONFIRM))) return false;
    m_setup.ForgetStored();
    return true;
  }

 private:
  SetupModelC& m_setup;
};
}

// Underground, with pegs in the roof: set up below one, carry them on, mark the slope of the drive.
class MiningAppC : public GUIEx::MenuAppC {
 public:
  // Reflectors hang from their pegs, each as the last one did. Outside they stand on the user's pole.
  MiningAppC() : MenuAppC(MIG_APP_ID) {
    AddActivateListener(std::make_unique<TBLEx::OwnMeasConfigC>(TBLEx::MeasConfigGuardC::ReflectorHeight));
  }

  void OnInitApplication() override {
    MenuAppC::OnInitApplication();
    QTN_ASSERT(m_model->ReadPegs());
    GUI::ConfigC::Instance()->SetCoordinateOrder(m_allowed->FormatGrid);
    Show(CTL_MainMenu);
  }
  void OnJobEdited() override { m_model->OnJobEdited(); }
  // Grades and offsets need a stored setup, which ends with the app.
  bool LosesSights() const override { return HoldsJob() || m_model->GetSetup().GetStored(); }
  bool HoldsJob() const override { return m_model->GetSetup().IsBeingMeasured(); }
  StringC GetQuitQuestion() const override {
    return Text(HoldsJob() ? M_MIG_CANCEL_CURRENT_TRAVERSE_MEAS : M_MIG_GRADE_AND_OFFSETS_CONFIRM);
  }
  void OnApplicationClosed(int result) override {
    m_firstFace.TurnBack();
    MenuAppC::OnApplicationClosed(result);
  }

 private:
  enum ControllerIdT {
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
    CTL_RestrictAccess = 13
  };

  // Where the user goes when a screen has closed. While a setup counts, all its work begins at the menu for it.
  int GetNext(int id, int result) const override {
    const bool hasSetup = m_model->GetSetup().GetStored();
    switch (id) {
      case CTL_PegSurvey:
      case CTL_LinePeg:
      case CTL_GradesAndOffsets:
        return result == GUI::EC_KEY_CONT ? CTL_GradesAndOffsetsMenu : CTL_MainMenu;
      case CTL_Grades:
      case CTL_Offsets:
        return hasSetup ? CTL_GradesAndOffsetsMenu : CTL_MainMenu;
      case CTL_Tolerances:
      case CTL_RestrictAccess:
        return CTL_SettingsMenu;
      case CTL_ViewEditPegPoints:
        return hasSetup ? CTL_GradesAndOffsetsMenu : CTL_DataManagerMenu;
      case CTL_ImportPegPoints:
        return CTL_DataManagerMenu;
      default:
        return CTL_MainMenu;
    }
  }

  ScreenT Create(int id) override {
    using MenuT = GUIEx::GraphMenuControllerC;
    using EntriesT = std::vector<MenuT::EntryT>;
    switch (id) {
      case CTL_MainMenu:
        return std::make_unique<MenuT>(
            MIG_APP_ID, Text(T_MIG_MINING),
            EntriesT{{CTL_PegSurvey, Text(MT_MIG_PEG_SURVEY), "PegSurvey"},
                     {CTL_LinePeg, Text(MT_MIG_LINE_PEG), "LinePeg"},
                     {CTL_GradesAndOffsets, Text(MT_MIG_GRADES_AND_OFFSETS), "GradesAndOffsets"},
                     {CTL_Offsets, Text(MT_MIG_OFFSETS), "Offsets"},
                     {CTL_DataManagerMenu, Text(MT_MIG_DATA_MANAGER), "DataManager"},
                     {CTL_SettingsMenu, Text(MT_MIG_SETTINGS), "Settings"}});
      case CTL_DataManagerMenu:
        return std::make_unique<MenuT>(
            MIG_APP_ID, Text(T_MIG_DATA_MANAGER),
            EntriesT{{CTL_ViewEditPegPoints, Text(MT_MIG_VIEW_EDIT_PEG_POINTS), "ViewAndEditPoints"},
                     {CTL_ImportPegPoints, Text(MT_MIG_IMPORT_PEG_POINTS), "ImportPoints"},
                     {ABL::CMD_EXPORT_STYLE_SHEET, Text(MT_MIG_EXPORT_ASCII), "StylesheetExporter"},
                     {ABL::CMD_EXPORT_FORMAT_FILE, Text(MT_MIG_FORMAT_FILE_EXPORTER), "FormatFileExporter"}});
      case CTL_SettingsMenu:
        return std::make_unique<MenuT>(MIG_APP_ID, Text(T_MIG_SETTINGS),
                                       EntriesT{{CTL_Tolerances, Text(MT_MIG_TOLERANCES), "Tolerances"},
                                                {CTL_RestrictAccess, Text(MT_MIG_RESTRICT_ACCESS), "RestrictAccess"}});
      case CTL_GradesAndOffsetsMenu:
        return std::make_unique<GradesAndOffsetsMenuC>(
            m_model->GetSetup(),
            EntriesT{{CTL_Grades, Text(MT_MIG_GRADES), "Grades"},
                     {CTL_Offsets, Text(MT_MIG_OFFSETS), "Offsets"},
                     {CTL_ViewEditPegPoints, Text(MT_MIG_VIEW_EDIT_PEG_POINTS), "ViewAndEditPoints"}});
      case CTL_PegSurvey:
      case CTL_LinePeg:
      case CTL_GradesAndOffsets:
        m_model->BeginWorkflow(WorkflowT(id));
        return MakeSetupMenuController(*m_model, *m_allowed, m_catalogue);
      case CTL_Grades:
        return CreateGrades();
      case CTL_Offsets:
        m_model->BeginWorkflow(WF_Offsets);
        return MakeOffsetsSurvey(*m_model, *m_allowed);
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

  // The slope of the setup, until the user enters another.
  ScreenT CreateGrades() {
    m_model->BeginWorkflow(WF_Grades);
    const SetupT* setup = m_model->GetSetup().GetStored();
    if (!QTN_ASSERT(setup)) return nullptr;
    const auto grade = MakePtr<GradeModelC>();
    grade->SetDefinedGrade(setup->GetForesightGrade(), false);
    return MakeGradeDefineController(grade, setup->GetForesightGrade(), [this, grade]() -> ScreenT {
      const SetupT* stored = m_model->GetSetup().GetStored();
      return stored && grade->SetLine(*stored) ? MakeGradesSurvey(*m_model, *m_allowed, grade) : nullptr;
    });
  }

  const TBLEx::FirstFaceC m_firstFace;
  const Ptr<ModelC> m_model{new ModelC};
  const Ptr<UserRestrictModelC> m_allowed{new UserRestrictModelC};
  PegCatalogueC m_catalogue{*m_model, *m_allowed};
};
}

BRANN_APP(MIG::MiningAppC, 15045, "MIG_Mining")
