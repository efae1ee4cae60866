#pragma once
#include "base/StringC.h"

namespace AMB {
constexpr int AMB_APP_ID = 15043;

enum TextTokenT : unsigned {  // texts of the app, by the numbers of its catalogue; the last one has no name there
  EPHK_AMB_APP_NAME_LIST,
  EPMM_AMB_APP_NAME_MENU,
  P_AMB_CFG_DELETE_AUX_PT,
  T_AMB_AIM_BEARING,
  P_AMB_CFG_AUTOCLOSE,
  I_AMB_RESULTS_STORED,
  M_AMB_ENTRY_AZ,
  K_AMB_ORIENTATION_PT,
  T_AMB_MEAS_ORIENT_POINT,
  L_AMB_AIM_BEARING_INFO,
  M_AMB_DELETE_AIM_BEARING,
  AMB_TEXTS,
  M_AMB_NOT_STORED = AMB_TEXTS
};

inline StringC Text(TextTokenT token) { return {AMB_APP_ID, token}; }
inline StringC HostText(unsigned token) { return {0, token}; }
}
