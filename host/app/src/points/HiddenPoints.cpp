#include "points/HiddenPoints.h"

#include "geometry/Cvt.h"
#include "job/Application.h"
#include "job/Points.h"

namespace ABL {
namespace {
using PointT = ODM::DbTechnicalPointRefC;
using SDI::CrsC, SDI::PositionC;

bool IsInGrid(const PositionC& position) { return position.GetCRS().GetSystemKind() == CrsC::CS_Grid; }

// Also the mean of several measurements, and a hidden point that was found from such points.
bool IsFromSatellites(const PointT& point, int depth = 0) {
  constexpr int deepest = 20;
  if (!point.IsValid() || depth > deepest) return false;
  if (!IsInGrid(point->GetPosition())) return true;
  if (point->GetCoordinateClass() == PositionC::CC_Averaged) {
    for (const auto& one : point->GetAbstractPoint()->GetTechnicalPoints().Select())
      if (one->GetCoordinateClass() == PositionC::CC_Measured && IsFromSatellites(one, depth + 1)) return true;
  }
  ODM::HiddenPointS hidden;
  return ODM::ReadHiddenPoint(point->GetApplication(), hidden) &&
         (IsFromSatellites(hidden.aux1, depth + 1) || IsFromSatellites(hidden.aux2, depth + 1));
}
}

void FreeHiddenPoints(ODM::DbDatabaseC& job) {
  std::vector<std::pair<PointT, PositionC>> places;
  ODM::HiddenPointS hidden;
  for (const auto& application : ODM::DbApplicationExtentC(job).Select()) {
    if (!ODM::ReadHiddenPoint(application, hidden)) continue;
    for (const auto& point : application->GetTechnicalPoints().Select()) {
      PositionC place = point->GetPosition();
      if (!IsInGrid(place) || !IsFromSatellites(point)) continue;
      try {
        CVT::ConverterC().ToWgs84Geodetic(place);
        places.emplace_back(point, place);
      } catch (const CVT::ErrorC&) {  // it stays where it is
      }
    }
  }
  for (auto& [point, place] : places) point->SetPosition(place);
}
}
