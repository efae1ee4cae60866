/*
 * A curve of straight chords through a start, a list of inner points and an end. Node gives the
 * three one numbering, and the other methods walk over its neighbouring pairs. Distances are plan
 * lengths added up chord by chord, and FindChord turns such a distance into a chord and the rest
 * along it. Points may repeat, so code that needs a direction has to pass over chords without
 * length.
 */
#include "persist/Bytes.h"
#include "shapes/Piece.h"

namespace GMP {
GeometryBaseC::TypeT MultipointCurveC::GetGeometryType() const { return GT_MultipointCurve; }
GeometryBaseC* MultipointCurveC::CloneRaw() const { return new MultipointCurveC(*this); }
void MultipointCurveC::SetEmpty() {
  SegmentC::SetEmpty();
  m_inner.clear();
}
// The start point also decides the spatial reference of the whole curve; SetToPoint leaves that
// alone.
void MultipointCurveC::SetFromPoint(const Point3DC& point) {
  m_from = point;
  SetSpatialReference(point.GetSpatialReference());
}
void MultipointCurveC::SetToPoint(const Point3DC& point) { m_to = point; }
// All points are checked before the first is added, so a refused call changes nothing. A null
// pointer is fine when n is 0.
HRESULT MultipointCurveC::AddPoints(int n, const Point3DC* points) {
  if (n < 0 || (n > 0 && !points) || !std::all_of(points, points + n, [](const Point3DC& p) { return p.HasPlan(); }))
    return -1;
  m_inner.insert(m_inner.end(), points, points + n);
  return 0;
}
int MultipointCurveC::GetPointCount() const { return int(m_inner.size()); }
HRESULT MultipointCurveC::GetPoint(int i, Point3DC& out) const {
  if (i < 0 || i >= GetPointCount()) return out.SetEmpty(), -1;
  out = m_inner[i];
  return 0;
}
// Index 0 is the start, 1 to the number of inner points are those, and anything above gives the
// end. With two inner points the end is node 3.
const Point3DC& MultipointCurveC::Node(size_t i) const {
  return i == 0 ? m_from : i <= m_inner.size() ? m_inner[i - 1] : m_to;
}

HRESULT MultipointCurveC::GetHeightAtStation(double x, double& y, ExtensionT extension) const {
  y = NaN();
  if (IsEmpty()) return -1;
  const size_t last = NodeCount() - 1;
  // Where the curve passes a station more than once, the earliest chord that answers wins.
  for (size_t i = 0; i < last; ++i) {
    const LineC chord(Node(i), Node(i + 1));
    if (chord.GetHeightAtStation(x, y) == 0) return 0;
  }
  // Extensions continue the outermost chords alone and are tried after all the chords themselves,
  // so a height on the curve goes before an extended one.
  const LineC first(Node(0), Node(1)), end(Node(last - 1), Node(last));
  const bool before = extension == eExtendBoth || extension == eExtendBefore,
             after = extension == eExtendBoth || extension == eExtendAfter;
  if (before && first.GetHeightAtStation(x, y, eExtendBefore) == 0) return 0;
  return after ? end.GetHeightAtStation(x, y, eExtendAfter) : -1;
}
HRESULT MultipointCurveC::MapPoints(const std::function<bool(Point3DC&)>& map) {
  // The map works on a copy, and this curve changes only when every point has been mapped and
  // still has a place in plan.
  MultipointCurveC changed(*this);
  if (!MapEnds(map, changed.m_from, changed.m_to)) return -1;
  for (Point3DC& point : changed.m_inner)
    if (!map(point) || !point.HasPlan()) return -1;
  if (!changed.m_from.HasPlan() || !changed.m_to.HasPlan()) return -1;
  *this = changed;
  return 0;
}

double MultipointCurveC::GetPlanLength() const {
  double length = 0;
  for (size_t i = 0; i + 1 < NodeCount(); ++i) length += MAT::GetPlanDistance(Node(i), Node(i + 1));
  return length;
}
// Reduces `distance` to the rest along the chord it returns. With chords of 10 and 5, a distance
// of 12 gives chord 1 and 2. Exactly 10 stays on chord 0. The search stops at the last chord, so a
// distance beyond the end runs past it, and a negative one stays on the first.
size_t MultipointCurveC::FindChord(double& distance) const {
  size_t i = 0;
  for (double l; i + 2 < NodeCount() && distance > (l = MAT::GetPlanDistance(Node(i), Node(i + 1))); ++i) distance -= l;
  // Going back a chord has to give its length back to the distance, or the place would jump.
  while (i > 0 && SamePlace(Node(i), Node(i + 1)))
    distance += MAT::GetPlanDistance(Node(i - 1), Node(i)), --i;  // a repeated point has no direction
  return i;
}
SegmentC::PlaceT MultipointCurveC::PlaceAt(double distance) const {
  const size_t i = FindChord(distance);
  const VertexC &a = Node(i), &b = Node(i + 1);
  const double direction = std::atan2(b.GetY() - a.GetY(), b.GetX() - a.GetX());
  return {a.GetX() + distance * std::cos(direction), a.GetY() + distance * std::sin(direction), direction};
}
double MultipointCurveC::GetHeightAt(double distance) const {
  const size_t i = FindChord(distance);
  const double length = MAT::GetPlanDistance(Node(i), Node(i + 1));
  // A chord without length has no share to interpolate by and gives the height of its first point.
  // Past the ends the slope of the outer chord continues.
  return length > 0 ? std::lerp(Node(i).GetZ(), Node(i + 1).GetZ(), distance / length) : Node(i).GetZ();
}
// Describes the chords to FindChainFoot, which picks the nearest foot or corner among them.
bool MultipointCurveC::FindFoot(double x, double y, RangeT range, double& along, double& offset) const {
  const auto length = [&](size_t i) { return MAT::GetPlanDistance(Node(i), Node(i + 1)); };
  const size_t chords = NodeCount() - 1;
  const double whole = GetPlanLength();
  // The upper limit counts along the whole curve, but FindChainFoot wants it from the start of the
  // last chord. With chords of 10 and 5, a limit of 14 becomes 4.
  return FindChainFoot(
      chords, x, y, range.from, range.to - whole + length(chords - 1), length,
      [&](size_t i, double from, double to, double& a, double& q) {
        const double dx = Node(i + 1).GetX() - Node(i).GetX(), dy = Node(i + 1).GetY() - Node(i).GetY(),
                     l = std::hypot(dx, dy);
        if (l == 0) return false;
        a = ((x - Node(i).GetX()) * dx + (y - Node(i).GetY()) * dy) / l;
        q = ((x - Node(i).GetX()) * dy - (y - Node(i).GetY()) * dx) / l;
        return from <= a && a <= to;
      },
      [&](size_t i, double& jointX, double& jointY, double& before, double& after) {
        const auto direction = [&](size_t k) {
          return std::atan2(Node(k + 1).GetY() - Node(k).GetY(), Node(k + 1).GetX() - Node(k).GetX());
        };
        // The direction before the corner comes from the last chord that has a length.
        size_t last = i;
        while (last > 0 && length(last) == 0) --last;  // repeated points
        jointX = Node(i + 1).GetX(), jointY = Node(i + 1).GetY(), before = direction(last), after = direction(i + 1);
        // No corner is reported while the next chord has no length. The last of the repeated
        // points then reports it, so that one place yields one corner.
        return length(i + 1) > 0;
      },
      along, offset);
}
void MultipointCurveC::AppendPieces(std::vector<PieceT>& pieces, double start, bool before, bool after) const {
  const size_t chords = NodeCount() - 1;
  for (size_t i = 0; i < chords; ++i) {
    const VertexC &a = Node(i), &b = Node(i + 1);
    const double length = MAT::GetPlanDistance(a, b);
    if (length > 0)
      pieces.push_back({PieceT::Line, start, before && i == 0 ? -ENDLESS : -JOINT,
                        after && i + 1 == chords ? ENDLESS : length + JOINT, a.GetX(), a.GetY(),
                        std::atan2(b.GetY() - a.GetY(), b.GetX() - a.GetX())});
    start += length;
  }
}
// Distances of the inner points alone, without the curve's ends: chords of 10, 5 and 7 give 10 and
// 15.
void MultipointCurveC::AppendJoints(int, std::vector<double>& distances) const {
  double distance = 0;
  for (size_t i = 0; i + 2 < NodeCount(); ++i)
    distances.push_back(distance += MAT::GetPlanDistance(Node(i), Node(i + 1)));
}
void MultipointCurveC::AddTo(ExtentC& extent) const {
  for (size_t i = 0; i < NodeCount(); ++i) extent.Add(Node(i));
}
double MultipointCurveC::GetDistance3D(const VertexC& v) const {
  double distance = NaN(), chord;
  for (size_t i = 0; i + 1 < NodeCount(); ++i)
    if (LineC(Node(i), Node(i + 1)).GetClosestDistance(v, chord, e3D) == 0) distance = std::fmin(distance, chord);
  return distance;
}
int MultipointCurveC::CountCrossings(double x, double y) const {
  int count = 0;
  for (size_t i = 0; i + 1 < NodeCount(); ++i)
    count += EdgeCrossesRay(Node(i).GetX(), Node(i).GetY(), Node(i + 1).GetX(), Node(i + 1).GetY(), x, y);
  return count;
}
// Signed area between the curve and the straight from its start to its end, positive where the
// curve runs counterclockwise. Coordinates are taken from the start, so the closing edge adds
// nothing. The nodes (0, 0), (4, 0), (4, 3) give 6.
double MultipointCurveC::GetAreaBesideChord() const {
  double area = 0;
  for (size_t i = 0; i + 1 < NodeCount(); ++i)
    area += ((Node(i).GetX() - m_from.GetX()) * (Node(i + 1).GetY() - m_from.GetY()) -
             (Node(i + 1).GetX() - m_from.GetX()) * (Node(i).GetY() - m_from.GetY())) /
            2;
  return area;
}
HRESULT MultipointCurveC::Turn() {
  std::swap(m_from, m_to);
  std::reverse(m_inner.begin(), m_inner.end());
  return 0;
}

void MultipointCurveC::WriteData(ByteWriterC& out) const {
  // The count includes both ends, and ReadData expects at least these two.
  out.Put(uint32_t(NodeCount()));
  for (size_t i = 0; i < NodeCount(); ++i) out.Put(Node(i));
}
bool MultipointCurveC::ReadData(ByteReaderC& in) {
  // Size of one stored point, three coordinates and a 32-bit integer, handed to GetCount together
  // with the number.
  constexpr size_t bytesEach = 3 * sizeof(double) + sizeof(int32_t);
  uint32_t n;
  if (!in.GetCount(n, bytesEach) || n < 2) return false;
  std::vector<Point3DC> points;  // grows with what really comes
  for (; n > 0; --n) {
    Point3DC& point = points.emplace_back();
    if (!in.Get(static_cast<VertexC&>(point)) || !point.HasPlan()) return false;
    point.SetSpatialReference(GetSpatialReference());
  }
  // The curve takes over the points after all have been read, so a failed read leaves its nodes as
  // they were.
  m_from = points.front();
  m_to = points.back();
  m_inner.assign(points.begin() + 1, points.end() - 1);
  return true;
}
}
