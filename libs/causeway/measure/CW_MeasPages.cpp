#include "causeway/measure/CW_MeasPages.h"

#include "CW_Texts.h"
#include "app/HostNumbers.h"
#include "app/Registry.h"
#include "app/SystemState.h"
#include "causeway/config/CW_Config.h"
#include "causeway/config/CW_ConfigModels.h"
#include "causeway/config/CW_InfoPageConfig.h"
#include "causeway/setout/CW_GeneralRoutines.h"
#include "causeway/setout/CW_SetoutModel.h"
#include "causeway/task/CW_ObjectWizardModel.h"

namespace CW {
namespace {
using ConfigT = RoadConfigModelC;

ConfigContainerC& GetContainer() { return *ConfigContainerC::Instance(); }
void Show(GUI::BaseCtrlC* line, bool isShown) {
  if (line) line->SetHidden(!isShown);
}
}

bool IsSlopeSetout(int type) {
  static constexpr std::array SLOPES{SO_Slope,      SO_ManualSlope,      SO_LocalSlope,
                                     SO_CheckSlope, SO_CheckManualSlope, SO_CheckLocalSlope};
  return std::find(SLOPES.begin(), SLOPES.end(), type) != SLOPES.end();
}

// ---- All pages

BaseMeasDialogC::BaseMeasDialogC(int dialogId) {
  SetId(dialogId);
  SetTitle(GetDialogTitleStr(dialogId));
  ConfigT* config = GetContainer().GetActiveRoadConfigModel();
  if (QTN_ASSERT(config)) m_configObserver.Attach(config->GetSubject());
}
GUI::ComboLineCtrlC* BaseMeasDialogC::AddHostLine(int kind) {
  const auto* road = dynamic_cast<RoadModelC*>(ModelManagerC::Instance()->GetModel(MODEL_Road));
  return QTN_ASSERT(road) ? AddCtrl(ABL::ControlFactoryContainerC::Instance()->Create(kind, road->GetSurveyModel()))
                          : nullptr;
}
void BaseMeasDialogC::RefreshControls() {
  for (const auto& refresh : m_refresh) refresh();
  UpdateControlStates();
  StandardDialogC::RefreshControls();
}
void BaseMeasDialogC::UpdateControlStates() {}
void BaseMeasDialogC::OnRoadConfigChanged(int event, int) {
  if (event == EV_ManualHeight || event == EV_OffsetsPage || event == EV_Scale) RefreshControls();
}

// ---- General

RoadGeneralMeasDialogC::RoadGeneralMeasDialogC() : BaseMeasDialogC(ID) {
  GUI::CtrlC* first = AddHostLine(ABL::LINE_POINT_ID);
  GUI::CtrlC* last = AddHostLine(ABL::QuerySystemState() ? ABL::LINE_ANTENNA_HEIGHT : ABL::LINE_REFLECTOR_HEIGHT);
  if (!GetContainer().IsCheckSetoutActive()) {
    m_chainage = AddLine(std::make_unique<DefStaComboLineC>());
    last = m_increment = AddLine(std::make_unique<DefStaIncComboLineC>());
  }
  QTN_ASSERT(Group(first, last));
  m_designHeight = AddLine(RoadComboLineC::Create(MVI_DesHgt));
  m_manualHeight = AddLine(std::make_unique<DefManualHeightInOutCombolineC>());
  m_catchPointHeight = AddLine(RoadComboLineC::Create(MVI_DefHgt));
  m_catchPointHeight->SetCaption(Text(P_CATCH_POINT_HEIGHT_TOK));
}
void RoadGeneralMeasDialogC::SetPegMode(bool isAtCatchPoint, bool isReference) {
  m_isCatchPoint = isAtCatchPoint, m_isReference = isReference;
  UpdateControlStates();
}
void RoadGeneralMeasDialogC::UpdateControlStates() {
  const bool isManual =
      !IsSlopeSetout(GetContainer().GetActiveSetoutType()) && GetSetting<bool>(ConfigT::MI_bUseManualHeight);
  Show(m_designHeight, !isManual && !m_isCatchPoint);
  Show(m_manualHeight, isManual);
  Show(m_catchPointHeight, m_isCatchPoint);
  Show(m_increment, !m_isCatchPoint);
  if (m_chainage)
    m_chainage->SetCtrlState(m_isCatchPoint || m_isReference ? GUI::BaseCtrlC::CS_FocusUnable
                                                             : GUI::BaseCtrlC::CS_ReadWrite);
}

// ---- Offsets

std::vector<RoadOffsetsMeasDialogC::LineT> RoadOffsetsMeasDialogC::GetLines(int setoutType) {
  const bool isStake = setoutType < SO_CheckLine;
  std::vector<LineT> lines{OL_PointId};
  if (isStake) lines.push_back(OL_Chainage);
  const auto add = [&](std::initializer_list<LineT> more) { lines.insert(lines.end(), more); };
  switch (setoutType) {
    case SO_Layer:
    case SO_CheckLayer:
      add({OL_Apply, OL_Height, OL_UseOffset, OL_Offset});
      return lines;
    case SO_CheckDtm:
      add({OL_Apply, OL_Height});
      return lines;
    case SO_Face:
    case SO_Profile:
    case SO_CheckProfile:
      add({OL_Apply, OL_Offset, OL_Height});
      return lines;
    default:
      add({OL_Apply, OL_Offset, OL_Height});
  }
  const bool isLine = setoutType == SO_Line || setoutType == SO_LocalLine;
  if (isLine || setoutType == SO_XSlope || setoutType == SO_Crown || setoutType == SO_CheckLine ||
      setoutType == SO_CheckXSlope || setoutType == SO_CheckCrown || setoutType == SO_CheckLocalLine) {
    add({OL_Mirror});
  }
  if (isLine || setoutType == SO_ManualSlope || setoutType == SO_LocalSlope) add({OL_UseAngle, OL_Angle});
  add({OL_Apply2nd, OL_Offset2nd, OL_Height2nd});
  return lines;
}

RoadOffsetsMeasDialogC::RoadOffsetsMeasDialogC() : BaseMeasDialogC(ID) {
  for (LineT line : GetLines(GetContainer().GetActiveSetoutType())) m_lines[line] = CreateLine(line);
  SetoutModelC* model = GetContainer().GetActiveSetoutModel();
  if (QTN_ASSERT(model)) m_modelObserver.Attach(model->GetSubject());
}

GUI::BaseCtrlC* RoadOffsetsMeasDialogC::CreateLine(LineT line) {
  const auto check = [this](int item, TextTokenT text) {
    return AddLine(std::make_unique<RoadCheckBoxC>(item, Text(text)));
  };
  switch (line) {
    case OL_PointId:
      return AddHostLine(ABL::LINE_POINT_ID);
    case OL_Chainage:
      return AddLine(std::make_unique<DefStaComboLineC>());
    case OL_Apply:
      return check(MVI_ApplyDefOff, P_CW_APPLY_OFFSETS_TOK);
    case OL_Offset:
      return AddLine(std::make_unique<DefHosStkRefComboLineC>());
    case OL_Height:
      return AddLine(std::make_unique<DefVosStkRefComboLineC>());
    case OL_UseOffset:
      return check(MVI_UseDefHos,
                   GetContainer().IsCheckSetoutActive() ? P_CW_USE_CL_CHECK_OFFSET_TOK : P_CW_USE_CL_STAKE_OFFSET_TOK);
    case OL_Mirror:
      return check(MVI_TogglesSide, P_CW_TOGGLE_OFFSETS_LEFT_RIGHT_TOK);
    case OL_UseAngle:
      return check(MVI_ApplyOffAngle, P_CW_WORK_NON_PERP_OFFSET_TOK);
    case OL_Angle:
      return AddLine(std::make_unique<DefOffsetAngleToCtlInOutComboLineC>());
    case OL_Apply2nd:
      return check(MVI_ApplyDefOff2ndLine, P_CW_APPLY_OFFSETS_2ND_LINE_TOK);
    case OL_Offset2nd:
      return AddLine(std::make_unique<DefHos2ndLinComboLineC>());
    case OL_Height2nd:
      return AddLine(std::make_unique<DefVos2ndLinComboLineC>());
    case OL_Count:
      break;
  }
  return nullptr;
}

void RoadOffsetsMeasDialogC::OnSetoutModelChanged(int item, int) {
  static constexpr std::array SWITCHES{MVI_ApplyDefOff, MVI_ApplyOffAngle, MVI_UseDefHos, MVI_ApplyDefOff2ndLine};
  if (std::find(SWITCHES.begin(), SWITCHES.end(), item) != SWITCHES.end()) RefreshControls();
}

void RoadOffsetsMeasDialogC::UpdateControlStates() {
  SetoutModelC* model = GetContainer().GetActiveSetoutModel();
  const ObjectWizardModelC* task = GetContainer().GetActiveObjectWizardModel();
  if (!QTN_ASSERT(model && task)) return;
  Show(m_lines[OL_PointId], GetSetting<bool>(ConfigT::MI_ShowPointIdInOffsets));
  Show(m_lines[OL_Chainage], GetSetting<bool>(ConfigT::MI_ShowStakeChainageInOffsets));
  const bool applies = model->GetBool(MVI_ApplyDefOff);
  for (LineT line : {OL_Height, OL_UseOffset, OL_Mirror, OL_UseAngle}) Show(m_lines[line], applies);
  Show(m_lines[OL_Offset], applies && (!m_lines[OL_UseOffset] || model->GetBool(MVI_UseDefHos)));
  Show(m_lines[OL_Angle], applies && model->GetBool(MVI_ApplyOffAngle));
  if (!m_lines[OL_Apply2nd]) return;
  const bool hasSecond = task->IsCalcProjToSecondLine();
  if (!hasSecond) model->SetBool(MVI_ApplyDefOff2ndLine, false);
  Show(m_lines[OL_Apply2nd], hasSecond);
  for (LineT line : {OL_Offset2nd, OL_Height2nd}) Show(m_lines[line], model->GetBool(MVI_ApplyDefOff2ndLine));
}

// ---- Information

RoadInfoMeasDialogC::RoadInfoMeasDialogC() : BaseMeasDialogC(ID) {
  BuildDisplay();
  if (InfoPageConfigC* page = GetContainer().GetActiveInfoPageConfig()) m_observer.Attach(page->GetSubject());
  if (ConfigT* config = GetContainer().GetActiveRoadConfigModel()) m_observer.Attach(config->GetSubject());
}
void RoadInfoMeasDialogC::OnChanged(int event, int) {
  static constexpr std::array CHANGES{EV_InfoLines, EV_2ndDtm, EV_Orientation, EV_OrientationPoint, EV_StakeMode};
  if (std::find(CHANGES.begin(), CHANGES.end(), event) != CHANGES.end()) BuildDisplay();
}

// The guidance by distance and turn stands where that forward and to the side does, and the other way round
static int GetShownItem(int item) {
  constexpr short POLAR = 0;
  constexpr int STEP = MVI_StkOutGoDist - MVI_StkOutGoInOut;
  if (GetSetting<short>(ConfigT::MI_nStakeModeType) == POLAR)
    return item == MVI_StkOutGoInOut || item == MVI_StkOutGoLftRgt ? item + STEP : item;
  return item == MVI_StkOutGoDist || item == MVI_StkOutTurnLftRgt ? item - STEP : item;
}

GUI::ComboLineCtrlC* RoadInfoMeasDialogC::AddInfoLine(int item, unsigned applId) {
  const bool isGuidance = item >= MVI_StkOutGoInOut && item <= MVI_StkOutTurnLftRgt;
  if (item == MVI_3DCoordQuality) return AddHostLine(ABL::LINE_QUALITY_3D);
  if (applId == 0 && !isGuidance) return AddHostLine(item);
  std::unique_ptr<RoadComboLineC> line = RoadComboLineC::Create(item);
  if (!QTN_ASSERT(line)) return nullptr;
  if (auto* guidance = dynamic_cast<StoInfoComboLineC*>(line.get())) {
    guidance->SetShowDirection(GetOrientation() == ORIENTATE_AtStation);
  }
  line->RefreshControl();
  return AddCtrl(std::move(line));
}

// The same values, in the same order, as where terrain is checked
static std::vector<int> Get2ndDtmItems() {
  constexpr int TO_SECOND = MVI_Nam2ndDtm - MVI_NamDtm;
  InfoPageConfigC terrain(SO_CheckDtm, 0);
  terrain.LoadInfoMask();
  std::vector<int> items;
  for (unsigned short i = 0; i < InfoPageConfigC::LINE_COUNT; ++i)
    if (int item = 0; terrain.GetInfoLineId(i, item) && item >= MVI_NamDtm && item <= MVI_ActRatFlwDtm)
      items.push_back(item + TO_SECOND);
  if (items.empty()) items = {MVI_ActVosPntDtm + TO_SECOND, MVI_ActHgtDtm + TO_SECOND, MVI_Nam2ndDtm};
  return items;
}

void RoadInfoMeasDialogC::BuildDisplay() {
  const InfoPageConfigC* page = GetContainer().GetActiveInfoPageConfig();
  const SetoutModelC* model = GetContainer().GetActiveSetoutModel();
  const ObjectWizardModelC* task = GetContainer().GetActiveObjectWizardModel();
  if (!QTN_ASSERT(page && model && task)) return;
  for (GUI::ComboLineCtrlC* line : m_lines) DeleteCtrl(line);
  m_lines.clear();
  size_t groupStart = 0;
  const auto closeGroup = [&] {
    if (groupStart < m_lines.size()) QTN_ASSERT(Group(m_lines[groupStart], m_lines.back()));
    groupStart = m_lines.size();
  };
  const auto add = [&](int item, unsigned applId) {
    if (GUI::ComboLineCtrlC* line = AddInfoLine(item, applId)) m_lines.push_back(line);
  };

  if (task->IsCalcProjToSecondLine() && GetContainer().GetActiveSetoutType() != SO_CheckDtm)
    for (int item = MVI_2ndLineName; item <= MVI_2ndLineVos; ++item) add(item, CW_APP_ID);
  closeGroup();
  std::array<int, InfoPageConfigC::LINE_COUNT> chosen{};
  for (size_t i = 0; i < chosen.size(); ++i) page->GetInfoLineId(static_cast<unsigned short>(i), chosen[i]);
  for (unsigned short i = 0; i <= page->GetLastUsedIndex(); ++i) {
    int item = ABL::SMC_TYP_UnusedLine;
    unsigned applId = CW_APP_ID;
    if (!page->GetInfoLineId(i, item, applId)) continue;
    if (item == ABL::SMC_TYP_Separator) closeGroup();
    const int shown = GetShownItem(item);
    const bool isThere = shown != item && std::find(chosen.begin(), chosen.end(), shown) != chosen.end();
    if (item > ABL::SMC_TYP_Separator && !isThere) add(shown, applId);
  }
  closeGroup();
  if (!model->Get2ndDtmActive()) return;
  for (int item : Get2ndDtmItems()) add(item, CW_APP_ID);
  closeGroup();
}
}
