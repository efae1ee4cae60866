#include "description/KNM_StakeDescription.h"

#include "gui/ComboLine.h"
#include "gui/ValueText.h"

namespace KNM {
namespace {
StringC Length(const ABL::DoubleValueC& value, int kind = GUI::ComboLineCtrlC::IC_Distance) {
  if (!value.Valid) return {};
  const StringC number = GUI::Value2String(value.Value, kind);
  const bool hasMarks = GUI::Value2String(value.Value, kind, true) == number;  // feet and inches say their units
  return hasMarks ? number : number + GUI::GetUnitText(kind);
}
StringC AbsoluteIf(const ABL::DoubleValueC& value, bool isAboveZero) {
  return value.Valid && IsAboveZero(value.Value) == isAboveZero ? Length(std::abs(value.Value)) : StringC();
}

StringC GetValue(StakeElementT type, const StakedPointS& values) {
  switch (type) {
    case SE_PointId:
      return values.designId;
    case SE_Chainage:
      return Length(values.chainage, GUI::ComboLineCtrlC::IC_Chainage);
    case SE_Code:
      return values.code;
    case SE_CodeDescription:
      return values.codeDescription;
    case SE_Distance:
      return Length(values.distance);
    case SE_OffsetLeft:
      return AbsoluteIf(values.offset, false);
    case SE_OffsetRight:
      return AbsoluteIf(values.offset, true);
    case SE_Cut:
      return AbsoluteIf(values.heightDifference, false);
    case SE_Fill:
      return AbsoluteIf(values.heightDifference, true);
    case SE_Height:
      return Length(values.GetHeight());
    case SE_LineName:
      return values.line;
    case SE_DistanceAlong:
      return Length(values.distanceAlong);
    case SE_COUNT:
      break;
  }
  return {};
}
}

StringC ComposeStakeDescription(const StakeElementsT& elements, const StakedPointS& values) {
  StringC text;
  for (size_t position = 0; position < elements.size(); ++position) {
    const auto element =
        std::find_if(elements.begin(), elements.end(), [&](const auto& one) { return one.unPosition == position; });
    if (element == elements.end() || !element->bEnabled || !(values.isLine ? element->bForLines : element->bForPoints))
      continue;
    const StringC value = GetValue(element->eType, values);
    if (value.IsEmpty()) continue;
    if (!text.IsEmpty()) text += L' ';
    text += element->strPrefix + value;
  }
  return text;
}
}
