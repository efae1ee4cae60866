#pragma once
#include "base/Std.h"
#include "causeway/setout/CW_Records.h"
#include "causeway/setout/CW_SetoutData.h"

namespace CWT {
// Where a point lies in the profile, and what turns and moves the profile there
struct TunnelDataC : CW::SetoutGroupC {
  TunnelDataC();
};

// Settings of a tunnel set-out
class HeaderAccessorC : public CW::ACS::DbHeaderAccessorC {
 public:
  using DbHeaderAccessorC::DbHeaderAccessorC;
  CW_TEXT_FIELD(TunnelTask, "_TunnelTaskName")
  CW_TEXT_FIELD(ShiftTunnelTask, "_ShiftTunnelTask")
  CW_FIELD(ShiftTunnel, "_ShiftTunnel", U_None)
};

// Results of a point that was stored in a tunnel
class PointsAccessorC : public CW::ACS::DbPointsAccessorC {
 public:
  using DbPointsAccessorC::DbPointsAccessorC;
  CW_FIELD(DeltaTunnelSurf, "_DeltaTunnelSurf", U_Length)  // from the profile
  CW_FIELD(ReflectorRad, "_ReflectorRad", U_Length)
  CW_FIELD(ActDistAlongProf, "_ActDistAlogProf", U_Length)
  CW_FIELD(ActHosRotPntCtl, "_ActHosRotPntCtl", U_Length)
  CW_FIELD(ActVosRotPntCtl, "_ActVosRotPntCtl", U_Length)
  CW_FIELD(ActSqrHgtCtl, "_ActSqrHgtCtl", U_Length)
  CW_FIELD(PendularLength, "_PendularLength", U_Length)
  CW_FIELD(ActPendShfHor, "_ActPendShfHor", U_Length)
  CW_FIELD(ActRotAng, "_ActRotAng", U_Angle)
};
}
