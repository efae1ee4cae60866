#include "setup/MIG_Traverse.h"

#include "geometry/Mat.h"

namespace MIG {
namespace {
using MeasT = TPI::MeasDataC;
using DifferencesT = TBLEx::FaceDifferencesT;
constexpr double DifferencesT::*PARTS[] = {&DifferencesT::Hz, &DifferencesT::V, &DifferencesT::HorizontalDist,
                                           &DifferencesT::SlopeDist, &DifferencesT::Height};

DifferencesT Magnitudes(DifferencesT differences) {
  for (const auto part : PARTS) differences.*part = std::abs(differences.*part);
  return differences;
}

DifferencesT MeanDifferences(const std::vector<DifferencesT>& all) {
  DifferencesT mean = NO_DIFFERENCES;
  for (const auto part : PARTS) {
    double sum = 0;
    int count = 0;
    for (const DifferencesT& one : all)
      if (!std::isnan(one.*part)) sum += one.*part, ++count;
    if (count > 0) mean.*part = sum / count;
  }
  return mean;
}

double Turned(double angle) {
  MAT::AdjustAngle(angle);
  return angle;
}
}

bool TraversePegC::IsMeasured() const {
  return std::any_of(Sets.begin(), Sets.end(), [](const TraversePointC& p) { return p.Faces[0] || p.Faces[1]; });
}

bool GetExpectedSight(const PegPointC& from, const PegPointC& to, ExpectedSightT& sight) {
  if (!from.IsValid2D() || !to.IsValid2D()) return false;
  double azimuth, zenith, slope, horizontal, height;
  const MAT::ResultT result = MAT::Inverse(azimuth, zenith, slope, horizontal, height,
                                           GMP::ToPosition(from.GetPosition()), GMP::ToPosition(to.GetPosition()));
  if (result != MAT::MAT_3DSolution && result != MAT::MAT_2DSolution) return false;
  sight = {azimuth, horizontal, result == MAT::MAT_3DSolution ? height : GMP::NaN()};
  return true;
}

DifferencesT CompareWithCoordinates(const MeasT& data, const ExpectedSightT& expected) {
  DifferencesT differences = NO_DIFFERENCES;
  if (data.IsHorizontalDistValid())
    differences.HorizontalDist = std::abs(data.GetHorizontalDist() - expected.HorizontalDist);
  if (data.GetValidFlags() & MeasT::V_HeightDiff)
    differences.Height = std::abs(data.GetHeightDiff() - expected.HeightDiff);
  return differences;
}

bool TraverseC::Take(const MeasT& data, bool bothFaces, const ConfigTolerancesC& tolerances, TraversePointC& point) {
  TraversePointC taken = point;
  const size_t face = data.GetFaceKind() == MeasT::FK_Face2;
  taken.Faces[face] = data;
  taken.Mean.reset();
  taken.Differences = NO_DIFFERENCES;
  if (!bothFaces) {
    taken.Mean = data;
  } else if (taken.Faces[0] && taken.Faces[1]) {
    TBLEx::FacePairC pair;
    if (!pair.Add(*taken.Faces[0]) || !pair.Add(*taken.Faces[1]) || !pair.Calculate()) return false;
    taken.Mean = pair.GetMean();
    taken.Differences = Magnitudes(pair.GetDifferences());
  }
  taken.Exceeded = tolerances.GetExceeded(taken.Differences);
  point = taken;
  return true;
}

bool TraverseC::CalculateAveraged(const SetupT& setup) {
  ExpectedSightT expected;
  if (Pegs.empty() || !GetExpectedSight(setup.SetupPeg, setup.BacksightPeg, expected)) return false;
  for (TraversePegC& peg : Pegs) {
    std::vector<MeasT> means;
    std::vector<DifferencesT> differences;
    for (const TraversePointC& set : peg.Sets) {
      if (!set.Mean) continue;
      means.push_back(*set.Mean);
      differences.push_back(set.Differences);
    }
    if (!TBLEx::MeanMeasurement(means, peg.Mean)) return false;
    peg.Differences = MeanDifferences(differences);
  }
  const double backsight = Pegs.front().Mean.GetAzimuth();
  m_hzCorrection = Turned(expected.Azimuth - backsight);
  for (TraversePegC& peg : Pegs) {
    peg.HzAngle = Turned(MAT::AngleDifference(backsight, peg.Mean.GetAzimuth()));
    peg.GradeHeight = GMP::NaN();
    peg.Position = {};
    if (!peg.Mean.IsHorizontalDistValid()) continue;
    peg.GradeHeight =
        setup.SetupPeg.GradeHeight + peg.GradeShift + peg.Mean.GetHorizontalDist() * std::tan(peg.GradeAngle);
    MAT::PolarPoint(peg.Position, GMP::ToPosition(setup.SetupPeg.GetPosition()), peg.Mean, m_hzCorrection,
                    setup.InstrumentHeight);
  }
  return true;
}
}
