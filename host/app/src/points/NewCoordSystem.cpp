#include "points/NewCoordSystem.h"

#include "app/Average.h"
#include "app/Dependents.h"
#include "geometry/Mat.h"
#include "job/Application.h"
#include "job/Features.h"
#include "job/Filters.h"
#include "job/Measurement.h"
#include "job/Points.h"
#include "job/SightedPoint.h"
#include "job/Transaction.h"

namespace ABL {
namespace {
using PointT = ODM::DbTechnicalPointRefC;
using SDI::CrsC, SDI::PositionC;

bool IsInGrid(const PositionC& position) { return position.GetCRS().GetSystemKind() == CrsC::CS_Grid; }
bool HasHeightAlone(const PositionC& position) { return position.GetCRS().GetSystemKind() == CrsC::CS_Vertical; }

using IdsT = std::set<uint32_t>;

bool IsLevelled(const PointT& point) {
  return point->GetPosition().GetCoordinateSubClass() == PositionC::CSC_HeightOnly &&
         point->GetPosition().GetNumOfDimensions() == 3;
}

// Also what a total station has seen from such a point, the mean of several measurements, a levelled mark with the
// place of one, and a hidden point that was found from such points.
bool IsFromSatellites(const PointT& point, const IdsT& sights, int depth = 0) {
  constexpr int deepest = 20;
  if (!point.IsValid() || depth > deepest || HasHeightAlone(point->GetPosition())) return false;
  if (!IsInGrid(point->GetPosition()) || sights.contains(point.GetUniqueId())) return true;
  const bool isLevelled = IsLevelled(point);
  if (isLevelled || point->GetCoordinateClass() == PositionC::CC_Averaged) {
    const int kind = isLevelled ? int(point->GetCoordinateClass()) : int(PositionC::CC_Measured);
    for (const auto& one : point->GetAbstractPoint()->GetTechnicalPoints().Select())
      if (one->GetCoordinateClass() == kind && !IsLevelled(one) && IsFromSatellites(one, sights, depth + 1))
        return true;
  }
  ODM::HiddenPointS hidden;
  return ODM::ReadHiddenPoint(point->GetApplication(), hidden) &&
         (IsFromSatellites(hidden.aux1, sights, depth + 1) || IsFromSatellites(hidden.aux2, sights, depth + 1));
}

// Points by name, each with the first record that has its height from a levelled line that began at a known one, not at
// one of satellites: such a height holds in every coordinate system.
using HeightsT = std::map<StringC, uint32_t>;

bool IsKnown(const HeightsT& heights, const StringC& id, uint32_t record) {
  const auto known = heights.find(id);
  return known != heights.end() && known->second <= record;
}

HeightsT FindLevelledHeights(ODM::DbDatabaseC& job) {
  HeightsT heights;
  std::map<uint32_t, bool> lines;
  for (const auto& point : ODM::DbTechnicalPointExtentC(job).Select()) {
    const auto line = point->GetApplication();
    if (point->GetPosition().GetCoordinateSubClass() != PositionC::CSC_HeightOnly || !line.IsValid()) continue;
    const StringC id = point->GetPointId();
    const bool isKnown = heights.contains(id) || job.FindTechnicalPoint(id, PositionC::CCF_Control).IsValid();
    if (lines.try_emplace(line->GetUniqueId(), isKnown).first->second)
      heights.try_emplace(id, point->GetUniqueId());
    else
      heights.erase(id);
  }
  return heights;
}

using SightT = ODM::DbTPSMeasurementRefC;

// Where directions from several stations meet lies a point of its own.
PointT FindPlace(ODM::DbDatabaseC& job, const PointT& sighted) {
  constexpr int intersection = 31;
  if (sighted->GetCoordinateClass() != PositionC::CC_Null) return sighted;
  const PointT spire = job.FindTechnicalPoint(sighted->GetPointId(), PositionC::CCF_Adjusted);
  const bool isIntersected = spire.IsValid() && spire->GetPosition().GetCoordinateSourcePos() == intersection;
  return isIntersected ? spire : sighted;
}

// What total stations have measured from points of satellites or, as free stations, with such marks alone, also by way
// of further stations. `from` gets the points and free stations, `heights` those that have theirs from levelled marks.
std::vector<SightT> FindSightsFromSatellites(ODM::DbDatabaseC& job, IdsT& from, HeightsT& heights) {
  constexpr int orientation = 1;
  std::vector<SightT> sights, open;
  for (const auto& sight : ODM::DbTPSMeasurementExtentC(job).Select()) open.push_back(sight);
  size_t found = 0;
  do {  // again: a total station may have measured the point beneath a station anew since
    found = from.size();
    IdsT others;  // free stations with marks that stay
    for (const SightT& sight : std::exchange(open, {})) {
      const PointT point = sight->GetResultTechPoint();
      const auto setup = sight->GetInstrumentSetup();
      const PointT station = setup.IsValid() ? setup->GetStationPoint() : PointT();
      if (!point.IsValid() || !station.IsValid()) continue;
      if (sight->GetMeasKind() != orientation) {
        const PointT place = FindPlace(job, point);
        if (!IsInGrid(place->GetPosition())) continue;
        if (!IsFromSatellites(station, from)) {
          open.push_back(sight);
          continue;
        }
        from.insert(place.GetUniqueId());
        if (IsInGrid(point->GetPosition())) sights.push_back(sight);
        if (IsKnown(heights, station->GetPointId(), setup.GetUniqueId()))
          heights.try_emplace(place->GetPointId(), place.GetUniqueId());
        continue;
      }
      const PointT known = ODM::GetKnownPoint(*sight);
      if (!known.IsValid() && station->GetCoordinateClass() != PositionC::CC_Adjusted) continue;
      open.push_back(sight);
      const PointT mark = job.FindTechnicalPoint((known.IsValid() ? known : point)->GetPointId(), PositionC::CCF_All);
      if (!mark.IsValid() || HasHeightAlone(mark->GetPosition())) continue;
      const bool isFrom = IsFromSatellites(mark, from);
      const bool isMeasuredSince =
          mark->GetCoordinateClass() >= PositionC::CC_Averaged && mark.GetUniqueId() > sight.GetUniqueId();
      if (!isFrom && isMeasuredSince) continue;  // it no longer tells where the station came from
      if (!isFrom) others.insert(station.GetUniqueId());
      if (IsKnown(heights, mark->GetPointId(), sight.GetUniqueId()))
        heights.try_emplace(station->GetPointId(), station.GetUniqueId());
      if (others.contains(station.GetUniqueId()))
        from.erase(station.GetUniqueId());
      else
        from.insert(station.GetUniqueId());
    }
  } while (from.size() > found);
  std::ranges::copy_if(open, std::back_inserter(sights), [](const SightT& sight) {
    return sight->GetMeasKind() == orientation && ODM::GetKnownPoint(*sight).IsValid();  // it has a point of its own
  });
  std::erase_if(sights, [&](const SightT& sight) {
    return !IsFromSatellites(sight->GetInstrumentSetup()->GetStationPoint(), from);
  });
  return sights;
}
}

void FreeHiddenPoints(ODM::DbDatabaseC& job) {
  std::vector<std::pair<PointT, PositionC>> places;
  ODM::HiddenPointS hidden;
  for (const auto& application : ODM::DbApplicationExtentC(job).Select()) {
    if (!ODM::ReadHiddenPoint(application, hidden)) continue;
    for (const auto& point : application->GetTechnicalPoints().Select()) {
      PositionC place = point->GetPosition();
      if (!IsInGrid(place) || !IsFromSatellites(point, {})) continue;
      try {
        CVT::ConverterC().ToWgs84Geodetic(place);
        places.emplace_back(point, place);
      } catch (const CVT::ErrorC&) {  // it stays where it is
      }
    }
  }
  for (auto& [point, place] : places) point->SetPosition(place);
}

namespace {

// False: it has no place in the other system.
bool Move(PositionC& place, const CVT::ConverterC& former) {
  try {
    former.ToWgs84Geodetic(place);
    CVT::ConverterC().ToLocalGrid(place);
    return true;
  } catch (const CVT::ErrorC&) {
    return false;
  }
}

// To the projection: by the instrument, or by a factor that the user has typed for it.
bool IsReduced(const SightT& sight) {
  constexpr double calibration = 20;  // ppm; a smaller factor belongs to the distance meter
  const auto correction = sight->GetCorrection();
  return correction.IsValid() && (correction->GetData().GetPpmProjection() != 0 ||
                                  std::abs(correction->GetData().GetPpmIndividual()) > calibration);
}

// To a point from its station, or from that beside which it is hidden, in the other grid. The distance is as long as it
// was, unless it had been reduced to the former grid.
struct WayT {
  PointT point, start;
  double north = 0, east = 0;
};

std::optional<WayT> FindWay(const PointT& point, const PointT& start, bool isReduced, const CVT::ConverterC& former) {
  PositionC to = point->GetPosition(), from = start->GetPosition();
  try {
    former.ToLocalGrid(from);
  } catch (const CVT::ErrorC&) {
    return {};
  }
  const double before = MAT::GetPlanDistance(from, to);
  if (!Move(to, former) || !Move(from, former)) return {};
  const double after = MAT::GetPlanDistance(from, to);
  const double stretch = isReduced || after == 0 ? 1 : before / after;
  return WayT{point, start, (to.GetOrd1() - from.GetOrd1()) * stretch, (to.GetOrd2() - from.GetOrd2()) * stretch};
}

void Follow(const WayT& way) {
  PositionC start, place = way.point->GetPosition();
  if (!CVT::TryToLocalGrid(way.start->GetPosition(), start)) return;
  place.SetCoordinates({start.GetOrd1() + way.north, start.GetOrd2() + way.east, place.GetOrd3()});
  way.point->SetPosition(place);
}

// It keeps the place where the point was measured, or that of the free station above it.
void FollowMeasured(const PointT& levelled) {
  PositionC place = levelled->GetPosition(), now;
  for (const auto& one : levelled->GetAbstractPoint()->GetTechnicalPoints().Select())
    if (one->GetCoordinateClass() == levelled->GetCoordinateClass() && !IsLevelled(one) && !StandsByItself(one) &&
        CVT::TryToLocalGrid(one->GetPosition(), now) && now.GetNumOfDimensions() > 1)
      place.SetCoordinates({now.GetOrd1(), now.GetOrd2(), place.GetOrd3()});
  levelled->SetPosition(place);
}

// Those `from` points of satellites have moved with their station.
void MoveSights(const PointT& mean, const IdsT& from, const CVT::ConverterC& former) {
  std::vector<PointT> sights;
  std::optional<PositionC> satellites;
  for (const auto& one : mean->GetAbstractPoint()->GetTechnicalPoints().Select()) {
    PositionC place;
    if (one->GetCoordinateClass() != PositionC::CC_Measured || StandsByItself(one)) continue;
    const bool isLevelled = one->GetPosition().GetCoordinateSubClass() == PositionC::CSC_HeightOnly;
    if (isLevelled || from.contains(one.GetUniqueId())) continue;
    if (IsInGrid(one->GetPosition()))
      sights.push_back(one);
    else if (CVT::TryToLocalGrid(one->GetPosition(), place))
      satellites = place;
  }
  if (!satellites) return;
  constexpr double sameGrid = 0.05;  // one that is only fitted anew: the sight stays where its station has seen it
  for (const PointT& sight : sights) {
    const PositionC place = sight->GetPosition();
    PositionC moved = place;
    if (!Move(moved, former) || MAT::GetPlanDistance(moved, place) < sameGrid) continue;
    if (MAT::GetPlanDistance(moved, *satellites) < MAT::GetPlanDistance(place, *satellites)) sight->SetPosition(moved);
  }
}

// Those whose points were deleted go along with the others of their line.
void MoveFreeCorners(const ODM::DbFeatureRefC& line, const IdsT& from, const CVT::ConverterC& former) {
  const auto shape = PtrCast<GMP::GeometryC>(line->GetGeometry());
  const auto getPoint = [&line](const GMP::Point3DC& corner) {
    return line->GetDatabase()->Get<ODM::DbTechnicalPointC>(uint32_t(std::max(corner.GetID(), 0)));
  };
  bool hasFree = false, isFromSatellites = false;
  if (shape)
    shape->MapPoints([&](GMP::Point3DC& corner) {
      const PointT point = getPoint(corner);
      hasFree |= !point.IsValid();
      isFromSatellites = isFromSatellites || IsFromSatellites(point, from);
      return true;
    });
  if (!hasFree || !isFromSatellites) return;
  shape->MapPoints([&](GMP::Point3DC& corner) {
    PositionC place = GMP::ToPosition(corner);
    if (!getPoint(corner).IsValid() && Move(place, former)) static_cast<GMP::VertexC&>(corner) = GMP::ToPoint(place);
    return true;
  });
  line->SetGeometry(shape);
}
}

void MoveSightsWithSatellites(ODM::DbDatabaseC& job, const CVT::CoordSystemDefC& former) {
  if (former.IsEmpty()) return;
  CVT::ConverterC converter;
  converter.SetDefinition(former);
  ODM::DbTechPointCoordinateClassFilterC measured(PositionC::CCF_Measured | PositionC::CCF_Averaged |
                                                  PositionC::CCF_Adjusted | PositionC::CCF_Reference);
  const ODM::DbTechnicalPointFilterListC filters{&measured};
  IdsT sights;
  std::vector<WayT> ways;
  const auto addWay = [&](const PointT& point, const PointT& start, bool isReduced) {
    if (const auto way = FindWay(point, start, isReduced, converter)) ways.push_back(*way);
  };
  HeightsT heights = FindLevelledHeights(job);
  for (const SightT& sight : FindSightsFromSatellites(job, sights, heights))
    addWay(sight->GetResultTechPoint(), sight->GetInstrumentSetup()->GetStationPoint(), IsReduced(sight));
  std::vector<PointT> means, seen, levelled;
  for (const auto& point : ODM::DbTechnicalPointExtentC(job).Select(&filters)) {
    if (point->GetCoordinateClass() == PositionC::CC_Averaged) means.push_back(point);
    if (IsLevelled(point)) levelled.push_back(point);
    if (!IsInGrid(point->GetPosition()) || !IsFromSatellites(point, sights)) continue;
    seen.push_back(point);
    if (ODM::HiddenPointS hidden; ODM::ReadHiddenPoint(point->GetApplication(), hidden) && hidden.aux1.IsValid())
      addWay(point, hidden.aux1, false);
  }
  ODM::DbTransactionC transaction(&job);
  transaction.Begin();
  for (const PointT& point : seen) {
    PositionC place = point->GetPosition();
    const double height = place.GetOrd3();
    if (!Move(place, converter)) continue;
    if (IsKnown(heights, point->GetPointId(), point->GetUniqueId()))
      place.SetCoordinates({place.GetOrd1(), place.GetOrd2(), height});
    point->SetPosition(place);
  }
  for (const WayT& way : ways) {
    if (IsLevelled(way.start)) FollowMeasured(way.start);
    Follow(way);
    RenewMean(job, way.point->GetPointId());  // the next station may stand there
  }
  for (const PointT& mean : means) MoveSights(mean, sights, converter);
  for (const PointT& point : levelled) FollowMeasured(point);
  for (const auto& line : ODM::DbFeatureExtentC(job).Select()) MoveFreeCorners(line, sights, converter);
  ChangeGrid(job, [&](PositionC& place) { return Move(place, converter); });
  transaction.Commit();
}
}
