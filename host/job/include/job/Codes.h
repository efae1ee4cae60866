#pragma once
#include "base/Std.h"
#include "job/Database.h"

namespace ODM {
class DbCodeGroupC : public DbObjectC {
 public:
  StringC GetName() const { return m_name; }  void SetName(const StringC& v) { Change(m_name, v); }
  bool IsActive() const { return !(GetStatus() & 1); }  // Active through SetStatus(0, 1)

 private:
  void Visit(ColumnsC&) override;
  StringC m_name;
};
class DbCodeDescriptorC : public DbObjectC {  // A code of the job's code list
 public:
  StringC GetName() const { return m_name; }  StringC GetDescription() const { return m_description; }  int GetCodeKind() const { return m_kind; }    // 2 free, 3 point, 4 line or area
  void SetName(const StringC& v) { Change(m_name, v); }  void SetDescription(const StringC& v) { Change(m_description, v); }  void SetCodeKind(int v) { Change(m_kind, v); }
  int GetLineWork() const { return m_lineWork; }  void SetLineWork(int v) { Change(m_lineWork, v); }     // what the code begins when a point gets it: 0 nothing, 1 a line, 2 an area
  DbCodeGroupRefC GetCodeGroup() const;  void SetCodeGroup(const DbCodeGroupRefC&);
  SetC<DbCodeAttributeDescriptorC> GetAttributeDescriptors() const;   // filled by DbCodeAttributeDescriptorC::SetCodeDescriptor

 private:
  void Visit(ColumnsC&) override;
  StringC m_name, m_description;
  int m_kind = 3, m_lineWork = 0;
  uint32_t m_group = 0;
};
class DbCodeAttributeDescriptorC : public DbObjectC {
 public:
  enum { CAS_HasChoiceList=0x01, CAS_HasRange=0x02, CAS_Mandatory=0x04, CAS_Fixed=0x10, CAS_HasDefault=0x40, CAS_HasLast=0x80 };
  StringC GetName() const { return m_name; }  void SetName(const StringC&);       // unique in its code; else EC_Constraint
  DbCodeDescriptorRefC GetCodeDescriptor() const;  void SetCodeDescriptor(const DbCodeDescriptorRefC&);
  BSS::ValueTypesS::ValueTypeT GetValueType() const;                              // that of the default value; without one the type set, else text
  void SetValueType(BSS::ValueTypesS::ValueTypeT v) { Change(m_valueType, v); }
  DbVariantC GetDefaultValue() const { return m_default; }  void SetDefaultValue(const DbVariantC&);   // sets its status bit, and so do the next ones
  DbVariantC GetLastValue() const { return m_last; }  void SetLastValue(const DbVariantC&);
  bool GetRange(DbVariantC& low, DbVariantC& high) const;  void SetRange(const DbVariantC& low, const DbVariantC& high);
  bool GetFirstChoice(DbVariantC&) const;  bool GetNextChoice(DbVariantC&) const;  void AddChoice(const DbVariantC&);  // order kept

 private:
  void Visit(ColumnsC&) override;  FieldsC* GetFields() override { return &m_choices; }
  void CheckName(uint32_t code, const StringC& name) const;
  StringC m_name;
  uint32_t m_code = 0;
  int m_valueType = BSS::ValueTypesS::VT_WString;
  DbVariantC m_default, m_last, m_low, m_high;
  FieldsC m_choices;
  mutable size_t m_next = 0;
};
class DbCodeInstanceC : public DbObjectC {                  // a code on a point, on a line or area, or on a free-code record
 public:
  enum OwnerKindT { OK_Point=1, OK_FreeCode=2, OK_Feature=3 };
  DbCodeInstanceC() = default;  explicit DbCodeInstanceC(const DbCodeDescriptorRefC&);   // once in the job it has a value for each attribute, with the defaults
  DbCodeDescriptorRefC GetCodeDescriptor() const;  int GetCodeKind() const;       // kind of the code; 0 without one
  SetC<DbCodeAttributeInstanceC>* GetAttributeInstances() const;                  // never null
  void SetOwner(const DbTechnicalPointRefC&);  void SetOwner(const DbAbstractPointRefC&);  void SetOwner(const DbFeatureRefC&);   // the technical point's name gets the code
  int GetOwnerKind() const { return m_ownerKind; }  uint32_t GetOwnerId() const { return m_owner; }

 private:
  friend class DbFreeCodeC;
  void Visit(ColumnsC&) override;  void OnAdded() override;
  uint32_t m_code = 0, m_owner = 0;
  int m_ownerKind = 0;
  mutable SetC<DbCodeAttributeInstanceC> m_attributes;
};
class DbCodeAttributeInstanceC : public DbObjectC {
 public:
  DbCodeAttributeDescriptorRefC GetDescriptor() const;  DbVariantC GetValue() const { return m_value; }  DbCodeInstanceRefC GetCodeInstance() const;
  void SetDescriptor(const DbCodeAttributeDescriptorRefC&);  void SetValue(const DbVariantC& v) { Change(m_value, v); }  void SetCodeInstance(const DbCodeInstanceRefC&);

 private:
  void Visit(ColumnsC&) override;
  uint32_t m_attribute = 0, m_instance = 0;
  DbVariantC m_value;
};
class DbFreeCodeC : public DbObjectC {  // A code at a time, without a point
 public:
  DbCodeInstanceRefC GetCodeInstance() const;  void SetCodeInstance(const DbCodeInstanceRefC&);   // the instance belongs to this record then

 private:
  void Visit(ColumnsC&) override;
  uint32_t m_instance = 0;
};
}
