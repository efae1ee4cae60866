// Points rest on their station: when the point beneath it or one of its marks is corrected, they stay where they are.
#include "SeenPoints.h"

#include "Texts.h"
#include "job/Filters.h"
#include "job/SightedPoint.h"
#include "measure/Setup.h"

namespace TBL::STP {
namespace {
// False: the free station has nothing of what changed from the target that it measured as `point`.
bool IsUsed(const ODM::DbTechnicalPointRefC& point, const ABL::CorrectionS& corrected) {
  enum { USE_Plan = 2, USE_None = 3, USE_Height = 4 };
  for (const auto& result : point->GetPointResults().Select()) {
    const ODM::DbGenericResultC* target = result->GetGenericResult("SetupTarget");
    ODM::DbVariantC usage;
    if (!target || !target->GetField("_Usage", usage)) continue;
    const long use = usage.GetLong();
    return use == USE_Plan     ? corrected.IsSeenInPlan()
           : use == USE_Height ? corrected.IsSeenInHeight()
                               : use != USE_None && corrected.IsSeen();
  }
  return corrected.IsSeen();
}
}

bool IsFoundFrom(const ODM::DbTPSInstrumentSetupRefC& station, const ABL::CorrectionsT& corrected) {
  const auto backsight = station->GetBacksightPoint();
  const auto* mark = corrected.Find(backsight);
  // The stations of a line of levels were turned to nothing: they have just heights from their backsights.
  const auto isTurned = [&] {
    return backsight->GetPosition().GetCoordinateSubClass() != SDI::PositionC::CSC_HeightOnly ||
           ODM::GetOrientationSights(station).First();
  };
  if (mark && mark->IsSeenInPlan() && isTurned()) return true;
  for (const auto& sight : ODM::GetOrientationSights(station)) {
    const auto target = sight->GetResultTechPoint();  // that of a mark which was measured itself has another name
    if (!target.IsValid()) continue;
    mark = corrected.Find(target);
    if (!mark) mark = corrected.Find(ODM::GetKnownPoint(*sight));
    if (mark && IsUsed(target, *mark)) return true;
  }
  return false;
}

namespace {
bool HasStoodOn(const ODM::DbTPSInstrumentSetupRefC& station, const ABL::CorrectionsT& corrected) {
  constexpr double same = 0.001;
  const auto* point = corrected.Find(station->GetStationPoint());
  return point && !(SetupHelperC::GetDistance(station->GetSetupData().GetStationPosition(), point->now) < same);
}

// One that a station was set up with has its place from elsewhere. New pegs of a mine are measured there, too.
bool IsMark(const ODM::DbTPSMeasurementRefC& sight, const ODM::DbTechnicalPointRefC& point) {
  if (point->GetCoordinateClass() == SDI::PositionC::CC_Null)  // a spire is computed from its sights
    return point->GetDatabase()->FindTechnicalPoint(point->GetPointId(), SDI::PositionC::CCF_Adjusted).IsNull();
  const auto run = sight->GetApplication();
  if (!run.IsValid() || !run->GetInstrumentSetup().IsValid()) return false;
  const auto best = point->GetDatabase()->FindTechnicalPoint(point->GetPointId(), SDI::PositionC::CCF_All);
  return best->GetCoordinateClass() < SDI::PositionC::CC_Averaged;
}

StringC DescribeSeenPoints(ODM::DbDatabaseC& job, const ABL::CorrectionsT& corrected) {
  constexpr int orientation = 1;
  std::set<uint32_t> stations, seen;
  for (const auto& station : ODM::DbTPSInstrumentSetupExtentC(job).Select())
    if (HasStoodOn(station, corrected) || IsFoundFrom(station, corrected)) stations.insert(station.GetUniqueId());
  if (stations.empty()) return {};
  std::set<StringC> names;
  for (const auto& sight : ODM::DbTPSMeasurementExtentC(job).Select()) {
    const auto setup = sight->GetInstrumentSetup();
    const auto point = sight->GetResultTechPoint();
    if (!point.IsValid() || !stations.contains(setup.GetUniqueId()) || sight->GetMeasKind() == orientation ||
        corrected.Find(point) || IsMark(sight, point))
      continue;
    const auto station = setup->GetStationPoint();
    names.insert(station.IsValid() ? station->GetPointId() : setup->GetSetupData().GetStationId());
    seen.insert(point->GetAbstractPoint().GetUniqueId());
  }
  return seen.empty() ? StringC() : Text(T_SeenFromStay, ABL::ListIds(names), int(seen.size()));
}
const bool s_stay = ABL::AddDependent({.describeWhatStays = DescribeSeenPoints});
}
}
