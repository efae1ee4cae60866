#include "job/Points.h"

#include "Core.h"
#include "job/Codes.h"
#include "job/Measurement.h"
#include "job/Values.h"

namespace ODM {
// ---------------------------------------------------------------- DbAbstractPointC

void DbAbstractPointC::Visit(ColumnsC& v) { v("name", m_name); }

void DbAbstractPointC::SetPointId(const StringC& pointId) {
  Touch();
  if (DbDatabaseC* job = GetDatabase()) {
    const DbAbstractPointRefC other = job->FindPoint(pointId);
    if (!other.IsNull() && other.GetUniqueId() != GetUniqueId())
      throw DbErrorC(DbErrorC::EC_Constraint, ("There is a point of that name already: " + pointId.ToUtf8()).c_str());
    Touch();  // the look into the job wrote what had been changed before
  }
  m_name = pointId;
}

SetC<DbTechnicalPointC> DbAbstractPointC::GetTechnicalPoints() const { return {*this, "t.point=?1"}; }
SetC<DbCodeInstanceC> DbAbstractPointC::GetCodeInstances() const {
  return {*this, "t.owner_kind=1 AND (t.owner=?1 OR t.owner IN (SELECT id FROM tech_point WHERE point=?1))"};
}

// ---------------------------------------------------------------- DbTechnicalPointC

void DbTechnicalPointC::Visit(ColumnsC& v) {
  v.Link("point", m_point), v.Link("application", m_application);
  m_position.Visit(v);
  v("gps", m_gps);
  auto arc = PackNumbers(m_arcPoints);
  v("arc_points", arc);
  m_arcPoints = UnpackNumbers<uint32_t>(arc);
}

void DbTechnicalPointC::SetPosition(const SDI::PositionC& position) {
  Touch();
  const int coordinateClass = m_position.GetCoordinateClass();
  m_position = position;
  if (position.GetCoordinateClass() == SDI::PositionC::CC_Null) m_position.SetCoordinateClass(coordinateClass);
}
void DbTechnicalPointC::SetCoordinateClass(int coordinateClass) {
  Touch();
  m_position.SetCoordinateClass(coordinateClass);
}

VIREO_LINK(DbTechnicalPointC, AbstractPoint, DbAbstractPointC, m_point)
DbApplicationRefC DbTechnicalPointC::GetApplication() const { return Link<DbApplicationC>(m_application); }
void DbTechnicalPointC::SetApplication(const DbApplicationRefC& application) {
  SetLink(m_application, application);
  if (GetDatabase()) OnAdded();
}
void DbTechnicalPointC::OnAdded() { Mark(GetApplication(), DbApplicationC::AS_HasPoints); }

StringC DbTechnicalPointC::GetPointId() const {
  const DbAbstractPointRefC point = GetAbstractPoint();
  return point.IsNull() ? StringC() : point->GetPointId();
}

bool DbTechnicalPointC::GetGpsMeasData(SDI::GPSMeasDataC& data) const {
  if (m_gps.empty()) return false;
  FromBytes(m_gps, [&](ColumnsC& v) { data.Visit(v); });
  return true;
}
void DbTechnicalPointC::SetGpsMeasData(const SDI::GPSMeasDataC& data) {
  Touch();
  m_gps = ToBytes([copy = data](ColumnsC& v) mutable { copy.Visit(v); });
}

SetC<DbPointResultC> DbTechnicalPointC::GetPointResults() const { return {*this, "t.tech_point=?1"}; }
SetC<DbCodeInstanceC> DbTechnicalPointC::GetCodeInstances() const {
  return {*this, "t.owner_kind=1 AND t.owner IN (?1, (SELECT point FROM tech_point WHERE id=?1))"};
}

// ---------------------------------------------------------------- annotations

namespace {
constexpr const char* ANNOTATIONS[] = {"_an0", "_an1", "_an2", "_an3", "_an4"};
constexpr int ANNOTATION_COUNT = 5;
std::string GetMark(int index) { return ANNOTATIONS[index] + std::string("Computed"); }
}

int DbTechnicalPointGenResultAccessorC::Attach(const DbTechnicalPointRefC& point) {
  m_point = point;
  return m_point.IsValid() ? RARC_OK : RARC_NoPoint;
}

int DbTechnicalPointGenResultAccessorC::GetPointAnnotation(int index, StringC& text) const {
  if (!m_point.IsValid()) return RARC_NoPoint;
  if (index < 0 || index >= ANNOTATION_COUNT) return RARC_BadIndex;
  DbVariantC value;
  const DbGenericResultC* record = m_point->GetGenericResult();
  if (!record || !record->GetField(ANNOTATIONS[index], value)) return RARC_NoValue;
  text = value.GetString();
  return RARC_OK;
}

int DbTechnicalPointGenResultAccessorC::SetPointAnnotation(int index, const wchar_t* text) {
  if (!m_point.IsValid()) return RARC_NoPoint;
  if (index < 0 || index >= ANNOTATION_COUNT) return RARC_BadIndex;
  const bool isEmpty = !text || !*text;
  DbGenericResultC* record = m_point->GetGenericResult("", !isEmpty);
  if (!record) return RARC_OK;
  DbVariantC present;
  if (!isEmpty && record->GetField(ANNOTATIONS[index], present) && present.GetString() == StringC(text)) return RARC_OK;
  if (isEmpty)
    record->RemoveField(ANNOTATIONS[index]);
  else
    record->SetField(ANNOTATIONS[index], DbVariantC(StringC(text)));
  record->RemoveField(GetMark(index).c_str());
  return RARC_OK;
}

int DbTechnicalPointGenResultAccessorC::SetComputedAnnotation(int index, const wchar_t* text) {
  const int result = SetPointAnnotation(index, text);
  if (result == RARC_OK && text && *text)
    m_point->GetGenericResult("", true)->SetField(GetMark(index).c_str(), DbVariantC(true));
  return result;
}
bool DbTechnicalPointGenResultAccessorC::IsComputed(int index) const {
  DbVariantC value;
  const DbGenericResultC* record = m_point.IsValid() ? m_point->GetGenericResult() : nullptr;
  return record && index >= 0 && index < ANNOTATION_COUNT && record->GetField(GetMark(index).c_str(), value);
}

// ---------------------------------------------------------------- a measured point

namespace {
void AddCodes(DbDatabaseC& job, const DbAbstractPointRefC& point, const MeasuredPointS& m) {
  for (const DbCodeDescriptorRefC& code : m.codes) {
    if (code.IsNull()) continue;
    DbCodeInstanceC instance(code);
    instance.SetTime(m.time);
    instance.SetOwner(point);
    const DbCodeInstanceRefC stored = job.Add(instance);
    if (&code == &m.codes.front()) QVB::SetValues(stored, m.attributes);
  }
}
}

StoredPointS DbDatabaseC::StoreMeasuredPoint(const MeasuredPointS& m) {
  DbTransactionC guard(this);
  guard.Begin();
  StoredPointS stored;
  const auto fill = [this](auto& to, const auto& record, const auto& reserved) {
    using RecordT = std::decay_t<decltype(record)>;
    to = RefC<RecordT>(AddRecord(KIND_OF<RecordT>, &record, reserved.IsNull() ? 0 : reserved.GetUniqueId()));
  };

  DbAbstractPointRefC point = FindPoint(m.pointId);
  if (point.IsNull()) {
    DbAbstractPointC record;
    record.SetTime(m.time);
    record.SetPointId(m.pointId);
    point = Add(record);
  }
  DbTechnicalPointC technical;
  technical.SetTime(m.time);
  technical.SetPosition(m.position);
  technical.SetAbstractPoint(point);
  technical.SetApplication(m.application);
  if (m.gps) technical.SetGpsMeasData(*m.gps);
  fill(stored.point, technical, m.reserved.point);

  if (m.tps) {
    DbTPSMeasurementC measurement;
    measurement.SetTime(m.time);
    measurement.SetMeasData(*m.tps);
    measurement.SetInstrumentSetup(m.setup);
    measurement.SetCorrection(m.correction);
    measurement.SetCalibration(m.calibration);
    measurement.SetApplication(m.application);
    measurement.SetResultTechPoint(stored.point);
    measurement.SetMeasKind(m.measKind);
    fill(stored.measurement, measurement, m.reserved.measurement);
    for (const DbGenericResultC& record : m.measResults) stored.measurement->SetGenericResult(&record);
  }
  if (!m.role.empty()) {
    DbPointResultC result;
    result.SetTime(m.time);
    result.SetRoleName(m.role);
    result.SetSection(m.section);
    result.SetApplication(m.application);
    result.SetTechnicalPoint(stored.point);
    fill(stored.result, result, m.reserved.result);
  }
  AddCodes(*this, point, m);
  DbTechnicalPointGenResultAccessorC annotations(stored.point);
  for (size_t i = 0; i < m.annotations.size(); ++i)
    if (!m.annotations[i].IsEmpty()) annotations.SetPointAnnotation(int(i), m.annotations[i].c_str());
  guard.Commit();
  return stored;
}
}
