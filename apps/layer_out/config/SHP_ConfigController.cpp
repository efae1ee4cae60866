#include "config/SHP_ConfigController.h"

#include "SHP_Texts.h"

namespace SHP {
namespace {
constexpr unsigned c_FirstVersion = 5, c_VersionWithDimensions = 6, c_VersionWithLayers = 7;

struct FlagBoxT {
  EXP::ExportFlagT flag;
  TextTokenT text;
};
constexpr FlagBoxT c_Objects[] = {
    {EXP::EF_Points, P_SHP_POINTS}, {EXP::EF_Lines, P_SHP_LINES}, {EXP::EF_Areas, P_SHP_AREAS}};

struct SwitchBoxT {
  bool ShpConfigModelC::*setting;
  TextTokenT text;
};
constexpr SwitchBoxT c_Switches[] = {{&ShpConfigModelC::isEncodeField, P_SHP_CFG_ENCODE_FIELD},
                                     {&ShpConfigModelC::isExportEmpty, P_SHP_CFG_EXPORT_EMPTY},
                                     {&ShpConfigModelC::isJobNameInLayerName, P_SHP_ADD_JOB_NAME_TO_LAYER_NAME},
                                     {&ShpConfigModelC::areAllPointsInOneLayer, P_SHP_ADD_ALL_POINTS_TO_SAME_LAYER},
                                     {&ShpConfigModelC::areAllLinesInOneLayer, P_SHP_ADD_ALL_LINES_TO_SAME_LAYER},
                                     {&ShpConfigModelC::areAllAreasInOneLayer, P_SHP_ADD_ALL_AREAS_TO_SAME_LAYER}};
constexpr int c_Dimensions = 10;  // line; the boxes have the numbers of their texts

void AddBox(GUI::StandardDialogC& dialog, TextTokenT text) {
  auto* box = dialog.AddCtrl(std::make_unique<GUI::CheckBoxCtrlC>());
  box->SetId(int(text));
  box->SetText(Text(text));
}
GUI::CheckBoxCtrlC& GetBox(const GUI::DialogC& dialog, TextTokenT text) {
  return *dialog.GetCtrlAs<GUI::CheckBoxCtrlC>(int(text));
}
GUI::ComboBoxCtrlC& GetDimensions(const GUI::DialogC& dialog) {
  return *dialog.GetCtrlAs<GUI::ComboLineCtrlC>(c_Dimensions)->GetComboBoxInputCtrl();
}
}

// ---------------------------------------------------------------- controller

ShpConfigControllerC::ShpConfigControllerC(GUI::ControllerC* parent, ShpConfigModelC* config)
    : BaseConfigControllerC(parent, config) {
  SetTitle(Text(JM_SHP_APP_NAME));
  EnsureLoaded();
}

ShpConfigModelC& ShpConfigControllerC::GetConfig() const { return dynamic_cast<ShpConfigModelC&>(*GetModel()); }

void ShpConfigControllerC::OnInitController() {
  ShpConfigModelC* config = &GetConfig();
  QTN_ASSERT(AddConfigPage(DID_ExportObjects, std::make_unique<ExportObjectsDlgC>(config), Text(TT_SHP_EXPORT)));
  QTN_ASSERT(AddConfigPage(DID_General, std::make_unique<GeneralDlgC>(config), Text(TT_SHP_CFG_SHAPEFILE)));
  QTN_ASSERT(AddConfigPage(DID_Attributes, std::make_unique<ShpFieldTableDlgC>(config), Text(TT_SHP_CFG_PAGE_FIELDS)));
  BaseConfigControllerC::OnInitController();
}

bool ShpConfigControllerC::UpdateModelMigrated(unsigned key, CPI::ArchiveC* archive, unsigned from, unsigned to) {
  if (from < c_FirstVersion || from > to) return false;
  UpdateModel(key, archive);
  return true;
}

void ShpConfigControllerC::UpdateModel(unsigned key, CPI::ArchiveC* archive) {
  BaseConfigControllerC::UpdateModel(key, archive);
  ShpConfigModelC& config = GetConfig();
  if (!archive || int(key) != config.GetArchiveKey()) return;
  int totalFields = 0;
  if (!archive->Read(config.isEncodeField) || !archive->Read(config.isExportEmpty) || !archive->Read(totalFields))
    return;
  if (!QTN_ASSERT(totalFields < FieldConfig::FI_Last)) return;
  for (int i = 0; i < totalFields; ++i) {
    int id = 0;
    bool isExported = false;
    if (!archive->Read(id) || !archive->Read(isExported) || !QTN_ASSERT(id < FieldConfig::FI_Last)) return;
    if (FieldConfig* field = config.GetField(id)) field->isExported = isExported;
  }
  int dimensions = 0;
  if (config.GetStoredVersion() < c_VersionWithDimensions || !archive->Read(dimensions)) return;
  config.SetOptionValue(dimensions);
  if (config.GetStoredVersion() < c_VersionWithLayers) return;
  for (bool* setting : {&config.isJobNameInLayerName, &config.areAllPointsInOneLayer, &config.areAllLinesInOneLayer,
                        &config.areAllAreasInOneLayer})
    archive->Read(*setting);
}

void ShpConfigControllerC::ReadModel(unsigned key, CPI::ArchiveC* archive) {
  BaseConfigControllerC::ReadModel(key, archive);
  const ShpConfigModelC& config = GetConfig();
  if (!archive || int(key) != config.GetArchiveKey()) return;
  archive->Write(config.isEncodeField);
  archive->Write(config.isExportEmpty);
  archive->Write(int(config.m_Fields.size()));
  for (const FieldConfig& field : config.m_Fields) {
    archive->Write(field.id);
    archive->Write(field.isExported);
  }
  archive->Write(config.GetOptionValue());
  for (const bool setting : {config.isJobNameInLayerName, config.areAllPointsInOneLayer, config.areAllLinesInOneLayer,
                             config.areAllAreasInOneLayer})
    archive->Write(setting);
}

// ---------------------------------------------------------------- pages

ExportObjectsDlgC::ExportObjectsDlgC(ShpConfigModelC* config) : m_config(config) {
  for (const FlagBoxT& object : c_Objects) AddBox(*this, object.text);
  QTN_ASSERT(Group(P_SHP_POINTS, P_SHP_AREAS));
}
void ExportObjectsDlgC::RefreshControls() {
  StandardDialogC::RefreshControls();
  for (const auto& [flag, text] : c_Objects) GetBox(*this, text).SetChecked(m_config->IsExportFlagOn(flag));
}
void ExportObjectsDlgC::UpdateData() {
  StandardDialogC::UpdateData();
  for (const auto& [flag, text] : c_Objects) {
    const bool isOn = GetBox(*this, text).IsChecked();
    m_config->ModifyExportFlag(isOn ? flag : 0, isOn ? 0 : flag);
  }
}

GeneralDlgC::GeneralDlgC(ShpConfigModelC* config) : m_config(config) {
  auto* dimensions = AddCtrl(std::make_unique<GUI::ComboLineCtrlC>(GUI::ComboLineCtrlC::IC_ComboBox));
  dimensions->SetId(c_Dimensions);
  dimensions->SetCaption(Text(P_SHP_DIMENSIONS));
  for (const TextTokenT choice : {V_SHP_2D, V_SHP_3D}) dimensions->GetComboBoxInputCtrl()->AddItem(Text(choice));
  for (const SwitchBoxT& box : c_Switches) AddBox(*this, box.text);
  QTN_ASSERT(Group(P_SHP_CFG_ENCODE_FIELD, P_SHP_CFG_EXPORT_EMPTY));
  QTN_ASSERT(Group(P_SHP_ADD_ALL_POINTS_TO_SAME_LAYER, P_SHP_ADD_ALL_AREAS_TO_SAME_LAYER));
}
void GeneralDlgC::RefreshControls() {
  StandardDialogC::RefreshControls();
  GetDimensions(*this).SetSelectedId(m_config->GetOptionValue());
  for (const auto& [setting, text] : c_Switches) GetBox(*this, text).SetChecked((*m_config).*setting);
}
void GeneralDlgC::UpdateData() {
  StandardDialogC::UpdateData();
  m_config->SetOptionValue(GetDimensions(*this).GetSelectedId());
  for (const auto& [setting, text] : c_Switches) (*m_config).*setting = GetBox(*this, text).IsChecked();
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
