#pragma once
#include "base/Std.h"
#include "gui/Model.h"
#include "job/Application.h"
#include "job/Points.h"
#include "measure/Sensor.h"

namespace QVB {
struct AttributeT;
}

namespace ABL {
class MeasResultsC;

// The id of the next point. Observers of a survey model get (SurveyEventT, argument).
class PointIdModelC : public GUI::ModelC {
 public:
  static constexpr int MAX_ID = 16;

  virtual const StringC& GetPointId() const;
  // By the user: the following ids go on from it. Else it is a proposal.
  virtual void SetPointId(const StringC& id, bool bByUser = true);
  enum PointIdModeT { PI_Running = 0, PI_Individual = 1 /* for one point */, PI_ByCaller = 4 };
  int GetPointIdMode() const;
  void SetPointIdMode(int);

 private:
  friend class IdGeneratorC;
  friend class MeasBaseC;
  StringC m_pointId;
  bool m_idByUser = false, m_isProposed = false;  // proposed: by IdGeneratorC, which may take it back
  int m_pointIdMode = 0;
};

enum SurveyEventT : uint16_t {
  SE_PointId = 1,
  SE_MeasPosition = 2,  // argument: the measurement's handle
  SE_MeasData = 3,
  SE_MeasConfig = 4,
  SE_Setup = 5,
  SE_Code = 6,
  SE_CodeAttribute = 7,  // argument: its index
  SE_Annotation = 8,     // argument: its index
  SE_State = 9           // argument: the state of the measuring base
};

// What becomes of a distance, an aiming or a search.
enum OperationEventT : uint16_t { OE_Start = 1, OE_Success = 2, OE_Fail = 3, OE_Stop = 4 };

enum SurveyOptionT : uint32_t {
  SO_OnePoint = 0x2,  // the survey closes with EC_KEY_CONT after one point
  SO_NoCode = 0x2000  // no code is stored
};

// What a survey screen shows, and what the next store writes: id, code, annotations. The models of the two instruments
// add their measurement.
class SurveyModelC : public PointIdModelC {
 public:
  // ---- Code. The store writes it; it stays for the point after.

  // That of its name in the measuring job. Null: none, or the job has no such code.
  virtual ODM::DbCodeDescriptorRefC GetCode() const;
  virtual void SetCode(const ODM::DbCodeDescriptorRefC&);
  void TakeCode(const ODM::DbCodeInstanceRefC&);  // of something stored, with its values
  // Unless one was chosen since the last store: that one stays.
  void ProposeCode(const ODM::DbCodeDescriptorRefC&);
  void ProposeCodeOf(const ODM::DbTechnicalPointRefC&);  // which has it already, and need not get it again
  void ReleaseCode();  // another point comes than the one that it was chosen for: a proposal replaces it
  virtual ODM::DbCodeDescriptorRefC GetQuickCode() const;  // chosen by two digits
  void SetQuickCode(const ODM::DbCodeDescriptorRefC&);
  StringC GetCodeText() const;  // as typed; the job may not have it yet
  void SetCodeText(const StringC&);
  // By the order of the code's definitions. One that was not set has its last or default value.
  ODM::DbVariantC GetCodeAttributeValue(uint32_t i) const;
  void SetCodeAttributeValue(uint32_t i, const ODM::DbVariantC&);
  std::vector<QVB::AttributeT> GetCodeValues() const;       // all of them, in the same order
  void SetCodeValues(const std::vector<QVB::AttributeT>&);  // by their names: a newer code list may have another order
  void OnAttributeShown(const StringC& name);  // a point measured again keeps the values that nobody has seen or set
  bool IsAttributeSeen(const StringC& name) const;
  void KeepValuesForNextPoint();    // chosen where no page shows them: that one has them all, measured again or not
  OBS::SubjectC& GetCodeSubject();  // (SE_Code, 0)

  // ---- Four annotations, 0 to 3

  StringC GetAnnotation(int) const;
  void SetAnnotation(int, const StringC&);
  OBS::SubjectC& GetAnnotationSubject();  // (index, 0)

  // ---- Store

  uint32_t GetOptions() const;  // of SurveyOptionT
  void SetOptions(uint32_t);
  // The role in which points are stored ("measured", "staked"). Null until an app sets one.
  ODM::DbPointResultC* GetPointResult();
  void SetPointResult(std::unique_ptr<ODM::DbPointResultC>);
  ODM::DbTechnicalPointRefC GetStoredPoint() const;  // of the last store

  // ---- Screen

  int GetMeasState() const;   // of the measuring base that uses this model: 1, 2 or 3
  void HandleEmptyPointId();  // tells the user, and puts the focus there
  void Reset();               // forgets measurement and position; id, code and settings stay
  // 100: the message is an ODM::DbCodeInstanceRefC to take as code, with its values.
  virtual void OnMessage(int id, int arg, std::shared_ptr<BSS::TSK::MsgObjectI>);

  // The model of the screen that has the instrument; null when none has.
  static SurveyModelC* GetActive();
  // SE_MeasPosition and SE_Setup of whichever that is; (0, 0) when it is another one.
  static OBS::SubjectC& GetActiveSubject();

 protected:
  void NotifySurvey(SurveyEventT, int value = 0);  // also the observers of the active one, if this is it

 private:
  friend class MeasResultsC;
  friend class MeasBaseC;
  friend class CommonSurveyModelC;
  virtual void ForgetMeasurement();
  uint32_t m_options = 0;
  int m_measState = 1;
  struct CodeS {
    ODM::DbCodeDescriptorRefC code;
    StringC text;
    std::map<StringC, ODM::DbVariantC> values;  // by the names of its attributes
    std::set<StringC> seen;
    bool isForNextPoint = false;  // all count as seen
    enum { Kept, Chosen /* since the last store */, OfPoint } origin = Kept;
  } m_code;
  ODM::DbCodeDescriptorRefC m_quickCode;
  std::array<StringC, 4> m_notes;
  OBS::SubjectC m_codeSubject, m_annotationSubject;
  std::unique_ptr<ODM::DbPointResultC> m_pointResult;
  ODM::DbTechnicalPointRefC m_storedPoint;
};

// The base of all survey models; an app that numbers points its own way overrides SetPointId here.
class SurveyModelDelegatorC : public SurveyModelC {};

// Without an instrument, for code lines, whichever job they belong to.
class CommonSurveyModelC : public SurveyModelDelegatorC {
 public:
  ODM::DbCodeDescriptorRefC GetCode() const override;
};

// The position of the target, whichever instrument measures it. Found by dynamic_cast from a survey model.
class SurveyModelPositionI {
 public:
  virtual ~SurveyModelPositionI();
  virtual const SDI::PositionC& GetPosition() const = 0;  // empty without a distance or a fix
  // A store writes it: apps put the point here that they have computed from the measured one.
  virtual void SetPosition(const SDI::PositionC&) = 0;
  virtual const SDI::PositionC& GetReferencePosition() const = 0;
  virtual void SetReferencePosition(const SDI::PositionC&) = 0;
  virtual OBS::SubjectC& GetPositionSubject() = 0;  // (SE_MeasPosition, handle), nothing else
};

// The antenna with which the position was measured.
class GpsSurveyModelAccessorI {
 public:
  virtual ~GpsSurveyModelAccessorI();
  virtual SDI::AntennaC GetAntenna() const = 0;
};
}

namespace TBL {
// A survey with the total station. A new one has the settings and the station in force, and follows the station.
class SurveyModelC : public ABL::SurveyModelDelegatorC, public ABL::SurveyModelPositionI {
 public:
  SurveyModelC();

  // ---- Measurement and position

  bool HasMeasData() const;
  const TPI::MeasDataC& GetMeasData() const;
  // Tells nobody, so that observers can stamp it and write it back. TBL::MeasurementC::SetMeasData tells, and computes
  // the position.
  void SetMeasData(const TPI::MeasDataC&);
  const SDI::PositionC& GetPosition() const override;
  void SetPosition(const SDI::PositionC&) override;
  const SDI::PositionC& GetReferencePosition() const override;
  void SetReferencePosition(const SDI::PositionC&) override;
  OBS::SubjectC& GetPositionSubject() override;
  // Along, right, up from the reflector to the point; added to the position.
  const SDI::TargetOffsetC& GetTargetOffset() const;
  void SetTargetOffset(const SDI::TargetOffsetC&);

  // ---- Settings and station

  const TPI::MeasConfigC& GetMeasConfig() const;
  // bPersist: they become the user's settings for surveying. bActivate: in force now.
  virtual void SetMeasConfig(const TPI::MeasConfigC&, bool bPersist, bool bActivate);
  // By the user: from now on, and for a distance that is not stored yet.
  void SetReflectorHeight(float);
  void SetReflector(const StringC& name);
  OBS::SubjectC& GetReflectorSubject();  // (id, type) of another reflector
  const TPI::InstrumentSetupC& GetSetup() const;
  // From now on this survey reckons with a place and a height of its own, and nobody else does. The orientation stays
  // that of the circle.
  void SetSetup(const TPI::InstrumentSetupC&);

  // ---- Store

  // Bit 0: each point wants both faces.
  int GetTwoFaceMode() const;
  void SetTwoFaceMode(int);
  ODM::DbTPSMeasurementRefC GetStoredMeasurement() const;

 private:
  friend class ABL::MeasResultsC;
  friend class MeasurementC;

  // What the measurement was taken over with. It can be stored as long as all that is the same.
  struct SightS {
    double hz, v;  // of the telescope
    int face;
    TPI::InstrumentSetupC setup;
    std::array<double, 3> reduction;  // scale, air, refraction
    ODM::DbDatabaseInfoC job;         // empty: there was none
  };

  void ForgetMeasurement() override;
  void OnSetup(int, int);
  void CorrectDistance(TPI::MeasDataC reflector);
  TPI::MeasDataC m_measData;
  std::optional<SightS> m_sight;
  TPI::MeasConfigC m_config;
  TPI::InstrumentSetupC m_setup;
  bool m_isSetupOwn = false;
  SDI::TargetOffsetC m_offset;
  SDI::PositionC m_position, m_reference;
  int m_twoFaceMode = 0;
  ODM::DbTPSMeasurementRefC m_storedMeasurement;
  OBS::SubjectC m_positionSubject, m_reflectorSubject;
  std::unique_ptr<OBS::ObserverC> m_onSetup;
};
}

namespace GBL {
// A survey with the GNSS receiver.
class SurveyModelC : public ABL::SurveyModelDelegatorC,
                     public ABL::SurveyModelPositionI,
                     public ABL::GpsSurveyModelAccessorI {
 public:
  SurveyModelC();

  // ---- Position, and the epoch that it comes from. The measuring base sets both.

  const SDI::PositionC& GetPosition() const override;
  void SetPosition(const SDI::PositionC&) override;
  const SDI::PositionC& GetReferencePosition() const override;
  void SetReferencePosition(const SDI::PositionC&) override;
  OBS::SubjectC& GetPositionSubject() override;
  const SDI::GPSMeasDataC& GetEpoch() const;
  void SetEpoch(const SDI::GPSMeasDataC&);
  bool IsFixed() const;  // to the centimetre

  // ---- Antenna

  SDI::AntennaC GetAntenna() const override;  // of the position
  void SetAntenna(const SDI::AntennaC&);
  SDI::AntennaC GetAntennaSettings() const;  // of the next one; the height is the reading plus the type's offset
  void SetAntennaHeight(float reading);

  // ---- Pulses on the event inputs

  struct EventC {
    uint16_t count;
    uint32_t towMs;
    uint16_t week;
    uint32_t subMs;
  };

  EventC GetEvent(int channel) const;
  void SetEvent(int channel, const EventC&);

  void EndSurvey();  // what was not stored is dropped

 private:
  void ForgetMeasurement() override;
  SDI::PositionC m_position, m_reference;
  SDI::GPSMeasDataC m_epoch;
  SDI::AntennaC m_antenna;
  std::map<int, EventC> m_events;
  OBS::SubjectC m_positionSubject;
};
}
