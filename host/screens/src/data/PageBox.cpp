#include "data/PageBox.h"

#include "gui/CtrlInput.h"

namespace ABL {
namespace {
constexpr int PAGE = 1;
}

GUI::BaseDialogC* PageBoxC::ActivateSelection() {
  auto page = CreatePage();
  if (!page || !AddController(PAGE, std::move(page)) || !SetActiveController(PAGE)) return nullptr;
  return GetController(PAGE)->GetActiveDialog();
}
void PageBoxC::OnActiveControllerClosed(int id, int result) {
  GUI::ControllerC* page = GetController(id);
  if (page && result == GUI::EC_KEY_CONT) TakeFrom(*page);
  GUI::ControllerC::OnActiveControllerClosed(id, result);
  RemoveController(id);
}

bool PointBoxC::ShowPoint(const StringC& pointId) {
  if (SetSelectedStr(pointId)) return true;
  SetNoneSelected(true);
  if (!pointId.IsEmpty()) SetText(pointId);
  return false;
}
bool PointBoxC::OnAction(const GUI::ActionT& action) {
  using ActionT = GUI::ActionT;
  const bool isTyping = action.kind == ActionT::BeginEdit || action.kind == ActionT::SetEditText ||
                        action.kind == ActionT::EndEdit || action.kind == ActionT::CancelEdit;
  if (!isTyping) return PageBoxC::OnAction(action);
  if (!SetFocus() || !CanChange()) return false;
  if (action.kind != ActionT::SetEditText) return true;
  const StringC before = GetSelectedStr();
  StringC id = action.text;
  if (!SetSelectedStr(id)) id.Trim();  // a blank behind it isn't seen
  ShowPoint(id);
  if (GetSelectedStr() != before) {
    SetChanged(true);
    NotifyUser(GUI::CE_SelectionChanged);
  }
  return true;
}
bool PointBoxC::OnCtrlKey(GUI::Key key) {
  constexpr GUI::Key backspace = 0x01000003;
  if (key == backspace) {  // also an id that nobody has typed is shortened; a job's name may stand behind it
    const auto point = GetPointRef();
    m_search = point.IsValid() ? point->GetPointId() : GetSelectedStr();
  }
  if (key < 0x20 || key >= 0x01000000) return PageBoxC::OnCtrlKey(key);
  m_search += wchar_t(key);  // it stands in the line: a pause ends nothing
  return OnAction({GUI::ActionT::SetEditText, m_search}), true;
}
}
