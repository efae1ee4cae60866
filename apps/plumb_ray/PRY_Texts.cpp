#include "PRY_Texts.h"

#include "base/Txt.h"
#include "brannlib/run/UTLEx_ThisApp.h"

namespace PRY {
namespace {
const char* const NAMES[] = {"EPHK_PRY_APP_NAME_LIST",
                             "EPMM_PRY_APP_NAME_MENU",
                             "T_PRY_VERTICAL_PLUMB",
                             "M_PRY_NO_ATR",
                             "L_PRY_AUTO_START",
                             "L_PRY_AUTO_STOP",
                             "P_PRY_SEND_MESSAGE",
                             "P_PRY_BEEP",
                             "P_PRY_BEEP_DISTANCE",
                             "P_PRY_INTERVAL",
                             "I_PRY_PRISM_ERROR",
                             "M_PRY_NO_FREE_SPACE",
                             "K_PRY_ZENITH",
                             "P_PRY_COORD_X",
                             "P_PRY_COORD_Y",
                             "P_PRY_COORD_Z",
                             "P_PRY_DELTA_X",
                             "P_PRY_DELTA_Y",
                             "P_PRY_DELTA_Z",
                             "M_PRY_USE_LATEST_REFERENCE",
                             "P_PRY_STORE_TO_QVB",
                             "I_PRY_POINT_STORED",
                             "I_PRY_POINT_OUT_TOLERANCE",
                             "I_PRY_POINT_CALCULATED",
                             "K_PRY_AUTO",
                             "T_PRY_POSITION_MENU",
                             "L_PRY_DEFINE_POSITION",
                             "P_PRY_POSITION_CURRENT_SETUP",
                             "P_PRY_POSITION_PT_MEASJOB",
                             "P_PRY_POSITION_PT_DATAJOB",
                             "P_PRY_POSITION_REFERENCEPT",
                             "L_PRY_HLP_CQCFG",
                             "P_PRY_MEAS_TWO_FACES",
                             "MT_PRY_POSIT_ZENITH",
                             "MT_PRY_POSIT_REFERENCE",
                             "M_RESTORE_APP",
                             "P_PRY_MEAS_TIME",
                             "P_PRY_NEXT_MEAS_TIME",
                             "P_PRY_REFERENCE",
                             "P_PRY_REFERENCE_X",
                             "P_PRY_REFERENCE_Z",
                             "P_PRY_REFERENCE_Y",
                             "P_PRY_POSITION_PT_DATASETJOBS",
                             "TT_PRY_QUALITY",
                             "T_PRY_AUTO_ENABLED",
                             "P_PRY_AFFIX_TYPE",
                             "V_PRY_AFFIX_NONE",
                             "V_PRY_AFFIX_PREFIX",
                             "V_PRY_AFFIX_SUFFIX",
                             "P_PRY_AFFIX_NAME",
                             "M_PRY_POSITION_DIFF",
                             "I_PRY_MEASURE_FAILED"};
static_assert(std::size(NAMES) == PRY_NAMED_TEXTS);
const TextTokenTableT<PRY_APP_ID> s_names(NAMES, PRY_NAMED_TEXTS);
const UTLEx::ThisAppC s_app(PRY_APP_ID, "PRY_PlumbRay");
}
}
