#include "results/WPX_Details.h"

#include "WPX_Texts.h"
#include "gui/ComboLine.h"
#include "gui/Config.h"
#include "gui/StandardDialog.h"
#include "gui/TabbedDialog.h"
#include "gui/ValueText.h"
#include "map/Calculator.h"

namespace WPX {
namespace {
using LineC = GUI::ComboLineCtrlC;
using T = ToleranceCollection;
enum { PAGE_Measures = 1, PAGE_Map = 2 };
constexpr unsigned ARCHIVE_View = 111;

StringC ToLength(double metres) { return ToMarkedLength(metres); }
StringC ToMean(double metres) { return ToMarkedLength(metres, false, true); }
StringC ToMoment(double local) { return GUI::Date2String(local) + L" " + GUI::Time2String(local); }
StringC ToCount(int count) { return StringC::Formatted(L"%d", count); }

std::vector<size_t> AddItem(std::vector<size_t> items, size_t item) {
  const auto at = std::ranges::lower_bound(items, item);
  if (at == items.end() || *at != item) items.insert(at, item);
  return items;
}
}

StringC ToMarkedLength(double metres, bool isExceeded, bool withUnit) {
  return GUI::Value2String(metres, LineC::IC_Distance, withUnit) + (isExceeded && !std::isnan(metres) ? L"  !" : L"");
}
StringC ToSigma(double metres, int count, bool withUnit) {
  return ToMarkedLength(count > 1 ? metres : GMP::NaN(), false, withUnit);
}

MovementS::MovementS(const PositionResults& results, bool withUnit) {
  const auto& flags = results.ToleranceFlags;
  const bool inSpace = flags.test(T::TK_3D), inPlan = flags.test(T::TK_2D);
  const GMPEx::Point moved = PositionCalculator::Displacements(results);
  East = ToMarkedLength(moved.x, inSpace || inPlan, withUnit);
  North = ToMarkedLength(moved.y, inSpace || inPlan, withUnit);
  Height = ToMarkedLength(moved.z, inSpace || (!inPlan && flags.test(T::TK_Height)), withUnit);
  Along = ToMarkedLength(results.VirtualLine.Along, flags.test(T::TK_Along), withUnit);
  Across = ToMarkedLength(results.VirtualLine.Across, flags.test(T::TK_Across), withUnit);
}

// ---- The pages

DetailsController::DetailsController(std::shared_ptr<const ResultsModel> results, std::vector<size_t> items,
                                     size_t current, const PagesS& pages)
    : m_results(std::move(results)),
      m_items(AddItem(std::move(items), current)),
      m_place(size_t(std::ranges::find(m_items, current) - m_items.begin())) {
  SetTextApplId(WPX_APP_ID);
  auto* means = GetTabbedDialog()->AddPage(std::make_unique<GUI::StandardDialogC>(), Text(TT_WPX_AVG_RESULTS));
  m_means.resize(pages.Means.size());
  for (const int i : pages.Order) m_means[size_t(i)] = GUI::AddOutput(*means, LineC::IC_String, pages.Means[size_t(i)]);
  const LongTablePage::RowsS rows{[this](int row) { return ToMoment(GetTime(row)); },
                                  [this](int row) { return GetCells(row); }};
  m_table = GetTabbedDialog()->AddPage(std::make_unique<LongTablePage>(pages.Columns, pages.Views, rows),
                                       Text(TT_WPX_INDIVIDUAL_RESULTS));
  m_map = GetTabbedDialog()->AddPage(std::make_unique<GSV::GeospatialViewDialogC>(), HostText(HOST_Map))->GetGsvCtrl();
  m_canvas.Attach(*m_map);
  m_map->GetSelection()->SetSelectableTypes({});
}

void DetailsController::OnControllerActivated() {
  Show();
  TabbedControllerC::OnControllerActivated();
}

// The results are others when points were corrected above it.
void DetailsController::OnReturned() {
  TabbedControllerC::OnReturned();
  const int row = m_table->GetSelected();
  Show();
  if (row > 0 && row < GetMeasureCount()) StepMeasure(row);
}

void DetailsController::Show() {
  GetTabbedDialog()->SetTitle(GetName());
  const std::vector<StringC> means = GetMeans();
  for (size_t i = 0; i < m_means.size(); ++i) m_means[i]->GetStringInputCtrl()->SetString(means[i]);
  m_table->SetRowCount(GetMeasureCount());
  DrawMeasure();
  ShowKeys();
}

// The same time as before, at the next prism.
void DetailsController::Step(int by) {
  const int former = m_table->GetSelected();
  const double time = former < 0 ? 0 : GetTime(former);
  m_place += size_t(by);
  Show();
  int nearest = 0;
  for (int i = 1; i < GetMeasureCount() && former >= 0; ++i)
    if (std::abs(GetTime(i) - time) < std::abs(GetTime(nearest) - time)) nearest = i;
  if (nearest) StepMeasure(nearest);
  m_map->ZoomToAppData();
}

void DetailsController::StepMeasure(int by) {
  m_table->Select(m_table->GetSelected() + by);
  DrawMeasure();
  ShowKeys();
}

void DetailsController::OnTabChange(int newPage, int oldPage) {
  TabbedControllerC::OnTabChange(newPage, oldPage);
  if (newPage == PAGE_Map) {
    DrawMeasure();
    m_map->ZoomToAppData();
  }
  ShowKeys();
}

void DetailsController::DrawMeasure() {
  m_canvas.Clear();
  m_map->SetInfoText(Draw(m_canvas, m_table->GetSelected()));
  m_map->ShowInfoText(true);
}

void DetailsController::ShowKeys() {
  SetFunctionKey(GUI::FK1, HostText(HOST_Continue), this);
  SetFunctionKey(GUI::FK2, HostText(HOST_Previous), this, m_place > 0);
  SetFunctionKey(GUI::FK3, HostText(HOST_Next), this, m_place + 1 < m_items.size());
  if (GetTabbedDialog()->GetActivePage() == PAGE_Map) {
    SetFunctionKey(GUI::FK4, Text(K_WPX_BACK), this, m_table->GetSelected() > 0);
    SetFunctionKey(GUI::FK5, Text(K_WPX_FORWARD), this, m_table->GetSelected() + 1 < GetMeasureCount());
  } else {
    RemoveFunctionKey(GUI::FK4);
    RemoveFunctionKey(GUI::FK5);
  }
  RefreshFunctionKeys();
}

// ---- Prisms

namespace {
class PointResultsTabbedController : public DetailsController {
 public:
  PointResultsTabbedController(std::shared_ptr<const ResultsModel> results, std::vector<size_t> items, size_t current)
      : DetailsController(std::move(results), std::move(items), current, MakePages()) {
    if (GetResults().GetSet()->Tolerances.HasRelativeTolerances())
      GetTable().SetRowIcons([this](int row) {
        return GetWarningIcon(
            GetResults().Calculate(GetPosition().Design, GetMeasurements()[size_t(row)]).ToleranceFlags.any());
      });
    GetTable().KeepView(ARCHIVE_View);
    GetMap().AddView(GSV::GSV_Navigation);  // the movement as an arrow with its parts
  }

 protected:
  StringC GetName() const override { return GetPosition().Design->Name; }
  int GetMeasureCount() const override { return int(GetMeasurements().size()); }
  double GetTime(int measure) const override { return GetMeasurements()[size_t(measure)].Time; }

  std::vector<StringC> GetMeans() const override {
    const PositionResults& results = GetPosition();
    const auto& s = results.StaCoord;
    const MovementS moved(results, true);
    return {GetName(),
            ToCount(s.Count),
            moved.Along,
            moved.Across,
            moved.Height,
            moved.East,
            moved.North,
            ToMean(s.Avg.x),
            ToMean(s.Avg.y),
            ToMean(s.Avg.z),
            ToSigma(s.Std.x, s.Count, true),
            ToSigma(s.Std.y, s.Count, true),
            ToSigma(s.Std.z, s.Count, true)};
  }

  TablePage::RowT GetCells(int row) const override {
    const Measurement& m = GetMeasurements()[size_t(row)];
    const PositionResults results = GetResults().Calculate(GetPosition().Design, m);
    const MovementS moved(results);
    const PositionRelativeData vector = PositionCalculator::DisplacementsExtended(results);
    return {ToCount(row + 1),
            ToLength(m.Place.x),
            ToLength(m.Place.y),
            ToLength(m.Place.z),
            moved.East,
            moved.North,
            moved.Height,
            moved.Along,
            moved.Across,
            ToText(vector.Azimuth, LineC::IC_Azimuth),
            ToText(vector.Elevation, LineC::IC_Angle),
            ToLength(vector.Length2D),
            ToLength(vector.Length3D)};
  }

  StringC Draw(Canvas& canvas, int measure) override {
    canvas.AddPosition(GetPosition().Design);
    if (measure < 0) return {};
    const Measurement& m = GetMeasurements()[size_t(measure)];
    const PositionResults results = GetResults().Calculate(GetPosition().Design, m);
    canvas.AddMeasuredPoint(m.Place);
    canvas.DrawPositionResults(results, GetResults().GetSet()->GetAlignment(*results.Design));
    const GMPEx::Point moved = PositionCalculator::Displacements(results);
    const MovementS texts(results);
    const bool hasLine = !std::isnan(results.VirtualLine.Along);
    MAT::StakeCalcResultC shown;
    shown.SetMeasHeight(m.Place.z);
    shown.SetDeltaLength(hasLine ? results.VirtualLine.Along : moved.y);
    shown.SetDeltaCross(hasLine ? results.VirtualLine.Across : moved.x);
    shown.SetGoInOut(shown.GetDeltaLength());
    shown.SetGoLeftRight(shown.GetDeltaCross());
    shown.SetDeltaHt(moved.z);
    GetMap().GetNavigationViewManager()->GetStakeCalculator()->SetResults(shown);
    return ToMoment(m.Time) + L"   " + Text(P_WPX_DISP_E_ABBR) + L" " + texts.East + L"   " + Text(P_WPX_DISP_N_ABBR) +
           L" " + texts.North + L"   " + Text(P_WPX_DISP_H_ABBR) + L" " + texts.Height;
  }

 private:
  static PagesS MakePages() {
    const auto [e, n] = GUI::InPlanOrder(0, 1);
    return {
        {Text(P_WPX_POINT_ID), Text(P_WPX_SET_COUNT), Text(P_WPX_DISP_LONG), Text(P_WPX_DISP_TRANS), Text(P_WPX_DISP_H),
         Text(P_WPX_DISP_E), Text(P_WPX_DISP_N), HostText(HOST_Easting), HostText(HOST_Northing), HostText(HOST_Height),
         HostText(HOST_StdEasting), HostText(HOST_StdNorthing), HostText(HOST_StdHeight)},
        {0, 1, 2, 3, 4, 5 + e, 5 + n, 7 + e, 7 + n, 9, 10 + e, 10 + n, 12},
        {HostText(HOST_Time), Text(MD_WPX_SET_NUMBER), HostText(HOST_Easting), HostText(HOST_Northing),
         HostText(HOST_Height), Text(MD_WPX_DISP_E), Text(MD_WPX_DISP_N), Text(MD_WPX_DISP_H), Text(MD_WPX_DISPL_LONG),
         Text(MD_WPX_DISPL_TRANS), Text(MD_WPX_VEC_AZ), Text(MD_WPX_VEC_ELEVATION), Text(MD_WPX_VEC2D_L),
         Text(MD_WPX_VEC3D_L)},
        {{0, 2 + e, 2 + n, 4, 1}, {0, 5 + e, 5 + n, 7, 1}, {0, 8, 9, 7, 1}, {0, 10, 11, 12, 13}}};
  }
  const PositionResults& GetPosition() const { return GetResults().GetPositionResults()[GetCurrent()]; }
  std::span<const Measurement> GetMeasurements() const { return GetResults().GetMeasurements(*GetPosition().Design); }
};

// ---- Lengths

class SegmentResultsTabbedController : public DetailsController {
 public:
  SegmentResultsTabbedController(std::shared_ptr<const ResultsModel> results, std::vector<size_t> items, size_t current)
      : DetailsController(std::move(results), std::move(items), current, MakePages()) {
    GetMap().SetStatusIcon(GetWarningIcon(true));
    GetMap().ShowStatusIcon(false);
    if (GetResults().GetSet()->Tolerances.Get(T::TK_Length))
      GetTable().SetRowIcons(
          [this](int row) { return GetWarningIcon(IsTooFar(GetSegment().Measures[size_t(row)].GetChange())); });
  }

 protected:
  StringC GetName() const override { return GetSegment().Design->GetName(); }
  int GetMeasureCount() const override { return int(GetSegment().Measures.size()); }
  double GetTime(int measure) const override { return GetSegment().Measures[size_t(measure)].Time; }

  std::vector<StringC> GetMeans() const override {
    const SegmentResults& results = GetSegment();
    return {GetName(),
            ToCount(results.StaLength.Count),
            ToChange(results.MinChange, true),
            ToChange(results.MaxChange, true),
            ToMean(results.StaLength.Avg),
            ToSigma(results.StaLength.Std, results.StaLength.Count, true)};
  }

  TablePage::RowT GetCells(int row) const override {
    const SegmentMeasure& m = GetSegment().Measures[size_t(row)];
    return {ToCount(GetResults().GetCycleNumber(m.Cycle)), ToLength(m.RefLength), ToLength(m.Length),
            ToChange(m.GetChange())};
  }

  StringC Draw(Canvas& canvas, int measure) override {
    const SegmentResults& current = GetSegment();
    for (const size_t item : GetItems())
      if (item != GetCurrent()) canvas.AddSegment(GetResults().GetSegmentResults()[item].Design, COLOUR_Pale);
    for (const PositionPtr& end : {current.Design->A, current.Design->B}) canvas.AddPosition(end);
    canvas.AddSegment(current.Design, "black");
    if (measure < 0) return {};
    const SegmentMeasure& m = current.Measures[size_t(measure)];
    const GMPEx::Point a = FindPlace(*current.Design->A, m.MeasId1), b = FindPlace(*current.Design->B, m.MeasId2);
    for (const GMPEx::Point& place : {a, b}) canvas.AddMeasuredPoint(place, GSV::SYM_Flag);
    canvas.AddChange(a, b, m.GetChange(), GetLengthColour(GetResults().GetSet()->Tolerances, m.GetChange()));
    GetMap().ShowStatusIcon(IsTooFar(m.GetChange()));
    return Text(MD_WPX_SEGS_LENGTH_ERROR) + L": " + ToChange(m.GetChange()) + L"  " + ToMoment(m.Time);
  }

 private:
  static PagesS MakePages() {
    return {{Text(P_WPX_SEGS_SEGMENT_ID), Text(P_WPX_SET_COUNT), Text(P_WPX_SEGS_ERROR_MIN), Text(P_WPX_SEGS_ERROR_MAX),
             Text(P_WPX_SEGS_LENGTH), Text(P_WPX_SEGS_LENGTH_CQ)},
            {0, 1, 2, 3, 4, 5},
            {HostText(HOST_Time), Text(MD_WPX_SET_NUMBER), Text(MD_WPX_SEGS_LENGTH_NULLREF),
             Text(MD_WPX_SEGS_SEGMENT_LENGTH), Text(MD_WPX_SEGS_LENGTH_ERROR)},
            {{0, 3, 2, 4, 1}}};
  }
  StringC ToChange(double change, bool withUnit = false) const {
    return ToMarkedLength(change, IsTooFar(change), withUnit);
  }
  bool IsTooFar(double change) const { return GetResults().GetSet()->Tolerances.IsExceeded(T::TK_Length, change); }
  GMPEx::Point FindPlace(const Position& position, uint32_t pointId) const {
    const auto all = GetResults().GetMeasurements(position);
    const auto found = std::ranges::find(all, pointId, &Measurement::PointId);
    return found == all.end() ? position.Design : found->Place;
  }
  const SegmentResults& GetSegment() const { return GetResults().GetSegmentResults()[GetCurrent()]; }
};
}

std::unique_ptr<DetailsController> CreatePointResults(std::shared_ptr<const ResultsModel> results,
                                                      const TickedS& ticked, size_t current) {
  return std::make_unique<PointResultsTabbedController>(std::move(results), ticked.Positions, current);
}
std::unique_ptr<DetailsController> CreateSegmentResults(std::shared_ptr<const ResultsModel> results,
                                                        const TickedS& ticked, size_t current) {
  return std::make_unique<SegmentResultsTabbedController>(std::move(results), ticked.Segments, current);
}
}
