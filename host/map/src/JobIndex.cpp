#include "JobIndex.h"

#define BOOST_ALLOW_DEPRECATED_HEADERS  // it uses some itself and would say so in each build

#include <boost/geometry.hpp>
#include <boost/geometry/index/rtree.hpp>

#include "Curves.h"
#include "app/Points.h"
#include "base/Log.h"
#include "job/Filters.h"
#include "job/PointList.h"
#include "job/Transaction.h"

namespace GSV {
namespace bg = boost::geometry;
using PlanPointT = bg::model::point<double, 2, bg::cs::cartesian>;  // northing, easting
using PlanBoxT = bg::model::box<PlanPointT>;
using PointTreeT = bg::index::rtree<std::pair<PlanPointT, uint32_t>, bg::index::quadratic<16>>;
using LineTreeT = bg::index::rtree<std::pair<PlanBoxT, uint32_t>, bg::index::quadratic<16>>;

struct JobIndexC::TreeS {
  PointTreeT points;
  LineTreeT lines;
};

namespace {
constexpr size_t MANY = 1000;  // points: all are read faster than these one by one

PlanBoxT ToPlanBox(const BoxS& b) { return {{b.minN, b.minE}, {b.maxN, b.maxE}}; }
PlanPointT ToPlanPoint(const CoordPntC& p) { return {p.GetNorthing(), p.GetEasting()}; }

ObjectTypeT TypeOf(const ODM::DbFeatureC& feature, bool roadJob) {
  switch (feature.GetFeatureKind()) {
    case ODM::DbFeatureC::FK_TerrainModel:
      return OT_Surface;
    case ODM::DbFeatureC::FK_Area:
    case ODM::DbFeatureC::FK_Area3D:
      return OT_Area;
    case ODM::DbFeatureC::FK_Line:
    case ODM::DbFeatureC::FK_Line3D:
      return roadJob ? OT_Stringline : OT_Line;
    default:
      return OT_None;
  }
}
}

namespace {
// Records that the job's active filter lets pass; nothing when no filter is on.
std::optional<std::unordered_set<uint32_t>> ReadActiveFilter(ODM::DbDatabaseC& job) {
  ABL::DMPointFilterAccessorC record;
  if (!record.Attach(job, false) || !record.IsOn()) return {};
  ABL::PointListIteratorC list(&job, record.GetSetting());
  std::unordered_set<uint32_t> passing;
  list.Reset();
  for (bool more = list.GetItemCount() > 0; more; more = list.Advance())
    passing.insert(static_cast<uint32_t>(std::stoul(list.GetUniqueStr().ToAscii())));
  return passing;
}
}

JobIndexC::JobIndexC(ODM::DbDatabaseC& job, std::function<void()> changed)
    : m_job(&job),
      m_changed(std::move(changed)),
      m_tree(std::make_unique<TreeS>()),
      m_observer(this, &JobIndexC::OnJobEvent) {
  m_observer.Attach(job.GetSubject());
}
JobIndexC::~JobIndexC() = default;

void JobIndexC::OnJobEvent(int event, int value) {
  const auto id = static_cast<uint32_t>(value);
  if (event == 2 || event == 5) m_newPoints.insert(id);
  if (event == 5) m_wasEdited = true;
  if (event == 3) m_removedPoints.insert(id);
  if (event == 3 && value == 2) m_pointsRead = false, m_changed();  // also the notice of a changed point filter
  if (event == 4 && id) m_changedLines.insert(id);
  if (event == 4 && !id) m_linesRead = false;  // the layers of any
  if (event == 2 || (event == 3 && value != 2)) m_onlyNews = true;
  if (event != 1) return;
  const bool onlyAdds = value == 1;
  if (!m_onlyNews && (!onlyAdds || m_isFiltered)) m_pointsRead = false;  // something was edited, and nobody says what
  if (!m_onlyNews && !onlyAdds) m_linesRead = false;                     // they lie where their corners are now
  m_onlyNews = false;
  m_changed();
}

void JobIndexC::SetTarget(const CVT::CoordSystemDefC& target) {
  if (CVT::Describe(target) != CVT::Describe(m_target)) Reload();
  m_target = target;
}
void JobIndexC::Reload() { m_pointsRead = m_linesRead = false; }

void JobIndexC::Update() {
  if (!m_job->IsOpen()) {  // somebody closed it under the map: nothing of it can be read or chosen
    m_points.clear(), m_indexOf.clear(), m_lines.clear();
    m_tree = std::make_unique<TreeS>();
    return Reload();
  }
  if (m_pointsRead && m_linesRead && m_newPoints.empty() && m_removedPoints.empty() && m_changedLines.empty()) return;
  try {
    const bool news = !m_newPoints.empty() || !m_removedPoints.empty();
    if (!m_pointsRead || (news && m_isFiltered) || m_newPoints.size() > MANY) {
      if (m_wasEdited) m_linesRead = false;  // nobody sees which corner has moved
      ReadAllPoints();
    } else if (news) {
      for (uint32_t id : std::exchange(m_removedPoints, {})) RemovePoint(id);
      ReadNewPoints();
    }
    m_wasEdited = false;
    m_linesRead ? ReadChangedLines() : ReadLines();
  } catch (const ODM::DbErrorC& e) {  // the map shows what it could read; the job's own pages report
    m_pointsRead = m_linesRead = true;
    LOG::ChannelC::Get("map").Write(LOG::Error, "job not readable: %s", e.what());
  }
}

// Without a class it is a sight, as a station saw it that may have been another one.
static bool HasPlace(unsigned status, int coordinateClass) {
  return !(status & ODM::DbTechnicalPointC::TS_Deleted) && coordinateClass != SDI::PositionC::CC_Null;
}

// Coordinates of a design are used unchanged, whatever its system.
bool JobIndexC::ToMap(SDI::PositionC& position) const {
  using CrsC = SDI::CrsC;
  const CrsC& crs = position.GetCRS();
  if (position.GetNumOfDimensions() < 2) return false;
  if (crs.GetSystemKind() == CrsC::CS_Grid && crs.GetDatumKind() != CrsC::GD_WGS84) return true;
  try {
    CVT::ConverterC converter;
    converter.SetDefinition(m_target);
    converter.ToLocalGrid(position);
    return true;
  } catch (const CVT::ErrorC&) {
    return false;
  }
}

bool JobIndexC::ReadPoint(const ODM::DbTechnicalPointRefC& ref, JobPointS& out) const {
  if (!ref.IsValid()) return false;
  const ODM::DbTechnicalPointC& record = *ref;
  const unsigned status = record.GetStatus();
  if (!HasPlace(status, record.GetCoordinateClass())) return false;
  SDI::PositionC position = record.GetPosition();
  if (!ToMap(position)) return false;
  out.id = ref.GetUniqueId();
  out.at = {position.GetOrd1(), position.GetOrd2(), position.GetOrd3()};
  out.pointClass = static_cast<uint8_t>(record.GetCoordinateClass());
  out.filtered = status & ODM::DbTechnicalPointC::TS_Filtered;
  out.staked = status & ODM::DbTechnicalPointC::TS_Staked;
  return true;
}

void JobIndexC::ReadAllPoints() {
  m_points.clear(), m_indexOf.clear(), m_newPoints.clear(), m_removedPoints.clear();
  std::vector<PointTreeT::value_type> leaves;
  ODM::ForEachPointRow(*m_job, [&](const ODM::PointRowS& row) {
    if (!HasPlace(row.status, row.coordinateClass)) return;
    JobPointS point{row.id,
                    {row.ord1, row.ord2, row.ord3},
                    bool(row.status & ODM::DbTechnicalPointC::TS_Staked),
                    static_cast<uint8_t>(row.coordinateClass),
                    bool(row.status & ODM::DbTechnicalPointC::TS_Filtered),
                    {}};
    if (row.isInGrid ? std::isnan(row.ord1 + row.ord2) : !ReadPoint(m_job->Get<ODM::DbTechnicalPointC>(row.id), point))
      return;
    const auto index = static_cast<uint32_t>(m_points.size());
    leaves.emplace_back(ToPlanPoint(point.at), index);
    m_indexOf[point.id] = index;
    m_points.push_back(std::move(point));
  });
  m_tree->points = PointTreeT(leaves);
  const auto passing = ReadActiveFilter(*m_job);
  m_isFiltered = passing.has_value();
  for (JobPointS& point : m_points) point.filtered |= passing && !passing->contains(point.id);
  m_pointsRead = true;
}

void JobIndexC::RemovePoint(uint32_t id) {
  const auto found = m_indexOf.find(id);
  if (found == m_indexOf.end()) return;
  JobPointS& point = m_points[found->second];
  m_tree->points.remove({ToPlanPoint(point.at), found->second});
  point = {};
  m_indexOf.erase(found);
}

void JobIndexC::AddPoint(const ODM::DbTechnicalPointRefC& ref) {
  const auto known = m_indexOf.find(ref.GetUniqueId());
  const bool isNew = known == m_indexOf.end();
  const auto index = isNew ? static_cast<uint32_t>(m_points.size()) : known->second;
  const CoordPntC former = isNew ? CoordPntC() : m_points[index].at;
  RemovePoint(ref.GetUniqueId());
  JobPointS point;
  if (!ReadPoint(ref, point)) return;
  const bool isTold = point.pointClass == SDI::PositionC::CC_Averaged;  // that lines at a mean have changed
  if (!isNew && !isTold && point.at != former) m_linesRead = false;     // they lie where their corners are
  m_tree->points.insert({ToPlanPoint(point.at), index});
  m_indexOf[point.id] = index;
  if (index == m_points.size()) m_points.emplace_back();
  m_points[index] = std::move(point);
}

void JobIndexC::ReadNewPoints() {
  std::map<uint32_t, ODM::DbAbstractPointRefC> named;
  for (uint32_t id : std::exchange(m_newPoints, {})) {
    if (const auto renamed = m_job->Get<ODM::DbAbstractPointC>(id); renamed.IsValid()) {
      for (const auto& record : renamed->GetTechnicalPoints().Select()) AddPoint(record);
    }
    const ODM::DbTechnicalPointRefC stored = m_job->Get<ODM::DbTechnicalPointC>(id);
    if (!stored.IsValid()) continue;
    AddPoint(stored);
    if (const auto point = stored->GetAbstractPoint(); point.IsValid()) named[point.GetUniqueId()] = point;
  }
  // An average may have moved in the same commit. It is looked for once a name: a run measures one point all day.
  ODM::DbTechPointCoordinateClassFilterC averages(SDI::PositionC::CCF_Averaged);
  const ODM::DbTechnicalPointFilterListC filter{&averages};
  for (const auto& [id, point] : named) {
    for (const auto& record : point->GetTechnicalPoints().Select(&filter)) AddPoint(record);
  }
}

std::optional<JobLineS> JobIndexC::ReadLine(const ODM::DbFeatureRefC& ref, bool roadJob) const {
  if (!ref.IsValid()) return {};
  const ODM::DbFeatureC& feature = *ref;
  const ObjectTypeT type = TypeOf(feature, roadJob);
  if (type == OT_None || feature.GetStatus() & ODM::DbFeatureC::DELETED) return {};
  Ptr<GMP::GeometryBaseC> shape = feature.GetGeometry();
  if (!shape || shape->IsEmpty()) return {};
  if (const auto* placed = dynamic_cast<GMP::GeometryC*>(shape.Get());
      placed && placed->GetSpatialReference() && !placed->GetSpatialReference()->IsLocal()) {
    shape = shape->Clone();
    if (dynamic_cast<GMP::GeometryC&>(*shape).Project(GMP::SpatialReferenceC::GetActive(), m_target) < 0) return {};
  }
  JobLineS line{
      ref.GetUniqueId(), type, feature.IsClosed(), shape, feature.GetDisplayAttributes(), feature.GetName(), {}, {},
      GMP::NaN()};
  for (const CoordPntC& p : SplitGeometry(*shape, 1.0)) {
    line.box.Add(p.GetNorthing(), p.GetEasting());
    if (p.HasHeight()) line.top = std::fmax(line.top, p.GetHeight());
  }
  if (line.box.IsEmpty()) return {};
  for (const auto& member : feature.GetLayerMemberships().Select())
    line.layers.push_back(member->GetLayer().GetUniqueId());
  return line;
}

void JobIndexC::ReadLines() {
  m_lines.clear(), m_changedLines.clear();
  const bool roadJob = m_job->GetJob()->GetSubKind() != ODM::DbJobC::SK_None;
  std::vector<LineTreeT::value_type> leaves;
  for (const auto& ref : ODM::DbFeatureExtentC(*m_job).Select()) {
    auto line = ReadLine(ref, roadJob);
    if (!line) continue;
    leaves.emplace_back(ToPlanBox(line->box), static_cast<uint32_t>(m_lines.size()));
    m_lines.push_back(std::move(*line));
  }
  m_tree->lines = LineTreeT(leaves);
  m_linesRead = true;
}

void JobIndexC::ReadChangedLines() {
  const bool roadJob = m_job->GetJob()->GetSubKind() != ODM::DbJobC::SK_None;
  for (uint32_t id : std::exchange(m_changedLines, {})) {
    auto place = std::ranges::find(m_lines, id, &JobLineS::id);
    if (place != m_lines.end())
      m_tree->lines.remove({ToPlanBox(place->box), static_cast<uint32_t>(place - m_lines.begin())});
    auto line = ReadLine(m_job->Get<ODM::DbFeatureC>(id), roadJob);
    if (!line && place != m_lines.end()) place->id = 0;
    if (!line) continue;
    if (place == m_lines.end()) place = m_lines.emplace(place);
    *place = std::move(*line);
    m_tree->lines.insert({ToPlanBox(place->box), static_cast<uint32_t>(place - m_lines.begin())});
  }
}

std::vector<const JobPointS*> JobIndexC::FindPoints(const BoxS& box) {
  Update();
  const PlanBoxT wanted = ToPlanBox(box);
  std::vector<const JobPointS*> found;
  if (bg::covered_by(m_tree->points.bounds(), wanted)) {  // everything: the plain walk is faster
    found.reserve(m_indexOf.size());
    for (const JobPointS& point : m_points) {
      if (point.id) found.push_back(&point);
    }
    return found;
  }
  for (auto it = m_tree->points.qbegin(bg::index::intersects(wanted)); it != m_tree->points.qend(); ++it)
    found.push_back(&m_points[it->second]);
  std::ranges::sort(found);
  return found;
}

void JobIndexC::VisitLines(const BoxS& box, const std::function<void(const JobLineS&)>& visit) {
  Update();
  std::vector<uint32_t> found;
  for (auto it = m_tree->lines.qbegin(bg::index::intersects(ToPlanBox(box))); it != m_tree->lines.qend(); ++it)
    found.push_back(it->second);
  std::ranges::sort(found);
  for (uint32_t i : found) visit(m_lines[i]);
}

const JobPointS* JobIndexC::FindPoint(uint32_t id) {
  Update();
  const auto found = m_indexOf.find(id);
  return found == m_indexOf.end() ? nullptr : &m_points[found->second];
}
const JobLineS* JobIndexC::FindLine(uint32_t id) {
  Update();
  const auto found = std::ranges::find(m_lines, id, &JobLineS::id);
  return !id || found == m_lines.end() ? nullptr : &*found;
}
const StringC& JobIndexC::GetLabel(const JobPointS& point) const {
  if (!point.label) {
    point.label.emplace();
    try {
      const auto record = m_job->Get<ODM::DbTechnicalPointC>(point.id);
      if (record.IsValid()) point.label = record->GetPointId();
    } catch (const ODM::DbErrorC& e) {
      LOG::ChannelC::Get("map").Write(LOG::Error, "point not readable: %s", e.what());
    }
  }
  return *point.label;
}
uint32_t JobIndexC::GetNewestPoint() {
  Update();
  const auto isMeasured = [](const JobPointS& p) { return p.id && p.pointClass == SDI::PositionC::CC_Measured; };
  const auto newest = std::find_if(m_points.rbegin(), m_points.rend(), isMeasured);
  return newest == m_points.rend() ? 0 : newest->id;
}
size_t JobIndexC::GetPointCount() {
  Update();
  return m_indexOf.size();
}
}
