#pragma once
#include "job/Database.h"
#include "job/Points.h"

namespace ODM {
// The place that counts: of a point that was measured more than once its mean, whichever measurement is given; of one
// without corrections the place that was measured with them.
inline DbTechnicalPointRefC GetMeanOrSelf(const DbTechnicalPointRefC& point) {
  using P = SDI::PositionC;
  const int kind = point.IsValid() ? point->GetCoordinateClass() : int(P::CC_Null);
  if (kind != P::CC_Measured && kind != P::CC_Navigated) return point;
  const unsigned better = kind == P::CC_Measured ? P::CCF_Averaged : P::CCF_Averaged | P::CCF_Measured;
  const auto found = point->GetDatabase()->FindTechnicalPoint(point->GetPointId(), better);
  return found.IsValid() ? found : point;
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
