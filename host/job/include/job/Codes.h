#pragma once
#include "base/Std.h"
#include "job/Database.h"

namespace ODM {
struct DbCodeGroupC : DbObjectC { StringC GetName() const; bool IsActive() const;  // Active through SetStatus(0, 1)
  void SetName(const StringC&);
};
struct DbCodeDescriptorC : DbObjectC {  // A code of the job's code list
  StringC GetName() const, GetDescription() const;  int GetCodeKind() const;    // 2 free, 3 point, 4 line or area
  void SetName(const StringC&);  void SetDescription(const StringC&);  void SetCodeKind(int);
  DbCodeGroupRefC GetCodeGroup() const;  SetC<DbCodeAttributeDescriptorC> GetAttributeDescriptors() const;
  void SetCodeGroup(const DbCodeGroupRefC&);  void SetAttributeDescriptors(const SetC<DbCodeAttributeDescriptorC>&);
};
struct DbCodeAttributeDescriptorC : DbObjectC {
  enum { CAS_HasChoiceList=0x01, CAS_HasRange=0x02, CAS_Mandatory=0x04, CAS_Fixed=0x10, CAS_HasDefault=0x40, CAS_HasLast=0x80 };
  StringC GetName() const;  DbCodeDescriptorRefC GetCodeDescriptor() const;  BSS::ValueTypesS::ValueTypeT GetValueType() const;
  void SetName(const StringC&);  void SetCodeDescriptor(const DbCodeDescriptorRefC&);  void SetValueType(BSS::ValueTypesS::ValueTypeT);
  DbVariantC GetDefaultValue() const, GetLastValue() const;  bool GetRange(DbVariantC& low, DbVariantC& high) const;
  void SetDefaultValue(const DbVariantC&);  void SetLastValue(const DbVariantC&);
  bool GetFirstChoice(DbVariantC&) const;  bool GetNextChoice(DbVariantC&) const;  void AddChoice(const DbVariantC&);  // order kept
  void SetFirstChoice(const DbVariantC&);  void SetNextChoice(const DbVariantC&);
};
struct DbCodeInstanceC : DbObjectC {                        // a code on a point, on a line or area, or on a free-code record
  explicit DbCodeInstanceC(const DbCodeDescriptorRefC&);
  DbCodeDescriptorRefC GetCodeDescriptor() const;  int GetCodeKind() const;  SetC<DbCodeAttributeInstanceC>* GetAttributeInstances() const; // DbCodeAttributeInstanceSetC
  void SetOwner(const DbTechnicalPointRefC&);  void SetOwner(const DbAbstractPointRefC&);  void SetOwner(const DbFeatureRefC&);
};
struct DbCodeAttributeInstanceC : DbObjectC { DbCodeAttributeDescriptorRefC GetDescriptor() const; DbVariantC GetValue() const; DbCodeInstanceRefC GetCodeInstance() const;
  void SetDescriptor(const DbCodeAttributeDescriptorRefC&);  void SetValue(const DbVariantC&);  void SetCodeInstance(const DbCodeInstanceRefC&);
};
struct DbFreeCodeC : DbObjectC { DbCodeInstanceRefC GetCodeInstance() const;  // A code at a time, without a point
  void SetCodeInstance(const DbCodeInstanceRefC&);
};
}
