#pragma once
#include "job/Database.h"
#include "job/Points.h"

namespace ODM {
// The place that counts: of a point that was measured more than once its mean, whichever measurement is given.
inline DbTechnicalPointRefC GetMeanOrSelf(const DbTechnicalPointRefC& point) {
  if (!point.IsValid() || point->GetCoordinateClass() != SDI::PositionC::CC_Measured) return point;
  const auto mean = point->GetDatabase()->FindTechnicalPoint(point->GetPointId(), SDI::PositionC::CCF_Averaged);
  return mean.IsValid() ? mean : point;
}

// A point that an app goes on with, also when it is deleted in front of it and typed anew, or measured again.
class KeptPointC {
 public:
  KeptPointC() = default;
  KeptPointC(const DbTechnicalPointRefC& point) : m_point(point) { Find(); }
  const DbTechnicalPointRefC& Get() const { return m_point; }  // as it was found last

  const StringC& GetId() const { return m_id; }

  // Not valid: it was deleted, and its job has no other one with its id in these classes.
  const DbTechnicalPointRefC& Find(unsigned classMask = SDI::PositionC::CCF_All) {
    if (!m_point.IsValid() && m_job) {
      const auto typed = m_job->FindTechnicalPoint(m_id, classMask);
      if (typed.IsValid()) m_point = typed;
    } else {
      m_point = GetMeanOrSelf(m_point);
    }
    if (m_point.IsValid()) m_job = m_point->GetDatabase(), m_id = m_point->GetPointId();
    return m_point;
  }

 private:
  DbTechnicalPointRefC m_point;
  Ptr<DbDatabaseC> m_job;
  StringC m_id;
};
}
