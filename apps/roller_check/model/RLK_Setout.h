#pragma once
#include "model/RLK_Config.h"
#include "model/RLK_Layers.h"

namespace RLK {
class SetoutMethodC {  // to which point a measurement belongs, how far it has settled, and whether that is enough
 public:
  explicit SetoutMethodC(const ConfigModelC& config) : m_config(config) {}
  PointFamilyC* FindNearestPointFamily(LayerC&, const PlaceC&) const;  // null: none within the position limit
  // replaces: the family's present point of this level does not count.
  static SettlementC Compute(int level, const PointFamilyC*, const PlaceC&, bool replaces);
  bool IsLevelOutOfTolerance(const LevelC&) const;  // one more pass is needed
  bool CheckLevelCompaction(
      const LayerC&) const;  // the same, once the selected level is complete and has one before it

 private:
  const ConfigModelC& m_config;
};
bool HasSettled(const SettlementC&);  // by a millimetre
// For the user. A first pass counts as all of the settlement also when there was none: NaN then.
double GetShownRatio(const SettlementC&);
StringC FormatRatio(const SettlementC&);  // "12.3 %"
}
