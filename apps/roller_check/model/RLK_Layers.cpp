#include "model/RLK_Layers.h"

namespace RLK {
double GetHorizontalDistance(const PlaceC& a, const PlaceC& b) {
  return std::hypot(a.north - b.north, a.east - b.east);
}

const PointC* PointFamilyC::GetPointAtLevel(int level) const {
  const auto it = std::find_if(points.begin(), points.end(), [=](const PointC& p) { return p.m_nLevelIndex == level; });
  return it == points.end() ? nullptr : &*it;
}
void PointFamilyC::AddPoint(const PointC& point) {
  if (const PointC* former = GetPointAtLevel(point.m_nLevelIndex))
    *const_cast<PointC*>(former) = point;
  else
    points.push_back(point);
}
bool PointFamilyC::DeletePoint(int level) {
  return std::erase_if(points, [=](const PointC& p) { return p.m_nLevelIndex == level; }) > 0;
}

size_t LayerC::CountPointFamiliesAtLevel(int level) const {
  return size_t(std::count_if(families.begin(), families.end(),
                              [=](const PointFamilyC& family) { return family.GetPointAtLevel(level); }));
}
int LayerC::GetLastMeasuredLevel() const {
  int level = GetSelectedLevelIndex();
  while (level >= 0 && CountPointFamiliesAtLevel(level) == 0) --level;
  return level;
}

size_t LayerC::GetNextNumber() const {
  const size_t next = CountPointFamiliesAtLevel(GetSelectedLevelIndex()) + 1;
  return GetSelectedLevelIndex() == 0 ? next : std::min(next, families.size());
}

PointFamilyC* LayerC::FindPointFamilyByUniqueId(uint32_t id) {
  const auto it = std::find_if(families.begin(), families.end(), [=](const auto& f) { return f.uniqueId == id; });
  return id == 0 || it == families.end() ? nullptr : &*it;
}
PointFamilyC* LayerC::FindPointFamilyByMapId(int id) {
  const auto it = std::find_if(families.begin(), families.end(), [=](const auto& f) { return f.mapId == id; });
  return id < 0 || it == families.end() ? nullptr : &*it;
}
const PointFamilyC* LayerC::FindPointFamilyByName(const StringC& name) const {
  const auto it = std::ranges::find(families, name, &PointFamilyC::name);
  return it == families.end() ? nullptr : &*it;
}
uint32_t LayerC::GetFreeUniqueId() const {
  uint32_t highest = 0;
  for (const PointFamilyC& family : families) highest = std::max(highest, family.uniqueId);
  return highest + 1;
}

void LayerC::ComputeLevelValues() {
  for (size_t level = 0; level < levels.size(); ++level) {
    const auto mean = [&](double SettlementC::*value) {
      double sum = 0;
      int count = 0;
      for (const PointFamilyC& family : families) {
        const PointC* point = family.GetPointAtLevel(int(level));
        if (!point || GMP::IsNAN(point->settlement.*value)) continue;
        sum += point->settlement.*value;
        ++count;
      }
      return count ? sum / count : GMP::NaN();
    };
    levels[level].mean = {mean(&SettlementC::heightDiff), mean(&SettlementC::ratio)};
  }
}
}
