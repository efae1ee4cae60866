#pragma once
#include "base/StringC.h"

namespace DUX {
constexpr int DUX_APP_ID = 15047;

enum TextTokenT : unsigned {  // by the numbers of the app's catalogue
  EPHK_DUX_APPLICATION_NAME_MENU,
  EPMM_DUX_APPLICATION_NAME,
  T_DUX_CONVERTER_TITLE,
  P_DUX_INPUT_JOB,
  P_DUX_OUTPUT_JOB,
  L_DUX_CONVERSION_INFO,
  M_DUX_JOB_ALREADY_EXISTS,
  M_DUX_NO_ENOUGH_FREE_MEMORY,
  I_DUX_CONVERTING_DATA,
  M_DUX_CONVERSION_CANCEL,
  M_DUX_DATA_CONVERSION_DONE,
  M_DUX_UNABLE_COPY_JOB,
  DUX_NAMED_TEXTS
};

inline StringC Text(TextTokenT token) { return {DUX_APP_ID, token}; }
inline StringC HostText(unsigned token) { return {0, token}; }
}
