#pragma once
#include "base/StringC.h"

namespace MMR {
constexpr int MMR_APP_ID = 15061;
enum TextTokenT : unsigned {
  TXT_MainMenu = 3,
  TXT_SetupKnownPoint,
  TXT_SetupTrueNorth,
  TXT_SetupCompass,
  TXT_MenuInverse,
  TXT_TitleTrueNorth,
  TXT_TitleMagneticNorth,
  TXT_Station,
  TXT_Azimuth,
  TXT_From,
  TXT_To,
  TXT_Bearing,
  TXT_HorizontalDist,
  TXT_HeightDiff,
  TXT_SlopeDist,
  TXT_Grade,
  TXT_DeltaEast,
  TXT_DeltaNorth,
  TXT_TitleInverse,
  TXT_Swap,
  TXT_Stored,
  TXT_FromChosen,
  TXT_ToChosen,
  TXT_TrueAzimuth,
  TXT_Declination,
  TXT_NoTrueNorth,
  TXT_NoStation
};
inline StringC Text(TextTokenT token) { return {MMR_APP_ID, token}; }
inline StringC HostText(unsigned token) { return {0, token}; }
constexpr unsigned NO_TEXT = 65535;
}
