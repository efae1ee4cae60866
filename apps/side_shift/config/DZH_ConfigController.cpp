#include "config/DZH_ConfigController.h"

#include "DZH_Texts.h"
#include "brannlib/pages/GUIEx_Lines.h"
#include "config/DZH_ReflectorPages.h"
#include "gui/TabbedDialog.h"

namespace DZH {
namespace {
enum DialogT { DLG_Table = 2, DLG_Editor = 3 };

std::unique_ptr<ABL::SettingsPageC> MakeGeneralPage(ConfigModelC& config) {
  auto page = std::make_unique<ABL::SettingsPageC>();
  auto* code = page->AddChoice(Text(P_CODE_AFTER_ALL),
                               {{CODE_None, Text(V_DZH_NO)},
                                {CODE_Enter, Text(V_DZH_ENTER_FREE_CODE)},
                                {CODE_Select, Text(V_DZH_SELECT_FREE_CODE)},
                                {CODE_Menu, Text(V_DZH_TGP_CODE)}},
                               config.CodeMode);
  auto* when = page->AddChoice(Text(P_DZH_REC_CODE),
                               {{CODE_After, Text(V_DZH_REC_AFTER_PT)}, {CODE_Before, Text(V_DZH_REC_BEFORE_PT)}},
                               config.RecordCode);
  page->AddCheck(Text(P_RECORD_OFF_INFO), config.RecordOffsetInfo);
  page->AddChoice(Text(P_DZH_STAKE_ORIENTATION),
                  {{SEEN_FromStation, Text(V_DZH_FROM_STATION)}, {SEEN_ToStation, Text(V_DZH_TO_STATION)}},
                  config.StakeOrientation);
  auto* method =
      page->AddChoice(Text(P_DZH_OFFSETS_VALUES_METHOD),
                      {{OFFSETS_Manual, Text(V_DZH_OFFSETS_MANUAL)}, {OFFSETS_Automatic, Text(V_DZH_OFFSETS_AUTO)}},
                      config.OffsetsValuesMethod);
  auto* cross = page->AddLength(Text(P_DZH_PRISM_CROSS), -MAX_OFFSET, MAX_OFFSET, config.PrismCross);
  auto* length = page->AddLength(Text(P_DZH_PRISM_LENGHT), 0, MAX_OFFSET, config.PrismLength);
  page->AddChoice(Text(P_DZH_HOT_KEY_OFFSETS_MENU),
                  {{1, HostText(HOST_None)}, {2, L"F7"}, {3, L"F8"}, {4, L"F9"}, {5, L"F10"}, {6, L"F11"}, {7, L"F12"}},
                  config.HotKeyOffsetsMenu);
  page->EnableWhile(when, [=] { return code->GetComboBoxInputCtrl()->GetSelectedId() != CODE_None; });
  for (GUI::BaseCtrlC* line : {cross, length})
    page->EnableWhile(line, [=] { return method->GetComboBoxInputCtrl()->GetSelectedId() == OFFSETS_Manual; });
  QTN_ASSERT(page->Group(code, when));
  QTN_ASSERT(page->Group(method, length));
  return page;
}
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
  GUIEx::AddOutput(*this, HostText(HOST_Name), [this] { return m_entry.oDef.GetName(); });
  auto* cross = AddLength(Text(P_DZH_OFFSET_CROSS), -MAX_OFFSET, MAX_OFFSET, m_entry.dOffsetCross);
  auto* length = AddLength(Text(P_DZH_OFFSET_LENGHT), 0, MAX_OFFSET, m_entry.dOffsetLength);
  QTN_ASSERT(Group(cross, length));
  SetFunctionKey(GUI::FK1, HostText(HOST_Continue), this);
  SetFunctionKey(GUI::FK3, HostText(NO_TEXT), nullptr, false);
  SetFunctionKey(GUI::FK5, HostText(HOST_Default), this);
}

void CnfEditReflectorDialogC::OnF1Pressed() {
  if (!Close(GUI::EC_KEY_CONT, true)) return;
  m_config->SetReflectorOffsets(m_entry.oDef, m_entry.dOffsetCross, m_entry.dOffsetLength);
  m_config->Store();  // tells when it fails
  m_config->GetChangeSubject().Notify(0);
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

ConfigControllerC::ConfigControllerC(ConfigModelC* config) : AppConfigControllerC(DZH_APP_ID) {
  if (!Open(config, Text(T_DZH_CONFIG))) return;
  GetTabbedDialog()->AddPage(MakeGeneralPage(*config), Text(TT_DZH_CONFIG_GENERAL));
  AddPage(std::make_unique<CnfReflectorsCtrlC>(config), Text(TT_DZH_CONFIG_REFLECTORS));
  SetFunctionKey(GUI::SHFK2, HostText(NO_TEXT), nullptr, false);
}

void ConfigControllerC::OnF1Pressed() {
  AppConfigControllerC::OnF1Pressed();
  dynamic_cast<ConfigModelC&>(*GetModel()).GetChangeSubject().Notify(0);
}
}
