#include "brannlib/jobs/ODMEx_SightedPoint.h"

#include "job/Filters.h"
#include "job/Points.h"

namespace ODMEx {
ODM::DbTechnicalPointRefC GetSightedPoint(const ODM::DbTPSMeasurementC& measurement) {
  const ODM::DbTechnicalPointRefC point = measurement.GetResultTechPoint();
  if (measurement.HasLostItsPoint()) return {};
  if (point.IsNull()) {
    const ODM::DbTPSInstrumentSetupRefC setup = measurement.GetInstrumentSetup();
    return setup.IsNull() ? ODM::DbTechnicalPointRefC() : setup->GetBacksightPoint();
  }
  const ODM::DbApplicationRefC application = measurement.GetApplication();
  if (measurement.GetMeasKind() != MK_Orientation || application.IsNull()) return point;
  for (const auto& result : application->GetPointResults().Select()) {
    if (result.IsNull() || result->GetTechnicalPoint() != point) continue;
    if (const auto known = GetKnownPoint(result); known.IsValid()) return known;
  }
  return point;
}

ODM::DbTechnicalPointRefC GetKnownPoint(const ODM::DbPointResultRefC& result) {
  const ODM::DbGenericResultC* target = result->GetGenericResult("SetupTarget");
  ODM::DbVariantC source;
  return target && target->GetField("_Source", source) ? source.GetTechPointRef() : ODM::DbTechnicalPointRefC();
}

ODM::DbTPSMeasurementRefC FindMeasurement(const ODM::DbTechnicalPointRefC& point) {
  ODM::DbTPSMeasurementPointFilterC ofPoint(point);
  const ODM::DbTPSMeasurementFilterListC filters{&ofPoint};
  auto measurements = ODM::DbTPSMeasurementExtentC(*point->GetDatabase()).Select(&filters);
  return measurements.First() ? measurements.GetCurrent() : ODM::DbTPSMeasurementRefC();
}
}
