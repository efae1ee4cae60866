#include "job/Records.h"

#include "Core.h"
#include "job/Application.h"

namespace ODM {
// ---------------------------------------------------------------- records

DbObjectC::DbObjectC() = default;
DbObjectC::~DbObjectC() = default;

DbObjectC::DbObjectC(const DbObjectC& other)
    : m_core(other.GetCore()), m_status(other.m_status), m_time(other.m_time), m_modified(other.m_modified) {
  for (const auto& [place, record] : other.m_records)
    m_records.emplace_back(place, std::make_shared<DbGenericResultC>(*record));
}

DbObjectC& DbObjectC::operator=(const DbObjectC& other) {
  if (this == &other) return *this;
  Touch();
  m_status = other.m_status;
  m_time = other.m_time;
  m_modified = other.m_modified;
  if (m_slot) return *this;
  m_core = other.GetCore();
  m_records.clear();
  for (const auto& [place, record] : other.m_records)
    m_records.emplace_back(place, std::make_shared<DbGenericResultC>(*record));
  return *this;
}

std::shared_ptr<CoreC> DbObjectC::GetCore() const { return m_slot ? m_slot->core : m_core; }
std::shared_ptr<SlotS> DbObjectC::Hold() const { return m_slot ? m_slot->shared_from_this() : nullptr; }
uint32_t DbObjectC::GetUniqueId() const { return m_slot ? m_slot->id : NULL_ID; }
DbDatabaseC* DbObjectC::GetDatabase() const { return m_slot ? m_slot->core->database : nullptr; }

void DbObjectC::Touch() {
  if (m_slot) m_slot->core->Touch(*m_slot);
}
void DbObjectC::SetStatus(unsigned set, unsigned clear) { Change(m_status, (m_status & ~clear) | set); }
void DbObjectC::SetTime(double time) { Change(m_time, time); }
void DbObjectC::SetModificationTime(double time) { Change(m_modified, time); }

uint32_t DbObjectC::TakeLink(const RefBaseC& ref) {
  if (ref.IsNull()) return 0;
  if (!m_slot) m_core = ref.m_slot->core;
  if (!QTN_ASSERT(GetCore() == ref.m_slot->core)) return 0;  // a record of another job means nothing here
  return ref.m_slot->id;
}

std::shared_ptr<SlotS> DbObjectC::FindLink(uint32_t id, int kind) const {
  const auto core = GetCore();
  return id && core ? core->FindSlot(id, kind) : nullptr;
}

DbGenericResultC* DbObjectC::NamedRecord(PlaceT place, const char* typeName, bool create) {
  if (m_slot) {
    m_slot->core->Load(*m_slot);
    return m_slot->core->FindNamed(m_slot->id, place, typeName, create);
  }
  const std::string name = typeName ? typeName : "";
  for (const auto& [at, record] : m_records)
    if (at == place && (place != PL_Named || record->GetTypeName() == name)) return record.get();
  if (!create) return nullptr;
  m_records.emplace_back(place, std::make_shared<DbGenericResultC>(name.c_str(), place, place ? 0 : 15000));
  return m_records.back().second.get();
}

void DbObjectC::SetNamedRecord(PlaceT place, const DbGenericResultC* record) {
  if (!record) {
    if (!m_slot) std::erase_if(m_records, [&](const auto& entry) { return entry.first == place; });
    DbGenericResultC* old = m_slot ? NamedRecord(place, "", false) : nullptr;
    if (old) m_slot->core->Delete(m_slot->core->FindSlot(old->GetUniqueId(), KIND_OF<DbGenericResultC>));
    return;
  }
  DbGenericResultC* mine = NamedRecord(place, record->GetTypeName().c_str(), true);
  if (mine != record) mine->TakeValues(*record);
}

// ---------------------------------------------------------------- references

bool RefBaseC::IsInDB() const { return m_slot && m_slot->core->Exists(*m_slot); }
uint32_t RefBaseC::GetUniqueId() const { return m_slot ? m_slot->id : NULL_ID; }
void RefBaseC::Delete() {
  if (m_slot) m_slot->core->Delete(m_slot);
}
DbObjectC& RefBaseC::Load() const {
  if (!m_slot) throw DbErrorC(DbErrorC::EC_NotFound, "There is no such record");
  return m_slot->core->Load(*m_slot);
}
bool RefBaseC::IsSame(const RefBaseC& other) const {
  return m_slot == other.m_slot ||
         (m_slot && other.m_slot && m_slot->id == other.m_slot->id && m_slot->core == other.m_slot->core);
}

// ---------------------------------------------------------------- extents and iterators

ExtentBaseC::ExtentBaseC(DbDatabaseC& database, int kind) : m_core(database.m_core), m_kind(kind) {}

unsigned ExtentBaseC::CountAll(const FilterListBaseC* filters) const {
  return m_core ? m_core->Count(*this, filters, false) : 0;
}
bool ExtentBaseC::HasAny(const FilterListBaseC* filters) const { return m_core && m_core->Count(*this, filters, true); }

std::shared_ptr<SlotS> ExtentBaseC::GetSlot(uint32_t id) const {
  if (!m_core) return nullptr;
  if (m_condition) {
    const auto ids = m_core->Select(*this, nullptr, nullptr, nullptr);
    if (std::find(ids.begin(), ids.end(), id) == ids.end()) return nullptr;
  }
  return m_core->FindSlot(id, m_kind);
}

void ExtentBaseC::Fill(IteratorBaseC& to, const FilterListBaseC* filters, const SortBaseC* sort,
                       DbAbortTesterI* abort) const {
  to = IteratorBaseC();
  to.m_core = m_core;
  to.m_kind = m_kind;
  if (m_core) to.m_ids = m_core->Select(*this, filters, sort, abort);
}

void ExtentBaseC::FillFrom(IteratorBaseC& to, int sortKey, const DbVariantC& from) const {
  to = IteratorBaseC();
  to.m_core = m_core;
  to.m_kind = m_kind;
  if (m_core) to.m_ids = m_core->SelectFrom(*this, sortKey, from);
}

std::shared_ptr<SlotS> IteratorBaseC::GetSlot() const {
  return IsAtEnd() ? nullptr : m_core->FindSlot(m_ids[m_at], m_kind);
}

void IteratorBaseC::Delete() {
  if (IsAtEnd()) return;
  if (const auto slot = GetSlot()) m_core->Delete(slot);
  m_ids.erase(m_ids.begin() + ptrdiff_t(m_at));
}

// ---------------------------------------------------------------- fields

const DbVariantC* FieldsC::Find(std::string_view name) const {
  const auto found = std::find_if(m_fields.begin(), m_fields.end(), [&](const FieldS& f) { return f.name == name; });
  return found == m_fields.end() ? nullptr : &found->value;
}

void FieldsC::Set(std::string_view name, const DbVariantC& value) {
  for (FieldS& field : m_fields)
    if (field.name == name) {
      field.value = value;
      field.changed = true;
      return;
    }
  m_fields.push_back({std::string(name), value, m_fields.empty() ? 1 : m_fields.back().position + 1});
}

bool FieldsC::Remove(std::string_view name) {
  if (!std::erase_if(m_fields, [&](const FieldS& f) { return f.name == name; })) return false;
  m_removed.emplace_back(name);
  return true;
}
}
