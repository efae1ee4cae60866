#include "causeway/config/CW_RoadConfigController.h"

#include "CW_Texts.h"
#include "app/SystemState.h"
#include "causeway/config/CW_Config.h"
#include "causeway/config/CW_ConfigPages.h"
#include "causeway/setout/CW_SetoutModel.h"
#include "gui/TabbedDialog.h"

namespace CW {
namespace {
bool IsSlope(int type) {
  static constexpr std::array SLOPES{SO_Slope,      SO_ManualSlope,      SO_LocalSlope,
                                     SO_CheckSlope, SO_CheckManualSlope, SO_CheckLocalSlope};
  return std::find(SLOPES.begin(), SLOPES.end(), type) != SLOPES.end();
}
}

RoadConfigControllerC::RoadConfigControllerC(unsigned options) : AppConfigControllerC(CW_APP_ID) {
  const ConfigContainerC* container = ConfigContainerC::Instance();
  const ConfigI* active = container->GetActiveConfig();
  RoadConfigModelC* config = container->GetActiveRoadConfigModel();
  const bool isTunnel = active && active->GetApplId() == ODM::DbApplicationC::AT_Tunneling;
  const StringC title = Text(isTunnel ? T_CWT_TUNNEL_CONFIGURATION_TOK : T_CW_ROAD_CONFIG_TOK);
  if (!QTN_ASSERT(active && config) || !Open(config, title)) return;
  const int type = container->GetActiveSetoutType();
  const auto add = [this](auto page, TextTokenT title) { GetTabbedDialog()->AddPage(std::move(page), Text(title)); };
  if (active->GetApplId() == ODM::DbApplicationC::AT_Causeway)
    add(MakeGeneralPage(*config, m_changes), TT_CW_ROAD_CONFIG_GENERAL_TOK);
  if (type < SO_CheckLine) add(MakeGraphicsPage(*config, m_changes), TT_CW_ROAD_CONFIG_GRAPHICS_TOK);
  add(MakeQualityPage(*config, m_changes), TT_CW_ROAD_CONFIG_QUALITY_TOK);
  if (!isTunnel && !IsSlope(type)) add(MakeHeightsPage(*config, m_changes), TT_CW_ROAD_CONFIG_HEIGHTS_TOK);
  add(MakeDesignPage(*config, m_changes, options & OPT_Chords), TT_CW_ROAD_CONFIG_DESIGN_TOK);
  if (InfoPageConfigC* info = container->GetActiveInfoPageConfig())
    add(std::make_unique<EditMaskDialogC>(*config, *info, m_changes), TT_CW_ROAD_CONFIG_INFO_TOK);
  if (!ABL::QuerySystemState()) add(MakeTpsPage(*config, m_changes), TT_CW_ROAD_CONFIG_TPS_TOK);
  GetTabbedDialog()->AddPage(std::make_unique<ABL::AppConfigLogPageC>(config), HostText(HOST_Log));
}

bool RoadConfigControllerC::LoadConfigData() { return true; }
void RoadConfigControllerC::ReadModel(unsigned, CPI::ArchiveC* archive) {
  const auto* config = dynamic_cast<RoadConfigModelC*>(GetModel());
  if (config && archive) config->Write(*archive);
}
void RoadConfigControllerC::OnUserEvent(int, int) {}  // nothing counts before F1

void RoadConfigControllerC::OnF1Pressed() {
  const Ptr<GUI::ModelC> config(GetModel());
  AppConfigControllerC::OnF1Pressed();
  if (m_changes.contains(EV_Orientation))
    if (SetoutModelC* model = ConfigContainerC::Instance()->GetActiveSetoutModel()) model->SetOrientationReverse(false);
  const bool isClosed = m_changes.erase(EV_SettingsClosed) > 0;
  for (int event : std::exchange(m_changes, {})) config->Notify(event);
  if (isClosed) config->Notify(EV_SettingsClosed);
}
}
