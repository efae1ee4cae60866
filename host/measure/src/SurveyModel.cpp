#include "measure/SurveyModel.h"

#include "Instrument.h"
#include "MeasBase.h"
#include "Receiver.h"
#include "SurveyLines.h"
#include "Texts.h"
#include "base/HostTexts.h"
#include "gui/AppMgnt.h"
#include "gui/BaseDialog.h"
#include "gui/Message.h"
#include "job/Codes.h"
#include "job/Values.h"

namespace ABL {
ODM::DbCodeDescriptorRefC FindPointCode(ODM::DbDatabaseC& job, const StringC& name) {
  constexpr int pointCode = 3;
  for (const auto& code : ODM::DbCodeDescriptorExtentC(job).Select())
    if (code->GetCodeKind() == pointCode && code->GetName() == name) return code;
  return {};
}

const StringC& PointIdModelC::GetPointId() const { return m_pointId; }
void PointIdModelC::SetPointId(const StringC& id, bool bByUser) {
  m_pointId = id;
  m_idByUser = bByUser;
  m_isProposed = false;
  Notify(SE_PointId);
}
int PointIdModelC::GetPointIdMode() const { return m_pointIdMode; }
void PointIdModelC::SetPointIdMode(int mode) { m_pointIdMode = mode; }

uint32_t SurveyModelC::GetOptions() const { return m_options; }
void SurveyModelC::SetOptions(uint32_t options) { m_options = options; }
int SurveyModelC::GetMeasState() const { return m_measState; }

void SurveyModelC::NotifySurvey(SurveyEventT event, int value) {
  Notify(event, value);
  if (GetActive() == this && (event == SE_MeasPosition || event == SE_Setup)) GetActiveSubject().Notify(event, value);
}

// ---- code and annotations of the next point

ODM::DbCodeDescriptorRefC SurveyModelC::GetCode() const {
  const ODM::DbCodeDescriptorRefC& chosen = m_code.code;
  ODM::DbDatabaseC* job = GetMeasJob();
  const bool isOfJob = chosen.IsNull() || !job || (chosen.IsValid() && chosen->GetDatabase() == job);
  return isOfJob ? chosen : FindPointCode(*job, m_code.text);
}
ODM::DbCodeDescriptorRefC CommonSurveyModelC::GetCode() const { return m_code.code; }

// With its values of now, which the user sees: the code list gets others when a point of this code is edited.
void SurveyModelC::SetCode(const ODM::DbCodeDescriptorRefC& code) {
  if (!(GetCode() == code)) TPI::InstrumentC::Instance().NoteLate(TPI::InstrumentC::LATE_Code);
  m_code = {.code = code, .text = code.IsValid() ? code->GetName() : StringC(), .origin = CodeS::Chosen};
  for (const QVB::AttributeT& attribute : GetCodeValues()) m_code.values[attribute.name] = attribute.value;
  SetQuickCode(m_quickCode);  // tells it
}
void SurveyModelC::TakeCode(const ODM::DbCodeInstanceRefC& code) {
  SetCode(code->GetCodeDescriptor());
  std::vector<QVB::AttributeT> values;
  for (const auto& value : code->GetAttributeInstances()->Select())
    values.push_back({value->GetDescriptor()->GetName(), value->GetValue()});
  SetCodeValues(values);
}
void SurveyModelC::SetCodeValues(const std::vector<QVB::AttributeT>& values) {
  const auto known = GetCodeValues();
  for (const QVB::AttributeT& value : values) {
    const auto its = std::ranges::find(known, value.name, &QVB::AttributeT::name);
    SetCodeAttributeValue(uint32_t(its - known.begin()), value.value);
  }
}
void SurveyModelC::ProposeCode(const ODM::DbCodeDescriptorRefC& code) {
  if (m_code.origin == CodeS::Chosen) return;
  SetCode(code);
  m_code.origin = CodeS::Kept;
}
void SurveyModelC::ProposeCodeOf(const ODM::DbTechnicalPointRefC& point) {
  if (m_code.origin == CodeS::Chosen) return;
  ODM::DbCodeInstanceIteratorC codes;
  if (point.IsValid()) point->GetCodeInstances().Select(codes);
  codes.Last() ? TakeCode(codes.GetCurrent()) : SetCode({});
  m_code.origin = CodeS::OfPoint;
}
void SurveyModelC::ReleaseCode() {
  m_quickCode.Reset();
  if (m_code.origin == CodeS::Chosen) m_code.origin = CodeS::Kept;
}
ODM::DbCodeDescriptorRefC SurveyModelC::GetQuickCode() const { return m_quickCode; }
void SurveyModelC::SetQuickCode(const ODM::DbCodeDescriptorRefC& code) {
  m_quickCode = code;
  m_codeSubject.Notify(SE_Code);
  Notify(SE_Code);
}
StringC SurveyModelC::GetCodeText() const {
  const bool isMissing = !m_code.code.IsNull() && GetCode().IsNull();
  return isMissing ? StringC() : m_code.text;
}
void SurveyModelC::SetCodeText(const StringC& text) { m_code.text = text; }

std::vector<QVB::AttributeT> SurveyModelC::GetCodeValues() const {
  std::vector<QVB::AttributeT> values;
  const auto code = GetCode();
  if (!code.IsValid()) return values;
  for (const auto& attribute : code->GetAttributeDescriptors().Select()) {
    const bool hasLast = attribute->GetStatus() & ODM::DbCodeAttributeDescriptorC::CAS_HasLast;
    ODM::DbVariantC value = hasLast ? attribute->GetLastValue() : attribute->GetDefaultValue();
    if (const auto set = m_code.values.find(attribute->GetName()); set != m_code.values.end()) {
      const auto& [name, its] = *set;  // another job may have numbers there
      if (code == m_code.code || its.IsEmpty() || its.GetValueType() == attribute->GetValueType()) value = its;
    }
    values.push_back({attribute->GetName(), value});
  }
  return values;
}
ODM::DbVariantC SurveyModelC::GetCodeAttributeValue(uint32_t i) const {
  const auto values = GetCodeValues();
  return i < values.size() ? values[i].value : ODM::DbVariantC();
}
void SurveyModelC::SetCodeAttributeValue(uint32_t i, const ODM::DbVariantC& value) {
  const auto values = GetCodeValues();
  if (i >= values.size()) return;
  m_code.values[values[i].name] = value;
  m_code.seen.insert(values[i].name);
  m_code.origin = CodeS::Chosen;
  Notify(SE_CodeAttribute, int(i));
}
bool SurveyModelC::IsAttributeSeen(const StringC& name) const {
  return m_code.isForNextPoint || m_code.seen.contains(name);
}
void SurveyModelC::OnAttributeShown(const StringC& name) { m_code.seen.insert(name); }
void SurveyModelC::KeepValuesForNextPoint() { m_code.isForNextPoint = true; }
OBS::SubjectC& SurveyModelC::GetCodeSubject() { return m_codeSubject; }

StringC SurveyModelC::GetAnnotation(int i) const { return i >= 0 && i < 4 ? m_notes[i] : StringC(); }
void SurveyModelC::SetAnnotation(int i, const StringC& text) {
  if (!QTN_ASSERT(i >= 0 && i < 4)) return;
  m_notes[i] = text;
  m_annotationSubject.Notify(i);
  Notify(SE_Annotation, i);
}
OBS::SubjectC& SurveyModelC::GetAnnotationSubject() { return m_annotationSubject; }

ODM::DbPointResultC* SurveyModelC::GetPointResult() { return m_pointResult.get(); }
void SurveyModelC::SetPointResult(std::unique_ptr<ODM::DbPointResultC> result) { m_pointResult = std::move(result); }

void SurveyModelC::OnMessage(int id, int, std::shared_ptr<BSS::TSK::MsgObjectI> message) {
  const auto* code = dynamic_cast<BSS::TSK::MsgObjectT<ODM::DbCodeInstanceRefC>*>(message.get());
  if (id != 100 || !code || !code->IsValid()) return;
  const bool isFree = (*code)->GetCodeDescriptor()->GetCodeKind() == ODM::DbCodeDescriptorC::CK_Free;
  if (!isFree) TakeCode(*code);  // that one stands in the job by itself
}

namespace {
PointIdLineC* FindPointIdLine(GUI::WidgetC* widget) {
  for (; widget; widget = widget->GetNextSibling()) {
    if (auto* line = dynamic_cast<PointIdLineC*>(widget)) return line;
    if (auto* line = FindPointIdLine(widget->GetFirstChild())) return line;
  }
  return nullptr;
}
}

void SurveyModelC::HandleEmptyPointId() {
  GUI::BaseDialogC* dialog = GUI::AppMgntC::Instance()->GetCurrentDialog();
  PointIdLineC* line = dialog ? FindPointIdLine(dialog->GetFirstChild()) : nullptr;
  GUI::ShowInfo(Text(HOST_EnterValueFor, line ? line->GetCaption() : Text(HOST_PointId)));
  if (line) line->SetFocus();
}

ODM::DbTechnicalPointRefC SurveyModelC::GetStoredPoint() const { return m_storedPoint; }
void SurveyModelC::Reset() { ForgetMeasurement(); }
void SurveyModelC::ForgetMeasurement() {}

SurveyModelC* SurveyModelC::GetActive() {
  MeasBaseC* base = MeasBaseC::GetTop();
  return base ? base->GetModelOfBase() : nullptr;
}
OBS::SubjectC& SurveyModelC::GetActiveSubject() {
  static OBS::SubjectC* subject = new OBS::SubjectC;
  return *subject;
}

SurveyModelPositionI::~SurveyModelPositionI() = default;
GpsSurveyModelAccessorI::~GpsSurveyModelAccessorI() = default;
}

namespace TBL {
SurveyModelC::SurveyModelC() : m_onSetup(std::make_unique<OBS::ObserverC>(this, &SurveyModelC::OnSetup)) {
  m_config.Get();
  m_onSetup->Attach(TPI::Sensor()->GetSubject(TPI::SensorC::SU_Station));
  m_setup.Get();
}

void SurveyModelC::OnSetup(int, int) {
  TPI::InstrumentSetupC now;
  now.Get();
  if (m_isSetupOwn) {
    now.SetStationId(m_setup.GetStationId());
    now.SetStationPosition(m_setup.GetStationPosition());
    now.SetInstrumentHeight(m_setup.GetInstrumentHeight());
    now.SetInstrHeightSource(m_setup.GetInstrHeightSource());
  }
  m_setup = now;
  NotifySurvey(ABL::SE_Setup);
}

const SDI::PositionC& SurveyModelC::GetPosition() const { return m_position; }
void SurveyModelC::SetPosition(const SDI::PositionC& position) { m_position = position; }
const SDI::PositionC& SurveyModelC::GetReferencePosition() const { return m_reference; }
void SurveyModelC::SetReferencePosition(const SDI::PositionC& position) { m_reference = position; }
OBS::SubjectC& SurveyModelC::GetPositionSubject() { return m_positionSubject; }

bool SurveyModelC::HasMeasData() const { return m_measData.GetValidFlags() != 0; }
const TPI::MeasDataC& SurveyModelC::GetMeasData() const { return m_measData; }
void SurveyModelC::SetMeasData(const TPI::MeasDataC& data) { m_measData = data; }

const TPI::MeasConfigC& SurveyModelC::GetMeasConfig() const { return m_config; }
void SurveyModelC::SetMeasConfig(const TPI::MeasConfigC& config, bool bPersist, bool bActivate) {
  const int reflector = m_config.GetReflector().GetId();
  m_config = config;
  if (bActivate) config.Activate();
  if (bPersist) TPI::InstrumentC::Instance().KeepConfig(config);
  Notify(ABL::SE_MeasConfig);
  if (const TPI::ReflectorC& now = m_config.GetReflector(); now.GetId() != reflector)
    m_reflectorSubject.Notify(now.GetId(), now.GetType());
}

// Of height and reflector the other one stays as it was measured: an app in between may have had another.
void SurveyModelC::SetReflectorHeight(float height) {
  TPI::MeasConfigC config = m_config;
  config.SetReflectorHeight(height);
  SetMeasConfig(config, true, true);
  TPI::MeasDataC reflector = m_measData;
  reflector.SetReflectorHeight(height);
  CorrectDistance(reflector);
}
void SurveyModelC::SetReflector(const StringC& name) {
  TPI::MeasConfigC config = m_config;
  if (!config.SetReflector(name)) return;
  SetMeasConfig(config, true, true);
  TPI::MeasDataC reflector = m_measData;
  reflector.SetReflectorName(name);
  reflector.SetReflectorConstant(config.GetReflector().GetConstant());
  CorrectDistance(reflector);
}

void SurveyModelC::CorrectDistance(TPI::MeasDataC reflector) {
  reflector.SetEDMKind(m_config.GetEDMKind());
  if (!TPI::TakeOverReflector(m_measData, reflector, m_setup.GetInstrumentHeight())) return;
  m_position = {};
  TPI::ComputePosition(m_measData, m_setup, m_position);
  Notify(ABL::SE_MeasData);
  ABL::MeasBaseC::TellPosition(*this);
}

const TPI::InstrumentSetupC& SurveyModelC::GetSetup() const { return m_setup; }
void SurveyModelC::SetSetup(const TPI::InstrumentSetupC& setup) {
  m_setup = setup;
  m_isSetupOwn = true;
  NotifySurvey(ABL::SE_Setup);
}
const SDI::TargetOffsetC& SurveyModelC::GetTargetOffset() const { return m_offset; }
void SurveyModelC::SetTargetOffset(const SDI::TargetOffsetC& offset) { m_offset = offset; }
ODM::DbTPSMeasurementRefC SurveyModelC::GetStoredMeasurement() const { return m_storedMeasurement; }
int SurveyModelC::GetTwoFaceMode() const { return m_twoFaceMode; }
void SurveyModelC::SetTwoFaceMode(int mode) { m_twoFaceMode = mode; }
OBS::SubjectC& SurveyModelC::GetReflectorSubject() { return m_reflectorSubject; }

void SurveyModelC::ForgetMeasurement() {
  m_measData = {};
  m_position = {};
  Notify(ABL::SE_MeasData);
  ABL::MeasBaseC::TellPosition(*this);
}
}

namespace GBL {
SurveyModelC::SurveyModelC() : m_antenna(ReceiverC::Instance().Antenna()) {}

const SDI::PositionC& SurveyModelC::GetPosition() const { return m_position; }
void SurveyModelC::SetPosition(const SDI::PositionC& position) { m_position = position; }
const SDI::PositionC& SurveyModelC::GetReferencePosition() const { return m_reference; }
void SurveyModelC::SetReferencePosition(const SDI::PositionC& position) { m_reference = position; }
OBS::SubjectC& SurveyModelC::GetPositionSubject() { return m_positionSubject; }
SDI::AntennaC SurveyModelC::GetAntenna() const { return m_antenna; }
void SurveyModelC::SetAntenna(const SDI::AntennaC& antenna) { m_antenna = antenna; }

SDI::AntennaC SurveyModelC::GetAntennaSettings() const { return ReceiverC::Instance().Antenna(); }
void SurveyModelC::SetAntennaHeight(float reading) {
  ReceiverC::Instance().Antenna().reading = reading;
  ReceiverC::Instance().StoreAntenna();
  Notify(ABL::SE_MeasConfig);
}
const SDI::GPSMeasDataC& SurveyModelC::GetEpoch() const { return m_epoch; }
void SurveyModelC::SetEpoch(const SDI::GPSMeasDataC& epoch) { m_epoch = epoch; }
bool SurveyModelC::IsFixed() const { return GBL::IsFixed(m_epoch); }

SurveyModelC::EventC SurveyModelC::GetEvent(int channel) const {
  const auto it = m_events.find(channel);
  return it == m_events.end() ? EventC{} : it->second;
}
void SurveyModelC::SetEvent(int channel, const EventC& event) { m_events[channel] = event; }
void SurveyModelC::EndSurvey() { ForgetMeasurement(); }

void SurveyModelC::ForgetMeasurement() {
  m_position = {};
  ABL::MeasBaseC::TellPosition(*this);
}
}
