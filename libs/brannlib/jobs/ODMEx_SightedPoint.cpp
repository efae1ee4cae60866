#include "brannlib/jobs/ODMEx_SightedPoint.h"

#include "job/Filters.h"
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
  ODM::DbTPSMeasurementPointFilterC ofPoint(point);
  const ODM::DbTPSMeasurementFilterListC filters{&ofPoint};
  auto measurements = ODM::DbTPSMeasurementExtentC(*point->GetDatabase()).Select(&filters);
  return measurements.First() ? measurements.GetCurrent() : ODM::DbTPSMeasurementRefC();
}
}
