#include "stakeout/PLS_StakeoutConfig.h"

#include "PLS_Texts.h"
#include "gui/TabbedDialog.h"

namespace PLS {
TpsConfigControllerC::TpsConfigControllerC(PilesConfigModelC& model) : STO::TPS::TpsConfigControllerC(PLS_APP_ID) {
  QTN_ASSERT(SetModel(&model));
  if (!model.IsConfigLoaded()) model.Load();
  SetTitle(Text(T_PLS_STKE_PILE_SETTINGS));
}

void TpsConfigControllerC::OnInitController() {
  STO::TPS::TpsConfigControllerC::OnInitController();
  constexpr int heights = 3;  // the ground says how high a pile is staked
  GetTabbedDialog()->SetTabInvisible(heights);
}

std::vector<int> TpsConfigControllerC::GetOrientations() const {
  std::vector<int> all = STO::TPS::TpsConfigControllerC::GetOrientations();
  all.insert(all.begin(), STO::OR_App);
  return all;
}
StringC TpsConfigControllerC::GetAppOrientation() const { return Text(V_PLS_PILE_LINE_DIRECTION); }
}
