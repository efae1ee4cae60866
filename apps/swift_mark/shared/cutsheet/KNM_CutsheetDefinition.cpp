#include "cutsheet/KNM_CutsheetDefinition.h"

#include "app/SettingsPage.h"
#include "base/Archive.h"
#include "base/HostTexts.h"
#include "gui/ComboLine.h"
#include "gui/Config.h"
#include "gui/ValueText.h"

namespace KNM {
namespace {
constexpr int KEY_Definition = 3, ARCHIVE_VERSION = 2;

// In the user's order of coordinates.
CutsheetDefinitionS GetDefaultCutsheet() {
  CutsheetDefinitionS definition;
  definition.name = HostText(HOST_Default);
  definition.created = GUI::GetActualTime();
  const auto [difference, otherDifference] = GUI::InPlanOrder(COL_EastingDifference, COL_NorthingDifference);
  const auto [coordinate, otherCoordinate] = GUI::InPlanOrder(COL_Easting, COL_Northing);
  definition.columns = {COL_PointId,     COL_Code,     COL_CutFill,     COL_Distance, difference,
                        otherDifference, coordinate,   otherCoordinate, COL_Height,   COL_Quality2D,
                        COL_Quality1D,   COL_Chainage, COL_Offset};
  return definition;
}
}

size_t CutsheetDefinitionS::GetWidth() const {
  size_t width = columns.size();
  while (width > 0 && columns[width - 1] == COL_None) --width;
  return width;
}

CutsheetDefinitionS LoadCutsheet() {
  CPI::ConfigSetArchiveC archive(KNM_APP_ID, KEY_Definition);
  unsigned long version = 0;
  if (!archive.Open() || !archive.GetVersionNumber(&version) || version != ARCHIVE_VERSION) return GetDefaultCutsheet();
  CutsheetDefinitionS stored;
  bool isWhole = archive.Read(stored.name) && archive.Read(stored.created) && archive.Read(stored.separator) &&
                 archive.Read(stored.hasTitles);
  for (int& column : stored.columns) {
    isWhole = isWhole && archive.Read(column);
    if (column < COL_None || column >= COL_COUNT) column = COL_None;
  }
  if (stored.separator < stored.SEP_Comma || stored.separator > stored.SEP_Semicolon)
    stored.separator = stored.SEP_Comma;
  return isWhole ? stored : GetDefaultCutsheet();
}
bool StoreCutsheet(const CutsheetDefinitionS& definition) {
  CPI::ConfigSetArchiveC archive(KNM_APP_ID, KEY_Definition);
  archive.SetVersionNumber(ARCHIVE_VERSION);
  archive.Write(definition.name), archive.Write(definition.created), archive.Write(definition.separator);
  archive.Write(definition.hasTitles);
  for (const int column : definition.columns) archive.Write(column);
  return archive.Store();
}

CutsheetDefinitionControllerC::CutsheetDefinitionControllerC(CutsheetDefinitionS& definition)
    : m_definition(definition) {
  SetTextApplId(KNM_APP_ID);
}

void CutsheetDefinitionControllerC::OnInitController() {
  using D = CutsheetDefinitionS;
  auto page = std::make_unique<ABL::SettingsPageC>();
  page->SetTitle(Text(T_KNM_COLUMNS));
  GUI::ComboLineCtrlC* separator = page->AddChoice(Text(P_KNM_SEPARATOR),
                                                   {{D::SEP_Comma, HostText(HOST_Comma)},
                                                    {D::SEP_Semicolon, HostText(HOST_Semicolon)},
                                                    {D::SEP_Tab, HostText(HOST_Tab)},
                                                    {D::SEP_Blank, Text(V_KNM_BLANK)}},
                                                   m_definition.separator);
  page->Group(separator, page->AddCheck(Text(P_KNM_WITH_TITLES), m_definition.hasTitles));
  ABL::SettingsPageC::ChoicesT choices{{COL_None, HostText(HOST_None)}};
  for (int column = 1; column < COL_COUNT; ++column) choices.emplace_back(column, GetColumnTitle(column));
  for (size_t i = 0; i < m_definition.columns.size(); ++i) {
    m_columns.push_back(page->AddChoice(Text(P_KNM_COLUMN, int(i + 1)), choices, m_definition.columns[i]));
  }
  m_page = AddDialog(1, std::move(page), true);
  SetFunctionKey(GUI::FK1, HostText(HOST_Continue), this);
  SetFunctionKey(GUI::FK4, HostText(HOST_Clear), this);
  SetFunctionKey(GUI::FK5, HostText(HOST_Default), this);
  ControllerC::OnInitController();
}

void CutsheetDefinitionControllerC::ShowColumns(const std::array<int, 37>& columns) {
  for (size_t i = 0; i < columns.size(); ++i) m_columns[i]->GetComboBoxInputCtrl()->SetSelectedId(columns[i]);
}
void CutsheetDefinitionControllerC::OnF1Pressed() {
  if (!m_page->ConfirmInput()) return;
  m_page->UpdateData();
  StoreCutsheet(m_definition);
  Close(GUI::EC_KEY_CONT);
}
void CutsheetDefinitionControllerC::OnF4Pressed() { ShowColumns({}); }
void CutsheetDefinitionControllerC::OnF5Pressed() { ShowColumns(GetDefaultCutsheet().columns); }
}
