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

// The navigation view of a map: holds the calculator whose results it draws.
class NavigationViewManagerC {
 public:
  NavigationViewManagerC();
  ~NavigationViewManagerC();
  MAT::StakeCalculatorC* GetStakeCalculator();  // never null

 private:
  std::unique_ptr<MAT::StakeCalculatorC> m_calculator;
};
}

namespace MAT {
// The results of a guidance to a target: metres and radians, target minus measured position. For each value X there are
// GetX, HasX, SetX and ClearX; one that was neither computed nor set is NaN.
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
  VIREO_RESULT(DeltaHt)  // below zero cut, else fill
  VIREO_RESULT(MeasHeight)
  VIREO_RESULT(DeltaNorthing)
  VIREO_RESULT(DeltaEasting)
  VIREO_RESULT(Delta2D)
  VIREO_RESULT(Delta3D)
  VIREO_RESULT(DeltaLength)  // along the reference direction: above zero forward
  VIREO_RESULT(DeltaCross)   // across it: above zero to the right
  // Of the measured position: chainage on the alignment, offset to its right
  VIREO_RESULT(Along)
  VIREO_RESULT(Across)
  VIREO_RESULT(Chainage)
  VIREO_RESULT(Offset)
  VIREO_RESULT(HzAngle)  // from the measured position to the target, seen from the station
  // What the picture tells the user: forward and right, or in polar mode distance and turn to the right
  VIREO_RESULT(GoInOut)
  VIREO_RESULT(GoLeftRight)
  VIREO_RESULT(GoDistance)
  VIREO_RESULT(TurnLeftRight)
#undef VIREO_RESULT

 private:
  static constexpr double NONE = std::numeric_limits<double>::quiet_NaN();
};

// Computes where to go from the measured position to the target, for the navigation view and for whoever reads the
// results. Settings and positions count from the next Update on. GMP points: easting first.
class StakeCalculatorC {
 public:
  enum NotifyCodeT { NC_Calculated = 0, NC_SettingsChanged = 1 };

  StakeCalculatorC();
  ~StakeCalculatorC();

  // ---- Positions

  void SetTarget(const GMP::Point3DC&, bool valid);
  bool GetTarget(GMP::Point3DC&) const;
  void SetCurrent(const GMP::Point3DC&, bool valid);  // the measured one
  bool GetCurrent(GMP::Point3DC&) const;
  void SetStation(const GMP::Point3DC&);  // one without a place: none
  // What the picture calls the target. It is asked for whenever the picture is painted.
  void SetTargetName(std::function<StringC()>);
  StringC GetTargetName() const;
  // Chainage and offset that an app has computed, in place of those on the alignment. 10000.0 stands for "unknown".
  void SetAlongAcross(double along, double across);

  // ---- The reference direction, which points upwards in the picture

  enum OrientationModeT {
    OM_AtStation = 0,  // from the station to the measured position
    OM_Station = 1,    // to the station
    OM_North = 2,
    OM_Point = 3,      // to the orientation point
    OM_Alignment = 4,  // along the alignment
    OM_Arrow = 5,      // to the target
    OM_Sun = 6
  };

  void SetOrientationMode(int);  // OrientationModeT
  int GetOrientationMode() const;
  void SetOrientationPoint(const GMP::Point3DC&, const StringC& name);  // the name is shown beside the direction
  const StringC& GetReferenceName() const;
  // A line or an arc. use: chainage and offset are counted from it. False: it has no length, and the old one stays.
  bool SetAlignment(const GMP::SegmentC&, bool use = true);
  void SetHeading(double azimuth);  // of a compass; it counts before the modes from OM_North on
  void ClearHeading();
  void SetReverse(bool);  // the other way round
  double GetReferenceAzimuth() const;

  // ---- The picture

  void SetPolar(bool);
  void SetBullsEye(bool);  // a close-up near the target
  bool IsBullsEye() const;

  // ---- Limits. A value that equals its limit is within, a missing one is unchecked

  enum PositionCheckT { PC_Off = 0, PC_Distance = 1, PC_AlongAcross = 2 };
  enum VerdictT { CV_Unchecked, CV_Within, CV_Beyond };

  void SetPositionCheck(int mode, double limit1, double limit2);  // PositionCheckT; the second limit is that across
  VerdictT CheckPosition() const;
  void SetHeightCheck(bool, double limit1, double limit2);  // lowest and highest difference, in either order
  VerdictT CheckHeight() const;

  // ---- Results

  void Calculate(const SDI::PositionC& design, const SDI::PositionC& measured);  // SetTarget, SetCurrent, Update
  void Update();  // computes when something has changed, notifies, and repaints the map
  const StakeCalcResultC& GetResults() const;
  void SetResults(const StakeCalcResultC&);  // they stay until something changes
  OBS::SubjectC& GetSubject();               // NotifyCodeT

 private:
  friend class GSV::MapStateC;
  void Compute();
  double FindReference(const GMP::Point3DC& here, double aim) const;
  void Changed(bool setting = false);
  StakeCalcResultC m_results;
  OBS::SubjectC m_subject;
  std::function<void()> m_repaint;
  std::function<StringC()> m_targetName;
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

// Where the sun stands now, seen from a place in the local grid: azimuth in the grid, good to some hundredths of a
// degree. False: the place can't be converted.
bool CalcSunAzimuth(const GMP::Point3DC& place, double& azimuth);

// The frame of a view: its origin, and in sections the azimuth of the line that the section cuts.
struct StationParamS {
  int view;  // GSV::GeospatialViewTypeT
  double originE, originN, azimuth, heightOffset;
};

// The station in a view's frame. Total station: 0 is done, and a station without a height takes that of the target.
int CalcStationTps(const SDI::PositionC& target, double targetHeight, const StationParamS&, SDI::PositionC& station);
bool CalcStationGps(const SDI::PositionC& antenna, const StationParamS&, SDI::PositionC& station);
}
