#include "brannlib/jobs/ODMEx_SightedPoint.h"

#include "job/Measurement.h"
#include "job/Points.h"
#include "job/SightedPoint.h"

namespace ODMEx {
ODM::DbTechnicalPointRefC GetSightedPoint(const ODM::DbTPSMeasurementC& measurement) {
  const ODM::DbTechnicalPointRefC point = measurement.GetResultTechPoint();
  if (measurement.HasLostItsPoint()) return {};
  if (point.IsNull()) {
    const ODM::DbTPSInstrumentSetupRefC setup = measurement.GetInstrumentSetup();
    return setup.IsNull() ? ODM::DbTechnicalPointRefC() : setup->GetBacksightPoint();
  }
  if (measurement.GetMeasKind() != MK_Orientation) return point;
  const ODM::DbTechnicalPointRefC known = ODM::GetKnownPoint(measurement);
  return known.IsValid() ? known : point;
}

ODM::DbTPSMeasurementRefC FindMeasurement(const ODM::DbTechnicalPointRefC& point) {
  auto sights = ODM::GetSights(point);
  return sights.First() ? sights.GetCurrent() : ODM::DbTPSMeasurementRefC();
}
}
