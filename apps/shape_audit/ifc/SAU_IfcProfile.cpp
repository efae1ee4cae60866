/*
 * Measures points against extruded profiles and cuts them across their axis. ProfileOutline turns
 * corners with radii into straight segments and arcs, and finds the nearest place on them in the
 * plane. ExtrudedProfile splits a point into a distance along the axis and a place in that plane;
 * the solid and hollow classes then decide which wall or end counts. Distances are negative inside
 * the solid and normals point out of it, which relies on the outlines being counter-clockwise.
 */
#include "ifc/SAU_IfcProfile.h"

#include "points/SAU_PointCloud.h"
#include "surfaces/SAU_Profiles.h"

namespace SAU {
// --- outline

namespace {
using ZETA::Vector2T;
// SAME serves for lengths, for the sine of a bend and for the squared length of a direction.
// Closer than ON_IT, a point counts as lying on the outline.
constexpr double SMALLEST_ROUNDING = 0.001, SAME = 1e-6, ON_IT = 1e-9;
}

std::optional<ProfileOutline> ProfileOutline::Create(const std::vector<ABL::ProfileCornerS>& corners) {
  const size_t count = corners.size();
  if (count < 3) return {};
  double area = 0;
  struct RoundingS {
    double length = 0, radius = 0;  // how far it reaches along both sides
    Vector2T from, to, centre;
  };
  std::vector<RoundingS> roundings(count);
  // Wraps around at the end. The corner before is asked for as i + count - 1, since i - 1 would
  // underflow at 0.
  const auto getCorner = [&](size_t i) { return Vector2T{corners[i % count].x, corners[i % count].y}; };
  for (size_t i = 0; i < count; ++i) {
    const Vector2T at = getCorner(i);
    Vector2T back = getCorner(i + count - 1) - at, on = getCorner(i + 1) - at;
    // Adds up to twice the enclosed area, positive if counter-clockwise. A clockwise outline is
    // therefore refused below.
    area += Cross(at, getCorner(i + 1));
    // Normalize returns the former length, so two equal corners in a row end here, also a first
    // corner repeated at the end.
    if (!std::isfinite(at.x + at.y) || ZETAEx::Normalize(back) < SAME || ZETAEx::Normalize(on) < SAME) return {};
    RoundingS& rounding = roundings[i];
    rounding.from = rounding.to = at;
    const double bend = Cross(on, back), radius = corners[i].radius;  // positive: to the left
    // Negated so that a radius that is NaN counts as none. Where the sides run on in line there is
    // nothing to round.
    if (!(std::abs(radius) >= SMALLEST_ROUNDING) || std::abs(bend) < SAME) continue;
    // Half the angle between the two sides. At a right angle with radius 0.01 it is 45 degrees:
    // the arc starts and ends 0.01 from the corner, and its centre lies 0.01 / sin 45° = 0.0141
    // away on the bisector.
    const double half = std::atan2(std::abs(bend), Dot(on, back)) / 2;
    rounding.length = std::abs(radius) / std::tan(half);
    rounding.radius = bend > 0 ? -std::abs(radius) : std::abs(radius);
    rounding.from = at + rounding.length * back, rounding.to = at + rounding.length * on;
    const Vector2T inward = on + back;
    rounding.centre = at + std::abs(radius) / std::sin(half) / Length(inward) * inward;
  }
  if (area <= 0) return {};
  std::vector<SegmentS> segments;
  for (size_t i = 0; i < count; ++i) {
    const RoundingS &here = roundings[i], &next = roundings[(i + 1) % count];
    const double side = Length(getCorner(i + 1) - getCorner(i)), rest = side - here.length - next.length;
    // A side of 0.1 between roundings that reach 0.05 each has a rest of 0 and gets no straight
    // segment; with 0.06 each the rest is -0.02 and they overlap.
    if (rest < -SAME) return {};
    if (here.radius != 0) segments.push_back({here.from, here.to, here.centre, here.radius});
    if (rest > SAME) segments.push_back({here.to, next.from, {}, 0});
  }
  return ProfileOutline(std::move(segments));
}

ProfileOutline::ProfileOutline(std::vector<SegmentS> segments) : m_segments(std::move(segments)) {
  std::vector<Vector2T> points;
  std::vector<double> radii;
  for (const SegmentS& segment : m_segments) points.push_back(segment.from), radii.push_back(segment.radius);
  // A radius belongs to the segment that starts at its point. The last point only closes the line
  // and starts none.
  points.push_back(points.front()), radii.push_back(0);
  m_line = std::make_shared<ZETAEx::PolylineTempl<double>>(int(points.size()), points.data(), radii.data());
}

ProfileOutline::PlaceS ProfileOutline::FindNearest(const Vector2T& point) const {
  const auto nearest = m_line->GetNearestPoint(point);
  PlaceS place{nearest.distance, {nearest.x, nearest.y}, {}};
  if (std::abs(nearest.distance) > ON_IT) {
    // Inside, the difference points inward and the distance is negative, so the quotient points
    // outward on both sides.
    place.normal = {(point.x - nearest.x) / nearest.distance, (point.y - nearest.y) / nearest.distance};
    return place;
  }
  double best = HUGE_VAL;  // on the outline: at right angles to the segment there
  for (const SegmentS& segment : m_segments) {
    Vector2T way = segment.to - segment.from;
    const double length = ZETAEx::Normalize(way);
    const Vector2T spoke = place.at - segment.centre, start = place.at - segment.from;
    // How far the place lies past either end of the segment. Without it, a place in line with
    // another side could get that side's normal.
    const double beyond = std::max({0.0, -Dot(start, way), Dot(start, way) - length});
    const double off =
        segment.radius == 0 ? std::abs(Cross(way, start)) : std::abs(Length(spoke) - std::abs(segment.radius));
    if (off + beyond >= best) continue;
    best = off + beyond;
    const double f = (segment.radius < 0 ? 1 : -1) / Length(spoke);
    // Right of the way is outward, as the outline is counter-clockwise. On an arc it is away from
    // a centre on the left and towards one on the right.
    place.normal = segment.radius == 0 ? Vector2T{way.y, -way.x} : Vector2T{f * spoke.x, f * spoke.y};
  }
  return place;
}

std::vector<Vector2T> ProfileOutline::GetChords() const {
  constexpr double sagitta = 1e-4;
  std::vector<Vector2T> points;
  for (const SegmentS& segment : m_segments) {
    points.push_back(segment.from);
    if (segment.radius == 0) continue;
    // The angle whose chord is 0.1 mm off the arc at its middle. For radius 0.01 it is 2 *
    // acos(0.99) = 0.283, so a quarter turn of 1.571 takes 6 chords.
    const double radius = std::abs(segment.radius), step = 2 * std::acos(1 - sagitta / radius);
    const Vector2T from = segment.from - segment.centre, to = segment.to - segment.centre;
    const double turn = std::atan2(Cross(from, to), Dot(from, to)), start = std::atan2(from.y, from.x);
    const int chords = int(std::ceil(std::abs(turn) / step));
    // Only the points between: the start is in already, and the end comes as the start of the next
    // segment.
    for (int i = 1; i < chords; ++i) {
      const double angle = start + turn * i / chords;
      points.push_back(segment.centre + radius * Vector2T{std::cos(angle), std::sin(angle)});
    }
  }
  points.push_back(points.front());
  return points;
}

void ProfileOutline::WriteXml(IO::XmlStreamWriterC& writer, const char* element) const {
  writer.StartElement(element);
  for (const SegmentS& segment : m_segments) {
    writer.StartElement("Segment").WriteAttribute("x0", segment.from.x).WriteAttribute("y0", segment.from.y);
    writer.WriteAttribute("x1", segment.to.x).WriteAttribute("y1", segment.to.y);
    if (segment.radius != 0)
      writer.WriteAttribute("radius", segment.radius)
          .WriteAttribute("centerX", segment.centre.x)
          .WriteAttribute("centerY", segment.centre.y);
    writer.EndElement();
  }
  writer.EndElement();
}

// --- what solid and hollow ones share

bool Extrusion::IsValid() const {
  // NaN fails these comparisons and is refused. The direction needs unit length because Locate
  // takes a dot product with it as a distance.
  return length > SAME && std::isfinite(length) && IsFinite(location) && std::abs(Dot(direction, direction) - 1) < SAME;
}

ExtrudedProfile::ExtrudedProfile(const Extrusion& axis) : m_axis(axis), m_toLocal(axis.toWorld.Inverse()) {}

ExtrudedProfile::PlaceS ExtrudedProfile::Locate(const Point& point) const {
  PlaceS place{Dot(point - m_axis.location, m_axis.direction), {}, {}};
  place.inBase = point - place.along * m_axis.direction;
  const Point local = m_toLocal.Apply(place.inBase);
  place.flat = {local.x, local.y};
  return place;
}
Point ExtrudedProfile::ToBase(const Vector2T& flat) const { return m_axis.toWorld.Apply({flat.x, flat.y, 0}); }
Point ExtrudedProfile::Turn(const Vector2T& flat) const {
  // Taking off the image of the origin removes the shift, so that a direction remains; a scale
  // goes with the normalizing.
  Point turned = ToBase(flat) - ToBase({0, 0});
  ZETAEx::Normalize(turned);
  return turned;
}
std::vector<Point> ExtrudedProfile::Lift(const ProfileOutline& outline, double along) const {
  std::vector<Point> points;
  for (const Vector2T& flat : outline.GetChords()) points.push_back(ToBase(flat) + along * m_axis.direction);
  return points;
}

void ExtrudedProfile::Set(ProjectionData& data, double distance, const Point& foot, const Point& normal,
                          double along) const {
  data[ProjectionData::S_Distance] = distance;
  data[ProjectionData::S_DistAlongLine] = along;
  data.SetFoot(foot);
  data.Normal = normal;
}

bool ExtrudedProfile::ProjectOnEnd(ProjectionData& data, const Point& point, const PlaceS& place, bool isInside,
                                   const Vector2T& wall) const {
  // Strictly between the ends the caller has to go on by itself; a point exactly on an end is
  // dealt with here.
  if (place.along > 0 && place.along < m_axis.length) return false;
  const double end = place.along > 0 ? m_axis.length : 0;
  // Over the solid the foot lies straight below the point, otherwise on the rim. With length 3, a
  // point at 3.4 and 0.3 beside the wall has its foot on the rim at 3 and a distance of 0.5. The
  // normal is that of the end in both cases.
  const Point foot = (isInside ? place.inBase : ToBase(wall)) + end * m_axis.direction;
  Set(data, Length(point - foot), foot, (end > 0 ? 1 : -1) * m_axis.direction, end);
  return true;
}

unsigned ExtrudedProfile::GetScalars() const { return SCALARS_Projection | 1u << ProjectionData::S_DistAlongLine; }
QTN::BoxS ExtrudedProfile::GetBox() const {
  const Point margin{1e-4, 1e-4, 1e-4};  // of the chords
  QTN::BoxS box;
  // Both ends are enough, since the body runs straight between them. The margin makes up for arcs
  // that bulge beyond their chords.
  for (const double along : {0.0, m_axis.length}) {
    for (const auto& outline : GetOutlines(along)) {
      for (const Point& point : outline) box.Add(point - margin), box.Add(point + margin);
    }
  }
  return box;
}
bool ExtrudedProfile::HasSections() const { return true; }
std::shared_ptr<ReferenceI> ExtrudedProfile::GetSection(const Point& origin, const Point& normal, double size) const {
  constexpr double parallel = 1e-4, tolerance = 1e-4;
  const double along = Dot(origin - m_axis.location, m_axis.direction);
  // The cross product vanishes for a normal along the axis in either direction.
  if (Length(Cross(normal, m_axis.direction)) > parallel || along < -tolerance || along > m_axis.length + tolerance)
    return nullptr;
  // The normal comes from the turned axes of the profile plane, as the sense of the outlines
  // depends on these and not on the way the extrusion or the given normal points.
  return Profiles::Create(GetOutlines(along), Cross(Turn({0, 1}), Turn({1, 0})), origin, size);
}
bool ExtrudedProfile::GetAxis(Point& from, Point& to) const {
  from = m_axis.location, to = from + m_axis.length * m_axis.direction;
  return true;
}

// --- solid

IfcProfile::IfcProfile(ProfileOutline outline, const Extrusion& axis)
    : ExtrudedProfile(axis), m_outline(std::move(outline)) {}

void IfcProfile::Project(ProjectionData& data, const Point& point) const {
  const PlaceS place = Locate(point);
  const auto wall = m_outline.FindNearest(place.flat);
  if (ProjectOnEnd(data, point, place, wall.distance < 0, wall.at)) return;
  const double toEnd = std::min(place.along, m_axis.length - place.along);
  // Outside, the wall counts; inside, whichever is nearer. A point 0.1 from the wall and 0.02 from
  // an end gets -0.02 and the normal of that end. If both are equally near, the end is taken.
  if (wall.distance >= 0 || -wall.distance < toEnd)
    return Set(data, wall.distance, ToBase(wall.at) + place.along * m_axis.direction, Turn(wall.normal), place.along);
  const double end = place.along <= m_axis.length - place.along ? 0 : m_axis.length;
  Set(data, -toEnd, place.inBase + end * m_axis.direction, (end > 0 ? 1 : -1) * m_axis.direction, place.along);
}
void IfcProfile::WriteXml(IO::XmlStreamWriterC& writer) const {
  writer.StartElement("IfcProfile");
  m_outline.WriteXml(writer, "Polyline");
  writer.EndElement();
}
std::vector<std::vector<Point>> IfcProfile::GetOutlines(double along) const { return {Lift(m_outline, along)}; }

// --- hollow

IfcHollowProfile::IfcHollowProfile(ProfileOutline inner, ProfileOutline outer, const Extrusion& axis)
    : ExtrudedProfile(axis), m_inner(std::move(inner)), m_outer(std::move(outer)) {}

void IfcHollowProfile::Project(ProjectionData& data, const Point& point) const {
  const PlaceS place = Locate(point);
  auto wall = m_outer.FindNearest(place.flat);
  if (wall.distance < 0) {
    auto hole = m_inner.FindNearest(place.flat);  // its outside is solid
    // The outline of the hole has its inside where the solid is not, so distance and normal change
    // sign.
    hole.distance = -hole.distance, hole.normal = {-hole.normal.x, -hole.normal.y};
    // In the hole its wall counts, in the solid the nearer one. With walls at 0.10 and 0.12 from
    // the axis, a point at 0.115 has -0.005 to the outer and -0.015 to the inner one, so the outer
    // stays. At 0.05 it lies in the hole, with +0.05.
    if (hole.distance >= 0 || hole.distance > wall.distance) wall = hole;
  }
  if (ProjectOnEnd(data, point, place, wall.distance < 0, wall.at)) return;
  Set(data, wall.distance, ToBase(wall.at) + place.along * m_axis.direction, Turn(wall.normal), place.along);
}
void IfcHollowProfile::WriteXml(IO::XmlStreamWriterC& writer) const {
  writer.StartElement("IfcHollowProfile");
  m_inner.WriteXml(writer, "PolylineInner");
  m_outer.WriteXml(writer, "PolylineOuter");
  writer.EndElement();
}
std::vector<std::vector<Point>> IfcHollowProfile::GetOutlines(double along) const {
  std::vector<Point> inner = Lift(m_inner, along);
  // Create accepts counter-clockwise outlines only. Reversed, the inner one has the solid on its
  // left as the outer one does.
  std::reverse(inner.begin(), inner.end());
  return {std::move(inner), Lift(m_outer, along)};
}
}
