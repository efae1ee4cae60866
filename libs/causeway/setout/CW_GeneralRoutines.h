#pragma once
#include "base/Std.h"
#include "causeway/CW_Types.h"
#include "gui/Inputs.h"

namespace CW {
class RoadStringlineC;
double CW_RectToPolar(double east1, double north1, double east2, double north2, double* direction = nullptr,
                      double* distance = nullptr);  // from the second point to the first
RCL::DoubleC CW_RectToPolar(const RCL::DoubleC& east1, const RCL::DoubleC& north1, const RCL::DoubleC& east2,
                            const RCL::DoubleC& north2, RCL::DoubleC* direction = nullptr,
                            RCL::DoubleC* distance = nullptr);
bool Inverse(const GMP::Point3DC& from, const GMP::Point3DC& to, RCL::DoubleC& direction,
             RCL::DoubleC& zenith);             // false without plan positions. Equal heights: pi/2
RCL::DoubleC CW_GradeAbs(const RCL::DoubleC&);  // an angle from the vertical, folded to at most pi/2
RCL::DoubleC GetRoadScaleFactor();              // ground over grid; 1 unless the user applies one
// What automatic positioning aims at; lengths in grid
struct PositioningInfoT {
  int Type = 0;
  double m_dPositTol = 0.005, m_dHeightTol = 0.002, m_dChainageTol = 0.005, m_dOffsetTol = 0.005;
  int LaserMode = 1, MaxIterations = 4;
};
PositioningInfoT GetPositioningInfo();
// A cut that lies on the line itself, or where the user has extended it; with heights it needs one, too
bool HasStringlineCutFailed(const Ptr<RCL::SectionNodeC>&, bool withHeights);
bool HasStringlineCutFailedIncludingExtensions(const Ptr<RCL::SectionNodeC>&, const RoadStringlineC*, bool withHeights);
bool GetSegmentTypeStr(int elementType, StringC&);  // false: no such type
bool IsSetoutType7or8Active();
bool IsContinuousMeasureMode();
// Messages of the library: number, text and buttons
int GenericMessageBox(unsigned message, int token, int buttons = 2, int type = 0);
RCL::DoubleC GetHzWorkingCorridor();
RCL::DoubleC GridDistToGround(const RCL::DoubleC&);
RCL::DoubleC GroundDistToGrid(const RCL::DoubleC&);  // the corridor: grid
RCL::DoubleC GridChainToGround(const RCL::DoubleC& chainage, const RCL::DoubleC& start);
RCL::DoubleC GroundChainToGrid(const RCL::DoubleC& chainage, const RCL::DoubleC& start);
size_t GetClosestProjection(
    ListT<RCL::Polyline3DInfoI>&, ListT<RCL::Project3DResultC>&,
    const RCL::DoubleC* reference);  // leaves the one nearest to that distance; null: the smallest offset
void ApplySlopeSignConvention(RCL::DoubleC& out, const RCL::DoubleC& value, const RCL::DoubleC& side, bool asAngle);
bool CalcLineShift(const RCL::ChainageC&, const RCL::ChainageC& begin, const RCL::ChainageC& end, RCL::DoubleC& out,
                   bool horizontal);
bool SetChainageRanges(GUI::EditValueCtrlC&,
                       size_t layer);  // for every chainage input: all ranges of the layer, on the ground
}
