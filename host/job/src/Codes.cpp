#include "job/Codes.h"

#include "Core.h"
#include "job/Features.h"
#include "job/Points.h"

namespace ODM {
void DbCodeGroupC::Visit(ColumnsC& v) { v("name", m_name); }

// ---------------------------------------------------------------- descriptors

void DbCodeDescriptorC::Visit(ColumnsC& v) {
  v("name", m_name), v("description", m_description), v("kind", m_kind), v("line_work", m_lineWork),
      v.Link("code_group", m_group);
}
VIREO_LINK(DbCodeDescriptorC, CodeGroup, DbCodeGroupC, m_group)
SetC<DbCodeAttributeDescriptorC> DbCodeDescriptorC::GetAttributeDescriptors() const { return {*this, "t.code=?1"}; }

void DbCodeAttributeDescriptorC::Visit(ColumnsC& v) {
  v("name", m_name), v.Owner("code", m_code), v("value_type", m_valueType);
  v("default_value", m_default), v("last_value", m_last), v("low", m_low), v("high", m_high);
}

void DbCodeAttributeDescriptorC::CheckName(uint32_t code, const StringC& name) const {
  if (!GetDatabase() || !code || name.IsEmpty()) return;
  for (const auto& attribute : Link<DbCodeDescriptorC>(code)->GetAttributeDescriptors().Select())
    if (attribute.GetUniqueId() != GetUniqueId() && attribute->GetName() == name)
      throw DbErrorC(DbErrorC::EC_Constraint,
                     ("The code has an attribute of that name already: " + name.ToUtf8()).c_str());
}
void DbCodeAttributeDescriptorC::SetName(const StringC& name) {
  CheckName(m_code, name);
  Change(m_name, name);
}
DbCodeDescriptorRefC DbCodeAttributeDescriptorC::GetCodeDescriptor() const { return Link<DbCodeDescriptorC>(m_code); }
void DbCodeAttributeDescriptorC::SetCodeDescriptor(const DbCodeDescriptorRefC& code) {
  CheckName(code.IsNull() ? 0 : code.GetUniqueId(), m_name);
  SetLink(m_code, code);
}

BSS::ValueTypesS::ValueTypeT DbCodeAttributeDescriptorC::GetValueType() const {
  return m_default.IsEmpty() ? BSS::ValueTypesS::ValueTypeT(m_valueType) : m_default.GetValueType();
}
void DbCodeAttributeDescriptorC::SetDefaultValue(const DbVariantC& v) {
  Change(m_default, v);
  SetStatus(CAS_HasDefault);
}
void DbCodeAttributeDescriptorC::SetLastValue(const DbVariantC& v) {
  Change(m_last, v);
  SetStatus(CAS_HasLast);
}
bool DbCodeAttributeDescriptorC::GetRange(DbVariantC& low, DbVariantC& high) const {
  if (!(GetStatus() & CAS_HasRange)) return false;
  low = m_low, high = m_high;
  return true;
}
void DbCodeAttributeDescriptorC::SetRange(const DbVariantC& low, const DbVariantC& high) {
  Change(m_low, low), Change(m_high, high);
  SetStatus(CAS_HasRange);
}
bool DbCodeAttributeDescriptorC::GetFirstChoice(DbVariantC& choice) const {
  m_next = 0;
  return GetNextChoice(choice);
}
bool DbCodeAttributeDescriptorC::GetNextChoice(DbVariantC& choice) const {
  if (m_next >= m_choices.GetAll().size()) return false;
  choice = m_choices.GetAll()[m_next++].value;
  return true;
}
void DbCodeAttributeDescriptorC::AddChoice(const DbVariantC& choice) {
  SetStatus(CAS_HasChoiceList);
  m_choices.Set(std::to_string(m_choices.GetAll().size()), choice);
}

// ---------------------------------------------------------------- codes in use

DbCodeInstanceC::DbCodeInstanceC(const DbCodeDescriptorRefC& code) { SetLink(m_code, code); }

void DbCodeInstanceC::Visit(ColumnsC& v) {
  v.Link("code", m_code), v.Owner("owner", m_owner), v("owner_kind", m_ownerKind);
}

void DbCodeInstanceC::OnAdded() {
  const DbCodeDescriptorRefC code = GetCodeDescriptor();
  if (code.IsNull()) return;
  for (const auto& attribute : code->GetAttributeDescriptors().Select()) {
    const DbCodeAttributeInstanceRefC value = GetDatabase()->Create<DbCodeAttributeInstanceC>();
    value->SetDescriptor(attribute);
    value->SetCodeInstance(DbCodeInstanceRefC(Hold()));
    value->SetValue(attribute->GetDefaultValue());
  }
}

DbCodeDescriptorRefC DbCodeInstanceC::GetCodeDescriptor() const { return Link<DbCodeDescriptorC>(m_code); }
int DbCodeInstanceC::GetCodeKind() const {
  const DbCodeDescriptorRefC code = GetCodeDescriptor();
  return code.IsNull() ? 0 : code->GetCodeKind();
}
SetC<DbCodeAttributeInstanceC>* DbCodeInstanceC::GetAttributeInstances() const {
  m_attributes = SetC<DbCodeAttributeInstanceC>(*this, "t.instance=?1");
  return &m_attributes;
}
void DbCodeInstanceC::SetOwner(const DbAbstractPointRefC& owner) { SetLink(m_owner, owner), m_ownerKind = OK_Point; }
void DbCodeInstanceC::SetOwner(const DbTechnicalPointRefC& owner) {
  const DbAbstractPointRefC point = owner.IsValid() ? owner->GetAbstractPoint() : DbAbstractPointRefC();
  if (!point.IsNull()) return SetOwner(point);
  SetLink(m_owner, owner), m_ownerKind = OK_Point;
}
void DbCodeInstanceC::SetOwner(const DbFeatureRefC& owner) { SetLink(m_owner, owner), m_ownerKind = OK_Feature; }

void DbCodeAttributeInstanceC::Visit(ColumnsC& v) {
  v.Link("attribute", m_attribute), v.Owner("instance", m_instance), v("value", m_value);
}
VIREO_LINK(DbCodeAttributeInstanceC, Descriptor, DbCodeAttributeDescriptorC, m_attribute)
VIREO_LINK(DbCodeAttributeInstanceC, CodeInstance, DbCodeInstanceC, m_instance)

void DbFreeCodeC::Visit(ColumnsC& v) { v.Link("instance", m_instance); }
DbCodeInstanceRefC DbFreeCodeC::GetCodeInstance() const { return Link<DbCodeInstanceC>(m_instance); }
void DbFreeCodeC::SetCodeInstance(const DbCodeInstanceRefC& instance) {
  SetLink(m_instance, instance);
  if (!GetDatabase() || instance.IsNull()) return;
  instance->SetLink(instance->m_owner, DbFreeCodeRefC(Hold()));
  instance->m_ownerKind = DbCodeInstanceC::OK_FreeCode;
}
}
