#include "config/KNM_ConfigScreen.h"

#include "base/Cpi.h"
#include "base/HostTexts.h"
#include "description/KNM_StakeDescriptionPage.h"
#include "gui/TabbedDialog.h"
#include "model/KNM_Model.h"
#include "stakeout/ConfigController.h"

namespace KNM {
namespace {
using SettingsT = ABL::SettingsPageC;
using ChoicesT = SettingsT::ChoicesT;

int GetChosen(GUI::ComboLineCtrlC* line) { return line->GetComboBoxInputCtrl()->GetSelectedId(); }

// Lines for a setting of the app by its name.
template <class T>
using GetT = T (ConfigModelC::*)() const;
template <class T>
using SetT = void (ConfigModelC::*)(const T&);

GUI::CheckBoxCtrlC* AddCheck(SettingsT& page, TextTokenT text, ConfigModelC& m, GetT<bool> get, SetT<bool> set) {
  return page.AddCheck(
      Text(text), [&m, get] { return (m.*get)(); }, [&m, set](bool on) { (m.*set)(on); });
}
template <class T>
GUI::ComboLineCtrlC* AddChoice(SettingsT& page, TextTokenT caption, const ChoicesT& choices, ConfigModelC& m,
                               GetT<T> get, SetT<T> set) {
  return page.AddChoice(
      Text(caption), choices, [&m, get] { return int((m.*get)()); }, [&m, set](int chosen) { (m.*set)(T(chosen)); });
}
GUI::ComboLineCtrlC* AddLength(SettingsT& page, TextTokenT caption, double low, double high, ConfigModelC& m,
                               GetT<double> get, SetT<double> set) {
  return page.AddLength(
      Text(caption), low, high, [&m, get] { return (m.*get)(); }, [&m, set](double value) { (m.*set)(value); });
}

TextTokenT GetName(STO::OrientationT orientation) {
  switch (orientation) {
    case STO::OR_Arrow:
      return V_KNM_ORI_ARROW;
    case STO::OR_LastPoint:
      return V_KNM_ORI_LAST_POINT;
    case STO::OR_PointStake:
      return V_KNM_ORI_DESIGN_POINT;
    case STO::OR_PointStore:
      return V_KNM_ORI_WORKING_POINT;
    case STO::OR_ToStation:
      return V_KNM_ORI_TO_STATION;
    case STO::OR_FromStation:
      return V_KNM_ORI_FROM_STATION;
    case STO::OR_Sun:
      return V_KNM_ORI_SUN;
    default:
      return V_KNM_ORI_NORTH;
  }
}
}

ConfigControllerC::ConfigControllerC(ConfigModelC& config, const OrientationsT& orientations, PageT ofSensor)
    : AppConfigControllerC(KNM_APP_ID), m_config(config), m_host(dynamic_cast<STO::ConfigModelC&>(config)) {
  QTN_ASSERT(Open(&m_host, Text(T_KNM_CONFIG)));
  GUI::TabbedDialogC& dialog = *GetTabbedDialog();
  dialog.AddPage(MakeGeneralPage(), Text(TT_KNM_GENERAL));
  dialog.AddPage(MakeGraphicsPage(orientations), Text(TT_KNM_GRAPHICS));
  dialog.AddPage(MakeChecksPage(), Text(TT_KNM_CHECKS));
  dialog.AddPage(std::make_unique<StakeDescriptionPageC>(m_config), Text(TT_KNM_DESCRIPTION));
  if (ofSensor) dialog.AddPage(std::move(ofSensor), Text(TT_KNM_TPS_SPECIFIC));
}

ConfigControllerC::PageT ConfigControllerC::MakeGeneralPage() {
  using M = ConfigModelC;
  constexpr int PREFIX_LENGTH = 4;
  M& m = m_config;
  STO::ConfigModelC& host = m_host;
  auto page = std::make_unique<SettingsT>();
  GUI::ComboLineCtrlC* ids = page->AddChoice(
      Text(P_KNM_STORE_ID_METHOD),
      {{STO::SPM_DesignId, Text(V_KNM_ID_OF_DESIGN)},
       {STO::SPM_Prefix, Text(V_KNM_ID_WITH_PREFIX)},
       {STO::SPM_Suffix, Text(V_KNM_ID_WITH_SUFFIX)},
       {STO::SPM_Running, Text(V_KNM_ID_RUNNING)}},
      [&host] { return host.GetStorePtIDMethod(); },
      [&host](int method) { host.SetStorePtIDMethod(STO::StorePtIDMethodT(method)); });
  GUI::ComboLineCtrlC* prefix = page->AddText(
      Text(P_KNM_PREFIX), PREFIX_LENGTH, [&host] { return host.GetPrefixorSuffixStr(); },
      [&host](const StringC& text) { host.SetPrefixorSuffixStr(text); });
  prefix->GetStringInputCtrl()->SetAllowedCharsDef(GUI::EditStringCtrlC::AC_PointId);
  prefix->GetStringInputCtrl()->SetKeepsBlanks();
  page->ShowWhile(prefix, [=] { return GetChosen(ids) == STO::SPM_Prefix || GetChosen(ids) == STO::SPM_Suffix; });
  GUI::ComboLineCtrlC* count = AddChoice<TYPE_IncrementModeT>(
      *page, P_KNM_ID_INCREMENT,
      {{IM_None, HostText(HOST_None)}, {IM_Next, Text(V_KNM_IDS_UP)}, {IM_Previous, Text(V_KNM_IDS_DOWN)}}, m,
      &M::GetStorePointIncrementMode, &M::SetStorePointIncrementMode);
  page->Group(ids, count);

  GUI::CheckBoxCtrlC* follows = AddCheck(*page, P_KNM_DYNAMIC_STAKING, m, &M::GetDynamicStaking, &M::SetDynamicStaking);
  GUI::ComboLineCtrlC* step =
      AddLength(*page, P_KNM_CHAINAGE_INCREMENT, 0.01, 1000, m, &M::GetChainageIncrement, &M::SetChainageIncrement);
  GUI::ComboLineCtrlC* way =
      AddChoice<TYPE_IncrementModeT>(*page, P_KNM_CHAINAGE_STEP,
                                     {{IM_None, HostText(HOST_None)},
                                      {IM_Next, Text(V_KNM_NEXT_CHAINAGE)},
                                      {IM_Previous, Text(V_KNM_PREVIOUS_CHAINAGE)}},
                                     m, &M::GetChainageIncrementMode, &M::SetChainageIncrementMode);
  GUI::CheckBoxCtrlC* onCurves =
      AddCheck(*page, P_KNM_OTHER_INCREMENT_ON_CURVES, m, &M::GetUseDifferentChainageIncrementOnCurves,
               &M::SetUseDifferentChainageIncrementOnCurves);
  GUI::ComboLineCtrlC* curveStep = AddLength(*page, P_KNM_INCREMENT_ON_CURVES, 0.01, 1000, m,
                                             &M::GetChainageIncrementOnCurves, &M::SetChainageIncrementOnCurves);
  GUI::ComboLineCtrlC* radius =
      AddLength(*page, P_KNM_SMALL_RADIUS, 1, 10000, m, &M::GetCurveSmallRadius, &M::SetCurveSmallRadius);
  GUI::ComboLineCtrlC* tangent = AddChoice<TYPE_TangentExtensionT>(
      *page, P_KNM_TANGENT, {{TE_Backward, Text(V_KNM_TANGENT_BACK)}, {TE_Forward, Text(V_KNM_TANGENT_AHEAD)}}, m,
      &M::GetTangentExtensionToUse, &M::SetTangentExtensionToUse);
  for (GUI::BaseCtrlC* line : std::initializer_list<GUI::BaseCtrlC*>{step, way, onCurves, tangent})
    page->ShowWhile(line, [=] { return !follows->IsChecked(); });
  for (GUI::BaseCtrlC* line : {curveStep, radius})
    page->ShowWhile(line, [=] { return !follows->IsChecked() && onCurves->IsChecked(); });
  page->Group(follows, tangent);

  GUI::ComboLineCtrlC* distances = AddChoice<MAT::DistanceKindT>(
      *page, P_KNM_DISTANCE_KIND, {{MAT::DK_Grid, Text(V_KNM_GRID)}, {MAT::DK_Ground, Text(V_KNM_GROUND)}}, m,
      &M::GetEnteredDistanceKind, &M::SetEnteredDistanceKind);
  AddCheck(*page, P_KNM_ALWAYS_WORKING_JOB, m, &M::GetAlwaysUseWorkingJob, &M::SetAlwaysUseWorkingJob);
  for (GUI::BaseCtrlC* line : std::initializer_list<GUI::BaseCtrlC*>{follows, distances})
    page->EnableWhile(line, [&m] { return !m.GetEnteredDistanceKindLock(); });  // a stake-out stands on them
  return page;
}

ConfigControllerC::PageT ConfigControllerC::MakeGraphicsPage(const OrientationsT& orientations) {
  constexpr unsigned onBoard = CPI::FEATURE_RunningGnssIds;
  const bool isReduced = CPI::Sensor()->HasFeature(onBoard) && !CPI::Sensor()->HasFeature(CPI::FEATURE_FullStakeout);
  using M = ConfigModelC;
  M& m = m_config;
  STO::ConfigModelC& host = m_host;
  auto page = std::make_unique<SettingsT>();
  ChoicesT choices;
  for (const STO::OrientationT one : isReduced ? orientations.few : orientations.all)
    choices.emplace_back(one, Text(GetName(one)));
  SwiftMarkModelC* model = KNM::GetModel();
  const auto isFree = [&m] { return !m.GetPartialLock(); };
  GUI::ComboLineCtrlC* orientation = STO::AddOrientationLines(
      *page, host, choices, model ? model->GetStakeDataJobHelper().GetDatabase() : nullptr, isFree);
  if (isReduced) return page;
  GUI::ComboLineCtrlC* mode = page->AddChoice(
      Text(P_KNM_STAKE_MODE), {{STO::SM_Polar, Text(V_KNM_POLAR)}, {STO::SM_Orthogonal, Text(V_KNM_ORTHOGONAL)}},
      [&host] { return host.GetStakeMode(); }, [&host](int chosen) { host.SetStakeMode(STO::StakeModeT(chosen)); });
  GUI::CheckBoxCtrlC* line =
      AddCheck(*page, P_KNM_NAVIGATE_USING_LINE, m, &M::GetNavigateUsingLine, &M::SetNavigateUsingLine);
  for (GUI::BaseCtrlC* one : std::initializer_list<GUI::BaseCtrlC*>{mode, line}) page->EnableWhile(one, isFree);
  page->Group(orientation, line);
  GUI::CheckBoxCtrlC* beep = page->AddCheck(
      Text(P_KNM_BEEP), [&host] { return host.GetBeepNearPt() == STO::Yes; },
      [&host](bool on) { host.SetBeepNearPt(on ? STO::Yes : STO::No); });
  GUI::ComboLineCtrlC* kind = page->AddChoice(
      Text(P_KNM_BEEP_KIND),
      {{STO::BD_1D, Text(V_KNM_HEIGHT)}, {STO::BD_2D, Text(V_KNM_POSITION)}, {STO::BD_3D, Text(V_KNM_POSITION_HEIGHT)}},
      [&host] { return host.GetBeepDistType(); },
      [&host](int chosen) { host.SetBeepDistType(STO::BeepDistT(chosen)); });
  GUI::ComboLineCtrlC* distance = page->AddLength(
      Text(P_KNM_BEEP_DISTANCE), 0.01, 100, [&host] { return host.GetBeepDist(); },
      [&host](double value) { host.SetBeepDist(value); });
  for (GUI::BaseCtrlC* one : {kind, distance}) page->ShowWhile(one, [=] { return beep->IsChecked(); });
  page->Group(beep, distance);
  return page;
}

ConfigControllerC::PageT ConfigControllerC::MakeChecksPage() {
  using M = ConfigModelC;
  M& m = m_config;
  auto page = std::make_unique<SettingsT>();
  const std::pair<int, StringC> both{DTC_Both, Text(V_KNM_POSITION_HEIGHT)},
      position{DTC_Position, Text(V_KNM_POSITION)}, height{DTC_Height, Text(V_KNM_HEIGHT)};
  const auto showFor = [&](GUI::ComboLineCtrlC* line, GUI::CheckBoxCtrlC* check, GUI::ComboLineCtrlC* which,
                           std::set<int> kinds) {
    page->ShowWhile(line, [=] { return check->IsChecked() && kinds.contains(GetChosen(which)); });
    return line;
  };
  GUI::CheckBoxCtrlC* points =
      AddCheck(*page, P_KNM_CHECK_POINTS, m, &M::GetCheckDifferencesPoint, &M::SetCheckDifferencesPoint);
  GUI::ComboLineCtrlC* ofPoints =
      AddChoice<TYPE_DifferencesToCheckT>(*page, P_KNM_DIFFERENCES, {both, position, height}, m,
                                          &M::GetDifferencesToCheckPoint, &M::SetDifferencesToCheckPoint);
  page->ShowWhile(ofPoints, [=] { return points->IsChecked(); });
  showFor(AddLength(*page, P_KNM_POSITION_LIMIT, 0, 100, m, &M::GetPositionLimitPoint, &M::SetPositionLimitPoint),
          points, ofPoints, {DTC_Position, DTC_Both});
  page->Group(points,
              showFor(AddLength(*page, P_KNM_HEIGHT_LIMIT, 0, 100, m, &M::GetHeightLimitPoint, &M::SetHeightLimitPoint),
                      points, ofPoints, {DTC_Height, DTC_Both}));

  GUI::CheckBoxCtrlC* lines =
      AddCheck(*page, P_KNM_CHECK_LINES, m, &M::GetCheckDifferencesLine, &M::SetCheckDifferencesLine);
  GUI::ComboLineCtrlC* ofLines =
      AddChoice<TYPE_DifferencesToCheckT>(*page, P_KNM_DIFFERENCES,
                                          {{DTC_ChainageOffsetHeight, Text(V_KNM_CHAINAGE_OFFSET_HEIGHT)},
                                           {DTC_ChainageOffset, Text(V_KNM_CHAINAGE_OFFSET)},
                                           both,
                                           position,
                                           height},
                                          m, &M::GetDifferencesToCheckLine, &M::SetDifferencesToCheckLine);
  page->ShowWhile(ofLines, [=] { return lines->IsChecked(); });
  showFor(AddLength(*page, P_KNM_CHAINAGE_LIMIT, 0, 100, m, &M::GetChainageLimitLine, &M::SetChainageLimitLine), lines,
          ofLines, {DTC_ChainageOffset, DTC_ChainageOffsetHeight});
  showFor(AddLength(*page, P_KNM_OFFSET_LIMIT, 0, 100, m, &M::GetOffsetLimitLine, &M::SetOffsetLimitLine), lines,
          ofLines, {DTC_ChainageOffset, DTC_ChainageOffsetHeight});
  showFor(AddLength(*page, P_KNM_POSITION_LIMIT, 0, 100, m, &M::GetPositionLimitLine, &M::SetPositionLimitLine), lines,
          ofLines, {DTC_Position, DTC_Both});
  page->Group(lines,
              showFor(AddLength(*page, P_KNM_HEIGHT_LIMIT, 0, 100, m, &M::GetHeightLimitLine, &M::SetHeightLimitLine),
                      lines, ofLines, {DTC_Height, DTC_Both, DTC_ChainageOffsetHeight}));
  return page;
}
}
