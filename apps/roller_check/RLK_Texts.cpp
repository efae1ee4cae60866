#include "RLK_Texts.h"

#include "base/Txt.h"

namespace RLK {
namespace {
const char* const NAMES[] = {"EPHK_RLK_APPLICATION_NAME_MENU",
                             "EPMM_RLK_APPLICATION_NAME",
                             "T_RLK_TITLE",
                             "L_RLK_TASK_INFO",
                             "P_RLK_CREATE_NEW_LAYER",
                             "P_RLK_SELECT_LAYER",
                             "T_RLK_CREATE_NEW_LAYER",
                             "L_RLK_CREATE_NEW_LAYER_INFO",
                             "P_RLK_LAYER_NAME",
                             "P_RLK_COMPACTION_METHOD",
                             "V_RLK_HEIGHT_DIFF_METHOD",
                             "V_RLK_RATIO_METHOD",
                             "P_RLK_HEIGHT_DIFF_TOLERANCE",
                             "P_RLK_RATIO_TOLERANCE",
                             "P_RLK_POSITION_LIMIT",
                             "L_RLK_POSITION_LIMIT_INFO",
                             "T_RLK_COMPACTION_RESULTS",
                             "P_RLK_LEVEL_RATE",
                             "P_RLK_LEVEL_HGT_DIFF",
                             "P_RLK_LEVEL_COUNT",
                             "T_RLK_SELECT_EXISTING_LAYER",
                             "MD_RLK_LATEST_LEVEL",
                             "MD_RLK_COMPACTION_HGT_DIFF",
                             "MD_RLK_COMPATION_RATIO",
                             "MD_RLK_POINTS_NUMBER",
                             "P_RLK_POINT_COUNT",
                             "P_RLK_POINT_RATE",
                             "P_RLK_POINT_HGT_DIFF",
                             "P_RLK_LEVEL",
                             "MT_RLK_STAKE_PTS_AUTO",
                             "T_RLK_SURVEY_1",
                             "T_RLK_SURVEY_2",
                             "M_RLK_LAYER_EXISTS",
                             "M_RLK_POINT_INSIDE_LIMIT_EXISTS",
                             "M_RLK_UNABLE_FIND_POINT",
                             "M_RLK_NEW_LEVEL_REQUIRED",
                             "M_RLK_COMPACTION_REACHED",
                             "M_RLK_MEASURMENT_NOT_FISNISHED",
                             "M_RLK_UNMEASURED_POINTS",
                             "M_RLK_LAYER_CONFIRMATION",
                             "M_RLK_DELETE_POINT",
                             "M_RLK_DELETE_LAYER_CONFIRMATION"};
static_assert(std::size(NAMES) == RLK_NAMED_TEXTS);
const TextTokenTableT<RLK_APP_ID> s_names(NAMES, RLK_NAMED_TEXTS);
}
}
