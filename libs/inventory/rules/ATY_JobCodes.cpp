#include "inventory/rules/ATY_JobCodes.h"

#include "base/HostTexts.h"
#include "gui/ComboLine.h"
#include "gui/Config.h"
#include "job/Filters.h"
#include "job/Values.h"

namespace ATY {
using VariantT = ODM::DbVariantC;

namespace {
// The user's unit in metres; of feet and inches the foot.
double GetLengthUnit() {
  double unit = 1;
  GUI::String2Value(L"1", GUI::ComboLineCtrlC::IC_Distance, unit);
  return unit;
}

template <class RefT>
RefT FindNamed(auto&& all, const StringC& name) {
  RefT found;
  for (const auto& one : all) {
    if (one->GetName() == name) return one;
    if (found.IsNull() && IsSame(one->GetName(), name)) found = one;
  }
  return found;
}
}

ODM::DbCodeDescriptorRefC FindCode(ODM::DbDatabaseC& job, const StringC& name, unsigned kinds) {
  ODM::DbCodeKindFilterC kind(kinds);
  const ODM::DbCodeDescriptorFilterListC filters{&kind};
  return FindNamed<ODM::DbCodeDescriptorRefC>(ODM::DbCodeDescriptorExtentC(job).Select(&filters), name);
}
ODM::DbCodeDescriptorRefC FindPointCode(ODM::DbDatabaseC& job, const StringC& name) {
  return FindCode(job, name, ODM::DbCodeDescriptorC::POINT_CODES);
}

std::vector<ODM::DbCodeAttributeDescriptorRefC> GetAttributes(const ODM::DbCodeDescriptorRefC& code) {
  std::vector<ODM::DbCodeAttributeDescriptorRefC> attributes;
  if (code.IsNull()) return attributes;
  for (const auto& attribute : code->GetAttributeDescriptors().Select()) attributes.push_back(attribute);
  return attributes;
}
ODM::DbCodeAttributeDescriptorRefC FindAttribute(const ODM::DbCodeDescriptorRefC& code, const StringC& name) {
  return FindNamed<ODM::DbCodeAttributeDescriptorRefC>(GetAttributes(code), name);
}
std::vector<StringC> GetChoices(const ODM::DbCodeAttributeDescriptorC& attribute) {
  std::vector<StringC> choices;
  VariantT choice;
  for (bool more = attribute.GetFirstChoice(choice); more; more = attribute.GetNextChoice(choice))
    choices.push_back(GetVariantString(choice));
  return choices;
}
bool TakeChoice(const ODM::DbCodeAttributeDescriptorC& attribute, StringC& value) {
  const auto choices = GetChoices(attribute);
  const VariantT typed = ToVariant(value, attribute.GetValueType());
  auto found = std::ranges::find(choices, value);
  if (found == choices.end())
    found = std::ranges::find_if(
        choices, [&](const StringC& one) { return IsSame(one, value) || QVB::IsSameValue(one, typed); });
  if (found != choices.end()) value = *found;
  return found != choices.end();
}

StringC GetVariantString(const VariantT& value) {
  switch (value.GetValueType()) {
    case VariantT::VT_Char:
    case VariantT::VT_Short:
    case VariantT::VT_Long:
      return StringC::Formatted(L"%ld", value.GetLong());
    case VariantT::VT_UChar:
    case VariantT::VT_UShort:
    case VariantT::VT_ULong:
      return StringC::Formatted(L"%lu", value.GetULong());
    case VariantT::VT_Float:
    case VariantT::VT_Real: {
      const double number = value.GetReal();
      if (!std::isfinite(number)) return {};
      if (value.GetUnit() == VariantT::U_Length) return GetLengthText(number);
      std::wstring text = StrFormat(L"%lf", number);
      while (text.ends_with(L'0') && text[text.size() - 2] != L'.') text.pop_back();
      return text;
    }
    case VariantT::VT_WString:
      return value.GetString();
    case VariantT::VT_ASCIIString:
      return StringC(value.GetASCIIString());
    default:
      return {};
  }
}

StringC GetLengthText(double metres) {
  // Without decimals the user sees inches all the same: they need two of a foot.
  const bool hasInches = GUI::Value2String(metres, GUI::ComboLineCtrlC::IC_Distance).Find(L"'") >= 0;
  return GUI::Value2String(metres / GetLengthUnit(), GUI::ComboLineCtrlC::IC_Float, false,
                           std::max(hasInches ? 2 : 0, GUI::ConfigC::Instance()->GetDecimalPlacesDistance()));
}

VariantT ToVariant(const StringC& text, int valueType) {
  if (text.IsEmpty() || text == HostText(HOST_Dashes)) return {};
  if (valueType == VariantT::VT_Long) {
    long whole = 0;
    return text.ToLong(whole) ? VariantT(VariantT::VT_Long, whole) : VariantT();
  }
  if (valueType == VariantT::VT_Real) {
    double real = 0;
    return text.ToDouble(real) ? VariantT(VariantT::VT_Real, real) : VariantT();
  }
  return text;
}

double GetLength(const VariantT& value) {
  if (value.GetValueType() == VariantT::VT_Real && value.GetUnit() == VariantT::U_Length) return value.GetReal();
  double number = 0;
  const bool isNumber = GetVariantString(value).ToDouble(number);
  return isNumber ? number * GetLengthUnit() : std::numeric_limits<double>::quiet_NaN();
}
}
