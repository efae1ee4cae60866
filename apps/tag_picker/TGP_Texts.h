#pragma once
#include "base/StringC.h"

namespace TGP {
constexpr int TGP_APP_ID = 15004;

enum TextTokenT : unsigned {  // by the numbers of the app's catalogue
  EPMM_TGP_APPLICATION_NAME,
  EPHK_TGP_APPLICATION_NAME_HOTKEY,
  H_TGP_HELP,
  K_TGP_CONT,
  M_TGP_ERR1,
  M_TGP_ERR2,
  M_TGP_ERR3,
  M_TGP_ERR4,
  M_TGP_ERR5,
  M_TGP_ERR6,
  M_TGP_ERR7,
  V_TGP_DECIMAL,
  V_TGP_DECIMALS,
  P_TGP_INPUT_REAL_DECIMALS,
  T_TGP_CODE_FILES,
  P_TGP_OCF_FILE,
  TT_TGP_CFG_MAIN,
  P_TGP_CHOOSE_FILE,
  M_TGP_UNABLE_STORE_FREE_CODES,
  M_TGP_UNABLE_STORE_POINT_CODES,
  P_TGP_MENU_KIND,
  V_TGP_MENU_GRAPHICAL,
  V_TGP_MENU_STANDARD,
  T_TGP_APPLICATION_NAME,
  TGP_NAMED_TEXTS
};

inline StringC Text(TextTokenT token) { return {TGP_APP_ID, token}; }
inline StringC HostText(unsigned token) { return {0, token}; }
}
