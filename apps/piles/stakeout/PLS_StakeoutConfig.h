#pragma once
#include "config/PLS_ConfigModel.h"
#include "stakeout/ConfigController.h"

namespace PLS {
// The settings of the host's stake-out, with the pile's direction among the orientations.
class TpsConfigControllerC : public STO::TPS::TpsConfigControllerC {
 public:
  explicit TpsConfigControllerC(PilesConfigModelC&);
  void OnInitController() override;

 protected:
  std::vector<int> GetOrientations() const override;
  StringC GetAppOrientation() const override;
  bool OffersTerrainModel() const override { return false; }
  bool OffersHeightCheck() const override { return false; }  // how high an upright pile is marked says nothing
};
}
