#include "model/RLK_Setout.h"

#include "RLK_Texts.h"

namespace RLK {
PointFamilyC* SetoutMethodC::FindNearestPointFamily(LayerC& layer, const PlaceC& place) const {
  PointFamilyC* nearest = nullptr;
  double smallest = m_config.PositionLimit;
  for (PointFamilyC& family : layer.families) {
    const PointC* first = family.GetPointAtLevel(0);
    const double distance = first ? GetHorizontalDistance(first->m_oPosition, place) : GMP::NaN();
    if (!(distance < smallest)) continue;
    nearest = &family;
    smallest = distance;
  }
  return nearest;
}

SettlementC SetoutMethodC::Compute(int level, const PointFamilyC* family, const PlaceC& place, bool replaces) {
  const PointC* first = family ? family->GetPointAtLevel(0) : nullptr;
  if (level < 1 || !family) return {};
  const double total = first ? first->m_oPosition.height - place.height : GMP::NaN();
  if (level == 1) return {total, GMP::IsNAN(total) ? GMP::NaN() : 100};
  const PointC* before = nullptr;
  for (int i = replaces ? level - 1 : level; i >= 0 && !before; --i) before = family->GetPointAtLevel(i);
  const double last = before ? before->m_oPosition.height - place.height : GMP::NaN();
  if (GMP::IsNAN(total) || GMP::IsNAN(last)) return {last, GMP::NaN()};
  return {last, std::abs(total) > 0.001 ? last * 100 / total : 0};
}

bool SetoutMethodC::IsLevelOutOfTolerance(const LevelC& level) const {
  const SettlementC& mean = level.mean;
  if (m_config.Method == METHOD_HeightDiff)
    return mean.heightDiff > 0 && mean.heightDiff > m_config.HeightDiffTolerance;
  return (mean.ratio > 0 && mean.ratio > m_config.RatioTolerance) || mean.ratio < -1;
}

bool SetoutMethodC::CheckLevelCompaction(const LayerC& layer) const {
  return layer.levels.size() > 1 && layer.IsLevelComplete(layer.GetSelectedLevelIndex()) &&
         IsLevelOutOfTolerance(layer.levels.back());
}

bool HasSettled(const SettlementC& settlement) {
  constexpr double least = 0.001;
  return settlement.heightDiff >= least;
}

double GetShownRatio(const SettlementC& settlement) {
  constexpr double all = 100;
  return settlement.ratio == all && !HasSettled(settlement) ? GMP::NaN() : settlement.ratio;
}

StringC FormatRatio(const SettlementC& settlement) {
  const double ratio = GetShownRatio(settlement);
  if (GMP::IsNAN(ratio)) return HostText(HOST_Dashes);
  StringC text;
  text.Format(L"%.1lf", ratio);
  return text + L" %";
}
}
