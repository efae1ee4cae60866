#pragma once
#include "job/Filters.h"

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

constexpr unsigned REFERENCE_CLASSES =
    SDI::PositionC::CCF_Reference | SDI::PositionC::CCF_Averaged | SDI::PositionC::CCF_Measured;
}
