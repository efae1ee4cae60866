#pragma once
// A position in the job's grid, as survey computations use it.
#include "geometry/Mat.h"

namespace MAT {
constexpr double TURN = 2 * std::numbers::pi;
constexpr double SAME_PLACE = 1e-4;  // metres in plan

struct PlaceT {
  double north = GMP::NaN(), east = GMP::NaN(), height = GMP::NaN();  // NaN: not known
  bool HasPlan() const { return !std::isnan(north); }
  bool HasHeight() const { return !std::isnan(height); }
};

ResultT Localise(const SDI::PositionC&, PlaceT&);  // 0; 6 when it holds nothing; 17 to 21 when it can't be converted
ResultT Put(SDI::PositionC& out,
            const PlaceT&);  // local grid; 11 with a height, 10 without. Class, source and quality stay
inline double PlanDistance(const PlaceT& a, const PlaceT& b) { return std::hypot(b.north - a.north, b.east - a.east); }
double Azimuth(const PlaceT& from, const PlaceT& to);
PlaceT Move(const PlaceT& from, double azimuth, double distance);  // the height stays
ResultT GroundToGrid(const PlaceT& a, const PlaceT& b,
                     double& factor);  // on ground distances between the two; 1 without a projection. 0, 17 to 21

struct SightT {  // to the target mark. NaN: not measured
  double azimuth = GMP::NaN(), distance = GMP::NaN(), heightDiff = GMP::NaN();
};
SightT ReadSight(const SDI::TPSMeasDataC&, double instrumentHeight,
                 const SDI::TPSCorrectionDataC&);  // the record's own distance and height count first
bool IsFace2(const SDI::TPSMeasDataC&);
}
