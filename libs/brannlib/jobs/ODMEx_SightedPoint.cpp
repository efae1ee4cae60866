#include "brannlib/jobs/ODMEx_SightedPoint.h"

#include "job/Application.h"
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
    const ODM::DbGenericResultC* target = result->GetGenericResult("SetupTarget");
    ODM::DbVariantC source;
    if (target && target->GetField("_Source", source) && source.GetTechPointRef().IsValid())
      return source.GetTechPointRef();
  }
  return point;
}
}
