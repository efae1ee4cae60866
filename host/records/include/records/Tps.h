/*
 * Carries total station data as plain values: a measurement, the station it was made from, the
 * corrections in force, the calibration and the instrument itself. Inline setters only store, so
 * related values such as slope and horizontal distance aren't brought into line with each other,
 * and validity or state bits have to be set separately. Enums are kept as int and cast on reading,
 * which preserves unknown numbers. Visit hands out the fields by reference in a fixed order, for
 * reading as well as filling.
 */
#pragma once
#include "base/Std.h"
#include "records/Position.h"

namespace SDI {
// What a total station measured to one target. Angles are radians, distances metres.
class TPSMeasDataC {
 public:
  // Faces 1 and 2 together make 3, the number of the mean, but these are values to compare and not
  // bits to test.
  enum FaceKindT : int { FK_None = 0, FK_Face1 = 1, FK_Face2 = 2, FK_Mean = 3 };

  enum EDMModeT : int {
    EM_None = 0,
    EM_Standard = 1,
    EM_Fast = 2,
    EM_Tracking = 3,
    EM_RapidTracking = 4,
    EM_Averaging = 5,
    EM_SyncTrack = 6,
    EM_Precise = 7
  };

  // Starts at 1, unlike the mode: "none" is 1 here, and 0 is not a kind. Testing the kind for
  // non-zero therefore doesn't tell whether there was a distance meter in use.
  enum EDMKindT : int {
    EK_None = 1,
    EK_IR = 2 /* reflector */,
    EK_RL = 3 /* reflectorless */,
    EK_LO = 4 /* long range */
  };

  enum ATRModeT : int { AM_Off = 0, AM_On = 1, AM_Lock = 2, AM_NotAvailable = 3 };

  enum HeightSourceT : int { DS_Null = 0, DS_UserSpecified = 3 };  // others kept as given

  // Each is a bit of its own and they are combined with |: 7 stands for both angles and a slope
  // distance, 39 for these and the offsets.
  enum {
    V_HzAngle = 1,
    V_VAngle = 2,
    V_SlopeDist = 4,
    V_HzDist = 8,
    V_HeightDiff = 16,
    V_Offsets = 32
  };  // validity bits

  // Names the modes one by one because their numbers aren't contiguous: 3, 4 and 6 track, while 5
  // between them averages and doesn't. A range test would take in 5 as well.
  static bool EDMIsInTrackingMode(EDMModeT mode) {
    return mode == EM_Tracking || mode == EM_RapidTracking || mode == EM_SyncTrack;
  }

  // Which values count: V_ bits. Setting a value doesn't change them
  unsigned GetValidFlags() const { return m_validFlags; }
  // Replaces the whole set. To add one value, combine it with the present flags: 3 | V_SlopeDist
  // gives 7, whereas passing V_SlopeDist alone would make both angles invalid.
  void SetValidFlags(unsigned v) { m_validFlags = v; }

  double GetHzAngle() const { return m_hzAngle; }
  void SetHzAngle(double v) { m_hzAngle = v; }

  double GetVAngle() const { return m_vAngle; }
  void SetVAngle(double v) { m_vAngle = v; }

  double GetSlopeDist() const { return m_slopeDist; }
  void SetSlopeDist(double v) { m_slopeDist = v; }

  // Stored on its own and not worked out from slope distance and vertical angle; it has its own
  // bit, so either distance may be valid without the other.
  double GetHorizontalDist() const { return m_horizontalDist; }
  void SetHorizontalDist(double v) { m_horizontalDist = v; }

  double GetHeightDiff() const { return m_heightDiff; }
  void SetHeightDiff(double v) { m_heightDiff = v; }

  // from the reflector to the point: away from the instrument, to the right, up
  double GetOffsetLength() const { return m_offsetLength; }
  // The three offsets share the one bit V_Offsets, so they count together or not at all. Give all
  // three before setting it, with 0 for a direction that has no offset.
  void SetOffsetLength(double v) { m_offsetLength = v; }

  double GetOffsetRight() const { return m_offsetRight; }
  void SetOffsetRight(double v) { m_offsetRight = v; }

  double GetOffsetUp() const { return m_offsetUp; }
  void SetOffsetUp(double v) { m_offsetUp = v; }

  // Kept as float while distances are double; a height of 1.3 widens to about 1.29999995, so
  // compare it with a tolerance or as float.
  float GetReflectorHeight() const { return m_reflectorHeight; }
  void SetReflectorHeight(float v) { m_reflectorHeight = v; }

  StringC GetReflectorName() const { return m_reflectorName; }
  void SetReflectorName(const StringC& v) { m_reflectorName = v; }

  double GetReflectorConstant() const { return m_reflectorConstant; }
  void SetReflectorConstant(double v) { m_reflectorConstant = v; }

  FaceKindT GetFaceKind() const { return FaceKindT(m_faceKind); }
  void SetFaceKind(int v) { m_faceKind = v; }

  EDMModeT GetEDMMode() const { return EDMModeT(m_edmMode); }
  void SetEDMMode(int v) { m_edmMode = v; }

  // The enum has int as its underlying type, so the cast is defined for any stored number, named
  // or not. A switch over it needs a default branch.
  EDMKindT GetEDMKind() const { return EDMKindT(m_edmKind); }
  void SetEDMKind(int v) { m_edmKind = v; }

  ATRModeT GetATRMode() const { return ATRModeT(m_atrMode); }
  void SetATRMode(int v) { m_atrMode = v; }

  double GetInclinationLength() const { return m_inclinationLength; }
  void SetInclinationLength(double v) { m_inclinationLength = v; }

  double GetInclinationCross() const { return m_inclinationCross; }
  void SetInclinationCross(double v) { m_inclinationCross = v; }

  // TPI::MeasErrorT, 1 = none
  int GetReturnCode() const { return m_returnCode; }
  void SetReturnCode(int v) { m_returnCode = v; }

  // how many distances the mean is made of
  int GetDistanceCount() const { return m_distanceCount; }
  void SetDistanceCount(int v) { m_distanceCount = v; }

  // in days, as in jobs
  double GetTime() const { return m_time; }
  void SetTime(double v) { m_time = v; }

  // the instrument's own clock
  uint32_t GetTimeStampMs() const { return m_timeStampMs; }
  void SetTimeStampMs(uint32_t v) { m_timeStampMs = v; }

  // This and the next three turn one bit into a bool. They look at the flags alone and not at the
  // number: a distance of 0 can be valid, and one of 50 invalid. Height difference and offsets
  // have no such method; test their bits in GetValidFlags.
  bool IsHorizontalAngleValid() const { return m_validFlags & V_HzAngle; }

  bool IsVerticalAngleValid() const { return m_validFlags & V_VAngle; }

  bool IsSlopeDistValid() const { return m_validFlags & V_SlopeDist; }

  bool IsHorizontalDistValid() const { return m_validFlags & V_HzDist; }

  double GetAzimuth() const;  // horizontal angle reduced to face I, 0 to 2 pi

  // The names are the keys under which a visitor sees the fields, and job columns are made from
  // them, so renaming or reordering has effects beyond this class. A new member has to be added
  // here too, or it is missing from storage, comparison and test texts.
  template <class V>
  void Visit(V& v) {
    // Invalid values are visited as well; the flags travel with them, so that a reader can tell
    // which ones count.
    v("valid_flags", m_validFlags);
    v("hz_angle", m_hzAngle);
    v("v_angle", m_vAngle);
    v("slope_dist", m_slopeDist);
    v("horizontal_dist", m_horizontalDist);
    v("height_diff", m_heightDiff);
    v("offset_length", m_offsetLength);
    v("offset_right", m_offsetRight);
    v("offset_up", m_offsetUp);
    // Describe writes 17 digits, so this float set to 1.3f appears as 1.2999999523162842 in its
    // text.
    v("reflector_height", m_reflectorHeight);
    v("reflector_name", m_reflectorName);
    v("reflector_constant", m_reflectorConstant);
    v("face", m_faceKind);
    v("edm_mode", m_edmMode);
    v("edm_kind", m_edmKind);
    v("atr_mode", m_atrMode);
    v("inclination_length", m_inclinationLength);
    v("inclination_cross", m_inclinationCross);
    v("return_code", m_returnCode);
    v("distance_count", m_distanceCount);
    v("meas_time", m_time);
    v("time_stamp_ms", m_timeStampMs);
  }

 private:
  // No bits at first: the zeros below are placeholders until the flags say otherwise.
  unsigned m_validFlags = 0;
  double m_hzAngle = 0, m_vAngle = 0, m_slopeDist = 0, m_horizontalDist = 0, m_heightDiff = 0, m_offsetLength = 0,
         m_offsetRight = 0, m_offsetUp = 0, m_reflectorConstant = 0, m_inclinationLength = 0, m_inclinationCross = 0,
         m_time = 0;
  float m_reflectorHeight = 0;
  StringC m_reflectorName;
  // Two defaults differ from 0 because their "none" is 1: the EDM kind and the return code.
  // Clearing the record to zeros would not give the same as a new one.
  int m_faceKind = 0, m_edmMode = 0, m_edmKind = EK_None, m_atrMode = 0, m_returnCode = 1, m_distanceCount = 0;
  uint32_t m_timeStampMs = 0;
};

// Where the point lies as seen from the reflector.
struct TargetOffsetC {
  // The same directions, in the same order, as offset length, right and up in TPSMeasDataC.
  double along = 0, right = 0, up = 0;
};

// A station: where the instrument stands, how high and how oriented. TPI's setup configuration brings it into force.
class TPSSetupDataC {
 public:
  // One state at a time, not bits. It only records the state: setting ISS_Active here does nothing
  // to an instrument.
  enum SetupStatusT : int { ISS_NullState = 0, ISS_Stored = 1, ISS_Active = 2 };

  // Starts at 1; a new station holds 0, which means that no method has been set.
  enum SetupMethodT : int {
    SM_KnownAzimuth = 1,
    SM_KnownBacksight = 2,
    SM_Resection = 3,
    SM_ResectionHelmert = 4,
    SM_HeightTransfer = 5,
    SM_LocalCoordinates = 6,
    SM_System = 7,
    SM_LocalResection = 8,
    SM_SetOrientation = 9
  };

  StringC GetStationId() const { return m_stationId; }
  void SetStationId(const StringC& v) { m_stationId = v; }

  // A height of 0 can be a real one, so it doesn't show by itself whether a height was given.
  float GetInstrumentHeight() const { return m_instrumentHeight; }
  void SetInstrumentHeight(float v) { m_instrumentHeight = v; }

  int GetInstrHeightSource() const { return m_instrHeightSource; }
  void SetInstrHeightSource(int v) { m_instrHeightSource = v; }

  // Held as given. Changing it doesn't touch measurements already taken or the sigma beside it,
  // which has to be set with it.
  double GetHzOrientationCorr() const { return m_hzOrientationCorr; }
  void SetHzOrientationCorr(double v) { m_hzOrientationCorr = v; }

  double GetStdDevOrientationCorr() const { return m_stdDevOrientationCorr; }
  void SetStdDevOrientationCorr(double v) { m_stdDevOrientationCorr = v; }

  double GetDeltaAngleRightCorr() const { return m_deltaAngleRightCorr; }
  void SetDeltaAngleRightCorr(double v) { m_deltaAngleRightCorr = v; }

  double GetDeltaAzimuthCorr() const { return m_deltaAzimuthCorr; }
  void SetDeltaAzimuthCorr(double v) { m_deltaAzimuthCorr = v; }

  SetupStatusT GetSetupStatus() const { return SetupStatusT(m_setupStatus); }
  void SetSetupStatus(int v) { m_setupStatus = v; }

  SetupMethodT GetSetupMethod() const { return SetupMethodT(m_setupMethod); }
  void SetSetupMethod(int v) { m_setupMethod = v; }

  unsigned GetStateFlags() const { return m_stateFlags; }
  // Overwrites all bits, the two for the centering accuracies included. Start from GetStateFlags
  // when only one is to change: 3 marks both accuracies as given, and passing 4 would withdraw
  // them.
  void SetStateFlags(unsigned v) { m_stateFlags = v; }

  double GetTime() const { return m_time; }
  void SetTime(double v) { m_time = v; }

  const PositionC& GetStationPosition() const { return m_stationPosition; }
  void SetStationPosition(const PositionC& v) { m_stationPosition = v; }

  // Lets a caller change the position in place, such as its class, without copying it out and
  // back. The reference points into this object and must not outlive it. A station that isn't
  // const takes this overload even when it is only read.
  PositionC& GetStationPosition() { return m_stationPosition; }

  // false: not given (state flags, bits 0 and 1)
  bool GetCenteringPosAcc(float&) const;

  // The bool has to be checked before the number is used, since an accuracy of 0 is not the same
  // as one not given.
  bool GetCenteringHgtAcc(float&) const;

  template <class V>
  void Visit(V& v) {
    v("station_id", m_stationId);
    v("instrument_height", m_instrumentHeight);
    v("height_source", m_instrHeightSource);
    v("orientation", m_hzOrientationCorr);
    v("orientation_sigma", m_stdDevOrientationCorr);
    v("delta_angle_right", m_deltaAngleRightCorr);
    v("delta_azimuth", m_deltaAzimuthCorr);
    v("setup_status", m_setupStatus);
    v("setup_method", m_setupMethod);
    // Comes with the centering values, which are visited whether or not they are given; without
    // these bits a 0 there would be ambiguous.
    v("state_flags", m_stateFlags);
    v("setup_time", m_time);
    v("centering_pos", m_centeringPos);
    v("centering_hgt", m_centeringHgt);
    // The same visitor goes on into the position, so its fields follow as fields of the station,
    // without a prefix. A name added in PositionC must therefore not repeat one used above.
    m_stationPosition.Visit(v);
  }

 private:
  StringC m_stationId;
  float m_instrumentHeight = 0;
  int m_instrHeightSource = 0, m_setupStatus = 0, m_setupMethod = 0;
  double m_hzOrientationCorr = 0, m_stdDevOrientationCorr = 0, m_deltaAngleRightCorr = 0, m_deltaAzimuthCorr = 0,
         m_time = 0;
  unsigned m_stateFlags = 0;
  // No setters: these two get their values through Visit, and whether they count is told by
  // m_stateFlags.
  float m_centeringPos = 0, m_centeringHgt = 0;
  PositionC m_stationPosition;
};

// Atmosphere and scale, as in force: what is switched off reads 0.
class TPSCorrectionDataC {
 public:
  double GetReferenceRadius() const { return m_referenceRadius; }
  void SetReferenceRadius(double v) { m_referenceRadius = v; }

  // of the station from the central meridian, and the scale there
  double GetMeridianOffset() const { return m_meridianOffset; }
  void SetMeridianOffset(double v) { m_meridianOffset = v; }

  // A factor, unlike the ppm values below. It is 0 in a new object, which means "off"; multiplying
  // a distance by it without a test would make the distance 0.
  double GetMeridianScale() const { return m_meridianScale; }
  void SetMeridianScale(double v) { m_meridianScale = v; }

  double GetDryTemperature() const { return m_dryTemperature; }
  void SetDryTemperature(double v) { m_dryTemperature = v; }

  double GetWetTemperature() const { return m_wetTemperature; }
  void SetWetTemperature(double v) { m_wetTemperature = v; }

  double GetPressure() const { return m_pressure; }
  void SetPressure(double v) { m_pressure = v; }

  double GetRefractionCoefficient() const { return m_refractionCoefficient; }
  void SetRefractionCoefficient(double v) { m_refractionCoefficient = v; }

  // Parts per million, so 1 ppm is 1 mm on a kilometre: 25 ppm change 1000 m by 0.025 m. The four
  // ppm values are held apart and no sum is formed here; setting temperature or pressure doesn't
  // recompute the atmospheric one.
  float GetPpmProjection() const { return m_ppmProjection; }
  void SetPpmProjection(float v) { m_ppmProjection = v; }

  float GetPpmHeight() const { return m_ppmHeight; }
  void SetPpmHeight(float v) { m_ppmHeight = v; }

  float GetPpmAtmospheric() const { return m_ppmAtmospheric; }
  void SetPpmAtmospheric(float v) { m_ppmAtmospheric = v; }

  float GetPpmIndividual() const { return m_ppmIndividual; }
  void SetPpmIndividual(float v) { m_ppmIndividual = v; }

  // Switched-off corrections are visited too, as 0, so the set of fields is the same for any
  // configuration.
  template <class V>
  void Visit(V& v) {
    v("reference_radius", m_referenceRadius);
    v("meridian_offset", m_meridianOffset);
    v("meridian_scale", m_meridianScale);
    v("dry_temperature", m_dryTemperature);
    v("wet_temperature", m_wetTemperature);
    v("pressure", m_pressure);
    v("refraction", m_refractionCoefficient);
    v("ppm_projection", m_ppmProjection);
    v("ppm_height", m_ppmHeight);
    v("ppm_atmospheric", m_ppmAtmospheric);
    v("ppm_individual", m_ppmIndividual);
  }

 private:
  double m_referenceRadius = 0, m_meridianOffset = 0, m_meridianScale = 0, m_dryTemperature = 0, m_wetTemperature = 0,
         m_pressure = 0, m_refractionCoefficient = 0;
  // All 0 at first, so a new object stands for no correction at all.
  float m_ppmProjection = 0, m_ppmHeight = 0, m_ppmAtmospheric = 0, m_ppmIndividual = 0;
};

// The errors of an instrument that its readings are corrected for.
class TPSCalibrationDataC {
 public:
  // Read only for callers, like the ATR and camera values: these six get their numbers through
  // Visit, while vertical index, collimation and tilting axis can also be set one by one.
  double GetCompensatorLength() const { return m_compensatorLength; }

  double GetCompensatorCross() const { return m_compensatorCross; }

  double GetVerticalIndex() const { return m_verticalIndex; }
  void SetVerticalIndex(double v) { m_verticalIndex = v; }

  double GetHzCollimation() const { return m_hzCollimation; }
  void SetHzCollimation(double v) { m_hzCollimation = v; }

  double GetTiltingAxis() const { return m_tiltingAxis; }
  void SetTiltingAxis(double v) { m_tiltingAxis = v; }

  double GetAtrHz() const { return m_atrHz; }

  double GetAtrV() const { return m_atrV; }

  double GetCameraHz() const { return m_cameraHz; }

  double GetCameraV() const { return m_cameraV; }

  // Besides copying a whole object, this is the way in for the values without setters, so leaving
  // one out here would keep it at 0.
  template <class V>
  void Visit(V& v) {
    v("compensator_length", m_compensatorLength);
    v("compensator_cross", m_compensatorCross);
    v("vertical_index", m_verticalIndex);
    v("hz_collimation", m_hzCollimation);
    v("tilting_axis", m_tiltingAxis);
    v("atr_hz", m_atrHz);
    v("atr_v", m_atrV);
    v("camera_hz", m_cameraHz);
    v("camera_v", m_cameraV);
  }

 private:
  double m_compensatorLength = 0, m_compensatorCross = 0, m_verticalIndex = 0, m_hzCollimation = 0, m_tiltingAxis = 0,
         m_atrHz = 0, m_atrV = 0, m_cameraHz = 0, m_cameraV = 0;
};

// Which instrument it is.
class InstrumentInfoC {
 public:
  // 1 TPS, 3 GNSS receiver, 6 GNSS smart antenna
  int GetKind() const { return m_kind; }
  // 1 and 3 are the same numbers as in PositionC::InstrumentGroupT, but 6 has no counterpart
  // there. A smart antenna's kind can't be passed on as an instrument group without mapping it.
  void SetKind(int v) { m_kind = v; }

  StringC GetName() const { return m_name; }
  void SetName(const StringC& v) { m_name = v; }

  StringC GetSerialNumber() const { return m_serialNumber; }
  void SetSerialNumber(const StringC& v) { m_serialNumber = v; }

  StringC GetFamily() const { return m_family; }
  void SetFamily(const StringC& v) { m_family = v; }

  StringC GetType() const { return m_type; }
  void SetType(const StringC& v) { m_type = v; }

  // "name" and "type" are plain keys; something that visits an instrument in line with other
  // values must keep them from clashing, as ScanC uses "name" too.
  template <class V>
  void Visit(V& v) {
    v("instrument_kind", m_kind);
    v("name", m_name);
    v("serial_number", m_serialNumber);
    v("family", m_family);
    v("type", m_type);
  }

 private:
  // 0 until set, which is none of the kinds.
  int m_kind = 0;
  StringC m_name, m_serialNumber, m_family, m_type;
};
}
