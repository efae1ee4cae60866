#pragma once
#include "base/StringC.h"

namespace VIZ {
constexpr int AT_DutchNormImport = 15007;

enum TextTokenT : unsigned {  // by the numbers of the app's catalogue
  EPHK_APPLICATION_NAME,
  JM_APPLICATION_NAME,
  T_DLG_TITLE,
  L_INFO1,
  L_INFO3,
  P_INFO5,
  M_VIZ_QVB_EXIST,
  M_VIZ_IMPORT_COMPLETE,
  VIZ_NAMED_TEXTS,
  M_VIZ_DAMAGED_LINES = VIZ_NAMED_TEXTS,
  M_VIZ_NOT_READ,
  M_VIZ_CANCELLED,
  I_VIZ_IMPORTING,
  L_VIZ_VERSION
};

inline StringC Text(TextTokenT token) { return {AT_DutchNormImport, token}; }
inline StringC HostText(unsigned token) { return {0, token}; }
}
