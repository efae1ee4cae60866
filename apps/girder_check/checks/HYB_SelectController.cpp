#include "checks/HYB_SelectController.h"

#include "base/HostTexts.h"
#include "brannlib/survey/map/ABLEx_GsvTool.h"
#include "checks/HYB_MeasController.h"
#include "checks/HYB_ResultsController.h"
#include "columns/HYB_MeasureMenu.h"
#include "gui/Message.h"
#include "gui/TabbedDialog.h"
#include "job/Features.h"

namespace HYB {
namespace {
enum { CTL_MeasMenu = 2, CTL_Results = 3 };
enum { CTRL_UsesDesign = 5, CTRL_Feature = 6 };
constexpr uint32_t MENU = 0x2 | 0x4 | 0x8;
constexpr double SHORTEST_LINE = 0.001;
using PersistenceT = GUIEx::GModelQvbPersistence;

PersistenceT MakeSettings(const CheckT& check) {
  PersistenceT settings(PersistenceT::Settings);
  for (const CheckT::FieldT& field : check.Choice) settings.AddItem(field.Item, field.Name, field.Unit);
  return settings;
}
}

SelectController::SelectController(const CheckT& check, AppModel& model)
    : m_model(model), m_command(check, model, m_canvas) {
  SetTitle(Text(check.Title));
  GUI::TabbedDialogC& pages = *GetTabbedDialog();
  pages.AddPage(MakePage(), HostText(HOST_Selection));
  m_map = pages.SetMapCtrl(MakeChoiceMap(model, MENU));
  if (check.FeatureKinds) ABLEx::GsvTool(m_map).AddContextMenuItem(ABL::CMD_EDIT_FEATURE, HostText(HOST_EditLine));
  m_canvas.Attach(*m_map);
  m_canvas.DrawColumns(model.GetMeasuredColumns());
  LoadChoice();
  m_binding.SetOption(1);
  if (m_feature) m_binding.AddCtrl(m_feature, {});
  for (size_t i = 0; i < m_columns.size(); ++i) m_binding.AddCtrl(m_columns[i], Text(check.Columns[i].Prompt));
  m_binding.AttachGsv(m_map);
  ShowLines();
}

std::unique_ptr<GUI::StandardDialogC> SelectController::MakePage() {
  const CheckT& check = m_command.GetCheck();
  auto page = std::make_unique<GUI::StandardDialogC>();
  if (check.FeatureKinds) {
    m_usesDesign = page->AddCtrl(std::make_unique<GUI::CheckBoxCtrlC>());
    m_usesDesign->SetId(CTRL_UsesDesign);
    m_usesDesign->SetText(Text(P_HYB_USE_DESIGN_LINE));
    m_feature =
        page->AddCtrl(std::make_unique<ABL::DataManagementFeatureCtrlC>(m_model.GetDataJob(), check.FeatureKinds));
    m_feature->SetId(CTRL_Feature);
    m_feature->SetCaption(GetFeatureCaption(check));
    m_onLine.Attach(m_usesDesign->GetSubject());
    m_onLine.Attach(m_feature->GetSubject());
  }
  for (size_t i = 0; i < check.Columns.size(); ++i) {
    auto* line = page->AddCtrl(std::make_unique<DataManagementColumnComboLine>(
        m_model, check.Source, AppModel::MI_ColumnName1 + int(i), Text(check.Columns[i].Caption)));
    line->SetRow(int(i));
    m_columns.push_back(line);
    m_onLine.Attach(line->GetSubject());
  }
  if (m_columns.size() > 1) page->Group(m_columns.front(), m_columns.back());
  page->AddCtrl(std::make_unique<GUI::TextCtrlC>())->SetText(Text(check.Help));
  return page;
}

// ---- the choice of the last time

void SelectController::LoadChoice() {
  const CheckT& check = m_command.GetCheck();
  if (!m_feature) return;
  m_model.SetTaskColumns({});
  for (const int item : {AppModel::MI_LineName, AppModel::MI_DesignLine}) m_model.SetItemEmpty(item);
  m_model.SetItemVal(AppModel::MI_UseDesignLine, true);
  PersistenceT settings = MakeSettings(check);
  if (settings.LoadDbApplication(HYB_APP_ID, RECORD_SETTINGS)) settings.Load(&m_model);
  m_usesDesign->SetChecked(m_model.IsDesignLineUsed());
  const ODM::FeatureNoteS chosen(m_model.GetText(AppModel::MI_DesignLine));
  ODM::DbDatabaseC& design = *m_model.GetDataJob();
  const auto line = chosen.FindIn(design, check.FeatureKinds);
  if (!chosen.name.IsEmpty())  // a revised design has one of that name
    m_feature->SetFeatureRef(line.IsValid() ? line : design.FindFeature(chosen.name, check.FeatureKinds));
  std::vector<std::pair<StringC, StringC>> kept;  // all of them first: a measured point that is found empties the items
  for (int i = 0; i < std::ssize(m_columns); ++i)
    kept.emplace_back(m_model.GetText(AppModel::MI_Point1 + i), m_model.GetText(AppModel::MI_ColumnName1 + i));
  for (size_t i = 0; i < m_columns.size(); ++i)
    if (const auto& [note, name] = kept[i]; !name.IsEmpty())
      m_columns[i]->SetColumn(m_model.FindKept(check.Source, note, name).get());
}

void SelectController::StoreChoice() {
  if (!m_feature) return;
  PersistenceT settings = MakeSettings(m_command.GetCheck());
  ABL::WriteToJob(m_model.GetMeasJob(), [&] {
    if (!settings.LoadDbApplication(HYB_APP_ID, RECORD_SETTINGS))
      settings.m_refApp = PersistenceT::CreateDbApplication(HYB_APP_ID, RECORD_SETTINGS);
    return !settings.m_refApp.IsNull() && settings.Save(&m_model);
  });
}

// ---- lines

void SelectController::ShowLines() {
  const bool usesDesign = m_usesDesign && m_usesDesign->IsChecked();
  if (m_feature) m_feature->SetHidden(!usesDesign);
  for (DataManagementColumnComboLine* line : m_columns) line->SetHidden(usesDesign);
  if (usesDesign)
    m_canvas.ActivateLines(m_model);
  else
    m_canvas.ActivateColumns(m_model, m_model.GetColumns(m_command.GetCheck().Source));
  SetFunctionKey(GUI::FK1, HostText(HOST_Continue), this);
  if (usesDesign)
    RemoveFunctionKey(GUI::FK5);
  else
    SetFunctionKey(GUI::FK5, Text(K_HYB_MEAS_REMEAS_COLUMN), this);
  SetFunctionKey(GUI::SHFK2, HostText(HOST_View), this);
  RefreshFunctionKeys();
  Preview();
}

void SelectController::OnLine(int event, int id) {
  if (event == GUI::CE_Toggled && id == CTRL_UsesDesign) ShowLines();
  if (event == GUI::CE_SelectionChanged) Preview();
}

void SelectController::Preview() {
  TakeChoice();
  m_command.DrawChoice();
}

bool SelectController::TakeChoice() {
  const bool usesDesign = m_usesDesign && m_usesDesign->IsChecked();
  ColumnsT columns;
  for (const DataManagementColumnComboLine* line : m_columns)
    if (const ColumnPtrT column = line->GetColumn()) columns.push_back(column);
  m_model.SetTaskColumns(columns);
  m_model.SetItemVal(AppModel::MI_UseDesignLine, usesDesign);
  for (const int item : {AppModel::MI_LineName, AppModel::MI_DesignLine}) m_model.SetItemEmpty(item);
  if (!usesDesign) return true;
  const auto feature = m_feature->GetFeatureRef();
  if (!feature.IsValid()) return false;
  m_model.SetItemVal(AppModel::MI_LineName, feature->GetName());
  m_model.SetItemVal(AppModel::MI_DesignLine, ODM::FeatureNoteS(feature).ToText());
  const auto geometry = feature->GetGeometry();
  const auto* curve = dynamic_cast<const GMP::CurveC*>(geometry.Get());
  return curve && curve->GetLength() > SHORTEST_LINE;
}

// What the check refers to: one column, or two different ones. A third may follow with the results. False: told.
bool SelectController::CheckColumns() {
  if (m_feature && m_model.IsDesignLineUsed()) return true;
  const size_t needed = std::min<size_t>(m_columns.size(), 2);
  for (size_t i = 0; i < needed; ++i) {
    if (m_columns[i]->GetColumn()) continue;
    GUI::ShowHostMessage(HOST_EnterValueFor, 0, m_columns[i]->GetCaption());
    m_columns[i]->SetFocus();
    return false;
  }
  if (needed < 2 || m_columns[0]->GetColumn() != m_columns[1]->GetColumn()) return true;
  GUI::ShowMessage(GUI::MessageDialogC::MT_Error, 0,
                   Text(M_HYB_ERR_SAME_COLUMN, m_columns[0]->GetCaption(), m_columns[1]->GetCaption()));
  m_columns[1]->SetFocus();
  return false;
}

// ---- on

void SelectController::OnF1Pressed() {
  const CheckT& check = m_command.GetCheck();
  if (!TakeChoice()) {
    if (m_feature->GetFeatureRef().IsValid())
      GUI::ShowMessage(GUI::MessageDialogC::MT_Error, 0, Text(M_HYB_ERR_EMPTY_LINE));
    else
      GUI::ShowHostMessage(HOST_EnterValueFor, 0, m_feature->GetCaption());
    return;
  }
  if (!CheckColumns()) return;
  std::array<Point, 3> corners;
  if (check.Task == CM_DistToPlane && !ReadPlane(m_model, corners)) {
    GUI::ShowMessage(GUI::MessageDialogC::MT_Error, 0, Text(M_HYB_ERR_INVALID_AREA_3P));
    return;
  }
  StoreChoice();
  m_model.SetResultsEmpty();
  QTN_ASSERT(Run(CTL_Results, [&]() -> std::unique_ptr<GUI::ControllerC> {
    if (check.How == HOW_Compare) return std::make_unique<ResultsController>(check, m_model);
    return std::make_unique<MeasController>(check, m_model);
  }));
}

// The menu offers the column of this line to be measured again.
void SelectController::OnF5Pressed() {
  const auto focused =
      std::find_if(m_columns.begin(), m_columns.end(), [](const auto* line) { return line->HasFocus(); });
  m_toMeasure = focused == m_columns.end() || m_feature ? nullptr : *focused;
  const ColumnPtrT column = m_toMeasure ? m_toMeasure->GetColumn() : nullptr;
  m_model.SetTaskColumns(column ? ColumnsT{column} : ColumnsT());
  QTN_ASSERT(Run(CTL_MeasMenu, [this] { return std::make_unique<MeasureMenuController>(m_model, true); }));
}
void SelectController::OnSHF2Pressed() { m_map->OnSHF2Pressed(); }

void SelectController::OnActiveControllerClosed(int id, int result) {
  TabbedControllerC::OnActiveControllerClosed(id, result);
  if (const auto* menu = dynamic_cast<MeasureMenuController*>(GetController(id)))
    if (const ColumnPtrT measured = menu->GetLastMeasured(); measured && m_toMeasure)
      m_toMeasure->SetColumn(measured.get());
  RemoveController(id);
  if (result == GUI::EC_KEY_QUIT) Close(result);
}

// The columns may be others now.
void SelectController::OnReturned() {
  m_model.ReadJobs();
  if (m_feature) m_feature->SetDatabase(m_model.GetDataJob());
  m_canvas.DrawColumns(m_model.GetMeasuredColumns());
  ShowLines();
  TabbedControllerC::OnReturned();
}
}
