#include "line/HVR_Sights.h"

#include "HVR_Texts.h"

namespace HVR {
namespace {
constexpr const char* ROLES[] = {"", "Backsight", "Foresight", "Intermediate"};
}

const char* GetRoleName(SightTypeT type) { return ROLES[type]; }
SightTypeT GetSightType(const ODM::DbPointResultRefC& sight) {
  const std::string role = sight->GetRoleName();
  const auto* found = std::find(std::begin(ROLES), std::end(ROLES), role);
  return found == std::end(ROLES) ? ST_None : SightTypeT(found - ROLES);
}
StringC GetRoleText(SightTypeT type) {
  static constexpr TextTokenT texts[] = {V_HVR_BACKSIGHT, V_HVR_FORESIGHT, V_HVR_INTERMEDIATE};
  return type == ST_None ? StringC() : Text(texts[type - 1]);
}

void ForEachSight(const ODM::DbApplicationRefC& line, const std::function<void(const SightS&)>& take) {
  for (const auto& record : line->GetPointResults().Select()) {
    SightS sight{record, GetSightType(record), record->GetTechnicalPoint(), {}, {}};
    if (sight.type == ST_Intermediate && !sight.point.IsValid()) continue;
    sight.measurement = ACS::DbPointResultAccessorC(sight.result).GetFace1Measurement();
    const auto setup =
        sight.measurement.IsValid() ? sight.measurement->GetInstrumentSetup() : ODM::DbTPSInstrumentSetupRefC();
    if (setup.IsValid()) sight.station = setup->GetStationPoint();
    take(sight);
  }
}
}
