#pragma once
#include "base/Std.h"
#include "base/Zeta.h"
#include "geometry/Types.h"
#include "records/Tps.h"

namespace MAT {
bool AdjustAngle(double& angle, double lower = 0.0, double upper = 2 * ZETA::PI);  // used everywhere
double SwitchMathSurveyAngle(double);            // pi/2 - a in [0, 2pi); its own inverse; NaN stays NaN
double AngleDifference(double from, double to);  // to - from in (-pi, pi]
// The mean of directions, also of some on either side of north, in [0, 2 pi). NaN for none.
double MeanDirection(std::span<const double>);
// 0..pi; false when a side has no length
bool AngleAtPoint(const SDI::PositionC& a, const SDI::PositionC& at, const SDI::PositionC& b, double& angle);
}

namespace MAT {
// doubles, zero-filled; hides Eigen
class MatrixC {
 public:
  MatrixC(int rows, int cols);
  double& operator()(int r, int c);
  double operator()(int, int) const;
  int GetRows() const;
  int GetCols() const;
  // singular: filled with NaN, so that wrong results show; never throws
  MatrixC Transpose() const;
  MatrixC Inverse() const;
  MatrixC operator*(const MatrixC&) const, operator-(const MatrixC&) const, operator+(const MatrixC&) const,
                                                                            operator/(double) const;
  // sizes that don't fit: filled with NaN too
  // ascending, in one column; unit vectors in columns; the largest component of each positive
  bool CalcEigenvalueSym(MatrixC& vectors, MatrixC& values) const;

 private:
  int m_rows, m_cols;
  std::vector<double> m_values;  // row by row
};

ResultT WeightedMean(int n, const double* values, const double* weights, double* residuals, double& mean,
                     double& sdMean, double& sdSingle, double& min, double& max);
}

namespace MAT {
enum DistanceKindT { DK_Grid = 0, DK_Ground = 4 };  // stored by apps as plain numbers; others are taken as grid

ResultT Inverse(SDI::TPSMeasDataC& out, const SDI::PositionC& from, const SDI::PositionC& to,
                double deltaAzimuthCorrection, double instrumentHeight, double reflectorHeight);
ResultT Inverse(double& azimuth, double& zenith, double& slopeDist, double& horizontalDist, double& heightDiff,
                const SDI::PositionC& from, const SDI::PositionC& to, DistanceKindT = DK_Grid,
                double instrumentHeight = 0, double reflectorHeight = 0);
}

namespace MAT {
ResultT PolarPoint(SDI::PositionC& out, const SDI::PositionC& station, const SDI::TPSMeasDataC&, double turn,
                   double instrumentHeight);
ResultT PolarPoint(SDI::PositionC& out, const SDI::PositionC& from, double horizontalDist, double azimuth,
                   bool withHeight = true, double heightDiff = 0, DistanceKindT = DK_Grid);
ResultT PointByBearing(SDI::PositionC& out, const SDI::PositionC& at, double azimuth, double horizontalDist,
                       bool backBearing);
ResultT PointByTwoDistances(SDI::PositionC& out, const SDI::PositionC& a, const SDI::PositionC& b, double distA,
                            double distB, int location);
ResultT IntersectRays(SDI::PositionC& out, const SDI::PositionC& a, const SDI::PositionC& b, double azimuthA,
                      double azimuthB);
// true azimuth = grid azimuth + gamma: positive east of the central meridian in the north. False without a
// projection
bool MeridianConvergence(const SDI::PositionC&, double& gamma);
}

namespace MAT {
void ReduceDistance(double slopeDist, double zenith, const SDI::TPSCorrectionDataC&, double& horizontalDist,
                    double& heightDiff);
double HeightDifference(double slopeDist, double zenith, double instrumentHeight, double reflectorHeight,
                        const SDI::TPSCorrectionDataC&);
// the same height difference, mark to mark
}

namespace MAT {
bool TwoFaceMean(const SDI::TPSMeasDataC& face1, const SDI::TPSMeasDataC& face2, SDI::TPSMeasDataC& mean, int& checks,
                 // limits of all callers: pi/400, pi/400, 0.01. Further limits that
                 // they pass are not used
                 double limitHz, double limitV, double limitDist);
void ConvertToFace1(SDI::TPSMeasDataC&);  // Hz - pi, 2pi - V, face 1; nothing when it is face 1
// takes the offsets along, right, up into Hz, V, distance; 6 when a part is missing
ResultT ReduceToCentre(SDI::TPSMeasDataC& out, const SDI::TPSMeasDataC&);
}

namespace MAT {
// flag 1: outlier
struct ResidualT {
  double value;
  uint16_t flag;
};

ResultT CalcFreeStation(SDI::PositionC& station1, SDI::PositionC& station2, SDI::TPSSetupDataC& setup1,
                        SDI::TPSSetupDataC& setup2, std::vector<ResidualT>& direction, std::vector<ResidualT>& distance,
                        std::vector<double>& east1, std::vector<double>& east2, std::vector<double>& north1,
                        std::vector<double>& north2, double& scale, const std::vector<SDI::TPSMeasDataC>& observations,
                        const std::vector<SDI::PositionC>& control, uint16_t count, const SDI::TPSCorrectionDataC&,
                        const SDI::TPSSetupDataC& oldSetup, double acceptance, unsigned mask, unsigned robust);
ResultT CalcFreeStationHelmert(SDI::PositionC& station, SDI::TPSSetupDataC& setup, std::vector<ResidualT>& direction,
                               std::vector<ResidualT>& distance, std::vector<ResidualT>& height,
                               std::vector<double>& east, std::vector<double>& north, double& scale,
                               const std::vector<SDI::TPSMeasDataC>&, const std::vector<SDI::PositionC>&,
                               uint16_t count, const SDI::TPSSetupDataC& oldSetup, unsigned mask,
                               unsigned heightWeighting);
ResultT TransferHeight(SDI::PositionC& station, std::vector<ResidualT>& height, const std::vector<SDI::TPSMeasDataC>&,
                       const std::vector<SDI::PositionC>&, uint16_t count, const SDI::TPSCorrectionDataC&,
                       const SDI::TPSSetupDataC& oldSetup, double heightAcceptance, unsigned robust);
}
