/*
 * Builds the pages on which the user edits the settings, and the dialog for the survey screen and
 * the lines of the information page. Each Make function creates a page on the caller's settings
 * model and adds lines tied to item numbers; a line reads its item through one callback and writes
 * it through another. Conditions given to ShowWhile make lines depend on what other lines hold.
 * Changes are gathered as events in a set that the caller passes in, so several edits with the
 * same effect leave one event. The information lines are different: they stay in the controls
 * until UpdateData compares and stores them.
 */
#include "causeway/config/CW_ConfigPages.h"

#include "CW_Texts.h"
#include "app/Registry.h"
#include "app/SystemState.h"
#include "causeway/config/CW_Config.h"
#include "causeway/config/CW_QualityCheck.h"
#include "causeway/setout/CW_Items.h"
#include "screens/PointLines.h"

namespace CW {
namespace {
using ConfigT = RoadConfigModelC;
using PageT = std::unique_ptr<ConfigPageC>;
// The items of RoadConfigModelC end at 54 with MI_PendularLength, so 100 leaves room for more.
constexpr int DISPLAY_MASK = 100;  // the name is no item: a number that none has

int GetSelected(GUI::ComboLineCtrlC* line) { return line->GetComboBoxInputCtrl()->GetSelectedId(); }
}

// ---- Lines

void ConfigPageC::NoteChange(int item) {
  // Items that affect the same thing share an event. Changing MI_bBeepFaster and
  // MI_dBeepStartDistance leaves EV_SettingsClosed and a single EV_Beep in the set. An item not
  // listed here, such as MI_nSlopeSignsType, gives EV_SettingsClosed alone, so a new item needs an
  // entry only if it has an event of its own.
  static const std::map<int, int> EVENTS{{ConfigT::MI_nTPSOrientateType, EV_Orientation},
                                         {ConfigT::MI_nGPSOrientateType, EV_Orientation},
                                         {ConfigT::MI_strDesignPoint, EV_Orientation},
                                         {ConfigT::MI_strOrientatePoint, EV_Orientation},
                                         {ConfigT::MI_nStakeModeType, EV_StakeMode},
                                         {ConfigT::MI_bBeepFaster, EV_Beep},
                                         {ConfigT::MI_nBeepFasterDistType, EV_Beep},
                                         {ConfigT::MI_dBeepStartDistance, EV_Beep},
                                         {ConfigT::MI_dWorkingCorridor, EV_Corridor},
                                         {ConfigT::MI_bExtendLine, EV_ExtendLines},
                                         {ConfigT::MI_bApplyScaleFactor, EV_Scale},
                                         {ConfigT::MI_dScaleFactor, EV_Scale},
                                         {ConfigT::MI_bUseManualHeight, EV_ManualHeight},
                                         {ConfigT::MI_bCalcChainAlongChord, EV_Chord},
                                         {ConfigT::MI_dChainCalcChordLength, EV_Chord},
                                         {ConfigT::MI_ShowPointIdInOffsets, EV_OffsetsPage},
                                         {ConfigT::MI_ShowStakeChainageInOffsets, EV_OffsetsPage}};
  m_changes.insert(EV_SettingsClosed);
  if (const auto found = EVENTS.find(item); found != EVENTS.end()) m_changes.insert(found->second);
}

// The callbacks keep the item number by value and the page by pointer, so they must not outlive
// the page. The control gets the item number as its id, as do those of the other Add functions
// here.
GUI::CheckBoxCtrlC* ConfigPageC::AddCheckItem(int item, const StringC& text) {
  auto* box = AddCheck(
      text, [=, this] { return Get<bool>(item); }, [=, this](bool on) { Set(item, on); });
  box->SetId(item);
  return box;
}
// The item holds a short while the line works with int, so the ids in choices must fit into a
// short.
GUI::ComboLineCtrlC* ConfigPageC::AddChoiceItem(int item, const StringC& caption, const ChoicesT& choices) {
  auto* line = AddChoice(
      caption, choices, [=, this] { return int(Get<short>(item)); },
      [=, this](int chosen) { Set(item, short(chosen)); });
  line->SetId(item);
  return line;
}
// An empty field arrives as NaN and is stored as the upper limit. For the working corridor, with
// limits 0 and 10000, clearing the field stores 10000.
GUI::ComboLineCtrlC* ConfigPageC::AddLengthItem(int item, const StringC& caption, double low, double high) {
  auto* line = AddLength(
      caption, low, high, [=, this] { return Get<double>(item); },
      [=, this](double typed) { Set(item, std::isnan(typed) ? high : typed); });  // may be empty: no limit
  line->SetId(item);
  return line;
}
// For plain numbers such as the scale factor. Unlike a length, a typed value goes into the item as
// it is, without a replacement for an empty field.
GUI::ComboLineCtrlC* ConfigPageC::AddNumberItem(int item, const StringC& caption, double low, double high,
                                                int decimals) {
  auto* line = AddNumber(
      GUI::ComboLineCtrlC::IC_Float, caption, low, high, [=, this] { return Get<double>(item); },
      [=, this](double typed) { Set(item, typed); });
  line->GetValueInputCtrl()->SetDecimalPlaces(decimals);
  line->SetId(item);
  return line;
}

// ---- Pages

PageT MakeGeneralPage(ConfigT& config, std::set<int>& changes) {
  auto page = std::make_unique<ConfigPageC>(config, changes);
  page->SetContext(484);
  page->AddCheckItem(ConfigT::MI_ShowPointIdInOffsets, Text(P_CW_SHOW_POINT_ID_TOK));
  // Read once, while the page is made; a later change of the set-out method does not add or remove
  // the line. The range includes SO_Line and excludes SO_Face.
  const int type = ConfigContainerC::Instance()->GetActiveSetoutType();
  if (type >= SO_Line && type < SO_Face)
    page->AddCheckItem(ConfigT::MI_ShowStakeChainageInOffsets, Text(P_CW_SHOW_CHAINAGE_TOK));
  return page;
}

PageT MakeGraphicsPage(ConfigT& config, std::set<int>& changes) {
  using JobsT = ABL::AppSystemInfoC;
  auto page = std::make_unique<ConfigPageC>(config, changes);
  page->SetContext(478);
  // Decides both which directions are offered and which item holds the choice, so each kind of
  // sensor keeps its own direction. The two directions that concern the station are offered only
  // when this is false, the sun only when it is true.
  const bool isGnss = ABL::QuerySystemState();
  ABL::SettingsPageC::ChoicesT directions{{ORIENTATE_Alignment, Text(V_CW_LIST_ORIENTATE_ALIGNMENT_TOK)}};
  if (!isGnss) {
    directions.push_back({ORIENTATE_AtStation, Text(V_CW_LIST_ORIENTATE_AT_STATION_TOK)});
    directions.push_back({ORIENTATE_Station, Text(V_CW_LIST_ORIENTATE_TOSTATION_TOK)});
  }
  directions.push_back({ORIENTATE_LastPoint, Text(V_CW_LIST_ORIENTATE_LASTPOINT_TOK)});
  directions.push_back({ORIENTATE_DesignPoint, Text(V_CW_LIST_ORIENTATE_KNOWNPOINT_TOK)});
  directions.push_back({ORIENTATE_Point, Text(V_CW_LIST_ORIENTATE_POINT_TOK)});
  directions.push_back({ORIENTATE_North, Text(V_CW_LIST_ORIENTATE_NORTH_TOK)});
  if (isGnss) directions.push_back({ORIENTATE_Sun, Text(V_CW_LIST_ORIENTATE_SUN_TOK)});
  directions.push_back({ORIENTATE_Arrow, Text(V_CW_LIST_ORIENTATE_ARROW_TOK)});
  auto* direction = page->AddChoiceItem(isGnss ? ConfigT::MI_nGPSOrientateType : ConfigT::MI_nTPSOrientateType,
                                        Text(P_CW_ORIENTATE_TOK), directions);

  const StringC pointCaption = Text(P_CW_ORIENT_TO_POINT_TOK);
  const auto getJob = [](JobsT::JobModeT mode) { return JobsT::Instance()->GetJobDatabase(mode); };
  // The two selection controls differ in type, and the cast gives both branches one pointer type.
  // With a control data set in use the point is chosen through CdatPointSelectionCtrlC, otherwise
  // from the data job.
  GUI::BaseCtrlC* design =
      ConfigContainerC::Instance()->ControlDataSetUsed()
          ? static_cast<GUI::BaseCtrlC*>(page->AddPointItem(ConfigT::MI_strDesignPoint, pointCaption,
                                                            std::make_unique<ABL::CdatPointSelectionCtrlC>()))
          : page->AddPointItem(ConfigT::MI_strDesignPoint, pointCaption,
                               std::make_unique<ABL::DataManagementPointCtrlC>(getJob(JobsT::JM_DataJob)));
  auto* measured = page->AddPointItem(ConfigT::MI_strOrientatePoint, pointCaption,
                                      std::make_unique<ABL::DataManagementPointCtrlC>(getJob(JobsT::JM_MeasJob)));
  // Both point lines have the same caption, but their conditions exclude each other, so the user
  // sees one at most. The conditions copy the control pointers, because the local variables are
  // gone when they are evaluated later.
  page->ShowWhile(design, [=] { return GetSelected(direction) == ORIENTATE_DesignPoint; });
  page->ShowWhile(measured, [=] { return GetSelected(direction) == ORIENTATE_Point; });
  auto* mode = page->AddChoiceItem(ConfigT::MI_nStakeModeType, Text(P_CW_STAKE_MODE_TOK),
                                   {{0, Text(V_CW_LIST_STAKE_POLAR_TOK)}, {1, Text(V_CW_LIST_STAKE_ORTHOGONAL_TOK)}});
  QTN_ASSERT(page->Group(direction, mode));

  auto* closeUp = page->AddCheckItem(ConfigT::MI_bBullsEyeNearestHalfMeter, Text(P_CW_SWITCH_TO_BULLS_EYE_TOK));
  auto* beeps = page->AddCheckItem(ConfigT::MI_bBeepFaster, Text(P_CW_BEEP_FASTER_TOK));
  auto* kind =
      page->AddChoiceItem(ConfigT::MI_nBeepFasterDistType, Text(P_CW_DIST_TO_USE_TOK),
                          {{0, Text(V_CW_BEEP_HEIGHT_TOK)}, {1, Text(V_CW_BEEP_2D_TOK)}, {2, Text(V_CW_BEEP_3D_TOK)}});
  auto* start = page->AddLengthItem(ConfigT::MI_dBeepStartDistance, Text(P_CW_BEEP_START_DIST_TOK), 0.001, 500);
  // What to measure and where to start matter only while the faster beep is switched on.
  for (GUI::BaseCtrlC* line : {kind, start}) page->ShowWhile(line, [=] { return beeps->IsChecked(); });
  QTN_ASSERT(page->Group(closeUp, start));
  return page;
}

PageT MakeQualityPage(ConfigT& config, std::set<int>& changes) {
  auto page = std::make_unique<ConfigPageC>(config, changes);
  page->SetContext(482);
  auto* checks = page->AddCheckItem(ConfigT::MI_bQualityCheck, Text(P_CW_CHECK_DELTAS_TOK));
  ABL::SettingsPageC::ChoicesT kinds{{QUAL_ChOffHt, Text(V_CW_LIST_QUAL_CHOFFHT_TOK)},
                                     {QUAL_ChOff, Text(V_CW_LIST_QUAL_CHOFF_TOK)},
                                     {QUAL_PosHt, Text(V_CW_LIST_QUAL_POSHT_TOK)},
                                     {QUAL_Pos, Text(V_CW_LIST_QUAL_POS_TOK)},
                                     {QUAL_Ht, Text(V_CW_LIST_QUAL_HT_TOK)}};
  // The tunnel model adds this item in its constructor. Asking for the item rather than for the
  // application lets the same page serve both, and keeps the tunnel lines off a model without
  // those items.
  const bool isTunnel = config.HasItem(ConfigT::MI_dQualityProfileUpperLimit);
  if (isTunnel) kinds.push_back({QUAL_Profile, Text(P_CWT_PROFILE_OFFSET_TOK)});
  auto* kind = page->AddChoiceItem(ConfigT::MI_nQualityCheckType, Text(P_CW_QUALITY_CHECK_TOK), kinds);
  page->ShowWhile(kind, [=] { return checks->IsChecked(); });
  // Adds a limit that shows only while checking is on and the chosen kind uses it. For QUAL_PosHt
  // these are the position limit and both height limits, while chainage and offset stay hidden.
  // This helper may capture by reference since it runs only within this function.
  const auto add = [&](int item, TextTokenT text, double low, std::initializer_list<int> kinds) {
    auto* limit = page->AddLengthItem(item, Text(text), low, 100);
    // The condition outlives this call, so it needs its own copies. The array behind the
    // initializer list does not last that long, hence the vector.
    page->ShowWhile(limit, [=, counts = std::vector<int>(kinds)] {
      return checks->IsChecked() && std::find(counts.begin(), counts.end(), GetSelected(kind)) != counts.end();
    });
  };
  add(ConfigT::MI_dChainageLimit, P_CW_CHK_CHAIN_TOL_TOK, 0.001, {QUAL_ChOffHt, QUAL_ChOff});
  add(ConfigT::MI_dOffsetLimit, P_CW_CHK_OFFSET_TOL_TOK, 0.001, {QUAL_ChOffHt, QUAL_ChOff});
  add(ConfigT::MI_dPositionLimit, P_CW_CHK_POSITION_LIMIT_TOK, 0.001, {QUAL_PosHt, QUAL_Pos});
  // Height limits, and the profile limits below, may be negative, so their range starts at -100.
  // The limits above are plain distances and start at 0.001.
  add(ConfigT::MI_dHeightLimitDown, P_CW_CHK_HEIGHT_MINUS_TOL_TOK, -100, {QUAL_ChOffHt, QUAL_PosHt, QUAL_Ht});
  add(ConfigT::MI_dHeightLimitUp, P_CW_CHK_HEIGHT_PLUS_TOL_TOK, -100, {QUAL_ChOffHt, QUAL_PosHt, QUAL_Ht});
  if (isTunnel) {
    add(ConfigT::MI_dQualityProfileUpperLimit, P_CWT_UPPER_PROFILE_LIMIT_TOK, -100, {QUAL_Profile});
    add(ConfigT::MI_dQualityProfileLowerLimit, P_CWT_LOWER_PROFILE_LIMIT_TOK, -100, {QUAL_Profile});
  }
  return page;
}

PageT MakeHeightsPage(ConfigT& config, std::set<int>& changes) {
  auto page = std::make_unique<ConfigPageC>(config, changes);
  page->AddCheckItem(ConfigT::MI_bUseManualHeight, Text(P_CW_USE_MANUAL_HEIGHT_TOK));
  return page;
}

PageT MakeDesignPage(ConfigT& config, std::set<int>& changes, bool withChords) {
  auto page = std::make_unique<ConfigPageC>(config, changes);
  page->SetContext(479);
  // The only length here that may be left empty; AddLengthItem then stores 10000.
  page->AddLengthItem(ConfigT::MI_dWorkingCorridor, Text(P_CW_WORKING_CORRIDOR_TOK), 0, 10000)->SetEmptyAllowed(true);
  auto* stops = page->AddCheckItem(ConfigT::MI_bShowTangentPoint, Text(P_CW_SHOW_TANGENT_POINTS_TOK));
  // The ids begin at 1, not 0, and go into the item as they are.
  auto* which = page->AddChoiceItem(
      ConfigT::MI_nTangentType, Text(P_CW_SHOW_TANG_PT_TOK),
      {{1, Text(V_CW_HZ_TANG_PT_TOK)}, {2, Text(V_CW_VT_TANG_PT_TOK)}, {3, Text(V_CW_HZ_VT_TANG_PT_TOK)}});
  page->ShowWhile(which, [=] { return stops->IsChecked(); });
  page->AddChoiceItem(ConfigT::MI_nSlopeSignsType, Text(P_CW_SLOPE_SIGNS_TOK),
                      {{0, Text(V_CW_LIST_SLOPESIGN_MATH_TOK)},
                       {1, Text(V_CW_LIST_SLOPESIGN_REL_TOK)},
                       {2, Text(V_CW_LIST_SLOPESIGN_REL_FROM_TOK)}});
  // The ids, not the places in the list, are stored: the first entry stores 2 and the last one 0.
  // Entries can be reordered, but not renumbered, without changing what existing settings mean.
  page->AddChoiceItem(ConfigT::MI_nExtendSlopesType, Text(P_CW_EXTEND_SLOPES_TOK),
                      {{2, Text(V_CW_ROAD_CFG_EXPAND_SLP_YES_WARNING_TOK)},
                       {1, Text(V_CW_ROAD_CFG_EXPAND_SLP_YES_TOK)},
                       {0, Text(V_CW_ROAD_CFG_EXPAND_SLP_NO_TOK)}});
  page->AddCheckItem(ConfigT::MI_bExtendLine, Text(P_CW_EXTEND_LINES_TOK));
  constexpr int DECIMALS = 9;
  auto* scales = page->AddCheckItem(ConfigT::MI_bApplyScaleFactor, Text(P_CW_USE_SCALE_FACTOR_TOK));
  // The factor stays in the item when the check box is cleared, as clearing it sets only
  // MI_bApplyScaleFactor.
  auto* factor = page->AddNumberItem(ConfigT::MI_dScaleFactor, Text(P_CW_SCALE_FACTOR_TOK), 0.5, 1.999999, DECIMALS);
  page->ShowWhile(factor, [=] { return scales->IsChecked(); });
  // Without chords the page ends here; neither the check box nor the length is created.
  if (!withChords) return page;
  auto* chords = page->AddCheckItem(ConfigT::MI_bCalcChainAlongChord, Text(P_CW_CALC_CHAINAGE_ALONG_CHORD_TOK));
  auto* length = page->AddLengthItem(ConfigT::MI_dChainCalcChordLength, Text(P_CW_CHORD_LENGTH_TOK), 0.01, 9999);
  page->ShowWhile(length, [=] { return chords->IsChecked(); });
  return page;
}

PageT MakeTpsPage(ConfigT& config, std::set<int>& changes) {
  // The order matters: the values go into the item, and the conditions below compare with >=. The
  // tunnel's default of 3 is AUTOPOS_Advanced.
  enum { AUTOPOS_2D, AUTOPOS_3D, AUTOPOS_2DMeasured, AUTOPOS_Advanced };
  auto page = std::make_unique<ConfigPageC>(config, changes);
  page->SetContext(484);
  page->AddCheckItem(ConfigT::MI_bUpdateOnlyIsDistance, Text(P_CW_UPDATE_IS_DISTANCE_TOK));
  auto* kind = page->AddChoiceItem(ConfigT::MI_nAutoPositionType, Text(P_CW_AUTO_POSITION_ON_AIM_POINT_TOK),
                                   {{AUTOPOS_2D, Text(V_CW_LIST_AUTOPOS_2D_TOK)},
                                    {AUTOPOS_3D, Text(V_CW_LIST_AUTOPOS_3D_TOK)},
                                    {AUTOPOS_2DMeasured, Text(V_CW_LIST_AUTOPOS_2DMEAS_TOK)},
                                    {AUTOPOS_Advanced, Text(V_CW_LIST_AUTOPOS_ADV_TOK)}});
  auto* plan = page->AddLengthItem(ConfigT::MI_dAutoPositLimit, Text(P_CW_POS_POSITION_TOL_TOK), 0.001, 10);
  auto* height = page->AddLengthItem(ConfigT::MI_dAutoPositHgtLimit, Text(P_CW_POS_HEIGHT_TOL_TOK), 0.001, 10);
  ABL::SettingsPageC::ChoicesT counts;
  // The id is two less than the number shown: 0 stands for 2 and 8 for 10. The item holds the id,
  // so a stored 3 appears as 5.
  for (int i = 0; i <= 8; ++i) counts.push_back({i, StringC(std::to_wstring(i + 2).c_str())});
  auto* most = page->AddChoiceItem(ConfigT::MI_nAutoPositIterationsMax, Text(P_CW_MAX_ITERATION_TOK), counts);
  // Holds for AUTOPOS_2DMeasured and AUTOPOS_Advanced, the two highest values. The height
  // tolerance below appears for the advanced kind only.
  for (GUI::BaseCtrlC* line : {plan, most})
    page->ShowWhile(line, [=] { return GetSelected(kind) >= AUTOPOS_2DMeasured; });
  page->ShowWhile(height, [=] { return GetSelected(kind) == AUTOPOS_Advanced; });
  return page;
}

// ---- The information page

EditMaskDialogC::EditMaskDialogC(ConfigT& config, InfoPageConfigC& info, std::set<int>& changes)
    : m_page(info), m_onMask([this](int, int) { UpdateMaskKey(); }) {
  // Refers to the caller's set, which must therefore live as long as the dialog, just like config.
  // The callbacks below hold copies of this lambda.
  const auto noteMask = [&changes] { changes.insert({EV_DisplayMask, EV_SettingsClosed}); };
  m_shows = AddCheck(
      Text(P_CW_SHOW_SURVEY_SCREEN_TOK),
      [&config] {
        bool isOn = false;
        config.GetItemVal(ConfigT::MI_bShowDisplayMask, isOn);
        return isOn;
      },
      [&config, noteMask](bool on) {
        // The setter may be called with an unchanged value. Comparing first keeps events out of
        // the set when nothing was edited; the mask line below does the same with its text.
        bool isOn = false;
        config.GetItemVal(ConfigT::MI_bShowDisplayMask, isOn);
        if (on == isOn) return;
        config.SetItemVal(ConfigT::MI_bShowDisplayMask, on);
        noteMask();
      });
  m_shows->SetId(ConfigT::MI_bShowDisplayMask);
  m_mask = AddOwnLine(
      Text(P_CW_SCREEN_TO_SHOW_TOK), std::make_unique<ABL::DisplayMaskCtrlC>(&config),
      [&config](ABL::DisplayMaskCtrlC& line) { line.Select(config.GetDisplayMask()); },
      [&config, noteMask](ABL::DisplayMaskCtrlC& line) {
        if (line.GetShownText() == config.GetDisplayMask()) return;
        config.SetDisplayMask(line.GetShownText());
        noteMask();
      });
  m_mask->SetId(DISPLAY_MASK);
  ShowWhile(m_mask, [this] { return m_shows->IsChecked(); });
  QTN_ASSERT(Group(m_shows, m_mask));
  auto* method = GUI::AddOutput(*this, GUI::ComboLineCtrlC::IC_String, Text(P_CW_METHOD_TOK));
  method->GetStringInputCtrl()->SetString(StringC(CW_APP_ID, unsigned(info.GetSetoutNameTok())));
  // CreateInfoMaskCtrl counts the lines from 1, while GetInfoLineId and SetInfoLineId count from
  // 0. All lines must exist before SetLines selects anything in them.
  for (unsigned short i = 0; i < InfoPageConfigC::LINE_COUNT; ++i)
    m_lines[i] = AddCtrl(info.CreateInfoMaskCtrl(static_cast<unsigned short>(i + 1)));
  SetLines([&](unsigned short line) {
    // Stays as it is if the page has no item for the line, which then shows as unused.
    int item = ABL::SMC_TYP_UnusedLine;
    info.GetInfoLineId(line, item);
    return item;
  });
  QTN_ASSERT(Group(method, m_lines.back()));
  // Attached only after both controls exist, as UpdateMaskKey uses both of them. From here on, a
  // change in either updates the edit key at once.
  m_onMask.Attach(m_shows->GetSubject());
  m_onMask.Attach(m_mask->GetSubject());
  SetContext(483);
  SetFunctionKey(GUI::FK4, HostText(HOST_Clear), this);
  SetFunctionKey(GUI::SHFK5, HostText(HOST_Default), this);
}

// The base class goes first, so that the key is judged by the refreshed lines.
void EditMaskDialogC::RefreshControls() {
  SettingsPageC::RefreshControls();
  UpdateMaskKey();
}
// The edit key is offered only while the survey screen is switched on and a page is chosen.
// Otherwise the key loses its text and its receiver, so OnF3Pressed can expect Edit to succeed.
void EditMaskDialogC::UpdateMaskKey() {
  if (m_shows->IsChecked() && m_mask->IsPageChosen())
    SetFunctionKey(GUI::FK3, HostText(HOST_Edit), this);
  else
    SetFunctionKey(GUI::FK3, HostText(NO_TEXT), nullptr, false);
}
void EditMaskDialogC::OnF3Pressed() { QTN_ASSERT(m_mask->Edit()); }

// Shared by the stored lines, the clearing and the defaults, which differ only in where the item
// comes from. It changes the controls alone and asserts if a line does not offer the item.
void EditMaskDialogC::SetLines(const std::function<int(unsigned short)>& getItem) {
  for (unsigned short i = 0; i < InfoPageConfigC::LINE_COUNT; ++i)
    QTN_ASSERT(m_lines[i]->GetComboBoxInputCtrl()->SetSelectedId(getItem(i)));
}
// Nothing is stored yet: leaving the dialog without UpdateData keeps the former lines.
void EditMaskDialogC::OnF4Pressed() {
  SetLines([](unsigned short) { return int(ABL::SMC_TYP_UnusedLine); });
}
// Takes the defaults of the page for the set-out method, again only into the controls. A line
// without a default becomes unused.
void EditMaskDialogC::OnSHF5Pressed() {
  SetLines([this](unsigned short line) {
    int item = ABL::SMC_TYP_UnusedLine;
    m_page.GetDfltInfoLineId(line, item);
    return item;
  });
}
// The base class handles the check box and the mask, then the information lines follow. Only lines
// that differ are passed on, and the page is stored once at the end: two changed lines mean two
// calls of SetInfoLineId and one of StoreInfoMask.
void EditMaskDialogC::UpdateData() {
  SettingsPageC::UpdateData();
  bool isChanged = false;
  for (unsigned short i = 0; i < InfoPageConfigC::LINE_COUNT; ++i) {
    int former = 0;
    m_page.GetInfoLineId(i, former);
    // The && keeps SetInfoLineId from being called for an unchanged line, and a line that the page
    // refuses does not count as a change.
    isChanged |= former != GetSelected(m_lines[i]) && m_page.SetInfoLineId(i, GetSelected(m_lines[i]));
  }
  if (isChanged) QTN_ASSERT(m_page.StoreInfoMask());
}
}
