#pragma once
#include "base/Obs.h"
#include "base/Std.h"
#include "base/Zeta.h"
#include "records/Tps.h"

namespace ABL {
class LinkImageHandlerI;
}

namespace CFA {
enum CameraT { CT_Overview = 1, CT_Telescope = 2 };
}

// The total station.
//
// Angles are radians, distances metres. Every horizontal angle is a grid bearing: what the circle shows plus the
// orientation of the station in force, in [0, 2 pi), as read in the face it was measured in. In the second face the
// same direction reads Hz + pi and 2 pi - V. SDI::TPSMeasDataC::GetAzimuth() is the bearing in either face.
//
// So a bearing can be handed to whatever turns the telescope. To make the direction that reads H read A, the
// orientation grows by A - H.
namespace TPI {
using MeasDataC = SDI::TPSMeasDataC;

enum MeasErrorT {
  ME_Unknown = 0,
  ME_Void = 1,  // no error
  ME_AbortedOrOccupied = 2,

  // ---- Distance
  ME_EDMGeneral = 3,
  ME_EDMDistRangeExceeded = 4,
  ME_EDMEcho = 5,
  ME_EDMMeasTimeExceeded = 6,
  ME_EDMSignalTooWeak = 7,
  ME_EDMMultiTarget = 8,
  ME_EDMFluctuation = 9,
  ME_EDMDistOutOfTol = 10,
  ME_EDMNoiseTooStrong = 11,
  ME_EDMRatioSignalNoise = 12,
  ME_EDMSignalTooStrong = 13,
  ME_EDMNoPreciseMeasPossible = 30,
  ME_EDMDistNotAllowed = 31,
  ME_EDMDistanceTooShort = 32,

  // ---- Angles
  ME_AngleGeneral = 14,
  ME_InclineOutOfRange = 15,  // not level
  ME_InclineMeasFail = 16,

  // ---- Aiming at a prism, and following it
  ME_ATRGeneral = 17,
  ME_ATRNoPrismFoundSmallRange = 18,  // where the telescope points
  ME_ATRNoPrismFoundWideRange = 19,   // by a search
  ME_ATRAccuracyExceeded = 20,
  ME_ATRBackgroundTooBright = 26,
  ME_LossOfLock = 21,
  ME_LockedInAfterLossOfLock = 22,  // told like an error: the prism is found again
  ME_LockingIn = 33,

  // ---- Turning
  ME_MOTPositGeneral = 23,
  ME_MOTPositNotAchieved = 24,
  ME_MotorStopReached = 25,
  ME_MOTSideCoverError = 27
};

// What a total station can do. Without it apps hide the keys and lines that need it.
enum CapabilityT : uint32_t {
  CAP_Distance = 0x2,
  CAP_Motors = 0x8,   // changes the face and turns to a direction
  CAP_Aiming = 0x10,  // finds the centre of a prism
  CAP_Lock = 0x20,    // follows a prism
  CAP_LaserPointer = 0x200,
  CAP_Search = 0x800,        // for prisms out of sight
  CAP_PreciseMode = 0x1000,  // SDI::TPSMeasDataC::EM_Precise
  CAP_SearchAfterAiming = 0x10000,
  CAP_LowVisibility = 0x100000,  // as a tick, not a choice
  CAP_Scanner = 0x1000000,
  CAP_OwnHeight = 0x4000000,  // measures the height in which it stands
};

// Which instrument it is. The classes from here on are copies: Get() fills one from the instrument, Activate() puts it
// in force. Both are false without an instrument.
class InstrumentInfoC : public SDI::InstrumentInfoC {
 public:
  bool Get();
  // 50 searches prisms in one band, 60 in several.
  bool GetTypeNumber(int&) const;
  uint32_t GetCapabilities() const;  // sum of CapabilityT
  bool IsRemote() const;             // reached by radio
  double GetTiltingAxisError() const;

 private:
  int m_typeNumber = 0;
  uint32_t m_capabilities = 0;
  double m_tiltingAxis = 0;
};

bool HasMotors();  // of the instrument that is connected

class ReflectorC {
 public:
  int GetId() const;
  void SetId(int);
  StringC GetName() const;
  void SetName(const StringC&);
  // 1 none, 2 round, 3 all round, 4 mini, 5 mini with constant 0, 6 mini all round, 7 foil, 8 the user's own, 11 target
  // of scans
  int GetType() const;
  void SetType(int);
  bool IsNone() const;
  double GetConstant() const;
  void SetConstant(double);
  bool operator==(const ReflectorC&) const;

 private:
  int m_id = 0, m_type = 2;
  StringC m_name;
  double m_constant = 0;
};

// How distances are measured, and to what. A new object holds defaults, not the instrument's settings.
class MeasConfigC {
 public:
  bool Get();
  bool Activate() const;  // ends a lock or a tracking that no longer fits
  bool operator==(const MeasConfigC&) const;

  // ---- Distance. The values are SDI::TPSMeasDataC::EDMKindT and EDMModeT; false: the instrument cannot do that.

  int GetEDMKind() const;
  // To surfaces: aiming goes off, and the reflector is "none". Back to prisms: the last one.
  bool SetEDMKind(int);
  int GetEDMMode() const;
  bool SetEDMMode(int);
  bool SetEdmModeTracking();  // the one that fits the aiming
  int GetDefaultMode(int kind) const;
  int GetAvgNumber() const;  // distances in a mean
  void SetAvgNumber(int);

  // ---- Aiming, SDI::TPSMeasDataC::ATRModeT. False: the instrument cannot, or there is no reflector.

  int GetATRMode() const;
  bool SetATRMode(int);
  int GetATRVisibility() const;  // 0 good, else poor
  void SetATRVisibility(int);
  int GetLowVisibility() const;  // the same on an instrument that has one tick for it
  bool SetLowVisibility(int);

  // ---- Reflector

  const ReflectorC& GetReflector() const;
  StringC GetReflectorName() const;
  bool SetReflector(const StringC& name);  // false, nothing changed: none has that name
  bool SetReflector(const ReflectorC&);
  const std::vector<ReflectorC>& GetReflectors() const;
  bool TakeOverReflectors(const MeasConfigC& from);  // those that this copy lacks; true when there were any
  // The pole keeps its height while distances go to surfaces, which have another one: zero, unless it is typed.
  float GetReflectorHeight() const;
  void SetReflectorHeight(float, int source = SDI::TPSMeasDataC::DS_UserSpecified);
  void TakeOverReflectorHeights(const MeasConfigC& from);  // both

 private:
  friend class InstrumentC;
  static std::vector<ReflectorC> FactoryReflectors();
  ReflectorC* Find(const StringC& name);
  void Choose(int id);
  std::vector<ReflectorC> m_reflectors = FactoryReflectors();
  int m_reflector = 1;
  int m_prism = 1, m_prismAiming = 1;  // come back after work without a reflector, or in long range
  int m_edmKind = 2, m_edmMode = 1, m_atrMode = 1, m_visibility = 0, m_lowVisibility = 0, m_avgNumber = 3,
      m_heightSource = 0;
  std::array<float, 2> m_heights{};  // of the pole, above a surface
  bool m_read = false;
};

// The station: where the instrument stands, how high, and how its circle is turned.
//
// An instrument that was never set up has a provisional one: 0/0/0, orientation 0, no id, status active. A copy that
// was kept brings the whole station back when it is put in force again.
class InstrumentSetupC : public SDI::TPSSetupDataC {
 public:
  static constexpr int MAX_POINT_ID_SIZE = 16;

  bool Get();
  // The survey models follow. Nothing is written to the job: TBL::STP::StationSetupC does both.
  bool Activate();
  // The instrument has no station any more: the provisional one is in force.
  bool Clear();
  StringC GetBacksightId() const;
  void SetBacksightId(const StringC&);
  // Measurements from both belong together: same point, height and orientation.
  bool IsSameStation(const InstrumentSetupC&) const;

 private:
  StringC m_backsightId;
};

// While one lives, stations come into force for the moment only: after a cut the instrument has the one from before.
class StationTrialC {
 public:
  StationTrialC();
  ~StationTrialC();
  StationTrialC(const StationTrialC&) = delete;
  StationTrialC& operator=(const StationTrialC&) = delete;
};

// Errors of the axes.
class CalibrationC : public SDI::TPSCalibrationDataC {
 public:
  bool Get();
};

// What turns a measured distance into one of the grid: air, refraction, scale. The record's values read 0 while they
// are switched off, so that the geometry can take them as they are.
class CorrectionsC : public SDI::TPSCorrectionDataC {
 public:
  bool Get();
  bool Activate() const;

  enum FlagT { CF_SeaLevel = 1, CF_Refraction = 2, CF_Projection = 4, CF_Individual = 8 };

  void UpdateFlags(int set, int clear);
  bool IsOn(FlagT) const;

  bool IsRefractionOn() const { return IsOn(CF_Refraction); }

  void SetScaleFactor(double);  // the individual one
  // What is on of sea level and projection gets the value of the station in force. A new station does it by itself.
  void ReduceAtStation();
  // Of the other one, how distances go into the grid. The air is the same for all who measure.
  void TakeOverScales(const CorrectionsC&);

  // With the corrections in force. On the ground the way to a target is longer or shorter than in the grid, so a sight
  // computed in the grid passes it by.
  static double ZenithOnGround(double gridZenith);

  static double ConvertPPMToScaleFactor(double ppm);
  static double ConvertScaleFactorToPPM(double factor);

 private:
  friend class InstrumentC;
  int m_flags = CF_Refraction;
  // the values of what is off
  float m_ppmHeight = 0, m_ppmProjection = 0, m_ppmIndividual = 0;
  double m_refraction = 0.13;
  bool m_read = false;
};

// Where prisms are looked for.
class PrismSearchConfigC {
 public:
  bool Get();
  bool Activate() const;

  // ---- Prisms that searches pass over

  struct RegionC {
    double hz, v, dist, tolHz, tolV, tolDist;
    StringC description;
  };

  std::map<uint32_t, RegionC>& GetRegions();  // a scan puts the prisms here that it has found, numbered from 1
  bool AreExclusionRegionsEnabled() const;
  void EnableExclusionRegions(bool);

  // ---- Working area. Ranges are whole widths; a distance of 0 is no limit.

  int GetWorkingAreaMode() const;
  void SetWorkingAreaMode(int);
  double GetWorkingAreaCenterHz() const;
  double GetWorkingAreaCenterV() const;
  double GetWorkingAreaRangeHz() const;
  double GetWorkingAreaRangeV() const;
  double GetWorkingAreaDistMin() const;
  double GetWorkingAreaDistMax() const;

  // ---- Window around the telescope's direction, 40 by 20 gon at first

  double GetSearchWindowRangeHz() const;
  void SetSearchWindowRangeHz(double);
  double GetSearchWindowRangeV() const;
  void SetSearchWindowRangeV(double);

  bool IsATRFovReductionEnabled() const;  // the aiming camera looks at a small field only
  void EnableATRFovReduction(bool);

 private:
  friend class InstrumentC;
  std::map<uint32_t, RegionC> m_regions;
  bool m_exclude = false, m_narrow = false, m_read = false;
  int m_areaMode = 0;
  double m_centreHz = 0, m_centreV = ZETA::PI / 2, m_rangeHz = ZETA::PI / 2, m_rangeV = ZETA::PI / 5, m_distMin = 0,
         m_distMax = 0;
  double m_windowHz = ZETA::PI / 5, m_windowV = ZETA::PI / 10;
};

// The connected total station.
//
// Every measurement has a handle: 0 is none, then 1, 2, ...; 65535 is followed by 1. The last 256 are kept. Screens
// take their measurement from TBL::SurveyModelC: the last handle may be anybody's.
class SensorC {
 public:
  static SensorC* Instance();
  bool IsConnected() const;
  bool IsBusy() const;  // it turns or measures, or a screen's list of steps is under way. A tracking alone is none

  // ---- Measurements

  uint16_t GetMeasHandleLast() const;  // a new one when a measurement begins, and when a turn or a search ends
  bool GetMeasurement(uint16_t handle, MeasDataC&) const;         // as it was finished
  bool GetMeasurementRunning(uint16_t handle, MeasDataC&) const;  // the last one; angles, tilt and time of now
  bool GetPosition(uint16_t handle, SDI::PositionC&) const;       // false without a station or a distance
  bool IsTrackDistance() const;                                   // distances keep coming
  void ResetDistance();                                           // the next store needs a new distance

  // ---- Telescope

  bool GetAngles(double& hz, double& v) const;
  int GetFace() const;  // 1 or 2
  // The same direction as the other face reads it, if it isn't that one. A vertical angle above pi is one of face 2.
  static void ConvertToFace(int face, double& hz, double& v);
  // The circle reads bearings: these differ only where a projection's convergence counts.
  static double AzimuthToHz(double azimuth);
  static double HzToAzimuth(double hz);
  bool MeasAngleOfAim(double& hz, double& correction);  // how far off the last fine aiming has stayed

  // ---- Lights: CPI::RC_OK, or RC_NOT_AVAILABLE

  int ActivateLaserPointer();
  int DeactivateLaserPointer();
  bool IsLaserPointerOn() const;
  int SetGuideLight(bool);
  bool IsGuideLightOn() const;

  // ---- Pictures and scans

  class CameraC* GetCamera();  // null without one

  // Around the telescope's axis, radians.
  struct ScanWindowS {
    double rangeHz, rangeV, step;
  };

  using ScanPointFn = std::function<bool(const SDI::CoordinatePointC&, uint16_t intensity, uint32_t rgb)>;
  // Points on surfaces, in the grid. The function ends the scan with false. False: no scanner, no station, or ended.
  bool Scan(const ScanWindowS&, const ScanPointFn&);

  // ---- Changes

  enum SubjectT {
    SU_Direction = 1,
    SU_Distance = 2,
    SU_TimeStamp = 3,
    SU_Settings = 4,
    SU_Station = 5,
    SU_Power = 6  // laser and lights, too
  };
  // Notifies (handle, flags). Flag 0x2000: the measurement has a new time stamp.
  OBS::SubjectC& GetSubject(int);
};

SensorC* Sensor();  // never null

// The distance as it is with the reflector of another measurement, and with its height. False: nothing changed. A
// distance to a surface takes nothing over from one to a prism, nor the other way round.
bool TakeOverReflector(MeasDataC& data, const MeasDataC& from, double instrumentHeight);

class CameraC {
 public:
  // What the camera sees now, 0xRRGGBB row by row. False: this one is missing.
  bool GetPicture(CFA::CameraT, int width, int height, std::vector<uint32_t>& rgb) const;
  // Its OnAutoLinkImage gets each picture before the record is written.
  void SetLinkImageHandler(std::unique_ptr<ABL::LinkImageHandlerI>);
  ABL::LinkImageHandlerI* GetLinkImageHandler() const;  // null without one

 private:
  std::shared_ptr<ABL::LinkImageHandlerI> m_handler;
};

// Pictures as files, row by row from the top. False: no picture there, or it cannot be written; the arguments stay.
// A PNG with its clear background, or a JPEG. Pixels are 0xAARRGGBB.
bool ReadPicture(const std::filesystem::path&, int& width, int& height, std::vector<uint32_t>& argb);
bool WritePng(const std::filesystem::path&, int width, int height, const std::vector<uint32_t>& argb);
bool WriteJpeg(const std::filesystem::path&, int width, int height, const std::vector<uint32_t>& rgb);
}
