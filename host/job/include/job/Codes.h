#pragma once
#include "base/Std.h"
#include "job/Database.h"

namespace ODM {
// Codes that belong together; the user switches whole groups off.
class DbCodeGroupC : public DbObjectC {
 public:
  StringC GetName() const { return m_name; }
  void SetName(const StringC& v) { Change(m_name, v); }

  bool IsActive() const { return !(GetStatus() & 1); }  // SetStatus(0, 1) makes it so, SetStatus(1) ends it

 private:
  void Visit(ColumnsC&) override;
  StringC m_name;
};

// A code of the job's code list.
class DbCodeDescriptorC : public DbObjectC {
 public:
  StringC GetName() const { return m_name; }
  void SetName(const StringC& v) { Change(m_name, v); }

  StringC GetDescription() const { return m_description; }
  void SetDescription(const StringC& v) { Change(m_description, v); }

  enum KindT { CK_Free = 2, CK_Point = 3, CK_Line = 4 /* of areas, too */ };
  static constexpr unsigned FREE_CODES = 1 << CK_Free, POINT_CODES = 1 << CK_Point, LINE_CODES = 1 << CK_Line;  // masks

  int GetCodeKind() const { return m_kind; }
  void SetCodeKind(int v) { Change(m_kind, v); }

  // what a code of lines begins; LW_None: a line
  enum LineWorkT { LW_None = 0, LW_Line = 1, LW_Area = 2 };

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

// An attribute of a code: what its values may be.
class DbCodeAttributeDescriptorC : public DbObjectC {
 public:
  // status bits; setting a default, a last value, a range or a choice sets its own
  enum {
    CAS_HasChoiceList = 0x01,
    CAS_HasRange = 0x02,
    CAS_Mandatory = 0x04,
    CAS_Fixed = 0x10,
    CAS_HasDefault = 0x40,
    CAS_HasLast = 0x80
  };

  StringC GetName() const { return m_name; }
  // EC_Constraint when another attribute of the code has it
  void SetName(const StringC&);

  DbCodeDescriptorRefC GetCodeDescriptor() const;
  void SetCodeDescriptor(const DbCodeDescriptorRefC&);

  // that of the default value; without one the type set, else text
  BSS::ValueTypesS::ValueTypeT GetValueType() const;
  void SetValueType(BSS::ValueTypesS::ValueTypeT v) { Change(m_valueType, v); }

  DbVariantC GetDefaultValue() const { return m_default; }
  void SetDefaultValue(const DbVariantC&);

  DbVariantC GetLastValue() const { return m_last; }
  void SetLastValue(const DbVariantC&);

  bool GetRange(DbVariantC& low, DbVariantC& high) const;
  void SetRange(const DbVariantC& low, const DbVariantC& high);

  // the values to choose from, in the order in which they came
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

// A code that something has: a point, a line or area, or a free code. Once in the job it has a value for each
// attribute, at first the default.
class DbCodeInstanceC : public DbObjectC {
 public:
  enum OwnerKindT { OK_Point = 1, OK_FreeCode = 2, OK_Feature = 3 };

  DbCodeInstanceC() = default;
  explicit DbCodeInstanceC(const DbCodeDescriptorRefC&);

  DbCodeDescriptorRefC GetCodeDescriptor() const;
  int GetCodeKind() const;                                        // of that; 0 without one
  SetC<DbCodeAttributeInstanceC>* GetAttributeInstances() const;  // never null
  // of a position: its named point gets the code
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

// The value of one attribute.
class DbCodeAttributeInstanceC : public DbObjectC {
 public:
  DbCodeAttributeDescriptorRefC GetDescriptor() const;
  void SetDescriptor(const DbCodeAttributeDescriptorRefC&);

  DbVariantC GetValue() const { return m_value; }
  void SetValue(const DbVariantC& v) { Change(m_value, v); }

  DbCodeInstanceRefC GetCodeInstance() const;
  void SetCodeInstance(const DbCodeInstanceRefC&);

 private:
  void Visit(ColumnsC&) override;
  uint32_t m_attribute = 0, m_instance = 0;
  DbVariantC m_value;
};

// A code at a time, without a point.
class DbFreeCodeC : public DbObjectC {
 public:
  DbCodeInstanceRefC GetCodeInstance() const;
  // the code belongs to this record then
  void SetCodeInstance(const DbCodeInstanceRefC&);

 private:
  void Visit(ColumnsC&) override;
  uint32_t m_instance = 0;
};
}
