#include "AMB_Texts.h"

#include "base/Txt.h"

namespace AMB {
namespace {
const char* const NAMES[] = {"EPHK_AMB_APP_NAME_LIST", "EPMM_AMB_APP_NAME_MENU",  "P_AMB_CFG_DELETE_AUX_PT",
                             "T_AMB_AIM_BEARING",      "P_AMB_CFG_AUTOCLOSE",     "I_AMB_RESULTS_STORED",
                             "M_AMB_ENTRY_AZ",         "K_AMB_ORIENTATION_PT",    "T_AMB_MEAS_ORIENT_POINT",
                             "L_AMB_AIM_BEARING_INFO", "M_AMB_DELETE_AIM_BEARING"};
static_assert(std::size(NAMES) == AMB_TEXTS);
const TextTokenTableT<AMB_APP_ID> s_names(NAMES, AMB_TEXTS);
}
}
