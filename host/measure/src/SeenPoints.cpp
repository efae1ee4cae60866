// Points rest on their station: when the point beneath it or one of its marks is corrected, they stay where they are.
#include "Texts.h"
#include "app/Dependents.h"
#include "job/Filters.h"
#include "measure/Setup.h"

namespace TBL::STP {
namespace {
// One that a station was set up with has its place from elsewhere. New pegs of a mine are measured there, too.
bool IsMark(const ODM::DbTPSMeasurementRefC& sight, const ODM::DbTechnicalPointRefC& point) {
  if (point->GetCoordinateClass() == SDI::PositionC::CC_Null) return true;
  const auto run = sight->GetApplication();
  if (!run.IsValid() || !run->GetInstrumentSetup().IsValid()) return false;
  const auto best = point->GetDatabase()->FindTechnicalPoint(point->GetPointId(), SDI::PositionC::CCF_All);
  return best->GetCoordinateClass() < SDI::PositionC::CC_Averaged;
}

StringC DescribeSeenPoints(const ABL::CorrectionS& corrected) {
  constexpr int orientation = 1;
  const auto stations = SetupHelperC::FindStationsOn(corrected.point, corrected.before);
  if (stations.empty()) return {};
  std::set<StringC> names;
  std::set<uint32_t> seen;
  for (const auto& sight : ODM::DbTPSMeasurementExtentC(*corrected.point->GetDatabase()).Select()) {
    const auto setup = sight->GetInstrumentSetup();
    const auto point = sight->GetResultTechPoint();
    if (!point.IsValid() || !std::ranges::count(stations, setup) || sight->GetMeasKind() == orientation ||
        IsMark(sight, point))
      continue;
    const auto station = setup->GetStationPoint();
    names.insert(station.IsValid() ? station->GetPointId() : setup->GetSetupData().GetStationId());
    seen.insert(point->GetAbstractPoint().GetUniqueId());
  }
  StringC list;
  for (const StringC& name : names) list += (list.IsEmpty() ? L"" : L", ") + name;
  return seen.empty() ? StringC() : Text(T_SeenFromStay, list, int(seen.size()));
}
const bool s_stay = ABL::AddDependent({.describeWhatStays = DescribeSeenPoints});
}
}
