#include "config/GVM_Config.h"

#include "stakeout/GVM_StakeoutCommon.h"

namespace GVM {
GroveMarkConfigModelC::~GroveMarkConfigModelC() = default;

std::unique_ptr<ABL::SettingsPageC> MakeGeneralPage(STO::ConfigModelC& m) {
  auto& own = dynamic_cast<GroveMarkConfigModelC&>(m);
  auto page = std::make_unique<ABL::SettingsPageC>();
  auto* closest = page->AddCheck(
      StakeText(97), [&] { return m.GetClosestPt() == STO::Yes; },
      [&](bool on) { m.SetClosestPt(on ? STO::Yes : STO::No); });
  auto* menu = page->AddCheck(
      Text(P_GVM_CNF_AFTER_POINT_BEHAVIOUR), [&] { return own.IsShowSelectMenuAfterStore(); },
      [&](bool on) { own.SetShowSelectMenuAfterStore(on); });
  page->ShowWhile(menu, [=] { return !closest->IsChecked(); });
  page->Group(closest, menu);
  page->AddChoice(
      Text(P_GVM_POINT_ID_MODE),
      {{PIT_Template, Text(V_GVM_POINT_ID_TEMPLATE)}, {PIT_GridReference, Text(V_GVM_GRID_REFERENCE)}},
      [&] { return own.GetPointIdType(); },
      [&](int type) {
        if (type == own.GetPointIdType()) return;
        own.SetPointIdType(PointIdTypeT(type));
        m.Notify(SE_PointIdTypeChanged);
      });
  return page;
}
}
