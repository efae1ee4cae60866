#pragma once
#include "app/Points.h"
#include "job/PointList.h"
#include "job/Points.h"

namespace ABL {
// What a setting lets pass, prepared for a walk over all points of the job.
class PointFilterC {
 public:
  PointFilterC(ODM::DbDatabaseC&, const DMPointFilterSettingC&);
  bool Passes(const ODM::PointRowS&) const;

 private:
  bool IsNearCentre(const ODM::PointRowS&) const;
  bool HasCode(const ODM::PointRowS&) const;
  ODM::DbDatabaseC& m_job;
  DMPointFilterSettingC m_setting;
  std::optional<SDI::PositionC> m_centre;  // in the grid
  std::set<StringC> m_pointIds;
  bool m_isCodeExact = false;
};

// The filter that the user or an app has switched on for the whole job; nothing when it is off.
std::optional<DMPointFilterSettingC> GetActivePointFilter(ODM::DbDatabaseC&);

// Shorter ids first, so that 9 comes before 10.
bool IsPointIdLess(const StringC&, const StringC&);
}
