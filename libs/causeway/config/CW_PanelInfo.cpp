#include "causeway/config/CW_PanelInfo.h"

#include "CW_Texts.h"
#include "causeway/config/CW_Config.h"

namespace CW {
namespace {
// By kind of set-out: titles of its measuring screen, its extras, its definition, and the choice of its lines
struct SetoutTitlesS {
  int setoutType;
  unsigned setout, extras, define, select;
};
constexpr SetoutTitlesS SETOUT_TITLES[] = {
    {SO_Line, T_CW_STAKE_STRINGLINE_TOK, T_CW_EXTRA_STRINGLINE_TOK, T_CW_DEFINE_STRINGLINE_TASK_TOK,
     T_CW_SELECT_STRINGLINE_TOK},
    {SO_Slope, T_CW_STAKE_SLOPE_TOK, T_CW_EXTRA_SLOPE_TOK, T_CW_DEFINE_SLOPE_TASK_TOK, T_CW_SELECT_SLOPE_TOK},
    {SO_XSlope, T_CW_STAKE_X_SLOPE_TOK, T_CW_EXTRA_XSLOPE_TOK, T_CW_DEFINE_X_SLOPE_TASK_TOK, T_CW_SELECT_X_SLOPE_TOK},
    {SO_ManualSlope, T_CW_STAKE_MANUAL_SLOPE_TOK, T_CW_EXTRA_SLOPE_TOK, T_CW_DEFINE_MANUAL_SLOPE_TASK_TOK,
     T_CW_SELECT_REFERENCE_LINE_TOK},
    {SO_Crown, T_CW_STAKE_CROWN_TOK, T_CW_EXTRA_CROWN_TOK, T_CW_DEFINE_CROWN_TASK_TOK, T_CW_SELECT_CROWN_LINE_TOK},
    {SO_Layer, T_CW_STAKE_LAYER_TOK, T_CW_EXTRA_LAYER_TOK, T_CW_DEFINE_LAYER_TASK_TOK, NO_TEXT},
    {SO_LocalLine, T_CW_STAKE_INDV_STRINGLINE_TOK, T_CW_EXTRA_INDV_STRINGLINE_TOK, T_CW_DEFINE_INDV_STRINGLINE_TASK_TOK,
     T_CW_SELECT_LOCAL_LINE_TOK},
    {SO_LocalSlope, T_CW_STAKE_INDIV_MANUAL_SLOPE_TOK, T_CW_EXTRA_SLOPE_TOK, T_CW_INDV_MANUAL_SLOPE_TASK_TOK,
     T_CW_SELECT_REFERENCE_LINE_TOK},
    {SO_CheckLine, T_CW_CHECK_STRINGLINE_TOK, T_CW_EXTRA_STRINGLINE_TOK, T_CW_DEFINE_STRINGLINE_TASK_TOK,
     T_CW_SELECT_STRINGLINE_TOK},
    {SO_CheckSlope, T_CW_CHECK_SLOPE_TOK, T_CW_EXTRA_SLOPE_TOK, T_CW_DEFINE_SLOPE_TASK_TOK, T_CW_SELECT_SLOPE_TOK},
    {SO_CheckXSlope, T_CW_CHECK_X_SLOPE_TOK, T_CW_EXTRA_XSLOPE_TOK, T_CW_DEFINE_X_SLOPE_TASK_TOK,
     T_CW_SELECT_X_SLOPE_TOK},
    {SO_CheckManualSlope, T_CW_CHECK_MANUAL_SLOPE_TOK, T_CW_EXTRA_SLOPE_TOK, T_CW_DEFINE_MANUAL_SLOPE_TASK_TOK,
     T_CW_SELECT_REFERENCE_LINE_TOK},
    {SO_CheckCrown, T_CW_CHECK_CROWN_TOK, T_CW_EXTRA_CROWN_TOK, T_CW_DEFINE_CROWN_TASK_TOK, T_CW_SELECT_CROWN_LINE_TOK},
    {SO_CheckLayer, T_CW_CHECK_LAYER_TOK, T_CW_EXTRA_LAYER_TOK, T_CW_DEFINE_LAYER_TASK_TOK, NO_TEXT},
    {SO_CheckDtm, T_CW_CHECK_DTM_TOK, T_CW_EXTRA_DTM_TOK, T_CW_DEFINE_DTM_TASK_TOK, NO_TEXT},
    {SO_CheckLocalLine, T_CW_CHECK_INDV_STRINGLINE_TOK, T_CW_EXTRA_INDV_STRINGLINE_TOK,
     T_CW_DEFINE_INDV_STRINGLINE_TASK_TOK, T_CW_SELECT_LOCAL_LINE_TOK},
    {SO_CheckLocalSlope, T_CW_CHECK_INDIV_MANUAL_SLOPE_TOK, T_CW_EXTRA_SLOPE_TOK, T_CW_INDV_MANUAL_SLOPE_TASK_TOK,
     T_CW_SELECT_REFERENCE_LINE_TOK},
};
const std::map<int, unsigned> TITLES{
    {1, T_CW_ROAD_CONFIG_TOK},
    {2, T_CW_ROAD_CONFIG_TOK},
    {3, T_CW_ROAD_CONFIG_TOK},
    {4, T_CW_ROAD_CONFIG_TOK},
    {5, T_CW_ROAD_CONFIG_TOK},
    {6, T_CW_ROAD_CONFIG_TOK},
    {7, T_CW_ROAD_CONFIG_TOK},
    {8, T_CW_ROAD_CONFIG_TOK},
    {9, T_CW_ROAD_CONFIG_TOK},
    {11, HOST_Configuration},
    {12, T_CW_DEFINE_INFO_DISPLAY_TOK},
    {14, T_CW_DTM_HEIGHTS_TOK},
    {15, T_CW_ROAD_OBJECT_WIZARD_SELECT_TOK},
    {16, HOST_Configuration},
    {17, T_CW_ROAD_MULTIPLE_STATION_TOK},
    {18, T_CW_MANUAL_SLOPE_TOK},
    {19, T_CW_DEF_SURF_REFERENCE_PEG_TOK},
    {25, T_CW_2ND_DTM_TOK},
    {26, T_CW_REF_SHF_TOK},
    {27, T_CW_BOX_SETOUT_TOK},
    {28, T_CW_LOAD_DEFINED_TASK_TOK},
    {29, T_CW_ADDITIONAL_LAYER_INFO_TOK},
    {30, T_CW_REF_SHF_TOK},
    {31, T_CW_MODES_AND_METHODS_TOK},
    {45, T_CW_ROAD_JOBS_TOK},
    {46, T_CW_ROAD_JOBS_TOK},
    {47, T_CW_ROAD_JOBS_TOK},
    {48, T_CW_ROAD_JOBS_TOK},
    {49, T_CW_SELECT_TNG_DIRECTION_TOK},
    {51, T_CW_ED_EDIT_TOK},
    {52, T_CW_DEFINE_WORK_TO_BE_DONE_TOK},
    {54, T_CW_SLOPE_STAKEOUT_SETTINGS_TOK},
    {55, T_CW_SLOPE_STAKEOUT_TYPES_TOK},
    {56, T_CW_SHIFT_SETTINGS_TOK},
    {59, T_CW_SAVE_TASK_TOK},
    {60, T_CW_EDIT_TASK_TOK},
    {61, T_CW_SELECT_INTERSECT_POINT_TOK},
    {63, T_CW_COGO_CHOOSE_JOB_TOK},
    {70, T_CW_COGO_DEFINE_LINE_SEGMENT_TOK},
    {73, T_CW_ROAD_CONFIG_TOK},
};

unsigned GetTitleToken(int panel) {
  const ConfigContainerC* container = ConfigContainerC::Instance();
  const int type = container->GetActiveSetoutType();
  const auto titles = std::find_if(std::begin(SETOUT_TITLES), std::end(SETOUT_TITLES),
                                   [=](const auto& row) { return row.setoutType == type; });
  const bool isKnown = titles != std::end(SETOUT_TITLES);
  const bool isRail =
      container->GetActiveConfig() && container->GetActiveConfig()->GetApplId() == ODM::DbApplicationC::AT_Rail;
  switch (panel) {
    case 10:
    case 20:
    case 22:
    case 23:
    case 24:
      return isKnown ? titles->setout : NO_TEXT;
    case 13:
      return QTN_ASSERT(isKnown) ? titles->extras : NO_TEXT;
    case 32:
      return isKnown ? titles->define : unsigned(T_CW_DEFINE_TOK);
    case 33:
    case 34:
    case 35:
    case 36:
    case 37:
      return isKnown ? titles->select : NO_TEXT;
    case 50:
      return container->IsCheckSetoutActive() ? T_CW_CHECK_JOB_SELECTION_TOK : T_CW_STAKE_JOB_SELECTION_TOK;
    case 62:
      return isRail ? T_CW_COGO_RAIL_TOK : T_CW_COGO_ROAD_TOK;
    case 71:
      return isRail ? T_CW_DLS_COGO_RAIL_STORE_RESULTS_TOK : T_CW_DLS_COGO_ROAD_STORE_RESULTS_TOK;
    default:
      const auto found = TITLES.find(panel);
      return found != TITLES.end() ? found->second : NO_TEXT;
  }
}
}

PanelInfoC::~PanelInfoC() = default;
const StringC& PanelInfoC::GetTitle(int panelId) {
  const unsigned token = GetTitleToken(panelId);
  m_title = token != NO_TEXT ? StringC(CW_APP_ID, token) : StringC();
  return m_title;
}

PanelInfoViewEditC::~PanelInfoViewEditC() = default;
StringC PanelInfoViewEditC::GetNumStringlineStr() const { return Text(P_CW_VED_NUM_STRLINES_TOK); }
size_t PanelInfoViewEditC::GetNumStringlines(const Ptr<RCL::LayerC>& layer) const {
  return layer ? layer->GetStringlineCount(RCL::LayerC::LS_WithoutCentreline) : 0;
}
StringC PanelInfoViewEditC::GetChainagePromptStr(const Ptr<RCL::LayerC>&) const {
  return Text(P_CW_ED_CENTRE_LINE_TOK);
}
StringC PanelInfoViewEditC::GetChainagePageStr(const Ptr<RCL::LayerC>&) const { return Text(TT_CW_ED_CENTRELINE_TOK); }
bool PanelInfoViewEditC::IsLayerPageVisible() const { return true; }
bool PanelInfoViewEditC::IsLinesPageVisible() const { return true; }
}
