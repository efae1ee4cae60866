#include "model/MIG_Model.h"

#include "app/Helpers.h"
#include "screens/DataManagement.h"

namespace MIG {
ModelC::ModelC() { m_config->Load(); }
ConfigModelC& ModelC::GetConfig() const { return *m_config; }
SetupModelC& ModelC::GetSetup() { return m_setup; }

// ---- the job

ODM::DbDatabaseC* ModelC::GetJob() const { return m_job.GetDatabase(); }
ABL::DMPointFilterSettingC& ModelC::GetPointFilter() { return m_filter; }

bool ModelC::ReadPegs() {
  const Ptr<ODM::DbDatabaseC> former(m_job.GetDatabase());
  ODM::DbDatabaseC* job = m_job.Open(ABL::JobHelperC::JUT_MeasJob);
  m_pegs.Clear();
  if (job != former.p) {
    m_application.Reset();
    m_setup.Clear();
    m_filter = job ? *MakePtr<ABL::DMFilterModelC>(job)->GetFilterSetting() : ABL::DMPointFilterSettingC();
  }
  if (!job) return false;
  try {
    auto pegs = DatabaseHelperC::LoadPegs(*job);
    m_backsights.clear();
    for (const auto& [id, peg] : pegs) m_backsights.insert(peg.BacksightPointId.str());
    m_pegs.Read(*job, m_filter, std::move(pegs));
  } catch (const ODM::DbErrorC& error) {
    ABL::TransactionManagerC(job).HandleError(error);
    return false;
  }
  return true;
}

namespace {
// It was deleted, and typed anew where nobody asks for a grade height.
void FindTypedPeg(ODM::DbDatabaseC& job, PegPointC& peg) {
  const auto point = job.FindTechnicalPoint(peg.PointId, SDI::PositionC::CCF_Control);
  GMP::Point3DC place;
  if (!point.IsValid() || !ABL::DBCommonFunctionsC::GetPoint3dFromTechPointRef(point, place, false)) return;
  peg.Id = point.GetUniqueId();
  peg.X = place.GetX(), peg.Y = place.GetY(), peg.Z = place.GetZ();
}
}

void ModelC::OnJobEdited() {
  if (!ReadPegs()) return;
  SetupT& setup = m_setup.GetInput();
  for (PegPointC* peg : {&setup.SetupPeg, &setup.BacksightPeg}) {
    if (PegPointC now; DatabaseHelperC::LoadPeg(GetJob()->Get<ODM::DbTechnicalPointC>(peg->Id), now))
      *peg = now;
    else if (!peg->PointId.IsEmpty())
      FindTypedPeg(*GetJob(), *peg);
  }
  OnPegChanged(ME_PegChanged, 0);
}

// ---- the pegs

const PegListC& ModelC::GetPegs() const { return m_pegs; }

bool ModelC::GetBacksight(const PegPointC& peg, PegPointC& backsight) const {
  if (const PegPointC* known = m_pegs.Find(peg.BacksightId)) {
    backsight = *known;
    return true;
  }
  return GetJob() && DatabaseHelperC::GetBacksightPeg(peg, *GetJob(), backsight);
}

bool ModelC::ConcernsOthers(uint32_t pointId, const StringC& id) const {
  const PegPointC* former = m_pegs.Find(pointId);
  if (former) return former->PointId != id;
  return m_backsights.contains(id.str()) || std::ranges::count(m_pegs.GetAll(), id, &PegPointC::PointId) > 0;
}

void ModelC::OnPegChanged(ModelEventT event, uint32_t pointId) {
  if (pointId != 0) {
    PegPointC peg;
    const bool exists = event != ME_PegDeleted && GetJob() &&
                        DatabaseHelperC::LoadPeg(GetJob()->Get<ODM::DbTechnicalPointC>(pointId), peg);
    if (!exists || ConcernsOthers(pointId, peg.PointId)) ReadPegs();
    m_pegs.Update(pointId, exists ? &peg : nullptr);
    m_backsights.insert(peg.BacksightPointId.str());
    if (exists) m_setup.TakeGradeHeight(peg);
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
