#include "KNM_Texts.h"

#include "base/Txt.h"

namespace KNM {
namespace {
const char* const NAMES[] = {"EPMM_KNM_APPLICATION_NAME",
                             "EPHK_KNM_APPLICATION_NAME_HOTKEYS",
                             "M_KNM_STATION_AND_BACKSIGH_IDENTICAL",
                             "M_KNM_WORKING_JOB_INVALID",
                             "C_KNM_HZ_ZERO",
                             "T_KNM_SETUP_LITE",
                             "P_KNM_MEAS_ORIENTATION",
                             "H_KNM_SELECT_JOB"};
static_assert(std::size(NAMES) == KNM_NAMED_TEXTS);
const TextTokenTableT<KNM_APP_ID> s_names(NAMES, KNM_NAMED_TEXTS);
}
}
