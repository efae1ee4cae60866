#pragma once
#include "base/Std.h"
#include "job/Codes.h"
#include "job/CoordSystem.h"
#include "job/Features.h"
#include "job/Points.h"

namespace QVB {
// A character, a whole number, six decimals, the text, "true" or "false". False: it has no text form
bool ValueText(const ODM::DbVariantC&, StringC&);
// A choice may be written in another way: 1 is 1.0, and 0.5 is 0.500000
bool IsSameValue(const ODM::DbVariantC&, const ODM::DbVariantC&);

// type of the definition when there is no value
struct AttributeT {
  StringC name;
  ODM::DbVariantC value;
  StringC text;
  bool hasText = false;
  int type = 0;
};

// kind and line work as in the code list
struct CodeT {
  ODM::DbCodeInstanceRefC instance;
  StringC name, description, group;
  int kind = 0, lineWork = 0;
  double time = 0;
  std::vector<AttributeT> attributes;
};

// oldest first; attributes in the order of their definitions; null reference: empty
std::vector<CodeT> ReadCodes(const ODM::DbTechnicalPointRefC&);
std::vector<CodeT> ReadCodes(const ODM::DbFeatureRefC&);
// A point that is measured again may get another code. Lists and files name it by the newest that has a name.
const CodeT* GetCurrent(const std::vector<CodeT>&);  // null: none
CodeT ReadCode(const ODM::DbTechnicalPointRefC&);    // without one an empty code
// Attributes in the order of their definitions; those beyond the values keep their defaults.
void SetValues(const ODM::DbCodeInstanceRefC&, const std::vector<ODM::DbVariantC>&);
void SetValues(const ODM::DbCodeInstanceRefC&, const std::vector<AttributeT>&);  // by name; others stay

// names that are unique in a file
class PointNamesC {
 public:
  explicit PointNamesC(ODM::DbDatabaseC& job) : m_job(job) {}  // one pass over the job on first use

  bool IsFirst(const ODM::DbTechnicalPointRefC&) const;  // the position of that name that counts
  // The name, or "name@id" for every other position; empty for a null reference
  StringC Get(const ODM::DbTechnicalPointRefC&, bool* changed = nullptr) const;

 private:
  ODM::DbDatabaseC& m_job;
  mutable std::optional<std::unordered_set<uint32_t>> m_first;
};
}

namespace EXP {
const char* GetClassWord(int coordinateClass);  // "Control", "Adjusted", ...; "" for others
StringC DateTimeText(double day);               // 2024-01-02 08:00:00; empty for a time that is not set
}

namespace QVB {
// metres and radians as stored
enum ParamKindT { PK_Length, PK_Angle, PK_LatLong, PK_Number, PK_Integer, PK_Text };

// TesXML name: apps look their label up by it
struct ParamT {
  const char* name;
  ParamKindT kind;
  double value;
  StringC text;
};

std::vector<ParamT> DescribeProjection(const ODM::DbProjectionRefC&);
// kind 5: its height kind; the two parts are asked for singly
std::vector<ParamT> DescribeTransformation(const ODM::DbTransformationRefC&);
}
