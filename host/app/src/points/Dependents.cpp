#include "app/Dependents.h"

#include "ABL_Texts.h"
#include "app/AppSystemInfo.h"
#include "app/Average.h"
#include "app/Helpers.h"
#include "app/Points.h"
#include "geometry/Cvt.h"
#include "geometry/Mat.h"
#include "geometry/Types.h"
#include "gui/Message.h"
#include "job/KeptPoint.h"
#include "job/Measurement.h"
#include "job/NewPoint.h"
#include "job/SightedPoint.h"
#include "jobs/JobRoles.h"

namespace ABL {
namespace {
using PointT = ODM::DbTechnicalPointRefC;
constexpr double SEEN = 0.01;
CorrectionC* s_innermost = nullptr;

template <class KindT>
std::vector<KindT>& GetAll() {
  static std::vector<KindT> kinds;
  return kinds;
}

PointT FindBest(const ODM::DbAbstractPointRefC& point) {
  if (!point.IsValid()) return {};
  return point->GetDatabase()->FindTechnicalPoint(point->GetPointId(), SDI::PositionC::CCF_All);
}
SDI::PositionC GetPlace(const PointT& point) {
  SDI::PositionC place;
  return point.IsValid() && CVT::TryToLocalGrid(point->GetPosition(), place) ? place : SDI::PositionC();
}
bool IsWithinLimits(const CorrectionS& correction) {
  double plan = 0, height = 0;
  AppSystemInfoC::Instance()->GetAverageLimits(plan, height);
  return !(MAT::GetPlanDistance(correction.before, correction.now) > plan || std::abs(correction.GetRise()) > height);
}
}

double CorrectionS::GetRise() const { return GMP::ToPoint(now).GetZ() - GMP::ToPoint(before).GetZ(); }
bool CorrectionS::IsMovedInPlan() const { return MAT::GetPlanDistance(before, now) > 0; }
bool CorrectionS::IsSeenInPlan() const { return MAT::GetPlanDistance(before, now) > SEEN; }
bool CorrectionS::IsSeenInHeight() const { return std::abs(GetRise()) > SEEN; }
bool CorrectionS::IsSeen() const { return IsSeenInPlan() || IsSeenInHeight(); }

const CorrectionS* CorrectionsT::Find(const PointT& position) const {
  const auto found = position.IsValid() ? find(position->GetAbstractPoint().GetUniqueId()) : end();
  return found == end() ? nullptr : &found->second;
}

bool AddDependent(DependentS kind) {
  GetAll<DependentS>().push_back(std::move(kind));
  return true;
}
void ChangeGrid(ODM::DbDatabaseC& job, const MoveT& toNewGrid) {
  for (const DependentS& kind : GetAll<DependentS>())
    if (kind.changeGrid) kind.changeGrid(job, toNewGrid);
}
bool HoldsPole(const PointT& point) {
  return std::ranges::any_of(GetAll<DependentS>(),
                             [&](const DependentS& kind) { return kind.holdsPole && kind.holdsPole(point); });
}
StringC ListIds(const std::set<StringC>& ids) {
  constexpr int most = 5;
  StringC list;
  int count = 0;
  for (const StringC& id : ids) {
    if (count++ == most) return list + L"...";
    list += (list.IsEmpty() ? L"" : L", ") + id;
  }
  return list;
}

CorrectionC::CorrectionC(const ODM::DbAbstractPointRefC& point)
    : m_outer(std::exchange(s_innermost, this)), m_first(this), m_point(point) {
  for (CorrectionC* outer = m_outer; m_first && outer; outer = outer->m_outer)
    m_first = outer->m_point == point ? nullptr : outer;
  if (m_first) m_before = GetPlace(FindBest(point));
}
CorrectionC::~CorrectionC() { s_innermost = m_outer; }

void CorrectionC::GoAlong() const {
  if (!m_first || m_point.IsNull()) return;
  for (const DependentS& kind : GetAll<DependentS>())
    if (kind.goAlong) kind.goAlong(m_point);
}
void CorrectionC::Follow(bool isMeasuredAgain) {
  const PointT point = m_first ? FindBest(m_point) : PointT();
  if (point.IsNull()) return;
  GoAlong();
  const CorrectionS correction{point, m_before, GetPlace(point)};
  if (correction.now == m_before) return;
  JobRolesC::Instance().CountEdit();  // the job may have got records alone
  if (isMeasuredAgain && m_before.GetNumOfDimensions() > 0 && IsWithinLimits(correction)) return;
  for (const DependentS& kind : GetAll<DependentS>())
    if (kind.follow) kind.follow(correction);
  m_first->m_corrected.try_emplace(m_point.GetUniqueId(), correction).first->second.now = correction.now;
}

void CorrectionC::Rename(const ODM::DbAbstractPointRefC& point, const StringC& id) {
  point->SetPointId(id);
  CorrectionC* outermost = s_innermost;
  while (outermost && outermost->m_outer) outermost = outermost->m_outer;
  if (outermost) outermost->m_renamed[id] = point;
}

StringC CorrectionC::DescribeWhatStays() const {
  CorrectionsT corrected = m_corrected;  // without what was taken back since
  std::erase_if(corrected, [](const auto& one) { return !(GetPlace(one.second.point) == one.second.now); });
  std::set<StringC> renamed;
  for (const auto& [id, point] : m_renamed)
    if (point.IsValid() && point->GetPointId() == id) renamed.insert(id);
  StringC all = renamed.empty() ? StringC() : Text(TXT_CalledNow, ListIds(renamed));
  if (corrected.empty()) return all;
  ODM::DbDatabaseC& job = *corrected.begin()->second.point->GetDatabase();
  for (const DependentS& kind : GetAll<DependentS>()) {
    const StringC text = kind.describeWhatStays ? kind.describeWhatStays(job, corrected) : StringC();
    if (!text.IsEmpty()) all += (all.IsEmpty() ? L"" : L"\n") + text;
  }
  return all;
}

void MovePoint(const PointT& point, const SDI::PositionC& position) {
  CorrectionC correction(point->GetAbstractPoint());
  point->SetPosition(position);
  correction.Follow();
}
void TellWhatStays(const std::function<void()>& correct) {
  const CorrectionC all{{}};
  correct();
  if (const StringC text = all.DescribeWhatStays(); !text.IsEmpty()) GUI::ShowInfo(text);
}
bool CorrectPoints(ODM::DbDatabaseC* job, const std::function<bool()>& write) {
  bool isWritten = false;
  TellWhatStays([&] { isWritten = WriteToJob(job, write); });
  return isWritten;
}

bool AddPointResultKind(PointResultKindS kind) {
  GetAll<PointResultKindS>().push_back(std::move(kind));
  return true;
}
const PointResultKindS* FindPointResultKind(const ODM::DbPointResultRefC& result) {
  const auto run = result->GetApplication();
  const uint32_t applType = run.IsValid() ? run->GetApplType() : 0;
  const auto isIt = [&](const PointResultKindS& kind) {
    if (kind.applType != 0 && kind.applType != applType) return false;
    return kind.role ? result->GetRoleName() == kind.role : result->GetGenericResult(kind.record) != nullptr;
  };
  const auto& kinds = GetAll<PointResultKindS>();
  const auto found = std::ranges::find_if(kinds, isIt);
  return found == kinds.end() ? nullptr : &*found;
}

void Replace(std::vector<PointT> former, const PointT& now) {
  if (now->GetPosition().GetNumOfDimensions() == 0) return;
  CorrectionC correction(now->GetAbstractPoint());
  const auto isFormer = [&former](const auto& point) { return std::ranges::count(former, point) > 0; };
  const auto mean = ODM::GetMeanOrSelf(now);
  LinesAreasManagerC::MoveCorners(former, isFormer(mean) ? now : mean);
  auto shared = former;  // what an app keeps apart it names itself
  std::erase_if(shared, [](const auto& point) { return StandsByItself(point) || StaysWhenOverwritten(point); });
  ODM::RenewValues(shared, now);
  for (const auto& station : ODM::DbTPSInstrumentSetupExtentC(*now->GetDatabase()).Select()) {
    if (isFormer(station->GetStationPoint())) station->SetStationPoint(now);
    if (isFormer(station->GetBacksightPoint())) station->SetBacksightPoint(now);
  }
  for (const auto& one : former)
    for (const auto& result : one->GetPointResults().Select())
      if (const auto* kind = FindPointResultKind(result); kind && kind->isOfThing) result->SetTechnicalPoint(now);
  for (const auto& one : shared)
    for (const auto& sight : ODM::GetSights(one))
      if (const auto run = sight->GetApplication(); run.IsValid() && run->GetInstrumentSetup().IsValid())
        sight->SetResultTechPoint(now);  // a station rests on it
  for (auto& one : former) one.Delete();
  correction.Follow();
}
}
