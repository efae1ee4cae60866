// New points from directions and distances.
#include "coordinates/Factors.h"
#include "survey/Place.h"

namespace MAT {
namespace {
ResultT LocaliseStation(const SDI::PositionC& position, PlaceT& place) {
  const ResultT result = Localise(position, place);
  return result == MAT_Ok && !place.HasPlan() ? MAT_1DSolution : result;
}
ResultT LocaliseBoth(const SDI::PositionC& a, const SDI::PositionC& b, PlaceT& pa, PlaceT& pb) {  // without a place: 6
  for (auto [position, place] : {std::pair(&a, &pa), std::pair(&b, &pb)})
    if (const ResultT result = LocaliseStation(*position, *place); result != MAT_Ok)
      return result == MAT_1DSolution ? MAT_NoSolution : result;
  return MAT_Ok;
}
}

ResultT PolarPoint(SDI::PositionC& out, const SDI::PositionC& station, const SDI::TPSMeasDataC& measured, double turn,
                   double instrumentHeight) {
  PlaceT from;
  if (const ResultT result = LocaliseStation(station, from); result != MAT_Ok) return result;
  const bool hasDistance =
      measured.IsHorizontalDistValid() || (measured.IsSlopeDistValid() && measured.IsVerticalAngleValid());
  if (!measured.IsHorizontalAngleValid() || !hasDistance) return MAT_NoSolution;
  const SightT sight = ReadSight(measured, instrumentHeight, {});
  if (!std::isfinite(sight.azimuth + sight.distance + turn)) return MAT_BadInput;
  PlaceT point = Move(from, sight.azimuth + turn, sight.distance);
  point.height += sight.heightDiff;
  return Put(out, point);
}

ResultT PolarPoint(SDI::PositionC& out, const SDI::PositionC& from, double horizontalDist, double azimuth,
                   bool withHeight, double heightDiff, DistanceKindT kind) {
  PlaceT start;
  if (const ResultT result = LocaliseStation(from, start); result != MAT_Ok) return result;
  if (!std::isfinite(horizontalDist) || !std::isfinite(azimuth)) return MAT_BadInput;
  PlaceT point = Move(start, azimuth, horizontalDist);
  for (int round = 0; kind == DK_Ground && round < 3; ++round) {  // the factor is that of the middle
    if (withHeight) point.height += heightDiff;
    double factor;
    if (const ResultT result = GroundToGrid(start, point, factor); result != MAT_Ok) return result;
    point = Move(start, azimuth, horizontalDist * factor);
  }
  point.height = withHeight ? start.height + heightDiff : GMP::NaN();
  return Put(out, point);
}

ResultT PointByBearing(SDI::PositionC& out, const SDI::PositionC& at, double azimuth, double horizontalDist,
                       bool backBearing) {
  return PolarPoint(out, at, horizontalDist, backBearing ? azimuth + std::numbers::pi : azimuth);
}

ResultT PointByTwoDistances(SDI::PositionC& out, const SDI::PositionC& a, const SDI::PositionC& b, double distA,
                            double distB, int location) {
  PlaceT pa, pb;
  if (const ResultT result = LocaliseBoth(a, b, pa, pb); result != MAT_Ok) return result;
  if (!std::isfinite(distA) || !std::isfinite(distB)) return MAT_NoSolution;
  const double base = PlanDistance(pa, pb);
  if (base <= SAME_PLACE) return MAT_SamePoint;
  constexpr double gap = 1e-3;  // within which the circles still touch
  if (distA < 0 || distB < 0 || base > distA + distB + gap || base < std::abs(distA - distB) - gap)
    return MAT_NoSolution;
  const double along = (base + (distA - distB) * (distA + distB) / base) / 2;
  const double across = std::sqrt(std::max(0.0, (distA - along) * (distA + along)));
  const double azimuth = Azimuth(pa, pb);
  PlaceT point = Move(Move(pa, azimuth, along), azimuth + (location == 0 ? 1 : -1) * std::numbers::pi / 2, across);
  point.height = (pa.height + pb.height) / 2;
  Put(out, point);
  return MAT_Ok;
}

ResultT IntersectRays(SDI::PositionC& out, const SDI::PositionC& a, const SDI::PositionC& b, double azimuthA,
                      double azimuthB) {
  PlaceT pa, pb;
  if (const ResultT result = LocaliseBoth(a, b, pa, pb); result != MAT_Ok) return result;
  if (!std::isfinite(azimuthA) || !std::isfinite(azimuthB)) return MAT_NoSolution;
  const double sine = std::sin(azimuthB - azimuthA), dn = pb.north - pa.north, de = pb.east - pa.east;
  if (std::abs(sine) < 1e-6) return MAT_NoSolution;
  const double fromA = (dn * std::sin(azimuthB) - de * std::cos(azimuthB)) / sine;
  const double fromB = (dn * std::sin(azimuthA) - de * std::cos(azimuthA)) / sine;
  if (fromA < -SAME_PLACE || fromB < -SAME_PLACE) return MAT_NoSolution;
  const PlaceT point = Move(pa, azimuthA, fromA);
  const bool hasHeight = out.GetOrd3() > SDI::NO_HEIGHT;
  out.GetCRS() = SDI::CrsC(SDI::CrsC::CS_Grid, SDI::CrsC::GD_Local,
                           hasHeight ? SDI::CrsC::HK_Orthometric : SDI::CrsC::HK_Undefined);
  out.SetCoordinates({point.north, point.east, out.GetOrd3()});
  return MAT_Ok;
}

bool MeridianConvergence(const SDI::PositionC& position, double& gamma) {
  PlaceT place;
  gamma = GMP::NaN();
  return Localise(position, place) == MAT_Ok && place.HasPlan() && CVT::GetConvergence(place.north, place.east, gamma);
}
}
