/*
 * Helpers around lines: polar conversion in plan, the choice of the nearest projection, the
 * resolving of a line into points and the interpolation of superelevation. They share no state.
 * Densify is the one that drives a StringlineC: it takes the smooth stretches from the axis and
 * computes points with Compute3D, halving until the chords fit the tolerances.
 */
#include "design/Dtm.h"
#include "geometry/Mat.h"
#include "line/Axis.h"

namespace RCL {
// The direction runs from b to a, counted from the x axis towards the y axis: a (3, 4) and b (0,
// 0) give length 5 and about 0.927 rad. Where both coincide in plan there is no direction, and
// zero is used instead.
double RectToPolar(const GMP::Point3DC& a, const GMP::Point3DC& b, double* direction, double* distance, double zero) {
  const double dx = a.GetX() - b.GetX(), dy = a.GetY() - b.GetY(), length = std::hypot(dx, dy);
  double angle = length == 0 ? zero : std::atan2(dy, dx);
  MAT::AdjustAngle(angle);
  if (direction) *direction = angle;
  if (distance) *distance = length;
  return length;
}

// Positive across lies to the right: from (0, 0) with direction 0, along 10 and across 2 lead to
// (10, -2).
GMP::Point3DC PolarPoint(const GMP::Point3DC& from, double direction, double along, double across) {
  const double sine = std::sin(direction), cosine = std::cos(direction);
  return GMP::Point3DC(from.GetX() + along * cosine + across * sine, from.GetY() + along * sine - across * cosine,
                       from.GetZ());
}

size_t SelectNearest(CollectionC<Ptr<Polyline3DInfoI>>& infos, CollectionC<Ptr<Project3DResultC>>& results) {
  const auto rank = [](const Project3DResultC& result) {
    const auto status = result.GetExtStatus(ALN_Horizontal);
    // False sorts before true, so a foot on the line or in a gap beats one on an extension,
    // however near that is. The offset decides only within the same group, and the first of equals
    // stays.
    return std::pair(status != EXT_None && status != EXT_InGap, result.GetOffset().Abs().GetDbl());
  };
  Ptr<Project3DResultC> best, result;
  size_t chosen = 0;
  for (size_t i = 0; results.GetItem(i, result); ++i) {
    if (!result || (best && !(rank(*result) < rank(*best)))) continue;
    best = result;
    chosen = i;
  }
  Ptr<Polyline3DInfoI> info;
  infos.GetItem(chosen, info);
  infos.Clear(), results.Clear();
  if (!best) return 0;
  infos.Add(info), results.Add(best);
  return 1;
}

bool Densify(const StringlineC& line, double toleranceHz, double toleranceVt,
             std::vector<std::vector<GMP::Point3DC>>& parts) {
  parts.clear();
  const auto polyline = line.GetPolyline();
  if (!polyline || !(toleranceHz > 0) || !(toleranceVt > 0)) return false;
  const auto at = [&](double distance) {
    Ptr<Polyline3DInfoI> info;
    Ptr<Compute3DResultC> result;
    return line.Compute3D(distance, 0.0, 0.0, info, result) ? result->GetPoint() : GMP::Point3DC();
  };
  const auto isNear = [&](const GMP::Point3DC& a, const GMP::Point3DC& b, const GMP::Point3DC& middle) {
    GMP::LineC chord;
    double off = MAT::GetPlanDistance(middle, a);  // a full circle ends where it began
    if (chord.Create(a, b) == 0) chord.GetClosestDistance(middle, off);
    const double above = std::abs(middle.GetZ() - (a.GetZ() + b.GetZ()) / 2);
    // The negated test lets a NaN height pass, so a line without heights is judged by its plan
    // alone.
    return off <= toleranceHz && !(above > toleranceVt);
  };
  const std::function<void(double, double, const GMP::Point3DC&, const GMP::Point3DC&, int)> halve =
      [&](double from, double to, const GMP::Point3DC& a, const GMP::Point3DC& b, int depth) {
        const double middle = (from + to) / 2;
        const auto point = at(middle);
        if (depth == 0 || isNear(a, b, point)) return;
        // On the outermost call a refers to the last point inside parts.back(), which push_back
        // may move. It must not be read after this first half; the second half starts from the
        // local point.
        halve(from, middle, a, point, depth - 1);
        parts.back().push_back(point);
        halve(middle, to, point, b, depth - 1);
      };
  constexpr int deepest = 16;
  double reached = 0;
  for (const auto& [from, to] : AxisC::Of(line).GetSmoothStretches()) {
    // A stretch that joins the one before goes on from its last point, so the joint is stored
    // once. A wider step means a gap and opens a new part.
    if (parts.empty() || from > reached + SAME_DISTANCE) parts.push_back({at(from)});
    const auto end = at(to);
    halve(from, to, parts.back().back(), end, deepest);
    parts.back().push_back(end);
    reached = to;
  }
  return !parts.empty();
}

bool ComputeRotation(const DoubleC& chainage, const std::vector<ODM::DbRoadSuperElevationC*>& records, DoubleC& angle,
                     GMP::Point3DC& pivot) {
  angle.SetInvalid(), pivot.SetEmpty();
  if (!chainage.IsValid()) return false;
  const ODM::DbRoadSuperElevationC *before = nullptr, *behind = nullptr;
  for (const auto* record : records) {
    if (!record) continue;
    const bool isBefore = record->GetChainage() <= chainage.GetDbl();
    if (isBefore && (!before || record->GetChainage() > before->GetChainage())) before = record;
    if (!isBefore && (!behind || record->GetChainage() < behind->GetChainage())) behind = record;
  }
  // Outside the records the nearest one serves as both neighbours; length is then 0 and its values
  // hold unchanged. Between slopes 0.02 at 100 and 0.04 at 200, chainage 150 gets 0.03 and the
  // angle -atan(0.03).
  if (!before) before = behind;
  if (!behind) behind = before;
  if (!before) return false;
  const double length = behind->GetChainage() - before->GetChainage();
  const double part = length > 0 ? (chainage.GetDbl() - before->GetChainage()) / length : 0;
  const auto between = [part](double a, double b) { return a + part * (b - a); };
  angle = -std::atan(between(before->GetSlopeRight(), behind->GetSlopeRight()));
  pivot = GMP::Point3DC(between(before->GetPivotOffset(), behind->GetPivotOffset()),
                        between(before->GetPivotHeight(), behind->GetPivotHeight()));
  return true;
}
}
