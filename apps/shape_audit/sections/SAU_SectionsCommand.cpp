#include "sections/SAU_SectionsCommand.h"

#include "SAU_Texts.h"
#include "brannlib/math/ZETAEx_Vector.h"
#include "ifc/SAU_IfcObject.h"
#include "layers/SAU_TunnelLayer.h"
#include "model/SAU_Messages.h"
#include "points/SAU_PointCloud.h"
#include "primitives/SAU_Cylinder.h"
#include "surfaces/SAU_ReferenceComposite.h"
#include "surfaces/SAU_RolledPoints.h"

namespace SAU {
namespace {
enum MessageT { MSG_NoMesh = 8009, MSG_None = 8024 };

// Who measures around a tunnel or pipe stays so little before and behind the section there, with a few points farther.
constexpr double BESIDE = 0.12, FARTHEST = 0.22;
constexpr double ON_ROAD = 3;  // times as far: his pole stands where there is room

// Points that were measured around a tunnel or pipe have nothing between one ring and the next. Each ring gets one
// place along the axis. Answers which points are in rings: those of a scan lie anywhere.
std::vector<bool> AlignRings(std::vector<Point>& places) {
  constexpr double apart = 0.16, emptier = 10, noEnd = std::numeric_limits<double>::max();
  const size_t fewest = std::clamp<size_t>(places.size() / 400, 3, 10);  // where a scan ends, a few look like a ring
  std::vector<size_t> sorted(places.size());
  std::iota(sorted.begin(), sorted.end(), 0);
  std::ranges::sort(sorted, {}, [&](size_t i) { return places[i].x; });
  const auto getX = [&](size_t k) { return places[sorted[k]].x; };
  std::vector<bool> areInRings(places.size());
  double before = noEnd;
  for (size_t first = 0, end = 0; first < sorted.size(); first = end) {
    for (end = first + 1; end < sorted.size() && getX(end) - getX(end - 1) < apart;) ++end;
    const double from = getX(first), to = getX(end - 1), behind = end < sorted.size() ? getX(end) - to : noEnd;
    const double empty = std::min(std::exchange(before, behind), behind);
    if (end - first < fewest || to - from > 2 * FARTHEST || empty < emptier * (to - from) / double(end - first - 1))
      continue;
    for (size_t k = first; k < end; ++k) places[sorted[k]].x = (from + to) / 2, areInRings[sorted[k]] = true;
  }
  return areInRings;
}

// x along the axis, y and z across.
std::vector<Point> GetPlacesAround(const RoundSolid& pipe, const std::vector<Point>& points) {
  std::vector<Point> basis(1), places;
  Point from, to;
  pipe.GetAxis(from, to);
  basis[0] = to - from;
  ZETAEx::ComputeOrthogonalComplement(basis);
  for (const Point& point : points)
    places.push_back({Dot(point - from, basis[0]), Dot(point - from, basis[1]), Dot(point - from, basis[2])});
  return places;
}

// How much more the chainage at a point is than its distance along the line.
double GetShift(const RCL::StringlineC& line, const Point& point) {
  RCL::CollectionC<Ptr<RCL::Polyline3DInfoI>> infos;
  RCL::CollectionC<Ptr<RCL::Project3DResultC>> feet;
  line.Project3D({point.x, point.y, point.z}, infos, feet);
  RCL::SelectNearest(infos, feet);
  Ptr<RCL::Project3DResultC> foot;
  RCL::ChainageC chainage;
  if (!feet.GetItem(0, foot) || !foot || !line.GetChainage(chainage, foot->GetDistance2D())) return 0;
  return chainage.GetValue().GetDbl() - foot->GetDistance2D().GetDbl();
}

// From offsets of the line, which may be that of a road, to ways from the tunnel's middle. Chainages that jump become
// distances.
void MoveToMiddle(std::vector<Point>& places, const std::vector<Point>& points, const SectionsModel& sections) {
  constexpr double same = 0.001;
  QTN::BoxS box;
  for (const Point& place : places) box.Add(place);
  const Point middle{0, (box.low.y + box.high.y) / 2, (box.low.z + box.high.z) / 2};
  const auto limits = sections.GetLimits();
  const bool isEven = limits && std::abs(limits->last - limits->first - sections.Line->GetLength().GetDbl()) <= same;
  for (size_t i = 0; i < places.size(); ++i)
    places[i] = places[i] - middle - Point{isEven ? 0 : GetShift(*sections.Line, points[i]), 0, 0};
}
}

const RoundSolid* FindPipe(const ReferenceI* reference) {
  const auto* objects = dynamic_cast<const ReferenceComposite*>(reference);
  if (objects && objects->GetMembers().size() == 1) reference = objects->GetMembers()[0].get();
  if (const auto* object = dynamic_cast<const IfcObject*>(reference)) reference = &object->GetShape();
  return dynamic_cast<const RoundSolid*>(reference);
}

SectionsCommand::SectionsCommand(const AppModel& model, SectionsModel& sections)
    : m_model(model),
      m_sections(sections),
      m_pipe(FindPipe(model.GetReference().get())),
      m_building(m_pipe || sections.Line ? nullptr
                                         : dynamic_cast<const ReferenceComposite*>(model.GetReference().get())),
      m_tunnel(dynamic_cast<const TunnelLayer*>(model.GetReference().get())),
      m_road(dynamic_cast<const RoadLayer*>(model.GetReference().get())) {}

// Chainages and offsets belong to what the sections follow.
QTN::DeviationRulesS SectionsCommand::GetRules() const {
  auto rules = m_model.GetRules();
  rules.axis = m_sections.Line ? rules.axis : nullptr;
  return rules;
}
SectionsModel::SettingsS SectionsCommand::GetSettings() const {
  const AppConfigModel& config = *m_model.GetConfigModel();
  return {GetRules(), config.GetMeshSettings(), config.GetReal(AppConfigModel::MI_WorkingCorridor),
          config.AreProfilesTilted()};
}
bool SectionsCommand::AreSectionsOld() const { return !m_sections.Compared || m_sections.MadeWith != GetSettings(); }

std::shared_ptr<Surface> SectionsCommand::MakeSurface() const {
  const auto rules = GetRules();
  std::vector<Point> points, places;
  for (const VectorPointCloud& cloud : m_model.GetClouds()) {
    const auto deviations = cloud.GetScalars(ProjectionData::S_Distance);
    for (size_t i = 0; i < deviations.size(); ++i) {
      if (!rules.IsWithin(deviations[i])) continue;
      points.push_back(cloud.GetPoints()[i]);
      if (!m_tunnel && !m_road) continue;
      const ProjectionData data = cloud.GetProjection(i);
      places.push_back({data[ProjectionData::S_Chainage] / (m_road ? ON_ROAD : 1), data[ProjectionData::S_OffsetHz],
                        data[ProjectionData::S_OffsetVt]});
    }
  }
  if (m_tunnel && m_sections.Line) MoveToMiddle(places, points, m_sections);
  if (m_pipe) places = GetPlacesAround(*m_pipe, points);
  const Point along = m_building ? m_sections.GetPlace(0, false)->normal : Point();
  for (size_t i = 0; m_building && i < points.size(); ++i) places.push_back({Dot(points[i], along), 0, 0});
  const auto surface = std::make_shared<Surface>(std::move(points));
  auto areInRings = MayHaveRings() ? AlignRings(places) : std::vector<bool>();
  // Where most lie anywhere, a few make a row by chance.
  if (!IsRound() && 2 * std::ranges::count(areInRings, true) < std::ssize(areInRings)) areInRings.clear();
  surface->SetInRings(std::move(areInRings));
  if (IsRound()) surface->SetPlacesAround(std::move(places));
  PrepareResultT result = PR_Failed;
  {
    GUIEx::ProgressDialog progress;
    progress.SetCaption(Text(L_SAU_CALC_MESHING));
    progress.ShowCancelKey();
    result = surface->Prepare(m_model.GetConfigModel()->GetMeshSettings(), &progress);
  }
  if (result == PR_Ready || (result == PR_Failed && MayHaveRings())) return surface;  // rings need none
  if (result != PR_Cancelled)
    Warn(MSG_NoMesh, Text(result == PR_NoMemory ? M_SAU_ERR_MESHER_MEMORY_LIMIT : M_SAU_CALC_SURFACE_EMPTY));
  return nullptr;
}

double SectionsCommand::GetReach() const {
  constexpr double widest = 500;
  return m_sections.Line ? m_model.GetConfigModel()->GetReal(AppConfigModel::MI_WorkingCorridor) / 2 : widest;
}

bool SectionsCommand::Execute() {
  const auto range = m_sections.GetRange();
  if (!QTN_ASSERT(m_model.GetReference() && m_sections.HasAxis() && range)) return false;
  const auto compared = AreSectionsOld() ? MakeSurface() : m_sections.Compared;
  if (!compared) return false;
  double interval = 0;
  bool removeEmpty = true;
  m_sections.GetItemVal(MI_SecInterval, interval);
  m_sections.GetItemVal(MI_SecRemoveEmpty, removeEmpty);
  const std::vector<double> stations = GetStations(range->from, range->to, interval);
  GUIEx::ProgressDialog dialog;
  dialog.SetCaption(Text(L_SAU_GENERATING_SECTIONS));
  dialog.ShowCancelKey();
  GUIEx::ProgressManager progress(&dialog);
  progress.SetMaximum(stations.size());
  std::vector<std::shared_ptr<Section>> made;
  uint32_t empty = 0;
  const double reach = GetReach();
  const QTN::BoxS box = compared->GetBox();
  const bool isSloping = m_tunnel && m_model.GetConfigModel()->AreProfilesTilted();
  for (const double station : stations) {
    if (!progress.Increment()) return false;
    const auto place = m_sections.GetPlace(station, isSloping);
    if (!place || m_sections.Deleted.contains(station)) continue;
    const auto section = std::make_shared<Section>(*place);
    if (std::isnan(section->origin.z)) section->origin.z = (box.low.z + box.high.z) / 2;  // a line without heights
    Fill(*section, *compared, reach);
    const bool isEmpty = section->cloud.GetPointCount() == 0;
    empty += isEmpty;
    if (!removeEmpty || !isEmpty) made.push_back(section);
  }
  m_sections.Compared = compared;
  m_sections.MadeWith = GetSettings();
  if (empty > 0) GUI::ShowInfo(Text(I_SAU_EMPTY_SECTIONS, empty));
  if (made.empty()) {
    GUI::ShowMessage(GUI::MessageDialogC::MT_Info, MSG_None, Text(M_SAU_INF_NO_SECTIONS_CREATED));
    return false;
  }
  m_sections.Sections = std::move(made);
  return true;
}
bool SectionsCommand::Renew() {
  if (!AreSectionsOld() || Execute()) return true;
  m_sections.Compared.reset();
  return false;
}

// Triangles lead straight on inside a round wall, or behind the edge of a column: so much less a place on them deviates
// than the corners around it. On a road they do between two measured profiles, where it bends: so far off are the
// offsets from its centre line.
Point SectionsCommand::GetSag(const Section& section, const Mesh& compared, const Point& place,
                              const ProjectionData& data) const {
  ProjectionData nearest;
  std::array<Point, 3> corners;
  compared.Project(nearest, place);
  if (!nearest.IsValid() || !QTN::isSuccess(compared.GetSurface()->GetTriangle(nearest.Triangle, corners))) return {};
  constexpr double dense = 0.5;  // metres; over so little a bend makes less than a millimetre
  const auto isNear = [&](const Point& corner) { return Length(corner - place) < dense; };
  if (m_road && std::ranges::all_of(corners, isNear)) return {};
  const auto rules = GetRules();
  const Point up{0, 0, 1}, right = Cross(section.normal, up);
  const auto getWay = [&](const ProjectionData& at) {
    return m_road ? at[ProjectionData::S_OffsetHz] * right + at[ProjectionData::S_OffsetVt] * up
                  : at[ProjectionData::S_Distance] * data.Normal;
  };
  Point sum;
  double weights = 0;
  for (size_t i = 0; i < 3; ++i) {
    const double weight = Length(Cross(corners[(i + 1) % 3] - place, corners[(i + 2) % 3] - place));
    const double beside = m_pipe ? Dot(corners[i] - section.origin, section.normal) : 0;  // it may lie beyond the end
    sum = sum + weight * getWay(m_building ? QTN::ComputeDeviation(*m_building, corners[i], rules)
                                           : section.Project(corners[i] - beside * section.normal, rules));
    weights += weight;
  }
  const Point sag = 1 / weights * sum - getWay(data);
  return IsFinite(sag) ? sag : Point();
}

// The points of a ring make the section there, each once, in their order around it. False: there is no ring.
// along: where the tunnel leads, also through an upright section. Those of a road lie across it, from end to end.
bool SectionsCommand::TakeRing(const Section& section, const Surface& compared, const Point& along,
                               std::vector<std::vector<Point>>& cut) const {
  constexpr double most = 0.75;
  const double wide = m_road ? ON_ROAD : 1;
  const auto getHeight = [&](const Point& point) { return Dot(point - section.origin, section.normal); };
  const QTN::BoxS box = section.reference->GetBox();
  const ZETA::Matrix4C frame = section.GetTransformation();
  const Point middle = frame.Apply(0.5 * (box.low + box.high));
  std::vector<std::pair<double, Point>> ring;  // by direction
  size_t sure = 0;
  for (size_t i = 0; i < compared.GetPoints().size(); ++i) {
    const Point& point = compared.GetPoints()[i];
    const double height = getHeight(point);
    if (std::abs(height) >= wide * FARTHEST) continue;
    const Point way = frame.Apply(point) - middle;
    if (Length(way) > Length(box.high - box.low)) continue;  // where the tunnel or road comes back
    sure += std::abs(height) < wide * BESIDE && compared.IsInRing(i);
    Point place = point - height / Dot(along, section.normal) * along;
    if (m_pipe) {  // a cone is as much wider there
      Point outward = place - section.origin;
      ZETAEx::Normalize(outward);
      const double wider = m_pipe->GetRadiusAt(section.distance) - m_pipe->GetRadiusAt(section.distance + height);
      place = place + wider * outward;
    }
    if (m_building && compared.IsInRing(i)) {  // it may rise, or grow wider
      const ProjectionData data = QTN::ComputeDeviation(*section.reference, place, {});
      const double deviation = QTN::ComputeDeviation(*m_building, point, {})[ProjectionData::S_Distance];
      place = place + (deviation - data[ProjectionData::S_Distance]) * data.Normal;
    }
    ring.emplace_back(m_road ? way.x : std::atan2(way.z, way.x), place);
  }
  if (sure < 3 || double(sure) < most * double(ring.size())) return false;
  std::ranges::sort(ring, {}, &std::pair<double, Point>::first);

  const double turn = m_road ? HUGE_VAL : 2 * std::numbers::pi;
  std::vector<double> ways{ring.front().first - ring.back().first + turn};  // from the one before
  for (size_t i = 1; i < ring.size(); ++i) ways.push_back(ring[i].first - ring[i - 1].first);
  // Seen from the middle of a column or wall, those on a wide face lie any way apart.
  for (size_t i = 0; m_building && i < ring.size(); ++i)
    ways[i] = Length(ring[i].second - ring[(i + ring.size() - 1) % ring.size()].second);
  std::vector<double> sorted = ways;
  std::ranges::sort(sorted);
  const double usual = sorted[2 * sorted.size() / 3];  // many may have been measured twice
  const double longest = m_road ? std::numeric_limits<double>::max() : RolledPoints::FARTHER * usual;
  const size_t first = size_t(std::ranges::max_element(ways) - ways.begin());
  cut.assign(1, {});
  for (size_t i = 0; i < ring.size(); ++i) {
    const size_t k = (first + i) % ring.size();
    if (i > 0 && ways[k] > longest) cut.emplace_back();
    cut.back().push_back(ring[k].second);
  }
  if (ways[first] <= longest) cut.back().push_back(ring[first].second);
  return true;
}

void SectionsCommand::Fill(Section& section, const Surface& compared, double reach) const {
  section.reference = m_model.GetReference()->GetSection(section.origin, section.normal, reach);
  if (!section.reference) return;
  const auto rules = GetRules();
  std::vector<ProjectionData> projections;
  auto chains = compared.Cut(section.origin, section.normal);
  const auto sloping = MayHaveRings() ? m_sections.GetPlace(section.distance, true) : std::nullopt;
  const bool isRing = sloping && TakeRing(section, compared, sloping->normal, chains);
  for (auto& chain : chains) {
    std::vector<Point> line;
    const auto endLine = [&] {
      if (line.size() > 1) section.lines.push_back(std::move(line));
      line.clear();
    };
    for (size_t i = 0; i < chain.size(); ++i) {
      ProjectionData data = section.Project(chain[i], rules);
      const bool isFar = Length(chain[i] - section.origin) > reach;
      if (MayHaveRings() && !isRing && !isFar && data.IsValid()) {  // it goes on as round as it is designed
        chain[i] = chain[i] + GetSag(section, compared, chain[i], data);
        data = section.Project(chain[i], rules);
      }
      if (isFar || !rules.IsWithin(data[ProjectionData::S_Distance])) {
        endLine();
        continue;
      }
      line.push_back(chain[i]);
      const bool isFirstAgain = i > 0 && i + 1 == chain.size() && Length(chain[i] - chain[0]) == 0;
      if (isFirstAgain) continue;
      section.cloud.AddPoint(chain[i]);
      projections.push_back(data);
    }
    endLine();
  }
  section.cloud.PrepareScalars(section.reference->GetScalars() | SCALARS_Chainage);
  for (size_t i = 0; i < projections.size(); ++i) section.cloud.SetProjection(i, projections[i]);
}
}
