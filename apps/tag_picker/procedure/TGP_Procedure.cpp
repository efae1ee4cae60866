#include "procedure/TGP_Procedure.h"

#include "TGP_Texts.h"
#include "base/Queue.h"
#include "base/Rsc.h"
#include "gui/ComboLine.h"
#include "gui/Complaint.h"
#include "gui/Message.h"
#include "gui/SimpleCtrls.h"
#include "procedure/TGP_Rec.h"
#include "procedure/TGP_Words.h"

namespace TGP {
namespace {
enum CommandT {
  C_Sound,
  C_ClearDisplay,
  C_Delay,
  C_Dsp,
  C_Input,
  C_Next,
  C_Path,
  C_Pause,
  C_Put,
  C_FreeCode,
  C_StartNext,
  C_StrCopy,
  C_SetVar,
  C_Asc,
  C_Inc
};
constexpr int LAST_LINE = 7, LAST_COLUMN = 40, LINES = 17, WIDTH = 50, MSG_NotStored = 8008;

void TrimEnd(std::wstring& text) { text.erase(text.find_last_not_of(L" \t") + 1); }
bool IsLine(int line) { return line >= 0 && line < LINES - 1; }

bool IsShown(const CommandC& command) {
  return command.type == C_Dsp || command.type == C_Path || command.type == C_Input;
}

StringC Overlay(const StringC& line, const StringC& text, int column) {  // what stands beside the text stays
  std::wstring shown = line.str();
  shown.resize(WIDTH, L' ');
  const size_t from = size_t(std::max(0, column));
  for (size_t i = 0; i < size_t(text.GetLength()) && from + i < shown.size(); ++i) shown[from + i] = text.str()[i];
  TrimEnd(shown);
  return StringC(shown);
}
}

TGPDialogC::TGPDialogC(TGPModelC* model, std::vector<CommandC> commands, const StringC& path)
    : m_model(model),
      m_commands(std::move(commands)),
      m_path(path),
      m_inputs(this, &TGPDialogC::OnInput),
      m_delayOver([this](int, int) { ExecuteCommands(); }) {
  SetTitle(path);
  m_delayOver.Attach(m_delay.GetSubject());
}
TGPDialogC::~TGPDialogC() { BSS::EventQueueC::Ui().Cancel(this); }

void TGPDialogC::OnInitDialog() {
  StandardDialogC::OnInitDialog();
  BuildPage();
  ExecuteSoon();
}

// ---- display

void TGPDialogC::BuildPage() {
  std::set<int> changed;
  for (size_t i = m_next; i < m_commands.size() && m_commands[i].type != C_ClearDisplay; ++i) {
    const CommandC& command = m_commands[i];
    const int line = command.GetNumber(1);
    if (!IsLine(line) || !IsShown(command)) continue;
    if (changed.insert(line).second) m_lines[line].input = -1;
    if (command.type == C_Input) m_lines[line].input = int(i);
  }
  for (const int line : changed) {
    LineS& shown = m_lines[line];
    if (shown.input >= 0) {  // its caption stands from the start; without a new one the old text stays
      StringC caption;
      for (size_t i = m_next; i < m_commands.size() && m_commands[i].type != C_ClearDisplay; ++i)
        if (const CommandC& one = m_commands[i]; one.type != C_Input && IsShown(one) && one.GetNumber(1) == line)
          caption = Overlay(caption, GetShownText(one), one.GetNumber(2));
      if (!caption.IsEmpty()) shown.text = caption;
    } else {
      shown.text.Empty();
    }
    ShowLine(line);
  }
}

void TGPDialogC::ShowLine(int number) {
  LineS& line = m_lines[number];
  std::unique_ptr<GUI::CtrlC> made;
  if (line.input < 0) {
    if (auto* text = dynamic_cast<GUI::TextCtrlC*>(line.ctrl)) {
      text->SetText(line.text);
      return;
    }
    auto text = std::make_unique<GUI::TextCtrlC>();
    text->SetText(line.text);
    made = std::move(text);
  } else {
    const CommandC& command = m_commands[size_t(line.input)];
    const bool isText = command.Get(3).dataType == DT_StringVar;
    auto input =
        std::make_unique<GUI::ComboLineCtrlC>(isText ? GUI::ComboLineCtrlC::IC_String : GUI::ComboLineCtrlC::IC_Float);
    input->SetCaption(line.text);
    input->SetEmptyAllowed(isText);
    const double low = command.Get(4).real, high = command.Get(5).real;
    if (!isText && low < high) input->GetFloatInputCtrl()->SetRangeStd(low, high);
    ShowVariable(*input, command);
    m_inputs.Attach(input->GetSubject());
    made = std::move(input);
  }
  made->SetId(number + 1);
  if (line.ctrl) DeleteCtrl(line.ctrl);
  const auto after = m_lines.upper_bound(number);
  const auto next = std::find_if(after, m_lines.end(), [](const auto& one) { return one.second.ctrl; });
  line.ctrl = made.get();
  next == m_lines.end() ? AddCtrl(std::move(made)) : InsertBeforeCtrl(next->second.ctrl, std::move(made));
}

void TGPDialogC::ShowVariable(GUI::ComboLineCtrlC& input, const CommandC& command) const {
  const int variable = command.Get(3).position;
  if (auto* text = input.GetStringInputCtrl())
    text->SetString(m_model->codeFile.GetStringVar(variable));
  else
    input.GetFloatInputCtrl()->SetValue(m_model->codeFile.GetRealVar(variable));
}

StringC TGPDialogC::GetShownText(const CommandC& command) const {
  if (command.type == C_Path) return m_path;
  const ParameterC& value = command.Get(3);
  StringC text;
  switch (value.dataType) {
    case DT_StringVar:
      return m_model->codeFile.GetStringVar(value.position);
    case DT_RealVar:
      text.Format(L"%lf", m_model->codeFile.GetRealVar(value.position));
      return text;
    case DT_Real:
      text.Format(L"%lf", value.real);
      return text;
    case DT_Text:
      return value.text;
    default:
      return L"NO TGP command!";
  }
}

void TGPDialogC::Write(const CommandC& command) {
  const int number = command.GetNumber(1);
  if (!IsLine(number)) return;
  LineS& line = m_lines[number];
  line.text = Overlay(line.text, GetShownText(command), command.GetNumber(2));
  if (line.input >= 0)
    static_cast<GUI::ComboLineCtrlC*>(line.ctrl)->SetCaption(line.text);
  else
    ShowLine(number);
}

void TGPDialogC::ClearDisplay(const CommandC& command) {
  const int first = std::clamp(command.GetNumber(1), 0, LAST_LINE);
  const int last = std::min(LAST_LINE, first + std::max(0, command.GetNumber(3)));
  const int column = std::clamp(command.GetNumber(2), 0, LAST_COLUMN);
  const int length = column + command.GetNumber(4) > LAST_COLUMN ? LAST_COLUMN : std::max(0, command.GetNumber(4));
  for (int number = first; number <= last; ++number) {
    const auto it = m_lines.find(number);
    if (it == m_lines.end()) continue;
    LineS& line = it->second;
    std::wstring shown = line.text.str();
    shown.resize(WIDTH, L' ');
    for (int i = column; i <= std::min(column + length, WIDTH - 1); ++i) shown[size_t(i)] = L' ';
    TrimEnd(shown);
    line.text = StringC(shown);
    auto* input = dynamic_cast<GUI::ComboLineCtrlC*>(line.ctrl);
    if (!input) {
      ShowLine(number);
      continue;
    }
    input->SetCaption(line.text);
    if (m_commands[size_t(line.input)].GetNumber(2) < column + length)
      input->SetCtrlState(GUI::BaseCtrlC::CS_FocusUnable);
  }
}

// ---- the run

void TGPDialogC::ExecuteSoon() {
  if (std::exchange(m_isPosted, true)) return;
  BSS::EventQueueC::Ui().Post([this] { ExecuteCommands(); }, this);
}

void TGPDialogC::WaitForUser() {
  SetFunctionKey(GUI::FK1, Text(K_TGP_CONT), this);
  RefreshFunctionKeys();
}

void TGPDialogC::ExecuteCommands() {
  m_isPosted = false;
  m_delay.Stop();
  while (m_next < m_commands.size()) {
    const CommandC& command = m_commands[m_next];
    switch (command.type) {
      case C_Input:  // stays the next one until it is answered
        if (const auto line = m_lines.find(command.GetNumber(1)); line != m_lines.end()) {
          // The commands before it may have set its variable.
          ShowVariable(static_cast<GUI::ComboLineCtrlC&>(*line->second.ctrl), m_commands[size_t(line->second.input)]);
          SetChildFocus(line->first + 1);
        }
        return WaitForUser();
      case C_Pause:
        ++m_next;
        return WaitForUser();
      case C_Delay:
        ++m_next;
        if (const int seconds = command.GetNumber(1) / 8; seconds > 0) return m_delay.Start(seconds * 1000, false);
        continue;
      case C_ClearDisplay:
        ClearDisplay(command);
        ++m_next;
        BuildPage();
        continue;
      case C_Dsp:
      case C_Path:
        Write(command);
        break;
      case C_Next:
        m_model->next = {command.GetNumber(1), command.GetNumber(2)};
        return StoreAndClose();
      case C_StartNext:
        m_model->GetConfigModel().startNext = {command.GetNumber(1), command.GetNumber(2)};
        QTN_ASSERT(m_model->GetConfigModel().Store());
        break;
      case C_Put:
        ExecPut(*m_model, command);
        break;
      case C_FreeCode:
        if (!StoreCodes(*m_model, CODE_Free))
          GUI::ShowMessage(GUI::MessageDialogC::MT_Question, MSG_NotStored, Text(M_TGP_UNABLE_STORE_FREE_CODES));
        RSC::PlayNamedSound("DING");
        break;
      case C_Sound:
        RSC::PlayNamedSound("DING");
        break;
      default:
        Calculate(command);
    }
    ++m_next;
  }
  StoreAndClose();
}

void TGPDialogC::StoreAndClose() {
  if (!StoreCodes(*m_model, CODE_Point))
    GUI::ShowMessage(GUI::MessageDialogC::MT_Question, MSG_NotStored, Text(M_TGP_UNABLE_STORE_POINT_CODES));
  if (!m_model->codeFile.IsWritten()) GUI::ShowInfo(Text(I_TGP_NOT_WRITTEN));
  Close(GUI::EC_KEY_QUIT);
}

void TGPDialogC::OnInput(int event, int id) {
  const auto line = m_lines.find(id - 1);
  if (line == m_lines.end() || line->second.input < 0) return;
  const size_t asking = size_t(line->second.input);
  if (event == GUI::CE_EditBegin) m_next = asking;
  auto* input = dynamic_cast<GUI::ComboLineCtrlC*>(line->second.ctrl);
  const auto* edit = input ? dynamic_cast<GUI::EditCtrlC*>(input->GetInputCtrl()) : nullptr;
  if (event != GUI::CE_EditEnd || !edit || edit->IsEditCancelled()) return;
  const int variable = m_commands[asking].Get(3).position;
  if (input->GetStringInputCtrl())
    m_model->codeFile.SetStringVar(variable, input->GetStringInputCtrl()->GetString());
  else if (!input->IsEmpty())
    m_model->codeFile.SetRealVar(variable, input->GetFloatInputCtrl()->GetValue());
  if (!HasNumbers()) return;
  m_next = std::min(asking + 1, m_commands.size() - 1);  // after the last one the key ends the procedure
  ExecuteSoon();
}

// For one that was emptied a code would get that of the point before.
bool TGPDialogC::HasNumbers() {
  for (const auto& [number, line] : m_lines) {
    auto* input = dynamic_cast<GUI::ComboLineCtrlC*>(line.ctrl);
    if (!input || input->ValidateInput(true) != GUI::InputValidationC::VR_Empty) continue;
    GUI::Complain(*this, HostText(HOST_ValueMissing));
    return false;
  }
  return true;
}

void TGPDialogC::OnF1Pressed() {
  const size_t waiting = m_next;
  for (const auto& [number, line] : m_lines)
    if (line.input >= 0 && !line.ctrl->FinishEdit()) return;
  if (!HasNumbers()) return;
  if (m_isPosted && m_next != waiting) return;  // an edit that ended just now goes on by itself
  BSS::EventQueueC::Ui().Cancel(this);
  if (m_next < m_commands.size() && m_commands[m_next].type == C_Input) ++m_next;
  ExecuteCommands();
}

// ---- variables

void TGPDialogC::Calculate(const CommandC& command) {
  CodeFileC& file = m_model->codeFile;
  const ParameterC &target = command.Get(1), &source = command.Get(2);
  StringC text;
  switch (command.type) {
    case C_SetVar:
      if (source.dataType == DT_StringVar) file.SetStringVar(target.position, file.GetStringVar(source.position));
      if (source.dataType == DT_RealVar) file.SetRealVar(target.position, file.GetRealVar(source.position));
      if (source.dataType == DT_Real) file.SetRealVar(target.position, source.real);
      if (source.dataType == DT_Text) file.SetStringVar(target.position, source.text);
      break;
    case C_Asc:
      text.Format(L"%*.*lf", std::clamp(command.GetNumber(3), 0, WIDTH), std::clamp(command.GetNumber(4), 0, 15),
                  file.GetRealVar(source.position));
      file.SetStringVar(target.position, text);
      break;
    case C_Inc:
      file.SetRealVar(target.position, std::round(file.GetRealVar(target.position)) + 1);
      break;
    case C_StrCopy:
      CopyText(command);
      break;
  }
}

void TGPDialogC::CopyText(const CommandC& command) {
  constexpr size_t SHORT = 8, LONG = 16;
  CodeFileC& file = m_model->codeFile;
  const ParameterC& source = command.Get(3);
  std::wstring to = file.GetStringVar(command.Get(1).position).str().substr(0, LONG);
  std::wstring from = source.dataType == DT_StringVar ? file.GetStringVar(source.position).str() : source.text.str();
  from = from.substr(0, LONG);
  const int start = std::clamp(command.GetNumber(2), 0, WIDTH), first = command.GetNumber(4);
  if (to.size() < size_t(start)) to.insert(0, size_t(start) - to.size(), L'0');
  to.append(20, L'~');
  const size_t length = from.size() > SHORT ? LONG : SHORT;
  from.insert(0, length - from.size(), L'0');
  for (int i = 0; i < std::min(command.GetNumber(5), WIDTH); ++i)
    if (first + i >= 0 && size_t(start + i) < to.size() && size_t(first + i) < from.size())
      to[size_t(start + i)] = from[size_t(first + i)];
  std::erase(to, L'~');
  file.SetStringVar(command.Get(1).position, StringC(to));
}
}
