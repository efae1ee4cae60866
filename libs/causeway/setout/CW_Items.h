#pragma once
#include "base/Std.h"
#include "causeway/CW_Types.h"
#include "gui/ComboLine.h"

namespace CW {
// The values of a set-out, by number. "Act" is where the point is, "Def" where it shall be, "Des" the design at the
// point, "Del" what is missing. "HosPntCtl" is how far the point lies beside the centreline, "VosPntCtl" how far above
// it; so with "Lay" for the layer, "Slp" for the slope, "Hng" for its hinge. The numbers stand in settings of
// information pages, so they never change. Those without a name are kept for applications.
enum ItemIdT : int {
  // ---- The way to the target, seen in the direction that the user faces. Where he faces the instrument, "along" is
  // positive away from it all the same
  MVI_WayAlong = 1,    // forward
  MVI_WayAcross,       // to the right
  MVI_WayTurn,         // clockwise from the direction faced, within half a circle
  MVI_WayLength,       // in plan; from the instrument: how much further out the point lies than the target
  MVI_WayDirection,    // from the instrument: its direction to the target
  MVI_ToTargetHeight,  // design minus measured: positive means fill
  MVI_FacedDirection,  // OrientateT says where to
  MVI_TurnToDefPnt,    // as the turn, but not brought into half a circle
  MVI_ShownAcross,     // across and along, with the signs that the kind of orientation asks for
  MVI_ShownAlong,
  MVI_MeasTime,   // of the measured point, seconds
  MVI_FacedName,  // of the point that the user faces
  MVI_LastTime,   // of the last point
  MVI_StkOutGoInOut,
  MVI_StkOutGoLftRgt,
  MVI_StkOutGoDist,
  MVI_StkOutTurnLftRgt,

  // ---- Terrain: the model that is checked, the second one, and the one that gives heights
  MVI_NamTskDtm = 20,  // name of the task
  MVI_NamDtm,
  MVI_ActHgtDtm,
  MVI_ActVosPntDtm,
  MVI_ActDirFlwDtm,  // where water flows
  MVI_ActRatFlwDtm,  // how steeply
  MVI_Nam2ndDtm,
  MVI_ActHgt2ndDtm,
  MVI_ActVosPnt2ndDtm,
  MVI_ActDirFlw2ndDtm,
  MVI_ActRatFlw2ndDtm,
  MVI_Index2ndDtm,  // in the list of terrain models
  MVI_ActHgtManDtm = 33,
  MVI_ActVosPntManDtm,  // above the stake height
  MVI_ActDirFlwManDtm,
  MVI_ActRatFlwManDtm,

  // ---- Centreline
  MVI_DefSta = 45,    // defined chainage
  MVI_DefStaShown,    // the same, in a line that can't be edited
  MVI_DefStaBase,     // steps are counted from here
  MVI_DefStaLast,     // the last one that was accepted
  MVI_ActSta,         // chainage of the measured point
  MVI_DefStaInc,      // step of the defined chainage; its sign says which way is forward
  MVI_OffsetToStake,  // from the centreline
  MVI_HeightToStake,  // from the centreline
  MVI_ActHosPntCtl,
  MVI_ActVosPntCtl,
  MVI_DelSta,     // to the defined chainage
  MVI_ActTngCtl,  // direction of the tangent
  MVI_ActHgtCtl,
  MVI_ActRadCtl,
  MVI_DelStaNeaHzTng,   // to the nearest tangent point in plan
  MVI_DelStaNeaVtTng,   // to the nearest one in the profile
  MVI_Corridor,         // as the settings have it
  MVI_ActRatXslCtl,     // grade
  MVI_ActTypCtl,        // type of the element
  MVI_CtlPoint,         // foot of the measured point
  MVI_CalcPoint,        // point that the values belong to
  MVI_SectionLine,      // from the centreline through the point
  MVI_ActSqrVosPntCtl,  // at right angles to the profile
  MVI_ActVtlLenPntCtl,  // chainage of the foot at right angles to the profile
  MVI_ActHgtEndVtlPnt,  // height of the nearer end of the element in the profile
  MVI_DelHgtEndVtlPnt,  // from the point up to it
  MVI_DefDirAcross,     // direction of the section there, in which offsets count
  MVI_RefPoint,         // where they begin
  MVI_ActVosPntCtlCF,   // cut or fill

  // ---- Points
  MVI_DefEst = 80,
  MVI_DefNor,
  MVI_DefHgt,
  MVI_ManHgt,    // typed by the user, in place of the design's
  MVI_FacedEst,  // the point that the user faces
  MVI_FacedNor,
  MVI_FacedHgt,
  MVI_ActDirDefPnt,  // from the measured to the defined point
  MVI_ActDstDefPnt,
  MVI_IsRight,  // the rod stands to the right of the line
  MVI_DesEst,   // design at the measured point
  MVI_DesNor,
  MVI_DesHgt,
  MVI_MeasPoint,
  MVI_ActEst,  // the coordinates of the measured point
  MVI_ActNor,
  MVI_ActHgt,
  MVI_LastPoint,  // the one measured before

  // ---- Crown: two cross slopes that meet in a line
  MVI_NamTskCrn = 110,  // name of the task
  MVI_ActLirPntCrn,     // side of the crown
  MVI_NamCrnStlMid,     // name of the line in the middle
  MVI_ActRatXslCrnLft,
  MVI_ActRatXslCrnRht,
  MVI_ActRatXslCrn,
  MVI_DelVosPntXslLft,
  MVI_DelVosPntXslRht,
  MVI_ActVosPntXslLft,
  MVI_ActVosPntXslRht,
  MVI_ActVosPntCrn,
  MVI_ActHosPntCrnStlMid,
  MVI_ActVosPntCrnStlMid,
  MVI_ActWidXslLft,
  MVI_ActWidXslRht,

  // ---- Layer
  MVI_NamLay = 130,
  MVI_NamTskLay,  // name of the task
  MVI_ActHosPntLay,
  MVI_ActVosPntLay,

  // ---- Slope, from its hinge outwards
  MVI_NamTskSlp = 137,  // name of the task
  MVI_NamHng,
  MVI_Nam2nd,  // name of the second line
  MVI_ActHosPntSlp,
  MVI_ActVosPntSlp,
  MVI_ActVosPntSlpRai,  // to the rail on the stake
  MVI_ActHosPntHng,
  MVI_ActVosPntHng,
  MVI_ActHosPnt2nd,
  MVI_ActVosPnt2nd,
  MVI_ActRatSlp,
  MVI_ActSlpDstPntHng = 149,  // along the slope
  MVI_ActRatSlpGon,
  MVI_ActRatSlpDeg,
  MVI_ActRatSlpPct,
  MVI_ActRatSlpPntHng,    // from the hinge straight to the point
  MVI_DefHgtTrv,          // height of the traveller
  MVI_PegHgt,             // height of the reference peg
  MVI_LastOfSlope = 157,  // nothing computed for a slope comes later
  MVI_StakesRefPeg,       // such a peg is staked, not the slope
  MVI_ManSlpDir = 160,    // side of a slope that the user defines
  MVI_ManSlpCutRatio = 162,
  MVI_ManSlpFillRatio = 164,
  MVI_StakesSurfacePeg,  // such a peg is staked, not the slope
  MVI_ManHngOffset,      // the hinge that the user defines: offset, height or height difference
  MVI_ManHngHgt,
  MVI_ManHngHgtDif,
  MVI_ManHngType,
  MVI_UsesManSlp,  // in place of the design's
  MVI_ApplyManHng = 172,

  // ---- Stake
  MVI_RefHos = 177,  // where the design lies in the section: from the centreline
  MVI_RefVos,        // and above it
  MVI_StkHgt,        // design height at the stake
  MVI_DelHosPntStk,
  MVI_DelVosPntStk,
  MVI_ActHosPntRef,  // from the line that is staked
  MVI_ActVosPntRef,
  MVI_DefHosStkRef,  // from the line to the stake
  MVI_DefVosStkRef,
  MVI_ShiftHoriz,  // of the design
  MVI_ShiftVert,
  MVI_NamRef,       // name of the line that is staked
  MVI_NamTskStl,    // name of the task
  MVI_DefOffAngle,  // between the alignment and the way to the stake
  MVI_ActOffAngle,
  MVI_ApplyDefOff,           // defined offsets apply
  MVI_ApplyOffAngle,         // the angle does
  MVI_UseDefHos,             // the one in plan, too; else the stake keeps the offset of the point
  MVI_TogglesSide,           // offsets are mirrored to the side of the rod
  MVI_ActVosPntRefCF = 198,  // cut or fill

  // ---- Cross slope
  MVI_NamTskXsl = 203,  // name of the task
  MVI_NamStlLft,
  MVI_NamStlRht,
  MVI_ActRatXsl,
  MVI_ActRefXsl,  // side of the reference line, as a word
  MVI_XslActHosPntRef,
  MVI_XslActHosPntXsl,
  MVI_XslActVosPntRef,
  MVI_XslActVosPntXsl,  // from the point up to the layer
  MVI_ActHosPntStlLft,
  MVI_ActHosPntStlRht,
  MVI_ActVosPntStlLft,
  MVI_ActVosPntStlRht,
  MVI_ActSosPnt,  // at right angles to the layer
  MVI_SquareSlopeDist,
  MVI_ActWidXsl,
  MVI_ActXslHgtDif = 224,

  // ---- Others
  MVI_Message1 = 230,  // of the last computation
  MVI_Message2,
  MVI_Message3,
  MVI_DefDirCtl = 250,  // direction of the centreline at the defined chainage
  MVI_3DCoordQuality,   // of the host

  // ---- Second line
  MVI_2ndLineName = 265,
  MVI_2ndLineSta,
  MVI_2ndLineHos,  // from the line to the point, less what is defined
  MVI_2ndLineVos,
  MVI_2ndLinePoint,  // foot of the measured point
  MVI_2ndLineDefHos,
  MVI_2ndLineDefVos,
  MVI_ApplyDefOff2ndLine,

  // ---- Profile of a tunnel
  MVI_ActDistAlongProfile = 327,
  MVI_ActProfileDiff,  // positive outside
  MVI_ActElement,      // from 1
  MVI_ActElementFraction,
  MVI_ActHgtCtlPerp = 332,  // height of the axis at right angles to it
  MVI_ProfilePoint,         // the nearest one, from the axis
  MVI_ActDistFromTop = 335,
  MVI_DefRotation,
  MVI_ActRotation,
  MVI_ActHosRotPntCtl = 342,  // in the turned profile
  MVI_ActVosRotPntCtl,
  MVI_ProfilePoint3D = 361,  // the nearest one, in the grid
  MVI_ActStaPlumb,           // chainage of the foot in plan
  MVI_ActStaSquare,          // and of the one at right angles to the axis
  MVI_DelStaPlumb,           // from there to the defined chainage
  MVI_DelStaSquare,
  MVI_DefPendularShift,  // what the rotation shifts the profile by
  MVI_ActPendularShift
};

// What is told about a catch point, where a slope meets the ground, and about the pegs beside it.
enum StoryItemT : int {
  CPI_Point = 280,
  CPI_HingeName,
  CPI_Chainage,
  CPI_SlopeCutFill,
  CPI_SlopeOffset,
  CPI_HingeCutFill,
  CPI_HingeOffset,
  CPI_SlopeRatio,
  CPI_1stPeg,  // chainage, cut or fill, and offset from the catch point
  CPI_2ndPeg = CPI_1stPeg + 3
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
