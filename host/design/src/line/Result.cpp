/*
 * Reads and clears the places of a result, one for each set, with point, distance, offset and the
 * values of both alignments.
 */
#include "design/Stringline.h"
#include "geometry/Mat.h"

namespace RCL {
const GMP::Point3DC& Result3DC::GetPoint(SetT set) const { return m_sets[set].point; }
DoubleC Result3DC::GetDistance(SetT set) const { return m_sets[set].distance; }
DoubleC Result3DC::GetDistance2D() const { return GetDistance(RS_Plan); }
DoubleC Result3DC::GetOffset(SetT set) const { return m_sets[set].offset; }
ExtStatusT Result3DC::GetExtStatus(AlignmentT alignment, SetT set) const {
  return m_sets[set].alignments[alignment].status;
}
DoubleC Result3DC::GetDirection(AlignmentT alignment, SetT set) const {
  return m_sets[set].alignments[alignment].direction;
}
DoubleC Result3DC::GetRadius(AlignmentT alignment, SetT set) const { return m_sets[set].alignments[alignment].radius; }
int Result3DC::GetElementType(AlignmentT alignment, SetT set) const { return m_sets[set].alignments[alignment].type; }
// Directions are kept as mathematical angles; the survey angle is made only on request.
DoubleC Result3DC::GetAzimuth() const { return MAT::SwitchMathSurveyAngle(GetDirection(ALN_Horizontal).GetDbl()); }
DoubleC Result3DC::GetZenithAngle() const { return MAT::SwitchMathSurveyAngle(GetDirection(ALN_Vertical).GetDbl()); }

// Clearing keeps the status, so a caller can still tell why there is no value. The braces rebuild
// the alignment from its status alone, which puts direction, radius and type back to their
// defaults.
void Result3DC::ClearHorizontal(SetT set) {
  PlaceS& place = m_sets[set];
  place.distance.SetInvalid(), place.offset.SetInvalid();
  place.point.SetX(GMP::NaN()), place.point.SetY(GMP::NaN());
  place.alignments[ALN_Horizontal] = {place.alignments[ALN_Horizontal].status};
}
void Result3DC::ClearVertical(SetT set) {
  m_sets[set].point.SetZ(GMP::NaN());
  m_sets[set].alignments[ALN_Vertical] = {m_sets[set].alignments[ALN_Vertical].status};
}
}
