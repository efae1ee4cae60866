#include "export/landxml/EXPT_LevelLines.h"

#include "job/Application.h"
#include "job/Points.h"

namespace EXPT {
namespace {
constexpr const char* SIGHT_RECORD = "DbPointResultAccessorC";
enum PurposeT { P_Backsight, P_Foresight, P_Sideshot, P_Unknown };

ODM::DbVariantC Read(const ODM::DbGenericResultC* record, const char* field) {
  ODM::DbVariantC value;
  if (record) record->GetField(field, value);
  return value;
}
double ReadLength(const ODM::DbGenericResultC* record, const char* field) {
  const ODM::DbVariantC value = Read(record, field);
  return value.IsEmpty() ? GMP::NaN() : value.GetReal();
}
PurposeT GetPurpose(const std::string& role) {
  return role == "Backsight"      ? P_Backsight
         : role == "Foresight"    ? P_Foresight
         : role == "Intermediate" ? P_Sideshot
                                  : P_Unknown;
}

QVB::LevelSetupS ReadSetup(const ODM::DbTPSInstrumentSetupRefC& setup, const ODM::DbGenericResultC* backsight) {
  return {setup.GetUniqueId(),
          setup->GetTime(),
          ReadLength(backsight, "_InstrElevation"),
          ReadLength(backsight, "_StnDeltaHeight"),
          ReadLength(backsight, "_TotalDistance"),
          ReadLength(backsight, "_StnDistBalance"),
          ReadLength(backsight, "_DistanceBalance"),
          {}};
}
}

QVB::LevelLineS ReadLevelLine(const ODM::DbApplicationRefC& application) {
  const ODM::DbGenericResultC* record = application->GetSettings();
  QVB::LevelLineS line{application.GetUniqueId(),
                       Read(record, "#LineID").GetString(),
                       application->GetTime(),
                       ReadLength(record, "_TotalHeight"),
                       ReadLength(record, "_TotalDistance"),
                       ReadLength(record, "_DistanceBalance"),
                       Read(record, "_FirstBacksight").GetTechPointRef(),
                       {},
                       {}};
  ODM::DbPointResultIteratorC sights;
  application->GetPointResults().Select(sights);
  for (bool more = sights.First(); more; more = sights.Next()) {
    const ODM::DbPointResultRefC sight = sights.GetCurrent();
    const ODM::DbGenericResultC* values = sight->GetGenericResult(SIGHT_RECORD);
    const auto measurement =
        application->GetDatabase()->Get<ODM::DbTPSMeasurementC>(uint32_t(Read(values, "_F1MeasId0").GetULong()));
    if (measurement.IsNull()) continue;
    const PurposeT purpose = GetPurpose(sight->GetRoleName());
    const ODM::DbTechnicalPointRefC target = sight->GetTechnicalPoint();
    if (purpose == P_Sideshot && target.IsNull()) continue;  // deleted: nothing rests on it
    const ODM::DbTPSInstrumentSetupRefC setup = measurement->GetInstrumentSetup();
    if (purpose == P_Backsight && !setup.IsNull()) line.setups.push_back(ReadSetup(setup, values));
    const bool hasStart = line.from.IsValid() && !(line.from->GetStatus() & ODM::DbTechnicalPointC::TS_Deleted);
    if (purpose == P_Backsight && !hasStart) line.from = target;  // that point was deleted since
    if (purpose == P_Backsight || purpose == P_Foresight) line.to = target;
    if (line.setups.empty()) continue;
    const double reading = ReadLength(values, "_HeightDiffAvg");
    line.setups.back().sights.push_back({purpose, target, target.IsNull() ? 0 : target->GetTime(),
                                         std::isnan(reading) ? 0 : reading,
                                         measurement->GetMeasData().GetHorizontalDist()});
  }
  return line;
}
}
