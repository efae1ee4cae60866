#include "results/WPX_ResultsController.h"

#include "WPX_Texts.h"
#include "editors/WPX_SetEditor.h"
#include "gui/Message.h"
#include "results/WPX_SetResults.h"
#include "results/WPX_TimeFilter.h"

namespace WPX {
namespace {
enum { CTL_MonitoringEdit = 201, CTL_TimeFilter = 301, CTL_SetResults = 302, DLG_PositionSetTable = 51 };
constexpr unsigned ARCHIVE_Filter = 53;
constexpr int MSG_NoSet = 8006;
}

ResultsController::ResultsController(AppModel& model)
    : m_app(model), m_list(AddDialog(DLG_PositionSetTable, std::make_unique<SetListPage>(*m_model), true)) {
  SetTextApplId(WPX_APP_ID);
  SetTitle(Text(T_WPX_SELECT_POINT_GROUP));
  if (m_model->GetRecords().empty()) return;
  SetFunctionKey(GUI::FK1, HostText(HOST_Continue), this);
  SetFunctionKey(GUI::FK3, HostText(HOST_Edit), this);
}

void ResultsController::OnF1Pressed() {
  if (m_model->LoadFromApplication(m_list->GetSelectedSet()) != PositionSetModel::E_Ok) return;
  const PositionSet& set = *m_model->GetSet();
  const TimeRange ends = GetEndsOfCycles(set);
  if (set.Positions.empty() || ends.End == 0) {
    GUI::ShowMessage(GUI::MessageDialogC::MT_Warning, MSG_NoSet,
                     Text(set.Positions.empty() ? M_WPX_SET_WITH_NO_POINTS : M_WPX_SET_WITH_NO_MEASURES));
    return;
  }
  constexpr double minute = 1.0 / 1440;
  const TimeRange whole{std::min(set.Record->GetTime(), ends.Start - minute), ends.End + minute};
  QTN_ASSERT(Run(CTL_TimeFilter, [&] { return std::make_unique<TimeFilterController>(ARCHIVE_Filter, whole, true); }));
}

void ResultsController::OnF3Pressed() {
  if (m_model->LoadFromApplication(m_list->GetSelectedSet()) != PositionSetModel::E_Ok) return;
  QTN_ASSERT(Run(CTL_MonitoringEdit, [this] { return std::make_unique<MonitoringSetEditorCtl>(m_model.Get()); }));
}

void ResultsController::ShowResults() {
  const auto& filter = dynamic_cast<const TimeFilterController&>(*GetController(CTL_TimeFilter));
  auto results = std::make_shared<ResultsModel>(m_model->GetMonitoringSet());
  results->SetDateTimeRange(filter.GetRange());
  results->SetReferencePoint(filter.GetReferencePoint());
  auto page = CreateSetResults(m_app, std::move(results));
  if (page && QTN_ASSERT(AddController(CTL_SetResults, std::move(page))))
    QTN_ASSERT(SetActiveController(CTL_SetResults, IsActive()));
  else
    QTN_ASSERT(SetActiveController(CTL_TimeFilter, IsActive()));
}

void ResultsController::OnActiveControllerClosed(int id, int result) {
  ControllerC::OnActiveControllerClosed(id, result);
  if (result == GUI::EC_KEY_QUIT) return;
  const bool isDone = result == GUI::EC_KEY_CONT;
  if (id == CTL_TimeFilter && isDone) return ShowResults();
  RemoveController(id);
  if (id == CTL_SetResults)
    isDone ? void(Close(GUI::EC_KEY_CONT)) : void(QTN_ASSERT(SetActiveController(CTL_TimeFilter, IsActive())));
  if (id == CTL_MonitoringEdit) {
    m_list->Reload();
    if (isDone) m_list->SelectSet(m_model->GetSet()->Record);
  }
}
}
