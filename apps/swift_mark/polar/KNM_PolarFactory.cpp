#include "KNM_Factories.h"
#include "KNM_TpsStakeDefinition.h"
#include "KNM_TpsStakeout.h"
#include "app/Registry.h"
#include "config/KNM_ConfigScreen.h"

namespace KNM::TPS {
namespace {
ConfigControllerC::PageT MakeTpsPage(TpsConfigModelC& m) {
  auto page = std::make_unique<ABL::SettingsPageC>();
  GUI::CheckBoxCtrlC* turns = page->AddCheck(
      Text(P_KNM_AUTO_POSITION), [&m] { return m.GetEnableAutoPos() == STO::Yes; },
      [&m](bool on) { m.SetEnableAutoPos(on ? STO::Yes : STO::No); });
  GUI::ComboLineCtrlC* how = page->AddChoice(
      Text(P_KNM_AUTO_POSITION_KIND),
      {{STO::TPS::AP_2D, Text(V_KNM_POSITION)}, {STO::TPS::AP_3D, Text(V_KNM_POSITION_HEIGHT)}},
      [&m] { return m.GetAutoPos(); }, [&m](int chosen) { m.SetAutoPos(STO::TPS::AutoPosT(chosen)); });
  page->ShowWhile(how, [=] { return turns->IsChecked(); });
  page->Group(turns, how);
  page->AddCheck(
      Text(P_KNM_AUTO_LOCK), [&m] { return m.GetAutoLockForSingleMeasurement(); },
      [&m](bool on) { m.SetAutoLockForSingleMeasurement(on); });
  return page;
}

class ControllerFactoryC final : public UTLEx::TpsModuleT<ControllerFactoryContainerC, ControllerFactoryI> {
 public:
  Ptr<STO::ConfigModelC> CreateConfig() override { return new TpsConfigModelC; }
  std::unique_ptr<GUI::ControllerC> CreateConfigController(ConfigModelC& config) override {
    using namespace STO;
    return std::make_unique<ConfigControllerC>(
        config,
        ConfigControllerC::OrientationsT{
            .all = {OR_FromStation, OR_ToStation, OR_LastPoint, OR_PointStake, OR_PointStore, OR_North, OR_Arrow},
            .few = {OR_FromStation, OR_ToStation}},
        MakeTpsPage(dynamic_cast<TpsConfigModelC&>(config)));
  }
  std::unique_ptr<GUI::ControllerC> CreateStakeoutController() override {
    SwiftMarkModelC* model = GetModel();
    auto* config = dynamic_cast<TpsConfigModelC*>(model->GetConfigModel());
    return std::make_unique<TpsStakeoutControllerC>(new TpsStakeoutModelC(model, config));
  }
  std::unique_ptr<GUI::ControllerC> CreateStakeDefinitionController() override {
    return std::make_unique<TpsStakeDefinitionControllerC>();
  }
} s_factory;

const ABL::ControllerFactoryC<TpsStakeDefinitionControllerC, 8202> s_definition;
}
}
