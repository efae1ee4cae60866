#include "gtk/GTK_BaseLine.h"

#include "app/Helpers.h"
#include "geometry/Mat.h"

namespace GTK {
void BaseLineC::SetPoint(int index, const PointReferenceC& point) {
  if (QTN_ASSERT(index == 0 || index == 1)) m_points[size_t(index)] = point;
}
const PointReferenceC& BaseLineC::GetPoint(int index) const { return m_points[index == 1]; }

BaseLineC::ResultT BaseLineC::Create() {
  m_line.SetEmpty();
  try {
    std::array<GMP::Point3DC, 2> ends;
    for (size_t i = 0; i < 2; ++i) {
      SDI::PositionC position;
      if (!ABL::DBCommonFunctionsC::GetPosition(m_points[i].point, position)) return BL_Failed;
      if (!ABL::DBCommonFunctionsC::GetPoint3dFromTechPointRef(m_points[i].point, ends[i], false))
        return BL_NoConversion;
    }
    return Create(ends[0], ends[1]) ? BL_Ok : BL_Failed;
  } catch (const ODM::DbErrorC&) {
    m_line.SetEmpty();
    return BL_Failed;
  }
}

bool BaseLineC::Create(const GMP::Point3DC& from, const GMP::Point3DC& to) {
  m_line.SetEmpty();
  const double length = MAT::GetPlanDistance(from, to);
  return length >= 1e-4 && std::isfinite(length) && m_line.Create(from, to) == 0;
}
bool BaseLineC::Create(const GMP::Point3DC& origin, double azimuth) {
  GMP::Point3DC to = origin;
  to.SetID(0);
  to.SetX(origin.GetX() + std::sin(azimuth));
  to.SetY(origin.GetY() + std::cos(azimuth));
  to.SetZ(GMP::NaN());
  return Create(origin, to);
}
const GMP::LineC& BaseLineC::GetGeometry() const { return m_line; }

bool BaseLineC::GetPointAt(double along, double offset, GMP::Point3DC& out) const {
  if (m_line.ComputePointAlongCurve(along, offset, out, GMP::CurveC::eProjAlongCurve, GMP::CurveC::eExtendBoth) != 0)
    return false;
  const double from = m_line.GetFromPoint()->GetZ(), to = m_line.GetToPoint()->GetZ();
  out.SetZ(from + (to - from) * along / m_line.GetLength());
  return true;
}
bool BaseLineC::Project(const GMP::Point3DC& point, double& along, double& offset) const {
  GMP::Point3DC foot;
  return m_line.ProjectPointToCurve(point, foot, along, offset, GMP::CurveC::eProjAlongCurve,
                                    GMP::CurveC::eExtendBoth) == 0;
}
}
