#include "description/KNM_StakeDescriptionPage.h"

#include "base/HostTexts.h"
#include "description/KNM_StakeDescription.h"
#include "gui/ComboLine.h"
#include "gui/Message.h"

namespace KNM {
namespace {
constexpr int MAX_PREFIX = 10;

StakeElementsT Sort(StakeElementsT elements) {
  std::stable_sort(elements.begin(), elements.end(),
                   [](const auto& a, const auto& b) { return a.unPosition < b.unPosition; });
  return elements;
}
}

// Of a point that lies on the side and at the height that the list names first.
StringC GetDescriptionSample(const StakeElementsT& elements, bool forLine) {
  const StakeElementsT sorted = Sort(elements);
  const auto getSample = [&sorted](StakeElementT negative, StakeElementT positive) {
    const auto first = std::ranges::find_if(
        sorted, [&](const auto& one) { return one.bEnabled && (one.eType == negative || one.eType == positive); });
    return first != sorted.end() && first->eType == positive ? 1.2345 : -1.2345;
  };
  StakedPointS sample;
  sample.isLine = forLine;
  sample.designId = L"123";
  sample.code = forLine ? L"ROW" : L"BLDG";
  sample.codeDescription = forLine ? L"Right of way" : L"Building";
  sample.line = L"Line123";
  sample.chainage = 123.45;
  sample.offset = getSample(SE_OffsetLeft, SE_OffsetRight);
  sample.heightDifference = getSample(SE_Cut, SE_Fill);
  sample.distance = sample.distanceAlong = 1.2345;
  sample.place = SDI::PositionC::InGrid(0, 0, 1.2345);
  return ComposeStakeDescription(elements, sample);
}

StakeDescriptionPageC::StakeDescriptionPageC(ConfigModelC& config)
    : m_config(config), m_elements(Sort(config.GetStakeDescriptionElements())) {}

void StakeDescriptionPageC::OnInitDialog() {
  GUI::ComboLineFlexCtrlC* titles = AddCtrl(std::make_unique<GUI::ComboLineFlexCtrlC>());
  for (const TextTokenT title : {P_KNM_DESCRIPTION_ELEMENT, P_KNM_DESCRIPTION_PREFIX})
    titles->AddChild(std::make_unique<GUI::TextCtrlC>())->SetText(Text(title));
  for (size_t i = 0; i < m_elements.size(); ++i) {
    GUI::ComboLineFlexCtrlC* row = AddCtrl(std::make_unique<GUI::ComboLineFlexCtrlC>());
    row->SetId(10 * int(i + 1) + 9);  // the focus is reported by the row
    auto check = std::make_unique<GUI::CheckBoxCtrlC>();
    check->SetId(10 * int(i + 1));
    auto prefix = std::make_unique<GUI::ComboLineCtrlC>(GUI::ComboLineCtrlC::IC_String);
    prefix->SetId(10 * int(i + 1) + 1);
    prefix->SetEmptyAllowed(true);
    prefix->GetStringInputCtrl()->SetCharsCountMax(MAX_PREFIX);
    prefix->GetStringInputCtrl()->SetKeepsBlanks();
    GUI::CheckBoxCtrlC* placed = row->AddChild(std::move(check));
    m_rows.push_back({placed, row->AddChild(std::move(prefix))});
  }
  SetFunctionKey(GUI::FK2, Text(K_KNM_PREVIEW), this);
  SetFunctionKey(GUI::FK3, Text(K_KNM_ALL), this);
  SetFunctionKey(GUI::SHFK5, HostText(HOST_Default), this);
  Show();
  StandardDialogC::OnInitDialog();
}

void StakeDescriptionPageC::RefreshControls() {
  m_elements = Sort(m_config.GetStakeDescriptionElements());
  Show();
  StandardDialogC::RefreshControls();
}

void StakeDescriptionPageC::Show() {
  for (size_t i = 0; i < m_rows.size(); ++i) {
    m_rows[i].check->SetText(m_elements[i].strName);
    m_rows[i].check->SetChecked(m_elements[i].bEnabled);
    m_rows[i].prefix->GetStringInputCtrl()->SetString(m_elements[i].strPrefix);
  }
}
void StakeDescriptionPageC::Take() {
  for (size_t i = 0; i < m_rows.size(); ++i) {
    m_elements[i].unPosition = uint16_t(i);
    m_elements[i].bEnabled = m_rows[i].check->IsChecked();
    m_elements[i].strPrefix = m_rows[i].prefix->GetStringInputCtrl()->GetString();
  }
}
void StakeDescriptionPageC::UpdateData() {
  Take();
  StakeElementsT elements = m_elements;
  std::sort(elements.begin(), elements.end(), [](const auto& a, const auto& b) { return a.eType < b.eType; });
  if (elements != m_config.GetStakeDescriptionElements()) m_config.SetStakeDescriptionElements(elements);
  StandardDialogC::UpdateData();
}

void StakeDescriptionPageC::OnChildFocusGot(int id) {
  StandardDialogC::OnChildFocusGot(id);
  m_row = id >= 10 ? size_t(id / 10 - 1) : 0;
  if (m_row + 1 < m_rows.size())
    SetFunctionKey(GUI::FK4, Text(K_KNM_LATER), this);
  else
    RemoveFunctionKey(GUI::FK4);
  if (m_row > 0)
    SetFunctionKey(GUI::FK5, Text(K_KNM_EARLIER), this);
  else
    RemoveFunctionKey(GUI::FK5);
  RefreshFunctionKeys();
}

void StakeDescriptionPageC::OnF2Pressed() {
  Take();
  const StringC text = Text(P_KNM_PREVIEW_POINT) + StringC(L":\n") + GetDescriptionSample(m_elements, false) +
                       StringC(L"\n\n") + Text(P_KNM_PREVIEW_LINE) + StringC(L":\n") +
                       GetDescriptionSample(m_elements, true);
  GUI::ShowMessage(GUI::MessageDialogC::MT_Info, 0, text);
}
void StakeDescriptionPageC::OnF3Pressed() {
  const bool areAll = std::all_of(m_rows.begin(), m_rows.end(), [](const RowS& row) { return row.check->IsChecked(); });
  for (const RowS& row : m_rows) row.check->SetChecked(!areAll);
}
void StakeDescriptionPageC::Move(int by) {
  const size_t other = m_row + by;
  if (other >= m_rows.size()) return;
  Take();
  std::swap(m_elements[m_row], m_elements[other]);
  Show();
  m_rows[other].prefix->SetFocus();
}
void StakeDescriptionPageC::OnF4Pressed() { Move(1); }
void StakeDescriptionPageC::OnF5Pressed() { Move(-1); }
void StakeDescriptionPageC::OnSHF5Pressed() {
  m_elements = Sort(GetDefaultStakeElements());
  Show();
  if (!m_rows.empty()) m_rows.front().check->SetFocus();
}
}
