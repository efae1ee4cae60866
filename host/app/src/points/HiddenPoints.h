#pragma once
#include "job/Database.h"
#include "job/Points.h"

namespace ABL {
// Hidden points that were found from points which satellites have measured. They lie in the grid, but go with those
// when the job gets another coordinate system. Without one they wait for the next, as those do.
class HiddenPointsC {
 public:
  explicit HiddenPointsC(ODM::DbDatabaseC&);  // while the former system is in force
  void Place();                               // in that which is in force now

 private:
  struct PlaceS {
    ODM::DbTechnicalPointRefC point;
    SDI::PositionC wgs84;
  };
  ODM::DbDatabaseC& m_job;
  std::vector<PlaceS> m_places;
};
}
