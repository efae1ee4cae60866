/*
 * Joins a caption to at most one input control so that the pair acts as one control on a page. The
 * kind decides which input MakeInput builds; TakeInput then ends the old edit, takes ownership of
 * the new input and binds it to the line. From then on the line passes actions, keys, edits and
 * validation down to the input, while the input asks the line for its id, visibility, enabled flag
 * and state. A line with a selector but no input acts as a command.
 */
#include "gui/ComboLine.h"

#include "CtrlKeys.h"
#include "Focus.h"
#include "gui/BaseDialog.h"
#include "gui/CtrlInput.h"
#include "gui/StandardDialog.h"

namespace GUI {
namespace {
// The input of a kind; null for the kinds whose input the app brings.
std::unique_ptr<CtrlC> MakeInput(int kind) {
  using LineT = ComboLineCtrlC;
  switch (kind) {
    case LineT::IC_None:
    case LineT::IC_ComboBoxDyn:
      return nullptr;
    case LineT::IC_String:
      return std::make_unique<EditStringCtrlC>();
    case LineT::IC_Slider:
      return std::make_unique<SliderCtrlC>();
    case LineT::IC_ComboBox:
      return std::make_unique<ComboBoxCtrlC>();
    case LineT::IC_IpAddress:
      return std::make_unique<EditIpCtrlC>();
    default:
      // This branch would accept any number, so IsKind has to pass the kind before MakeInput runs.
      return std::make_unique<EditValueCtrlC>(UnitConfiguratorC(kind));
  }
}

// The numbers have gaps: 4, 17, 19, 20 and 23 are refused.
bool IsKind(int kind) {
  constexpr int KINDS[] = {0,  1,  2,  3,  5,  6,  7,  8,  9,  10, 11, 12, 13,
                           14, 15, 16, 18, 21, 22, 24, 25, 26, 27, 28, 29, 30};
  return std::find(std::begin(KINDS), std::end(KINDS), kind) != std::end(KINDS);
}
}

ComboLineCtrlC::ComboLineCtrlC(int kind) { QTN_ASSERT(SetInputInputControlType(kind)); }

// The input speaks through its line to the last: it goes while the line is whole.
ComboLineCtrlC::~ComboLineCtrlC() {
  // Cleared first, so that whatever the dying input still asks of the line finds no input to be
  // handed back to.
  m_input = nullptr;
  DestroyOwned();
}

void ComboLineCtrlC::SetCaption(const StringC& caption) {
  if (m_caption == caption) return;
  m_caption = caption;
  Touch();
}

StringC ComboLineCtrlC::GetCaption() const { return m_caption; }
int ComboLineCtrlC::GetInputControlType() const { return m_kind; }

bool ComboLineCtrlC::SetInputInputControlType(int kind) { return IsKind(kind) && TakeInput(MakeInput(kind), kind); }

bool ComboLineCtrlC::TakeInput(std::unique_ptr<CtrlC> input, int kind) {
  // Holds the old input until the outermost keeper ends, so a change of kind made from one of that
  // input's own handlers does not delete it under the running call.
  KeepCtrlsC keep;
  if (m_input) {
    m_input->CancelEdit();
    Destroy(std::exchange(m_input, nullptr));
  }
  m_kind = kind;
  Touch();
  if (!input) return true;
  // Id, state, hidden and enabled must be read before MakeInputOf: once bound, the input answers
  // these questions with the values of the line.
  const int id = input->GetId();
  const auto* base = dynamic_cast<BaseCtrlC*>(input.get());
  const CtrlStateT state = base ? base->GetCtrlState() : CS_ReadWrite;
  const bool hidden = input->IsHidden(), enabled = input->IsEnabled();
  m_input = static_cast<CtrlC*>(Own(std::move(input)));
  m_input->MakeInputOf(*this);
  if (auto* validation = dynamic_cast<InputValidationC*>(m_input)) validation->ShareValidation(*this);
  // What an app's own input has set for itself in its constructor holds for the line.
  if (GetId() == 0) SetId(id);
  // Only settings that differ from the default are carried over, so a plain input put into a
  // hidden or disabled line does not show or enable it.
  if (state != CS_ReadWrite) SetCtrlState(state);
  if (hidden) SetHidden(true);
  if (!enabled) SetEnabled(false);
  return true;
}

CtrlC* ComboLineCtrlC::GetInputCtrl() { return m_input; }

EditValueCtrlC* ComboLineCtrlC::GetValueInput(int kind) const {
  return m_kind == kind ? dynamic_cast<EditValueCtrlC*>(m_input) : nullptr;
}
EditStringCtrlC* ComboLineCtrlC::GetStringInputCtrl() {
  return m_kind == IC_String ? dynamic_cast<EditStringCtrlC*>(m_input) : nullptr;
}
EditValueCtrlC* ComboLineCtrlC::GetIntInputCtrl() { return GetValueInput(IC_Int); }
EditValueCtrlC* ComboLineCtrlC::GetFloatInputCtrl() { return GetValueInput(IC_Float); }
EditValueCtrlC* ComboLineCtrlC::GetDistanceInputCtrl() { return GetValueInput(IC_Distance); }
EditValueCtrlC* ComboLineCtrlC::GetChainageInputCtrl() { return GetValueInput(IC_Chainage); }
EditValueCtrlC* ComboLineCtrlC::GetAzimuthInputCtrl() { return GetValueInput(IC_Azimuth); }
EditValueCtrlC* ComboLineCtrlC::GetAngleHzInputCtrl() { return GetValueInput(IC_AngleHz); }
EditValueCtrlC* ComboLineCtrlC::GetTimeInputCtrl() { return GetValueInput(IC_Time); }
EditValueCtrlC* ComboLineCtrlC::GetDateInputCtrl() { return GetValueInput(IC_Date); }
// Asks with the line's own kind, so the kind always matches and the cast alone decides.
EditValueCtrlC* ComboLineCtrlC::GetValueInputCtrl() { return GetValueInput(m_kind); }
SliderCtrlC* ComboLineCtrlC::GetSliderInputCtrl() { return dynamic_cast<SliderCtrlC*>(m_input); }
EditIpCtrlC* ComboLineCtrlC::GetIpInputCtrl() { return dynamic_cast<EditIpCtrlC*>(m_input); }
ComboBoxCtrlC* ComboLineCtrlC::GetComboBoxInputCtrl() { return dynamic_cast<ComboBoxCtrlC*>(m_input); }
ComboBoxDynCtrlC* ComboLineCtrlC::GetComboBoxDynInputCtrl() { return dynamic_cast<ComboBoxDynCtrlC*>(m_input); }

StringC ComboLineCtrlC::GetShownText() const {
  if (const auto* edit = dynamic_cast<const EditCtrlC*>(m_input)) return edit->GetShownText();
  if (const auto* box = dynamic_cast<const ComboBoxCtrlC*>(m_input)) return box->GetSelectedStr();
  if (const auto* box = dynamic_cast<const ComboBoxDynCtrlC*>(m_input)) return box->GetSelectedStr();
  CtrlInfoT info;
  if (m_input) m_input->Describe(info);
  return info.text;
}

void ComboLineCtrlC::SetSelector(ActivateSelectionI* selector) {
  m_selector = selector;
  Touch();
}

void ComboLineCtrlC::SetHidden(bool hidden) {
  // The base comes first because the input's SetHidden turns back to the line. It finds the line
  // already in the wanted state and stops; in the reverse order the two would call each other
  // without end.
  BaseCtrlC::SetHidden(hidden);
  if (m_input) m_input->SetHidden(hidden);
}

bool ComboLineCtrlC::SetCtrlState(CtrlStateT state) {
  // As with SetHidden, the line must hold the state before the input is told, or the input would
  // send the call back.
  if (!BaseCtrlC::SetCtrlState(state)) return false;
  auto* input = dynamic_cast<BaseCtrlC*>(m_input);
  return !input || input->SetCtrlState(state);
}

void ComboLineCtrlC::Describe(CtrlInfoT& info) const {
  // The input fills in its value first, then the line overwrites kind and label. A list that the
  // input offers itself survives through the |=.
  m_input ? m_input->Describe(info) : BaseCtrlC::Describe(info);
  info.kind = CtrlInfoT::Line;
  info.inputKind = m_kind;
  info.label = m_caption;
  info.hasList |= m_selector != nullptr;
  if (IsCommand()) info.kind = CtrlInfoT::Command;
}

InputValidationC::ResultT ComboLineCtrlC::ValidateInput(bool silent) {
  auto* input = dynamic_cast<InputValidationC*>(m_input);
  return input ? input->ValidateInput(silent) : VR_Ok;
}

bool ComboLineCtrlC::IsEmpty() const {
  const auto* input = dynamic_cast<const InputValidationC*>(m_input);
  return input && input->IsEmpty();
}

bool ComboLineCtrlC::OnAction(const ActionT& action) {
  if (action.kind == ActionT::OpenList && m_selector) {
    // The order matters: focus moves here, then a line that cannot change refuses, and a running
    // edit must end well before a list may replace its value.
    if (!SetFocus() || !CanChange() || !FinishEdit()) return false;
    // If a handler of the request has already brought another dialog to the front, the selector
    // stays out of it, and the action still counts as done.
    if (RequestList()) m_selector->ActivateSelection();
    return true;
  }
  return m_input ? m_input->OnAction(action) : BaseCtrlC::OnAction(action);
}

bool ComboLineCtrlC::FinishEdit() { return !m_input || m_input->FinishEdit(); }
void ComboLineCtrlC::CancelEdit() {
  if (m_input) m_input->CancelEdit();
}
bool ComboLineCtrlC::OnCtrlKey(Key key) {
  if (IsCommand() && (key == K_Return || key == K_Enter)) return OnAction({ActionT::OpenList});
  if (m_kind == IC_Slider && (key == K_Left || key == K_Right))
    return OnAction({ActionT::Step, {}, key == K_Left ? -1 : 1});
  return m_input && m_input->OnCtrlKey(key);
}
bool ComboLineCtrlC::IsCommand() const { return !m_input && m_selector; }
bool ComboLineCtrlC::CanTakeFocus() const {
  // A line with neither input nor selector has nothing to operate and is passed over.
  return BaseCtrlC::CanTakeFocus() && (IsCommand() || (m_input && m_input->CanTakeFocus()));
}

void ComboLineCtrlC::OnFocusGot() {
  BaseCtrlC::OnFocusGot();
  if (m_input) m_input->OnFocusGot();
}

void ComboLineCtrlC::OnFocusLost() {
  // The reverse of OnFocusGot: the input ends its part before the line gives up the focus.
  if (m_input) m_input->OnFocusLost();
  BaseCtrlC::OnFocusLost();
}

// ---- ComboLineFlexCtrlC

ComboLineCtrlC* AddOutput(StandardDialogC& page, int kind, const StringC& caption) {
  auto line = std::make_unique<ComboLineCtrlC>(kind);
  line->SetCaption(caption);
  line->SetEmptyAllowed(true);
  // Set after the constructor has installed the input, so the state reaches both. The page takes
  // ownership; the returned pointer is only for filling in the value.
  line->SetCtrlState(BaseCtrlC::CS_FocusUnable);
  return page.AddCtrl(std::move(line));
}

bool ComboLineFlexCtrlC::SetFocus() {
  // The row refuses focus for itself and offers it to its reachable children in turn until one
  // accepts.
  return FocusC::Walk(*this, [](CtrlC& child) { return FocusC::IsReachable(child) && child.SetFocus(); });
}

void ComboLineFlexCtrlC::Describe(CtrlInfoT& info) const {
  BaseCtrlC::Describe(info);
  info.kind = CtrlInfoT::Row;
}

bool ComboLineFlexCtrlC::CanTakeFocus() const { return false; }
}
