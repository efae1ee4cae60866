#pragma once
#include "base/Std.h"
#include "job/Codes.h"
#include "job/CoordSystem.h"
#include "job/Points.h"
#include "job/Features.h"

namespace QVB {
bool ValueText(const ODM::DbVariantC&, StringC&);            // also FormatDbValue, SHP::VariantText. Character; whole number; six decimals; text; "true", "false". False: no text form
struct AttributeT { StringC name;  ODM::DbVariantC value;  StringC text;  bool hasText = false;  int type = 0; };   // type of the definition when there is no value
struct CodeT { ODM::DbCodeInstanceRefC instance;  StringC name, description, group;  int kind = 0, lineWork = 0;  double time = 0;  std::vector<AttributeT> attributes; };   // kind and line work as in the code list
std::vector<CodeT> ReadCodes(const ODM::DbTechnicalPointRefC&);      // oldest first; attributes in the order of their definitions; null reference: empty
std::vector<CodeT> ReadCodes(const ODM::DbFeatureRefC&);
class PointNamesC {                              // names that are unique in a file
 public:
  explicit PointNamesC(ODM::DbDatabaseC& job) : m_job(job) {}        // one pass over the job on first use
  bool IsFirst(const ODM::DbTechnicalPointRefC&) const;      // the job's first position of that name
  StringC Get(const ODM::DbTechnicalPointRefC&, bool* changed = nullptr) const;   // also MakePointRefName: the name, or "name@id" for every later position; empty for a null reference

 private:
  ODM::DbDatabaseC& m_job;
  mutable std::optional<std::unordered_set<uint32_t>> m_first;
};
}
namespace EXP {
const char* GetClassWord(int coordinateClass);  // "Control", "Adjusted", ...; "" for others
StringC DateTimeText(double day);               // user's date, blank, time; empty for a time that is not set
void SetDateTimeSource(std::function<StringC(double day)>);   // by who knows the user's settings; without it 2024-01-02 08:00:00
}

namespace QVB {
enum ParamKindT { PK_Length, PK_Angle, PK_LatLong, PK_Number, PK_Integer, PK_Text };     // metres and radians as stored
struct ParamT { const char* name;  ParamKindT kind;  double value;  StringC text; };     // TesXML name: apps look their label up by it
std::vector<ParamT> DescribeProjection(const ODM::DbProjectionRefC&);
std::vector<ParamT> DescribeTransformation(const ODM::DbTransformationRefC&);            // kind 5: its height kind; the two parts are asked for singly
}
