#pragma once
#include "base/StringC.h"

namespace PLS {
constexpr int PLS_APP_ID = 16023;

enum TextT : unsigned {  // by the numbers of the app's catalogue
  TXT_Application = 1,
  TXT_Survey,
  TXT_SurveyPage,
  TXT_Event,
  TXT_EventCount,
  TXT_Annotations,
  TXT_NotStored,
  TXT_MoreEvents,
  TXT_NewCode,
  TXT_CodeNotStored
};

inline StringC Text(TextT token) { return {PLS_APP_ID, token}; }
inline StringC HostText(unsigned token) { return {0, token}; }
}
