#include "files/Plan.h"

namespace RCL {
bool MakeProfile(const std::vector<TangentPointS>& points, GMP::Polyline2DC& profile) {
  profile.SetEmpty();
  if (points.size() < 2) return points.empty();
  GMP::Point3DC from(points[0].distance, points[0].height);
  const auto lineTo = [&](const GMP::Point3DC& to) {
    if (to.GetX() < from.GetX() - SHORTEST) return false;
    if (to.GetX() - from.GetX() < SHORTEST) return true;  // joined to what follows
    const bool isAdded = profile.AddSegment(GMP::LineC(from, to)) == 0;
    from = to;
    return isAdded;
  };
  for (size_t i = 1; i < points.size(); ++i) {
    const auto &before = points[i - 1], &p = points[i];
    if (!(p.distance > before.distance)) return false;
    const double slope = (p.height - before.height) / (p.distance - before.distance);
    const bool isCurve = (p.length > 0 || p.radius > 0) && i + 1 < points.size();
    if (!isCurve) {
      if (!lineTo({p.distance, p.height})) return false;
      continue;
    }
    const auto& behind = points[i + 1];
    if (!(behind.distance > p.distance)) return false;
    const double next = (behind.height - p.height) / (behind.distance - p.distance);
    const double turn = std::atan(next) - std::atan(slope);
    if (std::abs(turn) < 1e-9) continue;
    double in = p.length * p.shareBefore, out = p.length - in, radius = p.radius;
    if (radius > 0) {
      // The length is surer than the turn, which depends on the roundings of heights
      const double stretch = p.length / (radius * std::abs(turn));
      if (stretch > 0.67 && stretch < 1.5) radius *= stretch;
      const double tangent = radius * std::tan(std::abs(turn) / 2);
      in = tangent / std::hypot(1, slope), out = tangent / std::hypot(1, next);
    }
    // Curves that touch each other, or the end, overlap there by the roundings of the file. Shorter ones have other
    // heights
    constexpr double rounding = 0.01, leastRoom = 0.5;
    const double rest = i + 2 == points.size() ? behind.distance - p.distance : HUGE_VAL;
    const double room = std::min((p.distance - from.GetX()) / in, rest / out);
    const double shift = std::abs(next - slope) * (in + out) / 8 * (1 - room);
    if (room > leastRoom && room < 1 && shift < rounding) in *= room, out *= room, radius *= room;
    if (std::abs(rest - out) < SHORTEST) out = rest;
    if (!lineTo({p.distance - in, p.height - in * slope})) return false;
    const GMP::Point3DC to(p.distance + out, p.height + out * next);
    if (radius > 0) {
      GMP::CircularArcC arc;
      if (arc.Create(from, to, radius, turn < 0) != 0 || profile.AddSegment(arc) != 0) return false;
    } else {
      const auto bendTo = [&](const GMP::Point3DC& end, double startSlope, double endSlope) {
        GMP::Parabola2C parabola;
        const bool isMade = parabola.Create(from, end, (end.GetX() - from.GetX()) / (endSlope - startSlope)) == 0;
        from = end;
        return isMade && profile.AddSegment(parabola) == 0;
      };
      const double middle = (slope * in + next * out) / (in + out);
      const GMP::Point3DC top(p.distance, p.height + (middle - slope) * in / 2);
      const bool isEven = p.shareBefore == 0.5;
      if (!isEven && !bendTo(top, slope, middle)) return false;
      if (!bendTo(to, isEven ? slope : middle, next)) return false;
    }
    from = to;
  }
  return true;
}
}
