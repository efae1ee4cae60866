#pragma once
#include "geometry/Line.h"
#include "job/KeptPoint.h"

namespace PLS {
enum PileMethodT {
  PM_Circular = 0,     // three or more points around the pile
  PM_Square = 1,       // two opposite corners
  PM_Rectangular = 2,  // three corners, in any order
  PM_NoCorners = 3     // two points on side A, then two on side B; the lengths of the sides are known
};

struct MeasuredPointC {
  GMP::Point3DC Position;
  ODM::KeptPointC DbPoint = {};  // null: the shot shown now, not stored
  double CircleResidual = GMP::NaN(), PlaneDistance = GMP::NaN();
};

// One measured level of a pile: its top or its base. It lies in the plane that fits its points best.
class PileC {
 public:
  enum CalcResultT { PCR_Ok, PCR_TooFewPoints, PCR_PlaneFailed, PCR_CircleFailed, PCR_ConstructionFailed };

  PileMethodT GetMethod() const;
  void SetMethod(PileMethodT);
  void SetLengths(double sideA, double sideB);  // design sides, for PM_NoCorners

  std::vector<MeasuredPointC>& GetPoints();
  const std::vector<MeasuredPointC>& GetPoints() const;
  bool HasEnoughPoints() const;
  bool IsComplete() const;  // further points don't fit the method; a circle takes any number

  CalcResultT Calculate();  // all but PCR_Ok: nothing below is defined

  const GMP::Point3DC& GetCentrePt() const;
  double GetRadius() const;                              // NaN unless PM_Circular
  bool GetCentreSigmas(std::array<double, 3>&) const;    // easting, northing, height; false: fewer than four points
  double GetRadiusSigma() const;                         // NaN likewise
  const std::vector<GMP::Point3DC>& GetContour() const;  // closed: the last point is the first; a circle in chords
  // Between the section and one square to the axis of that zenith angle and azimuth. NaN: it needn't be square.
  double GetTilt(double zenithAngle, double direction) const;
  void Clear();  // the method stays

 private:
  struct ResultS {
    GMP::Point3DC centre;
    double radius = GMP::NaN(), radiusSigma = GMP::NaN();
    std::optional<std::array<double, 3>> sigmas;
    std::vector<GMP::Point3DC> contour;
    std::optional<GMP::VectorC> normal;
  };
  CalcResultT CalculateCircular();
  CalcResultT CalculateSquare();
  CalcResultT CalculateRectangular();
  CalcResultT CalculateNoCorners();
  void SetOutline(const std::vector<GMP::VectorC>& corners);

  PileMethodT m_method = PM_Circular;
  double m_lengthA = GMP::NaN(), m_lengthB = GMP::NaN();
  std::vector<MeasuredPointC> m_points;
  ResultS m_result;
};
}
