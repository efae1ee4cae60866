#include "model/KRY_Model.h"

#include "KRY_Texts.h"
#include "app/AppSystemInfo.h"
#include "app/Dependents.h"
#include "app/Helpers.h"
#include "app/Points.h"
#include "gui/Message.h"
#include "gui/Progress.h"
#include "model/KRY_DbHelper.h"
#include "model/KRY_IntersectionCalc.h"

namespace KRY {
namespace {
using BoxC = GUI::MessageDialogC;
enum MessageT { MSG_Glancing = 8630, MSG_OutOfTolerance = 8631, MSG_Unable = 8633, MSG_InUse = 8634 };

bool TellInUse(const StringC& pointId) {
  GUI::ShowMessage(BoxC::MT_Warning, MSG_InUse, Text(M_KRY_POINT_IN_USE, pointId));
  return false;
}
}

TwoRayFixModelC::TwoRayFixModelC(Ptr<ConfigModelC> config)
    : m_config(std::move(config)), m_configEvents(this, &TwoRayFixModelC::OnConfigNotify) {
  m_configEvents.Attach(m_config->GetNotifier());
}
TwoRayFixModelC::~TwoRayFixModelC() = default;

bool TwoRayFixModelC::WriteToJob(const std::function<bool(ODM::DbDatabaseC&)>& write) {
  ODM::DbDatabaseC* job = ABL::GetMeasJob();
  if (!QTN_ASSERT(job)) return false;
  return ABL::CorrectPoints(job, [&] { return write(*job); });
}

void TwoRayFixModelC::ReadJob() {
  ODM::DbDatabaseC* job = ABL::GetMeasJob();
  if (!QTN_ASSERT(job)) return;
  const GUI::BusyC busy;
  ABL::TransactionManagerC transaction(job);
  try {
    transaction.Begin(false);
    m_container.Replace(KRY::ReadAllIntersections(*job));
    transaction.End();
  } catch (const ODM::DbErrorC& error) {
    transaction.HandleError(error);
    return;
  }
  if (m_config->useTolerances) m_container.CheckAccuracies(m_config->positionTolerance, m_config->heightTolerance);
  NotifyDataChanged();
}

void TwoRayFixModelC::OnConfigNotify(int event, int) {
  if (event != EV_TolerancesChanged) return;
  if (m_config->useTolerances) m_container.CheckAccuracies(m_config->positionTolerance, m_config->heightTolerance);
  NotifyDataChanged();  // without a check the map's lines are grey
}

void TwoRayFixModelC::WriteLog() const {
  const IntersectInfoC* point = GetCurrent();
  if (point && point->TestStatus(ST_Position)) ABL::AppLogWriterC::Write(*m_config, ABL::GetMeasJob(), m_application);
}

// ---- computing

void TwoRayFixModelC::Calculate(IntersectInfoC& point) const {
  for (const NoticeT notice : KRY::Calculate(point, *m_config)) {
    if (notice == NoticeT::Glancing)
      GUI::ShowMessage(BoxC::MT_Warning, MSG_Glancing, Text(M_KRY_GLANCING_OUT_TOLERANCE));
    else
      GUI::ShowMessage(
          BoxC::MT_Error, MSG_Unable,
          Text(notice == NoticeT::NoPosition ? M_KRY_UNABLE_COMPUTE_2D_POS : M_KRY_UNABLE_COMPUTE_HGT_POS));
  }
}

StringC TwoRayFixModelC::GetToleranceWarning(const IntersectInfoC& point) const {
  const bool position = point.TestStatus(ST_PositionInaccurate), height = point.TestStatus(ST_HeightInaccurate);
  if (!m_config->useTolerances || (!position && !height)) return {};
  return Text(!height     ? M_KRY_POSITION_2D_OUT_TOLERANCE
              : !position ? M_KRY_HEIGHT_OUT_TOLERANCE
                          : M_KRY_POSITION_3D_OUT_TOLERANCE,
              point.pointId);
}

void TwoRayFixModelC::CalculateAndWarn(IntersectInfoC& point) const {
  Calculate(point);
  if (point.position.GetNumOfDimensions() == 0 && ABL::DBCommonFunctionsC::IsUsedBySetup(point.techPoint))
    GUI::ShowInfo(Text(M_KRY_STATION_WITHOUT_PLACE, point.pointId));
  const StringC warning = GetToleranceWarning(point);
  if (!warning.IsEmpty()) GUI::ShowMessage(BoxC::MT_Question, MSG_OutOfTolerance, warning);
}

// ---- changing

IntersectInfoC TwoRayFixModelC::GetCopy(const StringC& pointId) const {
  if (const IntersectInfoC* known = m_container.Find(pointId)) return *known;
  IntersectInfoC point;
  point.pointId = pointId;
  return point;
}

bool TwoRayFixModelC::SwitchUse(const StringC& pointId, size_t observation, bool ObservationDataC::*angle) {
  IntersectInfoC point = GetCopy(pointId);
  if (observation >= point.observations.size()) return false;
  bool& used = point.observations[observation].*angle;
  used = !used;
  CalculateAndWarn(point);
  const auto store = [&](ODM::DbDatabaseC& job) {
    StoreIntersection(job, m_application, point);
    return true;
  };
  if (!WriteToJob(store)) return false;
  m_container.Put(point);
  NotifyDataChanged();
  return true;
}

bool TwoRayFixModelC::DeleteObservation(const StringC& pointId, size_t observation) {
  IntersectInfoC point = GetCopy(pointId);
  if (observation >= point.observations.size()) return false;
  if (point.observations.size() == 1) return DeletePoint(pointId);
  const ODM::DbTechnicalPointRefC sight = point.observations[observation].sight;
  point.observations.erase(point.observations.begin() + ptrdiff_t(observation));
  CalculateAndWarn(point);
  bool inUse = false;
  const auto remove = [&](ODM::DbDatabaseC& job) {
    inUse = !DeleteWithRecords(job, sight);
    if (!inUse) StoreIntersection(job, m_application, point);
    return !inUse;
  };
  if (!WriteToJob(remove)) return inUse ? TellInUse(pointId) : false;
  m_container.Put(point);
  NotifyDataChanged();
  return true;
}

bool TwoRayFixModelC::DeletePoint(const StringC& pointId) {
  const IntersectInfoC point = GetCopy(pointId);
  bool inUse = false;
  const auto remove = [&](ODM::DbDatabaseC& job) {
    inUse = !DeleteWithRecords(job, point.techPoint);
    for (const ObservationDataC& observation : point.observations)
      inUse = inUse || !DeleteWithRecords(job, observation.sight);
    return !inUse;
  };
  if (!WriteToJob(remove)) return inUse ? TellInUse(pointId) : false;
  m_container.Remove(pointId);
  NotifyDataChanged();
  return true;
}

bool TwoRayFixModelC::MoveObservation(const StringC& pointId, size_t observation, const StringC& newId) {
  IntersectInfoC from = GetCopy(pointId), to = GetCopy(newId);
  if (newId.IsEmpty() || newId == pointId || observation >= from.observations.size()) return false;
  const ObservationDataC moved = from.observations[observation];
  if (to.HasObservation(moved.setupId)) return false;
  from.observations.erase(from.observations.begin() + ptrdiff_t(observation));
  to.observations.push_back(moved);
  Calculate(to);
  CalculateAndWarn(from);
  bool inUse = false;
  const auto move = [&](ODM::DbDatabaseC& job) {
    moved.sight->SetAbstractPoint(FindOrCreatePoint(job, newId));
    StoreIntersection(job, m_application, to);
    if (from.observations.empty())
      inUse = !DeleteWithRecords(job, from.techPoint);
    else
      StoreIntersection(job, m_application, from);
    return !inUse;
  };
  if (!WriteToJob(move)) return inUse ? TellInUse(pointId) : false;
  if (from.observations.empty())
    m_container.Remove(pointId);
  else
    m_container.Put(from);
  m_container.Put(to);
  NotifyDataChanged();
  return true;
}

bool TwoRayFixModelC::RenamePoint(const StringC& pointId, const StringC& newId) {
  const IntersectInfoC* point = m_container.Find(pointId);
  if (newId.IsEmpty() || !point || !point->techPoint.IsInDB()) return false;
  bool exists = false;
  const auto rename = [&](ODM::DbDatabaseC& job) {
    exists = job.FindPoint(newId).IsInDB();
    if (exists) return false;
    if (job.FindTechnicalPoint(pointId, SDI::PositionC::CCF_Control).IsNull()) {
      point->techPoint->GetAbstractPoint()->SetPointId(newId);
      return true;
    }
    std::vector positions{point->techPoint};  // the known point keeps its id
    for (const ObservationDataC& one : point->observations)
      if (one.sight.IsInDB()) positions.push_back(one.sight);
    ABL::RenamePositions(positions, newId);
    return true;
  };
  if (!WriteToJob(rename)) {
    if (exists) GUI::ShowHostMessage(MESSAGE_ExistsAlready, 0, newId);
    return false;
  }
  m_container.Rename(pointId, newId);
  NotifyDataChanged();
  return true;
}
}
