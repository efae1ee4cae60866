#include "columns/HYB_MeasureMenu.h"

#include "HYB_Texts.h"
#include "app/HostNumbers.h"
#include "app/Registry.h"
#include "brannlib/pages/GUIEx_Menus.h"
#include "brannlib/survey/map/ABLEx_SurveyFollower.h"
#include "columns/HYB_ColumnCentreMeas.h"
#include "columns/HYB_ColumnLine.h"
#include "measure/TblMeasurement.h"
#include "model/HYB_AppDbResults.h"

namespace HYB {
namespace {
enum { CTL_Measure = 1, CTL_MeasPoints = 3 };
enum EntryT { ENTRY_Corners = 1, ENTRY_Flanges = 2, ENTRY_Points = 3, ENTRY_Again = 4 };
enum { CTRL_Column = 7, KEY_Choice = 102 };

// The host's survey with the columns on its map. Its points belong to a record of the app.
class SurveyController : public ABLEx::SurveyFollowerC {
 public:
  SurveyController(GUI::ControllerC* survey, const AppModel& model)
      : SurveyFollowerC(survey), m_survey(dynamic_cast<TBL::MeasurementC*>(survey)), m_model(model) {}

 protected:
  void OnReady() override {
    if (GetMap()) {
      HideOtherPoints(*GetMap(), m_model);
      m_canvas.Attach(*GetMap());
      m_canvas.DrawColumns(m_model.GetMeasuredColumns());
    }
    SDI::VersionC version;
    QTN_ASSERT(ABL::AppConfigModelC::ReadAppVersion(HYB_APP_ID, version));
    if (QTN_ASSERT(m_survey))
      m_survey->GetMeasResults()->SetApplication(m_survey->CreateApplication(
          L"GirderChkSurvey", ODM::DbApplicationC::AK_TPS, HYB_APP_ID, int(version.GetNumber())));
  }

 private:
  TBL::MeasurementC* m_survey;
  const AppModel& m_model;
  GsvCanvas m_canvas;
};
}

MeasureMenuController::MeasureMenuController(AppModel& model, bool closes) : m_model(model), m_closes(closes) {
  SetTitle(Text(T_HYB_MAIN_MENU));
  auto* menu = AddDialog(1, std::make_unique<GUIEx::RadioButtonMenuDialog>());
  auto label = std::make_unique<GUI::TextCtrlC>();
  label->SetText(Text(L_HYB_MEASURE_OR_REMEASURE));
  menu->AddCtrl(std::move(label));
  menu->AddItem(Text(P_HYB_MEAS_NEW_COLUMN_FLANGE), ENTRY_Flanges);
  menu->AddItem(Text(P_HYB_MEAS_NEW_COLUMN), ENTRY_Corners);
  menu->AddItem(Text(P_HYB_MEAS_POINTS), ENTRY_Points);
  menu->AddItem(Text(P_HYB_REMEASURE_COLUMN), ENTRY_Again);
  m_column = menu->AddCtrl(std::make_unique<DataManagementColumnComboLine>(model, SRC_Stored, CTRL_Column,
                                                                           L"      " + Text(P_HYB_SELECT_COLUMN)));
  if (!model.TaskColumns.empty()) m_column->SetColumn(model.TaskColumns.back().get());
  menu->RememberChoice(HYB_APP_ID, KEY_Choice);
  m_onMenu.Attach(menu->GetSubject());
  SetActiveDialog(1, false);
}

void MeasureMenuController::OnControllerActivated() {
  ControllerC::OnControllerActivated();
  const ColumnPtrT open = m_model.GetMeasJob() ? LoadOpenColumn(*m_model.GetMeasJob()) : nullptr;
  if (!open) return;
  m_model.MatchAndCalculate(*open);
  Measure(*open, true);
}

// There has to be a column before one can be measured again.
void MeasureMenuController::LayOutEntries() {
  auto& menu = dynamic_cast<GUIEx::RadioButtonMenuDialog&>(*GetDialog(1));
  const bool hasColumns = !m_model.GetMeasuredColumns().empty();
  menu.EnableItem(ENTRY_Again, hasColumns);
  if (!hasColumns && menu.GetSelectedId() == ENTRY_Again) menu.SelectItem(ENTRY_Flanges);
  m_column->SetEnabled(menu.GetSelectedId() == ENTRY_Again);
}

void MeasureMenuController::OnMenu(int event, int entry) {
  if (event == GUIEx::MENU_Shown || event == GUIEx::MENU_Chosen) LayOutEntries();
  if (event != GUIEx::MENU_Confirmed) return;
  if (entry == ENTRY_Points) return MeasurePoints();
  Column column;
  column.Type = entry == ENTRY_Flanges ? Column::MT_Flanges : Column::MT_Corners;
  if (entry != ENTRY_Again) return Measure(column);
  if (const ColumnPtrT former = m_column->GetColumn()) Measure(*former);
}

void MeasureMenuController::Measure(const Column& column, bool goesOn) {
  QTN_ASSERT(Run(CTL_Measure, [&] { return std::make_unique<ColumnCentreMeasController>(m_model, column, goesOn); }));
}

void MeasureMenuController::MeasurePoints() {
  auto survey = ABL::ControllerFactoryContainerC::Instance()->Create(ABL::CTL_MEASURE_TPS_POINTS);
  auto* model = survey ? dynamic_cast<ABL::SurveyModelC*>(survey->GetModel()) : nullptr;
  if (!QTN_ASSERT(model)) return;
  if (m_closes) model->SetOptions(model->GetOptions() | ABL::SO_OnePoint);
  survey->AddActivateListener(std::make_unique<SurveyController>(survey.get(), m_model));
  if (QTN_ASSERT(AddController(CTL_MeasPoints, std::move(survey))))
    QTN_ASSERT(SetActiveController(CTL_MeasPoints, true));
}

void MeasureMenuController::OnActiveControllerClosed(int id, int result) {
  ControllerC::OnActiveControllerClosed(id, result);
  GUI::ControllerC* closed = GetController(id);
  if (result == GUI::EC_KEY_CONT && id == CTL_Measure) {
    m_last = dynamic_cast<ColumnCentreMeasController&>(*closed).GetColumn();
    m_column->SetColumn(m_last.get());
  }
  if (id == CTL_MeasPoints)
    if (const auto* survey = dynamic_cast<ABL::SurveyModelC*>(closed->GetModel()))
      m_last = m_model.TakePoint(survey->GetStoredPoint());
  RemoveController(id);
  LayOutEntries();
  if (m_closes || result == GUI::EC_KEY_QUIT) Close(result);
}
}
