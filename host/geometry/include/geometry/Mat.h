#pragma once
#include "base/Std.h"
#include "base/Zeta.h"
#include "geometry/Types.h"
#include "records/Tps.h"

namespace MAT {
// Turns the angle by whole circles until it lies between the two limits. False: it is no number.
bool AdjustAngle(double& angle, double lower = 0.0, double upper = 2 * ZETA::PI);
double SwitchMathSurveyAngle(double);            // pi/2 - a in [0, 2pi); its own inverse; NaN stays NaN
double AngleDifference(double from, double to);  // to - from in (-pi, pi]
// The mean of directions, also of some on either side of north, in [0, 2 pi). NaN for none.
double MeanDirection(std::span<const double>);
// 0..pi; false when a side has no length
bool AngleAtPoint(const SDI::PositionC& a, const SDI::PositionC& at, const SDI::PositionC& b, double& angle);

// A matrix of doubles, zero at first. What can't be computed (sizes that don't fit, the inverse of a singular one) is
// filled with NaN, so that it shows; nothing throws.
class MatrixC {
 public:
  MatrixC(int rows, int cols);
  double& operator()(int r, int c);
  double operator()(int, int) const;
  int GetRows() const;
  int GetCols() const;
  MatrixC Transpose() const;
  MatrixC Inverse() const;
  MatrixC operator*(const MatrixC&) const;
  MatrixC operator-(const MatrixC&) const;
  MatrixC operator+(const MatrixC&) const;
  MatrixC operator/(double) const;
  // Of a symmetric one. Values: ascending, in one column; vectors: unit vectors in columns; the largest component of
  // each positive
  bool CalcEigenvalueSym(MatrixC& vectors, MatrixC& values) const;

 private:
  int m_rows, m_cols;
  std::vector<double> m_values;  // row by row
};

// Residuals: value minus mean; null: not wanted. Deviations: of the mean, and of one value of weight 1. MAT_NoSolution:
// no values, or no weight.
ResultT WeightedMean(int n, const double* values, const double* weights, double* residuals, double& mean,
                     double& sdMean, double& sdSingle, double& min, double& max);

// ---- From one point to another, and back. All angles are oriented: an azimuth and a horizontal angle are the same
// thing
//
// Answers: MAT_3DSolution with plan and height, MAT_2DSolution with plan alone, MAT_SamePoint above one another,
// MAT_1DSolution when one of the points has a height alone.

// In plan, in one grid. NaN: one of the places isn't known
inline double GetPlanDistance(const GMP::VertexC& a, const GMP::VertexC& b) {
  return std::hypot(b.GetX() - a.GetX(), b.GetY() - a.GetY());
}
inline double GetPlanDistance(const SDI::PositionC& a, const SDI::PositionC& b) {
  return GetPlanDistance(GMP::ToPoint(a), GMP::ToPoint(b));
}

// Ground distances are those that a tape measures: longer than in the grid by scale and height.
enum DistanceKindT { DK_Grid = 0, DK_Ground = 4 };

// Where the telescope must point to meet a reflector at `to`: horizontal angle, zenith angle and distances, in face 1.
// Its validity bits tell what there is. The correction does not turn the result.
ResultT Inverse(SDI::TPSMeasDataC& out, const SDI::PositionC& from, const SDI::PositionC& to,
                double deltaAzimuthCorrection, double instrumentHeight, double reflectorHeight);
ResultT Inverse(double& azimuth, double& zenith, double& slopeDist, double& horizontalDist, double& heightDiff,
                const SDI::PositionC& from, const SDI::PositionC& to, DistanceKindT = DK_Grid,
                double instrumentHeight = 0, double reflectorHeight = 0);

// ---- New points, in the local grid. Class, source and quality are the caller's to set

// The point that was measured. Azimuth: horizontal angle + turn.
ResultT PolarPoint(SDI::PositionC& out, const SDI::PositionC& station, const SDI::TPSMeasDataC&, double turn,
                   double instrumentHeight);
ResultT PolarPoint(SDI::PositionC& out, const SDI::PositionC& from, double horizontalDist, double azimuth,
                   bool withHeight = true, double heightDiff = 0, DistanceKindT = DK_Grid);
// backBearing: the azimuth leads from the new point to the known one. Height: that of the known one.
ResultT PointByBearing(SDI::PositionC& out, const SDI::PositionC& at, double azimuth, double horizontalDist,
                       bool backBearing);
// location: 0 right, 1 left of the way from a to b. Height: the mean of both. MAT_NoSolution: the distances are too
// short.
ResultT PointByTwoDistances(SDI::PositionC& out, const SDI::PositionC& a, const SDI::PositionC& b, double distA,
                            double distB, int location);
// MAT_NoSolution for parallel rays and for a crossing behind one of the stations. The height in `out` stays.
ResultT IntersectRays(SDI::PositionC& out, const SDI::PositionC& a, const SDI::PositionC& b, double azimuthA,
                      double azimuthB);
// true azimuth = grid azimuth + gamma: positive east of the central meridian in the north. False without a
// projection
bool MeridianConvergence(const SDI::PositionC&, double& gamma);

// ---- Earth curvature and refraction: slope distance and zenith angle to horizontal distance and height difference

// from the tilting axis to the reflector
void ReduceDistance(double slopeDist, double zenith, const SDI::TPSCorrectionDataC&, double& horizontalDist,
                    double& heightDiff);
// the way back: what the instrument measures to a reflector there
void MeasuredDistance(double horizontalDist, double heightDiff, const SDI::TPSCorrectionDataC&, double& slopeDist,
                      double& zenith);
// from mark to mark
double HeightDifference(double slopeDist, double zenith, double instrumentHeight, double reflectorHeight,
                        const SDI::TPSCorrectionDataC&);

// The mean of a measurement in both faces. False: both are of one face, or differ by more than a limit. `checks` comes
// in with the checks to leave out (1 Hz, 2 V, 4 distance) and leaves with the one that failed, 0 for none.
bool TwoFaceMean(const SDI::TPSMeasDataC& face1, const SDI::TPSMeasDataC& face2, SDI::TPSMeasDataC& mean, int& checks,
                 double limitHz, double limitV, double limitDist);
void ConvertToFace1(SDI::TPSMeasDataC&);  // Hz - pi, 2pi - V, face 1; nothing when it is face 1
// Takes the offsets along, right, up into Hz, V, distance. MAT_NoSolution: a part is missing.
ResultT ReduceToCentre(SDI::TPSMeasDataC& out, const SDI::TPSMeasDataC&);

// ---- Free station. Entry i of each table belongs to observation i; entries past `count` stay as they were

// Where the target was seen minus where it is known to be. Flag 1: suspicious; it counted all the same.
struct ResidualT {
  double value;
  uint16_t flag;
};

// Position and orientation of a station from sights to known points.
//
// station1 comes in with system, class and source set. `scale` is a factor on measured distances; 1 unless the mask has
// bit 4. `acceptance`: how far a known point may lie off, in metres, before it is marked; it never becomes a weight.
// `robust`, unless 0: what lies far off counts the less.
// Mask: 1 position, 2 orientation, 4 scale, 8 height; 2 alone keeps the position. Answers MAT_OneSolution, or
// MAT_TwoSolutions when the sights fit two places.
ResultT CalcFreeStation(SDI::PositionC& station1, SDI::PositionC& station2, SDI::TPSSetupDataC& setup1,
                        SDI::TPSSetupDataC& setup2, std::vector<ResidualT>& direction, std::vector<ResidualT>& distance,
                        std::vector<double>& east1, std::vector<double>& east2, std::vector<double>& north1,
                        std::vector<double>& north2, double& scale, const std::vector<SDI::TPSMeasDataC>& observations,
                        const std::vector<SDI::PositionC>& control, uint16_t count, const SDI::TPSCorrectionDataC&,
                        const SDI::TPSSetupDataC& oldSetup, double acceptance, unsigned mask, unsigned robust);
// The same by a similarity transformation in closed form. heightWeighting 0: by 1/s, else by 1/s^2.
ResultT CalcFreeStationHelmert(SDI::PositionC& station, SDI::TPSSetupDataC& setup, std::vector<ResidualT>& direction,
                               std::vector<ResidualT>& distance, std::vector<ResidualT>& height,
                               std::vector<double>& east, std::vector<double>& north, double& scale,
                               const std::vector<SDI::TPSMeasDataC>&, const std::vector<SDI::PositionC>&,
                               uint16_t count, const SDI::TPSSetupDataC& oldSetup, unsigned mask,
                               unsigned heightWeighting);
// The height of a station from sights to points with heights; one is enough.
ResultT TransferHeight(SDI::PositionC& station, std::vector<ResidualT>& height, const std::vector<SDI::TPSMeasDataC>&,
                       const std::vector<SDI::PositionC>&, uint16_t count, const SDI::TPSCorrectionDataC&,
                       const SDI::TPSSetupDataC& oldSetup, double heightAcceptance, unsigned robust);
}
