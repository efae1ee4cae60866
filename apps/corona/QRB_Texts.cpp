#include "QRB_Texts.h"

#include "base/Txt.h"

namespace QRB {
namespace {
const char* const NAMES[] = {"EPMM_QRB_APPLICATION_NAME",
                             "EPHK_QRB_APPLICATION_HOTKEYS_NAME",
                             "M_QRB_WORKING_JOB_INVALID",
                             "P_QRB_DEF_COORD_SYSTEM",
                             "M_QRB_DEFAULT_COORD_SYSTEM_MISSING",
                             "M_QRB_CQ_OUT_OF_TOLERANCE",
                             "M_QRB_INTERNAL_ANGLE_FAILED",
                             "P_QRB_POINT_ID",
                             "P_QRB_EASTING",
                             "P_QRB_NORTHING",
                             "P_QRB_HEIGHT",
                             "P_QRB_RELATIVE_TO_MIC1",
                             "P_QRB_MIC2_AZIMUTH",
                             "P_QRB_MIC2_SLOPE_DISTANCE",
                             "P_QRB_MIC2_HEIGHT",
                             "P_QRB_MIC2_CQ",
                             "P_QRB_MIC3_AZIMUTH",
                             "P_QRB_MIC3_SLOPE_DISTANCE",
                             "P_QRB_MIC3_HEIGHT",
                             "P_QRB_MIC3_CQ",
                             "P_QRB_SHORT_AZMIUTH",
                             "P_QRB_SHORT_SLOPE_DISTANCE",
                             "P_QRB_SHORT_HEIGHT",
                             "T_QRB_SURVEY_RESULTS",
                             "TT_QRB_MICROPHONE_1",
                             "TT_QRB_SURVEY_RESULTS",
                             "TT_QRB_MET",
                             "M_QRB_FINISH_CURRENT_TASK",
                             "T_QRB_MEASURE_MIC1",
                             "T_QRB_MEASURE_MIC2",
                             "T_QRB_MEASURE_MIC3",
                             "T_QRB_MEASURE_MET",
                             "M_QRB_ACCURACY_OUT_OF_TOLERANCE",
                             "P_QRB_TOLERANCE_3D_CQ",
                             "TT_QRB_SURVEY",
                             "P_QRB_INTERNAL_ANGLE",
                             "M_QRB_NO_QUALITY"};
static_assert(std::size(NAMES) == QRB_TEXTS);
const TextTokenTableT<QRB_APP_ID> s_names(NAMES, QRB_TEXTS);
}
}
