#include "map/WPX_Canvas.h"

namespace WPX {
namespace {
constexpr const char *COLOUR_Exceeded = "red", *COLOUR_Within = "#909090", *COLOUR_Azimuth = "#f7931e";
constexpr double SAME_PLACE = 0.0001;
using T = ToleranceCollection;

// What exceeds a tolerance isn't covered by what is within.
unsigned GetLayer(const char* colour) {
  return std::string_view(colour) == COLOUR_Exceeded ? GSV::ADF_OnTop : GSV::ADF_None;
}
}

const char* GetLengthColour(const ToleranceCollection& tolerances, double change) {
  if (!tolerances.Get(T::TK_Length)) return "black";
  return tolerances.IsExceeded(T::TK_Length, change) ? COLOUR_Exceeded : "green";
}

void Canvas::Attach(GSV::GeospatialViewCtrlC& map) {
  m_map = &map;
  m_items = map.CreateAppDataManager({{GSV::GSV_Plan, true, false, true}, {GSV::GSV_Orbital, true, false, true}});
  QTN_ASSERT(m_items);
  map.AddView(GSV::GSV_Plan, true);
  map.AddView(GSV::GSV_Orbital);
  map.SetViewingVolumeJob(ABL::JobHelperRefC());
  map.SetVisibleTypes({});
  map.GetSelection()->SetMultiSelectionMode(true);
  map.GetSelection()->SetSelectableTypes({GSV::OT_AppData});
}

void Canvas::Clear() {
  m_map->GetSelection()->Clear();
  m_items->RemoveAll();
  m_positions.clear();
  m_segments.clear();
  m_results.clear();
}

// ---- The set

void Canvas::AddSetPositions(const PositionSet& set) {
  for (const PositionPtr& position : set.Positions) AddPosition(position);
}

int Canvas::AddPosition(const PositionPtr& position) {
  const int item =
      m_items->AddPoint(position->Design.ToGMP(), GSV::SYM_KnownPoint, position->Name, GSV::ADF_Selectable);
  m_positions[item] = position;
  return item;
}

int Canvas::AddSegment(const SegmentPtr& segment, const char* colour) {
  const int item = m_items->AddLine({segment->A->Design.ToGMP(), segment->B->Design.ToGMP()}, GSV::LS_Solid, colour,
                                    GSV::ADF_Selectable | GetLayer(colour));
  m_segments[item] = segment;
  return item;
}

SegmentPtr Canvas::FindSegment(int item) const {
  const auto found = m_segments.find(item);
  return found == m_segments.end() ? nullptr : found->second;
}

void Canvas::SelectPosition(const PositionPtr& position) {
  for (const auto& [item, drawn] : m_positions)
    if (drawn == position) return m_map->GetSelection()->SelectAppData(item);
}

void Canvas::SelectSegment(const SegmentPtr& segment) {
  m_map->GetSelection()->Clear();
  SelectPosition(segment->A);
  SelectPosition(segment->B);
  for (const auto& [item, drawn] : m_segments)
    if (drawn == segment) return m_map->GetSelection()->SelectAppData(item);
}

// ---- What was measured

void Canvas::AddMeasuredPoint(const GMPEx::Point& place, GSV::SymbolT symbol, const StringC& name) {
  m_items->AddPoint(place.ToGMP(), symbol, name, GSV::ADF_None);
}

void Canvas::AddMeasureLine(const GMPEx::Point& from, const GMPEx::Point& to, const char* colour) {
  m_items->AddArrow({from.ToGMP(), to.ToGMP()}, GSV::LS_Solid, GSV::AHP_None, colour, GetLayer(colour));
}

void Canvas::AddChange(const GMPEx::Point& a, const GMPEx::Point& b, double change, const char* colour) {
  const GMP::Point3DC middle((a.x + b.x) / 2, (a.y + b.y) / 2, (a.z + b.z) / 2);
  const GSV::ArrowHeadPosT head = change < 0 ? GSV::AHP_End : GSV::AHP_Start;
  for (const GMPEx::Point& end : {a, b})
    m_items->AddArrow({end.ToGMP(), middle}, GSV::LS_Solid, head, colour, GetLayer(colour));
}

// ---- The movement

void Canvas::RemovePositionItems() {
  for (const int item : m_results)
    if (item > 0) m_items->RemoveAppData(item);
  m_results.clear();
}

void Canvas::AddLine(const GMPEx::Point& from, const GMPEx::Point& to, GSV::LineStyleT style, GSV::ArrowHeadPosT head,
                     const char* colour) {
  m_results.push_back(m_items->AddArrow({from.ToGMP(), to.ToGMP()}, style, head, colour, GetLayer(colour)));
}

void Canvas::DrawPositionResults(const PositionResults& results, double azimuth) {
  const GMPEx::Point &from = results.NullRefPoint, &to = results.StaCoord.Avg, corner(to.x, to.y, from.z);
  const auto colour = [&](int kind, const char* within = COLOUR_Within) {
    return results.ToleranceFlags.test(size_t(kind)) ? COLOUR_Exceeded : within;
  };
  AddLine(from, to, GSV::LS_Solid, GSV::AHP_End, colour(T::TK_3D));
  if (GetDistance(from, results.Design->Design) >= SAME_PLACE)
    m_results.push_back(m_items->AddPoint(from.ToGMP(), GSV::SYM_Flag, {}, GSV::ADF_None));
  if (results.ToleranceFlags.test(T::TK_2D) || results.ToleranceFlags.test(T::TK_Height)) {
    AddLine(from, corner, GSV::LS_Dot, GSV::AHP_None, colour(T::TK_2D));
    AddLine(corner, to, GSV::LS_Dot, GSV::AHP_None, colour(T::TK_Height));
  }
  if (std::isnan(azimuth)) return;
  const double along = results.VirtualLine.Along, length = GetDistance(from, to) * 1.1 + 0.02;
  const GMPEx::Point foot = from.Polar(along, azimuth), end = from.Polar(length, azimuth);
  AddLine(from, foot, GSV::LS_Dot, GSV::AHP_None, colour(T::TK_Along, COLOUR_Azimuth));
  AddLine(foot, corner, GSV::LS_Dot, GSV::AHP_None, colour(T::TK_Across));
  AddLine(along > 0 ? foot : from, end, GSV::LS_Solid, GSV::AHP_End, COLOUR_Azimuth);
}
}
