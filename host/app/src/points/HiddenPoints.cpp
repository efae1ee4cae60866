#include "points/HiddenPoints.h"

#include "app/Average.h"
#include "geometry/Cvt.h"
#include "job/Application.h"
#include "job/Transaction.h"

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

HiddenPointsC::HiddenPointsC(ODM::DbDatabaseC& job) : m_job(job) {
  for (const auto& application : ODM::DbApplicationExtentC(job).Select()) {
    ODM::HiddenPointS hidden;
    if (!ODM::ReadHiddenPoint(application, hidden) || !IsFromSatellites(hidden.point)) continue;
    PositionC place = hidden.point->GetPosition();
    try {
      CVT::ConverterC().ToWgs84Geodetic(place);
      m_places.push_back({hidden.point, place});
    } catch (const CVT::ErrorC&) {  // it stays where it is
    }
  }
}

void HiddenPointsC::Place() {
  const bool hasSystem = CVT::GetActiveDefinition()->kind != CVT::CoordSystemDefC::CST_None;
  ODM::DbTransactionC guard(&m_job);
  guard.Begin();
  for (auto& [point, place] : m_places) {
    if (hasSystem && !CVT::TryToLocalGrid(place, place)) continue;
    point->SetPosition(place);
    RenewMean(m_job, point->GetPointId());
  }
  guard.Commit();
}
}
