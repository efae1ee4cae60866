#include "lists/HVR_SelectLine.h"

#include "HVR_Texts.h"
#include "lists/HVR_DataView.h"

namespace HVR {
namespace {
using LineC = GUI::ComboLineCtrlC;
using SettingsT = ACS::DbApplSettingsAccessorC;
enum ChoiceT { CreateNewLine = 1, SelectExistingLine };
enum { DLG_SelectLine = 1, CTL_Data = 1 };
}

WelcomeControllerC::WelcomeControllerC()
    : m_menu(AddDialog(1, std::make_unique<GUIEx::RadioButtonMenuDialog>(true), true)) {
  SetTitle(Text(T_HVR_WELCOME));
  m_menu->AddCtrl(std::make_unique<GUI::TextCtrlC>())->SetText(Text(I_HVR_WELCOME));
  m_menu->AddItem(Text(P_HVR_CREATE_NEW_LINE), CreateNewLine);
  m_menu->AddItem(Text(P_HVR_SELECT_EXISTING_LINE), SelectExistingLine);
  m_menu->SelectItem(SelectExistingLine);
}
bool WelcomeControllerC::WantsNewLine() const { return m_menu->GetSelectedId() == CreateNewLine; }

SelectLineControllerC::SelectLineControllerC(ModelC& model, LineListIteratorC& lines)
    : m_model(model), m_lines(lines) {}

void SelectLineControllerC::OnInitController() {
  SetTitle(Text(T_HVR_SELECT_LINE));
  auto* dialog = AddDialog(DLG_SelectLine, std::make_unique<GUI::StandardDialogC>());
  m_line = dialog->AddCtrl(std::make_unique<LineC>());
  m_line->SetCaption(Text(P_HVR_LINE_ID));
  m_line->SetInputCtrl(std::make_unique<LineComboBoxC>(m_model, m_lines), LineC::IC_ComboBoxDyn);
  m_description = GUI::AddOutput(*dialog, LineC::IC_String, Text(P_HVR_DESCRIPTION));
  m_operator = GUI::AddOutput(*dialog, LineC::IC_String, Text(P_HVR_OPERATOR));
  QTN_ASSERT(dialog->Group(m_line, m_operator));
  m_summary.emplace(*dialog);
  m_onLine.Attach(m_line->GetSubject());
  QTN_ASSERT(SetActiveDialog(DLG_SelectLine, false));
  ControllerC::OnInitController();
}

void SelectLineControllerC::OnControllerActivated() {
  ControllerC::OnControllerActivated();
  m_lines.Refresh(true);
  m_lines.Select(m_model.GetApplication());
  Refresh();
}

void SelectLineControllerC::Refresh() {
  m_line->GetComboBoxDynInputCtrl()->RefreshItems();
  const LineRowDataC* row = m_lines.GetSelectedRow();
  if (row) m_model.SetApplication(row->line);  // the list may have shown the data of another one
  m_description->GetStringInputCtrl()->SetString(row ? row->description : StringC());
  m_operator->GetStringInputCtrl()->SetString(row ? row->operatorName : StringC());
  m_summary->Show(row);
  const bool isAdjusted = !row || row->status == SettingsT::LS_Adjusted;
  const bool isEnded = isAdjusted || row->status == SettingsT::LS_Ended;
  SetFunctionKey(GUI::FK1, HostText(HOST_Continue), this, !isEnded);
  SetFunctionKey(GUI::FK5, HostText(HOST_Data), this, !isAdjusted);
  RefreshFunctionKeys();
}

void SelectLineControllerC::OnF1Pressed() {
  if (m_model.CanGoOn()) Close(GUI::EC_KEY_CONT);
}

void SelectLineControllerC::OnF5Pressed() {
  QTN_ASSERT(Run(CTL_Data, [this] { return std::make_unique<DataControllerC>(m_model, m_lines); }));
}

void SelectLineControllerC::OnActiveControllerClosed(int id, int result) {
  ControllerC::OnActiveControllerClosed(id, result);
  RemoveController(id);
  Refresh();
}
}
