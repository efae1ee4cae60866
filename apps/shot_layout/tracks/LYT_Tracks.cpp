#include "tracks/LYT_Tracks.h"

#include "app/Helpers.h"
#include "config/LYT_ConfigModel.h"
#include "geometry/Mat.h"
#include "job/Filters.h"
#include "job/KeptPoint.h"

namespace LYT {
bool IsStakeoutResult(const ODM::DbTechnicalPointRefC& point) {
  for (const auto& one : point->GetAbstractPoint()->GetTechnicalPoints().Select()) {
    using SourceT = ODM::DbApplicationC;
    const ODM::DbApplicationRefC source = one->GetApplication();
    const uint32_t type = source.IsValid() ? source->GetApplType() : 0;
    const bool isStaked = type == SourceT::AT_Stakeout || type == SourceT::AT_SwiftMark;
    if (!isStaked && one->GetCoordinateClass() != SDI::PositionC::CC_Averaged) return false;
  }
  return true;
}

namespace {
using PointT = ODM::DbTechnicalPointC;

ABL::DMPointFilterSettingC MakeFilter(const std::vector<uint32_t>& points, unsigned order) {
  std::vector<uint32_t> closed = points;
  closed.push_back(0);
  ABL::DMPointFilterSettingC filter;
  filter.SetIds(closed.data());
  filter.SetSort(order == PO_Rising ? ABL::PS_Id : ABL::PS_IdDown);
  return filter;
}

// withPegs: where there is nothing but results of stake-outs, they count.
TrackC ReadTrack(ODM::DbDatabaseC& job, const StringC& number, unsigned order, bool withPegs) {
  ODM::DbTechPointIdBeginningFilterC ids(number);
  ODM::DbTechPointStatusFilterC present(0, PointT::TS_Deleted | PointT::TS_Filtered);
  ODM::DbTechPointCoordinateClassFilterC stakeable(SDI::PositionC::CCF_All & ~SDI::PositionC::CCF_Reference);
  const ODM::DbTechnicalPointFilterListC filter{&ids, &present, &stakeable};
  std::vector<uint32_t> found;
  for (const auto& record : ODM::DbTechnicalPointExtentC(job).Select(&filter)) found.push_back(record.GetUniqueId());
  TrackC track{number, {}};
  if (found.empty()) return track;
  ABL::PointListIteratorC list(&job, MakeFilter(found, order));
  list.Reset();
  for (bool more = !list.IsEmpty(); more; more = list.Advance()) {
    const ODM::DbTechnicalPointRefC point = list.GetPointRef();
    GMP::Point3DC place;
    if (point.IsValid() && ABL::DBCommonFunctionsC::GetPoint3dFromTechPointRef(point, place, false))
      track.points.push_back({point.GetUniqueId(), place, point->GetPointId()});
  }
  std::vector<TrackPointS> design = track.points;
  std::erase_if(design, [&job](const TrackPointS& point) { return IsStakeoutResult(job.Get<PointT>(point.id)); });
  if (!design.empty() || !withPegs) track.points = std::move(design);
  return track;
}

// The nearest track that has points to stake. Where a hyphen or the like ends its number, numbers may differ in length.
TrackC ReadNeighbour(ODM::DbDatabaseC& job, const StringC& number, bool before, unsigned order, bool withPegs) {
  const StringC end = number.Right(1);
  const bool isSeparated =
      end.ToAscii().find_first_of(" -_./+:") != std::string::npos && number.Find(end) + 1 == number.GetLength();
  for (StringC beginning = number;;) {
    ODM::DbTechPointNextIdFilterC next(beginning, before, isSeparated ? end : StringC());
    const ODM::DbTechnicalPointFilterListC filter{&next};
    ODM::DbTechnicalPointIteratorC it;
    ODM::DbTechnicalPointExtentC(job).Select(it, &filter);
    if (!it.First()) return {};
    const StringC id = it.GetCurrent()->GetPointId();
    beginning = id.Left(isSeparated ? id.Find(end) + 1 : number.GetLength());
    TrackC track = ReadTrack(job, beginning, order, withPegs);
    if (!track.points.empty()) return track;
  }
}
}

const TrackPointS* TrackC::Find(uint32_t id) const {
  const auto found = std::find_if(points.begin(), points.end(), [=](const TrackPointS& p) { return p.id == id; });
  return found == points.end() ? nullptr : &*found;
}

TracksC::ResultT TracksC::Load(ODM::DbDatabaseC& job, const StringC& number, unsigned order, bool withPegs) {
  ABL::TransactionManagerC reading(&job);
  try {
    reading.Begin(false);
    TracksC fresh;
    fresh.m_current = ReadTrack(job, number, order, withPegs);
    if (fresh.IsEmpty()) return TR_NoPoints;
    fresh.m_isOfPegs = IsStakeoutResult(job.Get<PointT>(fresh.m_current.points.front().id));
    fresh.m_previous = ReadNeighbour(job, number, order == PO_Rising, order, fresh.m_isOfPegs);
    fresh.m_next = ReadNeighbour(job, number, order != PO_Rising, order, fresh.m_isOfPegs);
    fresh.m_newest = ODM::GetNewestId(job);
    reading.End();
    *this = std::move(fresh);
    return TR_Ok;
  } catch (const ODM::DbErrorC& error) {
    reading.HandleError(error);
    return TR_Failed;
  }
}

// What was measured meanwhile is no part of the plan, unless it is a point of the track that was measured anew.
bool TracksC::FollowPoints(ODM::DbDatabaseC& job, unsigned order) {
  const auto isSame = [](const TrackPointS& a, const TrackPointS& b) {
    return a.id == b.id && a.place.GetX() == b.place.GetX() && a.place.GetY() == b.place.GetY();
  };
  bool isChanged = false;
  for (TrackC* track : {&m_previous, &m_current, &m_next}) {
    if (track->points.empty()) continue;
    TrackC now = ReadTrack(job, track->number, order, m_isOfPegs);
    std::erase_if(now.points, [&](const TrackPointS& point) {
      const bool isTyped = job.Get<PointT>(point.id)->GetCoordinateClass() == SDI::PositionC::CC_Control;
      return point.id > m_newest && !isTyped && !track->Find(point.id) &&
             !std::ranges::count(track->points, point.name, &TrackPointS::name);
    });
    isChanged |= !std::ranges::equal(now.points, track->points, isSame);
    *track = std::move(now);
  }
  return isChanged;
}
void TracksC::Clear() { *this = {}; }
void TracksC::Reverse() {
  for (TrackC* track : {&m_previous, &m_current, &m_next}) std::reverse(track->points.begin(), track->points.end());
  std::swap(m_previous, m_next);
}

ABL::DMPointFilterSettingC TracksC::GetFilter(unsigned order) const {
  std::vector<uint32_t> ids;
  for (const TrackPointS& point : m_current.points) ids.push_back(point.id);
  return MakeFilter(ids, order);
}
bool TracksC::GetLine(GMP::LineC& line) const {
  return m_current.points.size() > 1 && line.Create(m_current.points.front().place, m_current.points.back().place) >= 0;
}
double TracksC::GetAzimuth() const {
  if (m_current.points.size() < 2) return 0;
  const GMP::Point3DC &a = m_current.points[0].place, &b = m_current.points[1].place;
  double azimuth = std::atan2(b.GetX() - a.GetX(), b.GetY() - a.GetY());
  MAT::AdjustAngle(azimuth);
  return azimuth;
}

const TrackPointS* TracksC::FindClosest(ODM::DbDatabaseC& job, const GMP::VertexC& from, bool skipStaked,
                                        const std::set<uint32_t>& without) const {
  std::vector<std::pair<double, const TrackPointS*>> near;
  for (const TrackPointS& point : m_current.points)
    if (!without.contains(point.id)) near.emplace_back(MAT::GetPlanDistance(point.place, from), &point);
  std::sort(near.begin(), near.end());
  for (const auto& [distance, point] : near) {
    const ODM::DbTechnicalPointRefC record = job.Get<PointT>(point->id);
    if (!record.IsValid()) continue;
    const unsigned out = PointT::TS_Deleted | (skipStaked ? PointT::TS_Staked : 0);
    if (!(record->GetStatus() & out)) return point;
  }
  return nullptr;
}
}
