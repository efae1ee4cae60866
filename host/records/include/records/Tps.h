#pragma once
#include "base/Std.h"
#include "records/Position.h"

namespace SDI {
class TPSMeasDataC {
 public:
  enum FaceKindT { FK_None=0, FK_Face1=1, FK_Face2=2, FK_Mean=3 };
  enum EDMModeT  { EM_None=0, EM_Standard=1, EM_Fast=2, EM_Tracking=3, EM_RapidTracking=4, EM_Averaging=5,
                   EM_SyncTrack=6, EM_Precise=7 };
  enum EDMKindT  { EK_None=1, EK_IR=2 /* reflector */, EK_RL=3 /* reflectorless */, EK_LO=4 /* long range */ };
  enum ATRModeT  { AM_Off=0, AM_On=1, AM_Lock=2, AM_NotAvailable=3 };
  enum HeightSourceT { DS_Null=0, DS_UserSpecified=3 };           // others kept as given
  enum { V_HzAngle=1, V_VAngle=2, V_SlopeDist=4, V_HzDist=8, V_HeightDiff=16, V_Offsets=32 };   // validity bits
  static bool EDMIsInTrackingMode(EDMModeT);   // 3, 4, 6

  unsigned GetValidFlags() const;  void SetValidFlags(unsigned);  // never changed by a value setter: apps set values and keep flags
  bool IsHorizontalAngleValid() const, IsVerticalAngleValid() const, IsSlopeDistValid() const, IsHorizontalDistValid() const;
  double GetHzAngle() const, GetVAngle() const, GetSlopeDist() const, GetHorizontalDist() const, GetHeightDiff() const;
  void SetHzAngle(double);  void SetVAngle(double);  void SetSlopeDist(double);  void SetHorizontalDist(double);  void SetHeightDiff(double);
  double GetOffsetLength() const, GetOffsetRight() const, GetOffsetUp() const;  // Along, cross, height
  void SetOffsetLength(double);  void SetOffsetRight(double);  void SetOffsetUp(double);
  float  GetReflectorHeight() const;  StringC GetReflectorName() const;  double GetReflectorConstant() const;
  void SetReflectorHeight(float);  void SetReflectorName(const StringC&);  void SetReflectorConstant(double);
  FaceKindT GetFaceKind() const;  EDMModeT GetEDMMode() const;  EDMKindT GetEDMKind() const;  ATRModeT GetATRMode() const;
  void SetFaceKind(int);  void SetEDMMode(int);  void SetEDMKind(int);  void SetATRMode(int);
  double GetInclinationLength() const, GetInclinationCross() const;
  void SetInclinationLength(double);  void SetInclinationCross(double);
  double GetAzimuth() const;                   // horizontal angle reduced to face I
  int    GetReturnCode() const;  int GetDistanceCount() const;  // TPI::MeasErrorT, 1 = none; distances in the mean
  void SetReturnCode(int);  void SetDistanceCount(int);
  double GetTime() const;  uint32_t GetTimeStampMs() const;  // Job time; the instrument's own clock
  void SetTime(double);  void SetTimeStampMs(uint32_t);
};
struct TargetOffsetC { double along = 0, right = 0, up = 0; };   // of the point from the reflector

class TPSSetupDataC {  // A station; TPI's setup configuration adds Get() and Activate() to it
 public:
  enum SetupStatusT { ISS_NullState=0, ISS_Stored=1, ISS_Active=2 };
  enum SetupMethodT { SM_KnownAzimuth=1, SM_KnownBacksight=2, SM_Resection=3, SM_ResectionHelmert=4, SM_HeightTransfer=5,
                      SM_LocalCoordinates=6, SM_System=7, SM_LocalResection=8, SM_SetOrientation=9 };
  StringC GetStationId() const;
  void SetStationId(const StringC&);
  const PositionC& GetStationPosition() const;  PositionC& GetStationPosition();
  void SetStationPosition(const PositionC&);
  float  GetInstrumentHeight() const;           int GetInstrHeightSource() const;
  void SetInstrumentHeight(float);  void SetInstrHeightSource(int);
  double GetHzOrientationCorr() const, GetStdDevOrientationCorr() const;
  void SetHzOrientationCorr(double);  void SetStdDevOrientationCorr(double);
  double GetDeltaAngleRightCorr() const, GetDeltaAzimuthCorr() const;
  void SetDeltaAngleRightCorr(double);  void SetDeltaAzimuthCorr(double);
  bool   GetCenteringPosAcc(float&) const;  bool GetCenteringHgtAcc(float&) const;  // false: not given (flag bits 0 and 1)
  void SetCenteringPosAcc(float);  void SetCenteringHgtAcc(float);
  SetupStatusT GetSetupStatus() const;  SetupMethodT GetSetupMethod() const;  unsigned GetStateFlags() const;
  void SetSetupStatus(int);  void SetSetupMethod(int);  void SetStateFlags(unsigned);
  double GetTime() const;
  void SetTime(double);
};
class TPSCorrectionDataC {  // As in force: what is switched off reads 0
 public:
  double GetReferenceRadius() const, GetMeridianOffset() const, GetMeridianScale() const;      // of the central meridian
  void SetReferenceRadius(double);  void SetMeridianOffset(double);  void SetMeridianScale(double);
  double GetDryTemperature() const, GetWetTemperature() const, GetPressure() const, GetRefractionCoefficient() const;
  void SetDryTemperature(double);  void SetWetTemperature(double);  void SetPressure(double);  void SetRefractionCoefficient(double);
  float  GetPpmProjection() const, GetPpmHeight() const, GetPpmAtmospheric() const, GetPpmIndividual() const;
  void SetPpmProjection(float);  void SetPpmHeight(float);  void SetPpmAtmospheric(float);  void SetPpmIndividual(float);
};
class TPSCalibrationDataC { public:
  double GetCompensatorLength() const, GetCompensatorCross() const, GetVerticalIndex() const, GetHzCollimation() const, GetTiltingAxis() const;
  void SetCompensatorLength(double);  void SetCompensatorCross(double);  void SetVerticalIndex(double);  void SetHzCollimation(double);
  void SetTiltingAxis(double);
  double GetAtrHz() const, GetAtrV() const, GetCameraHz() const, GetCameraV() const;
  void SetAtrHz(double);  void SetAtrV(double);  void SetCameraHz(double);  void SetCameraV(double);
};
class InstrumentInfoC { public:  // 1 TPS, 3 GNSS receiver, 6 GNSS smart antenna
  int GetKind() const;  StringC GetName() const, GetSerialNumber() const, GetFamily() const, GetType() const;
  void SetKind(int);  void SetName(const StringC&);  void SetSerialNumber(const StringC&);  void SetFamily(const StringC&);
  void SetType(const StringC&);
};
}
