#include "config/HVR_Config.h"

#include "HVR_Texts.h"
#include "app/SettingsPage.h"
#include "gui/TabbedDialog.h"

namespace HVR {
namespace {
constexpr double SMALLEST_LIMIT = 0.001, LARGEST_LIMIT = 10;
constexpr int LONGEST_PREFIX = 10;  // leaves six characters of an id for the number
}

ConfigModelC::ConfigModelC() {
  SetApplicationId(HVR_APP_ID);
  SetName(Text(EPHK_HVR_APPLICATION_NAME_LIST));
  SetArchiveKey(1);
  SetArchiveVersion(2);
  Keep(AutoTurningFace);
  Keep(m_displayPointIds);
  Keep(PromptForForesightCode);
  Keep(PromptForIntermediateSightCode);
  Keep(StationIdPrefix);
  Keep(CheckHeightDifference);
  Keep(HeightDifferenceLimit, SMALLEST_LIMIT, LARGEST_LIMIT);
}

StateC::StateC() {
  SetApplicationId(HVR_APP_ID);
  SetArchiveKey(0);
  SetArchiveVersion(2);
  Keep(CurrentLineId);
  Keep(ExportFormat, EF_Csv, EF_Xml);
  Keep(ExportDevice, int(ABL::AppSystemInfoC::eLocalMemory), int(ABL::AppSystemInfoC::eUsb));
  Keep(ExportDirectory, ED_Data, ED_Job);
  Keep(ExportAllLines);
}

ConfigControllerC::ConfigControllerC(ConfigModelC* config) : AppConfigControllerC(HVR_APP_ID) {
  if (!Open(config, HostText(HOST_Settings))) return;
  auto general = std::make_unique<ABL::SettingsPageC>();
  general->AddCheck(Text(P_HVR_AUTO_TURNING_FACE), config->AutoTurningFace);
  general->AddCheck(Text(P_HVR_PROMPT_FORESIGHT_CODE), config->PromptForForesightCode);
  general->AddCheck(Text(P_HVR_PROMPT_INTERMEDIATE_CODE), config->PromptForIntermediateSightCode);
  auto* prefix = general->AddText(Text(P_HVR_STATION_ID_PREFIX), LONGEST_PREFIX, config->StationIdPrefix);
  prefix->SetEmptyAllowed(false);
  prefix->GetStringInputCtrl()->SetAllowedCharsDef(GUI::EditStringCtrlC::AC_PointId);
  prefix->GetStringInputCtrl()->SetKeepsBlanks();
  GetTabbedDialog()->AddPage(std::move(general), Text(TT_HVR_GENERAL));

  auto checks = std::make_unique<ABL::SettingsPageC>();
  auto* compare = checks->AddCheck(Text(P_HVR_CHECK_HEIGHT_DIFFERENCE), config->CheckHeightDifference);
  auto* limit = checks->AddLength(Text(P_HVR_HEIGHT_DIFFERENCE_LIMIT), SMALLEST_LIMIT, LARGEST_LIMIT,
                                  config->HeightDifferenceLimit);
  checks->ShowWhile(limit, [=] { return compare->IsChecked(); });
  QTN_ASSERT(checks->Group(compare, limit));
  GetTabbedDialog()->AddPage(std::move(checks), Text(TT_HVR_CHECKS));
}
}
