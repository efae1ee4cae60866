#include "app/Dependents.h"

#include "app/Average.h"
#include "app/Points.h"
#include "geometry/Cvt.h"
#include "geometry/Types.h"
#include "gui/Message.h"
#include "job/KeptPoint.h"
#include "job/Measurement.h"
#include "job/NewPoint.h"
#include "job/SightedPoint.h"

namespace ABL {
namespace {
template <class KindT>
std::vector<KindT>& GetAll() {
  static std::vector<KindT> kinds;
  return kinds;
}

ODM::DbTechnicalPointRefC FindBest(const ODM::DbAbstractPointRefC& point) {
  if (!point.IsValid()) return {};
  return point->GetDatabase()->FindTechnicalPoint(point->GetPointId(), SDI::PositionC::CCF_All);
}
SDI::PositionC GetPlace(const ODM::DbTechnicalPointRefC& point) {
  SDI::PositionC place;
  return point.IsValid() && CVT::TryToLocalGrid(point->GetPosition(), place) ? place : SDI::PositionC();
}
}

double CorrectionS::GetRise() const { return GMP::ToPoint(now).GetZ() - GMP::ToPoint(before).GetZ(); }

bool AddDependent(DependentS kind) {
  GetAll<DependentS>().push_back(std::move(kind));
  return true;
}
bool HoldsPole(const ODM::DbTechnicalPointRefC& point) {
  return std::ranges::any_of(GetAll<DependentS>(),
                             [&](const DependentS& kind) { return kind.holdsPole && kind.holdsPole(point); });
}

CorrectionC::CorrectionC(const ODM::DbAbstractPointRefC& point) : m_point(point), m_before(GetPlace(FindBest(point))) {}

std::optional<CorrectionS> CorrectionC::Find() const {
  const CorrectionS correction{FindBest(m_point), m_before, GetPlace(FindBest(m_point))};
  if (correction.point.IsNull() || correction.now == m_before) return {};
  return correction;
}
void CorrectionC::Follow() const {
  if (const auto correction = Find())
    for (const DependentS& kind : GetAll<DependentS>())
      if (kind.follow) kind.follow(*correction);
}
void CorrectionC::TellWhatStays() const {
  const auto correction = Find();
  StringC all;  // in one message: a second one would take the place of the first
  for (const DependentS& kind : GetAll<DependentS>()) {
    const StringC text = correction && kind.describeWhatStays ? kind.describeWhatStays(*correction) : StringC();
    if (!text.IsEmpty()) all += (all.IsEmpty() ? L"" : L"\n") + text;
  }
  if (!all.IsEmpty()) GUI::ShowInfo(all);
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

void Replace(std::vector<ODM::DbTechnicalPointRefC> former, const ODM::DbTechnicalPointRefC& now) {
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
}
}
