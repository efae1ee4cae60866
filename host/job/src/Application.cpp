#include "job/Application.h"

#include "Core.h"
#include "job/Features.h"
#include "job/Measurement.h"
#include "job/Points.h"

namespace ODM {
// ---------------------------------------------------------------- DbApplicationC

DbApplicationC::DbApplicationC(const wchar_t* name, int kind, uint32_t applType, uint32_t version)
    : m_name(name), m_kind(kind), m_applType(applType), m_version(version) {}

void DbApplicationC::Visit(ColumnsC& v) {
  v("name", m_name), v("kind", m_kind), v("appl_type", m_applType), v("version", m_version);
  v.Link("instrument", m_instrument), v.Link("setup", m_setup), v("source", m_source);
}
VIREO_LINK(DbApplicationC, Instrument, DbInstrumentC, m_instrument)
VIREO_LINK(DbApplicationC, InstrumentSetup, DbTPSInstrumentSetupC, m_setup)

DbGenericResultC* DbApplicationC::GetSettings(bool create) { return NamedRecord(PL_Settings, "", create); }
DbGenericResultC* DbApplicationC::GetResults(bool create) {
  if (create && !(GetStatus() & AS_HasResults)) SetStatus(AS_HasResults);
  return NamedRecord(PL_Results, "", create);
}
void DbApplicationC::SetResults(const DbGenericResultC* record) {
  SetStatus(record ? AS_HasResults : 0, record ? 0 : AS_HasResults);
  SetNamedRecord(PL_Results, record);
}
SetC<DbPointResultC> DbApplicationC::GetPointResults() const { return {*this, "t.application=?1"}; }
SetC<DbTechnicalPointC> DbApplicationC::GetTechnicalPoints() const { return {*this, "t.application=?1"}; }

// ---------------------------------------------------------------- DbPointResultC

void Mark(const DbApplicationRefC& application, unsigned bit) {
  if (application.IsInDB() && !(application->GetStatus() & bit)) application->SetStatus(bit);
}

void DbPointResultC::Visit(ColumnsC& v) {
  v.Owner("application", m_application), v.Link("tech_point", m_point), v("role", m_role), v("section", m_section);
}
VIREO_LINK(DbPointResultC, TechnicalPoint, DbTechnicalPointC, m_point)
DbApplicationRefC DbPointResultC::GetApplication() const { return Link<DbApplicationC>(m_application); }
void DbPointResultC::SetApplication(const DbApplicationRefC& application) {
  SetLink(m_application, application);
  if (GetDatabase()) OnAdded();
}
void DbPointResultC::OnAdded() { Mark(GetApplication(), DbApplicationC::AS_HasPointResults); }

SetC<DbGenericResultC> DbPointResultC::GetGenericResults() const { return {*this, "t.owner=?1"}; }

// ---------------------------------------------------------------- DbGenericResultC

DbGenericResultC::DbGenericResultC(const char* typeName, int kind, int type)
    : m_typeName(typeName ? typeName : ""), m_kind(kind), m_type(type) {}

void DbGenericResultC::Visit(ColumnsC& v) {
  v.Owner("owner", m_owner), v("place", m_place), v("type_name", m_typeName), v("kind", m_kind), v("type", m_type);
  v.Link("application", m_application), v.Link("tech_point", m_point);
}
VIREO_LINK(DbGenericResultC, Application, DbApplicationC, m_application)
VIREO_LINK(DbGenericResultC, TechnicalPoint, DbTechnicalPointC, m_point)

void DbGenericResultC::OnAdded() {
  if (m_place == PL_Alone && m_kind == 0) m_kind = 2;  // what records that stand alone are looked for by
}

void DbGenericResultC::TakeValues(const DbGenericResultC& other) {
  Touch();
  if (!other.m_typeName.empty()) m_typeName = other.m_typeName;
  SetApplication(other.GetApplication());
  SetTechnicalPoint(other.GetTechnicalPoint());
  std::vector<std::string> old;
  for (const auto& field : m_fields.GetAll())
    if (!other.m_fields.Find(field.name)) old.push_back(field.name);
  for (const std::string& name : old) m_fields.Remove(name);
  for (const auto& field : other.m_fields.GetAll()) m_fields.Set(field.name, field.value);
}

bool DbGenericResultC::GetField(const char* name, DbVariantC& value) const {
  const DbVariantC* found = m_fields.Find(name);
  if (found) value = *found;
  return found;
}
void DbGenericResultC::SetField(const char* name, const DbVariantC& value) {
  Touch();
  m_fields.Set(name, value);
}
bool DbGenericResultC::RemoveField(const char* name) {
  if (!m_fields.Find(name)) return false;
  Touch();
  return m_fields.Remove(name);
}
bool DbGenericResultC::First(std::string& name, DbVariantC& value) const {
  m_next = 0;
  return Next(name, value);
}
bool DbGenericResultC::Next(std::string& name, DbVariantC& value) const {
  if (m_next >= m_fields.GetAll().size()) return false;
  const auto& field = m_fields.GetAll()[m_next++];
  name = field.name;
  value = field.value;
  return true;
}
void DbGenericResultC::InitDefaults() {}

// ---------------------------------------------------------------- DbGenericResultAccessorC

DbGenericResultAccessorC::DbGenericResultAccessorC(DbGenericResultC* record) {
  if (record) Attach(record);
}
DbGenericResultAccessorC::~DbGenericResultAccessorC() = default;
void DbGenericResultAccessorC::OnAttached() {}
const char* DbGenericResultAccessorC::GetAccessorName() const { return ""; }
void DbGenericResultAccessorC::InitDefaults() {}

void DbGenericResultAccessorC::Detach() {
  m_result = nullptr;
  m_slot.reset();
  m_own.reset();
}

bool DbGenericResultAccessorC::Attach(DbGenericResultC* record) {
  if (!record || record != m_own.get()) Detach();
  m_result = record;
  if (!record) return false;
  m_slot = record->Hold();
  OnAttached();
  return true;
}

template <class Find>
bool DbGenericResultAccessorC::AttachTo(Find find, bool create) {
  DbGenericResultC* record = find(false);
  const bool isNew = !record && create;
  if (isNew) record = find(true);
  if (!Attach(record)) return false;
  if (isNew) InitDefaults();
  return true;
}

bool DbGenericResultAccessorC::AttachSettings(const DbApplicationRefC& owner, bool create) {
  return owner.IsValid() ? AttachTo([&](bool make) { return owner->GetSettings(make); }, create) : Attach(nullptr);
}
bool DbGenericResultAccessorC::AttachResults(const DbApplicationRefC& owner, bool create) {
  return owner.IsValid() ? AttachTo([&](bool make) { return owner->GetResults(make); }, create) : Attach(nullptr);
}
bool DbGenericResultAccessorC::Attach(const DbPointResultRefC& owner, bool create) {
  if (!owner.IsValid()) return Attach(nullptr);
  const std::string name = GetAccessorName();
  const auto find = [&](bool make) -> DbGenericResultC* {
    if (!name.empty() || make) return owner->GetGenericResult(name.c_str(), make);
    IteratorC<DbGenericResultC> it;  // without a name of its own it joins whoever writes there already
    owner->GetGenericResults().Select(it);
    return it.First() ? &*it.GetCurrent() : nullptr;
  };
  return AttachTo(find, create);
}
bool DbGenericResultAccessorC::Attach(const DbTPSMeasurementRefC& owner, bool create) {
  return owner.IsValid() ? AttachTo([&](bool make) { return owner->GetGenericResult(GetAccessorName(), make); }, create)
                         : Attach(nullptr);
}
bool DbGenericResultAccessorC::Attach(const DbTechnicalPointRefC& owner, bool create) {
  return owner.IsValid() ? AttachTo([&](bool make) { return owner->GetGenericResult(GetAccessorName(), make); }, create)
                         : Attach(nullptr);
}
bool DbGenericResultAccessorC::Attach(const DbFeatureRefC& owner, bool create) {
  return owner.IsValid() ? AttachTo([&](bool make) { return owner->GetGenericResult(GetAccessorName(), make); }, create)
                         : Attach(nullptr);
}
bool DbGenericResultAccessorC::Attach(DbDatabaseC& job, bool create) {
  const auto find = [&](bool make) -> DbGenericResultC* {
    const DbGenericResultRefC record =
        make ? job.Add(DbGenericResultC(GetAccessorName(), 2, 0)) : job.FindGenericResult(GetAccessorName());
    return record.IsNull() ? nullptr : &*record;
  };
  return AttachTo(find, create);
}

void DbGenericResultAccessorC::CreateNew() {
  Detach();
  m_own = std::make_shared<DbGenericResultC>(GetAccessorName());
  Attach(m_own.get());
  InitDefaults();
}

DbGenericResultC* DbGenericResultAccessorC::GetResult() const { return m_result; }

bool DbGenericResultAccessorC::ReadValue(const char* key, DbVariantC& value) const {
  return m_result && (!m_slot || m_slot->core->Exists(*m_slot)) && m_result->GetField(key, value);
}

bool DbGenericResultAccessorC::StoreValue(const char* key, const DbVariantC& value) {
  if (!QTN_ASSERT(m_result)) return false;
  try {
    m_result->SetField(key, value);
  } catch (const DbErrorC& error) {
    throw DbErrorC(error.GetErrorCode(), error.what(), error.GetPlace().c_str(), key);
  }
  return true;
}

double DbGenericResultAccessorC::GetNumber(const char* key) const {
  DbVariantC value;
  const bool isNumber = ReadValue(key, value) && value.GetValueType() >= DbVariantC::VT_Char &&
                        value.GetValueType() <= DbVariantC::VT_Real;
  return isNumber ? value.GetReal() : std::numeric_limits<double>::quiet_NaN();
}
void DbGenericResultAccessorC::SetNumber(const char* key, double value, int unit) {
  if (!std::isnan(value))
    StoreValue(key, {DbVariantC::VT_Real, value, unit});
  else if (QTN_ASSERT(m_result))
    m_result->RemoveField(key);
}
StringC DbGenericResultAccessorC::GetText(const char* key) const {
  DbVariantC value;
  return ReadValue(key, value) ? value.GetString() : StringC();
}
void DbGenericResultAccessorC::SetText(const char* key, const StringC& text) { StoreValue(key, text); }
}
