#include "data/Pole.h"

#include "app/Average.h"
#include "app/Dependents.h"
#include "geometry/Types.h"
#include "job/Filters.h"
#include "job/Measurement.h"
#include "job/SightedPoint.h"

namespace ABL {
namespace {
// A station, a levelling line, a pile, or a point that was found from it: they would keep the height that the point
// had.
bool HoldsHeight(const ODM::DbTechnicalPointRefC& point) {
  if (point->GetPosition().GetCoordinateSubClass() == SDI::PositionC::CSC_HeightOnly) return true;
  ODM::DbGenericResultPointFilterC ofPoint(point);
  const ODM::DbGenericResultFilterListC filters{&ofPoint};
  for (const auto& result : ODM::DbGenericResultExtentC(*point->GetDatabase()).Select(&filters))
    if (result->GetApplication().IsValid()) return true;  // one without a run is computed anew by its app
  for (const auto& result : point->GetPointResults().Select())
    if (!FindPointResultKind(result)) return true;
  const ODM::DbApplicationRefC record = point->GetApplication();
  if (record.IsValid() &&
      (record->GetInstrumentSetup().IsValid() || (record->GetStatus() & ODM::DbApplicationC::AS_HasResults)))
    return true;
  return HoldsPole(point);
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
  if (point->GetPosition().GetNumOfDimensions() < 3 || HoldsHeight(point)) return GMP::NaN();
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
  SDI::PositionC place = point->GetPosition();
  place.SetCoordinates({place.GetOrd1(), place.GetOrd2(), place.GetOrd3() - (height - former)});
  CorrectionC correction(point->GetAbstractPoint());
  point->SetPosition(place);
  RenewMean(*point->GetDatabase(), point->GetPointId());
  correction.Follow();
  for (const auto& result : point->GetPointResults().Select())
    if (const auto* kind = FindPointResultKind(result); kind && kind->follow) kind->follow(result, former - height);
}
}
