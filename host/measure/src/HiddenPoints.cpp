// Points that were found from others, where no reflector could stand. Further items at a pole are of the same kind, and
// lie where its point lies. All others stay when that is corrected.
#include "Texts.h"
#include "app/Dependents.h"
#include "app/Helpers.h"
#include "job/KeptPoint.h"
#include "job/NewPoint.h"

namespace TBL::STP {
namespace {
bool IsInGrid(const ODM::DbTechnicalPointRefC& point) {
  GMP::Point3DC place;
  return ABL::DBCommonFunctionsC::GetPoint3dFromTechPointRef(point, place, false);
}

void MoveItems(const ODM::DbAbstractPointRefC& pole, const ODM::DbTechnicalPointRefC& corrected) {
  ODM::HiddenPointS hidden;
  for (const auto& record : ODM::FindHiddenPointsFrom(pole)) {
    if (!ODM::ReadHiddenPoint(record, hidden) || !hidden.LiesAtFirst()) continue;
    auto point = corrected.IsValid() ? corrected : ODM::KeptPointC(hidden.aux1).Get();
    if (point->GetCoordinateClass() == SDI::PositionC::CC_Measured)  // the newest, where there are no means
      point = pole->GetDatabase()->FindTechnicalPoint(pole->GetPointId(), SDI::PositionC::CCF_Measured);
    for (const auto& item : record->GetTechnicalPoints().Select()) {
      const SDI::PositionC former = item->GetPosition();
      SDI::PositionC place = point->GetPosition();
      place.SetCoordinateClass(former.GetCoordinateClass());
      place.SetCoordinateSubClass(former.GetCoordinateSubClass());
      place.SetInstrumentGroup(former.GetInstrumentGroup());
      // Satellites have measured the point, and the job has no coordinate system: the item would lose its place.
      const bool losesPlace = !IsInGrid(point) && IsInGrid(item);
      if (!losesPlace && !(place == former) && ODM::GetMeanOrSelf(item) == item) ABL::MovePoint(item, place);
    }
  }
}
// A known point that is measured stays where it is, and its items where they were measured with it.
void MoveItemsAt(const ODM::DbAbstractPointRefC& pole) { MoveItems(pole, {}); }
void MoveItemsTo(const ABL::CorrectionS& corrected) { MoveItems(corrected.point->GetAbstractPoint(), corrected.point); }

template <class TakeT>
void ForEachHiddenPoint(ODM::DbDatabaseC& job, TakeT take) {
  ODM::HiddenPointS hidden;
  for (const auto& record : ODM::DbApplicationExtentC(job).Select())
    if (ODM::ReadHiddenPoint(record, hidden) && !hidden.LiesAtFirst()) take(hidden);
}

StringC DescribeHiddenPoints(ODM::DbDatabaseC& job, const ABL::CorrectionsT& corrected) {
  std::set<StringC> from;
  int count = 0;
  ForEachHiddenPoint(job, [&](const ODM::HiddenPointS& hidden) {
    if (!hidden.point.IsValid()) return;
    bool stays = false;
    for (const auto& [point, givesHeight] : {std::pair(hidden.aux1, 1u), std::pair(hidden.aux2, 2u)})
      if (const auto* one = corrected.Find(point); one && (one->IsSeenInPlan() || (hidden.heightFrom & givesHeight)))
        from.insert(point->GetPointId()), stays = true;
    count += stays;
  });
  return count > 0 ? Text(T_HiddenStay, ABL::ListIds(from), count) : StringC();
}

bool HasHiddenPoints(const ODM::DbTechnicalPointRefC& point) {
  bool hasOne = false;
  const auto isIt = [&](const ODM::DbTechnicalPointRefC& from) {
    return from.IsValid() && from->GetAbstractPoint() == point->GetAbstractPoint();
  };
  ForEachHiddenPoint(*point->GetDatabase(), [&](const ODM::HiddenPointS& hidden) {
    hasOne = hasOne || isIt(hidden.aux1) || isIt(hidden.aux2);
  });
  return hasOne;
}
const bool s_areKnown = ABL::AddDependent({.goAlong = MoveItemsAt,
                                           .follow = MoveItemsTo,
                                           .describeWhatStays = DescribeHiddenPoints,
                                           .holdsPole = HasHiddenPoints});
}
}
