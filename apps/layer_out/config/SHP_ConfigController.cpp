#include "config/SHP_ConfigController.h"

#include "SHP_Texts.h"
#include "app/SettingsPage.h"

namespace SHP {
namespace {
using PageT = std::unique_ptr<ABL::SettingsPageC>;

PageT MakeObjectsPage(ShpConfigModelC& config) {
  auto page = std::make_unique<ABL::SettingsPageC>();
  const auto add = [&](EXP::ExportFlagT flag, TextTokenT text) {
    return page->AddCheck(
        Text(text), [&config, flag] { return config.IsExportFlagOn(flag); },
        [&config, flag](bool isOn) { config.ModifyExportFlag(isOn ? flag : 0, isOn ? 0 : flag); });
  };
  auto* points = add(EXP::EF_Points, P_SHP_POINTS);
  add(EXP::EF_Lines, P_SHP_LINES);
  QTN_ASSERT(page->Group(points, add(EXP::EF_Areas, P_SHP_AREAS)));
  return page;
}

// How layers are made.
PageT MakeLayersPage(ShpConfigModelC& config) {
  auto page = std::make_unique<ABL::SettingsPageC>();
  page->AddChoice(
      Text(P_SHP_DIMENSIONS), {{0, Text(V_SHP_2D)}, {1, Text(V_SHP_3D)}}, [&config] { return config.GetOptionValue(); },
      [&config](int dimensions) { config.SetOptionValue(dimensions); });
  auto* encode = page->AddCheck(Text(P_SHP_CFG_ENCODE_FIELD), config.isEncodeField);
  QTN_ASSERT(page->Group(encode, page->AddCheck(Text(P_SHP_CFG_EXPORT_EMPTY), config.isExportEmpty)));
  page->AddCheck(Text(P_SHP_ADD_JOB_NAME_TO_LAYER_NAME), config.isJobNameInLayerName);
  auto* points = page->AddCheck(Text(P_SHP_ADD_ALL_POINTS_TO_SAME_LAYER), config.areAllPointsInOneLayer);
  page->AddCheck(Text(P_SHP_ADD_ALL_LINES_TO_SAME_LAYER), config.areAllLinesInOneLayer);
  auto* areas = page->AddCheck(Text(P_SHP_ADD_ALL_AREAS_TO_SAME_LAYER), config.areAllAreasInOneLayer);
  QTN_ASSERT(page->Group(points, areas));
  return page;
}
}

ShpConfigControllerC::ShpConfigControllerC(ShpConfigModelC* config) : BaseConfigControllerC(config) {
  QTN_ASSERT(AddConfigPage(1, MakeObjectsPage(*config), Text(TT_SHP_EXPORT)));
  QTN_ASSERT(AddConfigPage(2, MakeLayersPage(*config), Text(TT_SHP_CFG_SHAPEFILE)));
  QTN_ASSERT(AddConfigPage(3, std::make_unique<ShpFieldTableDlgC>(config), Text(TT_SHP_CFG_PAGE_FIELDS)));
}

ShpFieldTableDlgC::ShpFieldTableDlgC(ShpConfigModelC* config)
    : m_config(config),
      m_ListCtrl(SetTable(std::make_unique<GUI::ListMultiColCtrlC>())),
      m_checked([this](int event, int) {
        const int field = m_ListCtrl->GetSelectedId();
        if (event == GUI::CE_RowChecked && field >= 0) SetExported(field, m_ListCtrl->IsRowChecked(field));
      }) {
  m_ListCtrl->SetCheckable(true);
  QTN_ASSERT(m_ListCtrl->AddCol(HostText(HOST_Name), CI_Name));
  QTN_ASSERT(m_ListCtrl->AddCol(Text(MD_SHP_FIELDNAME), CI_FieldName));
  QTN_ASSERT(m_ListCtrl->AddCol(Text(MD_SHP_EXPORT), CI_Export));
  m_ListCtrl->AddColSelection(CI_Name, CI_FieldName, CI_Export);
  QTN_ASSERT(m_ListCtrl->SetColSelection(0));
  m_checked.Attach(m_ListCtrl->GetSubject());
  ShowKeys();
}

void ShpFieldTableDlgC::ShowKeys() {
  SetFunctionKey(GUI::FK4, Text(K_SHP_EXPORT), this);
  SetFunctionKey(GUI::SHFK5, HostText(m_areAllOn ? HOST_None : HOST_All), this);
  RefreshFunctionKeys();
}

void ShpFieldTableDlgC::SetExported(int field, bool isExported) {
  m_ListCtrl->SetRowChecked(field, isExported);
  m_ListCtrl->SetCellText(CI_Export, field, HostText(isExported ? HOST_Yes : HOST_No));
}

void ShpFieldTableDlgC::RefreshControls() {
  const int selected = m_ListCtrl->GetSelectedId();
  m_ListCtrl->RemoveAllRows();
  for (const FieldConfig& field : m_config->m_Fields) {
    QTN_ASSERT(m_ListCtrl->AddRow(field.id));
    m_ListCtrl->SetCellText(CI_Name, field.id, field.title);
    m_ListCtrl->SetCellText(CI_FieldName, field.id, StringC(field.name));
    SetExported(field.id, field.isExported);
  }
  if (selected >= 0) m_ListCtrl->SetSelectedId(selected);
  TableDialogC::RefreshControls();
}

void ShpFieldTableDlgC::UpdateData() {
  TableDialogC::UpdateData();
  for (FieldConfig& field : m_config->m_Fields) field.isExported = m_ListCtrl->IsRowChecked(field.id);
}

void ShpFieldTableDlgC::OnF4Pressed() {
  const int field = m_ListCtrl->GetSelectedId();
  if (field >= 0) SetExported(field, !m_ListCtrl->IsRowChecked(field));
}

void ShpFieldTableDlgC::OnSHF5Pressed() {
  m_areAllOn = !m_areAllOn;
  for (const FieldConfig& field : m_config->m_Fields) SetExported(field.id, m_areAllOn);
  ShowKeys();
}
}
