// What segments have in common, and the numerical way for those without a closed formula.
#include "persist/Bytes.h"
#include "shapes/Piece.h"

namespace GMP {
bool SegmentC::IsEmpty() const { return !m_from.HasPlan() || !m_to.HasPlan(); }
void SegmentC::SetEmpty() { m_from.SetEmpty(), m_to.SetEmpty(); }
double SegmentC::GetLength() const { return IsEmpty() ? 0 : IsGeographic() ? NaN() : GetPlanLength(); }
const Point3DC* SegmentC::GetFromPoint() const { return IsEmpty() ? nullptr : &m_from; }
const Point3DC* SegmentC::GetToPoint() const { return IsEmpty() ? nullptr : &m_to; }
HRESULT SegmentC::GetHeightAtStation(double, double& y, ExtensionT) const { return y = NaN(), -1; }
HRESULT SegmentC::Reverse() { return IsEmpty() ? -1 : Turn(); }

bool SegmentC::IsGeographic() const {
  const auto geographic = [](const Point3DC& p) {
    return p.GetSpatialReference() && p.GetSpatialReference()->GetType() == SpatialReferenceC::SRT_Geographic;
  };
  return geographic(m_from) || geographic(m_to);
}
HRESULT SegmentC::SetEnds(const Point3DC& from, const Point3DC& to) {
  if (!from.HasPlan() || !to.HasPlan()) return SetEmpty(), -1;
  const Point3DC end = to;  // both may be this segment's own points
  m_from = from;
  m_to = end;
  // Runs after both ends are set, as IsGeographic reads them. The from point's reference wins,
  // unless it has none and the to point is geographic.
  SetSpatialReference(IsGeographic() && !m_from.GetSpatialReference() ? m_to.GetSpatialReference()
                                                                      : m_from.GetSpatialReference());
  return 0;
}
bool SegmentC::MapEnds(const std::function<bool(Point3DC&)>& map, Point3DC& from, Point3DC& to) const {
  from = m_from, to = m_to;
  return !IsEmpty() && map(from) && map(to);
}

double SegmentC::GetHeightAt(double distance) const {
  const double length = GetPlanLength();
  // Distances outside the segment extrapolate: heights 10 and 20 over a length of 50 give 14 at 20
  // and 22 at 60. A segment of no length has its start height.
  return length > 0 ? std::lerp(m_from.GetZ(), m_to.GetZ(), distance / length) : m_from.GetZ();
}

namespace {
constexpr int SAMPLES = 24;  // of a segment for its distance in space
}

// Plan length covered by one unit of distance on the extension beyond an end; end 0 means the
// start. If 1000 units lead 500 away, it is 0.5.
double SegmentC::GetUnitOutside(double end) const {
  constexpr double far = 1000;
  const PlaceT p = PlaceAt(end), further = PlaceAt(end > 0 ? end + far : -far);
  return std::hypot(further.x - p.x, further.y - p.y) / far;
}

// A foot is where "tangent times difference" is zero.
bool SegmentC::FindFoot(double x, double y, RangeT range, double& along, double& offset) const {
  const double length = GetPlanLength();
  bool found = false;
  // Positive while the foot lies ahead in the direction of the curve, negative once it is passed;
  // the search below looks for the change of sign.
  const auto beforeFoot = [&](double distance) {
    const PlaceT p = PlaceAt(distance);
    return (x - p.x) * std::cos(p.direction) + (y - p.y) * std::sin(p.direction);
  };
  const auto take = [&](double distance) {
    if (distance < range.from || distance > range.to) return;
    const PlaceT p = PlaceAt(distance);
    // Positive to the right: heading along x, a point at y -1 has q = 1.
    const double q = (x - p.x) * std::sin(p.direction) - (y - p.y) * std::cos(p.direction);
    if (found && std::abs(q) >= std::abs(offset)) return;
    found = true, along = distance, offset = q;
  };
  const double atStart = beforeFoot(0), atEnd = beforeFoot(length);
  // The more a curve turns, the finer a ripple has its distance from a point.
  const double turn = std::abs(PlaceAt(length).direction - PlaceAt(0).direction);
  // A quarter turn gives 4 + 15 = 19 samples; the cap keeps it to 64.
  const int samples = 4 + int(std::min(10 * turn, 60.0));
  double last = atStart;
  for (int i = 1; i <= samples; ++i) {
    double low = length * (i - 1) / samples, high = length * i / samples, atLow = last, atHigh = beforeFoot(high);
    last = atHigh;
    if ((atLow < 0) == (atHigh < 0)) continue;
    double middle = low;
    for (int round = 0; round < 80 && high - low > 1e-11 * length;
         ++round) {  // false position, halving where it creeps
      // With 4 at low 0 and -1 at high 10 the guess is 8. The new value then replaces the end of
      // the same sign, so the sign change stays between low and high.
      const double guess = round % 3 == 2 ? (low + high) / 2 : low + (high - low) * atLow / (atLow - atHigh);
      middle = std::clamp(guess, low, high);
      const double value = beforeFoot(middle);
      if (std::abs(value) < 1e-9) break;
      ((value < 0) == (atLow < 0) ? (low = middle, atLow) : (high = middle, atHigh)) = value;
    }
    take(middle);
  }
  // The extension is taken as straight, so one division finds the foot: 5 past the end at 0.5 per
  // unit is length + 10. take drops it if range excludes it.
  if (atStart <= 0) take(atStart / GetUnitOutside(0));
  if (atEnd >= 0) take(length + atEnd / GetUnitOutside(length));
  return found;
}

void SegmentC::AppendPieces(std::vector<PieceT>& pieces, double start, bool before, bool after) const {
  const double length = GetPlanLength();
  const auto extension = [&](double distance, double from, double to) {
    const PlaceT p = PlaceAt(distance);
    PieceT line{PieceT::Line, start + distance, from, to, p.x, p.y, p.direction};
    line.perUnit = GetUnitOutside(distance);
    pieces.push_back(line);
  };
  if (before) extension(0, -ENDLESS, 0);
  const double x = std::midpoint(m_from.GetX(), m_to.GetX()), y = std::midpoint(m_from.GetY(), m_to.GetY());
  PieceT free{PieceT::Free, start, 0, length, x, y, 0};
  // The piece points back at this segment, so it must not outlive it.
  free.segment = this;
  pieces.push_back(free);
  if (after) extension(length, 0, ENDLESS);
}

void SegmentC::AppendJoints(int chords, std::vector<double>& distances) const {
  // Inner points alone: 4 chords over 100 give 25, 50 and 75.
  for (int i = 1; i < chords; ++i) distances.push_back(GetPlanLength() * i / chords);
}

void SegmentC::AddTo(ExtentC& extent) const {
  extent.Add(m_from);
  extent.Add(m_to);
  // Between its ends the curve can reach an extreme x or y where it runs parallel to an axis, at a
  // multiple of a quarter turn.
  for (double distance : FindDirections(std::numbers::pi / 2)) {
    const PlaceT p = PlaceAt(distance);
    extent.Add(VertexC(p.x, p.y));
  }
}

std::vector<double> SegmentC::FindDirections(double step) const {
  const double length = GetPlanLength(), start = PlaceAt(0).direction, end = PlaceAt(length).direction;
  std::vector<double> distances;
  for (double target = std::ceil(std::min(start, end) / step) * step; target <= std::max(start, end); target += step) {
    double low = 0, high = length;
    for (int round = 0; round < 60; ++round) {
      const double middle = (low + high) / 2;
      ((PlaceAt(middle).direction < target) == (start < end) ? low : high) = middle;
    }
    distances.push_back((low + high) / 2);
  }
  // A falling direction meets the rising targets from the far end.
  if (start > end) std::reverse(distances.begin(), distances.end());
  return distances;
}

double SegmentC::GetDistance3D(const VertexC& v) const {
  const double length = GetPlanLength();
  const auto distanceAt = [&](double along) {
    const PlaceT p = PlaceAt(along);
    return std::hypot(p.x - v.GetX(), p.y - v.GetY(), GetHeightAt(along) - v.GetZ());
  };
  // Stops here when a height is missing, since comparisons with NaN would not lead to a minimum.
  if (std::isnan(distanceAt(0))) return NaN();
  int best = 0;
  for (int i = 1; i <= SAMPLES; ++i)
    if (distanceAt(length * i / SAMPLES) < distanceAt(length * best / SAMPLES)) best = i;
  // One sample to either side: best 7 searches from 6/24 to 8/24 of the length.
  double low = length * std::max(best - 1, 0) / SAMPLES, high = length * std::min(best + 1, SAMPLES) / SAMPLES;
  for (int round = 0; round < 45; ++round) {  // thirds: the distance has one minimum between neighbouring samples
    const double a = low + (high - low) / 3, b = high - (high - low) / 3;
    if (distanceAt(a) < distanceAt(b))
      high = b;
    else
      low = a;
  }
  return distanceAt((low + high) / 2);
}

int SegmentC::CountCrossings(double x, double y) const {
  const double length = GetPlanLength();
  std::vector<double> stops = FindDirections(std::numbers::pi);  // between them the curve only rises or only falls
  stops.insert(stops.begin(), 0);
  stops.push_back(length);
  const auto yAt = [&](size_t i) {
    // Takes the ends as stored, not computed, so that neighbouring segments agree on a shared
    // point.
    return i == 0 ? m_from.GetY() : i + 1 == stops.size() ? m_to.GetY() : PlaceAt(stops[i]).y;
  };
  int count = 0;
  for (size_t i = 0; i + 1 < stops.size(); ++i) {
    // A point level with y counts as below, so a curve that passes through the ray at a shared end
    // is counted once.
    const bool below = yAt(i) <= y;
    if (below == (yAt(i + 1) <= y)) continue;
    double low = stops[i], high = stops[i + 1];
    for (int round = 0; round < 60; ++round) {
      const double middle = (low + high) / 2;
      ((PlaceAt(middle).y <= y) == below ? low : high) = middle;
    }
    count += PlaceAt((low + high) / 2).x > x;
  }
  return count;
}

// Signed like the triangles in GetArea: the polygon starts and ends at m_from, so its closing edge
// is the chord.
double SegmentC::GetAreaBesideChord() const {
  const double length = GetPlanLength();
  const auto polygon = [&](int n) {
    double area = 0, lastX = 0, lastY = 0;
    for (int i = 1; i <= n; ++i) {
      const PlaceT p = PlaceAt(length * i / n);
      const double x = p.x - m_from.GetX(), y = p.y - m_from.GetY();
      area += (lastX * y - x * lastY) / 2;
      lastX = x, lastY = y;
    }
    return area;
  };
  constexpr int n = 64;
  // Halving the chords quarters the error: if polygon(n) is off by 4e and polygon(2 * n) by e, the
  // two cancel.
  return (4 * polygon(2 * n) - polygon(n)) /
         3;  // Richardson: the error of chords falls with the square of their length
}
}
