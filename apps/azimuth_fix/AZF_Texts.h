#pragma once
#include "base/StringC.h"

namespace AZF {
constexpr int AZF_APP_ID = 15025, AZF_APP_ID_0 = 15027;  // the second one sets the azimuth 0 without a question

enum TextTokenT : unsigned {
  L_AZF_APPLICATION_NAME,
  L_AZF_MENU_APPLICATION_NAME,
  P_AZF_DIRECTION,
  K_AZF_AZI0,
  M_AZE_AZIMUTH_FIX,
  L_AZF_APPLICATION_NAME_0,
  L_AZF_MENU_APPLICATION_NAME_0,
  P_AZF_ENTER_STN_ORI,
  T_AZF_SET_STN_ORI
};
inline StringC Text(TextTokenT token) { return {AZF_APP_ID, token}; }
}
