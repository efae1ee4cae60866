#include "brannlib/pages/GUIEx_Menus.h"

#include "base/Archive.h"
#include "base/HostTexts.h"
#include "gui/Declarative.h"
#include "gui/Menu.h"

namespace GUIEx {
namespace {
constexpr int MENU_ACTIVATED = 2000;
constexpr unsigned CHOICE_VERSION = 1;
constexpr GUI::Key RETURN = 0x01000004, ENTER = 0x01000005;
const auto hasId = [](int id) { return [id](const GUI::CtrlC* item) { return item->GetId() == id; }; };
}

// ---- RadioButtonMenuDialog

RadioButtonMenuDialog::RadioButtonMenuDialog(bool closeOnF1) : m_closeOnF1(closeOnF1) {}
OBS::SubjectC& RadioButtonMenuDialog::GetSubject() { return m_subject; }

GUI::RadioButtonCtrlC* RadioButtonMenuDialog::AddItem(const StringC& text, int id) {
  auto* item = AddCtrl(std::make_unique<GUI::RadioButtonCtrlC>(text, id));
  if (!item) return nullptr;
  item->SetId(id);
  m_observer.Attach(item->GetSubject());
  m_items.push_back(item);
  return item;
}

GUI::RadioButtonCtrlC* RadioButtonMenuDialog::Find(int id) const {
  const auto found =
      std::find_if(m_items.begin(), m_items.end(), [id](const auto* item) { return item->GetRadioValue() == id; });
  return found == m_items.end() ? nullptr : *found;
}

int RadioButtonMenuDialog::GetSelectedId() const {
  return m_items.empty() ? -1 : m_items.front()->GetSelectedSibling();
}

bool RadioButtonMenuDialog::SelectItem(int id) {
  GUI::RadioButtonCtrlC* item = Find(id);
  if (!item || !item->IsEnabled() || item->IsHidden() || !item->SetSelectedSibling(id)) return false;
  item->SetFocus();
  return true;
}

void RadioButtonMenuDialog::SelectFirst() {
  for (const auto* item : m_items) {
    if (SelectItem(item->GetRadioValue())) break;
  }
}

bool RadioButtonMenuDialog::EnableItem(int id, bool enabled) {
  GUI::RadioButtonCtrlC* item = Find(id);
  if (item) item->SetEnabled(enabled);
  return item;
}

void RadioButtonMenuDialog::ShowItem(int id, bool shown) {
  GUI::RadioButtonCtrlC* item = Find(id);
  if (!QTN_ASSERT(item)) return;
  item->SetHidden(!shown);
  if (!shown && GetSelectedId() == id) SelectFirst();
}

void RadioButtonMenuDialog::RememberChoice(unsigned appId, unsigned key, int exitId) {
  m_appId = appId;
  m_key = key;
  m_exitId = exitId;
}

bool RadioButtonMenuDialog::Restore() {
  if (m_key == 0) return false;
  CPI::SystemArchiveC archive(m_appId, m_key);
  unsigned long version = 0;
  int id = -1;
  return archive.Open() && archive.GetVersionNumber(&version) && version == CHOICE_VERSION && archive.Read(id) &&
         SelectItem(id);
}

void RadioButtonMenuDialog::Store() {
  if (m_key == 0 || GetSelectedId() == m_exitId) return;
  CPI::SystemArchiveC archive(m_appId, m_key);
  archive.SetVersionNumber(CHOICE_VERSION);
  archive.Write(GetSelectedId());
  QTN_ASSERT(archive.Store());
}

void RadioButtonMenuDialog::OnInitDialog() {
  SetFunctionKey(GUI::FK1, HostText(HOST_Continue), this);
  if (!Restore() && GetSelectedId() == -1) SelectFirst();
  StandardDialogC::OnInitDialog();
}

void RadioButtonMenuDialog::OnDialogActivated() {
  StandardDialogC::OnDialogActivated();
  m_subject.Notify(MENU_Shown, 0);
}

void RadioButtonMenuDialog::OnItem(int event, int id) {
  if (event == GUI::CE_RadioChanged && id == GetSelectedId()) m_subject.Notify(MENU_Chosen, id);
}

void RadioButtonMenuDialog::OnF1Pressed() {
  Store();
  const bool closes = m_closeOnF1;
  m_subject.Notify(MENU_Confirmed, GetSelectedId());
  if (closes) Close(GUI::EC_KEY_CONT);
}

// ---- MenuDialog

class MenuItemCtrl : public GUI::DeclarativeCtrlC {
 public:
  MenuItemCtrl(MenuDialog& menu, const StringC& text, std::size_t position)
      : DeclarativeCtrlC(GUI::GetAppResourceUrl(menu.m_appId, L"MenuItem.qml")), m_menu(menu) {
    RegisterProperty(P_HasFocus, "hasFocus", false);
    RegisterProperty(P_IsEnabled, "isEnabled", true);
    RegisterProperty(P_Touched, "focusedInQml", false);
    RegisterProperty(P_Position, "menuPosition", StringC(std::to_wstring(position)));
    RegisterProperty(P_Text, "menuItemText", text);
    m_observer.Attach(GetPropertySubject());
  }
  void Enable(bool enabled) {
    SetEnabled(enabled);
    SetProperty(P_IsEnabled, enabled);
  }

 protected:
  void OnFocusGot() override {
    DeclarativeCtrlC::OnFocusGot();
    SetProperty(P_HasFocus, true);
    m_menu.m_selected = GetId();
  }
  void OnFocusLost() override {
    DeclarativeCtrlC::OnFocusLost();
    SetProperty(P_HasFocus, false);
  }

 private:
  enum { P_HasFocus = 1, P_IsEnabled, P_Touched, P_Position, P_Text };  // as MenuItem.qml knows them
  void OnProperty(int property, int) {
    if (property == P_HasFocus && GetProperty(P_HasFocus) == ValueT(true)) SetFocus();
    if (property != P_Touched) return;
    SetProperty(P_Touched, false);
    if (m_menu.SelectItem(GetId())) m_menu.Choose();
  }
  MenuDialog& m_menu;
  OBS::ObserverC m_observer{this, &MenuItemCtrl::OnProperty};
};

MenuDialog::MenuDialog(int appId) : m_appId(appId) {
  m_column = SetLayout(std::make_unique<GUI::LayoutC>(0))->Add(std::make_unique<GUI::LayoutC>(3));
}

OBS::SubjectC& MenuDialog::GetEventSubject() { return m_subject; }
int MenuDialog::GetSelectedItemId() const { return m_selected; }

void MenuDialog::AddItem(const StringC& text, int id) {
  auto item = std::make_unique<MenuItemCtrl>(*this, text, m_items.size() + 1);
  item->SetId(id);
  m_items.push_back(m_column->Add(std::move(item)));
}

MenuItemCtrl* MenuDialog::Find(int id) const {
  const auto found = std::find_if(m_items.begin(), m_items.end(), hasId(id));
  return found == m_items.end() ? nullptr : *found;
}

bool MenuDialog::SetEnabled(int id, bool enabled) {
  MenuItemCtrl* item = Find(id);
  if (item) item->Enable(enabled);
  return item;
}
bool MenuDialog::EnableItem(int id) { return SetEnabled(id, true); }
bool MenuDialog::DisableItem(int id) { return SetEnabled(id, false); }

bool MenuDialog::SelectItem(int id) {
  MenuItemCtrl* pItem = Find(id);
  if (!QTN_ASSERT(pItem != NULL) || !pItem->IsEnabled()) return false;
  m_selected = id;
  pItem->SetFocus();
  return true;
}

void MenuDialog::OnInitDialog() {
  SetFunctionKey(GUI::FK1, HostText(HOST_Continue), this);
  m_digitCount = m_items.empty() ? 0 : std::to_string(m_items.size()).size();
  DialogC::OnInitDialog();
}

void MenuDialog::OnDialogActivated() {
  DialogC::OnDialogActivated();
  if (m_selected >= 0) SelectItem(m_selected);
  m_subject.Notify(MENU_ACTIVATED, 0);
}

void MenuDialog::Choose() {
  const MenuItemCtrl* item = Find(m_selected);
  if (!item || item->IsEnabled()) m_subject.Notify(GUI::CE_MenuChosen, m_selected);
}

// The digits typed so far lead a number as wide as that of the entries: with twelve of them, 1 stands for 10 until the
// second digit comes.
bool MenuDialog::TypeDigit(int digit) {
  if (m_digitCount == 0) return false;
  int place = 1;
  for (std::size_t i = m_digits + 1; i < m_digitCount; ++i) place *= 10;
  const int value = m_typed + digit * place;
  if (value > static_cast<int>(m_items.size())) return false;
  m_typed = value;
  const bool complete = ++m_digits == m_digitCount;
  const MenuItemCtrl* item = value > 0 ? m_items[static_cast<std::size_t>(value) - 1] : nullptr;
  const bool selected = item && item->IsEnabled() && SelectItem(item->GetId());
  if (complete) m_digits = static_cast<std::size_t>(m_typed = 0);
  if (complete && selected) Choose();
  return true;
}

bool MenuDialog::OnKeyPress(GUI::Key key) {
  if (key >= '0' && key <= '9' && TypeDigit(key - '0')) return false;
  if (key != RETURN && key != ENTER) return DialogC::OnKeyPress(key);
  Choose();
  return false;
}

void MenuDialog::OnF1Pressed() { Choose(); }

// ---- GraphMenuControllerC

GraphMenuControllerC::GraphMenuControllerC(int appId, const StringC& title, const std::vector<EntryT>& entries)
    : m_menu(AddDialog(1, std::make_unique<GUI::GraphMenuDialogC>(), true)), m_onChosen([this](int event, int) {
        if (event == GUI::CE_MenuChosen) Close(GUI::EC_KEY_CONT);
      }) {
  SetTitle(title);
  for (const EntryT& entry : entries) {
    const auto url = [&](const char* end) {
      return GUI::GetAppResourceUrl(appId, StringC::FromUtf8(std::string("GraphMenu/") + entry.Picture + end));
    };
    m_menu->AddItem(url(".svg"), url("Focus.svg"), entry.Text, {}, nullptr, entry.Id);
  }
  m_onChosen.Attach(m_menu->GetSubject());
}
int GraphMenuControllerC::GetSelectedItem() const { return m_menu->GetSelectedItem(); }
}
