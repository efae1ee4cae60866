#include "config/PLS_CheckSettings.h"

#include "PLS_Texts.h"
#include "app/SettingsPage.h"
#include "base/HostTexts.h"
#include "gui/TabbedDialog.h"

namespace PLS {
namespace {
using ModelT = PilesConfigModelC;
using PageT = ABL::SettingsPageC;
constexpr double MOST_LENGTH = 100, MOST_ANGLE = std::numbers::pi;

std::unique_ptr<PageT> MakeGeneralPage(ModelT::CheckT& m) {
  auto page = std::make_unique<PageT>();
  auto* unknown = page->AddCheck(
      Text(P_PLS_DSG_PILE_POS_UNKOWN), [&m] { return !m.DesignPosKnown; }, [&m](bool on) { m.DesignPosKnown = !on; });
  auto* bottom = page->AddCheck(Text(P_PLS_MEASURE_PILE_BOTTOM_POS), m.MeasureBottomPos);
  auto* onePoint = page->AddCheck(Text(P_PLS_MEASURE_ONE_POINT_BOTTTOM_POS), m.MeasureOnePointBottomPos);
  page->EnableWhile(bottom, [=] { return !unknown->IsChecked(); });
  page->EnableWhile(onePoint, [=] { return !unknown->IsChecked() && bottom->IsChecked(); });
  page->Group(bottom, onePoint);
  page->AddChoice(Text(P_PLS_STORE_RESULTS_ID_MODE),
                  {{ModelT::SRM_PointId, Text(V_PLS_SRM_POINT_ID)},
                   {ModelT::SRM_DesignSuffix, Text(V_PLS_SRM_POINT_ID_AND_DESIGN_SUFIX)},
                   {ModelT::SRM_DesignPrefix, Text(V_PLS_SRM_POINT_ID_AND_DESIGN_PREFIX)}},
                  m.StoreResultsIdMode);
  page->AddRemark(Text(L_PLS_CHECK_GENERAL_SETTING_INFO));
  return page;
}

std::unique_ptr<PageT> MakeLimitsPage(ModelT::CheckT& m) {
  using LineT = GUI::ComboLineCtrlC;
  auto page = std::make_unique<PageT>();
  auto* check = page->AddCheck(Text(P_PLS_CHECK_QUALITY), m.CheckQuality);
  auto* what = page->AddChoice(Text(P_PLS_DIFF_TO_CHECK),
                               {{ModelT::DTC_Position, Text(V_PLS_CHECK_POSITION)},
                                {ModelT::DTC_Direction, Text(V_PLS_CHECK_DIR_AND_INCLINATION)}},
                               m.DiffToCheck);
  auto* position = page->AddLength(Text(P_PLS_POSITION_LIMIT), 0, MOST_LENGTH, m.PositionLimit);
  auto* direction = page->AddNumber(LineT::IC_Angle, Text(P_PLS_DIRECTION_LIMIT), 0, MOST_ANGLE, m.DirectionLimit);
  auto* inclination =
      page->AddNumber(LineT::IC_Angle, Text(P_PLS_INCLILNATION_LIMIT), 0, MOST_ANGLE, m.InclinationLimit);
  const auto isChosen = [=](int difference) {
    return check->IsChecked() && what->GetComboBoxInputCtrl()->GetSelectedId() == difference;
  };
  page->EnableWhile(what, [=] { return check->IsChecked(); });
  page->EnableWhile(position, [=] { return isChosen(ModelT::DTC_Position); });
  for (LineT* angle : {direction, inclination})
    page->EnableWhile(angle, [=] { return isChosen(ModelT::DTC_Direction); });
  page->Group(check, inclination);
  page->AddRemark(Text(L_PLS_CHECK_QUALITY_INFO));
  return page;
}
}

CheckPilesConfigControllerC::CheckPilesConfigControllerC(PilesConfigModelC& config)
    : m_config(&config), m_edited(config.GetCheck()) {
  SetTitle(Text(T_PLS_CHECK_PILE_SETTINGS));
  GetTabbedDialog()->AddPage(MakeGeneralPage(m_edited), Text(TT_PLS_GENERAL));
  GetTabbedDialog()->AddPage(MakeLimitsPage(m_edited), Text(TT_PLS_QUALITY_CONTROL));
  SetFunctionKey(GUI::FK1, HostText(HOST_Continue), this);
}

void CheckPilesConfigControllerC::OnF1Pressed() {
  if (!GetTabbedDialog()->ConfirmInput()) return;
  GetTabbedDialog()->UpdateData();
  m_config->SetCheck(m_edited);
  Close(GUI::EC_KEY_CONT);
}
}
