#include "line/Axis.h"

#include "geometry/Mat.h"

namespace RCL {
namespace {
using GeometryT = GMP::GeometryBaseC;
constexpr double PI = std::numbers::pi;

double Along(double dx, double dy, const ZETA::Vector2T& way) { return dx * way.x + dy * way.y; }
double Right(double dx, double dy, const ZETA::Vector2T& way) { return dx * way.y - dy * way.x; }
// Outside of a sharp corner a place may lie to the left of one piece and to the right of the other.
double GetCornerOffset(double dx, double dy, const ZETA::Vector2T& before, const ZETA::Vector2T& behind) {
  return std::copysign(std::hypot(dx, dy), Right(dx, dy, before) + Right(dx, dy, behind));
}
ZETA::Vector2T GetWay(double direction) { return {std::cos(direction), std::sin(direction)}; }

double GetDirectionAt(const GMP::SegmentC& segment, double along) {
  GMP::Point3DC on, beside;  // far away, so that large coordinates don't cost digits
  if (segment.ComputePointAlongCurve(along, 0, on) != 0 || segment.ComputePointAlongCurve(along, 1000, beside) != 0) {
    return GMP::NaN();
  }
  return std::atan2(beside.GetX() - on.GetX(), on.GetY() - beside.GetY());
}

double GetCurvatureAt(const GMP::SegmentC& segment, double along, double length) {
  if (auto* arc = dynamic_cast<const GMP::CircularArcC*>(&segment)) return 1 / arc->GetRadius();
  auto* curve = dynamic_cast<const GMP::TransitionCurveC*>(&segment);
  if (!curve) return 0;
  const auto curvature = [](double radius) { return std::isnan(radius) ? 0 : 1 / radius; };
  const int law = curve->GetGeometryType();
  const double from = curvature(curve->GetStartRadius()), to = curvature(curve->GetEndRadius());
  const double t = std::clamp(along / length, 0.0, 1.0), sense = curve->IsClockwise() ? 1 : -1;
  if (law == GMP::TransitionCurveC::TCL_Bloss) {
    return sense * (from + (to - from) * t * t * (3 - 2 * t));
  }
  if (law == GMP::TransitionCurveC::TCL_Cubic && t > 1e-6 && t < 1 - 1e-6) {
    const double step = std::min({0.05, along, length - along});
    const double turn = GetDirectionAt(segment, along - step) - GetDirectionAt(segment, along + step);
    return std::remainder(turn, 2 * PI) / (2 * step);
  }
  return sense * (from + (to - from) * t);
}
}

int GetElementTypeOf(const GMP::SegmentC& segment) {
  switch (segment.GetGeometryType()) {
    case GeometryT::GT_LineSegment:
      return ET_Straight;
    case GeometryT::GT_CircularArc:
      return ET_Circle;
    case GeometryT::GT_Parabola2:
      return ET_Parabola2;
    case GeometryT::GT_MultipointCurve:
      return ET_Multipoint;
    default:
      break;
  }
  auto* curve = dynamic_cast<const GMP::TransitionCurveC*>(&segment);
  if (!curve) return ET_Unknown;
  const int law = curve->GetGeometryType();
  const int first = law == GMP::TransitionCurveC::TCL_Cubic   ? ET_CubicIn
                    : law == GMP::TransitionCurveC::TCL_Bloss ? ET_BlossIn
                                                              : ET_ClothoidIn;
  return first + curve->GetTransitionKind() - GMP::TransitionCurveC::TCK_Entry;
}

AxisC::AxisC(const Ptr<GMP::Polyline3DC>& polyline, const std::vector<double>& partStarts) : m_polyline(polyline) {
  if (!polyline) return;
  m_segmentCount = polyline->GetSegmentCount();
  m_profileCount = polyline->GetProfile()->GetSegmentCount();
  double distance = 0;
  for (int part = 0; part < polyline->GetPathCount(); ++part) {
    Ptr<GMP::PathC> path;
    if (polyline->GetPath(part, path) != 0 || path->IsEmpty()) continue;
    if (!m_pieces.empty()) {
      GMP::LineC gap;
      if (gap.Create(GMP::Point3DC(m_pieces.back().toX, m_pieces.back().toY), *path->GetFromPoint()) != 0) continue;
      double length = gap.GetLength();
      if (size_t(part) < partStarts.size() && !std::isnan(partStarts[part]) && !std::isnan(partStarts[0])) {
        length = std::max(0.0, partStarts[part] - partStarts[0] - distance);
      }
      AddElement(MakePtr<GMP::LineC>(gap), ET_Undefined, m_plan.back().part, distance, length);
      distance += length;
    }
    const unsigned number = m_plan.empty() ? 1 : m_plan.back().part + 1;
    for (int i = 0; i < path->GetSegmentCount(); ++i) {
      Ptr<GMP::SegmentC> segment;
      if (path->GetSegment(i, segment) != 0 || !(segment->GetLength() > 0))
        continue;  // upright ones have no place in plan
      AddElement(segment, GetElementTypeOf(*segment), number, distance, segment->GetLength());
      distance += segment->GetLength();
    }
  }
  AddProfile(*polyline->GetProfile());
}

bool AxisC::Fits(const GMP::Polyline3DC& polyline) const {
  return m_polyline == &polyline && m_segmentCount == polyline.GetSegmentCount() &&
         m_profileCount == polyline.GetProfile()->GetSegmentCount();
}

void AxisC::AddElement(const Ptr<GMP::SegmentC>& segment, int type, unsigned part, double start, double length) {
  const auto* arc = dynamic_cast<const GMP::CircularArcC*>(segment.Get());
  m_plan.push_back({type, start, start + length, part, arc ? std::abs(arc->GetRadius()) : GMP::NaN()});
  auto* multipoint = dynamic_cast<const GMP::MultipointCurveC*>(segment.Get());
  if (!multipoint) return AddPiece(segment, start, length);
  GMP::Point3DC from = *multipoint->GetFromPoint();
  for (int i = 0; i <= multipoint->GetPointCount(); ++i) {
    GMP::Point3DC to = *multipoint->GetToPoint();
    if (i < multipoint->GetPointCount()) multipoint->GetPoint(i, to);
    const auto chord = MakePtr<GMP::LineC>(from, to);
    if (!(chord->GetLength() > 0)) continue;
    AddPiece(chord, start, chord->GetLength());
    start += chord->GetLength();
    from = to;
  }
}

void AxisC::AddPiece(const Ptr<GMP::SegmentC>& segment, double start, double length) {
  const GMP::Point3DC &from = *segment->GetFromPoint(), &to = *segment->GetToPoint();
  const auto* arc = dynamic_cast<const GMP::CircularArcC*>(segment.Get());
  GMP::ExtentC box;
  segment->GetExtent(box);
  const GMP::VertexC &low = box.GetMin(), &high = box.GetMax();
  const PieceS piece{m_plan.size() - 1,
                     start,
                     start + length,
                     segment,
                     from.GetX(),
                     from.GetY(),
                     from.GetZ(),
                     to.GetX(),
                     to.GetY(),
                     to.GetZ(),
                     segment->GetStartDirection(),
                     segment->GetEndDirection(),
                     GetWay(segment->GetStartDirection()),
                     GetWay(segment->GetEndDirection()),
                     segment->GetGeometryType() == GeometryT::GT_LineSegment,
                     arc && arc->GetCentralAngle() > PI - 1e-6,
                     (low.GetX() + high.GetX()) / 2,
                     (low.GetY() + high.GetY()) / 2,
                     MAT::GetPlanDistance(low, high) + 1};
  m_pieces.push_back(piece);
}

void AxisC::AddProfile(const GMP::Polyline2DC& profile) {
  unsigned part = 0;
  for (int i = 0; i < profile.GetSegmentCount(); ++i) {
    Ptr<GMP::SegmentC> segment;
    if (profile.GetSegment(i, segment) != 0 || segment->IsEmpty()) continue;
    const double from = segment->GetFromPoint()->GetX(), to = segment->GetToPoint()->GetX();
    if (!(to > from)) continue;
    if (!m_profile.empty() && from > m_profile.back().end + JOINT) {
      m_profile.push_back({ET_Undefined, m_profile.back().end, from, part});
      m_profileSegments.emplace_back();
    }
    if (m_profile.empty() || m_profile.back().IsGap()) ++part;
    m_profile.push_back({GetElementTypeOf(*segment), from, to, part});
    m_profileSegments.push_back(segment);
  }
}

size_t AxisC::FindElement(AlignmentT alignment, double distance) const {
  const auto& elements = GetElements(alignment);
  const auto next = std::upper_bound(elements.begin(), elements.end(), distance + SAME_DISTANCE,
                                     [](double at, const ElementS& element) { return at < element.start; });
  size_t i = next == elements.begin() ? 0 : size_t(next - elements.begin()) - 1;
  if (i > 0 && elements[i].IsGap() && distance <= elements[i].start + SAME_DISTANCE) --i;  // the end of a part is on it
  return i;
}

bool AxisC::GetProfileEnds(size_t element, GMP::Point3DC& from, GMP::Point3DC& to) const {
  if (HasProfile()) {
    if (element >= m_profile.size() || !m_profileSegments[element]) return false;
    from = *m_profileSegments[element]->GetFromPoint();
    to = *m_profileSegments[element]->GetToPoint();
    return true;
  }
  const PieceS *first = nullptr, *last = nullptr;
  for (auto piece = std::ranges::lower_bound(m_pieces, element, {}, &PieceS::element);
       piece != m_pieces.end() && piece->element == element; ++piece) {
    if (IsGap(*piece)) continue;
    if (!first) first = &*piece;
    last = &*piece;
  }
  if (!first || std::isnan(first->fromZ) || std::isnan(last->toZ)) return false;
  from = GMP::Point3DC(first->start, first->fromZ);
  to = GMP::Point3DC(last->end, last->toZ);
  return true;
}

std::vector<std::pair<double, double>> AxisC::GetSmoothStretches() const {
  std::vector<std::pair<double, double>> stretches;
  for (const auto& piece : m_pieces) {
    if (IsGap(piece)) continue;
    double from = piece.start;
    auto element = std::upper_bound(m_profile.begin(), m_profile.end(), from + JOINT,
                                    [](double at, const ElementS& e) { return at < e.start; });
    for (; element != m_profile.end() && element->start < piece.end - JOINT; ++element) {
      if (element->start <= from + JOINT) continue;
      stretches.emplace_back(from, element->start);
      from = element->start;
    }
    const double end = m_profile.empty() ? piece.end : m_profile.back().end;
    if (end > from + JOINT && end < piece.end - JOINT) stretches.emplace_back(from, end), from = end;
    stretches.emplace_back(from, piece.end);
  }
  return stretches;
}

const AxisC::PieceS& AxisC::FindPiece(double distance) const {
  auto next = std::upper_bound(m_pieces.begin(), m_pieces.end(), distance + SAME_DISTANCE,
                               [](double at, const PieceS& piece) { return at < piece.start; });
  if (next != m_pieces.begin()) --next;
  if (next != m_pieces.begin() && IsGap(*next) && distance <= next->start + SAME_DISTANCE) --next;
  return *next;
}

AxisC::PlanS AxisC::GetPlan(double distance, bool extend) const {
  PlanS place;
  if (m_pieces.empty()) return place;
  const double length = GetLength();
  const bool isBefore = distance<-SAME_DISTANCE, isBehind = distance> length + SAME_DISTANCE;
  place.status = isBefore ? EXT_Before : isBehind ? EXT_Behind : EXT_None;
  if ((isBefore || isBehind) && !extend) return place;

  const PieceS& piece = FindPiece(distance);
  const double size = piece.end - piece.start, rise = piece.toZ - piece.fromZ;
  const double along = std::clamp(distance - piece.start, 0.0, size);
  if (isBefore || isBehind) {
    const double beyond = isBefore ? distance : distance - length;
    place.direction = isBefore ? piece.fromDirection : piece.toDirection;
    place.x = (isBefore ? piece.fromX : piece.toX) + beyond * std::cos(place.direction);
    place.y = (isBefore ? piece.fromY : piece.toY) + beyond * std::sin(place.direction);
    place.slope = rise / size;
    place.z = (isBefore ? piece.fromZ : piece.toZ) + beyond * place.slope;
    return place;
  }
  const double part = size > 0 ? along / size : 0;
  if (IsGap(piece)) {
    place.status = EXT_InGap;
    place.x = piece.fromX + part * (piece.toX - piece.fromX);
    place.y = piece.fromY + part * (piece.toY - piece.fromY);
    return place;
  }
  GMP::Point3DC point;
  piece.segment->ComputePointAlongCurve(along, 0, point);
  place.x = point.GetX(), place.y = point.GetY();
  place.z = piece.fromZ + part * rise;
  place.slope = rise / size;
  place.direction = piece.isStraight ? piece.fromDirection : GetDirectionAt(*piece.segment, along);
  place.curvature = GetCurvatureAt(*piece.segment, along, size);
  place.type = m_plan[piece.element].type;
  return place;
}

AxisC::HeightS AxisC::GetHeight(double distance, const PlanS& plan, bool extend) const {
  HeightS height;
  if (plan.status == EXT_InGap) return height.status = EXT_InGap, height;
  if (!HasProfile()) {
    const PlanS inside = std::isnan(plan.z) ? GetPlan(std::clamp(distance, 0.0, GetLength()), false) : plan;
    if (std::isnan(inside.z)) return height;  // a line without heights
    height.status = plan.status;
    height.z = plan.z, height.slope = plan.slope;
    if (plan.status == EXT_None) height.type = plan.type;  // the plan element is the vertical one too
    return height;
  }
  const size_t at = FindElement(ALN_Vertical, distance);
  const double start = m_profile.front().start, end = m_profile.back().end;
  height.status = m_profile[at].IsGap()              ? EXT_InGap
                  : distance < start - SAME_DISTANCE ? EXT_Before
                  : distance > end + SAME_DISTANCE   ? EXT_Behind
                                                     : EXT_None;
  if (height.status == EXT_InGap || (height.status != EXT_None && !extend)) return height;

  const GMP::SegmentC& segment = *m_profileSegments[at];
  const GMP::Point3DC &from = *segment.GetFromPoint(), &to = *segment.GetToPoint();
  const double x = std::clamp(distance, from.GetX(), to.GetX());
  segment.GetHeightAtStation(x, height.z);
  if (auto* parabola = dynamic_cast<const GMP::Parabola2C*>(&segment)) {
    height.slope = parabola->GetStartSlope() + (x - from.GetX()) / parabola->GetParameter();
    height.radius = -parabola->GetParameter();
  } else if (auto* arc = dynamic_cast<const GMP::CircularArcC*>(&segment)) {
    height.slope = -(x - arc->GetCentrePoint().GetX()) / (height.z - arc->GetCentrePoint().GetY());
    height.radius = arc->GetRadius();
  } else if (segment.GetGeometryType() == GeometryT::GT_LineSegment) {
    height.slope = (to.GetY() - from.GetY()) / (to.GetX() - from.GetX());
  } else {
    const double step = 1e-3, low = std::max(from.GetX(), x - step), high = std::min(to.GetX(), x + step);
    double below = GMP::NaN(), above = GMP::NaN();
    segment.GetHeightAtStation(low, below), segment.GetHeightAtStation(high, above);
    height.slope = (above - below) / (high - low);
  }
  if (height.status == EXT_None) return height.type = m_profile[at].type, height;
  height.z += (distance - x) * height.slope;
  height.radius = GMP::NaN();
  return height;
}

std::vector<AxisC::FootS> AxisC::Project(double x, double y, bool extend) const {
  std::vector<FootS> feet;
  const auto add = [&](double distance, double offset) {
    if (feet.empty() || distance - feet.back().distance > 3 * JOINT) {
      feet.push_back({distance, offset});  // else the same joint, seen from its other side
    } else if (std::abs(offset) < std::abs(feet.back().offset)) {
      feet.back() = {distance, offset};
    }
  };
  double behindLast = 0;  // how far past the end of the piece before, along its end tangent
  for (size_t i = 0; i < m_pieces.size(); ++i) {
    const PieceS& piece = m_pieces[i];
    const double dx = x - piece.fromX, dy = y - piece.fromY;
    const double past = Along(dx, dy, piece.fromWay), size = piece.end - piece.start;
    const double behind = Along(x - piece.toX, y - piece.toY, piece.toWay);
    if (i == 0 && extend && past < -JOINT) feet.push_back({past, Right(dx, dy, piece.fromWay)});
    if (i > 0 && behindLast > JOINT && past < -JOINT) {
      add(piece.start, GetCornerOffset(dx, dy, m_pieces[i - 1].toWay, piece.fromWay));
    }
    behindLast = behind;
    if (!piece.turnsBack && (past < -JOINT || behind > JOINT)) continue;
    if (piece.isStraight) {
      const double chord = std::hypot(piece.toX - piece.fromX, piece.toY - piece.fromY);
      if (IsGap(piece) && (past < JOINT || behind > -JOINT)) continue;  // its ends are on the line
      add(piece.start + std::clamp(past, 0.0, chord) * (chord > 0 ? size / chord : 0), Right(dx, dy, piece.fromWay));
      continue;
    }
    GMP::Point3DC foot;
    double along = 0, offset = 0;
    if (piece.segment->ProjectPointToCurve(GMP::Point3DC(x, y), foot, along, offset) != 0) continue;
    add(piece.start + std::clamp(along, 0.0, size), offset);
  }
  if (m_pieces.empty()) return feet;
  const PieceS &first = m_pieces.front(), &last = m_pieces.back();
  const double dx = x - first.fromX, dy = y - first.fromY;
  const bool isClosed = std::hypot(last.toX - first.fromX, last.toY - first.fromY) < JOINT;
  if (isClosed && behindLast > JOINT && Along(dx, dy, first.fromWay) < -JOINT) {  // the corner where it begins
    const auto corner = std::find_if(feet.begin(), feet.end(), [](const FootS& foot) { return foot.distance > 0; });
    feet.insert(corner, {0, GetCornerOffset(dx, dy, last.toWay, first.fromWay)});
  }
  if (!extend) return feet;
  if (behindLast > JOINT) {
    feet.push_back({GetLength() + behindLast, Right(x - last.toX, y - last.toY, last.toWay)});
  }
  if (feet.empty()) {  // inside a curve that turns away on both sides: the nearer end
    const double toFirst = std::hypot(x - first.fromX, y - first.fromY),
                 toLast = std::hypot(x - last.toX, y - last.toY);
    if (toFirst <= toLast) {
      feet.push_back({0, std::copysign(toFirst, Right(x - first.fromX, y - first.fromY, first.fromWay))});
    } else {
      feet.push_back({GetLength(), std::copysign(toLast, Right(x - last.toX, y - last.toY, last.toWay))});
    }
  }
  return feet;
}

std::vector<AxisC::FootS> AxisC::Cut(double x, double y, double direction, bool extend) const {
  std::vector<FootS> cuts;
  const ZETA::Vector2T way = GetWay(direction);
  const auto add = [&](double distance, double px, double py) {
    const double offset = Along(px - x, py - y, way);
    for (const auto& cut : cuts) {  // the same joint, seen from its other side
      if (std::abs(cut.distance - distance) < 3 * JOINT && std::abs(cut.offset - offset) < 3 * JOINT) return;
    }
    cuts.push_back({distance, offset});
  };
  // Where the line through (px, py) meets the cutting line: the way along it. NaN when parallel.
  const auto reach = [&](double px, double py, const ZETA::Vector2T& tangent) {
    const double sine = Right(tangent.x, tangent.y, way);
    return std::abs(sine) < 1e-9 ? GMP::NaN() : -Right(px - x, py - y, way) / sine;
  };
  for (size_t i = 0; i < m_pieces.size(); ++i) {
    const PieceS& piece = m_pieces[i];
    if (i == 0 && extend) {
      const double t = reach(piece.fromX, piece.fromY, piece.fromWay);
      if (t < -JOINT) {
        add(t, piece.fromX + t * piece.fromWay.x, piece.fromY + t * piece.fromWay.y);
      }
    }
    const double size = piece.end - piece.start;
    if (piece.isStraight) {
      const double from = Right(piece.fromX - x, piece.fromY - y, way), to = Right(piece.toX - x, piece.toY - y, way);
      if (std::min(from, to) > JOINT || std::max(from, to) < -JOINT) continue;  // on one side of the cutting line
      const double chord = std::hypot(piece.toX - piece.fromX, piece.toY - piece.fromY);
      const double t = reach(piece.fromX, piece.fromY, piece.fromWay);
      const double margin = IsGap(piece) ? -JOINT : JOINT;
      if (!(t >= -margin && t <= chord + margin)) continue;
      add(piece.start + std::clamp(t, 0.0, chord) * size / chord, piece.fromX + t * piece.fromWay.x,
          piece.fromY + t * piece.fromWay.y);
      continue;
    }
    if (std::abs(Right(piece.midX - x, piece.midY - y, way)) > piece.reach) continue;
    const double middle = Along(piece.midX - x, piece.midY - y, way);
    GMP::LineC cutter;
    cutter.Create(GMP::Point3DC(x + (middle - piece.reach) * way.x, y + (middle - piece.reach) * way.y), direction,
                  2 * piece.reach);
    GMP::Point3DCollectionC points;
    if (piece.segment->Intersect(cutter, points) != 0) continue;
    for (int k = 0; k < points.GetPointCount(); ++k) {
      GMP::Point3DC point, foot;
      double along = 0, offset = 0;
      points.GetPoint(k, point);
      if (piece.segment->ProjectPointToCurve(point, foot, along, offset) != 0) continue;
      add(piece.start + std::clamp(along, 0.0, size), point.GetX(), point.GetY());
    }
  }
  if (extend && !m_pieces.empty()) {
    const PieceS& last = m_pieces.back();
    const double t = reach(last.toX, last.toY, last.toWay);
    if (t > JOINT) {
      add(GetLength() + t, last.toX + t * last.toWay.x, last.toY + t * last.toWay.y);
    }
  }
  std::stable_sort(cuts.begin(), cuts.end(), [](const FootS& a, const FootS& b) { return a.distance < b.distance; });
  return cuts;
}
}
