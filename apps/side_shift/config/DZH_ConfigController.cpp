#include "config/DZH_ConfigController.h"

#include "DZH_Texts.h"
#include "config/DZH_ReflectorPages.h"
#include "gui/TabbedDialog.h"

namespace DZH {
namespace {
enum LineT { L_Code = 1, L_When, L_Note, L_Orientation, L_Method, L_Cross, L_Length, L_HotKey };
enum DialogT { DLG_Table = 2, DLG_Editor = 3 };

using ChoicesT = std::initializer_list<std::pair<StringC, int>>;
std::unique_ptr<GUI::ComboLineCtrlC> MakeChoice(int id, TextTokenT caption, const ChoicesT& choices) {
  auto line = std::make_unique<GUI::ComboLineCtrlC>(GUI::ComboLineCtrlC::IC_ComboBox);
  line->SetId(id);
  line->SetCaption(Text(caption));
  for (const auto& [text, value] : choices) line->GetComboBoxInputCtrl()->AddItem(text, value);
  return line;
}

GUI::ComboBoxCtrlC& Choice(const GUI::DialogC& dialog, int id) {
  return *dialog.GetCtrlAs<GUI::ComboLineCtrlC>(id)->GetComboBoxInputCtrl();
}
}

std::unique_ptr<GUI::ComboLineCtrlC> MakeOffsetLine(int id, TextTokenT caption, double smallest) {
  auto line = std::make_unique<GUI::ComboLineCtrlC>(GUI::ComboLineCtrlC::IC_Distance);
  line->SetId(id);
  line->SetCaption(Text(caption));
  line->GetDistanceInputCtrl()->SetRangeStd(smallest, MAX_OFFSET);
  return line;
}
GUI::EditValueCtrlC& OffsetInput(const GUI::DialogC& dialog, int id) {
  return *dialog.GetCtrlAs<GUI::ComboLineCtrlC>(id)->GetDistanceInputCtrl();
}

// ---- general page

CnfGeneralDialogC::CnfGeneralDialogC(ConfigModelC* config)
    : m_config(config), m_changes([this](int, int) { UpdateStates(); }) {
  auto* code = AddCtrl(MakeChoice(L_Code, P_CODE_AFTER_ALL,
                                  {{Text(V_DZH_NO), CODE_None},
                                   {Text(V_DZH_ENTER_FREE_CODE), CODE_Enter},
                                   {Text(V_DZH_SELECT_FREE_CODE), CODE_Select},
                                   {Text(V_DZH_TGP_CODE), CODE_Menu}}));
  AddCtrl(MakeChoice(L_When, P_DZH_REC_CODE,
                     {{Text(V_DZH_REC_AFTER_PT), CODE_After}, {Text(V_DZH_REC_BEFORE_PT), CODE_Before}}));
  auto* note = AddCtrl(std::make_unique<GUI::CheckBoxCtrlC>());
  note->SetId(L_Note);
  note->SetText(Text(P_RECORD_OFF_INFO));
  AddCtrl(MakeChoice(L_Orientation, P_DZH_STAKE_ORIENTATION,
                     {{Text(V_DZH_FROM_STATION), SEEN_FromStation}, {Text(V_DZH_TO_STATION), SEEN_ToStation}}));
  auto* method = AddCtrl(
      MakeChoice(L_Method, P_DZH_OFFSETS_VALUES_METHOD,
                 {{Text(V_DZH_OFFSETS_MANUAL), OFFSETS_Manual}, {Text(V_DZH_OFFSETS_AUTO), OFFSETS_Automatic}}));
  AddCtrl(MakeOffsetLine(L_Cross, P_DZH_PRISM_CROSS, -MAX_OFFSET));
  AddCtrl(MakeOffsetLine(L_Length, P_DZH_PRISM_LENGHT, 0));
  AddCtrl(MakeChoice(
      L_HotKey, P_DZH_HOT_KEY_OFFSETS_MENU,
      {{HostText(HOST_None), 1}, {L"F7", 2}, {L"F8", 3}, {L"F9", 4}, {L"F10", 5}, {L"F11", 6}, {L"F12", 7}}));
  QTN_ASSERT(Group(L_Code, L_When));
  QTN_ASSERT(Group(L_Method, L_Length));
  m_changes.Attach(code->GetSubject());
  m_changes.Attach(method->GetSubject());
}

void CnfGeneralDialogC::OnDialogActivated() {
  StandardDialogC::OnDialogActivated();
  UpdateStates();
}

void CnfGeneralDialogC::UpdateStates() {
  GetCtrl(L_When)->SetEnabled(Choice(*this, L_Code).GetSelectedId() != CODE_None);
  const bool manual = Choice(*this, L_Method).GetSelectedId() == OFFSETS_Manual;
  GetCtrl(L_Cross)->SetEnabled(manual);
  GetCtrl(L_Length)->SetEnabled(manual);
}

void CnfGeneralDialogC::RefreshControls() {
  StandardDialogC::RefreshControls();
  Choice(*this, L_Code).SetSelectedId(m_config->CodeMode);
  Choice(*this, L_When).SetSelectedId(m_config->RecordCode);
  GetCtrlAs<GUI::CheckBoxCtrlC>(L_Note)->SetChecked(m_config->RecordOffsetInfo);
  Choice(*this, L_Orientation).SetSelectedId(m_config->StakeOrientation);
  Choice(*this, L_Method).SetSelectedId(m_config->OffsetsValuesMethod);
  OffsetInput(*this, L_Cross).SetValue(m_config->PrismCross);
  OffsetInput(*this, L_Length).SetValue(m_config->PrismLength);
  Choice(*this, L_HotKey).SetSelectedId(m_config->HotKeyOffsetsMenu);
  UpdateStates();
}

void CnfGeneralDialogC::UpdateData() {
  StandardDialogC::UpdateData();
  m_config->CodeMode = Choice(*this, L_Code).GetSelectedId();
  m_config->RecordCode = Choice(*this, L_When).GetSelectedId();
  m_config->RecordOffsetInfo = GetCtrlAs<GUI::CheckBoxCtrlC>(L_Note)->IsChecked();
  m_config->StakeOrientation = Choice(*this, L_Orientation).GetSelectedId();
  m_config->OffsetsValuesMethod = Choice(*this, L_Method).GetSelectedId();
  m_config->PrismCross = OffsetInput(*this, L_Cross).GetValue();
  m_config->PrismLength = OffsetInput(*this, L_Length).GetValue();
  m_config->HotKeyOffsetsMenu = Choice(*this, L_HotKey).GetSelectedId();
}

// ---- reflectors

CnfReflectorsTableDlgC::CnfReflectorsTableDlgC(ConfigModelC* config) : m_config(config) {
  m_poTable = SetTable(std::make_unique<GUI::ListMultiColCtrlC>());
  m_poTable->AddCol(Text(T_DZH_REFLECTOR_NAME), CI_ReflName);
  m_poTable->AddCol(Text(T_DZH_OFFSET_CROSS), CI_OffCross);
  m_poTable->AddCol(Text(T_DZH_OFFSET_LENGHT), CI_OffLenght);
  m_poTable->AddColSelection(CI_ReflName, CI_OffCross, CI_OffLenght);
}

void CnfReflectorsTableDlgC::RefreshControls() {
  const int selected = m_poTable->GetSelectedId();
  m_poTable->RemoveAllRows();
  const auto show = [](double offset) { return GUI::Value2String(offset, GUI::ComboLineCtrlC::IC_Distance, true); };
  int row = 0;
  for (const ReflectorOffsetsC& one : m_config->vOffReflectors) {
    QTN_ASSERT(m_poTable->AddRow(row));
    m_poTable->SetCellText(CI_ReflName, row, one.oDef.GetName());
    m_poTable->SetCellText(CI_OffCross, row, show(one.dOffsetCross));
    m_poTable->SetCellText(CI_OffLenght, row, show(one.dOffsetLength));
    ++row;
  }
  if (selected >= 0) m_poTable->SetSelectedId(std::min(selected, row - 1));
  TableDialogC::RefreshControls();
}

void CnfReflectorsTableDlgC::SelectReflectorInUse() {
  TPI::MeasConfigC config;
  if (!config.Get()) return;
  for (size_t i = 0; i < m_config->vOffReflectors.size(); ++i)
    if (m_config->vOffReflectors[i].oDef.GetName() == config.GetReflectorName()) m_poTable->SetSelectedId(int(i));
}

CnfEditReflectorDialogC::CnfEditReflectorDialogC(ConfigModelC* config, size_t index)
    : m_config(config), m_entry(config->vOffReflectors.at(index)) {
  SetTitle(Text(T_DZH_EDIT_REFLECTOR));
  auto* name = AddCtrl(std::make_unique<GUI::ComboLineCtrlC>(GUI::ComboLineCtrlC::IC_String));
  name->SetId(ID_Name);
  name->SetCaption(HostText(HOST_Name));
  name->SetCtrlState(GUI::BaseCtrlC::CS_FocusUnable);
  AddCtrl(MakeOffsetLine(ID_Cross, P_DZH_OFFSET_CROSS, -MAX_OFFSET));
  AddCtrl(MakeOffsetLine(ID_Length, P_DZH_OFFSET_LENGHT, 0));
  QTN_ASSERT(Group(ID_Cross, ID_Length));
  SetFunctionKey(GUI::FK1, HostText(HOST_Continue), this);
  SetFunctionKey(GUI::FK3, HostText(NO_TEXT), nullptr, false);
  SetFunctionKey(GUI::FK5, HostText(HOST_Default), this);
}

void CnfEditReflectorDialogC::RefreshControls() {
  StandardDialogC::RefreshControls();
  GetCtrlAs<GUI::ComboLineCtrlC>(ID_Name)->GetStringInputCtrl()->SetString(m_entry.oDef.GetName());
  OffsetInput(*this, ID_Cross).SetValue(m_entry.dOffsetCross);
  OffsetInput(*this, ID_Length).SetValue(m_entry.dOffsetLength);
}

void CnfEditReflectorDialogC::UpdateData() {
  StandardDialogC::UpdateData();
  m_entry.dOffsetCross = OffsetInput(*this, ID_Cross).GetValue();
  m_entry.dOffsetLength = OffsetInput(*this, ID_Length).GetValue();
}

void CnfEditReflectorDialogC::OnF1Pressed() {
  if (Close(GUI::EC_KEY_CONT, true))
    m_config->SetReflectorOffsets(m_entry.oDef, m_entry.dOffsetCross, m_entry.dOffsetLength);
}

void CnfEditReflectorDialogC::OnF5Pressed() {
  double cross = 0, length = 0;
  if (!ConfigModelC::GetReflectorOffsetsByDefault(m_entry.oDef.GetType(), cross, length)) return;
  m_entry.dOffsetCross = cross;
  m_entry.dOffsetLength = length;
  RefreshControls();
}

CnfReflectorsCtrlC::CnfReflectorsCtrlC(ConfigModelC* config) : m_config(config) {
  m_table = AddDialog(DLG_Table, std::make_unique<CnfReflectorsTableDlgC>(config));
  SetFunctionKey(GUI::FK3, HostText(HOST_Edit), this);
}

void CnfReflectorsCtrlC::OnPageShown() {
  ControllerC::OnPageShown();
  m_config->UpdateReflectorList();  // the instrument may have got other ones
  m_table->RefreshControls();
  m_table->SelectReflectorInUse();
}

void CnfReflectorsCtrlC::OnF3Pressed() {
  const int row = m_table->GetSelectedRow();
  if (row < 0 || size_t(row) >= m_config->vOffReflectors.size()) return;
  RemoveDialog(DLG_Editor);
  QTN_ASSERT(AddDialog(DLG_Editor, std::make_unique<CnfEditReflectorDialogC>(m_config.Get(), size_t(row))));
  QTN_ASSERT(SetActiveDialog(DLG_Editor, true));
}

void CnfReflectorsCtrlC::OnActiveDialogClosed(int id, int result) {
  ControllerC::OnActiveDialogClosed(id, result);
  if (id == DLG_Editor) m_table->RefreshControls();
}

// ---- controller

ConfigControllerC::ConfigControllerC(GUI::ApplicationC* application, ConfigModelC* config)
    : AppConfigControllerC(application, DZH_APP_ID) {
  if (!Open(config, Text(T_DZH_CONFIG))) return;
  GetTabbedDialog()->AddPage(std::make_unique<CnfGeneralDialogC>(config), Text(TT_DZH_CONFIG_GENERAL));
  AddPage(std::make_unique<CnfReflectorsCtrlC>(config), Text(TT_DZH_CONFIG_REFLECTORS));
  SetFunctionKey(GUI::SHFK2, HostText(NO_TEXT), nullptr, false);
}

ConfigModelC& ConfigControllerC::GetConfig() const { return dynamic_cast<ConfigModelC&>(*GetModel()); }

void ConfigControllerC::UpdateModel(unsigned key, CPI::ArchiveC* archive) {
  AppConfigControllerC::UpdateModel(key, archive);
  if (key == 0 && archive) GetConfig().Read(*archive, GetConfig().GetStoredVersion());
}

void ConfigControllerC::ReadModel(unsigned key, CPI::ArchiveC* archive) {
  AppConfigControllerC::ReadModel(key, archive);
  if (key == 0 && archive) GetConfig().Write(*archive);
}

void ConfigControllerC::OnF1Pressed() {
  AppConfigControllerC::OnF1Pressed();
  GetConfig().GetChangeSubject().Notify(0);
}
}
