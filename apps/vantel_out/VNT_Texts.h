#pragma once
#include "base/StringC.h"

namespace VNT {
constexpr int VNT_APP_ID = 15022;

// Texts of the app, by the numbers of its catalogue.
enum TextTokenT : unsigned {
  EPHK_RTK_APP_NAME,
  JM_RTK_APP_NAME,
  T_RTK_MAINDLG,
  TT_RTK_CFG_GENERAL,
  M_VNT_EXPORT_COMPLETE,
  L_VNT_HEADER1,
  L_VNT_HEADER2,
  L_VNT_HEADER3,
  L_VNT_HEADER4,
  L_VNT_HEADER5,
  VNT_NAMED_TEXTS
};

inline StringC Text(TextTokenT token) { return {VNT_APP_ID, token}; }
}
