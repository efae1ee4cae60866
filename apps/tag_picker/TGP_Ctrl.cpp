#include "TGP_Ctrl.h"

#include "TGP_Texts.h"
#include "brannlib/pages/GUIEx_Menus.h"
#include "gui/Menu.h"
#include "gui/Message.h"
#include "procedure/TGP_Procedure.h"

namespace TGP {
namespace {
constexpr int EVENT_MenuChosen = GUI::CE_MenuChosen, MSG_Procedure = 8007;
}

TGPControllerC::TGPControllerC(TGPModelC* model)
    : m_model(model), m_path(model->codeFile.GetName()), m_chosen(this, &TGPControllerC::OnMenuSelectionDone) {
  SetTextApplId(TGP_APP_ID);
}

void TGPControllerC::OnInitController() {
  ConfigModelC& config = m_model->GetConfigModel();
  const NextMenuT next = m_model->next.menu != 0 ? m_model->next : config.startNext;
  m_model->next = {};
  if (std::exchange(config.startNext, {}).menu != 0) QTN_ASSERT(config.Store());
  AddMenuDialog(MAIN_MENU, next.menu == -1 ? next.selection : 0);
  if (next.menu > 0) AddMenuDialog(next.menu, next.selection);
  ControllerC::OnInitController();
}

const std::vector<MenuEntryC>* TGPControllerC::GetEntries(int menu) const {
  return menu == MAIN_MENU ? &m_model->codeFile.GetMainMenu() : m_model->codeFile.GetSubMenu(menu);
}

bool TGPControllerC::AddMenuDialog(int menu, int selection) {
  const auto* entries = GetEntries(menu);
  if (!entries || m_menus.size() >= MAX_DEPTH) return false;
  const int level = int(m_menus.size()) + 1;
  GUI::BaseDialogC* dialog;
  if (m_model->GetConfigModel().menuKind == MENU_Graphical) {
    auto* graphical = AddDialog(level, std::make_unique<GUI::GraphMenuDialogC>());
    dialog = graphical;
    for (size_t i = 0; i < entries->size(); ++i) {
      const StringC picture = (*entries)[i].isSubMenu ? L"TgpMenu/TgpMenu" : L"TgpMenu/Coding";
      graphical->AddItem(GUI::GetAppResourceUrl(TGP_APP_ID, picture + L"_$SCALEFACTOR$.png"),
                         GUI::GetAppResourceUrl(TGP_APP_ID, picture + L"Focus_$SCALEFACTOR$.png"),
                         (*entries)[i].description, {}, nullptr, int(i) + 1);
    }
    if (selection > 0) graphical->SetSelection(selection);
    m_chosen.Attach(graphical->GetSubject());
  } else {
    auto* numbered = AddDialog(level, std::make_unique<GUIEx::MenuDialog>(TGP_APP_ID));
    dialog = numbered;
    for (size_t i = 0; i < entries->size(); ++i) numbered->AddItem((*entries)[i].description, int(i) + 1);
    if (selection > 0) numbered->SelectItem(selection);
    m_chosen.Attach(numbered->GetEventSubject());
  }
  dialog->SetTitle(m_path);
  m_menus.push_back(menu);
  return SetActiveDialog(level);
}

void TGPControllerC::AddInputDialog(int procedure) {
  auto commands = m_model->codeFile.ReadCommands(procedure);
  if (!commands) return RefuseEntry();
  const int level = int(m_menus.size()) + 1;
  auto* dialog = AddDialog(level, std::make_unique<TGPDialogC>(m_model.Get(), std::move(*commands), m_path));
  if (QTN_ASSERT(dialog)) QTN_ASSERT(SetActiveDialog(level));
}

void TGPControllerC::RefuseEntry() const {
  GUI::ShowMessage(GUI::MessageDialogC::MT_Question, MSG_Procedure, Text(M_TGP_ERR7));
}

void TGPControllerC::OnMenuSelectionDone(int event, int number) {
  const auto* entries = m_menus.empty() ? nullptr : GetEntries(m_menus.back());
  if (event != EVENT_MenuChosen || !entries || number < 1 || size_t(number) > entries->size()) return;
  const MenuEntryC entry = (*entries)[size_t(number) - 1];
  m_path = entry.description;
  if (!entry.isSubMenu)
    AddInputDialog(entry.call);
  else if (entry.call == MAIN_MENU || !AddMenuDialog(entry.call, 0))
    RefuseEntry();
}

void TGPControllerC::OnActiveDialogClosed(int id, int result) {
  ControllerC::OnActiveDialogClosed(id, result);
  if (result == GUI::EC_KEY_QUIT) {
    Close(result);
    return;
  }
  RemoveDialog(id);
  if (size_t(id) <= m_menus.size()) m_menus.resize(size_t(id) - 1);  // else it was a procedure
  if (id == 1)
    Close(result);
  else
    QTN_ASSERT(SetActiveDialog(id - 1));
}
}
