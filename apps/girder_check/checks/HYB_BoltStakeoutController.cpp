#include "checks/HYB_BoltStakeoutController.h"

#include "HYB_Texts.h"
#include "stakeout/Results.h"

namespace HYB {
namespace {
constexpr double LIMIT = 0.005;
[[maybe_unused]] const bool s_hasPegs = ABL::AddPegKind(HYB_APP_ID);
}

BoltStakeoutController::BoltStakeoutController() : TpsStakeoutControllerC(nullptr, nullptr, true, false) {}

void BoltStakeoutController::OnInitController() {
  GetStakeModel()->Set("MainTitle", Text(V_HYB_STAKE_BOLTS));
  GetStakeModel()->Set("AutoPosUse", false);
  STO::ConfigModelC& config = *GetStakeModel()->GetConfigModel();
  config.SetPosCheck(STO::Yes);
  config.SetHtCheck(STO::Yes);
  config.SetPosLimit(LIMIT);
  config.SetHtLimit(LIMIT);
  config.SetEditHeight(STO::Yes);
  config.SetOrientation(STO::OR_North);
  TpsStakeoutControllerC::OnInitController();
}

// The limits are fixed: there are no settings.
void BoltStakeoutController::UpdateDisplay(TBL::SurveyStateT state) {
  TpsStakeoutControllerC::UpdateDisplay(state);
  RemoveFunctionKey(GUI::SHFK1);
  RefreshFunctionKeys();
}

ODM::DbApplicationRefC BoltStakeoutController::MakeApplication() {
  SDI::VersionC version;
  QTN_ASSERT(ABL::AppConfigModelC::ReadAppVersion(HYB_APP_ID, version));
  return CreateApplication(L"GirderChkBoltStakeout", ODM::DbApplicationC::AK_TPS, HYB_APP_ID, int(version.GetNumber()));
}
}
