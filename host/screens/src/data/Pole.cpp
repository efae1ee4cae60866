#include "data/Pole.h"

#include "app/Average.h"
#include "geometry/Types.h"
#include "job/Filters.h"
#include "job/KeptPoint.h"
#include "job/Measurement.h"
#include "job/SightedPoint.h"
#include "measure/Setup.h"
#include "screens/Pegs.h"

namespace ABL {
namespace {
// Roles of points whose results are the same at any height: a direction, and the time of a signal.
constexpr std::array AT_ANY_HEIGHT{"AimBearing", "Event", "Survey"};
// That of deviations from a design. Their app computes them anew, and another height leaves none in the job.
constexpr const char* DEVIATION = "Projection";

std::map<uint32_t, PegFollowerT>& GetPegFollowers() {
  static std::map<uint32_t, PegFollowerT> followers{{ODM::DbApplicationC::AT_Stakeout, [](const auto&) {}}};
  return followers;
}

constexpr const char *PEG = "StakeOutPointResult", *PIPE = "PipelineDbPointResult";
// Such a record of a point. Null: there is none, or its app stores more that would not follow.
ODM::DbGenericResultC* Find(const char* record, const ODM::DbPointResultRefC& result) {
  const ODM::DbApplicationRefC run = result->GetApplication();
  const bool follows = run.IsValid() && GetPegFollowers().contains(run->GetApplType());
  return follows ? result->GetGenericResult(record) : nullptr;
}
bool Follows(const ODM::DbPointResultRefC& result) { return Find(PEG, result) || Find(PIPE, result); }

// From the peg to the design.
void AddToCut(ODM::DbGenericResultC& record, double rise) {
  ODM::DbGenericResultAccessorC peg(&record);
  const double difference = peg.GetNumber("_DeltaHt") + rise;
  if (std::isnan(difference)) return;  // staked in plan alone
  peg.SetNumber("_DeltaHt", difference, ODM::DbVariantC::U_Length);
  peg.SetNumber("_Delta3D", std::hypot(peg.GetNumber("_Delta2D"), difference), ODM::DbVariantC::U_Length);
  peg.SetText("_CutFill", difference < 0 ? L"Cut" : L"Fill");
}

// A pile, a station, a levelling line: they would keep the height that the point had.
bool HasResults(const ODM::DbTechnicalPointRefC& point) {
  if (point->GetPosition().GetCoordinateSubClass() == SDI::PositionC::CSC_HeightOnly) return true;
  ODM::DbGenericResultPointFilterC ofPoint(point);
  const ODM::DbGenericResultFilterListC filters{&ofPoint};
  for (const auto& result : ODM::DbGenericResultExtentC(*point->GetDatabase()).Select(&filters))
    if (result->GetApplication().IsValid()) return true;  // one without a run is computed anew by its app
  for (const auto& result : point->GetPointResults().Select())
    if (result->GetRoleName() != DEVIATION &&
        std::ranges::find(AT_ANY_HEIGHT, result->GetRoleName()) == AT_ANY_HEIGHT.end() && !Follows(result))
      return true;
  const ODM::DbApplicationRefC record = point->GetApplication();
  return record.IsValid() &&
         (record->GetInstrumentSetup().IsValid() || (record->GetStatus() & ODM::DbApplicationC::AS_HasResults));
}

// Hidden points, and pipes whose depth of cover was taken from it: they, too. Other items at its pole follow, and those
// of a pipeline's own points.
bool HasOthersOnIt(const ODM::DbTechnicalPointRefC& point) {
  bool isOfPipeline = false;
  for (const auto& result : point->GetPointResults().Select()) isOfPipeline |= Find(PIPE, result) != nullptr;
  const auto isIt = [&](const auto& from) {
    return from.IsValid() && from->GetAbstractPoint() == point->GetAbstractPoint();
  };
  ODM::HiddenPointS hidden;
  ODM::DbVariantC ground;
  for (const auto& record : ODM::DbApplicationExtentC(*point->GetDatabase()).Select()) {
    if (ODM::ReadHiddenPoint(record, hidden) && !hidden.LiesAtFirst() && (isIt(hidden.aux1) || isIt(hidden.aux2)))
      return true;
    if (isOfPipeline || record->GetApplType() != ODM::DbApplicationC::AT_Pipeline) continue;
    for (const auto& pipe : record->GetPointResults().Select())
      if (const auto* result = pipe->GetGenericResult(PIPE);
          result && result->GetField("_CoverRefTP", ground) && isIt(ground.GetTechPointRef()))
        return true;
  }
  return false;
}

// The only one that the point came from. One without a distance meter was never measured: the point was constructed,
// and has its height from another one.
ODM::DbTPSMeasurementRefC FindSight(const ODM::DbTechnicalPointRefC& point) {
  ODM::DbTPSMeasurementRefC found;
  for (const auto& sight : ODM::GetSights(point)) {
    if (found.IsValid() || sight->GetMeasData().GetEDMKind() == SDI::TPSMeasDataC::EK_None) return {};
    found = sight;
  }
  return found;
}
}

double ReadPole(const ODM::DbTechnicalPointRefC& point) {
  if (HasResults(point) || HasOthersOnIt(point) || point->GetPosition().GetNumOfDimensions() < 3) return GMP::NaN();
  SDI::GPSMeasDataC epoch;
  double height = 0;
  if (point->GetGpsMeasData(epoch)) return epoch.GetAntennaHeight(height) ? height : GMP::NaN();
  const auto sight = FindSight(point);
  return sight.IsValid() ? double(sight->GetMeasData().GetReflectorHeight()) : GMP::NaN();
}

void CorrectPole(const ODM::DbTechnicalPointRefC& point, double height) {
  double former = height;
  if (SDI::GPSMeasDataC epoch; point->GetGpsMeasData(epoch)) {
    epoch.GetAntennaHeight(former);
    epoch.SetAntennaHeight(height);
    point->SetGpsMeasData(epoch);
  } else if (const auto sight = FindSight(point); sight.IsValid()) {
    SDI::TPSMeasDataC data = sight->GetMeasData();
    former = data.GetReflectorHeight();
    data.SetReflectorHeight(float(height));
    if (data.GetValidFlags() & SDI::TPSMeasDataC::V_HeightDiff)
      data.SetHeightDiff(data.GetHeightDiff() - (height - former));
    sight->SetMeasData(data);
  }
  for (auto result : point->GetPointResults().Select()) {
    if (auto* peg = Find(PEG, result)) AddToCut(*peg, height - former);
    if (result->GetRoleName() == DEVIATION) result.Delete();
  }
  SDI::PositionC place = point->GetPosition();
  place.SetCoordinates({place.GetOrd1(), place.GetOrd2(), place.GetOrd3() - (height - former)});
  const auto mean = ODM::GetMeanOrSelf(point);
  const SDI::PositionC formerMean = mean->GetPosition();
  TBL::STP::SetupHelperC::MovePoint(point, place);
  RenewMean(*point->GetDatabase(), point->GetPointId());
  if (mean != point) TBL::STP::SetupHelperC::FollowMean(mean, formerMean);
  for (const auto& result : point->GetPointResults().Select())
    if (Follows(result)) GetPegFollowers().at(result->GetApplication()->GetApplType())(result);
}

bool AddPegFollower(uint32_t applType, PegFollowerT follower) {
  return GetPegFollowers().emplace(applType, std::move(follower)).second;
}
}
