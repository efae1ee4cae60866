// Corners of lines and areas that are points of the job.
#include "points/Corners.h"

#include "app/Average.h"
#include "app/Dependents.h"
#include "app/Helpers.h"
#include "app/Points.h"
#include "geometry/Cvt.h"
#include "geometry/Line.h"
#include "job/Filters.h"
#include "job/KeptPoint.h"

namespace ABL {
namespace {
constexpr unsigned SIGHTS = SDI::PositionC::CCF_Measured | SDI::PositionC::CCF_Navigated;
using FeatureT = ODM::DbFeatureRefC;
using PointT = ODM::DbTechnicalPointRefC;
using PointsT = std::vector<ODM::DbAbstractPointRefC>;
using SegmentsT = std::vector<Ptr<GMP::SegmentC>>;

bool Begins(const GMP::CurveC& segment, int id) { return segment.GetFromPoint()->GetID() == id; }
bool Ends(const GMP::CurveC& segment, int id) { return segment.GetToPoint()->GetID() == id; }
bool IsStraight(const GMP::SegmentC& segment) { return dynamic_cast<const GMP::LineC*>(&segment); }

// An arc through three points is none without one of them: the others are joined by straights.
SegmentsT GetSegments(const GMP::PathC& path, int id) {
  SegmentsT segments;
  for (int i = 0; i < path.GetSegmentCount(); ++i) {
    Ptr<GMP::SegmentC> segment;
    path.GetSegment(i, segment);
    const auto* arc = dynamic_cast<const GMP::CircularArcC*>(segment.Get());
    const GMP::Point3DC* middle = arc ? arc->GetMiddlePoint() : nullptr;
    if (middle && middle->GetID() > 0 && (Begins(*arc, id) || Ends(*arc, id) || middle->GetID() == id)) {
      segments.push_back(new GMP::LineC(*arc->GetFromPoint(), *middle));
      segments.push_back(new GMP::LineC(*middle, *arc->GetToPoint()));
    } else {
      segments.push_back(segment);
    }
  }
  return segments;
}

SegmentsT GetWithout(int id, const GMP::PathC& path) {
  SegmentsT segments = GetSegments(path, id), rest;
  if (Begins(*segments.front(), id) && Ends(*segments.back(), id))  // a ring may as well begin at the next corner
    std::rotate(segments.begin(), segments.begin() + 1, segments.end());
  for (const auto& segment : segments) {
    if (!rest.empty() && Ends(*rest.back(), id)) {
      Ptr<GMP::LineC> line = new GMP::LineC;
      const bool isThere = line->Create(*rest.back()->GetFromPoint(), *segment->GetToPoint()) >= 0;
      rest.pop_back();
      if (isThere) rest.push_back(line);
    } else if (!Begins(*segment, id)) {
      rest.push_back(segment);
    }
  }
  if (!rest.empty() && Ends(*rest.back(), id)) rest.pop_back();
  const bool isThereAndBack = rest.size() == 2 && IsStraight(*rest[0]) && IsStraight(*rest[1]) &&
                              Begins(*rest[0], rest[1]->GetToPoint()->GetID());
  if (isThereAndBack) rest.pop_back();
  return rest;
}
}

namespace {
Ptr<GMP::PolycurveC> GetCurve(const FeatureT& feature) {
  if (const auto curve = PtrCast<GMP::PolycurveC>(feature->GetGeometry())) return curve;
  const bool isArea = 1u << feature->GetFeatureKind() & ODM::DbFeatureC::AREAS;
  return isArea ? Ptr<GMP::PolycurveC>(new GMP::Area2DC) : Ptr<GMP::PolycurveC>(new GMP::Polyline3DC);
}

constexpr const char *IN_WORK = "LineInWork", *ORDER = "Order";

// All its points, as long as some have to wait for their corner. None: the shape has them all.
PointsT GetWaitingPoints(const FeatureT& feature) {
  const ODM::DbGenericResultC* record = feature->GetGenericResult(IN_WORK);
  ODM::DbVariantC value;
  if (!record) return {};
  if (record->GetField(ORDER, value))
    return ReadNumbers<ODM::DbAbstractPointC>(*feature->GetDatabase(), value.GetString());
  // Older jobs have the first one so, also when the line has gone on since.
  const PointT first = record->GetField("FirstPoint", value) ? value.GetTechPointRef() : PointT();
  return first.IsValid() && GetCurve(feature)->IsEmpty() ? PointsT{first->GetAbstractPoint()} : PointsT();
}
void SetWaitingPoints(const FeatureT& feature, const PointsT& points) {
  feature->GetGenericResult(IN_WORK, true)->SetField(ORDER, ODM::DbVariantC(WriteNumbers(points)));
}

bool Contains(const PointsT& points, const ODM::DbAbstractPointRefC& point) {
  return std::ranges::find(points, point) != points.end();
}

// A corner is one position of a point; others of it may have been measured since. Null: none of the job, or deleted.
ODM::DbAbstractPointRefC GetPoint(ODM::DbDatabaseC& job, const GMP::Point3DC& corner) {
  const auto position = job.Get<ODM::DbTechnicalPointC>(uint32_t(std::max(corner.GetID(), 0)));
  return position.IsValid() ? position->GetAbstractPoint() : ODM::DbAbstractPointRefC();
}
}

PointsT GetPoints(const FeatureT& feature) {
  PointsT points = GetWaitingPoints(feature);
  const bool isWaiting = !points.empty();
  GetCurve(feature)->MapPoints([&](const GMP::Point3DC& corner) {
    const auto point = GetPoint(*feature->GetDatabase(), corner);
    // While some wait, an app may have gone on with others by itself.
    const bool isThere = isWaiting ? Contains(points, point) : !points.empty() && points.back() == point;
    if (point.IsValid() && !isThere) points.push_back(point);
    return true;
  });
  return points;
}

bool HasPoint(const FeatureT& feature, const PointT& point) {
  return Contains(GetPoints(feature), point->GetAbstractPoint());
}

bool IsBackAtBeginning(const FeatureT& feature) {
  const PointsT waiting = GetWaitingPoints(feature);
  return GetCurve(feature)->IsClosed() || (waiting.size() > 3 && waiting.front() == waiting.back());
}

ODM::DbAbstractPointRefC LinesAreasManagerC::GetFirstCorner(const FeatureT& feature) {
  const PointsT points = GetPoints(feature);
  return points.empty() ? ODM::DbAbstractPointRefC() : points.front();
}

namespace {
// Measured once more, not overwritten. Typed coordinates are no sight, nor is one without the corrections of this one,
// nor one that an app keeps apart.
bool HasOtherSight(const PointT& sight) {
  for (const auto& one : sight->GetAbstractPoint()->GetTechnicalPoints().Select()) {
    const int kind = one->GetCoordinateClass();
    const bool counts = kind >= SDI::PositionC::CC_Averaged && kind <= sight->GetCoordinateClass();
    if (one != sight && counts && !StaysWhenOverwritten(one) && !StandsByItself(one)) return true;
  }
  return false;
}
}

bool LinesAreasManagerC::HasCorner(const FeatureT& feature, const PointT& sight) {
  const PointsT points = GetPoints(feature), waiting = GetWaitingPoints(feature);
  const auto point = sight->GetAbstractPoint();
  if (!Contains(points, point)) return false;
  const Ptr<GMP::PolycurveC> curve = GetCurve(feature);
  const auto first = waiting.empty() ? GetPoint(*feature->GetDatabase(), *curve->GetFromPoint()) : waiting.front();
  const bool canClose = points.size() > 2 || curve->GetSegmentCount() > 1;  // corners stay without their points
  const bool closes = first == point && canClose && points.back() != point && HasOtherSight(sight);
  return !closes;
}

namespace {
// In the grid. None: satellites have measured it, and the job has no coordinate system yet.
std::optional<GMP::Point3DC> GetPlace(const PointT& point) {
  GMP::Point3DC place;
  return DBCommonFunctionsC::GetPoint3dFromTechPointRef(point, place, false) ? std::optional(place) : std::nullopt;
}

PointT FindFirstSight(const PointT& sight) {
  PointT first = sight;
  for (const auto& one : sight->GetAbstractPoint()->GetTechnicalPoints().Select())
    if (one->GetCoordinateClass() == SDI::PositionC::CC_Measured && one.GetUniqueId() < first.GetUniqueId())
      first = one;
  return first;
}

// The position of its point that is the corner.
PointT GetCornerPoint(const PointT& sight) {
  const PointT correction = ODM::FindCorrection(FindFirstSight(sight));
  const PointT corner = correction.IsValid() ? correction : ODM::GetMeanOrSelf(sight);
  return GetPlace(corner) ? corner : sight;
}

PointT FindCornerPoint(const ODM::DbAbstractPointRefC& point) {
  ODM::DbDatabaseC& job = *point->GetDatabase();
  const PointT sight = job.FindTechnicalPoint(point->GetPointId(), SIGHTS);
  return GetCornerPoint(sight.IsValid() ? sight : job.FindTechnicalPoint(point->GetPointId(), SDI::PositionC::CCF_All));
}

// By a straight from its end, or from the beginning as long as it is empty.
void GoOn(GMP::PolycurveC& curve, const GMP::Point3DC& beginning, const GMP::Point3DC& to) {
  GMP::LineC line;
  if (line.Create(curve.IsEmpty() ? beginning : *curve.GetToPoint(), to) < 0) return;  // the same place once more
  QTN_ASSERT(curve.AddSegment(line) >= 0);
}

// The shape anew. A point without a place now is left out, or stays where it was a corner.
void Join(const FeatureT& feature) {
  ODM::DbDatabaseC& job = *feature->GetDatabase();
  const Ptr<GMP::PolycurveC> former = GetCurve(feature), curve = PtrCast<GMP::PolycurveC>(former->Clone());
  curve->SetEmpty();
  std::optional<GMP::Point3DC> beginning;
  bool hasAll = true;
  for (const auto& point : GetPoints(feature)) {
    auto place = GetPlace(FindCornerPoint(point));
    if (!place) {
      hasAll = false;
      former->MapPoints([&](const GMP::Point3DC& corner) {
        if (GetPoint(job, corner) == point) place = corner;
        return true;
      });
    }
    if (place && beginning)
      GoOn(*curve, *beginning, *place);
    else if (place)
      beginning = place;
  }
  if (curve->IsEmpty()) return;
  feature->SetGeometry(curve);
  if (hasAll) SetWaitingPoints(feature, {});
}
}

bool LinesAreasManagerC::HasAllCorners(const FeatureT& feature) {
  return std::ranges::all_of(GetWaitingPoints(feature),
                             [](const auto& point) { return GetPlace(FindCornerPoint(point)).has_value(); });
}

bool AddCorner(const FeatureT& feature, const PointT& sight) {
  const PointT corner = GetCornerPoint(sight);
  if (!feature.IsValid() || corner->GetPosition().GetNumOfDimensions() < 2) return false;
  const bool isCorner = LinesAreasManagerC::HasCorner(feature, sight), isWaiting = !GetWaitingPoints(feature).empty();
  if (isCorner && !isWaiting) return true;
  return WriteToJob(feature->GetDatabase(), [&] {
    const auto place = GetPlace(corner);
    const Ptr<GMP::PolycurveC> curve = GetCurve(feature);
    if (place && !curve->IsEmpty() && !isWaiting) {
      const GMP::Point3DC beginning = *curve->GetFromPoint();
      const bool closes = GetPoint(*feature->GetDatabase(), beginning) == sight->GetAbstractPoint();
      GoOn(*curve, beginning, closes ? beginning : *place);
      feature->SetGeometry(curve);
      return true;
    }
    PointsT points = GetPoints(feature);
    if (!isCorner) points.push_back(sight->GetAbstractPoint());
    SetWaitingPoints(feature, points);
    if (place) Join(feature);
    return true;
  });
}

void JoinWaitingPoints(ODM::DbDatabaseC& job) {
  for (const auto& feature : ODM::DbFeatureExtentC(job).Select())
    if (!GetWaitingPoints(feature).empty()) WriteToJob(&job, [&] { return Join(feature), true; });
}

namespace {
// All lines and areas with a corner at one of these positions, and those without a shape yet.
std::vector<FeatureT> FindCandidates(ODM::DbDatabaseC& job, const std::vector<PointT>& points) {
  constexpr size_t most = 500;  // that one query takes
  std::vector<FeatureT> features;
  for (size_t i = 0; i < points.size(); i += most) {
    ODM::DbFeatureCornerFilterC ofPoints(
        {points.begin() + ptrdiff_t(i), points.begin() + ptrdiff_t(std::min(i + most, points.size()))});
    const ODM::DbFeatureFilterListC filter{&ofPoints};
    for (const auto& feature : ODM::DbFeatureExtentC(job).Select(&filter))
      if (std::ranges::find(features, feature) == features.end()) features.push_back(feature);
  }
  return features;
}
}

std::vector<FeatureT> GetWithPoint(const PointT& point) {
  std::vector<PointT> positions;
  for (const auto& one : point->GetAbstractPoint()->GetTechnicalPoints().Select()) positions.push_back(one);
  auto features = FindCandidates(*point->GetDatabase(), positions);
  std::erase_if(features, [&](const FeatureT& one) { return !HasPoint(one, point); });
  return features;
}

StringC ListNames(const std::vector<ODM::DbFeatureRefC>& features) {
  StringC names;
  for (const auto& one : features) names += (names.IsEmpty() ? L"" : L", ") + one->GetName();
  return names;
}

void LinesAreasManagerC::MoveCorners(const std::vector<PointT>& former, const PointT& now) {
  if (former.empty()) return;
  const auto place = now.IsValid() ? GetPlace(now) : std::nullopt;
  const auto isFormer = [&former](uint32_t id) {
    return std::any_of(former.begin(), former.end(), [id](const auto& point) { return point.GetUniqueId() == id; });
  };
  for (const auto& feature : FindCandidates(*former.front()->GetDatabase(), former)) {
    const auto shape = PtrCast<GMP::GeometryC>(feature->GetGeometry());
    bool isMoved = false;
    const auto move = [&](GMP::Point3DC& corner) {
      if (corner.GetID() <= 0 || !isFormer(uint32_t(corner.GetID()))) return true;
      if (place)
        static_cast<GMP::VertexC&>(corner) = *place;
      else  // without a coordinate system it goes there when the job gets one
        corner.SetID(now.IsValid() ? int(now.GetUniqueId()) : 0);
      return isMoved = true;
    };
    if (shape && shape->MapPoints(move) == 0 && isMoved) feature->SetGeometry(shape);
  }
}

namespace {
// The point was measured again, or typed or computed anew: another position of it may be the corner now.
void MoveToCornerPoint(const ODM::DbAbstractPointRefC& point) {
  if (CVT::GetActiveDefinition()->IsEmpty()) JoinWaitingPoints(*point->GetDatabase());  // it may have its place now
  std::vector<PointT> former;
  for (const auto& one : point->GetTechnicalPoints().Select()) former.push_back(one);
  if (former.size() < 2 || FindCandidates(*point->GetDatabase(), former).empty()) return;
  const PointT corner = FindCornerPoint(point);
  if (corner->GetPosition().GetNumOfDimensions() < 2) return;
  const PointT first = FindFirstSight(corner);
  std::erase_if(former, [&](const PointT& one) {  // what was there before it was measured is merely checked
    const bool isBetter = one->GetCoordinateClass() <= corner->GetCoordinateClass();
    return one == corner || (isBetter && one.GetUniqueId() <= first.GetUniqueId()) || StandsByItself(one);
  });
  LinesAreasManagerC::MoveCorners(former, corner);
}
const bool s_goAlong = AddDependent({.goAlong = MoveToCornerPoint});
}

std::vector<ODM::DbFeatureRefC> LinesAreasManagerC::GetWithCorner(const PointT& point) {
  auto features = FindCandidates(*point->GetDatabase(), {point});
  std::erase_if(features, [&](const auto& feature) {
    const auto curve = PtrCast<GMP::PolycurveC>(feature->GetGeometry());
    bool hasIt = false;
    if (curve)
      curve->MapPoints([&](const GMP::Point3DC& corner) {
        return hasIt = hasIt || corner.GetID() == int(point.GetUniqueId()), true;
      });
    return !hasIt;
  });
  return features;
}

void LinesAreasManagerC::RemoveCorner(const FeatureT& feature, const PointT& point) {
  PointsT points = GetPoints(feature);
  std::erase(points, point->GetAbstractPoint());
  const Ptr<GMP::PolycurveC> curve = GetCurve(feature);
  const auto rest = PtrCast<GMP::PolycurveC>(curve->Clone());
  rest->SetEmpty();
  for (int i = 0; i < curve->GetPathCount(); ++i) {
    Ptr<GMP::PathC> path;
    if (curve->GetPath(i, path) < 0 || path->IsEmpty()) continue;
    for (const auto& segment : GetWithout(int(point.GetUniqueId()), *path)) QTN_ASSERT(rest->AddSegment(*segment) >= 0);
  }
  if (rest->IsEmpty() || !GetWaitingPoints(feature).empty()) SetWaitingPoints(feature, points);
  if (!curve->IsEmpty()) feature->SetGeometry(rest->IsEmpty() ? Ptr<GMP::PolycurveC>() : rest);
}
}
