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

// Of a benchmark just the height is known: it lies where it was measured. Not valid: it never was.
inline DbTechnicalPointRefC FindMeasured(const DbTechnicalPointRefC& benchmark) {
  DbTechnicalPointRefC measured;
  for (const auto& one : benchmark->GetAbstractPoint()->GetTechnicalPoints().Select())
    if (one->GetCoordinateClass() == SDI::PositionC::CC_Measured && one->GetPosition().GetNumOfDimensions() >= 2)
      measured = one;
  return GetMeanOrSelf(measured);
}

uint32_t GetNewestId(DbDatabaseC&);  // of any record: what is made from now on has greater ones

// What has been made anew under the id of a deleted point. `newest`: GetNewestId of its job when it was last there.
// One that stood beside it and has got its id since is another point. Not valid: there is none.
inline DbTechnicalPointRefC FindAnew(DbDatabaseC& job, const StringC& id, uint32_t newest,
                                     unsigned classMask = SDI::PositionC::CCF_All) {
  const auto named = job.FindTechnicalPoint(id, classMask);
  return named.IsValid() && named.GetUniqueId() > newest ? named : DbTechnicalPointRefC();
}

// Only typed or computed anew can a point be corrected: it lies there from then on, also for who has kept just its
// record. What was there before it was measured is merely checked. Not valid: it was not corrected since.
DbTechnicalPointRefC FindCorrection(const DbTechnicalPointRefC&);

// A point that an app goes on with, also when it is deleted in front of it and typed anew, or measured again.
class KeptPointC {
 public:
  KeptPointC() = default;
  KeptPointC(const DbTechnicalPointRefC& point) : m_point(point) { Find(); }

  // How settings remember it: another point may get its id, and it may get another one. The text is that of ToText, or
  // a mere id. In another job there is none, unless that was made anew under the name of the former one.
  KeptPointC(DbDatabaseC&, const StringC& text);
  StringC ToText() const;
  static StringC ReadId(const StringC& text) { return text.Mid(text.ReverseFind(L'\t') + 1); }  // of whatever job

  const DbTechnicalPointRefC& Get() const { return m_point; }  // as it was found last

  const StringC& GetId() const { return m_id; }

  // Not valid: it was deleted, and its job has no other one with its id in these classes.
  const DbTechnicalPointRefC& Find(unsigned classMask = SDI::PositionC::CCF_All);

 private:
  DbTechnicalPointRefC m_point;
  // As it was found last.
  Ptr<DbDatabaseC> m_job;
  StringC m_id;
  uint32_t m_owner = 0, m_newest = 0;
};
}
