#pragma once
#include "inventory/rules/ATY_Codelist.h"
#include "job/Codes.h"

// The code list of the job. What a file writes in another case is found, too, but the very same name goes first: a job
// may have b for a bush and B for a building.
namespace ATY {
ODM::DbCodeDescriptorRefC FindCode(ODM::DbDatabaseC&, const StringC& name, unsigned kinds);  // null: none
ODM::DbCodeDescriptorRefC FindPointCode(ODM::DbDatabaseC&, const StringC& name);
// In the order of the job. No code has no attributes.
std::vector<ODM::DbCodeAttributeDescriptorRefC> GetAttributes(const ODM::DbCodeDescriptorRefC&);
ODM::DbCodeAttributeDescriptorRefC FindAttribute(const ODM::DbCodeDescriptorRefC&, const StringC& name);
std::vector<StringC> GetChoices(const ODM::DbCodeAttributeDescriptorC&);
bool TakeChoice(const ODM::DbCodeAttributeDescriptorC&, StringC& value);  // as the job writes it. False: none of them

// 12.5, 3.0, 7, a text, a length in the user's unit; "": none
StringC GetVariantString(const ODM::DbVariantC&);
// A plain number in the user's unit, as files have it: of feet and inches in feet.
StringC GetLengthText(double metres);
// The other way, for an attribute with values of that type. Empty: the text is empty, "-----" or none of them.
ODM::DbVariantC ToVariant(const StringC&, int valueType);
// Metres. A plain number, as files and older jobs have it, is in the user's unit. NaN: no number.
double GetLength(const ODM::DbVariantC&);
inline ODM::DbVariantC MakeLength(double metres) {
  return {ODM::DbVariantC::VT_Real, metres, ODM::DbVariantC::U_Length};
}
}
