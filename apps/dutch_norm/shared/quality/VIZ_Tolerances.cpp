#include "quality/VIZ_Tolerances.h"

#include "VIZ_Texts.h"

namespace VIZ {
namespace {
constexpr double LEAST = 0.001, MOST = 10;
}

ToleranceModelC::ToleranceModelC() {
  SetApplicationId(VIZ_APP_ID);
  SetArchiveKey(2);
  SetArchiveVersion(1);
  for (double* limit : {&PosMin, &PosMax, &HeightMin, &HeightMax}) Keep(*limit, LEAST, MOST);
}

std::unique_ptr<ABL::SettingsPageC> CreateTolerancePage(ToleranceModelC& limits) {
  auto page = std::make_unique<ABL::SettingsPageC>();
  GUI::CtrlC* const position = page->AddLength(Text(P_VIZ_CFG_CQ_POS_MIN), LEAST, MOST, limits.PosMin);
  page->Group(position, page->AddLength(Text(P_VIZ_CFG_CQ_POS_MAX), LEAST, MOST, limits.PosMax));
  GUI::CtrlC* const height = page->AddLength(Text(P_VIZ_CFG_CQ_HEIGHT_MIN), LEAST, MOST, limits.HeightMin);
  page->Group(height, page->AddLength(Text(P_VIZ_CFG_CQ_HEIGHT_MAX), LEAST, MOST, limits.HeightMax));
  return page;
}
}
