// A measured position against the element of the current point, so that the numbers stay steady around a corner.
#include "geometry/Mat.h"
#include "gtk/reference/GTK_Corner.h"
#include "gtk/reference/GTK_DesignPointsManager.h"

namespace GTK {
using GMP::CurveC, GMP::GeometryBaseC, GMP::LineC, GMP::Point3DC, GMP::SegmentC;

namespace {
// Measures a position against the element that belongs to the current design point, and against
// the whole line when that gives no foot. GetAims turns the type of the current point into at most
// three candidate curves, Project tries one of them, and ProjectPointToCurve picks the winner.
// Project also fills m_basePoint and m_baseExtension, so the getters for these answer for the
// projection made last. The calculator at the end runs the same path on a manager of its own whose
// current point it sets directly, so its SetDesignPoint has to come before its projections.
constexpr int TypeChanged = 5102;
// The types in Behind use the end of their element as the joint, the other corners its start.
// GetAims and SetDesignPoint both rely on this split, so a new corner type has to go on the right
// side of it.
constexpr unsigned Behind = DPT_APB | DPT_BPB | DPT_EOP_BPB,
                   Corners = Behind | DPT_APF | DPT_BPF | DPT_BOP_BPF | DPT_EndOfPreviousSegment | DPT_BOPOnExtension |
                             DPT_EOPOnExtension | DPT_PTF,
                   Straights = DPT_OnStraight | DPT_OnStraightExtension,
                   Curves = DPT_OnCurve | DPT_OnCurveTangent | DPT_MidOfCurve | DPT_MidOfCurveTangent;

bool IsStraight(const SegmentC& s) { return s.GetGeometryType() == GeometryBaseC::GT_LineSegment; }
// The line is one unit long and runs with the chainage at either end of the segment, so a foot
// before the joint gets a negative distance.
Ptr<SegmentC> TangentAt(const SegmentC& segment, bool atEnd) {  // starts at the joint
  Point3DC joint = atEnd ? *segment.GetToPoint() : *segment.GetFromPoint();
  joint.SetZ(GMP::NaN());
  auto line = MakePtr<LineC>();
  line->Create(joint, atEnd ? segment.GetEndDirection() : segment.GetStartDirection(), 1.0);
  line->SetSpatialReference(segment.GetSpatialReference());
  return line;
}
CurveC::ExtensionT Extend(bool before, bool after) {
  if (before) return after ? CurveC::eExtendBoth : CurveC::eExtendBefore;
  return after ? CurveC::eExtendAfter : CurveC::eExtendNone;
}
}

// In an area the neighbours wrap around. The count is added first because the remainder of -1
// would stay negative: with 4 elements, -1 becomes 3 and 4 becomes 0. Where there is no neighbour
// the answer is false, so the element counts as open there.
bool GtkDesignPointsManagerC::IsTangential(int behind, int ahead) const {
  const int count = m_reference->GetSegmentCount();
  if (m_reference->IsArea()) behind = (behind + count) % count, ahead %= count;
  const Ptr<SegmentC> a = m_reference->GetSegment(behind), b = m_reference->GetSegment(ahead);
  return a && b && FindCorner(*a, *b, 0).isTangential;
}

// An empty result, for a point without an element or of a type not handled below, sends
// ProjectPointToCurve to the whole line.
std::vector<GtkDesignPointsManagerC::AimS> GtkDesignPointsManagerC::GetAims() const {
  const GtkDesignPointC& p = m_current.point;
  if (!p.m_poSegment) return {};
  const SegmentC& segment = *p.m_poSegment;
  const int index = p.m_usSegmentIndex;
  const double start = p.m_dSegmentStartChainage, end = start + segment.GetLength();
  const bool isStraight = IsStraight(segment);
  if (p.m_eType == DPT_Extension)
    return {{p.m_poSegment, index, start,
             Extend(start < m_reference->GetStartChainage(), start >= m_reference->GetStartChainage()), p.m_eType}};
  if (p.m_eType == DPT_RP) return {{TangentAt(segment, false), index, start, CurveC::eExtendBoth, p.m_eType, true}};
  if (p.m_eType & Corners) {
    const bool atEnd = p.m_eType & Behind;
    if (isStraight) return {{p.m_poSegment, index, start, CurveC::eExtendBoth, p.m_eType}};
    // On an arc from chainage 100 to 120, APB gets the tangent that counts from 120 and APF the
    // one that counts from 100.
    return {{TangentAt(segment, atEnd), index, atEnd ? end : start, CurveC::eExtendBoth, p.m_eType, true}};
  }
  const bool isOnCurve = p.m_eType & Curves, isAtEnd = p.m_eType & (DPT_BOP | DPT_EOP);
  if (!isOnCurve && !isAtEnd && !(p.m_eType & Straights)) return {};
  // At a tangential joint the neighbour carries on, so the element is not lengthened on that side.
  const bool isOpenBefore = !IsTangential(index - 1, index), isOpenAfter = !IsTangential(index, index + 1);
  if (isStraight)
    return {{p.m_poSegment, index, start, Extend(isOpenBefore, isOpenAfter), isAtEnd ? p.m_eType : DPT_OnStraight}};

  const bool isMiddle = p.m_eType & (DPT_MidOfCurve | DPT_MidOfCurveTangent);
  const TYPE_DesignPointT onTangent = isAtEnd ? p.m_eType : isMiddle ? DPT_MidOfCurveTangent : DPT_OnCurveTangent;
  // The arc has to stay in front: ProjectPointToCurve accepts the first aim at once if it fits and
  // compares only the others.
  std::vector<AimS> aims{{p.m_poSegment, index, start, CurveC::eExtendNone,
                          isAtEnd    ? p.m_eType
                          : isMiddle ? DPT_MidOfCurve
                                     : DPT_OnCurve}};
  // This tangent itself lies one unit past the joint, on the side of the arc. A foot 0.4 past the
  // joint would therefore be found on it, which is why Project turns such a foot away.
  if (isOpenBefore) aims.push_back({TangentAt(segment, false), index, start, CurveC::eExtendBefore, onTangent, true});
  if (isOpenAfter) aims.push_back({TangentAt(segment, true), index, end, CurveC::eExtendAfter, onTangent, true});
  return aims;
}

// A false return may already have overwritten foot and offset, so a caller that tries several aims
// must not keep using them.
bool GtkDesignPointsManagerC::Project(const AimS& aim, const Point3DC& point, Point3DC& foot, double& chainage,
                                      double& offset) {
  double along;
  if (aim.segment->ProjectPointToCurve(point, foot, along, offset, CurveC::eProjAlongCurve, aim.extension) != 0)
    return false;
  // The tangent at the start of an arc counts up to the arc, the one at its end from there on.
  if (aim.isTangent && aim.extension == CurveC::eExtendBefore && along > TOLERANCE) return false;
  // For the tangent at the end of an arc from 100 to 120, a foot 5 beyond the joint gives 120 + 5
  // = 125.
  chainage = aim.start + along;
  // Heights are looked up by the distance from the start of the line, not by the chainage.
  m_reference->TakeHeight(chainage - m_reference->GetStartChainage(), foot);
  m_basePoint = GtkDesignPointC();
  m_basePoint.m_dChainage = chainage;
  m_basePoint.m_eType = aim.type;
  m_basePoint.m_oGmpPoint = foot;
  m_basePoint.m_poSegment = aim.segment;
  m_basePoint.m_usSegmentIndex = aim.index;
  m_basePoint.m_dSegmentStartChainage = aim.start;

  const double start = m_reference->GetStartChainage();
  // On an extension the side follows from the end of the line it leaves, wherever the foot falls,
  // so it gets a line to draw in either case. A tangent counts with length 0 because its start is
  // the joint.
  const bool isExtension = aim.type == DPT_Extension, isAhead = isExtension && aim.start >= start;
  const bool isBefore = isExtension ? !isAhead : along < -TOLERANCE;
  const bool isBehind = isExtension ? isAhead : along > (aim.isTangent ? 0 : aim.segment->GetLength()) + TOLERANCE;
  m_baseExtension.SetEmpty();
  if (!isBefore && !isBehind) return true;
  // The drawn line begins where the element ends. Tangents and the extension behind the line have
  // that joint at their start; the extension before the line has it at its end.
  const bool fromStart = aim.isTangent || isAhead || (!isExtension && isBefore);
  Point3DC joint = fromStart ? *aim.segment->GetFromPoint() : *aim.segment->GetToPoint(), beyond;
  joint.SetZ(GMP::NaN());
  // On a straight 20 long, a foot at 25 gives a line from its end to 26.
  if (aim.segment->ComputePointAlongCurve(along + (isBefore ? -1 : 1), 0, beyond, CurveC::eProjAlongCurve,
                                          CurveC::eExtendBoth) == 0) {
    beyond.SetZ(GMP::NaN());
    m_baseExtension.Create(joint, beyond);  // to a metre beyond the foot
    m_baseExtension.SetSpatialReference(GetSpatialReference());
  }
  if (aim.type == DPT_OnStraight) m_basePoint.m_eType = DPT_OnStraightExtension;
  // BOP and EOP keep their type beyond a corner inside the line. With a start of 100 and a length
  // of 50, a foot at 97 turns into an extension, one at 130 does not.
  const bool isOutside = chainage < start - TOLERANCE || chainage > start + m_reference->GetLength() + TOLERANCE;
  if (isOutside && (aim.type & (DPT_BOP | DPT_EOP))) m_basePoint.m_eType = DPT_Extension;
  return true;
}

// The tolerance matters only when the whole line is measured; the aims do not use it. Foot,
// chainage and offset are reset first, so no values of an earlier call survive.
HRESULT GtkDesignPointsManagerC::ProjectPointToCurve(const Point3DC& point, Point3DC& foot, double& chainage,
                                                     double& offset, double tolerance) {
  foot = Point3DC();
  chainage = offset = GMP::NaN();
  m_baseExtension.SetEmpty();
  if (!QTN_ASSERT(m_reference)) return 1;
  const std::vector<AimS> aims = GetAims();
  const AimS* best = nullptr;
  double least = std::numeric_limits<double>::infinity();
  // An offset that is not a number fails the comparison and cannot win.
  for (const AimS& aim : aims)
    if (Project(aim, point, foot, chainage, offset) && std::abs(offset) < least) {
      best = &aim;
      least = std::abs(offset);
      if (best == &aims.front()) break;  // the tangents count beyond the arc only
    }
  if (best) {
    // Later aims have overwritten the results. If the start tangent gave offset 2 and the end
    // tangent 5, everything still describes the end tangent until the better one is projected
    // again.
    Project(*best, point, foot, chainage, offset);
    // The new type is again one of Straights or Curves, so the next call builds the same aims and
    // the type can change back. Observers are told after the base point is complete, and only on a
    // change.
    if ((m_current.point.m_eType & (Straights | Curves)) && m_basePoint.m_eType != m_current.point.m_eType) {
      m_current.point.m_eType = m_basePoint.m_eType;
      m_subject.Notify(TypeChanged);
    }
    return 0;
  }

  double distance;
  const HRESULT result = m_reference->ComputeBasePoint(point, foot, distance, offset, tolerance);
  m_basePoint = m_reference->GetBasePoint();
  chainage = m_reference->GetStartChainage() + distance;
  if (result == 0 && m_basePoint.m_eType == DPT_Extension) {
    // Projecting once more makes the line to draw. The aim holds the segment itself, because
    // Project resets m_basePoint.
    const AimS extension{m_basePoint.m_poSegment, m_basePoint.m_usSegmentIndex, m_basePoint.m_dSegmentStartChainage,
                         CurveC::eExtendBoth, DPT_Extension};
    Project(extension, point, foot, chainage, offset);
  }
  return result;
}

const GtkDesignPointC& GtkDesignPointsManagerC::GetBasePoint() const { return m_basePoint; }
bool GtkDesignPointsManagerC::GetBasePointExtension(LineC& line) const {
  line = m_baseExtension;
  return !line.IsEmpty();
}
bool GtkDesignPointsManagerC::GetDesignPointExtension(LineC& line) const {
  line.SetEmpty();
  const GtkDesignPointC& p = m_current.point;
  if (p.m_eType != DPT_Extension || !p.m_poSegment) return false;
  const bool isBefore = p.m_dChainage < m_reference->GetStartChainage();
  Point3DC from = isBefore ? *p.m_poSegment->GetToPoint() : *p.m_poSegment->GetFromPoint(), beyond;
  // Counted from the start of the segment: for a point at -5 on an extension that starts at -1, it
  // is -5 + 1 - 1 = -5, which is chainage -6, one beyond the point.
  const double along = p.m_dChainage - p.m_dSegmentStartChainage + (isBefore ? -1 : 1);
  if (p.m_poSegment->ComputePointAlongCurve(along, 0, beyond, CurveC::eProjAlongCurve, CurveC::eExtendBoth) != 0)
    return false;
  line.SetSpatialReference(GetSpatialReference());
  return line.Create(from, beyond) == 0;
}

// Zero filters and intervals leave the manager without listed points; only its current point is
// used.
GtkBasePointCalculatorC::GtkBasePointCalculatorC(GtkReferenceGeometryC* reference)
    : m_manager(reference, 0, 0, 0, 0, false, 0, 0, false) {}

// Finds the element a remembered point belongs to. A failure returns before the manager is
// touched, so the earlier design point stays in force.
bool GtkBasePointCalculatorC::SetDesignPoint(const Point3DC& point, TYPE_DesignPointT type, double chainage,
                                             double offset) {
  constexpr double NEAR = 0.001;
  auto& manager = m_manager;
  GtkReferenceGeometryC* reference = manager.m_reference.Get();
  if (!reference) return false;
  GtkDesignPointC found;
  const double start = reference->GetStartChainage();
  const unsigned cornerTypes = DPT_APB | DPT_APF | DPT_BPF | DPT_BPB | DPT_BOP_BPF | DPT_EOP_BPB;
  if (type & (cornerTypes | DPT_RP)) {
    double nearest = std::numeric_limits<double>::infinity();  // the place lies on the tangents of other joints, too
    for (size_t i = 0; i < reference->m_elements.size(); ++i) {
      const auto& element = reference->m_elements[i];
      const bool atEnd = type & Behind;
      const double place = start + element.start + (atEnd ? element.length : 0);
      double along = 0;
      bool fits;
      if (type == DPT_RP) {
        // For a centre, along stays 0, so the first arc that fits is kept.
        const auto* arc = dynamic_cast<const GMP::CircularArcC*>(element.segment.Get());
        fits = arc && std::abs(place - chainage) < NEAR && MAT::GetPlanDistance(arc->GetCentrePoint(), point) < NEAR;
      } else {
        Point3DC foot;
        double across;
        // In the header's example BPF (13, 77) has its foot 3 along the tangent of the element
        // ahead, which starts at 60: 60 + 3 matches chainage 63, and across matches the offset of
        // 3.
        fits = TangentAt(*element.segment, atEnd)
                       ->ProjectPointToCurve(point, foot, along, across, CurveC::eProjAlongCurve,
                                             CurveC::eExtendBoth) == 0 &&
               std::abs(place + along - chainage) < NEAR && std::abs(across - offset) < NEAR;
      }
      if (!fits || std::abs(along) >= nearest) continue;
      nearest = std::abs(along);
      found.m_poSegment = element.segment;
      found.m_usSegmentIndex = int(i);
      found.m_dSegmentStartChainage = start + element.start;
    }
  } else {
    Point3DC place;
    if (reference->ComputeDesignPoint(chainage, offset, place) != 0) return false;
    // Written with a negation so that a distance that is not a number fails, too.
    if (!(MAT::GetPlanDistance(place, point) < NEAR)) return false;
    found = reference->GetDesignPoint();
  }
  if (!found.m_poSegment) return false;
  // Type, chainage and position stay as remembered; only the element comes from the search.
  found.m_eType = type;
  found.m_dChainage = chainage;
  found.m_oGmpPoint = point;
  manager.m_offset = offset;
  manager.m_current = {found, chainage, offset};
  return true;
}
HRESULT GtkBasePointCalculatorC::ProjectPointToCurve(const Point3DC& point, Point3DC& foot, double& chainage,
                                                     double& offset, double tolerance) {
  return m_manager.ProjectPointToCurve(point, foot, chainage, offset, tolerance);
}
GtkDesignPointC GtkBasePointCalculatorC::GetBasePoint() const { return m_manager.GetBasePoint(); }
bool GtkBasePointCalculatorC::GetBasePointExtension(LineC& line) const { return m_manager.GetBasePointExtension(line); }
}
