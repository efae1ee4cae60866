#include "gui/Menu.h"

#include "Frame.h"
#include "base/Txt.h"
#include "gui/ComboLine.h"
#include "gui/SimpleCtrls.h"

namespace GUI {
namespace {
int s_setupLocks = 0;
}

GraphMenuDialogC::GraphMenuDialogC() = default;

bool GraphMenuDialogC::AddItem(const StringC& icon, const StringC& focusIcon, const StringC& text,
                               const StringC& description, UTL::CommandI* command, int id) {
  const ItemT item{id, icon, focusIcon, text, description, command};
  const auto known = std::find_if(m_items.begin(), m_items.end(), [id](const ItemT& i) { return i.id == id; });
  if (known != m_items.end())
    *known = item;
  else
    m_items.push_back(item);
  if (m_items.size() == 1) m_marked = id;
  Touch();
  return true;
}

bool GraphMenuDialogC::RemoveItem(int id) {
  const auto removed = std::erase_if(m_items, [id](const ItemT& item) { return item.id == id; });
  if (m_marked == id) m_marked = m_items.empty() ? -1 : m_items.front().id;
  Touch();
  return removed > 0;
}

int GraphMenuDialogC::GetItemCount() const { return int(m_items.size()); }
const std::vector<GraphMenuDialogC::ItemT>& GraphMenuDialogC::GetItems() const { return m_items; }
int GraphMenuDialogC::GetSelection() const { return m_marked; }
int GraphMenuDialogC::GetSelectedItem() const { return m_chosen; }
OBS::SubjectC& GraphMenuDialogC::GetSubject() { return m_subject; }

void GraphMenuDialogC::SetSelection(int id) {
  const bool known = std::any_of(m_items.begin(), m_items.end(), [id](const ItemT& item) { return item.id == id; });
  if (!known || m_marked == id) return;
  m_marked = id;
  Touch();
}

bool GraphMenuDialogC::IsItemEnabled(int id) const {
  const auto item = std::find_if(m_items.begin(), m_items.end(), [id](const ItemT& i) { return i.id == id; });
  return item != m_items.end() && (!item->command || item->command->CanExecute());
}

bool GraphMenuDialogC::Choose(int id) {
  if (!IsItemEnabled(id)) return false;
  SetSelection(id);
  m_chosen = id;
  OnItemSelected(id);
  return true;
}

void GraphMenuDialogC::OnItemSelected(int id) {
  const auto item = std::find_if(m_items.begin(), m_items.end(), [id](const ItemT& i) { return i.id == id; });
  UTL::CommandI* command = item == m_items.end() ? nullptr : item->command;
  if (command && command->CanExecute()) command->Execute();
  m_subject.Notify(CE_MenuChosen, id);
}

bool GraphMenuDialogC::OnKeyPress(Key key) {
  const bool up = key == 0x01000013, down = key == 0x01000015;
  if (key == 0x01000004 || key == 0x01000005)
    Choose(m_marked);
  else if (up || down) {
    const auto marked =
        std::find_if(m_items.begin(), m_items.end(), [this](const ItemT& item) { return item.id == m_marked; });
    if (down && marked != m_items.end() && marked + 1 != m_items.end()) SetSelection((marked + 1)->id);
    if (up && marked != m_items.begin()) SetSelection((marked - 1)->id);
  } else
    return BaseDialogC::OnKeyPress(key);
  return false;
}

void GraphMenuDialogC::OnF1Pressed() { Choose(m_marked); }

BitmapTextSelectDialogC::BitmapTextSelectDialogC(int ctrlId, const StringC& prompt)
    : m_choice(AddCtrl(std::make_unique<ComboLineCtrlC>(ComboLineCtrlC::IC_ComboBox))),
      m_picture(AddCtrl(std::make_unique<ImageCtrlC>())),
      m_description(AddCtrl(std::make_unique<TextCtrlC>())) {
  m_choice->SetId(ctrlId);
  m_choice->SetCaption(prompt);
  m_onChoice.Attach(m_choice->GetSubject());
}

bool BitmapTextSelectDialogC::AddItem(const StringC& text, const StringC& description, const StringC& picture, int id) {
  if (m_choice->GetComboBoxInputCtrl()->AddItem(text, id) != id) return false;
  m_items.push_back({id, description, picture});
  ShowChoice();
  return true;
}

int BitmapTextSelectDialogC::GetSelectedId() const { return m_choice->GetComboBoxInputCtrl()->GetSelectedId(); }

bool BitmapTextSelectDialogC::SetSelectedId(int id) {
  const bool known = m_choice->GetComboBoxInputCtrl()->SetSelectedId(id);
  ShowChoice();
  return known;
}

void BitmapTextSelectDialogC::ShowChoice() {
  const auto item =
      std::find_if(m_items.begin(), m_items.end(), [id = GetSelectedId()](const ItemT& i) { return i.id == id; });
  m_picture->SetImage(item == m_items.end() ? StringC() : item->picture);
  m_description->SetText(item == m_items.end() ? StringC() : item->description);
}

StringC GetAppResourceUrl(int appId, const StringC& path) {
  std::filesystem::path folder = RSC::AppResourceFolder(appId);
  if (folder.empty()) folder = RSC::AppResourceFolder(0).parent_path().parent_path() / std::to_string(appId);
  return StringC::FromPath(folder / path.ToPath());
}

LockSetupCmdExecuteC::LockSetupCmdExecuteC() { ++s_setupLocks; }
LockSetupCmdExecuteC::~LockSetupCmdExecuteC() { --s_setupLocks; }
bool LockSetupCmdExecuteC::IsLocked() { return s_setupLocks > 0; }
}
