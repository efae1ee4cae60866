#pragma once
#include "map/MapCtrl.h"
#include "model/KNM_Model.h"
#include "stakeout/Model.h"

namespace KNM {
// What a stake-out draws into the map beside its point, in plan and while it guides there.
class StakePictureC {
 public:
  StakePictureC(const SwiftMarkModelC&, const STO::StakeoutModelC&);
  bool DrawReference(GSV::GeospatialViewCtrlC&);  // the line; false: it has no shape
  void DrawWays(GSV::GeospatialViewCtrlC&);       // that lead from what is known to the place

 private:
  const SwiftMarkModelC& m_model;
  const STO::StakeoutModelC& m_stake;
  struct ItemsS {
    int line = 0, way = 0, extension = 0, direction = 0, target = 0;
  };
  std::array<ItemsS, 2> m_items;  // plan and navigation view
};
}
