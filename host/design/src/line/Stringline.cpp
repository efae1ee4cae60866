/*
 * Answers the geometric questions to a line: projecting a point, cutting with a line and computing
 * a point from distance and offset. Each of these gets its distances, then has GetPlace ask the
 * axis for plan and height, and pairs the result with an info made from the same statuses. The
 * axis is built on demand from the polyline, and the stations depend on it. Infos and results are
 * filled in step, so equal indices belong together.
 */
#include "geometry/Mat.h"
#include "line/Info.h"
#include "line/Stations.h"

namespace RCL {
namespace {
DoubleC GetWrapped(double direction) {
  if (std::isnan(direction)) return {};
  MAT::AdjustAngle(direction);
  return direction;
}
}

StringlineC::StringlineC() = default;
StringlineC::StringlineC(const Ptr<GMP::Polyline3DC>& polyline) : m_polyline(polyline), m_useExtensions(true) {}
StringlineC::StringlineC(const StringlineC&) = default;
StringlineC& StringlineC::operator=(const StringlineC&) = default;
StringlineC::~StringlineC() = default;

uint32_t StringlineC::GetUniqueId() const { return m_id; }
const StringC& StringlineC::GetName() const { return m_name; }
ODM::DbDatabaseC* StringlineC::GetDatabase() const { return m_feature.IsInDB() ? m_feature->GetDatabase() : nullptr; }
Ptr<GMP::Polyline3DC> StringlineC::GetPolyline() const { return m_polyline; }
Ptr<GMP::PolycurveC> StringlineC::GetProfileCurve() const {
  // Callers get a clone, so that changing it does not change the line's own profile.
  return m_profileCurve ? PtrCast<GMP::PolycurveC>(m_profileCurve->Clone()) : nullptr;
}
bool StringlineC::HasProfile() const { return GetAxis().HasProfile(); }
// Counts from the first element's start, unlike GetEndDistance: a profile from 20 to 80 has length
// 60 and end distance 80.
DoubleC StringlineC::GetLength(AlignmentT alignment) const {
  const auto& elements = GetAxis().GetElements(alignment);
  return elements.empty() ? 0 : elements.back().end - elements.front().start;
}
DoubleC StringlineC::GetEndDistance(AlignmentT alignment) const {
  const auto& elements = GetAxis().GetElements(alignment);
  return elements.empty() ? 0 : elements.back().end;
}
bool StringlineC::IsIncluded() const { return m_isIncluded; }
void StringlineC::SetIncluded(bool isIncluded) { m_isIncluded = isIncluded; }
bool StringlineC::IsInLayerSurface() const { return m_isIncluded && !m_isReference; }
void StringlineC::UseExtensions(bool use) { m_useExtensions = use; }
bool StringlineC::AreExtensionsUsed() const { return m_useExtensions; }

// Although const, this replaces the axis when the polyline has other elements by now. References
// from an earlier call, to the axis or its elements, may not outlive that; the stations go too,
// since they were computed from the old elements.
const AxisC& StringlineC::GetAxis() const {
  if (!m_axis || (m_polyline && !m_axis->Fits(*m_polyline))) {
    m_axis = std::make_shared<AxisC>(m_polyline, m_chainage ? m_chainage->partStarts : std::vector<double>());
    m_stations.reset();
  }
  return *m_axis;
}

Result3DC::PlaceS StringlineC::GetPlace(double distance) const {
  const AxisC& axis = GetAxis();
  const auto plan = axis.GetPlan(distance, m_useExtensions);
  const auto height = axis.GetHeight(distance, plan, m_useExtensions);
  Result3DC::PlaceS place;
  place.point = GMP::Point3DC(plan.x, plan.y, height.z);
  // The distance stays invalid where the axis gives no plan point; Compute3D and FillPerpendicular
  // test it for that reason.
  if (place.point.HasPlan()) place.distance = distance;
  // A curvature below 1e-9, a radius of more than 1e9, counts as straight and gets no radius.
  // Otherwise the radius takes the sign of the curvature.
  const DoubleC radius = std::abs(plan.curvature) < 1e-9 ? DoubleC() : DoubleC(1 / plan.curvature);
  place.alignments[ALN_Horizontal] = {plan.status, GetWrapped(plan.direction), radius, plan.type};
  place.alignments[ALN_Vertical] = {height.status, GetWrapped(std::atan(height.slope)), height.radius, height.type};
  return place;
}

// The foot at right angles to the inclined line: there, the way back to the plan foot is the height above it times the
// slope.
void StringlineC::FillPerpendicular(Result3DC& result, const GMP::Point3DC& point) const {
  // The plan foot must already be in its set. It is the starting value and the fixed point from
  // which the way along the line is measured.
  const double start = result.m_sets[Result3DC::RS_Plan].distance.GetDbl();
  const AxisC& axis = GetAxis();
  double distance = start, above = GMP::NaN();
  // The limit ends the search where the steps do not settle, as may happen around changes of
  // slope; the last distance is used then.
  for (int round = 0; round < 50; ++round) {
    const auto height = axis.GetHeight(distance, axis.GetPlan(distance, m_useExtensions), m_useExtensions);
    above = point.GetZ() - height.z;
    // Newton on distance - start - above * slope, whose derivative is 1 + slope^2 where the line is straight
    const double step = (start + above * height.slope - distance) / (1 + height.slope * height.slope);
    // Without a height or slope there is no such foot, and the perpendicular set keeps its
    // defaults.
    if (std::isnan(step)) return;
    distance += step;
    if (std::abs(step) < 1e-9) break;
  }
  auto& place = result.m_sets[Result3DC::RS_Perpendicular];
  place = GetPlace(distance);
  // The offset lies in the upright plane along the line, positive above it; the sideways offset is
  // left to the plan set. In the example it is hypot(0.0990, 0.9901) = 0.9950.
  if (place.distance.IsValid()) place.offset = std::copysign(std::hypot(distance - start, above), above);
}

size_t StringlineC::Project3D(const GMP::Point3DC& point, CollectionC<Ptr<Polyline3DInfoI>>& infos,
                              CollectionC<Ptr<Project3DResultC>>& results) const {
  infos.Clear(), results.Clear();
  if (!point.HasPlan()) return 0;
  for (const auto& foot : GetAxis().Project(point.GetX(), point.GetY(), m_useExtensions)) {
    auto result = MakePtr<Project3DResultC>();
    auto& place = result->m_sets[Result3DC::RS_Plan];
    place = GetPlace(foot.distance);
    // Set after GetPlace, which replaces the whole place, and before FillPerpendicular, which
    // reads the distance from it.
    place.offset = foot.offset;
    FillPerpendicular(*result, point);
    infos.Add(MakeInfo(GetAxis(), foot.distance, place.alignments[0].status, place.alignments[1].status));
    results.Add(result);
  }
  return results.GetCount();
}

size_t StringlineC::Intersect3D(const GMP::LineC& cut, CollectionC<Ptr<Polyline3DInfoI>>& infos,
                                CollectionC<Ptr<Intersect3DResultC>>& results) const {
  infos.Clear(), results.Clear();
  if (cut.IsEmpty() || std::isnan(cut.GetDirection())) return 0;
  const GMP::Point3DC& from = *cut.GetFromPoint();
  for (const auto& place : GetAxis().Cut(from.GetX(), from.GetY(), cut.GetDirection(), m_useExtensions)) {
    auto result = MakePtr<Intersect3DResultC>();
    // A cut has one place only, so all sets get the same. Their offset counts along the cut from
    // its first point, not across the line.
    result->m_sets.fill(GetPlace(place.distance));
    for (auto& set : result->m_sets) set.offset = place.offset;
    infos.Add(
        MakeInfo(GetAxis(), place.distance, result->GetExtStatus(ALN_Horizontal), result->GetExtStatus(ALN_Vertical)));
    results.Add(result);
  }
  return results.GetCount();
}

// A missing offset or height counts as 0, a missing distance fails. True says only that a result
// was made; its distance is still invalid where the axis has no plan point.
bool StringlineC::Compute3D(const DoubleC& distance, const DoubleC& offset, const DoubleC& height,
                            Ptr<Polyline3DInfoI>& info, Ptr<Compute3DResultC>& result) const {
  info.Reset(), result.Reset();
  if (!distance.IsValid() || GetAxis().IsEmpty()) return false;
  const double across = offset.IsValid() ? offset.GetDbl() : 0, up = height.IsValid() ? height.GetDbl() : 0;
  result = MakePtr<Compute3DResultC>();
  result->m_sets.fill(GetPlace(distance.GetDbl()));
  for (auto& place : result->m_sets) {
    if (!place.distance.IsValid()) continue;
    place.offset = across;
    const double direction = place.alignments[ALN_Horizontal].direction.GetDbl();
    if (std::isnan(direction)) continue;  // in a gap
    // Positive offsets go to the right, as in PolarPoint: with direction 0, across 2 lowers y by
    // 2. Without a direction, the point keeps its place and height, and up is not added.
    place.point.SetX(place.point.GetX() + across * std::sin(direction));
    place.point.SetY(place.point.GetY() - across * std::cos(direction));
    place.point.SetZ(place.point.GetZ() + up);
  }
  info =
      MakeInfo(GetAxis(), distance.GetDbl(), result->GetExtStatus(ALN_Horizontal), result->GetExtStatus(ALN_Vertical));
  return true;
}

void StringlineC::GetTangentPoints(const DoubleC& distance, DoubleC& previous, DoubleC& next) const {
  previous.SetInvalid(), next.SetInvalid();
  if (!distance.IsValid()) return;
  // Boundaries arrive in ascending order, so previous is overwritten up to the last one before the
  // distance, while next keeps the first one behind. With boundaries 0, 50 and 120, distance 50
  // gives 0 and 120, as the boundary it stands on is neither; 50.000001 gives 50 and 120.
  const auto take = [&](double boundary) {
    if (boundary < distance.GetDbl() - SAME_DISTANCE) previous = boundary;
    if (boundary > distance.GetDbl() + SAME_DISTANCE && !next.IsValid()) next = boundary;
  };
  const auto& elements = GetAxis().GetElements(ALN_Horizontal);
  if (!elements.empty()) take(elements.front().start);
  for (const auto& element : elements) take(element.end);
}
}
