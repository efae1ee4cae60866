// Lines rest on the height of the point where they begin. When that is corrected, they follow.
#include "HVR_Texts.h"
#include "app/Average.h"
#include "app/Dependents.h"
#include "job/Filters.h"
#include "job/KeptPoint.h"
#include "line/HVR_Sights.h"

namespace HVR {
namespace {
SDI::PositionC Raised(SDI::PositionC place, double rise) {
  place.SetCoordinates({place.GetOrd1(), place.GetOrd2(), place.GetOrd3() + rise});
  return place;
}

// Answers the points of the line, and their means. The corrected one may be among them, and has its height already.
std::set<uint32_t> RaiseLine(const ODM::DbApplicationRefC& line, const ODM::DbTechnicalPointRefC& corrected,
                             double rise) {
  std::set<uint32_t> points{corrected.GetUniqueId()};
  const auto raise = [&](const ODM::DbTechnicalPointRefC& point) {
    if (point.IsValid() && points.insert(point.GetUniqueId()).second)
      ABL::MovePoint(point, Raised(point->GetPosition(), rise));
  };
  ForEachSight(line, [&](const SightS& sight) {
    ABL::CorrectionC correction(sight.point.IsValid() ? sight.point->GetAbstractPoint() : ODM::DbAbstractPointRefC());
    raise(sight.point);
    raise(sight.station);
    if (!sight.measurement.IsValid()) return correction.Follow();
    raise(sight.measurement->GetResultTechPoint());
    const auto face2 = ACS::DbMeasurementResultsAccessorC(sight.measurement).GetFace2Measurement();
    if (face2.IsValid()) raise(face2->GetResultTechPoint());
    if (sight.point.IsValid()) {
      ABL::RenewMean(*line->GetDatabase(), sight.point->GetPointId());
      points.insert(ODM::GetMeanOrSelf(sight.point).GetUniqueId());
      correction.Follow();
    }
    if (sight.type != ST_Backsight) return;
    ACS::DbPointResultAccessorC record(sight.result, true);
    record.SetLength("_InstrElevation", record.GetInstrElevation() + rise);
    const ODM::DbTPSInstrumentSetupRefC setup = sight.measurement->GetInstrumentSetup();
    if (!setup.IsValid()) return;
    SDI::TPSSetupDataC data = setup->GetSetupData();
    data.SetStationPosition(Raised(data.GetStationPosition(), rise));
    setup->SetSetupData(data);
  });
  return points;
}

// Further lines may begin at points of the first ones. They are raised with these, and not once more as followers of
// their points.
void FollowHeight(const ABL::CorrectionS& corrected) {
  static bool isRaising = false;
  const double rise = corrected.GetRise();
  if (isRaising || std::isnan(rise) || rise == 0) return;
  const auto end = [](bool* raising) { *raising = false; };
  const std::unique_ptr<bool, decltype(end)> raising(&(isRaising = true), end);  // also when the job can't be written
  const auto benchmark = corrected.point->GetAbstractPoint();
  ODM::DbApplicationTypeFilterC levelling({HVR_APP_ID});
  const ODM::DbApplicationFilterListC filter{&levelling};
  std::vector<ODM::DbApplicationRefC> lines;
  for (const auto& line : ODM::DbApplicationExtentC(*benchmark->GetDatabase()).Select(&filter)) lines.push_back(line);
  std::set<uint32_t> raised;
  const auto raise = [&](const ODM::DbApplicationRefC& line) {
    const auto start = ACS::DbApplSettingsAccessorC(line).GetFirstBacksight();
    const bool follows =
        start.IsValid() && (start->GetAbstractPoint() == benchmark || raised.contains(start.GetUniqueId()));
    if (follows) raised.merge(RaiseLine(line, corrected.point, rise));
    return follows;
  };
  while (std::erase_if(lines, raise) > 0) {  // again: a line may begin at a point of one that was created later
  }
}
const bool s_follows = ABL::AddDependent({.follow = FollowHeight});
}
}
