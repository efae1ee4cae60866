// Each change is made on a copy of the chain that replaces the line when everything has worked.
#include "geometry/Mat.h"
#include "gtk/reference/GTK_Corner.h"

namespace GTK {
using GMP::CircularArcC, GMP::LineC, GMP::Point3DC, GMP::SegmentC;

// Edits the chain of elements that forms a reference line: it appends, inserts, deletes, exchanges
// and shifts them sideways. The editing methods take the chain as parts from CopyParts, adapt what
// follows with MoveParts or FitPart, and hand the result to Replace, which checks it and only then
// exchanges m_elements. CreateOffsetLine builds its parts from newly computed joints but ends in
// Replace as well. The parts share their segments with the line, so a segment has to be cloned
// before it is altered. A result of 0 means success.
GtkReference2DC::GtkReference2DC(int type) : GtkReference2DC(type, false) {}
GtkReference2DC::GtkReference2DC(int type, bool isProfile) : GtkReferenceGeometryC(type, isProfile) {}

// Only the plan distance counts, so a step in height is accepted. The negated comparison also
// refuses a distance that is not a number. The first segment may start anywhere.
HRESULT GtkReference2DC::AddSegment(const SegmentC& segment) {
  if (segment.IsEmpty()) return 1;
  if (!IsEmpty()) {
    const Point3DC &end = *GetEndPoint(), &start = *segment.GetFromPoint();
    if (!(MAT::GetPlanDistance(start, end) <= TOLERANCE)) return 1;
  }
  return Append(segment);
}

// Works on clones, since Reverse changes the segment itself. A failure leaves the target empty,
// not half filled.
HRESULT GtkReference2DC::FillReversedPolyline(GMP::PolycurveC& line) const {
  line.SetEmpty();
  line.SetSpatialReference(GetSpatialReference());
  for (auto e = m_elements.rbegin(); e != m_elements.rend(); ++e) {
    const Ptr<SegmentC> segment = PtrCast<SegmentC>(e->segment->Clone());
    if (segment->Reverse() != 0 || line.AddSegment(*segment) != 0) return line.SetEmpty(), 1;
  }
  return 0;
}

std::vector<GtkReference2DC::PartS> GtkReference2DC::CopyParts() const {
  std::vector<PartS> parts;
  for (const ElementS& e : m_elements)
    parts.emplace_back(e.segment, e.attributes ? std::make_unique<SegmentAttributes>(*e.attributes) : nullptr);
  return parts;
}

// The one place where gaps, too short elements and an area that no longer closes are found; the
// callers rely on it and do not check these themselves. Until the elements are exchanged, a return
// leaves the line as it was.
HRESULT GtkReference2DC::Replace(std::vector<PartS> parts) {
  GtkReference2DC changed(m_type, m_isProfile);
  for (PartS& part : parts) {
    if (!changed.IsEmpty()) {
      const Point3DC &end = *changed.GetEndPoint(), &start = *part.first->GetFromPoint();
      if (!(MAT::GetPlanDistance(start, end) <= TOLERANCE)) return 1;
    }
    changed.Append(part.first, std::move(part.second));
    if (!(changed.m_elements.back().length >= TOLERANCE)) return 1;
  }
  if (IsArea() && !changed.IsClosedLine()) return 1;
  m_elements = std::move(changed.m_elements);
  return 0;
}

// Moves a part and all behind it as one piece, so that it starts there in that direction.
bool GtkReference2DC::MoveParts(std::vector<PartS>& parts, size_t from, const Point3DC& to, double direction) const {
  // Nothing follows the last element, which counts as success.
  if (from >= parts.size()) return true;
  const Point3DC pivot = *parts[from].first->GetFromPoint();
  // A part that starts north and shall start east turns by -90 degrees, so c = 0 and s = -1: a
  // point 5 north of the pivot lands 5 east of the new start. Heights stay.
  const double turn = direction - parts[from].first->GetStartDirection(), c = std::cos(turn), s = std::sin(turn);
  for (size_t i = from; i < parts.size(); ++i) {
    parts[i].first = PtrCast<SegmentC>(parts[i].first->Clone());
    // The attributes can hold a middle point, which would stay at the old place.
    parts[i].second.reset();
    const HRESULT moved = parts[i].first->MapPoints([&](Point3DC& p) {
      const double dx = p.GetX() - pivot.GetX(), dy = p.GetY() - pivot.GetY();
      p.SetX(to.GetX() + c * dx - s * dy);
      p.SetY(to.GetY() + s * dx + c * dy);
      p.SetID(0);  // it is no longer where its job point is
      return true;
    });
    if (moved != 0) return false;
  }
  return true;
}

// Makes one part anew from there to its old end.
bool GtkReference2DC::FitPart(std::vector<PartS>& parts, size_t index, const Point3DC& start, double direction) const {
  if (index >= parts.size()) return true;
  const SegmentC& old = *parts[index].first;
  const Point3DC& end = *old.GetToPoint();
  const double dx = end.GetX() - start.GetX(), dy = end.GetY() - start.GetY(), chord = std::hypot(dx, dy);
  // In a profile the part must also still run forwards.
  if (chord < TOLERANCE || (m_isProfile && dx < TOLERANCE)) return false;
  Ptr<SegmentC> fitted;
  if (old.GetGeometryType() == GMP::GeometryBaseC::GT_LineSegment) {
    // A straight cannot take up the wanted direction, so a corner may arise at its start.
    fitted = MakePtr<LineC>(start, end);
  } else if (old.GetGeometryType() == GMP::GeometryBaseC::GT_CircularArc) {
    // Half the chord over the sine of the angle between tangent and chord is the radius. From (0,
    // 0) heading east to (10, 10), the chord is 14.14 and the angle 45 degrees, so the radius is
    // 10 and the centre (0, 10).
    const double toLeft = MAT::AngleDifference(direction, std::atan2(dy, dx));
    // With the end straight ahead or straight behind, the radius would grow without limit.
    if (std::abs(std::sin(toLeft)) < TANGENT) return false;
    const double radius = chord / 2 / std::sin(toLeft);  // positive: its centre lies to the left
    const Point3DC centre(start.GetX() - radius * std::sin(direction), start.GetY() + radius * std::cos(direction));
    auto arc = MakePtr<CircularArcC>();
    if (arc->Create(start, end, centre, radius < 0) != 0) return false;
    fitted = arc;
  } else if (const auto* curve = dynamic_cast<const GMP::Parabola2C*>(&old)) {
    // The change runs from the slope of the wanted direction to the old end slope. From 0.02 to
    // -0.03 over a length of 100, it is -0.05 and the value passed on is -2000. Without a change
    // there is nothing to divide by.
    const double change = curve->GetEndSlope() - std::tan(direction);
    auto parabola = MakePtr<GMP::Parabola2C>();
    if (std::abs(change) < 1e-9 || parabola->Create(start, end, dx / change) != 0) return false;
    fitted = parabola;
  }
  // Elements of other kinds end up here without a result: they can be moved but not fitted.
  if (!fitted || fitted->IsEmpty()) return false;
  fitted->SetSpatialReference(old.GetSpatialReference());
  parts[index] = {fitted, nullptr};
  return true;
}

HRESULT GtkReference2DC::InsertSegment(const SegmentC& segment, int index, bool moveFollowing) {
  // The index has to name an existing element, so nothing can be inserted behind the last one;
  // AddSegment does that.
  if (segment.IsEmpty() || index < 0 || index >= GetSegmentCount()) return 1;
  auto parts = CopyParts();
  const size_t at = size_t(index);
  const double direction = segment.GetEndDirection();
  if (!(moveFollowing ? MoveParts(parts, at, *segment.GetToPoint(), direction)
                      : FitPart(parts, at, *segment.GetToPoint(), direction)))
    return 1;
  // Inserted after the others were adapted, because until then index still names the element that
  // follows. Whether the new segment starts where its predecessor ends is left to Replace.
  parts.insert(parts.begin() + index, PartS(PtrCast<SegmentC>(segment.Clone()), nullptr));
  return Replace(std::move(parts));
}

HRESULT GtkReference2DC::DeleteSegment(int index, bool moveFollowing) {
  if (index < 0 || index >= GetSegmentCount()) return 1;
  auto parts = CopyParts();
  const size_t at = size_t(index), next = at + 1;
  if (next < parts.size()) {
    const Point3DC start = *parts[at].first->GetFromPoint();
    // What follows continues in the direction of the element before the gap. Without one it keeps
    // its own direction, so that moving it is a mere shift.
    const double direction =
        index > 0 ? parts[at - 1].first->GetEndDirection() : parts[next].first->GetStartDirection();
    if (!(moveFollowing ? MoveParts(parts, next, start, direction) : FitPart(parts, next, start, direction))) return 1;
  }
  parts.erase(parts.begin() + index);
  return Replace(std::move(parts));
}

HRESULT GtkReference2DC::UpdateSegment(int index, const SegmentC& segment, bool moveFollowing) {
  if (segment.IsEmpty() || index < 0 || index >= GetSegmentCount()) return 1;
  auto parts = CopyParts();
  const size_t at = size_t(index), next = at + 1;
  if (next < parts.size()) {  // an angle between the two elements stays
    // Taken from the old element, which is therefore exchanged last. If it ended east and the next
    // began north, the angle is 90 degrees; when the new one ends at 30 degrees, a moved follower
    // starts at 120.
    const double angle = parts[next].first->GetStartDirection() - parts[at].first->GetEndDirection();
    const Point3DC& end = *segment.GetToPoint();
    const double direction = segment.GetEndDirection();
    if (!(moveFollowing ? MoveParts(parts, next, end, direction + angle) : FitPart(parts, next, end, direction)))
      return 1;
  }
  parts[at] = {PtrCast<SegmentC>(segment.Clone()), SegmentAttributes::Read(segment)};
  return Replace(std::move(parts));
}

// Returns 2 when an element does not allow the offset, 8 for a nearly collinear corner, 4 when a
// corner or an element has no parallel, and 1 for other failures. Two offsets of practically zero
// succeed before any check.
HRESULT GtkReference2DC::CreateOffsetLine(double offset, double heightOffset) {
  if (std::abs(offset) <= TOLERANCE && std::abs(heightOffset) <= TOLERANCE) return 0;
  const bool hasProfile = m_type == GMP::GeometryBaseC::GT_Polyline3D || m_type == GMP::GeometryBaseC::GT_Area3D;
  if (IsEmpty() || !HasOnlyLinesAndArcs() || m_isProfile || hasProfile) return 1;  // its distances would no longer fit
  const size_t count = m_elements.size();
  const bool isClosed = count > 1 && IsClosedLine();

  // Joint i lies between elements i - 1 and i, so there is one more than elements. On a closed
  // line the first and the last are both computed from the corner of the last and first element.
  std::vector<Point3DC> joints(count + 1);  // of the parallel line
  for (size_t i = 0; i <= count; ++i) {
    const bool isEnd = i == 0 || i == count;
    const SegmentC& ahead = *m_elements[i == count ? (isClosed ? 0 : count - 1) : i].segment;
    const SegmentC& behind = *m_elements[i == 0 ? (isClosed ? count - 1 : 0) : i - 1].segment;
    if (!IsOffsetPossible(ahead, offset) || !IsOffsetPossible(behind, offset)) return 2;
    const bool isAtEnd = i == count;
    const SegmentC& own = isAtEnd ? *m_elements[count - 1].segment : ahead;
    CornerS corner;
    // Open ends have no corner; like tangential joints they are set off square to their own
    // element.
    if (!isEnd || isClosed) corner = FindCorner(behind, ahead, offset);
    if (corner.error != DPE_None) return corner.error == DPE_NearlyCollinear ? 8 : 4;
    if (corner.hasMeeting)
      joints[i] = corner.meeting;
    else if (own.ComputePointAlongCurve(isAtEnd ? own.GetLength() : 0, offset, joints[i]) != 0)
      return 1;
    joints[i].SetZ((isAtEnd ? *own.GetToPoint() : *own.GetFromPoint()).GetZ() + heightOffset);
  }

  std::vector<PartS> parts;
  for (size_t i = 0; i < count; ++i) {
    const SegmentC& old = *m_elements[i].segment;
    Ptr<SegmentC> moved;
    if (const auto* arc = dynamic_cast<const CircularArcC*>(&old)) {
      auto parallel = MakePtr<CircularArcC>();
      if (parallel->Create(joints[i], joints[i + 1], arc->GetCentrePoint(), arc->IsClockwise()) != 0) return 4;
      // Centre and sense stay the same, so swapped ends turn a small arc into nearly a full
      // circle: 10 degrees would become 350.
      if (std::abs(parallel->GetCentralAngle() - arc->GetCentralAngle()) > std::numbers::pi)
        return 4;  // its ends have changed places
      moved = parallel;
    } else {
      moved = MakePtr<LineC>(joints[i], joints[i + 1]);
      if (moved->IsEmpty() || !(moved->GetLength() >= TOLERANCE)) return 4;
      // The turn times the length is the sideways error at the far end. A straight 4 long between
      // two right-angled corners, with 3 taken off at each, would come out 2 long and reversed:
      // about 3.14 * 4 is far too much.
      if (std::abs(MAT::AngleDifference(old.GetStartDirection(), moved->GetStartDirection())) * old.GetLength() >
          TOLERANCE)
        return 4;
    }
    moved->SetSpatialReference(old.GetSpatialReference());
    std::unique_ptr<SegmentAttributes> attributes;
    if (m_elements[i].attributes) {
      attributes = std::make_unique<SegmentAttributes>(*m_elements[i].attributes);
      if (const Point3DC* middle = attributes->GetMidPoint()) {
        Point3DC parallelMiddle;
        // Computed from the old element, on which the length to the middle was measured. The old
        // height has to be read before SetMidPoint replaces the point.
        old.ComputePointAlongCurve(attributes->GetFromMidLength(), offset, parallelMiddle);
        parallelMiddle.SetZ(middle->GetZ() + heightOffset);
        attributes->SetMidPoint(parallelMiddle);
      }
    }
    parts.emplace_back(moved, std::move(attributes));
  }
  return Replace(std::move(parts)) == 0 ? 0 : 1;
}
}
