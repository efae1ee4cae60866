#include "sets/FKB_EditTarget.h"

#include "FKB_Texts.h"
#include "gui/Application.h"
#include "gui/Message.h"
#include "gui/TabbedDialog.h"
#include "gui/TableDialog.h"
#include "gui/ValueText.h"

namespace FKB {
namespace {
using BoxC = GUI::MessageDialogC;
using LineC = GUI::ComboLineCtrlC;
enum { PAGE_Sets = 2, MSG_NoSetUsed = 9202, MSG_UseAll = 9216 };

// ---- statistics

class StatisticsPageC : public GUI::ControllerC {
 public:
  StatisticsPageC(SurveyModelC& run, TargetRowDataC& target) : m_run(run), m_target(target) {
    AddUserEventHandler(std::make_unique<GUI::UserEventHandlerC>());
  }
  void OnInitController() override {
    auto* page = AddDialog(1, std::make_unique<GUI::StandardDialogC>());
    m_height = page->AddCtrl(std::make_unique<LineC>(LineC::IC_Distance));
    m_height->SetId(1);
    m_height->SetCaption(HostText(HOST_ReflectorHeight));
    QTN_ASSERT(m_height->GetValueInputCtrl()->SetRangeStd(-100, 100));
    auto* reflector = GUI::AddOutput(*page, LineC::IC_String, HostText(HOST_Reflector));
    reflector->GetStringInputCtrl()->SetString(m_target.GetReflectorName());
    QTN_ASSERT(page->Group(m_height, reflector));
    m_sets = GUI::AddOutput(*page, LineC::IC_String, Text(P_FKB_USED_SETS));
    static constexpr TextTokenT captions[VIEWS][VALUE_COUNT] = {{P_FKB_HZ_AVERAGE, P_FKB_V_AVERAGE, P_FKB_DIST_AVERAGE},
                                                                {P_FKB_HZ_STDDEV, P_FKB_V_STDDEV, P_FKB_DIST_STDDEV},
                                                                {P_FKB_HZ_SPREAD, P_FKB_V_SPREAD, P_FKB_DIST_SPREAD}};
    for (int view = 0; view < VIEWS; ++view)
      for (int value = 0; value < VALUE_COUNT; ++value)
        m_values[view][value] =
            GUI::AddOutput(*page, view == 0 ? KindOfMean(value) : KindOf(value), Text(captions[view][value]));
    SetFunctionKey(GUI::FK5, HostText(HOST_More), this);
    QTN_ASSERT(SetActiveDialog(1, false));
    ControllerC::OnInitController();
  }
  void OnPageShown() override { Show(); }
  void OnUserEvent(int event, int id) override {
    if (id != 1 || event != GUI::CE_EditEnd) return;
    if (m_height->IsEmpty()) return Show();  // the height that counts comes back
    const double height = m_height->GetValueInputCtrl()->GetValue();
    if (height != m_target.GetReflectorHeight() && !m_run.ChangeReflectorHeight(m_target, height)) Show();
  }
  void OnF5Pressed() override {
    int& view = m_run.GetRunSettings().m_nStatsView;
    view = view % VIEWS + 1;
    Show();
  }

 private:
  static constexpr int VIEWS = 3;
  void Show() {
    m_height->GetValueInputCtrl()->SetValue(m_target.GetReflectorHeight());
    m_sets->GetStringInputCtrl()->SetString(
        StringC::Formatted(L"%d/%d", m_target.GetUsedSets(), int(m_target.sets.size())));
    for (int view = 0; view < VIEWS; ++view) {
      for (int value = 0; value < VALUE_COUNT; ++value) {
        const StatisticsS& s = m_target.statistics[value];
        const double number = view == 0 ? s.mean : view == 1 ? s.sigma : s.spread;
        LineC* line = m_values[view][value];
        std::isnan(number) ? line->GetValueInputCtrl()->SetEmpty() : void(line->GetValueInputCtrl()->SetValue(number));
        line->SetHidden(view + 1 != m_run.GetRunSettings().m_nStatsView);
      }
    }
  }
  SurveyModelC& m_run;
  TargetRowDataC& m_target;
  LineC *m_height = nullptr, *m_sets = nullptr, *m_values[VIEWS][VALUE_COUNT] = {};
};

// ---- tests

class TestsPageC : public GUI::StandardDialogC {
 public:
  explicit TestsPageC(const TargetRowDataC& target) : m_target(target) {
    static constexpr TextTokenT captions[] = {P_FKB_HZ_TEST, P_FKB_V_TEST, P_FKB_DIST_TEST};
    for (int value = 0; value < VALUE_COUNT; ++value)
      m_tests[value] = GUI::AddOutput(*this, LineC::IC_String, Text(captions[value]));
    QTN_ASSERT(Group(m_tests[V_Hz], m_tests[V_Dist]));
    AddCtrl(std::make_unique<GUI::TextCtrlC>())->SetText(Text(I_FKB_TEST_NOTE));
  }
  void RefreshControls() override {
    for (int value = 0; value < VALUE_COUNT; ++value) {
      const TestT test = m_target.statistics[value].test;
      m_tests[value]->GetStringInputCtrl()->SetString(
          test == TE_None ? StringC(L"-") : Text(test == TE_Failed ? V_FKB_TEST_FAILED : V_FKB_TEST_PASSED));
    }
    StandardDialogC::RefreshControls();
  }

 private:
  const TargetRowDataC& m_target;
  LineC* m_tests[VALUE_COUNT] = {};
};

// ---- sets

class SetsPageC : public GUI::ControllerC {
 public:
  SetsPageC(SurveyModelC& run, TargetRowDataC& target) : m_run(run), m_target(target) {
    AddUserEventHandler(std::make_unique<GUI::UserEventHandlerC>());
  }
  void OnInitController() override {
    auto* dialog = AddDialog(1, std::make_unique<GUI::TableDialogC>());
    m_table = dialog->SetTable(std::make_unique<GUI::ListMultiColCtrlC>());
    m_table->SetCheckable(true);
    m_table->AddCol(Text(T_FKB_COL_SET), COL_Set);
    ShowUnits();
    SetFunctionKey(GUI::FK3, Text(K_FKB_USE_ALL_SETS), this);
    ShowColumns();
    QTN_ASSERT(SetActiveDialog(1, false));
    ControllerC::OnInitController();
  }
  void OnShown() override { ShowRows(); }
  void OnUserEvent(int event, int id) override {
    ControllerC::OnUserEvent(event, id);
    if (event != GUI::CE_RowChecked) return;
    for (size_t i = 0; i < m_target.sets.size(); ++i) {
      SetS& set = m_target.sets[i];
      set.isUsed = m_table->IsRowChecked(int(i));
      set.isLeftOut = set.isLeftOut && !set.isUsed;
    }
    m_run.Evaluate(m_target, false);
    ShowRows();
  }
  void OnF3Pressed() override {
    if (!GUI::Ask(MSG_UseAll, Text(M_FKB_USE_ALL_SETS))) return;
    for (SetS& set : m_target.sets) {
      set.isUsed = true;
      set.isLeftOut = false;
    }
    m_run.Evaluate(m_target, true);
    ShowRows();
  }
  void OnF4Pressed() override {
    m_showsSpreads = !m_showsSpreads;
    ShowColumns();
  }

 private:
  static constexpr int COL_Set = 0, COL_Residual = 10, COL_Spread = 20, COL_Mark = 30, COL_Mean = 40;
  void ShowUnits() {  // in the titles: the ones in force
    static constexpr TextTokenT means[] = {T_FKB_COL_HZ, T_FKB_COL_V, T_FKB_COL_DIST},
                                residuals[] = {T_FKB_COL_HZ_RESIDUAL, T_FKB_COL_V_RESIDUAL, T_FKB_COL_DIST_RESIDUAL},
                                spreads[] = {T_FKB_COL_HZ_SPREAD, T_FKB_COL_V_SPREAD, T_FKB_COL_DIST_SPREAD};
    for (int value = 0; value < VALUE_COUNT; ++value) {
      const StringC unit = L" " + GUI::GetUnitText(KindOf(value));
      m_table->AddCol(Text(means[value]) + unit, COL_Mean + value);
      m_table->AddCol(Text(residuals[value]) + unit, COL_Residual + value);
      m_table->AddCol(Text(spreads[value]) + unit, COL_Spread + value);
      m_table->AddCol(Text(T_FKB_COL_TEST), COL_Mark + value);
    }
  }
  void ShowColumns() {
    m_table->RemoveColSelections();
    const int numbers = m_showsSpreads ? COL_Spread : COL_Residual;
    for (const int value : {V_Dist, V_Hz, V_Vertical})
      m_table->AddColSelection(COL_Set, COL_Mean + value, numbers + value, COL_Mark + value);
    SetFunctionKey(GUI::FK4, Text(m_showsSpreads ? K_FKB_RESIDUALS : K_FKB_SPREADS), this);
    RefreshFunctionKeys();
  }
  void ShowRows() {
    ShowUnits();
    const int selected = m_table->GetSelectedId();
    m_table->RemoveAllRows();
    for (size_t i = 0; i < m_target.sets.size(); ++i) {
      const SetS& set = m_target.sets[i];
      const int row = int(i);
      m_table->AddRow(row);
      m_table->SetRowChecked(row, set.isUsed);
      m_table->SetCellText(COL_Set, row, StringC::Formatted(L"%d", set.number));
      for (int value = 0; value < VALUE_COUNT; ++value) {
        double residual = set.mean[value] - m_target.statistics[value].mean;
        if (value == V_Hz && !std::isnan(residual)) residual = std::remainder(residual, 2 * ZETA::PI);
        const auto show = [&](int col, double number, int kind) {
          m_table->SetCellText(col + value, row, std::isnan(number) ? L"-" : GUI::Value2String(number, kind));
        };
        show(COL_Mean, set.mean[value], KindOfMean(value));
        show(COL_Residual, set.isUsed ? residual : GMP::NaN(), KindOf(value));
        show(COL_Spread, set.spread[value], KindOf(value));
        m_table->SetCellText(COL_Mark + value, row, set.isUsed && set.isOutlier[value] ? L"!" : L"");
      }
    }
    m_table->SetSelectedId(std::max(selected, 0));
  }
  SurveyModelC& m_run;
  TargetRowDataC& m_target;
  GUI::ListMultiColCtrlC* m_table = nullptr;
  bool m_showsSpreads = false;
};
}

int KindOf(int value) { return value == V_Dist ? LineC::IC_Distance : LineC::IC_Angle; }
int KindOfMean(int value) {
  return value == V_Hz ? LineC::IC_AngleHz : value == V_Vertical ? LineC::IC_AngleVt : LineC::IC_Distance;
}

EditTargetControllerC::EditTargetControllerC(SurveyModelC& run, TargetT target)
    : m_run(run), m_target(std::move(target)), m_setsBefore(m_target->sets), m_statisticsBefore(m_target->statistics) {}

void EditTargetControllerC::OnInitController() {
  AddPage(std::make_unique<StatisticsPageC>(m_run, *m_target), Text(TT_FKB_RESULTS));
  GetTabbedDialog()->AddPage(std::make_unique<TestsPageC>(*m_target), Text(TT_FKB_TESTS));
  AddPage(std::make_unique<SetsPageC>(m_run, *m_target), Text(TT_FKB_SETS));
  SetFunctionKey(GUI::FK1, HostText(HOST_Store), this);
  m_onConfig.Attach(m_run.GetConfigModel().GetSubject());
  TabbedControllerC::OnInitController();
}

void EditTargetControllerC::OnShown() { SetTitle(m_target->GetName()); }

void EditTargetControllerC::OnConfig(int event, int) {
  if (event != ConfigModelC::EVT_Checks) return;
  m_run.Evaluate(*m_target, false);
  if (GUI::BaseDialogC* page = GetTabbedDialog()->GetShownPage()) page->RefreshControls();
}

bool EditTargetControllerC::HasUsedSet() {
  if (m_target->GetUsedSets() > 0) return true;
  GUI::ShowMessage(BoxC::MT_Warning, MSG_NoSetUsed, Text(M_FKB_NO_SET_USED));
  return false;
}

void EditTargetControllerC::OnTabChange(int newPage, int oldPage) {
  if (oldPage == PAGE_Sets && !HasUsedSet()) return;
  TabbedControllerC::OnTabChange(newPage, oldPage);
  if (GUI::BaseDialogC* page = GetTabbedDialog()->GetPage(newPage)) page->RefreshControls();
}

void EditTargetControllerC::OnF1Pressed() {
  if (HasUsedSet() && m_run.ProcessPointResults(m_target.get())) Close(GUI::EC_KEY_CONT);
}

void EditTargetControllerC::OnControllerClosed(int result) {
  if (result != GUI::EC_KEY_CONT) {
    m_target->sets = m_setsBefore;
    m_target->statistics = m_statisticsBefore;
  }
  TabbedControllerC::OnControllerClosed(result);
}
}
