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

namespace TPI {
using MeasDataC = SDI::TPSMeasDataC;

enum MeasErrorT {  // ME_Void: no error
  ME_Unknown = 0,
  ME_Void = 1,
  ME_AbortedOrOccupied = 2,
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
  ME_AngleGeneral = 14,
  ME_InclineOutOfRange = 15,
  ME_InclineMeasFail = 16,
  ME_ATRGeneral = 17,
  ME_ATRNoPrismFoundSmallRange = 18,
  ME_ATRNoPrismFoundWideRange = 19,
  ME_ATRAccuracyExceeded = 20,
  ME_LossOfLock = 21,
  ME_LockedInAfterLossOfLock = 22,
  ME_MOTPositGeneral = 23,
  ME_MOTPositNotAchieved = 24,
  ME_MotorStopReached = 25,
  ME_ATRBackgroundTooBright = 26,
  ME_MOTSideCoverError = 27,
  ME_EDMNoPreciseMeasPossible = 30,
  ME_EDMDistNotAllowed = 31,
  ME_EDMDistanceTooShort = 32,
  ME_LockingIn = 33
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

// filled by Get()
class InstrumentInfoC : public SDI::InstrumentInfoC {
 public:
  bool Get();  // false: no total station connected
  // 50 = searches prisms in one band, 60 = several. Always answers while connected: no look at the model
  // name
  bool GetTypeNumber(int&) const;
  // reached by a radio link; false in this host: PolarLiveFeed hides its link lines
  bool IsRemote() const;
  uint32_t GetCapabilities() const;    // sum of CapabilityT
  double GetTiltingAxisError() const;  // rad, used by PlumbRay

 private:
  int m_typeNumber = 0;
  uint32_t m_capabilities = 0;
  double m_tiltingAxis = 0;
};

// Metres
class ReflectorC {
 public:
  int GetId() const;
  StringC GetName() const;
  int GetType() const;
  double GetConstant() const;
  bool IsNone() const;
  void SetId(int);
  void SetName(const StringC&);
  void SetType(int);
  void SetConstant(double);
  bool operator==(const ReflectorC&) const;

 private:
  int m_id = 0, m_type = 2;
  StringC m_name;
  double m_constant = 0;
};

// copyable; a default object holds defaults, not the instrument's
class MeasConfigC {
 public:
  bool Get();             // copy what is in force; false without instrument
  bool Activate() const;  // put in force; ends lock or tracking that no longer fits; notifies subject 4
  // RL forces ATR off and the "none" reflector; IR/LO bring back the last prism
  int GetEDMKind() const;
  bool SetEDMKind(int);
  // false: instrument lacks the mode
  int GetEDMMode() const;
  bool SetEDMMode(int);
  bool SetEdmModeTracking();  // SyncTrack with lock, else Tracking
  int GetDefaultMode(int kind) const;
  // false without ATR, or for reflector "none"
  int GetATRMode() const;
  bool SetATRMode(int);
  // 0 good, 1 and more: low visibility
  int GetATRVisibility() const;
  void SetATRVisibility(int);
  int GetAvgNumber() const;
  void SetAvgNumber(int);
  bool SetLowVisibility(int);              // the "further setting" PlumbRay puts to 1
  const ReflectorC& GetReflector() const;  // the chosen one
  StringC GetReflectorName() const;
  bool SetReflector(const StringC& name);  // false and unchanged when no reflector has the name
  bool SetReflector(const ReflectorC&);
  const std::vector<ReflectorC>& GetReflectors() const;
  bool TakeOverReflectors(const MeasConfigC& from);  // adds the ones this copy lacks; true when any was added
  float GetReflectorHeight() const;
  void SetReflectorHeight(float, int source = 3);
  bool operator==(const MeasConfigC&) const;

 private:
  friend class InstrumentC;
  static std::vector<ReflectorC> FactoryReflectors();
  ReflectorC* Find(const StringC& name);
  void Choose(int id);
  // ids; the prism comes back after reflectorless work
  std::vector<ReflectorC> m_reflectors = FactoryReflectors();
  int m_reflector = 1, m_prism = 1;
  int m_edmKind = 2, m_edmMode = 1, m_atrMode = 1, m_visibility = 0, m_lowVisibility = 0, m_avgNumber = 3,
      m_heightSource = 0;
  float m_height = 0;
  bool m_read = false;
};

// the station in force
class InstrumentSetupC : public SDI::TPSSetupDataC {
 public:
  static constexpr int MAX_POINT_ID_SIZE = 16;
  // Activate: instrument, survey models and subject 5 learn it; no job record. A copy kept and activated
  // later brings the whole station back. An instrument never set up has a provisional one: 0/0/0,
  // orientation 0, no id, status active
  bool Get();
  bool Activate();
  StringC GetBacksightId() const;
  void SetBacksightId(const StringC&);
  void UpdateFlags(int set, int clear);
  // Measurements from both belong together: same point, height and orientation.
  bool IsSameStation(const InstrumentSetupC&) const;
  // values, status (ISS_NullState until read) and methods: SDI::TPSSetupDataC. Activate refuses a station in the null
  // state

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

// axis errors, for the job's instrument record
class CalibrationC : public SDI::TPSCalibrationDataC {
 public:
  bool Get();
};

// distance corrections; MAT takes them as they are
class CorrectionsC : public SDI::TPSCorrectionDataC {
 public:
  bool Get();
  bool Activate() const;
  enum FlagT { CF_SeaLevel = 1, CF_Refraction = 2, CF_Projection = 4, CF_Individual = 8 };

  // Refraction is on by default. The record's values and ppm terms read 0 while their flag is off.
  void UpdateFlags(int set, int clear);
  bool IsOn(FlagT) const;

  bool IsRefractionOn() const { return IsOn(CF_Refraction); }

  // What is on of sea level and projection gets the value of the station in force. A new station does it by itself.
  void ReduceAtStation();
  void SetScaleFactor(double);                        // = individual ppm
  static double ConvertPPMToScaleFactor(double ppm);  // 1 + ppm*1e-6
  static double ConvertScaleFactorToPPM(double f);

 private:
  friend class InstrumentC;
  // what the flags switch off
  int m_flags = 2;
  float m_ppmHeight = 0, m_ppmProjection = 0, m_ppmIndividual = 0;
  double m_refraction = 0.13;
  bool m_read = false;
};

class PrismSearchConfigC {
 public:
  // as MeasConfigC
  bool Get();
  bool Activate() const;

  struct RegionC {
    double hz, v, dist, tolHz, tolV, tolDist;
    StringC description;
  };

  std::map<uint32_t, RegionC>& GetRegions();  // a scan writes the prisms it found here, numbered from 1
  // search passes over prisms in regions
  bool AreExclusionRegionsEnabled() const;
  void EnableExclusionRegions(bool);
  int GetWorkingAreaMode() const;
  double GetWorkingAreaCenterHz() const;
  double GetWorkingAreaCenterV() const;
  double GetWorkingAreaRangeHz() const;
  double GetWorkingAreaRangeV() const;
  void SetWorkingAreaMode(int);
  void SetWorkingAreaCenterHz(double);
  void SetWorkingAreaCenterV(double);
  void SetWorkingAreaRangeHz(double);
  void SetWorkingAreaRangeV(double);
  // The window: 40 by 20 gon at first
  double GetWorkingAreaDistMin() const;
  double GetWorkingAreaDistMax() const;
  double GetSearchWindowRangeHz() const;
  double GetSearchWindowRangeV() const;
  void SetWorkingAreaDistMin(double);
  void SetWorkingAreaDistMax(double);
  void SetSearchWindowRangeHz(double);
  void SetSearchWindowRangeV(double);
  bool IsATRFovReductionEnabled() const;
  void EnableATRFovReduction(bool);

 private:
  friend class InstrumentC;
  std::map<uint32_t, RegionC> m_regions;
  bool m_exclude = false, m_narrow = false, m_read = false;
  int m_areaMode = 0;
  // 0: no limit
  double m_centreHz = 0, m_centreV = ZETA::PI / 2, m_rangeHz = ZETA::PI / 2, m_rangeV = ZETA::PI / 5, m_distMin = 0,
         m_distMax = 0;
  double m_windowHz = ZETA::PI / 5, m_windowV = ZETA::PI / 10;
};

class SensorC {
 public:
  static SensorC* Instance();
  bool IsConnected() const;
  // measurements are numbered: 16 bits, 0 = none, then 1, 2, ... (65535 is followed by 1); the last 256 are kept
  uint16_t GetMeasHandleLast() const;  // changes when a measurement begins and when a turn or search ends
  bool GetMeasurement(uint16_t h, MeasDataC& out) const;  // as finished
  // the last handle: with the angles of this moment
  bool GetMeasurementRunning(uint16_t h, MeasDataC& out) const;
  bool GetPosition(uint16_t h, SDI::PositionC& out) const;  // needs a setup and a distance
  // 1 or 2
  bool GetAngles(double& hz, double& v) const;
  int GetFace() const;
  static void ConvertToFace(int face, double& hz, double& v);  // v above pi marks a face II pair
  // the oriented circle reads grid bearings
  static double AzimuthToHz(double azimuth);
  static double HzToAzimuth(double hz);
  bool IsTrackDistance() const;                         // a continuous measurement runs
  void ResetDistance();                                 // forget the distance: the next store needs a new one
  bool MeasAngleOfAim(double& hz, double& correction);  // residual of the last fine aiming
  // CPI::RC_OK
  int ActivateLaserPointer();
  int DeactivateLaserPointer();
  bool IsLaserPointerOn() const;
  int SetGuideLight(bool);
  bool IsGuideLightOn() const;
  class CameraC* GetCamera();  // null without one; also called camera object, TPS imaging

  // about the telescope's axis, radians
  struct ScanWindowS {
    double rangeHz, rangeV, step;
  };

  // false stops
  using ScanPointFn = std::function<bool(const SDI::CoordinatePointC&, uint16_t intensity, uint32_t rgb)>;
  // points on surfaces, by the station in force; false: no scanner, no station, stopped
  bool Scan(const ScanWindowS&, const ScanPointFn&);
  // notifies (handle, flags); flags 0x2000: carries a new instrument time stamp
  OBS::SubjectC& GetSubject(int kind);
  // 1 every change of direction, 2 every measurement with a distance, 3 time stamp, 4 settings, 5 station, 6 laser,
  // lights, power
};

SensorC* Sensor();  // never null

class CameraC {
 public:
  // its OnAutoLinkImage gets each picture before the record is written
  void SetLinkImageHandler(std::unique_ptr<ABL::LinkImageHandlerI>);
  // what the camera sees now; false: this one is missing
  bool GetPicture(CFA::CameraT, int width, int height, std::vector<uint32_t>& rgb) const;
  ABL::LinkImageHandlerI* GetLinkImageHandler() const;  // null without one

 private:
  std::shared_ptr<ABL::LinkImageHandlerI> m_handler;
};
}
