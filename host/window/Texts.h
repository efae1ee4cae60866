#pragma once
#include "Text.h"

namespace WND {
// Words of the window itself.
enum TextT : unsigned {
  TXT_Site = 1,
  TXT_TotalStation,
  TXT_Rover,
  TXT_Aim,
  TXT_Hide,
  TXT_Show,
  TXT_Move,
  TXT_Level,
  TXT_Knock,
  TXT_Command,
  TXT_Locked,
  TXT_Done,
  TXT_Easting,
  TXT_Northing,
  TXT_Height,
  TXT_JobsAndSettings,
  TXT_Surveying,
  TXT_Apps,
  TXT_StakeOut,
  TXT_Inspection,
  TXT_Stations,
  TXT_Collection,
  TXT_Exchange
};
inline QString Words(TextT text) {
  constexpr int window = 9002;
  return ToQt(StringC(window, text));
}
}
