// What all curves share: a curve is a chain of segments, and each segment knows its places and feet.
#include "shapes/Piece.h"

namespace GMP {
namespace {
bool ExtendsBefore(CurveC::ExtensionT e) { return e == CurveC::eExtendBoth || e == CurveC::eExtendBefore; }
bool ExtendsAfter(CurveC::ExtensionT e) { return e == CurveC::eExtendBoth || e == CurveC::eExtendAfter; }
// NaN marks an upright line, which has no direction in plan, and is passed through.
double ReducedDirection(double direction) { return std::isnan(direction) ? direction : PositiveAngle(direction); }
}

bool CurveC::IsEmpty() const { return GetChain().empty(); }
double CurveC::GetLength() const {
  double length = 0;
  for (const SegmentC* s : GetChain()) length += s->GetLength();
  return length;
}
const Point3DC* CurveC::GetFromPoint() const {
  const ChainT chain = GetChain();
  return chain.empty() ? nullptr : chain.front()->GetFromPoint();
}
const Point3DC* CurveC::GetToPoint() const {
  const ChainT chain = GetChain();
  return chain.empty() ? nullptr : chain.back()->GetToPoint();
}
double CurveC::GetStartDirection() const {
  if (IsEmpty()) return NaN();
  return ReducedDirection(GetChain().front()->PlaceAt(0).direction);
}
double CurveC::GetEndDirection() const {
  if (IsEmpty()) return NaN();
  const SegmentC* last = GetChain().back();
  return ReducedDirection(last->PlaceAt(last->GetPlanLength()).direction);
}
// The distance along the whole curve is not needed here; the segment gives the height at its own
// distance.
double CurveC::GetHeightAlong(double, const SegmentC& segment, double distance) const {
  return segment.GetHeightAt(distance);
}

// Distances may leave the curve by JOINT at a closed end and without limit at an extended one. A
// positive offset lies to the right of travel.
HRESULT CurveC::ComputePointAlongCurve(double distance, double offset, Point3DC& out, ProjectionT,
                                       ExtensionT extension) const {
  out = Point3DC();
  if (IsEmpty()) return -1;
  const ChainT chain = GetChain();
  const double length = GetLength();
  const double from = ExtendsBefore(extension) ? -ENDLESS : -JOINT,
               to = ExtendsAfter(extension) ? ENDLESS : length + JOINT;
  // A NaN distance would slip through both comparisons, hence the isfinite tests.
  if (std::isnan(length) || !std::isfinite(offset) || !std::isfinite(distance) || distance < from || distance > to)
    return -1;

  size_t i = 0;
  double onSegment = distance;
  // With segments of 10 and 20, a distance of 12 becomes 2 on the second, while 10 stays at the
  // end of the first. The last segment takes what is left and a negative distance stays on the
  // first, so extensions need no case of their own.
  for (double l; i + 1 < chain.size() && onSegment > (l = chain[i]->GetPlanLength()); ++i) onSegment -= l;
  const auto place = chain[i]->PlaceAt(onSegment);
  if (std::isnan(place.direction)) {  // an upright line has but one place
    if (offset != 0 || std::abs(onSegment) > JOINT) return -1;
    out = Point3DC(place.x, place.y);
  } else {
    out = Point3DC(place.x + offset * std::sin(place.direction), place.y - offset * std::cos(place.direction));
  }
  out.SetZ(GetHeightAlong(distance, *chain[i], onSegment));
  out.SetSpatialReference(GetSpatialReference());
  return 0;
}

// Finds the foot as a distance first and computes the point from it, so height and spatial
// reference come out as in ComputePointAlongCurve. Without a foot, along and offset are NaN.
HRESULT CurveC::ProjectPointToCurve(const Point3DC& point, Point3DC& foot, double& along, double& offset, ProjectionT,
                                    ExtensionT extension) const {
  const double x = point.GetX(), y = point.GetY();
  const bool usable = point.HasPlan() && !IsEmpty() && !std::isnan(GetLength());
  foot = Point3DC();
  along = offset = NaN();
  if (!usable) return -1;

  const ChainT chain = GetChain();
  const double from = ExtendsBefore(extension) ? -ENDLESS : -JOINT;
  // This bound is measured on the last segment, not from the start of the curve.
  const double to = ExtendsAfter(extension) ? ENDLESS : chain.back()->GetPlanLength() + JOINT;
  // No place of a segment is further from the middle of its ends than its length, so with that
  // middle 50 away and a length of 20 nothing comes nearer than 30.
  const auto least = [&](const SegmentC& s) {  // distance that no place of the segment comes below
    const double middleX = std::midpoint(s.m_from.GetX(), s.m_to.GetX()),
                 middleY = std::midpoint(s.m_from.GetY(), s.m_to.GetY());
    return std::hypot(middleX - x, middleY - y) - s.GetPlanLength();
  };
  double limit = ENDLESS;  // the foot is no further away; most segments needn't be solved then
  if (chain.size() > 2) {
    // The segment with the lowest bound is solved first, and its offset plus JOINT caps the
    // search. If it has no foot, the limit stays open and no segment is skipped.
    const auto* near = *std::min_element(chain.begin(), chain.end(),
                                         [&](const SegmentC* a, const SegmentC* b) { return least(*a) < least(*b); });
    double a, q;
    if (near->FindFoot(x, y, {0, near->GetPlanLength()}, a, q)) limit = std::abs(q) + JOINT;
  }
  const bool found = FindChainFoot(
      chain.size(), x, y, from, to, [&](size_t i) { return chain[i]->GetPlanLength(); },
      [&](size_t i, double first, double last, double& a, double& q) {
        // The bound holds for places on the segment itself, so an extended one is solved
        // regardless of it.
        const bool isExtended = std::isinf(first) || std::isinf(last);
        return (isExtended || least(*chain[i]) <= limit) && chain[i]->FindFoot(x, y, {first, last}, a, q);
      },
      [&](size_t i, double& jointX, double& jointY, double& before, double& after) {
        // At a corner the nearest place can be the joint itself, with no perpendicular foot on
        // either side. A gap between segments or an upright neighbour makes no joint.
        if (MAT::GetPlanDistance(point, chain[i]->m_to) > limit || !SamePlace(chain[i]->m_to, chain[i + 1]->m_from))
          return false;
        const auto end = chain[i]->PlaceAt(chain[i]->GetPlanLength());
        jointX = end.x, jointY = end.y, before = end.direction, after = chain[i + 1]->PlaceAt(0).direction;
        return !std::isnan(before + after);
      },
      along, offset);
  if (!found) return along = offset = NaN(), -1;
  return ComputePointAlongCurve(along, 0, foot, eProjAlongCurve, extension);
}

// The extension applies to both curves, and the crossings come out in order along this one.
// Finding none counts as failure.
HRESULT CurveC::Intersect(const CurveC& other, Point3DCollectionC& out, ExtensionT extension) const {
  out.Clear();
  if (IsEmpty() || other.IsEmpty() || std::isnan(GetLength() + other.GetLength())) return -1;
  const auto piecesOf = [&](const CurveC& curve) {
    std::vector<PieceT> pieces;
    const ChainT chain = curve.GetChain();
    // Piece distances run on from one segment to the next, so crossings on different segments can
    // be sorted together.
    double start = 0;
    for (size_t i = 0; i < chain.size(); ++i) {
      chain[i]->AppendPieces(pieces, start, i == 0 && ExtendsBefore(extension),
                             i + 1 == chain.size() && ExtendsAfter(extension));
      start += chain[i]->GetPlanLength();
    }
    return pieces;
  };
  const auto mine = piecesOf(*this), theirs = piecesOf(other);
  std::vector<double> along;
  for (const PieceT& a : mine)
    for (const PieceT& b : theirs) IntersectPieces(a, b, along);
  std::sort(along.begin(), along.end());

  double last = -ENDLESS;
  Point3DC point, first;
  for (double distance : along) {
    if (distance - last <= 2 * JOINT) continue;  // the joint of two segments is one crossing
    if (ComputePointAlongCurve(distance, 0, point, eProjAlongCurve, extension) != 0) continue;
    // On a closed curve a crossing at the start is met again at the full length and must not be
    // added twice.
    const bool again =
        out.GetPointCount() > 0 && distance >= GetLength() - JOINT && SamePlace(point, first);  // end of a closed curve
    if (out.GetPointCount() == 0) first = point;
    if (!again) out.AddPoints(1, &point);
    last = distance;
  }
  return out.GetPointCount() > 0 ? 0 : -1;
}

HRESULT CurveC::GetClosestDistance(const Point3DC& point, double& distance, DistanceModeT mode) const {
  // fmin passes over NaN, so the first real distance replaces this value, and NaN at the end means
  // that nothing was measured.
  distance = NaN();
  if (!point.HasPlan() || IsEmpty() || std::isnan(GetLength())) return -1;
  for (const SegmentC* s : GetChain()) {
    double along, offset;
    if (mode == e3D) {
      distance = std::fmin(distance, s->GetDistance3D(point));
    } else {
      distance =
          std::fmin(distance, std::fmin(MAT::GetPlanDistance(point, s->m_from), MAT::GetPlanDistance(point, s->m_to)));
      if (s->FindFoot(point.GetX(), point.GetY(), {0, s->GetPlanLength()}, along, offset))
        distance = std::fmin(distance, std::abs(offset));
    }
  }
  return std::isnan(distance) ? -1 : 0;
}

HRESULT CurveC::GetExtent(ExtentC& extent) const {
  extent = ExtentC();
  if (IsEmpty()) return -1;
  for (const SegmentC* s : GetChain()) s->AddTo(extent);
  return 0;
}

HRESULT CurveC::Densify(double sagitta, Point3DCollectionC& out, int maxPoints) const {
  out.Clear();
  if (IsEmpty() || !(sagitta > 0) || std::isnan(GetLength())) return -1;
  // Gathered apart from out, which stays empty when maxPoints is exceeded.
  std::vector<Point3DC> points;
  double start = 0;
  for (const SegmentC* s : GetChain()) {
    const double length = s->GetPlanLength();
    const auto addEnd = [&](Point3DC end, double distance) {
      // An upright line has zero plan length, so both of its ends share one distance; each keeps
      // its own height.
      const double height = length > 0 ? GetHeightAlong(start + distance, *s, distance) : NaN();
      if (!std::isnan(height)) end.SetZ(height);  // a profile counts more than the height of the end
      points.push_back(end);
    };
    // A joint is written once; a gap between segments gives both its sides.
    if (points.empty() || !SamePlace(points.back(), s->m_from)) addEnd(s->m_from, 0);
    const double chords = s->CountChords(sagitta);
    // Compared as a double, before int(chords): a tiny sagitta can ask for more chords than an int
    // holds.
    if (!(double(points.size()) + chords <= maxPoints)) return -1;
    std::vector<double> inner;
    s->AppendJoints(int(chords), inner);
    for (double distance : inner) {
      const auto place = s->PlaceAt(distance);
      points.emplace_back(place.x, place.y, GetHeightAlong(start + distance, *s, distance));
    }
    addEnd(s->m_to, length);
    start += length;
  }
  return out.AddPoints(int(points.size()), points.data());
}
}
