#include "line/HVR_LevelPoint.h"

#include "geometry/Mat.h"

namespace HVR {
namespace {
using MeasT = TPI::MeasDataC;
}

bool LevelPointC::Add(const MeasT& data) {
  constexpr unsigned needed = MeasT::V_HzAngle | MeasT::V_VAngle | MeasT::V_SlopeDist;
  const int face = data.GetFaceKind();
  if ((face != MeasT::FK_Face1 && face != MeasT::FK_Face2) || (data.GetValidFlags() & needed) != needed) return false;
  TPI::CorrectionsC corrections;
  corrections.Get();
  SDI::TPSCorrectionDataC onGround;  // the way of a line has no scale of the grid
  onGround.SetRefractionCoefficient(corrections.GetRefractionCoefficient());
  MeasT reduced = data;
  MAT::ConvertToFace1(reduced);
  FaceS sight{data, 0, 0};
  MAT::ReduceDistance(reduced.GetSlopeDist(), reduced.GetVAngle(), onGround, sight.distance, sight.rise);
  if (IsComplete() || IsMeasuredElsewhere(data.GetAzimuth())) ForgetMeasurement();
  m_faces[size_t(face - 1)] = sight;
  SetReflectorHeight(m_reflectorHeight);
  return true;
}

bool LevelPointC::HasFace(int face) const { return m_faces[size_t(face - 1)].has_value(); }
bool LevelPointC::IsMeasured() const { return HasFace(1) || HasFace(2); }
bool LevelPointC::IsComplete() const { return HasFace(1) && HasFace(2); }
bool LevelPointC::IsMeasuredElsewhere(double azimuth) const {
  constexpr double near = 2 * ZETA::PI / 200;
  return IsMeasured() && std::abs(MAT::AngleDifference(azimuth, GetMeasData(HasFace(1) ? 1 : 2).GetAzimuth())) > near;
}
const MeasT& LevelPointC::GetMeasData(int face) const { return m_faces[size_t(face - 1)].value().data; }

double LevelPointC::GetReflectorHeight() const { return m_reflectorHeight; }
void LevelPointC::SetReflectorHeight(double metres) {
  m_reflectorHeight = metres;
  if (std::isnan(metres)) return;
  for (auto& face : m_faces)
    if (face) face->data.SetReflectorHeight(float(metres));
}

double LevelPointC::GetMean(int face, double FaceS::*value) const {
  if (face != 0) return HasFace(face) ? *m_faces[size_t(face - 1)].*value : NAN;
  if (IsComplete()) return (*m_faces[0].*value + *m_faces[1].*value) / 2;
  return GetMean(HasFace(1) ? 1 : 2, value);
}
double LevelPointC::GetHeightDiff(int face) const { return m_reflectorHeight - GetMean(face, &FaceS::rise); }
double LevelPointC::GetHzDist(int face) const { return GetMean(face, &FaceS::distance); }

void LevelPointC::ForgetMeasurement() { m_faces = {}; }
}
