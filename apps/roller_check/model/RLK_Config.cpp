#include "model/RLK_Config.h"

#include "RLK_Texts.h"
#include "app/SettingsPage.h"
#include "gui/TabbedDialog.h"

namespace RLK {
namespace {
constexpr double SMALLEST = 0.001, LARGEST_TOLERANCE = 100, LARGEST_LIMIT = 1000;
}

ConfigModelC::ConfigModelC() {
  SetApplicationId(RLK_APP_ID);
  SetName(Text(T_RLK_TITLE));
  SetCaption(Text(T_RLK_TITLE));
  SetArchiveKey(1);
  SetArchiveVersion(1);
  SetReleaseDate(53887);  // 1 June 2006
  Keep(Method, METHOD_HeightDiff, METHOD_Ratio);
  Keep(HeightDiffTolerance, SMALLEST, LARGEST_TOLERANCE);
  Keep(RatioTolerance, SMALLEST, LARGEST_TOLERANCE);
  Keep(PositionLimit, SMALLEST, LARGEST_LIMIT);
}

ConfigControllerC::ConfigControllerC(ConfigModelC* config) : AppConfigControllerC(RLK_APP_ID) {
  if (!Open(config, Text(T_RLK_TITLE))) return;
  auto page = std::make_unique<ABL::SettingsPageC>();
  ABL::SettingsPageC::ChoicesT methods{{METHOD_Ratio, Text(V_RLK_RATIO_METHOD)}};
  if (config->Method == METHOD_HeightDiff) methods.emplace_back(METHOD_HeightDiff, Text(V_RLK_HEIGHT_DIFF_METHOD));
  auto* method = page->AddChoice(Text(P_RLK_COMPACTION_METHOD), methods, config->Method);
  auto* difference =
      page->AddLength(Text(P_RLK_HEIGHT_DIFF_TOLERANCE), SMALLEST, LARGEST_TOLERANCE, config->HeightDiffTolerance);
  auto* ratio = page->AddNumber(GUI::ComboLineCtrlC::IC_Value, Text(P_RLK_RATIO_TOLERANCE), SMALLEST, LARGEST_TOLERANCE,
                                config->RatioTolerance);
  ratio->GetValueInputCtrl()->SetDecimalPlaces(1);
  ratio->GetValueInputCtrl()->SetUnitText(L"%");
  const auto judgedBy = [=](MethodT one) {
    return [=] { return method->GetComboBoxInputCtrl()->GetSelectedId() == one; };
  };
  page->EnableWhile(difference, judgedBy(METHOD_HeightDiff));
  page->EnableWhile(ratio, judgedBy(METHOD_Ratio));
  QTN_ASSERT(page->Group(method, ratio));
  auto* info = page->AddRemark(Text(L_RLK_POSITION_LIMIT_INFO));
  auto* limit = page->AddLength(Text(P_RLK_POSITION_LIMIT), SMALLEST, LARGEST_LIMIT, config->PositionLimit);
  QTN_ASSERT(page->Group(info, limit));
  GetTabbedDialog()->AddPage(std::move(page), HostText(HOST_General));
}
}
