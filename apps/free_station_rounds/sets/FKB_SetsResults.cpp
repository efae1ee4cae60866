#include "sets/FKB_SetsResults.h"

#include "FKB_Texts.h"
#include "app/Helpers.h"
#include "gui/Application.h"
#include "gui/Message.h"
#include "gui/TableDialog.h"
#include "gui/ValueText.h"
#include "run/FKB_Records.h"
#include "sets/FKB_AddSets.h"
#include "sets/FKB_EditTarget.h"

namespace FKB {
namespace {
using BoxC = GUI::MessageDialogC;
constexpr int CTL_EditTarget = 3;
enum MessageT { MSG_Restart = 6251, MSG_TooFewTargets = 9217, MSG_PartsTakenOut = 9218 };

bool CountsFor(unsigned usage, int value) {
  using namespace WZD;
  switch (value) {
    case V_Hz:
      return usage == U_Both || usage == U_Position || usage == U_HzOnly;
    case V_Vertical:
      return usage == U_Both || usage == U_Height;
    default:
      return usage != U_None && usage != U_HzOnly;
  }
}
}

void LeavePartsOut(SurveyModelC& run) {
  if (run.GetConfigModel().m_bUseHelmertMethod && run.TakePartsOut())
    GUI::ShowMessage(BoxC::MT_Info, MSG_PartsTakenOut, Text(M_FKB_PARTS_TAKEN_OUT));
}

class TargetsPageC : public GUI::ControllerC {
 public:
  TargetsPageC(SurveyModelC& run, std::function<void()> addSets, std::function<void()> edit)
      : m_run(run), m_addSets(std::move(addSets)), m_edit(std::move(edit)) {
    AddUserEventHandler(std::make_unique<GUI::UserEventHandlerC>());
  }
  void OnInitController() override;
  void OnPageShown() override { ShowRows(); }
  void OnUserEvent(int event, int id) override;
  void OnF2Pressed() override;
  void OnF4Pressed() override;
  void OnSHF4Pressed() override {
    m_showsSpreads = !m_showsSpreads;
    ShowColumns();
  }
  void ShowRows();
  TargetT GetSelected() const;
  void Select(const WZD::ResectionTarget*);
  OBS::SubjectC& GetSelectionSubject() { return m_selection; }  // (0, 0): another row is chosen

 private:
  static constexpr int COL_Id = 0, COL_Use = 1, COL_Mark = 2, COL_Sigma = 10, COL_Spread = 20, COL_Mean = 30;
  void ShowUnits();  // in the titles: the ones in force
  void ShowColumns();
  SurveyModelC& m_run;
  std::function<void()> m_addSets;
  std::function<void()> m_edit;
  GUI::ListMultiColCtrlC* m_table = nullptr;
  bool m_showsSpreads = false;
  OBS::SubjectC m_selection;
};

void TargetsPageC::OnInitController() {
  auto* dialog = AddDialog(1, std::make_unique<GUI::TableDialogC>());
  m_table = dialog->SetTable(std::make_unique<GUI::ListMultiColCtrlC>());
  m_table->AddCol(Text(TT_FKB_TARGET), COL_Id);
  m_table->AddCol(Text(T_FKB_COL_USE), COL_Use);
  m_table->AddCol(Text(T_FKB_COL_TEST), COL_Mark);
  ShowUnits();
  SetFunctionKey(GUI::FK2, Text(K_FKB_ADD_SETS), this);
  SetFunctionKey(GUI::FK4, Text(T_FKB_COL_USE), this);
  ShowColumns();
  QTN_ASSERT(SetActiveDialog(1, false));
  ControllerC::OnInitController();
}

void TargetsPageC::ShowUnits() {
  static constexpr TextTokenT means[] = {T_FKB_COL_HZ, T_FKB_COL_V, T_FKB_COL_DIST},
                              sigmas[] = {T_FKB_COL_HZ_STDDEV, T_FKB_COL_V_STDDEV, T_FKB_COL_DIST_STDDEV},
                              spreads[] = {T_FKB_COL_HZ_SPREAD, T_FKB_COL_V_SPREAD, T_FKB_COL_DIST_SPREAD};
  for (int value = 0; value < VALUE_COUNT; ++value) {
    const StringC unit = L" " + GUI::GetUnitText(KindOf(value));
    m_table->AddCol(Text(means[value]) + unit, COL_Mean + value);
    m_table->AddCol(Text(sigmas[value]) + unit, COL_Sigma + value);
    m_table->AddCol(Text(spreads[value]) + unit, COL_Spread + value);
  }
}

void TargetsPageC::ShowColumns() {
  m_table->RemoveColSelections();
  const int numbers = m_showsSpreads ? COL_Spread : COL_Sigma;
  for (const int value : {V_Dist, V_Hz, V_Vertical})
    m_table->AddColSelection(COL_Id, COL_Use, COL_Mark, numbers + value, COL_Mean + value);
  SetFunctionKey(GUI::SHFK4, Text(m_showsSpreads ? K_FKB_STDDEVS : K_FKB_SPREADS), this);
  RefreshFunctionKeys();
}

void TargetsPageC::ShowRows() {
  if (!m_table) return;  // not shown yet
  ShowUnits();
  const int selected = m_table->GetSelectedId();
  m_table->RemoveAllRows();
  for (size_t i = 0; i < m_run.m_targets.size(); ++i) {
    const TargetRowDataC& target = *m_run.m_targets[i];
    const int row = int(i);
    m_table->AddRow(row);
    m_table->SetCellText(COL_Id, row, target.GetName());
    m_table->SetCellText(COL_Use, row, GetUsageName(target.GetUsage()));
    bool hasFailed = false;
    for (int value = 0; value < VALUE_COUNT; ++value) {
      const StatisticsS& statistics = target.statistics[value];
      hasFailed |= statistics.test == TE_Failed && CountsFor(target.GetUsage(), value);
      const auto show = [&](int col, double number, int kind) {
        m_table->SetCellText(col + value, row, std::isnan(number) ? L"-" : GUI::Value2String(number, kind));
      };
      show(COL_Mean, statistics.mean, KindOfMean(value));
      show(COL_Sigma, statistics.sigma, KindOf(value));
      show(COL_Spread, statistics.spread, KindOf(value));
    }
    m_table->SetCellText(COL_Mark, row, hasFailed ? L"!" : L"");
  }
  m_table->SetSelectedId(std::max(selected, 0));
  m_selection.Notify(0, 0);
}

TargetT TargetsPageC::GetSelected() const {
  const size_t row = size_t(m_table->GetSelectedId());
  return row < m_run.m_targets.size() ? m_run.m_targets[row] : nullptr;
}

void TargetsPageC::OnUserEvent(int event, int id) {
  ControllerC::OnUserEvent(event, id);
  if (event == GUI::EV_TableSelection) m_selection.Notify(0, 0);
  if (event == GUI::CE_RowConfirmed) m_edit();
}

void TargetsPageC::Select(const WZD::ResectionTarget* target) {
  for (size_t i = 0; i < m_run.m_targets.size(); ++i)
    if (m_run.m_targets[i].get() == target) m_table->SetSelectedId(int(i));
}
void TargetsPageC::OnF2Pressed() {
  if (AddSetsControllerC::CanAdd(m_run)) m_addSets();
}

void TargetsPageC::OnF4Pressed() {
  const TargetT target = GetSelected();
  if (!target) return;
  const unsigned before = target->GetUsage();
  target->UseNext(m_run.GetParts());
  const bool isWritten = ABL::WriteToJob(m_run.m_oMeasJobHelper.GetDatabase(), [&] {
    WriteTarget(*target);
    return true;
  });
  if (!isWritten) target->SetUsage(before);
  ShowRows();
}

// ---- the screen

SetsResultsControllerC::SetsResultsControllerC(SurveyModelC& run, WZD::ResectionResultsModel& results,
                                               std::function<void()> addSets)
    : m_run(run), m_results(results), m_addSets(std::move(addSets)) {
  m_onConfig.Attach(run.GetConfigModel().GetSubject());
}

void SetsResultsControllerC::OnInitController() {
  SetTitle(Text(T_FKB_SETS_RESULTS));
  m_page = AddPage(std::make_unique<TargetsPageC>(m_run, m_addSets, [this] { OnF3Pressed(); }), Text(TT_FKB_TARGETS));
  auto map = std::make_unique<WZD::ResectionMapController>(WZD::ResectionMapController::MM_Prisms, true);
  QTN_ASSERT(map->SetModel(&m_results));
  m_map = AddPage(std::move(map), HostText(HOST_Map));
  m_onRow.Attach(m_page->GetSelectionSubject());
  m_onTapped.Attach(m_map->GetTappedSubject());
  SetFunctionKey(GUI::FK1, HostText(HOST_Station), this);
  SetFunctionKey(GUI::FK3, HostText(HOST_Edit), this);
  TabbedControllerC::OnInitController();
}

// Not earlier: the screen above may still forget what it has changed or measured.
void SetsResultsControllerC::OnShown() {
  if (m_hasNewChecks && m_run.JudgeSetsAnew()) m_hasNewChecks = false;
  Refresh();
}

void SetsResultsControllerC::Refresh() {
  m_run.Calculate(*m_results.GetResection());  // the map shows its targets
  m_page->ShowRows();
  if (GetActivePage() == m_map) m_map->Refresh();
}

void SetsResultsControllerC::OnRowChosen(int, int) { m_map->Select(m_page->GetSelected().get()); }
void SetsResultsControllerC::OnTapped(int, int) { m_page->Select(m_map->GetSelected()); }

void SetsResultsControllerC::OnF1Pressed() {
  if (m_run.CountFullTargets() >= FEWEST_TARGETS)
    Close(GUI::EC_KEY_CONT);
  else
    GUI::ShowMessage(BoxC::MT_Warning, MSG_TooFewTargets, Text(M_FKB_TOO_FEW_TARGETS));
}

bool SetsResultsControllerC::ConfirmClose(bool esc) {
  if (!esc) return TabbedControllerC::ConfirmClose(esc);
  return GUI::Ask(MSG_Restart, Text(M_FKB_RESTART)) && m_run.Restart();
}

void SetsResultsControllerC::OnF3Pressed() {
  const TargetT target = m_page->GetSelected();
  if (!target) return;
  QTN_ASSERT(AddController(CTL_EditTarget, std::make_unique<EditTargetControllerC>(m_run, target)) &&
             SetActiveController(CTL_EditTarget));
}

void SetsResultsControllerC::OnActiveControllerClosed(int id, int result) {
  TabbedControllerC::OnActiveControllerClosed(id, result);
  RemoveController(id);
  if (result == GUI::EC_KEY_QUIT) Close(result);
}

void SetsResultsControllerC::OnConfig(int event, int) {
  if (event == ConfigModelC::EVT_Checks) {
    m_hasNewChecks = true;
  } else if (event == ConfigModelC::EVT_Helmert) {
    LeavePartsOut(m_run);
    Refresh();
  }
}
}
