/*
 * Keeps a line as a row of elements, each with its distance from the start, and works both ways
 * between the line and the ground: from chainage and offset to a point, and from a point to the
 * nearest place. Build cuts a polycurve into elements through Append; Locate then turns a distance
 * into an element and a kind of place, which the chainage queries and the point types rest on. The
 * two computations leave their details in m_designPoint and m_basePoint, so read those after the
 * call and before the next one. Where a line has a profile, that is a second line with distance as
 * x and height as y, asked through TakeHeight.
 */
#include "gtk/reference/GTK_ReferenceGeometry.h"

#include "geometry/Mat.h"
#include "gtk/reference/GTK_Corner.h"

namespace GTK {
using GMP::CurveC, GMP::GeometryBaseC, GMP::Point3DC, GMP::SegmentC;

namespace {
constexpr double FARTHEST_OFFSET = 2000;

bool IsStraight(const SegmentC& s) { return s.GetGeometryType() == GeometryBaseC::GT_LineSegment; }
// Two missing values count as equal. A missing one against a number differs, because a comparison
// with NaN is false.
bool IsSameNumber(double a, double b) { return std::abs(a - b) < TOLERANCE || (GMP::IsNAN(a) && GMP::IsNAN(b)); }
bool IsSamePoint(const Point3DC& a, const Point3DC& b) {
  return IsSameNumber(a.GetX(), b.GetX()) && IsSameNumber(a.GetY(), b.GetY()) && IsSameNumber(a.GetZ(), b.GetZ());
}
// Equal ends and equal length still fit two arcs that bulge to opposite sides, so the points
// halfway along are compared as well. That last test is in plan only.
bool IsSameElement(const SegmentC& a, const SegmentC& b) {
  Point3DC middleA, middleB;
  return a.GetGeometryType() == b.GetGeometryType() && IsSamePoint(*a.GetFromPoint(), *b.GetFromPoint()) &&
         IsSamePoint(*a.GetToPoint(), *b.GetToPoint()) && std::abs(a.GetLength() - b.GetLength()) < TOLERANCE &&
         a.ComputePointAlongCurve(a.GetLength() / 2, 0, middleA) == 0 &&
         b.ComputePointAlongCurve(b.GetLength() / 2, 0, middleB) == 0 &&
         MAT::GetPlanDistance(middleA, middleB) < TOLERANCE;
}
// Calls for the segment, or for each chord of a multipoint curve, until one call answers false.
bool ForEachPart(const SegmentC& segment, const std::function<bool(const SegmentC&)>& call) {
  const auto* many = dynamic_cast<const GMP::MultipointCurveC*>(&segment);
  if (!many) return call(segment);
  Point3DC from = *many->GetFromPoint(), to;
  // Runs one step past the inner points so that the curve's end closes the last chord: 3 inner
  // points give 4 chords.
  for (int i = 0; i <= many->GetPointCount(); ++i) {
    if (i == many->GetPointCount())
      to = *many->GetToPoint();
    else if (many->GetPoint(i, to) != 0)
      return false;
    const GMP::LineC chord(from, to);
    // An empty chord is passed over without ending the walk, and from still moves on to the next
    // point.
    if (!chord.IsEmpty() && !call(chord)) return false;
    from = to;
  }
  return true;
}
}

// True when the joint can hardly be told from a point on the straight between the outer ends. With
// from (0,0), joint (3,0.005) and to (4,0), t is about 0.75 and the joint lies 0.005 off, below
// 0.01, so true; at 0.02 off it is false. A joint with a job id always answers false, so it stays
// a vertex of its own.
bool IsBend(const SegmentC& a, const SegmentC& b) {
  constexpr double visible = 0.01;
  const Point3DC &from = *a.GetFromPoint(), &joint = *a.GetToPoint(), &to = *b.GetToPoint();
  if (joint.GetID() != 0) return false;
  const double t = a.GetLength() / (a.GetLength() + b.GetLength());
  const double rise = joint.GetZ() - std::lerp(from.GetZ(), to.GetZ(), t);
  // A missing height makes rise NaN; it then counts as 0 and the plan alone decides.
  return std::hypot(joint.GetX() - std::lerp(from.GetX(), to.GetX(), t),
                    joint.GetY() - std::lerp(from.GetY(), to.GetY(), t), std::isnan(rise) ? 0 : rise) < visible;
}

const Point3DC* SegmentAttributes::GetMidPoint() const { return m_midPoint.IsEmpty() ? nullptr : &m_midPoint; }
void SegmentAttributes::SetMidPoint(const Point3DC& point) { m_midPoint = point; }
bool SegmentAttributes::IsBestFitArc() const { return m_definition == GMP::CircularArcC::AD_Fitted; }
bool SegmentAttributes::Is3ptArc() const {
  return m_definition == GMP::CircularArcC::AD_ThreePoints || m_definition == GMP::CircularArcC::AD_PointAndRadius;
}
int SegmentAttributes::GetFromPointUid() const { return m_from; }
int SegmentAttributes::GetToPointUid() const { return m_to; }
int SegmentAttributes::GetMidPointUid() const { return m_midPoint.GetID(); }
double SegmentAttributes::GetFromMidLength() const { return m_fromMidLength; }

// An id of 0 marks a point that is not from a job. One such end is enough for there to be no
// attributes.
std::unique_ptr<SegmentAttributes> SegmentAttributes::Read(const SegmentC& segment) {
  const int from = segment.GetFromPoint()->GetID(), to = segment.GetToPoint()->GetID();
  if (from == 0 || to == 0) return nullptr;
  auto attributes = std::make_unique<SegmentAttributes>();
  attributes->m_from = from;
  attributes->m_to = to;
  if (const auto* arc = dynamic_cast<const GMP::CircularArcC*>(&segment)) {
    attributes->m_definition = arc->GetDefinition();
    // Half the length is the fallback for a fitted arc. A middle point that can be projected
    // replaces it below; for other elements without one the value stays 0.
    if (attributes->IsBestFitArc()) attributes->m_fromMidLength = arc->GetLength() / 2;
    if (const Point3DC* middle = arc->GetMiddlePoint()) {
      Point3DC foot;
      double along, offset;
      attributes->m_midPoint = *middle;
      if (arc->ProjectPointToCurve(*middle, foot, along, offset) == 0) attributes->m_fromMidLength = along;
    }
  }
  return attributes;
}

// Only arcs limit the offset, and only towards their centre. For radius 50 an offset of 49 leaves
// 1 and is possible, 50 leaves 0 and is not, and -60 leads away from the centre and is possible.
// For radius -50 the sides swap.
bool IsOffsetPossible(const SegmentC& segment, double offset) {
  if (segment.GetGeometryType() != GeometryBaseC::GT_CircularArc) return true;
  const double radius =
      static_cast<const GMP::CircularArcC&>(segment).GetRadius();  // positive: its centre lies to the right
  const double towardsCentre = radius > 0 ? offset : -offset;
  // The 1e-9 lets an offset of exactly radius less TOLERANCE pass in spite of rounding; that is
  // the limit which GetMinimumOffset and GetMaximumOffset hand out.
  return std::abs(radius) - towardsCentre > TOLERANCE - 1e-9;
}

GtkReferenceGeometryC::GtkReferenceGeometryC(int type, bool isProfile) : m_type(type), m_isProfile(isProfile) {}
GtkReferenceGeometryC::~GtkReferenceGeometryC() = default;
GtkReferenceGeometryC::GtkReferenceGeometryC(const GtkReferenceGeometryC& other)
    : UTL::RefCounterC(other), m_type(other.m_type), m_isProfile(other.m_isProfile) {
  *this = other;
}
// The copies are made aside before a member changes, so an exception while cloning leaves this
// line as it was. Segments are cloned because a shared one would let a change in one line show in
// the other.
GtkReferenceGeometryC& GtkReferenceGeometryC::operator=(const GtkReferenceGeometryC& other) {
  if (this == &other) return *this;
  std::vector<ElementS> elements;
  elements.reserve(other.m_elements.size());
  for (const ElementS& e : other.m_elements) {
    // ElementS can't be copied as a whole because it owns its attributes. A field added to it must
    // be carried over here by hand, or copies lose it.
    ElementS copy{PtrCast<SegmentC>(e.segment->Clone()), e.start, e.length, nullptr, {}, {}, e.isInBend};
    if (e.attributes) copy.attributes = std::make_unique<SegmentAttributes>(*e.attributes);
    std::copy_n(e.low, 2, copy.low);
    std::copy_n(e.high, 2, copy.high);
    elements.push_back(std::move(copy));
  }
  m_elements = std::move(elements);
  m_type = other.m_type;
  m_isProfile = other.m_isProfile;
  m_name = other.m_name;
  m_startChainage = other.m_startChainage;
  m_designPoint = m_basePoint = GtkDesignPointC();  // they hold segments of the other line
  return *this;
}

int GtkReferenceGeometryC::GetReferenceType() const { return m_type; }
// Does not look at whether the line closes. Build makes that test, for the type in force when it
// runs.
int GtkReferenceGeometryC::MarkAsArea() {
  const int former = m_type;
  // Adding 2 relies on the numbers of the area types lying two above those of the lines.
  if (former == GeometryBaseC::GT_Polyline2D || former == GeometryBaseC::GT_Polyline3D) m_type += 2;
  return former;
}
bool GtkReferenceGeometryC::IsArea() const {
  return m_type == GeometryBaseC::GT_Area2D || m_type == GeometryBaseC::GT_Area3D;
}
StringC GtkReferenceGeometryC::GetName() const { return m_name; }
void GtkReferenceGeometryC::SetName(const StringC& name) { m_name = name; }
double GtkReferenceGeometryC::GetStartChainage() const { return m_startChainage; }
void GtkReferenceGeometryC::SetStartChainage(double chainage) { m_startChainage = chainage; }
// The last element holds the sum of all before it. In a profile this is the extent along x, not
// the length of the slope.
double GtkReferenceGeometryC::GetLength() const {
  return m_elements.empty() ? 0 : m_elements.back().start + m_elements.back().length;
}
bool GtkReferenceGeometryC::IsEmpty() const { return m_elements.empty(); }
bool GtkReferenceGeometryC::IsClosedLine() const {
  if (IsEmpty()) return false;
  const Point3DC &start = *GetStartPoint(), &end = *GetEndPoint();
  // Id 0 is shared by all points outside a job, so it proves nothing, and such ends are compared
  // by distance.
  return (start.GetID() != 0 && start.GetID() == end.GetID()) || MAT::GetPlanDistance(start, end) <= TOLERANCE;
}
const Point3DC* GtkReferenceGeometryC::GetStartPoint() const {
  return IsEmpty() ? nullptr : m_elements.front().segment->GetFromPoint();
}
const Point3DC* GtkReferenceGeometryC::GetEndPoint() const {
  return IsEmpty() ? nullptr : m_elements.back().segment->GetToPoint();
}
int GtkReferenceGeometryC::GetSegmentCount() const { return int(m_elements.size()); }
// Hands out the line's own segment and not a clone, so a change to it would reach the line while
// the stored length and box stay as they were.
Ptr<SegmentC> GtkReferenceGeometryC::GetSegment(int index) const {
  return index >= 0 && index < GetSegmentCount() ? m_elements[size_t(index)].segment : nullptr;
}

double GtkReferenceGeometryC::GetSegmentStart(int index) const {
  return m_startChainage + (index < GetSegmentCount() ? m_elements[size_t(std::max(index, 0))].start : GetLength());
}

// Takes a distance from the start, not a chainage. With elements of 10 and 5: -1 is Before,
// 0.00005 Start, 9.99995 and 10.00005 are both Joint with index 1, 12 is Inside with index 1, and
// 15 is End with index 1.
GtkReferenceGeometryC::PlaceS GtkReferenceGeometryC::Locate(double distance) const {
  const double length = GetLength();
  // NaN must go first: it would fail all the comparisons below and reach the search.
  if (IsEmpty() || std::isnan(distance)) return {};
  if (distance < -TOLERANCE) return {0, PlaceS::Before};
  if (distance <= TOLERANCE) return {0, PlaceS::Start};
  if (distance > length + TOLERANCE) return {m_elements.size() - 1, PlaceS::Behind};
  if (distance >= length - TOLERANCE) return {m_elements.size() - 1, PlaceS::End};
  // The added TOLERANCE makes a distance just short of a joint find the element ahead. The search
  // needs rising starts; as the first is 0 and smaller distances are already dealt with, next is
  // never the first element.
  const auto next = std::upper_bound(m_elements.begin(), m_elements.end(), distance + TOLERANCE,
                                     [](double d, const ElementS& e) { return d < e.start; });
  const size_t index = size_t(next - m_elements.begin()) - 1;
  return {index, index > 0 && distance - m_elements[index].start <= TOLERANCE ? PlaceS::Joint : PlaceS::Inside};
}

Ptr<SegmentC> GtkReferenceGeometryC::GetSegmentAtChainage(double chainage, int* index, double* segmentStart) const {
  const PlaceS place = Locate(chainage - m_startChainage);
  // Relies on the order of the enumerators: Start, Joint, Inside and End must stay together, with
  // Before and Behind outside them.
  const bool isOnLine = place.where >= PlaceS::Start && place.where <= PlaceS::End;
  // Off the line the index is 0 and the start that of the line, which looks like a hit on the
  // first element. The null result tells them apart.
  if (index) *index = isOnLine ? int(place.index) : 0;
  if (segmentStart) *segmentStart = m_startChainage + (isOnLine ? m_elements[place.index].start : 0);
  return isOnLine ? m_elements[place.index].segment : nullptr;
}

double GtkReferenceGeometryC::GetSegmentDirection(const SegmentC& segment, bool atStart) const {
  return MAT::SwitchMathSurveyAngle(atStart ? segment.GetStartDirection() : segment.GetEndDirection());
}
// The line keeps ownership, so the pointer is good only as long as the element exists.
SegmentAttributes* GtkReferenceGeometryC::GetOriginalSegmentAttributes(unsigned index) const {
  return index < m_elements.size() ? m_elements[index].attributes.get() : nullptr;
}
bool GtkReferenceGeometryC::Is3DPoints() const {
  bool hasHeight = false;
  for (const ElementS& e : m_elements)
    for (const Point3DC* end : {e.segment->GetFromPoint(), e.segment->GetToPoint()}) {
      if (GMP::IsNAN(end->GetZ())) return false;
      hasHeight |= end->GetID() != 0 || std::abs(end->GetZ()) >= TOLERANCE;  // a point of a job may lie at 0
    }
  return hasHeight;
}
// Judges by the start point alone.
bool GtkReferenceGeometryC::IsBuiltFromTechPoints() const { return !IsEmpty() && GetStartPoint()->GetID() != 0; }
Ptr<GMP::SpatialReferenceC> GtkReferenceGeometryC::GetSpatialReference() const {
  return IsEmpty() ? nullptr : m_elements.front().segment->GetSpatialReference();
}

// An arc that turns left has its centre on the left and so limits negative offsets. With radius 30
// the result is 0.0001 - 30 = -29.9999; the tightest such arc decides.
double GtkReferenceGeometryC::GetMinimumOffset() const {
  double least = -FARTHEST_OFFSET;
  for (const ElementS& e : m_elements)
    if (const auto* arc = dynamic_cast<const GMP::CircularArcC*>(e.segment.Get()); arc && !arc->IsClockwise())
      least = std::max(least, TOLERANCE - std::abs(arc->GetRadius()));
  return least;
}
// The mirror of the minimum: arcs turning right limit positive offsets, radius 30 to 29.9999.
double GtkReferenceGeometryC::GetMaximumOffset() const {
  double most = FARTHEST_OFFSET;
  for (const ElementS& e : m_elements)
    if (const auto* arc = dynamic_cast<const GMP::CircularArcC*>(e.segment.Get()); arc && arc->IsClockwise())
      most = std::min(most, std::abs(arc->GetRadius()) - TOLERANCE);
  return most;
}

// The element ahead is tested first, so a joint between two curves counts as the begin of the
// second.
TYPE_DesignPointT GtkReferenceGeometryC::GetJointType(const SegmentC& behind, const SegmentC& ahead) const {
  if (!IsStraight(ahead)) return DPT_BeginOfCurve;
  if (!IsStraight(behind)) return DPT_EndOfCurve;
  return m_isProfile ? DPT_VerticalAnglePoint : DPT_AnglePoint;
}
TYPE_DesignPointT GtkReferenceGeometryC::GetPointType(const PlaceS& place) const {
  switch (place.where) {
    case PlaceS::None:
      return DPT_Invalid;
    case PlaceS::Before:
    case PlaceS::Behind:
      return DPT_Extension;
    case PlaceS::Start:
      return DPT_BOP;
    case PlaceS::End:
      return DPT_EOP;
    case PlaceS::Joint:
      // For a joint the index names the element ahead. Locate answers Joint only for an index
      // above 0, so there is one behind.
      return GetJointType(*m_elements[place.index - 1].segment, *m_elements[place.index].segment);
    case PlaceS::Inside:
      break;
  }
  const SegmentC& segment = *m_elements[place.index].segment;
  if (segment.GetGeometryType() == GeometryBaseC::GT_Parabola2) return DPT_OnParabola;
  return IsStraight(segment) ? DPT_OnStraight : DPT_OnCurve;
}

// Both extensions run in the direction of the line. At a start (0,0) heading along x the result
// goes from (-1,0) to (0,0), which is why callers let it begin at distance -1; at the end it
// begins at the end point.
Ptr<SegmentC> GtkReferenceGeometryC::GetExtension(bool atStart) const {
  if (IsEmpty()) return nullptr;
  Point3DC joint = atStart ? *GetStartPoint() : *GetEndPoint(), far = joint;
  const double direction =
      atStart ? m_elements.front().segment->GetStartDirection() : m_elements.back().segment->GetEndDirection();
  const double way = atStart ? -1 : 1;
  // The far point began as a copy of the joint and would otherwise pass for the same job point.
  far.SetID(0);
  far.SetX(joint.GetX() + way * std::cos(direction));
  far.SetY(joint.GetY() + way * std::sin(direction));
  far.SetZ(GMP::NaN());
  joint.SetZ(GMP::NaN());
  auto line = atStart ? MakePtr<GMP::LineC>(far, joint) : MakePtr<GMP::LineC>(joint, far);
  line->SetSpatialReference(GetSpatialReference());
  return line;
}
// Without a profile the height stays as the caller's computation left it.
void GtkReferenceGeometryC::TakeHeight(double, Point3DC&) const {}

// Answers 0, or 1 with the reason in m_eError. With a start chainage of 100 and elements of 10 and
// 5, chainage 112 is distance 12: element 1, which starts at 110, and 2 along it.
HRESULT GtkReferenceGeometryC::ComputeDesignPoint(double chainage, double offset, Point3DC& out) {
  GtkDesignPointC& p = m_designPoint = GtkDesignPointC();
  out = Point3DC();
  p.m_dChainage = chainage;
  // Fields set before a failure may stay filled, so m_eType and m_eError decide whether the design
  // point counts.
  const auto fail = [&p](TYPE_DesignPointErrorT error) { return p.m_eType = DPT_Invalid, p.m_eError = error, 1; };
  const double distance = chainage - m_startChainage;
  const PlaceS place = Locate(distance);
  if (place.where == PlaceS::None || m_isProfile) return fail(DPE_Failed);

  // Sets segment, index and start together, since the fallback to the element behind must switch
  // all three.
  const auto takeElement = [&](size_t index) {
    p.m_poSegment = m_elements[index].segment;
    p.m_usSegmentIndex = int(index);
    p.m_dSegmentStartChainage = m_startChainage + m_elements[index].start;
  };
  p.m_eType = GetPointType(place);
  takeElement(place.index);
  bool isExtended = p.m_eType == DPT_Extension;
  // A way out exists only at the edges of an arc. At a joint from a straight to a right-hand arc
  // of radius 5, an offset of 6 is impossible on the arc, so the point stands on the end of the
  // straight. At the start or end of the line the tangent takes over. Inside an arc, or at a joint
  // where both elements refuse, it fails.
  if (!isExtended && !IsOffsetPossible(*p.m_poSegment, offset)) {
    if (place.where == PlaceS::Joint && IsOffsetPossible(*m_elements[place.index - 1].segment, offset)) {
      p.m_eType = DPT_EndOfPreviousSegment;
      takeElement(place.index - 1);
    } else if (place.where == PlaceS::Start || place.where == PlaceS::End) {
      p.m_eType = place.where == PlaceS::Start ? DPT_BOPOnExtension : DPT_EOPOnExtension;
      isExtended = true;
    } else {
      return fail(DPE_CurveOffsetRadius);
    }
  }
  double along = chainage - p.m_dSegmentStartChainage;
  if (isExtended) {
    const bool atStart = place.where == PlaceS::Before || place.where == PlaceS::Start;
    p.m_poSegment = GetExtension(atStart);
    // The start extension begins 1 before the line. With a start chainage of 100, chainage 97
    // gives segment start 99 and along -2, which is 3 before the line. The index still names the
    // first or last element.
    p.m_dSegmentStartChainage = m_startChainage + (atStart ? -1 : GetLength());
    along = chainage - p.m_dSegmentStartChainage;
  } else {
    // Locate accepts distances up to TOLERANCE off, so along can be slightly negative or too long,
    // while the call below asks for no extension.
    along = std::clamp(along, 0.0, m_elements[size_t(p.m_usSegmentIndex)].length);
  }
  if (p.m_poSegment->ComputePointAlongCurve(along, offset, out, CurveC::eProjAlongCurve,
                                            isExtended ? CurveC::eExtendBoth : CurveC::eExtendNone) != 0)
    return fail(DPE_Failed);
  // The height belongs to the distance alone; the offset has no influence on it.
  TakeHeight(distance, out);
  p.m_oGmpPoint = out;
  return 0;
}
const GtkDesignPointC& GtkReferenceGeometryC::GetDesignPoint() const { return m_designPoint; }

// Weighs the perpendicular foot against the two ends. The offset holds only while vertex is -1;
// for an end the caller works it out anew.
GtkReferenceGeometryC::FootS GtkReferenceGeometryC::FindFoot(const ElementS& element, const Point3DC& point) const {
  FootS foot;
  Point3DC place;
  if (element.segment->ProjectPointToCurve(point, place, foot.along, foot.offset) == 0)
    foot.distance = std::abs(foot.offset);
  const double toEnds[] = {MAT::GetPlanDistance(point, *element.segment->GetFromPoint()),
                           MAT::GetPlanDistance(point, *element.segment->GetToPoint())};
  const int nearer = toEnds[1] < toEnds[0];
  // Written as a negation so that a distance still NaN, when the projection failed, also falls to
  // the nearer end. The 1e-9 favours the foot in a tie.
  if (!(foot.distance <= toEnds[nearer] + 1e-9)) {  // without a foot, or with one across the circle
    foot.vertex = nearer;
    foot.along = nearer ? element.length : 0;
    foot.distance = toEnds[nearer];
  }
  return foot;
}

// Fills the base point except for chainage and position, which ComputeBasePoint adds.
HRESULT GtkReferenceGeometryC::ComputeExtensionFoot(bool atStart, const Point3DC& point, Point3DC& foot,
                                                    double& distance, double& offset) {
  m_basePoint.m_poSegment = GetExtension(atStart);
  m_basePoint.m_usSegmentIndex = atStart ? 0 : GetSegmentCount() - 1;
  m_basePoint.m_eType = DPT_Extension;
  double along;
  if (m_basePoint.m_poSegment->ProjectPointToCurve(point, foot, along, offset, CurveC::eProjAlongCurve,
                                                   CurveC::eExtendBoth) != 0)
    return 1;
  // At the start, 0.4 along the extension is distance -0.6; at the end of a line of 15, 2 along is
  // 17.
  const double start = atStart ? -1 : GetLength();
  m_basePoint.m_dSegmentStartChainage = m_startChainage + start;
  distance = start + along;
  return 0;
}

// Works in two passes: the boxes give an upper limit for the distance, then feet are computed only
// for elements whose box reaches within it. A positive tolerance ends the search at the first foot
// that close, which need not be the nearest. On an empty line, a profile or a point without plan
// position it answers 1 with distance and offset NaN.
HRESULT GtkReferenceGeometryC::ComputeBasePoint(const Point3DC& point, Point3DC& foot, double& distance, double& offset,
                                                double tolerance) {
  m_basePoint = GtkDesignPointC();
  foot = Point3DC();
  distance = offset = GMP::NaN();
  if (IsEmpty() || !point.HasPlan() || m_isProfile) return 1;
  const double x = point.GetX(), y = point.GetY();

  double limit = std::numeric_limits<double>::infinity();  // squared: the nearest place is no further away
  for (const ElementS& e : m_elements) {
    // Measures to the far side of the box, as the element can't be further away than that. For a
    // box from (0,0) to (10,0) and the point (4,3), dx is 6 and dy 3, so the limit squared is 45.
    const double dx = std::max(x - e.low[0], e.high[0] - x), dy = std::max(y - e.low[1], e.high[1] - y);
    limit = std::min(limit, dx * dx + dy * dy);
  }
  // The margin is added before squaring so that rounding doesn't shut out the box of the nearest
  // element.
  const auto widen = [](double d) { return (d + TOLERANCE) * (d + TOLERANCE); };
  limit = widen(std::sqrt(limit));
  size_t best = m_elements.size();
  FootS nearest;
  for (size_t i = 0; i < m_elements.size(); ++i) {
    const ElementS& e = m_elements[i];
    // Distance to the near side of the box, 0 within its range. The element that set the limit
    // passes this test itself, so the loop does choose one.
    const double dx = std::max({e.low[0] - x, 0.0, x - e.high[0]}), dy = std::max({e.low[1] - y, 0.0, y - e.high[1]});
    if (dx * dx + dy * dy > limit) continue;
    const FootS found = FindFoot(e, point);
    // Going on along the line each bit counts; another branch must really be nearer.
    const double lead = best != m_elements.size() && i != best + 1 ? TOLERANCE : 0;
    // With equal distances the earlier element stays, so a joint is first found as the end of the
    // element behind.
    if (best != m_elements.size() && !(found.distance < nearest.distance - lead)) continue;
    best = i;
    nearest = found;
    limit = std::min(limit, widen(found.distance));
    if (found.vertex < 0 && found.distance <= tolerance && tolerance > 0) break;
  }

  const size_t last = m_elements.size() - 1;
  const bool isStart = best == 0 && nearest.vertex == 0, isEnd = best == last && nearest.vertex == 1;
  // Beyond an open end the line goes on straight, with distances below 0 or above the length. An
  // area has no such ends; its first and last element meet in a corner.
  if (!IsArea() && (isStart || isEnd)) {
    if (ComputeExtensionFoot(isStart, point, foot, distance, offset) != 0) return 1;
  } else {
    if (nearest.vertex == 0) {  // a corner belongs to the element that ends there
      best = isStart ? last : best - 1;
      nearest.along = m_elements[best].length;
    }
    const ElementS& e = m_elements[best];
    m_basePoint.m_poSegment = e.segment;
    m_basePoint.m_usSegmentIndex = int(best);
    m_basePoint.m_dSegmentStartChainage = m_startChainage + e.start;
    distance = e.start + nearest.along;
    offset = nearest.offset;
    if (nearest.vertex < 0) {
      m_basePoint.m_eType = GetPointType({best, PlaceS::Inside});
      e.segment->ComputePointAlongCurve(std::clamp(nearest.along, 0.0, e.segment->GetLength()), 0, foot);
    } else {
      // Going round to element 0 happens only for an area, since the end of any other line took
      // the branch above.
      const SegmentC& ahead = *m_elements[best == last ? 0 : best + 1].segment;
      foot = *e.segment->GetToPoint();
      // Beside a sharp corner a place may lie to the left of one element and to the right of the other.
      const double behind = e.segment->GetEndDirection(),
                   direction = behind + MAT::AngleDifference(behind, ahead.GetStartDirection()) / 2;
      // Positive to the right of the mean direction. Heading along x, a point 2 ahead of the
      // corner and 3 below it gives 2 * 0 - (-3) * 1 = 3, so right.
      const double right = (x - foot.GetX()) * std::sin(direction) - (y - foot.GetY()) * std::cos(direction);
      // Only the sign comes from the mean direction; the size is the full distance to the corner.
      offset = right < 0 ? -nearest.distance : nearest.distance;
      m_basePoint.m_eType = GetJointType(*e.segment, ahead);
      // The closing corner counts as the start of the area, not as its full length, although the
      // segment fields name the last element.
      if (best == last) distance = 0;
    }
  }
  TakeHeight(distance, foot);
  m_basePoint.m_dChainage = m_startChainage + distance;
  m_basePoint.m_oGmpPoint = foot;
  return 0;
}
const GtkDesignPointC& GtkReferenceGeometryC::GetBasePoint() const { return m_basePoint; }

// Start is the length before the push. No length is tested here, so the caller must see to it that
// elements are long enough for Locate to tell their ends apart.
void GtkReferenceGeometryC::Append(Ptr<SegmentC> segment, std::unique_ptr<SegmentAttributes> attributes) {
  ElementS e{segment, GetLength(), segment->GetLength(), std::move(attributes), {}, {}};
  // A profile is measured by stations: from (0,100) to (30,104) counts 30, not the slope of about
  // 30.27.
  if (m_isProfile) e.length = segment->GetToPoint()->GetX() - segment->GetFromPoint()->GetX();
  GMP::ExtentC box;
  segment->GetExtent(box);
  e.low[0] = box.GetMin().GetX(), e.low[1] = box.GetMin().GetY();
  e.high[0] = box.GetMax().GetX(), e.high[1] = box.GetMax().GetY();
  m_elements.push_back(std::move(e));
}
// An answer of 0 doesn't mean that an element was added: a length of 0.00003 is accepted but left
// out. A missing length fails, as does a profile part running back along x, such as one of -0.5.
HRESULT GtkReferenceGeometryC::Append(const SegmentC& segment) {
  if (segment.IsEmpty()) return 1;
  const double length =
      m_isProfile ? segment.GetToPoint()->GetX() - segment.GetFromPoint()->GetX() : segment.GetLength();
  if (std::isnan(length) || length <= -TOLERANCE) return 1;
  if (length >= TOLERANCE) Append(PtrCast<SegmentC>(segment.Clone()), SegmentAttributes::Read(segment));
  return 0;
}

HRESULT GtkReferenceGeometryC::Build(const GMP::PolycurveC& line) {
  m_elements.clear();
  std::optional<Point3DC> end;  // also of what is left out, so that gaps don't add up
  const auto add = [&](const SegmentC& part) {
    // The negation also refuses a distance that is NaN.
    if (end && !(MAT::GetPlanDistance(*end, *part.GetFromPoint()) <= TOLERANCE)) return false;
    end = *part.GetToPoint();
    return Append(part) == 0;
  };
  bool isGood = true;
  for (int i = 0, n = line.GetSegmentCount(); i < n && isGood; ++i) {
    Ptr<SegmentC> segment;
    const size_t first = m_elements.size();
    isGood = line.GetSegment(i, segment) == 0 && !segment->IsEmpty() && ForEachPart(*segment, add);
    // Begins at first + 1, so the joint between two segments of the source is never marked, only
    // those between chords of one multipoint curve.
    for (size_t k = first + 1; k < m_elements.size(); ++k)
      m_elements[k].isInBend = IsBend(*m_elements[k - 1].segment, *m_elements[k].segment);
  }
  // A line made only of parts too short to keep ends up empty and fails too.
  if (isGood && !IsEmpty() && (!IsArea() || IsClosedLine())) return 0;
  m_elements.clear();
  return 1;
}
// Also true for an empty line.
bool GtkReferenceGeometryC::HasOnlyLinesAndArcs() const {
  return std::all_of(m_elements.begin(), m_elements.end(), [](const ElementS& e) {
    const int type = e.segment->GetGeometryType();
    return type == GeometryBaseC::GT_LineSegment || type == GeometryBaseC::GT_CircularArc;
  });
}

// Puts chords that Build took apart back into one multipoint curve. If elements 2 and 3 are
// marked, then from i = 1 end runs to 4: the curve starts at element 1, takes the starts of 2 and
// 3 as inner points and ends where 3 ends. A failure leaves the target empty.
HRESULT GtkReferenceGeometryC::FillPolyline(GMP::PolycurveC& line) const {
  line.SetEmpty();
  line.SetSpatialReference(GetSpatialReference());
  const auto isChord = [this](size_t i) { return dynamic_cast<const GMP::LineC*>(m_elements[i].segment.Get()); };
  for (size_t i = 0, end; i < m_elements.size(); i = end) {
    GMP::MultipointCurveC bend;  // stays one, so that its chords are no design points in the job that stores it either
    bend.SetFromPoint(*m_elements[i].segment->GetFromPoint());
    // Both neighbours must still be straight chords; any other kind of element ends the run.
    for (end = i + 1; end < m_elements.size() && m_elements[end].isInBend && isChord(end - 1) && isChord(end); ++end)
      bend.AddPoints(1, m_elements[end].segment->GetFromPoint());
    bend.SetToPoint(*m_elements[end - 1].segment->GetToPoint());
    const SegmentC& part = end > i + 1 ? static_cast<const SegmentC&>(bend) : *m_elements[i].segment;
    if (line.AddSegment(part) != 0) return line.SetEmpty(), 1;
  }
  return 0;
}
// The other line is built as a plain polyline, so an area can be compared with one that doesn't
// close. If this line has 3 elements and the other the first 2 of them, the answer is -1; the
// other way round it is 1.
int GtkReferenceGeometryC::CompareWithPolyline(const GMP::PolycurveC& line) const {
  GtkReferenceGeometryC other(GeometryBaseC::GT_Polyline2D, m_isProfile);
  if (other.Build(line) != 0) return IsEmpty() && line.IsEmpty() ? 0 : 1;
  const size_t common = std::min(m_elements.size(), other.m_elements.size());
  for (size_t i = 0; i < common; ++i)
    if (!IsSameElement(*m_elements[i].segment, *other.m_elements[i].segment)) return 1;
  if (other.m_elements.size() > common) return 1;
  return m_elements.size() > common ? -1 : 0;
}

GtkReference3DC::GtkReference3DC(int type)
    : GtkReference2DC(type), m_profile(new GtkReference2DC(GeometryBaseC::GT_Polyline2D, true)) {}
// The profile is copied into an object of its own, because a shared pointer would tie the heights
// of both lines together.
GtkReference3DC::GtkReference3DC(const GtkReference3DC& other)
    : GtkReference2DC(other), m_profile(new GtkReference2DC(*other.m_profile)) {}
GtkReference3DC& GtkReference3DC::operator=(const GtkReference3DC& other) {
  GtkReference2DC::operator=(other);
  *m_profile = *other.m_profile;
  return *this;
}
void GtkReference3DC::SetStartChainage(double chainage) {
  GtkReference2DC::SetStartChainage(chainage);
  // Called for its side effect: it moves the chainage of the profile along.
  GetVerticalAlignment();
}
double GtkReference3DC::GetProfileStart() const {
  return m_profile->IsEmpty() ? 0 : m_profile->GetStartPoint()->GetX();
}
// The profile may begin behind the start of the line. With a start chainage of 100 and a first
// point at x = 2 its own chainage starts at 102. It is set anew on each call because either value
// may have changed.
GtkReference2DC* GtkReference3DC::GetVerticalAlignment() const {
  m_profile->SetStartChainage(GetStartChainage() + GetProfileStart());
  return m_profile.Get();
}

// Two origins meet here. With chainage 112, line start 100 and a profile from x = 2, Locate gets
// 10, counted from the first profile point, while the segment is asked at x = 12. On false the
// height is left untouched.
bool GtkReference3DC::GetHeightAtChainage(double chainage, double& height, bool extrapolate) const {
  const double x = chainage - GetStartChainage();
  const PlaceS place = m_profile->Locate(x - GetProfileStart());
  const bool isOutside = place.where == PlaceS::Before || place.where == PlaceS::Behind;
  if (place.where == PlaceS::None || (isOutside && !extrapolate)) return false;
  double found;
  if (m_profile->m_elements[place.index].segment->GetHeightAtStation(
          x, found, isOutside ? CurveC::eExtendBoth : CurveC::eExtendNone) != 0)
    return false;
  height = found;
  return true;
}
// Where the profile gives no height the NaN stays and replaces even a height the point already
// had.
void GtkReference3DC::TakeHeight(double distance, Point3DC& point) const {
  double height = GMP::NaN();
  GetHeightAtChainage(GetStartChainage() + distance, height);
  point.SetZ(height);
}
TYPE_DesignPointT GtkReference3DC::GetVerticalPointType(double chainage) const {
  const PlaceS place = m_profile->Locate(chainage - GetStartChainage() - GetProfileStart());
  const bool isOnProfile = place.where >= PlaceS::Start && place.where <= PlaceS::End;
  return isOnProfile ? m_profile->GetPointType(place) : DPT_Undefined;
}

// Joins the end heights of each element by a straight over its length, arcs included. An element
// from 10 to 15 with heights 100 and 101 gives 100.4 at distance 12. The check comes before the
// clearing, so a refusal keeps the old profile.
bool GtkReference3DC::TakeHeightsOfVertices() {
  if (!Is3DPoints()) return false;
  m_profile->m_elements.clear();
  for (const ElementS& e : m_elements) {
    const Point3DC from(e.start, e.segment->GetFromPoint()->GetZ()),
        to(e.start + e.length, e.segment->GetToPoint()->GetZ());
    m_profile->Append(GMP::LineC(from, to));
  }
  return true;
}

// Plan and profile succeed or end up empty together. An empty profile is accepted and means a line
// without heights.
HRESULT GtkReference3DC::Build(const GMP::PolycurveC& line) {
  const auto* withProfile = dynamic_cast<const GMP::Polyline3DC*>(&line);
  // Cleared before the first return, so a failure of the plan leaves no old profile behind.
  m_profile->m_elements.clear();
  if (!withProfile) return m_elements.clear(), 1;
  if (GtkReference2DC::Build(line) != 0) return 1;
  if (withProfile->GetProfile()->IsEmpty() || m_profile->Build(*withProfile->GetProfile()) == 0) return 0;
  m_elements.clear();
  return 1;
}
// A target without a profile is refused before anything is written to it.
HRESULT GtkReference3DC::FillPolyline(GMP::PolycurveC& line) const {
  auto* withProfile = dynamic_cast<GMP::Polyline3DC*>(&line);
  if (!withProfile || GtkReference2DC::FillPolyline(line) != 0) return 1;
  return m_profile->FillPolyline(*withProfile->GetProfile());
}
int GtkReference3DC::CompareWithPolyline(const GMP::PolycurveC& line) const {
  const auto* withProfile = dynamic_cast<const GMP::Polyline3DC*>(&line);
  if (!withProfile) return 1;
  const int plan = GtkReference2DC::CompareWithPolyline(line);
  // The profile is compared only when the plans agree in full; a plan that is different or shorter
  // settles the answer.
  return plan != 0 ? plan : m_profile->CompareWithPolyline(*withProfile->GetProfile());
}
}
