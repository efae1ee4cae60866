#pragma once
#include "base/StringC.h"

namespace KNM {
constexpr int KNM_APP_ID = 15029;

enum TextTokenT : unsigned {  // by the numbers of the app's catalogue; the last ones have no name there
  EPMM_KNM_APPLICATION_NAME,
  EPHK_KNM_APPLICATION_NAME_HOTKEYS,
  M_KNM_STATION_AND_BACKSIGH_IDENTICAL,
  M_KNM_WORKING_JOB_INVALID,
  C_KNM_HZ_ZERO,
  T_KNM_SETUP_LITE,
  P_KNM_MEAS_ORIENTATION,
  H_KNM_SELECT_JOB,
  KNM_NAMED_TEXTS,
  M_KNM_JOB_IN_USE = KNM_NAMED_TEXTS,
  T_KNM_NEW_CODE,
  M_KNM_CODE_NOT_STORED
};

inline StringC Text(TextTokenT token) { return {KNM_APP_ID, token}; }
inline StringC HostText(unsigned token) { return {0, token}; }
}
