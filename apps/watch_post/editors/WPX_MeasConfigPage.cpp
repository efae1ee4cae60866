#include "editors/WPX_MeasConfigPage.h"

namespace WPX {
namespace {
enum { C_Prism = 5, C_PrismHeight, C_EdmMode, C_EdmAvgNr, C_AtrMode, C_AtrVisibility, C_AtrFovReduct };
}

MeasConfigPage::MeasConfigPage(WhatT what, const StringC& remark) {
  const auto add = [this](auto line) {
    if (line) AddCtrl(std::move(line));
  };
  add(m_handler.CreateReflectorCtrl(C_Prism));
  add(m_handler.CreateReflectorHeightCtrl(C_PrismHeight));
  Group(C_Prism, C_PrismHeight);
  if (what == ReflectorOnly) return;
  add(m_handler.CreateAtrModeCtrl(C_AtrMode));
  add(m_handler.CreateAtrVisibilityCtrl(C_AtrVisibility));
  add(m_handler.CreateOptionCheckBox(C_AtrFovReduct));
  add(m_handler.CreateEdmModeCtrl(C_EdmMode));
  add(m_handler.CreateEdmAvgNrCtrl(C_EdmAvgNr));
  if (!remark.IsEmpty()) AddCtrl(std::make_unique<GUI::TextCtrlC>())->SetText(remark);
}

void MeasConfigPage::Edit(TPI::MeasConfigC& config, bool& narrowField) {
  m_config = &config;
  m_narrowField = &narrowField;
}

void MeasConfigPage::RefreshControls() {
  if (!m_config) return;
  m_handler.CopyReflectors(*m_config);
  m_handler.SetOption(*m_narrowField);
  m_handler.RefreshControls();
  StandardDialogC::RefreshControls();
}

void MeasConfigPage::UpdateData() {
  if (!m_config) return;
  m_handler.UpdateData();
  *m_config = m_handler.GetMeasConfig();
  *m_narrowField = m_handler.GetOption();
}
}
