#pragma once
#include "base/Std.h"
#include "job/Database.h"

namespace ODM {
class DbCodeGroupC : public DbObjectC {
 public:
  StringC GetName() const { return m_name; }

  void SetName(const StringC& v) { Change(m_name, v); }

  bool IsActive() const { return !(GetStatus() & 1); }  // Active through SetStatus(0, 1)

 private:
  void Visit(ColumnsC&) override;
  StringC m_name;
};

// A code of the job's code list
class DbCodeDescriptorC : public DbObjectC {
 public:
  // 2 free, 3 point, 4 line or area
  StringC GetName() const { return m_name; }

  StringC GetDescription() const { return m_description; }

  int GetCodeKind() const { return m_kind; }

  void SetName(const StringC& v) { Change(m_name, v); }

  void SetDescription(const StringC& v) { Change(m_description, v); }

  void SetCodeKind(int v) { Change(m_kind, v); }

  // what the code begins when a point gets it: 0 nothing, 1 a line, 2 an area
  int GetLineWork() const { return m_lineWork; }

  void SetLineWork(int v) { Change(m_lineWork, v); }

  DbCodeGroupRefC GetCodeGroup() const;
  void SetCodeGroup(const DbCodeGroupRefC&);
  // filled by DbCodeAttributeDescriptorC::SetCodeDescriptor
  SetC<DbCodeAttributeDescriptorC> GetAttributeDescriptors() const;

 private:
  void Visit(ColumnsC&) override;
  StringC m_name, m_description;
  int m_kind = 3, m_lineWork = 0;
  uint32_t m_group = 0;
};

class DbCodeAttributeDescriptorC : public DbObjectC {
 public:
  enum {
    CAS_HasChoiceList = 0x01,
    CAS_HasRange = 0x02,
    CAS_Mandatory = 0x04,
    CAS_Fixed = 0x10,
    CAS_HasDefault = 0x40,
    CAS_HasLast = 0x80
  };

  // unique in its code; else EC_Constraint
  StringC GetName() const { return m_name; }

  void SetName(const StringC&);
  DbCodeDescriptorRefC GetCodeDescriptor() const;
  void SetCodeDescriptor(const DbCodeDescriptorRefC&);
  // that of the default value; without one the type set, else text
  BSS::ValueTypesS::ValueTypeT GetValueType() const;

  void SetValueType(BSS::ValueTypesS::ValueTypeT v) { Change(m_valueType, v); }

  // sets its status bit, and so do the next ones
  DbVariantC GetDefaultValue() const { return m_default; }

  void SetDefaultValue(const DbVariantC&);

  DbVariantC GetLastValue() const { return m_last; }

  void SetLastValue(const DbVariantC&);
  bool GetRange(DbVariantC& low, DbVariantC& high) const;
  void SetRange(const DbVariantC& low, const DbVariantC& high);
  // order kept
  bool GetFirstChoice(DbVariantC&) const;
  bool GetNextChoice(DbVariantC&) const;
  void AddChoice(const DbVariantC&);

 private:
  void Visit(ColumnsC&) override;

  FieldsC* GetFields() override { return &m_choices; }

  void CheckName(uint32_t code, const StringC& name) const;
  StringC m_name;
  uint32_t m_code = 0;
  int m_valueType = BSS::ValueTypesS::VT_WString;
  DbVariantC m_default, m_last, m_low, m_high;
  FieldsC m_choices;
  mutable size_t m_next = 0;
};

// a code on a point, on a line or area, or on a free-code record
class DbCodeInstanceC : public DbObjectC {
 public:
  enum OwnerKindT { OK_Point = 1, OK_FreeCode = 2, OK_Feature = 3 };

  // once in the job it has a value for each attribute, with the defaults
  DbCodeInstanceC() = default;
  explicit DbCodeInstanceC(const DbCodeDescriptorRefC&);
  // kind of the code; 0 without one
  DbCodeDescriptorRefC GetCodeDescriptor() const;
  int GetCodeKind() const;
  SetC<DbCodeAttributeInstanceC>* GetAttributeInstances() const;  // never null
  // the technical point's name gets the code
  void SetOwner(const DbTechnicalPointRefC&);
  void SetOwner(const DbAbstractPointRefC&);
  void SetOwner(const DbFeatureRefC&);

  int GetOwnerKind() const { return m_ownerKind; }

  uint32_t GetOwnerId() const { return m_owner; }

 private:
  friend class DbFreeCodeC;
  void Visit(ColumnsC&) override;
  void OnAdded() override;
  uint32_t m_code = 0, m_owner = 0;
  int m_ownerKind = 0;
  mutable SetC<DbCodeAttributeInstanceC> m_attributes;
};

class DbCodeAttributeInstanceC : public DbObjectC {
 public:
  DbCodeAttributeDescriptorRefC GetDescriptor() const;

  DbVariantC GetValue() const { return m_value; }

  DbCodeInstanceRefC GetCodeInstance() const;
  void SetDescriptor(const DbCodeAttributeDescriptorRefC&);

  void SetValue(const DbVariantC& v) { Change(m_value, v); }

  void SetCodeInstance(const DbCodeInstanceRefC&);

 private:
  void Visit(ColumnsC&) override;
  uint32_t m_attribute = 0, m_instance = 0;
  DbVariantC m_value;
};

// A code at a time, without a point
class DbFreeCodeC : public DbObjectC {
 public:
  // the instance belongs to this record then
  DbCodeInstanceRefC GetCodeInstance() const;
  void SetCodeInstance(const DbCodeInstanceRefC&);

 private:
  void Visit(ColumnsC&) override;
  uint32_t m_instance = 0;
};
}
