#pragma once
#include "base/Std.h"
#include "causeway/CW_Types.h"
#include "gui/Inputs.h"

namespace CW {
// ---- Ground and grid. The user sees lengths on the ground, models and records hold those of the grid

RCL::DoubleC GetRoadScaleFactor();  // ground over grid; 1 unless the user applies one
RCL::DoubleC GridDistToGround(const RCL::DoubleC&);
RCL::DoubleC GroundDistToGrid(const RCL::DoubleC&);
RCL::DoubleC GridChainToGround(const RCL::DoubleC& chainage, const RCL::DoubleC& start);
RCL::DoubleC GroundChainToGrid(const RCL::DoubleC& chainage, const RCL::DoubleC& start);
// As the user reads it: the count on the ground starts anew at each station equation. SelectScope leads back. Without a
// line a chainage stays as it is
RCL::DoubleC ChainageToGround(const RCL::StringlineC*, const RCL::ChainageC&);
// An input takes all chainages of a line, on the ground. False: there is none
bool SetChainageRanges(GUI::EditValueCtrlC&, const RCL::StringlineC&);
bool SetChainageRanges(GUI::EditValueCtrlC&, size_t layer);

// ---- Settings

RCL::DoubleC GetHzWorkingCorridor();  // so far from the centreline lines count; grid
// What automatic positioning aims at; lengths in grid
struct PositioningInfoT {
  int Type = 0;
  double m_dPositTol = 0.005, m_dHeightTol = 0.002, m_dChainageTol = 0.005, m_dOffsetTol = 0.005;
  int LaserMode = 1, MaxIterations = 4;
};
PositioningInfoT GetPositioningInfo();
bool IsSetoutType7or8Active();  // a line on its own
bool IsContinuousMeasureMode();

// ---- Ways between points. Directions are mathematical

// From the second point to the first; answers the length
double CW_RectToPolar(double east1, double north1, double east2, double north2, double* direction = nullptr,
                      double* distance = nullptr);
RCL::DoubleC CW_RectToPolar(const RCL::DoubleC& east1, const RCL::DoubleC& north1, const RCL::DoubleC& east2,
                            const RCL::DoubleC& north2, RCL::DoubleC* direction = nullptr,
                            RCL::DoubleC* distance = nullptr);
// False without plan positions. Equal heights, or a missing one: the zenith angle is pi/2
bool Inverse(const GMP::Point3DC& from, const GMP::Point3DC& to, RCL::DoubleC& direction, RCL::DoubleC& zenith);
RCL::DoubleC CW_GradeAbs(const RCL::DoubleC&);  // an angle from the vertical, folded to at most pi/2

// ---- Lines

// Did a line miss the section? With heights it needs one there, too. The second one takes accepted extensions as the
// line
bool HasStringlineCutFailed(const Ptr<RCL::SectionNodeC>&, bool withHeights);
bool HasStringlineCutFailedIncludingExtensions(const Ptr<RCL::SectionNodeC>&, const RoadStringlineC*, bool withHeights);
// Leaves the foot that is nearest to a distance along the line; without one the foot with the smallest offset, on the
// line before on an extension. How many are left
size_t GetClosestProjection(ListT<RCL::Polyline3DInfoI>&, ListT<RCL::Project3DResultC>&, const RCL::DoubleC* reference);
// A slope with the sign that the user has chosen; `side`: the offset of where it lies
void ApplySlopeSignConvention(RCL::DoubleC& out, const RCL::DoubleC& value, const RCL::DoubleC& side, bool asAngle);
// How far the task shifts its line at a chainage. False: it has no value there
bool CalcLineShift(const RCL::ChainageC&, const RCL::ChainageC& begin, const RCL::ChainageC& end, RCL::DoubleC& out,
                   bool horizontal);
bool GetSegmentTypeStr(int elementType, StringC&);  // false: no such type
StringC GetDialogTitleStr(int panelId);             // from the active configuration; empty: it has none

// A message of the library: number, text, buttons and kind as of GUI::ShowMessage.
int GenericMessageBox(unsigned message, int token, int buttons = 2, int type = 0);
}
