#include "model/PLS_Model.h"

#include "PLS_Texts.h"
#include "app/Helpers.h"
#include "job/Filters.h"
#include "job/Transaction.h"
#include "model/PLS_DatabaseHelper.h"
#include "screens/DataManagement.h"

namespace PLS {
namespace {
class KeptSizeC : public ABL::AppConfigModelC {
 public:
  explicit KeptSizeC(DesignPileSize& size) {
    SetApplicationId(PLS_APP_ID);
    SetArchiveKey(110);
    SetArchiveVersion(1);
    for (double* side : {&size.LengthSideA, &size.LengthSideB}) Keep(*side);
  }
};
}

ModelC::ModelC(Ptr<PilesConfigModelC> config) : m_config(std::move(config)) { KeptSizeC(m_size).Load(); }
PilesConfigModelC& ModelC::GetConfigModel() const { return *m_config; }

const DesignPileSize& ModelC::GetDesignPileSize() const { return m_size; }
void ModelC::SetDesignPileSize(const DesignPileSize& size) {
  m_size = size;
  QTN_ASSERT(KeptSizeC(m_size).Store());
}

// ---- the job

ODM::DbDatabaseC* ModelC::GetDesignJob() const { return m_job.GetDatabase(); }
ABL::DMPointFilterSettingC& ModelC::GetPointFilter() { return m_filter; }

bool ModelC::ReadDesignPiles() {
  const Ptr<ODM::DbDatabaseC> former(m_job.GetDatabase());
  ODM::DbDatabaseC* job = m_job.Open(ABL::JobHelperC::JUT_DataJob);
  m_piles.Clear();
  UpdateSlopes();
  if (job != former.p) {
    if (m_pile.PointId != ODM::NULL_ID) m_pile = {};  // one that was typed lies in no job
    m_application.Reset();
    m_filter = job ? *MakePtr<ABL::DMFilterModelC>(job)->GetFilterSetting() : ABL::DMPointFilterSettingC();
  }
  if (!job) return false;
  try {
    m_piles.Read(*job, m_filter, DatabaseHelperC::LoadDesignPiles(*job));
  } catch (const ODM::DbErrorC& error) {
    ABL::TransactionManagerC(job).HandleError(error);
    return false;
  }
  UpdateSlopes();
  if (m_pile.PointId == ODM::NULL_ID) return true;
  if (!DatabaseHelperC::LoadDesignPile(GetDesignPoint(), m_pile)) m_pile = {};
  return true;
}

void ModelC::OnJobEdited() {
  if (ReadDesignPiles()) OnPileChanged(ME_PileChanged, 0);
}

// ---- the piles

const PileListC& ModelC::GetDesignPiles() const { return m_piles; }

void ModelC::UpdateSlopes() {
  m_slopes.clear();
  for (const DesignPileC& pile : m_piles.GetAll()) m_slopes.push_back(pile.GetSlope());
}

bool ModelC::FindNearestDesignPile(const GMP::VertexC& at, bool skipStaked, DesignPileC& nearest) const {
  const std::vector<DesignPileC>& piles = m_piles.GetAll();
  const DesignPileC* best = nullptr;
  double least = std::numeric_limits<double>::infinity();
  for (size_t i = 0; i < piles.size(); ++i) {
    if (skipStaked && piles[i].IsStaked) continue;
    const double distance = m_slopes[i] ? m_slopes[i]->GetDistance(at) : piles[i].GetDistanceToAxis(at);
    if (!(distance < least)) continue;
    least = distance;
    best = &piles[i];
  }
  if (best) nearest = *best;
  return best != nullptr;
}

const DesignPileC& ModelC::GetDesignPile() const { return m_pile; }
ODM::DbTechnicalPointRefC ModelC::GetDesignPoint() const {
  return m_pile.IsValid() && GetDesignJob() ? GetDesignJob()->Get<ODM::DbTechnicalPointC>(m_pile.PointId)
                                            : ODM::DbTechnicalPointRefC();
}
void ModelC::SetDesignPile(const DesignPileC& pile) {
  m_pile = pile;
  Notify(ME_CurrentPile, int(pile.PointId));
}
bool ModelC::TakeDesignPoint(const ODM::DbTechnicalPointRefC& point) {
  DesignPileC pile;
  const bool isOfJob = point.IsValid() && point->GetDatabase() == GetDesignJob();
  if (!isOfJob || !DatabaseHelperC::LoadDesignPile(point, pile)) return false;
  if (pile.PointId != m_pile.PointId) SetDesignPile(pile);
  return true;
}
void ModelC::RestoreDesignPile() {
  if (m_pile.IsValid() || !GetDesignJob()) return;
  TakeDesignPoint(DatabaseHelperC::LoadCurrentDesignPile(*GetDesignJob()));
}

void ModelC::OnPileChanged(ModelEventT event, uint32_t pointId) {
  if (pointId != 0) {
    DesignPileC pile;
    const bool exists = event != ME_PileDeleted && GetDesignJob() &&
                        DatabaseHelperC::LoadDesignPile(GetDesignJob()->Get<ODM::DbTechnicalPointC>(pointId), pile);
    m_piles.Update(pointId, exists ? &pile : nullptr);
    UpdateSlopes();
    if (m_pile.PointId == pointId) m_pile = pile;
  }
  Notify(event, int(pointId));
}

void ModelC::OnPileStaked(uint32_t pointId) {
  m_piles.ForEach([=](DesignPileC& pile) { pile.IsStaked |= pile.PointId == pointId; });
  if (m_pile.PointId == pointId) m_pile.IsStaked = true;
}

// ---- records

void ModelC::BeginTask(TaskT task) {
  m_task = task;
  m_application.Reset();
}
ODM::DbApplicationRefC ModelC::GetDesignApplication() {
  static constexpr const wchar_t* NAMES[] = {L"PilesStake", L"PilesCheck", L"PilesEdit", L"PilesImport"};
  if (!m_application.IsInDB()) m_application = DatabaseHelperC::CreateApplication(*GetDesignJob(), NAMES[m_task]);
  return m_application;
}
}
