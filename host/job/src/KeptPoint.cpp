/*
 * Holds on to one technical point and finds the record that currently stands for it. Text is
 * either a plain point id or a note of ids, which count only in the job they came from. Find then
 * moves to a control correction, a mean or, if the point is no longer valid, a substitute, and
 * refreshes the ids that ToText writes out.
 */
#include "job/KeptPoint.h"

#include "Core.h"

namespace ODM {
uint32_t GetNewestId(DbDatabaseC& job) { return CoreC::Of(job)->GetNewestId(); }

// A newer record of the same abstract point qualifies only if its class number is no higher: a
// class 20 point yields to a newer 15 or 20, a class 15 point only to a newer 15.
DbTechnicalPointRefC FindCorrection(const DbTechnicalPointRefC& point) {
  if (!point.IsValid()) return {};
  DbDatabaseC& job = *point->GetDatabase();
  return job.Get<DbTechnicalPointC>(CoreC::Of(job)->FindId(
      "SELECT t.id FROM tech_point t JOIN object o ON o.id=t.id WHERE t.point=? AND t.id>? AND t.class IN (15, 20)"
      " AND t.class<=? AND (o.status & 1)=0 AND NOT (t.class=20 AND t.ord1=0)"  // a levelling line has a map of its own
      " ORDER BY t.id DESC LIMIT 1",
      {int64_t(point->GetAbstractPoint().GetUniqueId()), int64_t(point.GetUniqueId()),
       int64_t(point->GetCoordinateClass())}));
}

namespace {
std::wstring GetMade(DbDatabaseC& job) { return StringC::Formatted(L"%.8f", job.GetJob()->GetCreated()).str(); }
}

KeptPointC::KeptPointC(DbDatabaseC& job, const StringC& text) {
  std::wistringstream in(text.str());
  uint32_t number = 0, owner = 0, newest = 0;
  std::wstring made, name, id;
  const bool isNote =
      in >> number >> owner >> newest >> made && std::getline(in.ignore(), name, L'\t') && std::getline(in, id);
  // Ids from a job of another name could hit unrelated points, so nothing is looked up.
  if (isNote && job.GetJob()->GetName() != name) return;
  // A job of the same name but another creation time has other ids, so only the point id is used
  // then.
  if (isNote && made == GetMade(job)) {
    m_point = job.Get<DbTechnicalPointC>(number);
    m_job = &job, m_id = id, m_owner = owner, m_newest = newest;
  } else {
    m_point = job.FindTechnicalPoint(isNote ? id : text, SDI::PositionC::CCF_All);
  }
  Find();
}
StringC KeptPointC::ToText() const {
  return m_job && m_job->IsOpen() ? StringC::Formatted(L"%u\t%u\t%u\t%s\t%s\t%s", m_point.GetUniqueId(), m_owner,
                                                       m_newest, GetMade(*m_job), m_job->GetJob()->GetName(), m_id)
                                  : StringC();
}

const DbTechnicalPointRefC& KeptPointC::Find(unsigned classMask) {
  if (!m_point.IsValid() && m_job) {
    const auto owner = m_job->Get<DbAbstractPointC>(m_owner);
    const auto left = owner.IsValid() ? m_job->FindTechnicalPoint(owner->GetPointId(), classMask)
                                      : FindAnew(*m_job, m_id, m_newest, classMask);
    if (left.IsValid()) m_point = left;
  } else {
    // A computed one may be the middle of a column whose top is kept.
    const auto correction = FindCorrection(m_point);
    const bool isTyped = correction.IsValid() && correction->GetCoordinateClass() == SDI::PositionC::CC_Control;
    m_point = isTyped ? correction : GetMeanOrSelf(m_point);
  }
  if (!m_point.IsValid()) return m_point;
  m_job = m_point->GetDatabase();
  m_id = m_point->GetPointId();
  m_owner = m_point->GetAbstractPoint().GetUniqueId();
  m_newest = GetNewestId(*m_job);
  return m_point;
}
}
