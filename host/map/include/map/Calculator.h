#pragma once
#include "app/Helpers.h"
#include "base/Obs.h"
#include "base/Std.h"
#include "geometry/Line.h"
#include "records/Position.h"

namespace MAT {
class StakeCalculatorC;
}

namespace GSV {
class MapStateC;

// one per control, never null
class NavigationViewManagerC {
 public:
  MAT::StakeCalculatorC* GetStakeCalculator();
  NavigationViewManagerC();
  ~NavigationViewManagerC();

 private:
  std::unique_ptr<MAT::StakeCalculatorC> m_calculator;
};
}

namespace MAT {
// a value that was not computed or set: Has false, Get NaN
class StakeCalcResultC {
 public:
#define VIREO_RESULT(X)                                                                     \
  double Get##X() const { return m_##X; }                                                   \
  bool Has##X() const { return !std::isnan(m_##X); }                                        \
  void Set##X(double value) { m_##X = value; }                                              \
  void Set##X(const ABL::DoubleValueC& value) { m_##X = value.Valid ? value.Value : NONE; } \
  void Clear##X() { m_##X = NONE; }                                                         \
                                                                                            \
 private:                                                                                   \
  double m_##X = NONE;                                                                      \
                                                                                            \
 public:
  VIREO_RESULT(DeltaHt)
  VIREO_RESULT(MeasHeight)
  VIREO_RESULT(DeltaNorthing)
  VIREO_RESULT(DeltaEasting)
  VIREO_RESULT(Delta2D)
  VIREO_RESULT(Delta3D)
  VIREO_RESULT(DeltaLength)
  VIREO_RESULT(DeltaCross)
  VIREO_RESULT(Along)
  VIREO_RESULT(Across)
  VIREO_RESULT(Chainage)
  VIREO_RESULT(Offset)
  VIREO_RESULT(HzAngle)
  VIREO_RESULT(GoInOut)
  VIREO_RESULT(GoLeftRight)
  VIREO_RESULT(GoDistance)
  VIREO_RESULT(TurnLeftRight)
#undef VIREO_RESULT

 private:
  static constexpr double NONE = std::numeric_limits<double>::quiet_NaN();
};

class StakeCalculatorC {
 public:
  enum NotifyCodeT { NC_Calculated = 0, NC_SettingsChanged = 1 };

  enum OrientationModeT {
    OM_AtStation = 0,
    OM_Station = 1,
    OM_North = 2,
    OM_Point = 3,
    OM_Alignment = 4,
    OM_Arrow = 5,
    OM_Sun = 6
  };

  void SetOrientationMode(int);
  int GetOrientationMode() const;
  // the name is shown beside the reference direction
  void SetOrientationPoint(const GMP::Point3DC&, const StringC& name);
  // lines and arcs; false for an empty or zero-length one, old one kept. use: along and across are counted
  // from it
  bool SetAlignment(const GMP::SegmentC&, bool use = true);
  void SetStation(const GMP::Point3DC&);
  void SetHeading(double);
  void ClearHeading();
  void SetReverse(bool);
  void SetPolar(bool);
  void SetBullsEye(bool);
  void SetPositionCheck(int mode /*0 off, 1 distance, 2 along and across*/, double limit1, double limit2);
  void SetHeightCheck(bool, double limit1, double limit2);  // in either order: road code passes (+0.02, -0.02)
  void SetAlongAcross(double along, double across);         // 10000.0 stands for "unknown"
  void SetTarget(const GMP::Point3DC&, bool valid);         // design position
  void SetCurrent(const GMP::Point3DC&, bool valid);
  bool GetCurrent(GMP::Point3DC&) const;
  // SetTarget, SetCurrent, Update
  void Calculate(const SDI::PositionC& design, const SDI::PositionC& measured);
  const StakeCalcResultC& GetResults() const;
  void SetResults(const StakeCalcResultC&);
  void Update();
  OBS::SubjectC& GetSubject();
  // what the navigation view draws
  bool GetTarget(GMP::Point3DC&) const;
  double GetReferenceAzimuth() const;
  const StringC& GetReferenceName() const;
  bool IsPolar() const;
  bool IsBullsEye() const;

  // a value that equals its limit is within; a missing one unchecked
  enum VerdictT { CV_Unchecked, CV_Within, CV_Beyond };

  VerdictT CheckPosition() const;
  VerdictT CheckHeight() const;
  StakeCalculatorC();
  ~StakeCalculatorC();

 private:
  friend class GSV::MapStateC;
  void Compute();
  double FindReference(double aim) const;
  void Changed(bool setting = false);
  StakeCalcResultC m_results;
  OBS::SubjectC m_subject;
  std::function<void()> m_repaint;
  bool m_stale = false, m_settingsChanged = false;
  int m_orientation = OM_North, m_positionCheck = 0;
  bool m_reverse = false, m_polar = false, m_bullsEye = false, m_heightCheck = false;
  double m_positionLimit1 = 0, m_positionLimit2 = 0, m_heightLow = 0, m_heightHigh = 0, m_reference = 0;
  std::optional<double> m_heading;
  std::optional<std::pair<double, double>> m_alongAcross;
  std::optional<GMP::Point3DC> m_target, m_current, m_station, m_orientationPoint;
  StringC m_orientationName;
  Ptr<GMP::GeometryBaseC> m_alignment;
  bool m_useAlignment = false;
};
}

namespace MAT {
// Where the sun stands now, seen from a place in the local grid: azimuth in the grid, good to some hundredths of a
// degree. False: the place can't be converted.
bool CalcSunAzimuth(const GMP::Point3DC& place, double& azimuth);

// azimuth: along the line that the section cuts
struct StationParamS {
  int view;
  double originE, originN, azimuth, heightOffset;
};

// 0: done
int CalcStationTps(const SDI::PositionC& target, double targetHeight, const StationParamS&, SDI::PositionC& station);
bool CalcStationGps(const SDI::PositionC& antenna, const StationParamS&, SDI::PositionC& station);
}
