#include "records/Position.h"

namespace SDI {
bool QualityC::Root(unsigned needed, double sum, double& out) const {
  if ((m_valid & needed) != needed) return false;
  out = m_scale * std::sqrt(sum);
  return true;
}

bool QualityC::GetCQ(int dimension, double& cq) const {
  const auto& c = m_covariance;
  switch (dimension) {
    case 1:
      return Root(QV_Height, c[5], cq);
    case 2:
      return Root(QV_First | QV_Second, c[0] + c[3], cq);
    case 3:
      return Root(QV_First | QV_Second | QV_Height, c[0] + c[3] + c[5], cq);
    default:
      return false;
  }
}

bool QualityC::GetSigma(int component, double& sigma) const {
  switch (component) {
    case 1:
      return Root(QV_First, m_covariance[0], sigma);
    case 2:
      return Root(QV_Second, m_covariance[3], sigma);
    case 3:
      return Root(QV_Height, m_covariance[5], sigma);
    default:
      return false;
  }
}

PositionC PositionC::InGrid(double northing, double easting, double height) {
  PositionC position;
  position.m_crs = {CrsC::CS_Grid, CrsC::GD_Local, CrsC::HK_Orthometric};
  position.m_coordinates = {northing, easting, std::isnan(height) ? NO_HEIGHT : height};
  return position;
}

unsigned PositionC::ClassToMask(int coordinateClass) {
  const int bit = coordinateClass / 5 - 2;
  return bit < 0 || bit > 31 ? 0 : 1u << bit;
}

int PositionC::GetNumOfDimensions() const {
  const bool plan = !std::isnan(GetOrd1()) && !std::isnan(GetOrd2());
  const bool height = GetOrd3() > NO_HEIGHT;
  switch (m_crs.GetSystemKind()) {
    case CrsC::CS_Cartesian:
      return plan && height ? 3 : 0;
    case CrsC::CS_Geodetic:
    case CrsC::CS_Grid:
      return (plan ? 2 : 0) + (height ? 1 : 0);
    case CrsC::CS_Vertical:
      return height ? 1 : 0;
    default:
      return 0;
  }
}

bool PositionC::operator==(const PositionC& other) const {
  const auto same = [](double a, double b) { return a == b || (std::isnan(a) && std::isnan(b)); };
  return m_crs == other.m_crs && same(GetOrd1(), other.GetOrd1()) && same(GetOrd2(), other.GetOrd2()) &&
         same(GetOrd3(), other.GetOrd3());
}
}
