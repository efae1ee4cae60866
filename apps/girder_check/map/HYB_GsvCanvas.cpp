#include "map/HYB_GsvCanvas.h"

#include "brannlib/survey/map/ABLEx_GsvTool.h"

namespace HYB {
namespace {
constexpr const char* COLOUR_Column = "gray";
constexpr double AXIS_OVERHANG = 0.2;

Ptr<GMP::Polyline2DC> MakeOutline(const std::vector<Point>& corners) {
  auto outline = MakePtr<GMP::Polyline2DC>();
  for (size_t i = 0; i < corners.size(); ++i)
    outline->AddSegment(GMP::LineC(corners[i].ToGMP(), corners[(i + 1) % corners.size()].ToGMP()));
  return outline;
}
GSV::JobVecT GetJobs(const AppModel& model) {
  if (model.GetDataJob() == model.GetMeasJob()) return {model.GetMeasJob()};
  return {model.GetMeasJob(), model.GetDataJob()};
}
GSV::CoordPntVecT Between(const Point& from, const Point& to) { return {from.ToGMP(), to.ToGMP()}; }
}

void GsvCanvas::Attach(GSV::GeospatialViewCtrlC& map) {
  m_map = &map;
  m_data = map.GetViewAppDataManager(GSV::GSV_Plan);
  QTN_ASSERT(m_data);
  m_onTap.Attach(map.GetSelection()->GetSubject());
}

void GsvCanvas::Remove(std::vector<int>& items) {
  for (const int item : std::exchange(items, {}))
    if (m_data && item > 0) m_data->RemoveAppData(item);
}

// ---- columns

int GsvCanvas::AddOutline(const Column& column, unsigned flags) {
  return m_data->AddGeometry(*MakeOutline(column.GetCornersCalculated()), GSV::LS_Solid, COLOUR_Column, {}, flags);
}
void GsvCanvas::AddAxes(const Column& column, std::vector<int>& items) {
  for (const Line& axis : {column.GetAxisA(), column.GetAxisB()}) {
    const Line longer = Extend(axis, AXIS_OVERHANG);
    items.push_back(
        m_data->AddLine(Between(longer.from, longer.to), GSV::LS_Dash, COLOUR_Column, GSV::ADF_NotInExtents));
  }
}

void GsvCanvas::DrawColumns(const ColumnsT& columns) {
  if (!m_data) return;
  m_data->BeginUpdate();
  Remove(m_items);
  m_columns.clear();
  for (const ColumnPtrT& column : columns) {
    if (column->GetCornersCalculated().empty()) continue;
    const int outline = AddOutline(*column, GSV::ADF_Selectable | GSV::ADF_NotInExtents);
    m_columns.push_back({column, outline});
    m_items.push_back(outline);
    AddAxes(*column, m_items);
  }
  m_data->EndUpdate();
}

// Invisible corners that stay: before its first show a map has no size yet and fits later.
void GsvCanvas::FitColumns(const ColumnsT& columns) {
  if (!m_data) return;
  Remove(m_fitted);
  for (const ColumnPtrT& column : columns) {
    const Point& at = column->GetCenter();
    if (!HasPlan(at)) continue;
    for (const double side : {-1., 1.})
      m_fitted.push_back(m_data->AddPoint(Point(at.x + side, at.y + side, at.z).ToGMP(), GSV::SYM_NoSymbol, {}, 0));
  }
  if (!m_fitted.empty()) m_map->ZoomToAppData();
}

// A tap on an outline means the column's centre.
void GsvCanvas::OnTap(int id, int kind) {
  if (kind != GSV::OT_AppData) return;
  const auto tapped = std::find_if(m_columns.begin(), m_columns.end(), [id](const auto& c) { return c.outline == id; });
  GSV::SelectionC& selection = *m_map->GetSelection();
  selection.Clear(GSV::OT_AppData);
  if (tapped == m_columns.end()) return;
  const auto center = tapped->column->GetTechPoint();
  if (!center.IsValid()) return;
  selection.SelectPoint(center->GetDatabase(), center.GetUniqueId());
  selection.GetSubject().Notify(int(center.GetUniqueId()), GSV::OT_Point);
}

// ---- results

void GsvCanvas::ClearResults() {
  Remove(m_results);
  for (const int outline : std::exchange(m_coloured, {})) m_data->UpdateAppData(outline, GSV::LS_Solid, COLOUR_Column);
}
void GsvCanvas::DrawResultColumn(const Column& column, const char* colour) {
  for (const DrawnS& drawn : m_columns) {
    if (!(drawn.column->CenterMeasured == column.CenterMeasured)) continue;
    m_data->UpdateAppData(drawn.outline, GSV::LS_Solid, colour);
    m_coloured.push_back(drawn.outline);
  }
}
void GsvCanvas::DrawResultShape(const Column& column) {
  if (!m_data || column.GetCornersCalculated().empty()) return;
  m_results.push_back(AddOutline(column, GSV::ADF_NotInExtents));
  AddAxes(column, m_results);
}
void GsvCanvas::DrawResultCenter(const Column& column, const StringC& label) {
  if (m_data)
    m_results.push_back(
        m_data->AddPoint(column.GetCenter().ToGMP(), GSV::SYM_ComputedPoint, label, GSV::ADF_NotInExtents));
}
void GsvCanvas::DrawResultDiff(const Point& from, const Point& to, bool inTolerance) {
  if (m_data)
    m_results.push_back(m_data->AddArrow(Between(from, to), GSV::LS_Solid, GSV::AHP_End,
                                         inTolerance ? COLOUR_In : COLOUR_Out, GSV::ADF_OnTop | GSV::ADF_NotInExtents));
}
void GsvCanvas::DrawResultDistance(const Point& from, const Point& to, const char* colour) {
  if (m_data)
    m_results.push_back(m_data->AddArrow(Between(from, to), GSV::LS_Solid, GSV::AHP_Both, colour,
                                         GSV::ADF_OnTop | GSV::ADF_NotInExtents));
}
void GsvCanvas::DrawResultLine(const Line& line, const char* colour, const StringC& label) {
  if (m_data)
    m_results.push_back(m_data->AddGeometry(GMP::LineC(line.from.ToGMP(), line.to.ToGMP()), GSV::LS_Solid, colour,
                                            label, GSV::ADF_NotInExtents));
}
void GsvCanvas::DrawResultGeometry(const GMP::GeometryC& geometry, const StringC& label) {
  if (m_data)
    m_results.push_back(m_data->AddGeometry(geometry, GSV::LS_Solid, COLOUR_Reference, label, GSV::ADF_NotInExtents));
}

// ---- what can be tapped

void GsvCanvas::ActivateColumns(const AppModel& model, const ColumnsT& columns) {
  if (!m_map) return;
  std::vector<GSV::UniqueObjectIdT> centres;
  for (const ColumnPtrT& column : columns)
    if (const auto point = column->GetTechPoint(); point.IsValid())
      centres.push_back({model.GetJobOf(*column), GSV::OT_Point, point.GetUniqueId()});
  m_map->BeginUpdate();
  m_map->SetJobs(GetJobs(model));
  m_map->SetActiveObjects(centres);
  m_map->SetVisibleTypes({GSV::OT_Point, GSV::OT_AppData});
  m_map->GetSelection()->SetSelectableTypes({GSV::OT_Point, GSV::OT_AppData});
  m_map->EndUpdate();
}

void GsvCanvas::ActivateLines(const AppModel& model) {
  if (!m_map) return;
  m_map->BeginUpdate();
  m_map->SetJobs({model.GetDataJob()});
  m_map->ResetActiveObjects();
  m_map->SetVisibleTypes({GSV::OT_Point, GSV::OT_Line, GSV::OT_Area, GSV::OT_AppData});
  m_map->GetSelection()->SetSelectableTypes({GSV::OT_Line, GSV::OT_Area});
  m_map->EndUpdate();
}

void GsvCanvas::SelectColumns(const AppModel& model, const ColumnsT& columns) {
  if (!m_map) return;
  GSV::SelectionC& selection = *m_map->GetSelection();
  selection.Clear();
  for (const ColumnPtrT& column : columns)
    if (const auto point = column->GetTechPoint(); point.IsValid())
      selection.SelectPoint(model.GetJobOf(*column), point.GetUniqueId());
}

// ---- navigation

void GsvCanvas::ShowNavigation(const DifferencesS& differences, double planTolerance, double heightTolerance) {
  if (!m_map) return;
  MAT::StakeCalculatorC& calculator = *m_map->GetNavigationViewManager()->GetStakeCalculator();
  using CheckT = MAT::StakeCalculatorC::PositionCheckT;
  const bool checksPlan = !std::isnan(planTolerance), checksHeight = !std::isnan(heightTolerance);
  calculator.SetPositionCheck(checksPlan ? CheckT::PC_AlongAcross : CheckT::PC_Off, checksPlan ? planTolerance : 0,
                              checksPlan ? planTolerance : 0);
  calculator.SetHeightCheck(checksHeight, checksHeight ? -heightTolerance : 0, checksHeight ? heightTolerance : 0);
  MAT::StakeCalcResultC shown;
  shown.SetDeltaEasting(differences.easting);
  shown.SetDeltaNorthing(differences.northing);
  shown.SetDeltaLength(differences.northing);
  shown.SetDeltaCross(differences.easting);
  shown.SetGoInOut(differences.northing);
  shown.SetGoLeftRight(differences.easting);
  shown.SetDeltaHt(differences.height);
  shown.SetMeasHeight(differences.measuredHeight);
  calculator.SetResults(shown);
}

// ---- maps

void HideOtherPoints(GSV::GeospatialViewCtrlC& map, const AppModel& model) {
  std::vector<GSV::UniqueObjectIdT> others;
  for (const uint32_t id : model.GetOtherDesignPoints()) others.push_back({model.GetDataJob(), GSV::OT_Point, id});
  map.HideObjects(others);
}
void ShowJobs(GSV::GeospatialViewCtrlC& map, const AppModel& model) {
  map.SetJobs(GetJobs(model));
  HideOtherPoints(map, model);
}

std::unique_ptr<GSV::GeospatialViewCtrlC> MakeSurveyMap(const AppModel& model, const GSV::ObjectTypeSetC& selectable) {
  constexpr uint32_t turnThere = 0x8, clearSelection = 0x800;
  auto map = std::make_unique<GSV::GeospatialViewCtrlC>();
  QTN_ASSERT(ABLEx::SetUpSurveyMap(*map, {.Menu = turnThere | clearSelection, .Selectable = selectable}));
  ShowJobs(*map, model);
  return map;
}

std::unique_ptr<GSV::GeospatialViewCtrlC> MakeChoiceMap(const AppModel& model, uint32_t menu) {
  auto map = std::make_unique<GSV::GeospatialViewCtrlC>();
  QTN_ASSERT(GSV::GeospatialViewCtrlSetupHelperC::SetupTemplate4(*map, ABL::JobHelperRefC(model.GetMeasJob()), {}));
  map->GetSelection()->SetMultiSelectionMode(true);
  ABLEx::GsvTool(map.get()).AddStandardContextMenu(menu);
  HideOtherPoints(*map, model);
  return map;
}
}
