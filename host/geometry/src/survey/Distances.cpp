// Measured distances: earth curvature and refraction, faces, offsets.
#include "survey/Place.h"

namespace MAT {
namespace {
constexpr double EARTH_RADIUS = 6378137;

double GridScale(const SDI::TPSCorrectionDataC& correction) {  // air is in the slope distance
  return 1 + (double(correction.GetPpmProjection()) + correction.GetPpmHeight() + correction.GetPpmIndividual()) * 1e-6;
}
}

void ReduceDistance(double slopeDist, double zenith, const SDI::TPSCorrectionDataC& correction, double& horizontalDist,
                    double& heightDiff) {
  const double k = correction.GetRefractionCoefficient(), up = slopeDist * std::cos(zenith),
               flat = std::abs(slopeDist * std::sin(zenith));
  const double distance = flat - (1 - k / 2) / EARTH_RADIUS * up * flat;
  heightDiff = up + (1 - k) / (2 * EARTH_RADIUS) * distance * distance;
  horizontalDist = distance * GridScale(correction);
}
void MeasuredDistance(double horizontalDist, double heightDiff, const SDI::TPSCorrectionDataC& correction,
                      double& slopeDist, double& zenith) {
  const double k = correction.GetRefractionCoefficient(), distance = horizontalDist / GridScale(correction);
  const double up = heightDiff - (1 - k) / (2 * EARTH_RADIUS) * distance * distance;
  const double flat = distance / (1 - (1 - k / 2) / EARTH_RADIUS * up);
  slopeDist = std::hypot(flat, up);
  zenith = std::atan2(flat, up);
}
double HeightDifference(double slopeDist, double zenith, double instrumentHeight, double reflectorHeight,
                        const SDI::TPSCorrectionDataC& correction) {
  double distance, heightDiff;
  ReduceDistance(slopeDist, zenith, correction, distance, heightDiff);
  return heightDiff + instrumentHeight - reflectorHeight;
}

bool IsFace2(const SDI::TPSMeasDataC& m) {
  return m.IsVerticalAngleValid() ? m.GetVAngle() > std::numbers::pi : m.GetFaceKind() == SDI::TPSMeasDataC::FK_Face2;
}

SightT ReadSight(const SDI::TPSMeasDataC& m, double instrumentHeight, const SDI::TPSCorrectionDataC& correction) {
  SightT sight;
  if (m.IsHorizontalAngleValid()) sight.azimuth = m.GetHzAngle() - (IsFace2(m) ? std::numbers::pi : 0);
  AdjustAngle(sight.azimuth);
  if (m.IsSlopeDistValid() && m.IsVerticalAngleValid()) {
    ReduceDistance(m.GetSlopeDist(), m.GetVAngle(), correction, sight.distance, sight.heightDiff);
    sight.heightDiff += instrumentHeight - m.GetReflectorHeight();
  }
  if (m.IsHorizontalDistValid()) sight.distance = m.GetHorizontalDist();
  if (m.GetValidFlags() & SDI::TPSMeasDataC::V_HeightDiff) sight.heightDiff = m.GetHeightDiff();
  return sight;
}

void ConvertToFace1(SDI::TPSMeasDataC& m) {
  if (m.GetFaceKind() != SDI::TPSMeasDataC::FK_Face2) return;
  double hz = m.GetHzAngle() - std::numbers::pi, v = TURN - m.GetVAngle();
  if (AdjustAngle(hz)) m.SetHzAngle(hz);
  if (AdjustAngle(v)) m.SetVAngle(v);
  m.SetFaceKind(SDI::TPSMeasDataC::FK_Face1);
}

bool TwoFaceMean(const SDI::TPSMeasDataC& face1, const SDI::TPSMeasDataC& face2, SDI::TPSMeasDataC& mean, int& checks,
                 double limitHz, double limitV, double limitDist) {
  const int leftOut = std::exchange(checks, 0);
  SDI::TPSMeasDataC a = face1, b = face2;
  if (a.GetFaceKind() == b.GetFaceKind()) return false;
  ConvertToFace1(a);
  ConvertToFace1(b);
  const unsigned valid = a.GetValidFlags() & b.GetValidFlags();
  const auto has = [&](unsigned bit) { return (valid & bit) != 0; };
  if (!has(SDI::TPSMeasDataC::V_HzAngle) || !has(SDI::TPSMeasDataC::V_VAngle)) return false;

  const double va = a.GetVAngle(), vb = b.GetVAngle(), hza = a.GetHzAngle(), hzb = b.GetHzAngle();
  const auto fail = [&](int check) { return checks = check, false; };
  if (!(leftOut & 1) && !(std::abs(AngleDifference(hza, hzb)) * std::sin((va + vb) / 2) <= limitHz)) return fail(1);
  if (!(leftOut & 2) && !(std::abs(va - vb) <= limitV)) return fail(2);
  if (!(leftOut & 4) && has(SDI::TPSMeasDataC::V_SlopeDist) &&
      !(std::abs(a.GetSlopeDist() - b.GetSlopeDist()) <= limitDist))
    return fail(4);

  const double north = std::sin(va) * std::cos(hza) + std::sin(vb) * std::cos(hzb),
               east = std::sin(va) * std::sin(hza) + std::sin(vb) * std::sin(hzb);
  double hz = std::atan2(east, north);
  AdjustAngle(hz);
  mean = a;
  mean.SetHzAngle(hz);
  mean.SetVAngle(std::atan2(std::hypot(north, east), std::cos(va) + std::cos(vb)));
  if (has(SDI::TPSMeasDataC::V_SlopeDist)) mean.SetSlopeDist((a.GetSlopeDist() + b.GetSlopeDist()) / 2);
  if (has(SDI::TPSMeasDataC::V_HzDist)) mean.SetHorizontalDist((a.GetHorizontalDist() + b.GetHorizontalDist()) / 2);
  if (has(SDI::TPSMeasDataC::V_HeightDiff)) mean.SetHeightDiff((a.GetHeightDiff() + b.GetHeightDiff()) / 2);
  mean.SetValidFlags(valid);
  mean.SetFaceKind(SDI::TPSMeasDataC::FK_Mean);
  return true;
}

ResultT ReduceToCentre(SDI::TPSMeasDataC& out, const SDI::TPSMeasDataC& measured) {
  constexpr unsigned needed = SDI::TPSMeasDataC::V_HzAngle | SDI::TPSMeasDataC::V_VAngle |
                              SDI::TPSMeasDataC::V_SlopeDist | SDI::TPSMeasDataC::V_Offsets;
  SDI::TPSMeasDataC m = measured;
  if ((m.GetValidFlags() & needed) != needed) return MAT_NoSolution;
  ConvertToFace1(m);
  const double along = m.GetOffsetLength(), right = m.GetOffsetRight(), up = m.GetOffsetUp();
  const double forward = m.GetSlopeDist() * std::sin(m.GetVAngle()) + along,
               height = m.GetSlopeDist() * std::cos(m.GetVAngle()) + up;
  double hz = m.GetHzAngle() + std::atan2(right, forward);
  if (!AdjustAngle(hz) || !std::isfinite(height)) return MAT_NoSolution;
  const double flat = std::hypot(forward, right);
  m.SetHzAngle(hz);
  m.SetVAngle(std::atan2(flat, height));
  m.SetSlopeDist(std::hypot(flat, height));
  m.SetHorizontalDist(std::hypot(m.GetHorizontalDist() + along, right));
  m.SetHeightDiff(m.GetHeightDiff() + up);
  m.SetOffsetLength(0), m.SetOffsetRight(0), m.SetOffsetUp(0);
  m.SetValidFlags(m.GetValidFlags() & ~unsigned(SDI::TPSMeasDataC::V_Offsets));
  out = m;
  return MAT_Ok;
}
}
