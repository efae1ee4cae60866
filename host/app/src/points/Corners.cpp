// Corners of lines and areas that are points of the job.
#include "points/Corners.h"

#include "app/Helpers.h"
#include "app/Points.h"
#include "geometry/Line.h"
#include "job/Filters.h"

namespace ABL {
namespace {
constexpr const char *IN_WORK = "LineInWork", *FIRST_POINT = "FirstPoint", *ORDER = "Order";
using PointT = ODM::DbTechnicalPointRefC;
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

std::vector<ODM::DbFeatureRefC> FindCandidates(ODM::DbDatabaseC& job, const std::vector<PointT>& points) {
  constexpr size_t most = 500;  // that one query takes
  std::vector<ODM::DbFeatureRefC> features;
  for (size_t i = 0; i < points.size(); i += most) {
    ODM::DbFeatureCornerFilterC ofPoints(
        {points.begin() + ptrdiff_t(i), points.begin() + ptrdiff_t(std::min(i + most, points.size()))});
    const ODM::DbFeatureFilterListC filter{&ofPoints};
    for (const auto& feature : ODM::DbFeatureExtentC(job).Select(&filter))
      if (std::ranges::find(features, feature) == features.end()) features.push_back(feature);
  }
  return features;
}

StringC ListNames(const std::vector<ODM::DbFeatureRefC>& features) {
  StringC names;
  for (const auto& one : features) names += (names.IsEmpty() ? L"" : L", ") + one->GetName();
  return names;
}

PointT GetWaitingPoint(const ODM::DbFeatureRefC& feature) {
  ODM::DbVariantC point;
  const ODM::DbGenericResultC* record = feature->GetGenericResult(IN_WORK);
  return record && record->GetField(FIRST_POINT, point) && point.GetTechPointRef().IsValid() ? point.GetTechPointRef()
                                                                                             : PointT();
}
void SetWaitingPoint(const ODM::DbFeatureRefC& feature, const PointT& point) {
  feature->GetGenericResult(IN_WORK, true)->SetField(FIRST_POINT, ODM::DbVariantC(point));
}

StringC GetOrder(const ODM::DbFeatureRefC& feature) {
  ODM::DbVariantC ids;
  const ODM::DbGenericResultC* record = feature->GetGenericResult(IN_WORK);
  return record && record->GetField(ORDER, ids) ? ids.GetString() : StringC();
}
void SetOrder(const ODM::DbFeatureRefC& feature, const StringC& ids) {
  feature->GetGenericResult(IN_WORK, true)->SetField(ORDER, ODM::DbVariantC(ids));
}

void LinesAreasManagerC::MoveCorners(const std::vector<PointT>& former, const PointT& now) {
  if (former.empty() || !now.IsValid()) return;
  GMP::Point3DC place;
  const bool hasPlace = DBCommonFunctionsC::GetPoint3dFromTechPointRef(now, place, false);
  const auto isFormer = [&former](uint32_t id) {
    return std::any_of(former.begin(), former.end(), [id](const auto& point) { return point.GetUniqueId() == id; });
  };
  for (const auto& feature : FindCandidates(*now->GetDatabase(), former)) {
    const PointT waiting = GetWaitingPoint(feature);
    if (!waiting.IsNull() && isFormer(waiting.GetUniqueId())) SetWaitingPoint(feature, now);
    const auto shape = PtrCast<GMP::GeometryC>(feature->GetGeometry());
    bool isMoved = false;
    const auto move = [&](GMP::Point3DC& corner) {
      if (corner.GetID() <= 0 || !isFormer(uint32_t(corner.GetID()))) return true;
      if (hasPlace)
        static_cast<GMP::VertexC&>(corner) = place;
      else
        corner.SetID(int(now.GetUniqueId()));  // it goes there when the job has a coordinate system
      return isMoved = true;
    };
    if (shape && shape->MapPoints(move) == 0 && isMoved) feature->SetGeometry(shape);
  }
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

void LinesAreasManagerC::RemoveCorner(const ODM::DbFeatureRefC& feature, const PointT& point) {
  const auto curve = PtrCast<GMP::PolycurveC>(feature->GetGeometry());
  if (!curve || curve->IsEmpty()) return;
  const int id = int(point.GetUniqueId());
  const auto rest = PtrCast<GMP::PolycurveC>(curve->Clone());
  rest->SetEmpty();
  for (int i = 0; i < curve->GetPathCount(); ++i) {
    Ptr<GMP::PathC> path;
    if (curve->GetPath(i, path) < 0 || path->IsEmpty()) continue;
    for (const auto& segment : GetWithout(id, *path)) QTN_ASSERT(rest->AddSegment(*segment) >= 0);
  }
  const GMP::Point3DC& other = Begins(*curve, id) ? *curve->GetToPoint() : *curve->GetFromPoint();
  if (rest->IsEmpty())
    SetWaitingPoint(feature, point->GetDatabase()->Get<ODM::DbTechnicalPointC>(uint32_t(other.GetID())));
  feature->SetGeometry(rest->IsEmpty() ? Ptr<GMP::PolycurveC>() : rest);
}
}
