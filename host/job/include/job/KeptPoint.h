#pragma once
#include "job/Database.h"
#include "job/Points.h"

namespace ODM {
// A point that an app goes on with, also when it is deleted in front of it and typed anew. One that is measured again
// there is its mean from then on.
class KeptPointC {
 public:
  KeptPointC() = default;
  KeptPointC(const DbTechnicalPointRefC& point) : m_point(point) {
    Find();
    m_hasMean = GetMean().IsValid();
  }
  const DbTechnicalPointRefC& Get() const { return m_point; }  // as it was found last

  const StringC& GetId() const { return m_id; }

  // Not valid: it was deleted, and its job has no other one with its id in these classes.
  const DbTechnicalPointRefC& Find(unsigned classMask = SDI::PositionC::CCF_All) {
    if (!m_point.IsValid() && m_job) {
      const auto typed = m_job->FindTechnicalPoint(m_id, classMask);
      if (typed.IsValid()) m_point = typed;
    } else if (!m_hasMean && GetMean().IsValid()) {
      m_point = GetMean();
      m_hasMean = true;
    }
    if (m_point.IsValid()) m_job = m_point->GetDatabase(), m_id = m_point->GetPointId();
    return m_point;
  }

 private:
  DbTechnicalPointRefC GetMean() const {
    const bool isMeasured = m_point.IsValid() && m_point->GetCoordinateClass() == SDI::PositionC::CC_Measured;
    return isMeasured ? m_point->GetDatabase()->FindTechnicalPoint(m_point->GetPointId(), SDI::PositionC::CCF_Averaged)
                      : DbTechnicalPointRefC();
  }
  DbTechnicalPointRefC m_point;
  Ptr<DbDatabaseC> m_job;
  StringC m_id;
  bool m_hasMean = true;
};
}
