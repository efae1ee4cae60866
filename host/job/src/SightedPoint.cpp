#include "job/SightedPoint.h"

#include "job/Application.h"
#include "job/Filters.h"
#include "job/Measurement.h"

namespace ODM {
DbTPSMeasurementIteratorC GetSights(const DbTechnicalPointRefC& point) {
  DbTPSMeasurementPointFilterC ofPoint(point);
  const DbTPSMeasurementFilterListC filters{&ofPoint};
  return DbTPSMeasurementExtentC(*point->GetDatabase()).Select(&filters);
}

namespace {
struct OrientationFilterC : FilterC<DbTPSMeasurementC> {
  explicit OrientationFilterC(const DbTPSInstrumentSetupRefC& setup) {
    Where("t.setup = ? AND t.meas_kind = 1", {int64_t(setup.GetUniqueId())});
  }
};
}
DbTPSMeasurementIteratorC GetOrientationSights(const DbTPSInstrumentSetupRefC& setup) {
  OrientationFilterC ofSetup(setup);
  const DbTPSMeasurementFilterListC filters{&ofSetup};
  return DbTPSMeasurementExtentC(*setup->GetDatabase()).Select(&filters);
}

DbTechnicalPointRefC GetKnownPoint(const DbPointResultRefC& result) {
  const DbGenericResultC* target = result->GetGenericResult("SetupTarget");
  DbVariantC source;
  return target && target->GetField("_Source", source) ? source.GetTechPointRef() : DbTechnicalPointRefC();
}

DbTechnicalPointRefC GetKnownPoint(const DbTPSMeasurementC& sight) {
  const DbTechnicalPointRefC measured = sight.GetResultTechPoint();
  const DbApplicationRefC application = sight.GetApplication();
  if (measured.IsNull() || application.IsNull()) return {};
  for (const auto& result : application->GetPointResults().Select()) {
    if (result->GetTechnicalPoint() != measured) continue;
    if (const auto known = GetKnownPoint(result); known.IsValid()) return known;
  }
  return {};
}

bool IsOfFreeStation(const DbTechnicalPointRefC& point) {
  const DbApplicationRefC application = point->GetApplication();
  if (!application.IsValid()) return false;
  return application->GetApplType() == DbApplicationC::AT_FreeStation ||
         application->GetApplType() == DbApplicationC::AT_Helmert;
}

bool IsSightOfFreeStation(const DbTechnicalPointRefC& point) {
  if (point.IsNull() || !IsOfFreeStation(point)) return false;
  for (const auto& result : point->GetPointResults().Select()) {
    const DbTechnicalPointRefC known = GetKnownPoint(result);
    if (known.IsValid() && !(known->GetStatus() & DbTechnicalPointC::TS_Deleted)) return true;
  }
  return false;
}
}
