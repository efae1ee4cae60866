#include "PRE_Converter.h"
#include "PRE_Walks.h"
#include "base/Zeta.h"
#include "brannlib/run/UTLEx_ThisApp.h"
#include "job/Transaction.h"

namespace PRE {
using HiddenT = ODM::HiddenPointS;
namespace {
constexpr double PDOP = 2;  // of a point that no antenna stood on
}

EXP::ResultT ParcelConverterC::ExportGpsMeasurements() { return ExportHiddenPoints(false); }

EXP::ResultT ParcelConverterC::ExportHiddenPoints(bool asBaselines) {
  ODM::DbTransactionC transaction(&GetJob());
  transaction.Begin(false);
  const HiddenPointFilterC filter;
  for (const auto& application : ODM::DbApplicationExtentC(GetJob()).Select(&filter.list)) {
    if (const EXP::ResultT result = CheckProgress(); result != EXP::RC_Ok) return result;
    HiddenT hidden;
    const bool isKnown = ODM::ReadHiddenPoint(application, hidden) && IsWanted(hidden.point);
    const bool isBaseline =
        m_config.GetHiddenPointsToBaseline() && hidden.isGnss && hidden.method == HiddenT::TwoDistances;
    if (isBaseline != asBaselines) continue;
    if (isKnown)
      Count(hidden.point, asBaselines ? WriteGPSObservation(hidden.point, PDOP) : ExportHiddenPoint(hidden));
    else
      Skip();
  }
  return EXP::RC_Ok;
}

bool ParcelConverterC::ExportHiddenPoint(const HiddenT& hidden) {
  if (hidden.isGnss && hidden.method == HiddenT::TwoDistances) return ExportDoubleDistance(hidden);
  if (hidden.isGnss && hidden.method == HiddenT::ChainageAndOffset) return ExportChainageOffset(hidden);
  UTLEx::ThisAppC::Log().Write(LOG::Detail, "Not supported hidden point type.");
  return false;
}

bool ParcelConverterC::ExportDoubleDistance(const HiddenT& hidden) {
  constexpr int LEFT = 1;
  constexpr double SIDE = ZETA::PI / 4;
  if (!hidden.aux1.IsValid() || !hidden.aux2.IsValid()) return false;
  m_writer->WriteDoubleDistance(GetPoint(hidden.aux1), GetPoint(hidden.aux2), GetPoint(hidden.point), hidden.distance1,
                                hidden.distance2, hidden.location == LEFT ? -SIDE : SIDE);
  AddLevelling(hidden);
  return true;
}

bool ParcelConverterC::ExportChainageOffset(const HiddenT& hidden) {
  if (!hidden.aux1.IsValid() || !hidden.aux2.IsValid()) return false;
  m_writer->WriteChainageOffset(GetPoint(hidden.aux1), GetPoint(hidden.aux2), GetPoint(hidden.point), hidden.chainage,
                                hidden.offset);
  AddLevelling(hidden);
  return true;
}

void ParcelConverterC::AddLevelling(const HiddenT& hidden) {
  constexpr unsigned FROM_FIRST = 1, FROM_SECOND = 2;
  const bool isFromSecond = !(hidden.heightFrom & FROM_FIRST) && (hidden.heightFrom & FROM_SECOND);
  const double difference = isFromSecond ? hidden.heightDiff2 : hidden.heightFrom & FROM_FIRST ? hidden.heightDiff1 : 0;
  m_levelling.push_back({GetPoint(isFromSecond ? hidden.aux2 : hidden.aux1), GetPoint(hidden.point), -difference});
}
}
