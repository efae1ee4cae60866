#include "points/HiddenPoints.h"

#include "app/Average.h"
#include "job/Application.h"
#include "job/Filters.h"
#include "job/Points.h"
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

namespace {
double GetPlanDistance(const PositionC& a, const PositionC& b) {
  return std::hypot(a.GetOrd1() - b.GetOrd1(), a.GetOrd2() - b.GetOrd2());
}

void MoveSights(const PointT& mean, const CVT::ConverterC& former) {
  std::vector<PointT> sights;
  std::optional<PositionC> satellites;
  for (const auto& one : mean->GetAbstractPoint()->GetTechnicalPoints().Select()) {
    PositionC place;
    if (one->GetCoordinateClass() != PositionC::CC_Measured || StandsByItself(one)) continue;
    if (IsInGrid(one->GetPosition()))
      sights.push_back(one);
    else if (CVT::TryToLocalGrid(one->GetPosition(), place))
      satellites = place;
  }
  if (!satellites) return;
  constexpr double sameGrid = 0.05;  // one that is only fitted anew: the sight stays where its station has seen it
  for (const PointT& sight : sights) {
    const double away = GetPlanDistance(sight->GetPosition(), *satellites);
    if (away < sameGrid) continue;
    PositionC moved = sight->GetPosition();
    try {
      former.ToWgs84Geodetic(moved);
      CVT::ConverterC().ToLocalGrid(moved);
    } catch (const CVT::ErrorC&) {  // it stays where it is
      continue;
    }
    if (GetPlanDistance(moved, *satellites) < away) sight->SetPosition(moved);
  }
}
}

void MoveSightsWithSatellites(ODM::DbDatabaseC& job, const CVT::CoordSystemDefC& former) {
  // Of jobs that have none since.
  static auto& lastSystems = *new std::map<std::filesystem::path, CVT::CoordSystemDefC>;
  CVT::CoordSystemDefC& last = lastSystems[job.GetInfo().GetPath()];
  if (!former.IsEmpty()) last = former;
  if (last.IsEmpty()) return;
  CVT::ConverterC converter;
  converter.SetDefinition(last);
  ODM::DbTechPointCoordinateClassFilterC averaged(PositionC::CCF_Averaged);
  const ODM::DbTechnicalPointFilterListC filters{&averaged};
  std::vector<PointT> means;
  for (const auto& mean : ODM::DbTechnicalPointExtentC(job).Select(&filters)) means.push_back(mean);
  ODM::DbTransactionC transaction(&job);
  transaction.Begin();
  for (const PointT& mean : means) MoveSights(mean, converter);
  transaction.Commit();
}
}
