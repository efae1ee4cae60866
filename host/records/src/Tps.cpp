#include "records/Tps.h"

namespace SDI {
double TPSMeasDataC::GetAzimuth() const {
  constexpr double turn = 2 * std::numbers::pi;
  double azimuth = std::fmod(m_faceKind == FK_Face2 ? m_hzAngle - std::numbers::pi : m_hzAngle, turn);
  if (azimuth < 0) azimuth += turn;
  return azimuth < turn ? azimuth : 0;  // a tiny negative angle rounds up to the full turn
}

bool TPSSetupDataC::GetCenteringPosAcc(float& v) const {
  if (m_stateFlags & 1) v = m_centeringPos;
  return m_stateFlags & 1;
}
bool TPSSetupDataC::GetCenteringHgtAcc(float& v) const {
  if (m_stateFlags & 2) v = m_centeringHgt;
  return m_stateFlags & 2;
}
}
