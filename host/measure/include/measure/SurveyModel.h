#pragma once
#include "base/Std.h"
#include "gui/Model.h"
#include "job/Application.h"
#include "job/Points.h"
#include "measure/Sensor.h"

namespace ABL {
class MeasResultsC;

// GetSubject() of the model sends (event, argument)
class PointIdModelC : public GUI::ModelC {
 public:
  virtual const StringC& GetPointId() const;
  // true: generator continues from it; false: a proposal. Notifies SE_PointId
  virtual void SetPointId(const StringC& id, bool bByUser = true);
  // 0 running, 1 individual (next id), 4 fixed by the caller
  int GetPointIdMode() const;
  void SetPointIdMode(int);
  static constexpr int MAX_ID = 16;

 private:
  friend class IdGeneratorC;
  StringC m_pointId;
  bool m_idByUser = false;
  int m_pointIdMode = 0;
};

enum SurveyEventT : uint16_t {
  SE_PointId = 1,
  SE_MeasPosition = 2,
  SE_MeasData = 3,
  SE_MeasConfig = 4,
  SE_Setup = 5,
  SE_Code = 6,
  SE_CodeAttribute = 7,
  SE_Annotation = 8,
  SE_State = 9
};

enum OperationEventT : uint16_t { OE_Start = 1, OE_Success = 2, OE_Fail = 3, OE_Stop = 4 };

class SurveyModelC : public PointIdModelC {
 public:
  // options, read-or-write-back by callers
  // 0x2: the survey closes itself with EC_KEY_CONT after one stored point 0x2000: store without a code
  uint32_t GetOptions() const;
  void SetOptions(uint32_t);
  int GetMeasState() const;  // state of the measuring base that uses this model (1, 2, 3)
  // the code for the next point; consumed by the store, kept afterwards
  // null = none
  virtual ODM::DbCodeDescriptorRefC GetCode() const;
  virtual void SetCode(const ODM::DbCodeDescriptorRefC&);
  // chosen by two digits; SE_Code
  virtual ODM::DbCodeDescriptorRefC GetQuickCode() const;
  void SetQuickCode(const ODM::DbCodeDescriptorRefC&);
  StringC GetCodeText() const;
  void SetCodeText(const StringC&);
  void SetPointCodes(const std::vector<ODM::DbCodeDescriptorRefC>&);  // TagPicker
  ODM::DbVariantC GetCodeAttributeValue(uint32_t i) const;
  void SetCodeAttributeValue(uint32_t i, const ODM::DbVariantC&);
  // second argument: attribute index
  OBS::SubjectC& GetCodeSubject();
  OBS::SubjectC& GetAttributeSubject();
  // four annotations for the next point, index 0 to 3
  StringC GetAnnotation(int) const;
  void SetAnnotation(int, const StringC&);
  void EnableAnnotation(int, bool);
  uint32_t GetAnnotationFlags(int) const;
  void SetAnnotationFlags(int, uint32_t);
  OBS::SubjectC& GetAnnotationSubject();  // (index, 0)
  // role record that is linked to stored points ("measured", "staked", "Survey", "Event"); null until an app sets one
  ODM::DbPointResultC* GetPointResult();
  void SetPointResult(std::unique_ptr<ODM::DbPointResultC>);
  // 100: a DbCodeInstanceRefC to use as code
  virtual void OnMessage(int id, int arg, std::shared_ptr<BSS::TSK::MsgObjectI>);
  void HandleEmptyPointId();                         // message line plus focus to the point-id line
  ODM::DbTechnicalPointRefC GetStoredPoint() const;  // of the last store
  void Reset();                                      // forget measurement and position, keep id, code, settings
  // the model of the measuring base that was activated last; null when none is. The map draws its target and station
  // from here SE_MeasPosition and SE_Setup of whichever is active; (0, 0) when it changed
  static SurveyModelC* GetActive();
  static OBS::SubjectC& GetActiveSubject();

 protected:
  void NotifySurvey(SurveyEventT, int value = 0);  // this model's observers, and those of the active one

 private:
  friend class MeasResultsC;
  friend class MeasBaseC;
  virtual void ForgetMeasurement();
  uint32_t m_options = 0;
  int m_measState = 1;
  ODM::DbCodeDescriptorRefC m_code, m_quickCode;
  std::vector<ODM::DbCodeDescriptorRefC> m_furtherCodes;
  StringC m_codeText;
  // those that were set; the others have their code's defaults
  std::map<uint32_t, ODM::DbVariantC> m_attributes;

  struct NoteS {
    StringC text;
    bool enabled = true;
    uint32_t flags = 0;
  };

  std::array<NoteS, 4> m_notes;
  OBS::SubjectC m_codeSubject, m_attributeSubject, m_annotationSubject;
  std::unique_ptr<ODM::DbPointResultC> m_pointResult;
  ODM::DbTechnicalPointRefC m_storedPoint;
};

// SetPointId is overridden here by FreeStationRounds
class SurveyModelDelegatorC : public SurveyModelC {};

// no sensor: model for code lines
class CommonSurveyModelC : public SurveyModelDelegatorC {};

// reached by dynamic_cast from a model
class SurveyModelPositionI {
 public:
  virtual ~SurveyModelPositionI();
  virtual const SDI::PositionC& GetPosition() const = 0;  // current target; empty without a distance or fix
  virtual void SetPosition(const SDI::PositionC&) = 0;    // apps replace it before a store (offset points)
  virtual const SDI::PositionC& GetReferencePosition() const = 0;
  virtual void SetReferencePosition(const SDI::PositionC&) = 0;
  virtual OBS::SubjectC& GetPositionSubject() = 0;  // (SE_MeasPosition, handle) and only that event
};

// antenna as the current position used it
class GpsSurveyModelAccessorI {
 public:
  virtual ~GpsSurveyModelAccessorI();
  virtual SDI::AntennaC GetAntenna() const = 0;
};
}

namespace TBL {
class SurveyModelC : public ABL::SurveyModelDelegatorC, public ABL::SurveyModelPositionI {
 public:
  const SDI::PositionC& GetPosition() const override;
  void SetPosition(const SDI::PositionC&) override;
  const SDI::PositionC& GetReferencePosition() const override;
  void SetReferencePosition(const SDI::PositionC&) override;
  OBS::SubjectC& GetPositionSubject() override;
  SurveyModelC();  // reads settings and station in force
  bool HasMeasData() const;
  const TPI::MeasDataC& GetMeasData() const;
  // no notification: callers stamp and write back inside their observers
  void SetMeasData(const TPI::MeasDataC&);
  const TPI::MeasConfigC& GetMeasConfig() const;  // GetConfig() is the same
  // hook: a silent model passes false, false
  virtual void SetMeasConfig(const TPI::MeasConfigC&, bool bPersist, bool bActivate);
  // bPersist: also the user's survey settings; bActivate: in force now. Notifies SE_MeasConfig always
  const TPI::InstrumentSetupC& GetSetup() const;
  void SetSetup(const TPI::InstrumentSetupC&);
  // along, right, up; added to the position
  const SDI::TargetOffsetC& GetTargetOffset() const;
  void SetTargetOffset(const SDI::TargetOffsetC&);
  ODM::DbTPSMeasurementRefC GetStoredMeasurement() const;
  // bit 0: each store wants both faces
  int GetTwoFaceMode() const;
  void SetTwoFaceMode(int);
  void AddGenericResult(const ODM::DbGenericResultC&);  // stored with the next measurement
  OBS::SubjectC& GetReflectorSubject();                 // (id, type) of another reflector

 private:
  friend class ABL::MeasResultsC;
  friend class MeasurementC;

  // Where the telescope pointed when the measurement was taken over, and the station it was taken from.
  struct SightS {
    double hz, v;
    int face;
    TPI::InstrumentSetupC setup;
  };

  void ForgetMeasurement() override;
  void OnSetup(int, int);
  TPI::MeasDataC m_measData;
  std::optional<SightS> m_sight;
  TPI::MeasConfigC m_config;
  TPI::InstrumentSetupC m_setup;
  SDI::TargetOffsetC m_offset;
  SDI::PositionC m_position, m_reference;
  int m_twoFaceMode = 0;
  std::vector<ODM::DbGenericResultC> m_results;
  ODM::DbTPSMeasurementRefC m_storedMeasurement;
  OBS::SubjectC m_positionSubject, m_reflectorSubject;
  std::unique_ptr<OBS::ObserverC> m_onSetup;
};
}

namespace GBL {
class SurveyModelC : public ABL::SurveyModelDelegatorC,
                     public ABL::SurveyModelPositionI,
                     public ABL::GpsSurveyModelAccessorI {
 public:
  const SDI::PositionC& GetPosition() const override;
  void SetPosition(const SDI::PositionC&) override;
  const SDI::PositionC& GetReferencePosition() const override;
  void SetReferencePosition(const SDI::PositionC&) override;
  OBS::SubjectC& GetPositionSubject() override;
  SDI::AntennaC GetAntenna() const override;
  SurveyModelC();
  // total height = reading + type offset
  SDI::AntennaC GetAntennaSettings() const;
  void SetAntennaHeight(float reading);
  // time, satellites used and available, dilutions, reference id, measurement count
  const SDI::GPSMeasDataC& GetEpoch() const;
  bool IsFixed() const;  // phase solution: result kind 51 instead of 50

  struct EventC {
    uint16_t count;
    uint32_t towMs;
    uint16_t week;
    uint32_t subMs;
  };

  EventC GetEvent(int channel) const;
  void SetEvent(int channel, const EventC&);
  void EndSurvey();  // closing action: what was not stored is dropped
  // by the measuring base, with each position
  void SetEpoch(const SDI::GPSMeasDataC&);
  void SetAntenna(const SDI::AntennaC&);

 private:
  void ForgetMeasurement() override;
  SDI::PositionC m_position, m_reference;
  SDI::GPSMeasDataC m_epoch;
  SDI::AntennaC m_antenna;
  std::map<int, EventC> m_events;
  OBS::SubjectC m_positionSubject;
};
}
