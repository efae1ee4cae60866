#include "model/MIG_Model.h"

#include "app/Helpers.h"
#include "screens/DataManagement.h"

namespace MIG {
namespace {
constexpr int SORT_Descending = 2, SORT_OldestFirst = 3, SORT_NewestFirst = 4;

// Shorter ids first, so that 9 comes before 10.
bool IsIdLess(const StringC& a, const StringC& b) {
  return a.GetLength() != b.GetLength() ? a.GetLength() < b.GetLength() : a < b;
}
}

ModelC::ModelC() { m_config->Load(); }
ConfigModelC& ModelC::GetConfig() const { return *m_config; }
SetupModelC& ModelC::GetSetup() { return m_setup; }

// ---- the job

ODM::DbDatabaseC* ModelC::GetJob() const { return m_job.GetDatabase(); }
ABL::DMPointFilterSettingC& ModelC::GetPointFilter() { return m_filter; }

bool ModelC::ReadPegs() {
  const Ptr<ODM::DbDatabaseC> former(m_job.GetDatabase());
  ODM::DbDatabaseC* job = m_job.Open(ABL::JobHelperC::JUT_MeasJob);
  m_pegs.clear();
  OnListChanged();
  if (job != former.p) {
    m_application.Reset();
    m_setup.Clear();
    m_filter = job ? *MakePtr<ABL::DMFilterModelC>(job)->GetFilterSetting() : ABL::DMPointFilterSettingC();
  }
  if (!job) return false;
  try {
    m_pegs = DatabaseHelperC::LoadPegs(*job, m_filter);
  } catch (const ODM::DbErrorC& error) {
    ABL::TransactionManagerC(job).HandleError(error);
    return false;
  }
  OnListChanged();
  return true;
}

// ---- the pegs

const std::vector<PegPointC>& ModelC::GetPegs() const { return m_pegs; }
unsigned ModelC::GetRevision() const { return m_revision; }

void ModelC::OnListChanged() {
  ++m_revision;
  m_places.clear();
  for (size_t i = 0; i < m_pegs.size(); ++i) m_places.emplace(m_pegs[i].Id, i);
}

const PegPointC* ModelC::FindPeg(uint32_t pointId) const {
  const auto place = m_places.find(pointId);
  return place == m_places.end() ? nullptr : &m_pegs[place->second];
}

bool ModelC::GetBacksight(const PegPointC& peg, PegPointC& backsight) const {
  if (const PegPointC* known = FindPeg(peg.BacksightId)) {
    backsight = *known;
    return true;
  }
  return GetJob() && DatabaseHelperC::GetBacksightPeg(peg, *GetJob(), backsight);
}

void ModelC::Place(const PegPointC& peg) {
  const int sort = m_filter.GetSort();
  auto place = sort == SORT_NewestFirst ? m_pegs.begin() : m_pegs.end();
  if (sort != SORT_NewestFirst && sort != SORT_OldestFirst)
    place = std::find_if(m_pegs.begin(), m_pegs.end(), [&](const PegPointC& other) {
      return sort == SORT_Descending ? IsIdLess(other.PointId, peg.PointId) : IsIdLess(peg.PointId, other.PointId);
    });
  m_pegs.insert(place, peg);
}

void ModelC::OnPegChanged(ModelEventT event, uint32_t pointId) {
  if (pointId != 0) {
    const auto found = m_places.find(pointId);
    PegPointC peg;
    const bool exists = event != ME_PegDeleted && GetJob() &&
                        DatabaseHelperC::LoadPeg(GetJob()->Get<ODM::DbTechnicalPointC>(pointId), peg);
    if (exists && found != m_places.end() && m_pegs[found->second].PointId == peg.PointId) {
      m_pegs[found->second] = peg;
    } else {
      if (found != m_places.end()) m_pegs.erase(m_pegs.begin() + std::ptrdiff_t(found->second));
      if (exists) Place(peg);
    }
    for (PegPointC& other : m_pegs)
      if (exists && other.BacksightId == pointId) other.BacksightPointId = peg.PointId;
    OnListChanged();
  }
  Notify(event, int(pointId));
}

// ---- what the user does

void ModelC::BeginWorkflow(WorkflowT workflow) {
  m_workflow = workflow;
  m_application.Reset();
}
WorkflowT ModelC::GetWorkflow() const { return m_workflow; }
ODM::DbApplicationRefC ModelC::GetApplicationEntry() {
  if (!m_application.IsInDB()) m_application = DatabaseHelperC::CreateApplicationEntry(m_workflow, *GetJob());
  return m_application;
}
}
