#pragma once
#include "base/Std.h"
#include "causeway/CW_Types.h"
#include "gui/ComboLine.h"

namespace CW {
// The values of a set-out, by number. "Act" is where the point is, "Def" where it shall be, "Del" what is missing. The
// numbers stand in settings of information pages, so they never change.
enum ItemIdT : int {
  MVI_StkOutGoInOut = 14,
  MVI_StkOutGoLftRgt,
  MVI_StkOutGoDist,
  MVI_StkOutTurnLftRgt,
  MVI_DefSta = 45,
  MVI_ActSta = 49,
  MVI_ActHosPntCtl = 53,
  MVI_ActVosPntCtl,
  MVI_ActTngCtl = 56,
  MVI_ActHgtCtl,
  MVI_ActRadCtl,
  MVI_DelStaNeaHzTng,
  MVI_DelStaNeaVtTng,
  MVI_ActRatXslCtl = 62,
  MVI_ActTypCtl,
  MVI_ActSqrVosPntCtl = 67,
  MVI_ActVtlLenPntCtl,
  MVI_ActVosPntCtlCF = 73,
  MVI_DefEst = 80,
  MVI_DefNor,
  MVI_DefHgt,
  MVI_DesEst = 90,
  MVI_DesNor,
  MVI_DesHgt,
  MVI_ActEst = 94,
  MVI_ActNor,
  MVI_ActHgt,
  MVI_NamLay = 130,
  MVI_NamTskLay,
  MVI_ActHosPntLay,
  MVI_ActVosPntLay,
  MVI_ActRatSlp = 147,
  MVI_DelHosPntStk = 180,
  MVI_DelVosPntStk,
  MVI_DefHosStkRef = 184,
  MVI_DefVosStkRef,
  MVI_ApplyDefOff = 192,
  MVI_NamStlLft = 204,
  MVI_NamStlRht,
  MVI_ActRatXsl,
  MVI_XslActHosPntXsl = 209,
  MVI_XslActVosPntXsl = 211,
  MVI_ActHosPntStlLft,
  MVI_ActHosPntStlRht,
  MVI_ActVosPntStlLft,
  MVI_ActVosPntStlRht,
  MVI_ActSosPnt,
  MVI_ActWidXsl = 218,
  MVI_3DCoordQuality = 251,
  MVI_ApplyDefOff2ndLine = 272,
  MVI_DefStaBase = 47,
  MVI_DefStaLast,
  MVI_DefStaInc = 50,
  MVI_OffsetToStake,
  MVI_DelSta = 55,
  MVI_CtlPoint = 64,
  MVI_CalcPoint,
  MVI_SectionLine,
  MVI_RefPoint = 72,
  MVI_ActDirDefPnt = 87,
  MVI_ActDstDefPnt,
  MVI_MeasPoint = 93,
  MVI_LastPoint = 97,
  MVI_StkHgt = 179,
  MVI_ShiftHoriz = 186,
  MVI_ShiftVert,
  MVI_DefOffAngle = 190,
  MVI_ActOffAngle,
  MVI_ApplyOffAngle = 193,
  MVI_Message1 = 230,
  MVI_Message2,
  MVI_Message3,
  MVI_DefDirCtl = 250,
  MVI_ActDistAlongProfile = 327,
  MVI_ActProfileDiff,
  MVI_ActElement,
  MVI_ActElementFraction,
  MVI_ActHgtCtlPerp = 332,
  MVI_ProfilePoint,
  MVI_ActDistFromTop = 335,
  MVI_DefRotation,
  MVI_ActRotation,
  MVI_ProfilePoint3D = 361
};

// What models of the library tell their observers.
enum EventT : int {
  EV_Calculated = 5001,
  EV_Clear,
  EV_ChainageChecked,
  EV_Typed,
  EV_Measured,
  EV_MeasSettings,
  EV_ExtendLines,
  EV_DisplayMask,
  EV_Orientation,
  EV_StakeMode,
  EV_OrientationPoint,
  EV_InfoLines = 5013,
  EV_Beep = 5015,
  EV_Recalculate = 5018,
  EV_Corridor = 5020,
  EV_SettingsClosed,
  EV_Scale,
  EV_AllLayers,
  EV_2ndDtm,
  EV_ManualHeight = 5026,
  EV_Chord,
  EV_OffsetsPage,
  EV_ProfileChanged = 5102,
  EV_ShotDiagram = 5107
};

// How an item is shown: kind of its line, its name as a label and in lists, and whether its length is one on the
// ground.
struct ItemInfoS {
  int item;
  GUI::ComboLineCtrlC::InputControlT input;
  uint16_t promptToken, valueToken;
  DistanceT distance;
};

const ItemInfoS* FindItem(int item);  // null: it is shown nowhere
}
