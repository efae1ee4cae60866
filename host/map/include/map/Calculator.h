#pragma once
#include "base/Std.h"
#include "geometry/Line.h"
#include "records/Position.h"
#include "base/Obs.h"
#include "app/Helpers.h"

namespace MAT { class StakeCalculatorC; }
namespace GSV {
class NavigationViewManagerC { public: MAT::StakeCalculatorC* GetStakeCalculator(); };   // one per control, never null
}

namespace MAT {
class StakeCalcResultC { public:
#define VIREO_RESULT(X) double Get##X() const;  bool Has##X() const;  void Set##X(double);  void Set##X(const ABL::DoubleValueC&);  void Clear##X();
  VIREO_RESULT(DeltaHt) VIREO_RESULT(MeasHeight) VIREO_RESULT(DeltaNorthing) VIREO_RESULT(DeltaEasting) VIREO_RESULT(Delta2D) VIREO_RESULT(Delta3D)
  VIREO_RESULT(DeltaLength) VIREO_RESULT(DeltaCross) VIREO_RESULT(Along) VIREO_RESULT(Across) VIREO_RESULT(Chainage) VIREO_RESULT(Offset) VIREO_RESULT(HzAngle)
  VIREO_RESULT(GoInOut) VIREO_RESULT(GoLeftRight) VIREO_RESULT(GoDistance) VIREO_RESULT(TurnLeftRight)
#undef VIREO_RESULT
};
class StakeCalculatorC { public:
  enum NotifyCodeT { NC_Calculated=0, NC_SettingsChanged=1 };
  enum OrientationModeT { OM_AtStation=0, OM_Station=1, OM_North=2, OM_Point=3, OM_Alignment=4, OM_Arrow=5, OM_Sun=6 };
  void SetOrientationMode(int);  int GetOrientationMode() const;
  void SetOrientationPoint(const GMP::Point3DC&, const StringC& name);
  bool SetAlignment(const GMP::SegmentC&, bool use=true);      // lines and arcs; false for an empty or zero-length one, old one kept
  void SetStation(const GMP::Point3DC&);  void SetHeading(double);  void ClearHeading();
  void SetReverse(bool);  void SetPolar(bool);  void SetBullsEye(bool);
  void SetPositionCheck(int mode /*0 off, 1 distance, 2 along and across*/, double limit1, double limit2);
  void SetHeightCheck(bool, double limit1, double limit2);     // in either order: road code passes (+0.02, -0.02)
  void SetAlongAcross(double along, double across);            // 10000.0 stands for "unknown"
  void SetTarget(const GMP::Point3DC&, bool valid);            // design position
  void SetCurrent(const GMP::Point3DC&, bool valid);  bool GetCurrent(GMP::Point3DC&) const;
  void Calculate(const SDI::PositionC& design, const SDI::PositionC& measured);    // SetTarget, SetCurrent, Update
  const StakeCalcResultC& GetResults() const;  void SetResults(const StakeCalcResultC&);
  void Update();  OBS::SubjectC& GetSubject();
}; }

namespace MAT {
struct StationParamS { int view; double originE, originN, azimuth, heightOffset; };   // azimuth: along the line that the section cuts
int  CalcStationTps(const SDI::PositionC& target, double targetHeight, const StationParamS&, SDI::PositionC& station);   // 0: done
bool CalcStationGps(const SDI::PositionC& antenna, const StationParamS&, SDI::PositionC& station);
}
