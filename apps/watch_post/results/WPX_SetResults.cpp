#include "results/WPX_SetResults.h"

#include "WPX_Texts.h"
#include "gui/ComboLine.h"
#include "gui/Message.h"
#include "gui/TabbedDialog.h"

namespace WPX {
namespace {
using T = ToleranceCollection;
using BoxT = GUI::MessageDialogC;
enum { CTL_SetResults = 302, DLG_PositionSetTable = 51 };
constexpr int MSG_NoResults = 999;

StringC Length(double metres, bool isExceeded = false) {
  return ToText(metres, GUI::ComboLineCtrlC::IC_Distance) + (isExceeded ? L"  !" : L"");
}
}

SetResultsTabbedController::SetResultsTabbedController(const MonitoringSet& set, const MeasurementsReader& reader) {
  SetTextApplId(WPX_APP_ID);
  SetTitle(Text(T_WPX_SET_RESULTS) + L": " + set.Name);
  AddPositions(set, reader);
  if (!set.Segments.Segments.empty()) AddSegments(set, reader);
  SetFunctionKey(GUI::FK1, HostText(HOST_Continue), this);
}

void SetResultsTabbedController::AddPositions(const MonitoringSet& set, const MeasurementsReader& reader) {
  const std::vector<StringC> titles{
      HostText(HOST_Point), Text(MD_WPX_SET_COUNT),  Text(MD_WPX_AVG_E),      Text(MD_WPX_AVG_N),  Text(MD_WPX_AVG_H),
      Text(MD_WPX_SIGMA_E), Text(MD_WPX_SIGMA_N),    Text(MD_WPX_SIGMA_H),    Text(MD_WPX_DISP_E), Text(MD_WPX_DISP_N),
      Text(MD_WPX_DISP_H),  Text(MD_WPX_DISPL_LONG), Text(MD_WPX_DISPL_TRANS)};
  auto* table = GetTabbedDialog()->AddPage(
      std::make_unique<TablePage>(
          titles,
          std::vector<std::vector<int>>{{0, 8, 9, 10, 1}, {0, 2, 3, 4, 1}, {0, 5, 6, 7, 1}, {0, 11, 12, 10, 1}}),
      Text(TT_WPX_POINTS));
  std::vector<TablePage::RowT> rows;
  for (const PositionPtr& position : set.Positions) {
    const auto& measurements = reader.GetMeasurements(position->Name);
    PositionResults results;
    results.Design = position;
    if (!measurements.empty()) results.NullRefPoint = reader.FindReference(*position, measurements.back().Time);
    PositionCalculator::Statistics(results, measurements);
    PositionCalculator::LineDisplacements(results, set.GetAlignment(*position));
    PositionCalculator::Tolerances(results, set.Tolerances);
    const auto& flags = results.ToleranceFlags;
    const auto& s = results.StaCoord;
    const GMPEx::Point moved = PositionCalculator::Displacements(results);
    const bool inPlan = flags.test(T::TK_3D) || flags.test(T::TK_2D);
    rows.push_back({position->Name, StringC::Formatted(L"%d", s.Count), Length(s.Avg.x), Length(s.Avg.y),
                    Length(s.Avg.z), Length(s.Std.x), Length(s.Std.y), Length(s.Std.z), Length(moved.x, inPlan),
                    Length(moved.y, inPlan), Length(moved.z, flags.test(T::TK_3D) || flags.test(T::TK_Height)),
                    Length(results.VirtualLine.Along, flags.test(T::TK_Along)),
                    Length(results.VirtualLine.Across, flags.test(T::TK_Across))});
  }
  table->SetRows(rows);
}

void SetResultsTabbedController::AddSegments(const MonitoringSet& set, const MeasurementsReader& reader) {
  const std::vector<StringC> titles{Text(MD_WPX_SEGS_SEGMENT_ID), Text(MD_WPX_SEGS_LENGTH_AVERAGE),
                                    Text(MD_WPX_SEGS_LENGTH_ERROR_MAX), Text(MD_WPX_SEGS_LENGTH_NULLREF),
                                    Text(MD_WPX_SET_COUNT)};
  auto* table = GetTabbedDialog()->AddPage(
      std::make_unique<TablePage>(titles, std::vector<std::vector<int>>{{0, 1, 2, 3, 4}}), Text(TT_WPX_SEGS_SEGMENTS));
  SegmentCalculator lengths;
  lengths.SetSegments(set.Segments.Segments);
  // Cycle by cycle: each prism has at most one measurement in it.
  std::map<int, std::vector<std::pair<PositionPtr, Measurement>>> cycles;
  for (const PositionPtr& position : set.Positions)
    for (const Measurement& m : reader.GetMeasurements(position->Name)) cycles[m.Cycle].emplace_back(position, m);
  for (const auto& [number, measurements] : cycles) {
    lengths.PrepareForNewSet(number);
    for (const auto& [position, m] : measurements)
      lengths.AddPosition(position, m, reader.FindReference(*position, m.Time));
  }
  lengths.CalculateStatistics();
  std::vector<TablePage::RowT> rows;
  for (const SegmentResults& results : lengths.GetResults()) {
    const bool isMeasured = results.StaLength.Count > 0;
    const double change = isMeasured ? results.GetMaxLengthError() : GMP::NaN();
    rows.push_back({results.Design->GetName(), Length(results.StaLength.Avg),
                    Length(change, IsExceeded(set.Tolerances.Get(T::TK_Length), change)), Length(results.NullRefLength),
                    StringC::Formatted(L"%d", results.StaLength.Count)});
  }
  table->SetRows(rows);
}

std::unique_ptr<SetResultsTabbedController> CreateSetResults(const std::shared_ptr<MonitoringSet>& set, double since) {
  const TimeRange range{since, std::numeric_limits<double>::max()};
  MeasurementsReader reader;
  bool isRead = false;
  {
    GUIEx::ProgressDialog progress;
    progress.SetCaption(Text(L_WPX_CALCULATING));
    progress.ShowCancelKey();
    isRead = reader.Load(*set, &range, &progress);
    if (!isRead && progress.IsAborted()) return nullptr;
  }
  if (isRead && !reader.GetCycles().empty()) return std::make_unique<SetResultsTabbedController>(*set, reader);
  GUI::ShowMessage(isRead ? BoxT::MT_Info : BoxT::MT_Error, MSG_NoResults,
                   Text(!isRead     ? M_WPX_UNHANDLING_ERROR
                        : since > 0 ? M_WPX_NO_MEAS_IN_INTERVAL
                                    : M_WPX_SET_WITH_NO_MEASURES));
  return nullptr;
}

// ---- The choice

ResultsController::ResultsController()
    : m_list(AddDialog(DLG_PositionSetTable, std::make_unique<SetListPage>(*m_model), true)) {
  SetTextApplId(WPX_APP_ID);
  SetTitle(Text(T_WPX_SELECT_POINT_GROUP));
  SetFunctionKey(GUI::FK1, HostText(HOST_Continue), this);
}

void ResultsController::OnF1Pressed() {
  if (m_model->LoadFromApplication(m_list->GetSelectedSet()) != PositionSetModel::E_Ok) return;
  auto results = CreateSetResults(m_model->GetMonitoringSet());
  if (results && QTN_ASSERT(AddController(CTL_SetResults, std::move(results))))
    QTN_ASSERT(SetActiveController(CTL_SetResults, IsActive()));
}

void ResultsController::OnActiveControllerClosed(int id, int result) {
  ControllerC::OnActiveControllerClosed(id, result);
  RemoveController(id);
}
}
