#include "model/CDT_Pipe.h"

namespace CDT {
namespace {
// A line without heights may come with zeros in their place, but a point of a job may lie at 0.
bool HasHeights(const GTK::GtkReferenceGeometryC& line) {
  bool hasHeight = line.GetReferenceType() == GMP::GeometryBaseC::GT_Polyline3D;
  for (int i = 0; i < line.GetSegmentCount() && !hasHeight; ++i)
    for (const auto* end : {line.GetSegment(i)->GetFromPoint(), line.GetSegment(i)->GetToPoint()})
      hasHeight |= end->GetID() != 0 || std::abs(end->GetZ()) > 0;
  return hasHeight;
}

double GetDesignHeight(GTK::GtkReferenceGeometryC& line, const ReferenceC& reference, const GMP::Point3DC& foot) {
  if (reference.heightSource == ReferenceC::HS_UserEntered) return reference.userHeight;
  if (!HasHeights(line)) return GMP::NaN();
  if (reference.heightSource == ReferenceC::HS_FromLine) return foot.GetZ();
  GMP::Point3DC start;
  double distance = 0, offset = 0;
  const GMP::Point3DC* place = line.GetStartPoint();
  return place && line.ComputeBasePoint(*place, start, distance, offset) == 0 ? start.GetZ() : GMP::NaN();
}
}

bool ReferenceC::Compute(const SDI::PositionC& grid, PointResultS& result) const {
  result.chainage = result.offset = result.heightDiff = result.designHeight = GMP::NaN();
  GTK::GtkReferenceGeometryC* line = m_model.GetGtkModel().GetReferenceGeometry();
  double distance = 0;
  if (!line || line->ComputeBasePoint(GMP::ToPoint(grid), result.foot, distance, result.offset) != 0) return false;
  result.isOutside = line->GetBasePoint().m_eType & GTK::DPT_Extension;
  result.chainage = line->GetStartChainage() + distance;
  const double height = GetDesignHeight(*line, *this, result.foot);
  if (!std::isfinite(height) || height <= SDI::NO_HEIGHT) return true;
  result.designHeight = height;
  if (HasHeight(grid)) result.heightDiff = grid.GetOrd3() - height;
  return true;
}
}
