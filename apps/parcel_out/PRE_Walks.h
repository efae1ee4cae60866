#pragma once
#include "brannlib/jobs/ODMEx_Mean.h"
#include "job/Filters.h"
#include "job/KeptPoint.h"

namespace PRE {
struct GnssFilterC {  // points measured with GNSS that are not deleted
  ODM::DbTechPointStatusFilterC present{0, ODM::DbTechnicalPointC::TS_Deleted};
  ODM::DbTechPointSensorFilterC gnss{SDI::PositionC::IG_GPS};
  ODM::DbTechPointCoordinateClassFilterC measured{SDI::PositionC::CCF_Measured};
  const ODM::DbTechnicalPointFilterListC list{&present, &gnss, &measured};
  unsigned Count(ODM::DbDatabaseC& job) const { return ODM::DbTechnicalPointExtentC(job).Count(&list); }
};

struct HiddenPointFilterC {  // records of points found through others, with GNSS and with a total station
  ODM::DbApplicationTypeFilterC type{10060, 10061, 10062, 10063, 10064, 10065, 10162, 10164, 10166};
  const ODM::DbApplicationFilterListC list{&type};
  unsigned Count(ODM::DbDatabaseC& job) const { return ODM::DbApplicationExtentC(job).Count(&list); }
};

// Of a point that was measured more than once the newest measurement with GNSS that counts; without one the point
// itself.
inline ODM::DbTechnicalPointRefC FindWithGnss(const ODM::DbTechnicalPointRefC& point) {
  const ODM::DbTechnicalPointRefC counting = ODM::GetMeanOrSelf(point);
  SDI::GPSMeasDataC data;
  for (const auto& measured : ODMEx::GetMeasurements(counting))
    if (!(measured->GetStatus() & ODM::DbTechnicalPointC::TS_Deleted) && measured->GetGpsMeasData(data))
      return measured;
  return counting;
}
}
