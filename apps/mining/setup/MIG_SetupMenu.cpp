#include "setup/MIG_SetupMenu.h"

#include "MIG_Texts.h"
#include "app/Registry.h"
#include "brannlib/pages/GUIEx_Menus.h"
#include "config/MIG_Config.h"
#include "measure/Setup.h"

namespace MIG {
namespace {
enum EntryT { DLG_Menu = 1, ITEM_View = 1, ITEM_Select = 2, ITEM_Start = 3 };
struct TextsS {
  TextTokenT title, info, start;
};
TextsS GetTexts(WorkflowT workflow) {
  switch (workflow) {
    case WF_PegSurvey:
      return {T_MIG_PEG_SURVEY, L_MIG_PEG_SURVEY_INFO, P_MIG_START_PEG_SURVEY};
    case WF_LinePeg:
      return {T_MIG_LINE_PEG, L_MIG_LINE_PEG_INFO, P_MIG_START_LINE_PEG};
    default:
      return {T_MIG_GRADES_AND_OFFSETS, L_MIG_GRADES_AND_OFFSETS_INFO, P_MIG_START_GRADES_AND_OFFSETS};
  }
}

class SetupMenuControllerC : public GUI::ControllerC {
 public:
  SetupMenuControllerC(ModelC& model, const UserRestrictModelC& allowed, ABLEx::PointCatalogueI& pegs)
      : m_model(model), m_allowed(allowed), m_pegs(pegs) {}

  void OnInitController() override {
    const TextsS texts = GetTexts(m_model.GetWorkflow());
    SetTitle(Text(texts.title));
    auto menu = std::make_unique<GUIEx::RadioButtonMenuDialog>();
    menu->AddCtrl(std::make_unique<GUI::TextCtrlC>())->SetText(Text(texts.info));
    menu->AddItem(Text(P_MIG_VIEW_CURRENT_TOLERANCES), ITEM_View);
    menu->AddItem(Text(P_MIG_SELECT_TOLERANCES), ITEM_Select);
    menu->AddItem(Text(texts.start), ITEM_Start);
    m_profile = GUI::AddOutput(*menu, GUI::ComboLineCtrlC::IC_String, Text(P_MIG_CURRENT_PROFILE_TOLERANCE));
    m_onMenu.Attach(menu->GetSubject());
    menu->SelectItem(ITEM_Start);
    AddDialog(DLG_Menu, std::move(menu));
    SetActiveDialog(DLG_Menu, false);
    ShowProfile();
    ControllerC::OnInitController();
  }

  void OnActiveControllerClosed(int id, int result) override {
    ControllerC::OnActiveControllerClosed(id, result);
    RemoveController(id);
    ShowProfile();
    if (id == ITEM_Start && result == GUI::EC_KEY_CONT) Close(result);
  }

 private:
  void ShowProfile() {
    m_profile->GetStringInputCtrl()->SetString(GetProfileName(m_model.GetConfig().SelectedProfile));
  }
  void OnMenu(int event, int item) {
    if (event != GUIEx::MENU_Confirmed) return;
    if (item == ITEM_Start && !TBL::STP::SetupHelperC::MayBegin()) return ABL::TellToCloseApps(MIG_APP_ID);
    QTN_ASSERT(Run(item, [this, item]() -> std::unique_ptr<GUI::ControllerC> {
      if (item == ITEM_Start) return MakeSetupInputController(m_model, m_allowed, m_pegs);
      const WorkflowT workflow = m_model.GetWorkflow();
      return MakeConfigController(m_model.GetConfig(), m_allowed, item == ITEM_View ? CM_View : CM_Select,
                                  workflow != WF_GradesAndOffsets, workflow == WF_LinePeg);
    }));
  }
  ModelC& m_model;
  const UserRestrictModelC& m_allowed;
  ABLEx::PointCatalogueI& m_pegs;
  GUI::ComboLineCtrlC* m_profile = nullptr;
  OBS::ObserverC m_onMenu{this, &SetupMenuControllerC::OnMenu};
};
}

std::unique_ptr<GUI::ControllerC> MakeSetupMenuController(ModelC& model, const UserRestrictModelC& allowed,
                                                          ABLEx::PointCatalogueI& pegs) {
  return std::make_unique<SetupMenuControllerC>(model, allowed, pegs);
}
}
