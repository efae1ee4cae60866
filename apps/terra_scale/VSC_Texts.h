#pragma once
#include "base/StringC.h"

namespace VSC {
constexpr int VSC_APP_ID = 16022;

enum TextT : unsigned {  // by the numbers of the app's catalogue
  TXT_Application = 1,
  TXT_Transformation,
  TXT_Method,
  TXT_MethodPointHeight,
  TXT_MethodMeanHeight,
  TXT_GroundFactor,
  TXT_Ppm,
  TXT_Factor,
  TXT_ReplaceSystem,
  TXT_Gnss,
  TXT_Selection,
  TXT_SelectionHelp,
  TXT_NoProjection,
  TXT_PartNotCarried,
  TXT_GeoidNotUsable,
  TXT_GeoidFileMissing,
  TXT_TakeGeoid,
  TXT_MethodEntered,
  TXT_GivenBy,
  TXT_Shift,
  TXT_EastingShift,
  TXT_NorthingShift,
  TXT_MeanHeight,
  TXT_Grid,
  TXT_Geodetic,
  TXT_FactorMissing,
  TXT_NoPosition,
  TXT_NewSystemHelp,
  TXT_NewSystem,
  TXT_NotStored,
  TXT_UseInJob,
  TXT_EllipsoidalHeight,
  TXT_MeanEllipsoidalHeight,
  TXT_HoldPoint,
  TXT_HoldSite,
  TXT_Control,
  TXT_ControlOtherSystem,
  TXT_CombinedFactor,
  TXT_ShowCombined,
  TXT_HeightShift,
  TXT_GeoidOtherHeight,
  TXT_NameTaken,
  TXT_JobKeeps
};

inline StringC Text(TextT text) { return {VSC_APP_ID, text}; }
inline StringC HostText(unsigned token) { return {0, token}; }
}
