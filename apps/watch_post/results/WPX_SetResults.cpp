#include "results/WPX_SetResults.h"

#include "WPX_Texts.h"
#include "gui/ComboLine.h"
#include "gui/Config.h"
#include "gui/Menu.h"
#include "gui/Message.h"
#include "gui/TabbedDialog.h"
#include "results/WPX_ResultsManage.h"

namespace WPX {
namespace {
using T = ToleranceCollection;
using BoxT = GUI::MessageDialogC;
using LineC = GUI::ComboLineCtrlC;
enum { CTL_Details = 1, CTL_ManageResults = 303 };
constexpr unsigned ARCHIVE_View = 110;
constexpr int MSG_NoResults = 999, PAGE_Positions = 1;

StringC ToCount(size_t count) { return StringC::Formatted(L"%d", count); }

void Tell(BoxT::MessageTypeT type, int number, TextTokenT text) { GUI::ShowMessage(type, number, Text(text)); }

std::vector<size_t> GetTickedRows(const LongTablePage* table, size_t count) {
  std::vector<size_t> rows;
  for (size_t row = 0; table && row < count; ++row)
    if (table->IsTicked(int(row))) rows.push_back(row);
  return rows;
}

// What a row shows: a prism, or the ends of a length. Results are made anew, these stay.
using RowKeyT = std::pair<PositionPtr, PositionPtr>;

std::vector<RowKeyT> GetPrisms(const ResultsModel& model) {
  std::vector<RowKeyT> prisms;
  for (const PositionResults& results : model.GetPositionResults()) prisms.emplace_back(results.Design, nullptr);
  return prisms;
}
std::vector<RowKeyT> GetLengths(const ResultsModel& model) {
  std::vector<RowKeyT> lengths;
  for (const SegmentResults& results : model.GetSegmentResults())
    lengths.emplace_back(results.Design->A, results.Design->B);
  return lengths;
}

// Rows that were there keep their ticks and the selection, new ones are ticked.
void SetRows(LongTablePage& table, const std::vector<RowKeyT>& rows, const std::vector<RowKeyT>& former = {}) {
  std::vector<RowKeyT> unticked;
  for (size_t i = 0; i < former.size(); ++i)
    if (!table.IsTicked(int(i))) unticked.push_back(former[i]);
  const RowKeyT current = former.empty() ? RowKeyT() : former[size_t(table.GetSelected())];
  table.SetRowCount(int(rows.size()));
  for (size_t i = 0; i < rows.size(); ++i) table.Tick(int(i), std::ranges::find(unticked, rows[i]) == unticked.end());
  const auto selected = std::ranges::find(rows, current);
  table.Select(selected == rows.end() ? 0 : int(selected - rows.begin()));
}
}

// ---- The pages

SetResultsTabbedController::SetResultsTabbedController(AppModel& model, std::shared_ptr<ResultsModel> results)
    : m_model(model), m_results(std::move(results)) {
  SetTextApplId(WPX_APP_ID);
  SetTitle(Text(T_WPX_SET_RESULTS) + L": " + m_results->GetSet()->Name);
  AddGeneral();
  AddPositions();
  if (!m_results->GetSegmentResults().empty()) AddSegments();
  AddMap();
  GetTabbedDialog()->SetActivePage(PAGE_Positions);
  ShowKeys();
}

void SetResultsTabbedController::AddGeneral() {
  auto* page = GetTabbedDialog()->AddPage(std::make_unique<GUI::StandardDialogC>(), HostText(HOST_General));
  const auto add = [&](TextTokenT caption) { return GUI::AddOutput(*page, LineC::IC_String, Text(caption)); };
  add(P_WPX_SET_ID)->GetStringInputCtrl()->SetString(m_results->GetSet()->Name);
  m_counts = {add(P_WPX_PTS_COUNT), add(P_WPX_SET_COUNT)};
  if (!m_results->GetSegmentResults().empty()) m_counts.push_back(add(P_WPX_SEGS_SEGMENTS_NB));
  ShowCounts();
}

void SetResultsTabbedController::ShowCounts() {
  const size_t counts[] = {m_results->GetPositionResults().size(), m_results->GetCycles().size(),
                           m_results->GetSegmentResults().size()};
  for (size_t i = 0; i < m_counts.size(); ++i) m_counts[i]->GetStringInputCtrl()->SetString(ToCount(counts[i]));
}

void SetResultsTabbedController::OnJobEdited() {
  const auto formerPrisms = GetPrisms(*m_results), formerLengths = GetLengths(*m_results);
  m_results->CalculateAll();
  const auto prisms = GetPrisms(*m_results), lengths = GetLengths(*m_results);
  if (prisms != formerPrisms || lengths != formerLengths)  // the pages above count the rows as they were
    for (const int id : {CTL_Details, CTL_ManageResults}) RemoveController(id);
  ShowCounts();
  SetRows(*m_positions, prisms, formerPrisms);
  if (m_segments) SetRows(*m_segments, lengths, formerLengths);
  if (GetTabbedDialog()->GetPage(GetTabbedDialog()->GetActivePage()) == m_mapPage) Draw();
}

LongTablePage* SetResultsTabbedController::AddTable(const std::vector<StringC>& titles,
                                                    const std::vector<std::vector<int>>& views, const StringC& caption,
                                                    LongTablePage::RowsS rows) {
  auto* page = GetTabbedDialog()->AddPage(std::make_unique<LongTablePage>(titles, views, std::move(rows)), caption);
  page->SetCheckable();
  m_onRow.Attach(page->GetList().GetSubject());
  return page;
}

void SetResultsTabbedController::AddPositions() {
  const std::vector<StringC> titles{
      HostText(HOST_Point), Text(MD_WPX_SET_COUNT),  Text(MD_WPX_AVG_E),      Text(MD_WPX_AVG_N),  Text(MD_WPX_AVG_H),
      Text(MD_WPX_SIGMA_E), Text(MD_WPX_SIGMA_N),    Text(MD_WPX_SIGMA_H),    Text(MD_WPX_DISP_E), Text(MD_WPX_DISP_N),
      Text(MD_WPX_DISP_H),  Text(MD_WPX_DISPL_LONG), Text(MD_WPX_DISPL_TRANS)};
  const auto [e, n] = GUI::InPlanOrder(2, 3);
  const auto [se, sn] = GUI::InPlanOrder(5, 6);
  const auto [de, dn] = GUI::InPlanOrder(8, 9);
  const std::vector<std::vector<int>> views{{0, de, dn, 10, 1}, {0, e, n, 4, 1}, {0, se, sn, 7, 1}, {0, 11, 12, 10, 1}};
  m_positions = AddTable(titles, views, Text(TT_WPX_POINTS),
                         {[this](int row) { return m_results->GetPositionResults()[size_t(row)].Design->Name; },
                          [this](int row) { return GetPositionCells(row); }});
  if (m_results->GetSet()->Tolerances.HasRelativeTolerances())
    m_positions->SetRowIcons(
        [this](int row) { return GetWarningIcon(m_results->GetPositionResults()[size_t(row)].ToleranceFlags.any()); });
  m_positions->KeepView(ARCHIVE_View);
  SetRows(*m_positions, GetPrisms(*m_results));
}

TablePage::RowT SetResultsTabbedController::GetPositionCells(int row) const {
  const PositionResults& results = m_results->GetPositionResults()[size_t(row)];
  const auto& s = results.StaCoord;
  const MovementS moved(results);
  return {ToCount(size_t(s.Count)),
          ToMarkedLength(s.Avg.x),
          ToMarkedLength(s.Avg.y),
          ToMarkedLength(s.Avg.z),
          ToSigma(s.Std.x, s.Count),
          ToSigma(s.Std.y, s.Count),
          ToSigma(s.Std.z, s.Count),
          moved.East,
          moved.North,
          moved.Height,
          moved.Along,
          moved.Across};
}

void SetResultsTabbedController::AddSegments() {
  const std::vector<StringC> titles{Text(MD_WPX_SEGS_SEGMENT_ID),         Text(MD_WPX_SEGS_LENGTH_NULLREF),
                                    Text(MD_WPX_SEGS_LENGTH_AVERAGE),     Text(MD_WPX_SEGS_LENGTH_ERROR_MAX),
                                    Text(MD_WPX_SEGS_LENGTH_ERROR_SIGMA), Text(MD_WPX_SET_COUNT)};
  const std::vector<std::vector<int>> views{{0, 2, 1, 3, 4}, {0, 2, 1, 5}};
  m_segments = AddTable(titles, views, Text(TT_WPX_SEGS_SEGMENTS),
                        {[this](int row) { return m_results->GetSegmentResults()[size_t(row)].Design->GetName(); },
                         [this](int row) { return GetSegmentCells(row); }});
  if (m_results->GetSet()->Tolerances.Get(T::TK_Length))
    m_segments->SetRowIcons(
        [this](int row) { return GetWarningIcon(IsTooLong(m_results->GetSegmentResults()[size_t(row)])); });
  SetRows(*m_segments, GetLengths(*m_results));
}

bool SetResultsTabbedController::IsTooLong(const SegmentResults& results) const {
  return m_results->GetSet()->Tolerances.IsExceeded(T::TK_Length, results.GetMaxLengthError());
}

TablePage::RowT SetResultsTabbedController::GetSegmentCells(int row) const {
  const SegmentResults& results = m_results->GetSegmentResults()[size_t(row)];
  return {ToMarkedLength(results.NullRefLength), ToMarkedLength(results.StaLength.Avg),
          ToMarkedLength(results.GetMaxLengthError(), IsTooLong(results)),
          ToSigma(results.StaLength.Std, results.StaLength.Count), ToCount(size_t(results.StaLength.Count))};
}

// ---- The map

void SetResultsTabbedController::AddMap() {
  auto* page = GetTabbedDialog()->AddPage(std::make_unique<GSV::GeospatialViewDialogC>(), HostText(HOST_Map));
  m_mapPage = page;
  m_map = page->GetGsvCtrl();
  m_canvas.Attach(*m_map);
  m_map->SetStatusIcon(GetWarningIcon(true));
  m_map->ShowStatusIcon(false);
  m_onTapped.Attach(m_map->GetSelection()->GetSubject());
}

void SetResultsTabbedController::Draw() {
  const TickedS ticked = GetTicked();
  m_canvas.Clear();
  for (const size_t i : ticked.Positions) {
    const PositionResults& results = m_results->GetPositionResults()[i];
    m_canvas.AddPosition(results.Design);
    m_canvas.AddMeasuredPoint(results.StaCoord.Avg, GSV::SYM_AveragedPoint);
    m_canvas.DrawPositionResults(results, m_results->GetSet()->GetAlignment(*results.Design));
  }
  for (const size_t i : ticked.Segments) {
    const SegmentResults& results = m_results->GetSegmentResults()[i];
    m_canvas.AddSegment(results.Design, GetLengthColour(m_results->GetSet()->Tolerances, results.GetMaxLengthError()));
  }
}

// A tapped length tells how much it has changed.
void SetResultsTabbedController::OnTapped(int id, int kind) {
  const SegmentPtr segment = kind == GSV::OT_AppData ? m_canvas.FindSegment(id) : nullptr;
  const auto& all = m_results->GetSegmentResults();
  const auto found = std::ranges::find(all, segment, &SegmentResults::Design);
  const bool isLength = segment && found != all.end();
  bool isExceeded = false;
  if (isLength) {
    const double change = found->GetMaxLengthError();
    isExceeded = IsTooLong(*found);
    m_canvas.SelectSegment(segment);
    m_map->SetInfoText(segment->GetName() + L"   " + Text(MD_WPX_SEGS_LENGTH_ERROR_MAX) + L": " +
                       ToMarkedLength(change, isExceeded));
  }
  m_map->ShowInfoText(isLength);
  m_map->ShowStatusIcon(isExceeded);
}

// ---- The way on

TickedS SetResultsTabbedController::GetTicked() const {
  return {GetTickedRows(m_positions, m_results->GetPositionResults().size()),
          GetTickedRows(m_segments, m_results->GetSegmentResults().size())};
}

// A length of which one prism was never seen has nothing to show.
bool SetResultsTabbedController::IsMeasured(size_t length) const {
  const auto& lengths = m_results->GetSegmentResults();
  return length < lengths.size() && !lengths[length].Measures.empty();
}

bool SetResultsTabbedController::IsOnLengths() const {
  return m_segments && GetTabbedDialog()->GetPage(GetTabbedDialog()->GetActivePage()) == m_segments;
}

void SetResultsTabbedController::ShowKeys() {
  SetFunctionKey(GUI::FK1, HostText(HOST_Continue), this);
  if (IsOnLengths())
    SetFunctionKey(GUI::FK3, Text(K_WPX_VIEW), this, IsMeasured(size_t(m_segments->GetSelected())));
  else if (GetTabbedDialog()->GetPage(GetTabbedDialog()->GetActivePage()) == m_positions)
    SetFunctionKey(GUI::FK3, Text(K_WPX_VIEW), this);
  else
    RemoveFunctionKey(GUI::FK3);
  RefreshFunctionKeys();
}

void SetResultsTabbedController::OnTabChange(int newPage, int oldPage) {
  TabbedControllerC::OnTabChange(newPage, oldPage);
  if (GetTabbedDialog()->GetPage(newPage) == m_mapPage) {
    Draw();
    m_map->ZoomToAppData();
  }
  ShowKeys();
}

void SetResultsTabbedController::OnF1Pressed() {
  const TickedS ticked = GetTicked();
  if (ticked.Positions.empty()) return Tell(BoxT::MT_Warning, MSG_NoResults, M_WPX_NO_PTS_SELECTED);
  QTN_ASSERT(Run(CTL_ManageResults, [&] {
    return std::make_unique<ResultsManageController>(m_model, m_results, ticked, [this] { OnJobEdited(); });
  }));
}

void SetResultsTabbedController::OnF3Pressed() {
  const bool isLength = IsOnLengths();
  const int row = (isLength ? m_segments : m_positions)->GetSelected();
  if (row < 0 || (isLength && !IsMeasured(size_t(row)))) return;
  TickedS ticked = GetTicked();
  std::erase_if(ticked.Segments, [this](size_t length) { return !IsMeasured(length); });
  QTN_ASSERT(Run(CTL_Details, [&] {
    return (isLength ? CreateSegmentResults : CreatePointResults)(m_results, ticked, size_t(row));
  }));
}

void SetResultsTabbedController::OnActiveControllerClosed(int id, int result) {
  TabbedControllerC::OnActiveControllerClosed(id, result);
  RemoveController(id);
  if (id == CTL_ManageResults && result == GUI::EC_KEY_CONT) Close(GUI::EC_KEY_CONT);
}

std::unique_ptr<SetResultsTabbedController> CreateSetResults(AppModel& model, std::shared_ptr<ResultsModel> results) {
  ResultsModel::ErrorT error = ResultsModel::E_Ok;
  {
    GUIEx::ProgressDialog progress;
    progress.SetCaption(Text(L_WPX_CALCULATING));
    progress.ShowCancelKey();
    error = results->CalculateAll(&progress);
  }
  if (error == ResultsModel::E_Ok) return std::make_unique<SetResultsTabbedController>(model, std::move(results));
  if (error != ResultsModel::E_Aborted)
    error == ResultsModel::E_NoMeasures ? Tell(BoxT::MT_Info, MSG_NoResults, M_WPX_NO_MEAS_IN_INTERVAL)
                                        : Tell(BoxT::MT_Error, MSG_NoResults, M_WPX_UNHANDLING_ERROR);
  return nullptr;
}
}
