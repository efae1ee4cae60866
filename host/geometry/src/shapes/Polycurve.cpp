// Curves made of segments: paths, polylines, areas.
#include "persist/Bytes.h"
#include "shapes/Piece.h"

namespace GMP {
namespace {
using SegmentsT = std::vector<OwnPtrT<SegmentC>>;

// Stops at the first segment that fails and leaves changed partly mapped, so callers take it over
// on 0 alone.
HRESULT MapAll(const SegmentsT& segments, const std::function<bool(Point3DC&)>& map, SegmentsT& changed) {
  changed = segments;
  return std::all_of(changed.begin(), changed.end(), [&](auto& s) { return s->MapPoints(map) == 0; }) ? 0 : -1;
}
// An empty list connects to anything. SegmentC gives null ends for an empty segment, so next must
// not be empty.
bool Connects(const SegmentsT& segments, const SegmentC& next) {
  return segments.empty() || SamePlace(*segments.back()->GetToPoint(), *next.GetFromPoint());
}
}

GeometryBaseC::TypeT PathC::GetGeometryType() const { return GT_Path; }
GeometryBaseC* PathC::CloneRaw() const { return new PathC(*this); }
void PathC::SetEmpty() { m_segments.clear(); }
// Refuses a segment that would leave a gap. The path stores a clone and takes the first segment's
// spatial reference if it has none of its own.
HRESULT PathC::AddSegment(const SegmentC& segment) {
  if (segment.IsEmpty() || !Connects(m_segments, segment)) return -1;
  if (m_segments.empty() && !GetSpatialReference()) SetSpatialReference(segment.GetSpatialReference());
  m_segments.push_back(PtrCast<SegmentC>(segment.Clone()));
  return 0;
}
int PathC::GetSegmentCount() const { return int(m_segments.size()); }
HRESULT PathC::GetSegment(int i, Ptr<SegmentC>& out) const {
  out.Reset();
  if (i < 0 || i >= GetSegmentCount()) return -1;
  out = m_segments[i];
  return 0;
}
HRESULT PathC::MapPoints(const std::function<bool(Point3DC&)>& map) {
  SegmentsT changed;
  if (MapAll(m_segments, map, changed) != 0) return -1;
  m_segments = std::move(changed);
  return 0;
}
// The chain borrows raw pointers, so it must not outlive the segments.
CurveC::ChainT PathC::GetChain() const {
  ChainT chain;
  chain.reserve(m_segments.size());
  for (const auto& s : m_segments)
    if (!s->IsEmpty()) chain.push_back(s.p);
  return chain;
}
void PathC::WriteData(ByteWriterC& out) const {
  out.Put(uint32_t(m_segments.size()));
  for (const auto& s : m_segments) out.PutShape(*s);
}
// Appends to the list and keeps what it has read when a later segment fails, so after false the
// path may be partly filled.
bool PathC::ReadData(ByteReaderC& in) {
  uint32_t n;
  constexpr size_t leastBytes = 6;  // type, reference, "holds something"
  if (!in.GetCount(n, leastBytes)) return false;
  for (; n > 0; --n) {
    auto segment = PtrCast<SegmentC>(in.GetShape());
    if (!segment) return false;
    m_segments.push_back(segment);
  }
  return true;
}

GeometryBaseC::TypeT PolycurveC::GetGeometryType() const { return GT_Unknown; }
GeometryBaseC* PolycurveC::CloneRaw() const { return new PolycurveC(*this); }
void PolycurveC::SetEmpty() { m_paths.clear(); }

CurveC::ChainT PolycurveC::GetChain() const {
  ChainT chain;
  for (const auto& path : m_paths) {
    const ChainT part = path->GetChain();
    chain.insert(chain.end(), part.begin(), part.end());
  }
  return chain;
}
// Turns a segment number that runs through the whole curve into a path and an index within it.
// With paths of 3 and 2 segments, number 4 is not below 3, becomes 1 and is found in path 1. The
// subtraction must come before ++path, as it needs the size of the path just passed.
bool PolycurveC::FindPath(int segment, size_t& path, size_t& index) const {
  if (segment < 0) return false;
  index = size_t(segment);
  for (path = 0; path < m_paths.size(); index -= m_paths[path]->m_segments.size(), ++path)
    if (index < m_paths[path]->m_segments.size()) return true;
  return false;
}
int PolycurveC::GetSegmentCount() const {
  return std::accumulate(m_paths.begin(), m_paths.end(), 0,
                         [](int n, const auto& path) { return n + path->GetSegmentCount(); });
}
HRESULT PolycurveC::GetSegment(int i, Ptr<SegmentC>& out) const {
  size_t path, index;
  out.Reset();
  return FindPath(i, path, index) ? m_paths[path]->GetSegment(int(index), out) : -1;
}
HRESULT PolycurveC::AddSegment(const SegmentC& segment) {
  if (segment.IsEmpty()) return -1;
  // A gap starts a new path, so the AddSegment of the last path finds its segment connecting.
  if (m_paths.empty() || !Connects(m_paths.back()->m_segments, segment)) m_paths.push_back(MakePtr<PathC>());
  if (GetSegmentCount() == 0 && !GetSpatialReference()) SetSpatialReference(segment.GetSpatialReference());
  return m_paths.back()->AddSegment(segment);
}
// Replaces one path by as many as its segments now need, cutting where two neighbours do not meet.
// Segments a, b, c without b become the paths a and c if these do not touch. An empty list just
// drops the path.
void PolycurveC::SplitPath(size_t path, SegmentsT segments) {
  m_paths.erase(m_paths.begin() + path);
  SegmentsT part;
  const auto close = [&] {
    if (part.empty()) return;
    auto made = MakePtr<PathC>();
    // Reads the reference before the swap, which empties part for the next run.
    made->SetSpatialReference(part.front()->GetSpatialReference());
    made->m_segments.swap(part);
    m_paths.insert(m_paths.begin() + path++, made);
  };
  for (auto& s : segments) {
    if (!Connects(part, *s)) close();
    part.push_back(std::move(s));
  }
  close();
}
HRESULT PolycurveC::InsertSegment(int i, const SegmentC& segment) {
  if (segment.IsEmpty()) return -1;
  if (i == GetSegmentCount()) return AddSegment(segment);
  size_t path, index;
  if (!FindPath(i, path, index)) return -1;
  // The list is moved out first because SplitPath erases the path that held it.
  SegmentsT segments = std::move(m_paths[path]->m_segments);
  // The new segment joins the path that holds number i, even where it would fit the end of the
  // path before.
  segments.insert(segments.begin() + index, PtrCast<SegmentC>(segment.Clone()));
  SplitPath(path, std::move(segments));
  return 0;
}
HRESULT PolycurveC::RemoveSegment(int i) {
  size_t path, index;
  if (!FindPath(i, path, index)) return -1;
  SegmentsT segments = std::move(m_paths[path]->m_segments);
  segments.erase(segments.begin() + index);
  SplitPath(path, std::move(segments));
  return 0;
}
int PolycurveC::GetPathCount() const { return int(m_paths.size()); }
HRESULT PolycurveC::GetPath(int i, Ptr<PathC>& out) const {
  out.Reset();
  if (i < 0 || i >= GetPathCount()) return -1;
  out = m_paths[i];
  return 0;
}
HRESULT PolycurveC::AddPath(const PathC& path) {
  if (path.IsEmpty()) return -1;
  if (m_paths.empty() && !GetSpatialReference()) SetSpatialReference(path.GetSpatialReference());
  m_paths.push_back(PtrCast<PathC>(path.Clone()));
  return 0;
}
HRESULT PolycurveC::SetPath(int i, const PathC& path) {
  if (i < 0 || i >= GetPathCount() || path.IsEmpty()) return -1;
  m_paths[i] = PtrCast<PathC>(path.Clone());
  return 0;
}

bool PolycurveC::IsClosed() const {
  const Point3DC *from = GetFromPoint(), *to = GetToPoint();
  // A shared ID closes the curve even if the coordinates differ; 0 does not count as an ID.
  return from && ((from->GetID() != 0 && from->GetID() == to->GetID()) || SamePlace(*from, *to));
}
// A path that closes by itself is a ring; the open ones are strung together in their order as one
// more ring at the end. A circle and a square drawn as two open paths give two rings.
std::vector<CurveC::ChainT> PolycurveC::GetRings() const {
  std::vector<ChainT> rings;
  ChainT open;
  for (const auto& path : m_paths) {
    const ChainT part = path->GetChain();
    if (part.empty()) continue;
    if (SamePlace(part.front()->m_from, part.back()->m_to))
      rings.push_back(part);
    else
      open.insert(open.end(), part.begin(), part.end());
  }
  if (!open.empty()) rings.push_back(open);
  return rings;
}
bool PolycurveC::Contains(const VertexC& v) const {
  if (!v.HasPlan()) return false;
  int count = 0;
  for (const ChainT& ring : GetRings())
    for (size_t i = 0; i < ring.size(); ++i) {
      // The edge from one end to the next start closes gaps between open paths; the modulo leads
      // the last segment back to the first.
      const VertexC &end = ring[i]->m_to, &next = ring[(i + 1) % ring.size()]->m_from;
      count += ring[i]->CountCrossings(v.GetX(), v.GetY()) +
               EdgeCrossesRay(end.GetX(), end.GetY(), next.GetX(), next.GetY(), v.GetX(), v.GetY());
    }
  // Odd means inside: a point in a hole crosses the hole's ring once and the outer ring once,
  // which makes 2, so it is outside.
  return count % 2 == 1;
}
HRESULT PolycurveC::MapPoints(const std::function<bool(Point3DC&)>& map) {
  // Maps all paths before it changes one, so a failure in the last leaves the first as it was.
  std::vector<SegmentsT> changed(m_paths.size());
  for (size_t i = 0; i < m_paths.size(); ++i)
    if (MapAll(m_paths[i]->m_segments, map, changed[i]) != 0) return -1;
  for (size_t i = 0; i < m_paths.size(); ++i) m_paths[i]->m_segments = std::move(changed[i]);
  return 0;
}
void PolycurveC::WriteData(ByteWriterC& out) const {
  out.Put(uint32_t(m_paths.size()));
  for (const auto& path : m_paths) out.PutShape(*path);
}
bool PolycurveC::ReadData(ByteReaderC& in) {
  uint32_t n;
  constexpr size_t leastBytes = 6;
  if (!in.GetCount(n, leastBytes)) return false;
  for (; n > 0; --n) {
    auto path = PtrCast<PathC>(in.GetShape());
    if (!path) return false;
    m_paths.push_back(path);
  }
  return true;
}

Polyline2DC::Polyline2DC() = default;
Polyline2DC::Polyline2DC(const Polyline3DC& line) : PolycurveC(line) {}
GeometryBaseC::TypeT Polyline2DC::GetGeometryType() const { return GT_Polyline2D; }
GeometryBaseC* Polyline2DC::CloneRaw() const { return new Polyline2DC(*this); }
double Polyline2DC::GetArea() const {
  if (GetSegmentCount() < 2 && !(GetSegmentCount() == 1 && IsClosed())) return 0;  // a full circle is one segment
  double area = 0;
  const VertexC origin = *GetFromPoint();  // keeps the products small
  for (const ChainT& ring : GetRings())
    for (size_t i = 0; i < ring.size(); ++i) {
      const VertexC &a = ring[i]->m_from, &b = ring[i]->m_to, &next = ring[(i + 1) % ring.size()]->m_from;
      const auto triangle = [&](const VertexC& p, const VertexC& q) {
        return ((p.GetX() - origin.GetX()) * (q.GetY() - origin.GetY()) -
                (q.GetX() - origin.GetX()) * (p.GetY() - origin.GetY())) /
               2;
      };
      // Signed areas: the chord, the gap to the next segment and the bulge between chord and
      // curve. For a unit square seen from its first corner the chords add 0, 0.5, 0.5 and 0. A
      // ring that runs the other way round is subtracted, as abs comes after the sum.
      area += triangle(a, b) + triangle(b, next) + ring[i]->GetAreaBesideChord();
    }
  return std::abs(area);
}

GeometryBaseC::TypeT Area2DC::GetGeometryType() const { return GT_Area2D; }
GeometryBaseC* Area2DC::CloneRaw() const { return new Area2DC(*this); }

// The methods below use m_profile without a null test; it is made here, and ReadData replaces it
// with nothing but a profile it could read.
Polyline3DC::Polyline3DC() : m_profile(MakePtr<Polyline2DC>()) {}
GeometryBaseC::TypeT Polyline3DC::GetGeometryType() const { return GT_Polyline3D; }
GeometryBaseC* Polyline3DC::CloneRaw() const { return new Polyline3DC(*this); }
void Polyline3DC::SetEmpty() {
  PolycurveC::SetEmpty();
  m_profile->SetEmpty();
}
Polyline2DC* Polyline3DC::GetProfile() { return m_profile.p; }
const Polyline2DC* Polyline3DC::GetProfile() const { return m_profile.p; }

double Polyline3DC::GetHeightAlong(double distance, const SegmentC& segment, double onSegment) const {
  if (m_profile->IsEmpty()) return PolycurveC::GetHeightAlong(distance, segment, onSegment);
  const int count = m_profile->GetSegmentCount();
  Ptr<SegmentC> part;
  double height;
  for (int i = 0; i < count; ++i)
    if (m_profile->GetSegment(i, part) == 0 && part->GetHeightAtStation(distance, height) == 0) return height;
  const bool before = distance < m_profile->GetFromPoint()->GetX();
  m_profile->GetSegment(before ? 0 : count - 1, part);
  const bool outsideLine =
      distance < 0 || distance > GetLength();  // an extension goes on with the grade, a profile that is too short ends
  return outsideLine && part->GetHeightAtStation(distance, height, before ? eExtendBefore : eExtendAfter) == 0 ? height
                                                                                                               : NaN();
}
HRESULT Polyline3DC::Transform(const TransformationC& motion) {
  if (m_profile->IsEmpty()) return PolycurveC::Transform(motion);
  // With a profile the heights live there, so the plan takes the motion and the profile the
  // vertical shift alone. A tilt would mix plan and height, which the profile cannot express.
  if (!motion.IsAboutVertical() || PolycurveC::Transform(motion) != 0) return -1;
  TransformationC lift;
  lift.SetTranslation(0, motion.GetTranslation().z);
  return m_profile->Transform(lift);
}
void Polyline3DC::WriteData(ByteWriterC& out) const {
  PolycurveC::WriteData(out);
  // Written even when empty, since ReadData fails without it.
  out.PutShape(*m_profile);
}
bool Polyline3DC::ReadData(ByteReaderC& in) {
  if (!PolycurveC::ReadData(in)) return false;
  auto profile = PtrCast<Polyline2DC>(in.GetShape());
  if (!profile) return false;
  m_profile = profile;
  return true;
}
}
