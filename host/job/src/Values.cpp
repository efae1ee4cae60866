#include "job/Values.h"

#include <charconv>

#include "Core.h"
#include "base/Zeta.h"

namespace EXP {
const char* GetClassWord(int coordinateClass) {
  static constexpr const char* words[] = {"Control",  "Adjusted",  "Reference", "Averaged",
                                          "Measured", "Navigated", "Estimated"};
  const int i = coordinateClass / 5 - 3;
  return coordinateClass % 5 == 0 && i >= 0 && i < 7 ? words[i] : "";
}

StringC DateTimeText(double day) {
  if (!(day > 0) || !std::isfinite(day)) return StringC();
  int y, mo, d, h, mi;
  double s;
  ZETA::MjdToCalendar(day + 0.5 / 86400, y, mo, d, h, mi, s);
  return StringC::Formatted(L"%04d-%02d-%02d %02d:%02d:%02d", y, mo, d, h, mi, int(s));
}
}

namespace QVB {
using V = ODM::DbVariantC;

bool ValueText(const V& value, StringC& text) {
  switch (value.GetValueType()) {
    case V::VT_Char:
      text = std::wstring(1, wchar_t(value.GetLong() & 0xff));
      return true;
    case V::VT_UChar:
    case V::VT_Short:
    case V::VT_UShort:
    case V::VT_Long:
    case V::VT_ULong:
      text = std::to_wstring(value.GetLong());
      return true;
    case V::VT_Float:
    case V::VT_Real: {
      if (!std::isfinite(value.GetReal())) return false;
      char buffer[400];
      const auto end = std::to_chars(buffer, std::end(buffer), value.GetReal(), std::chars_format::fixed, 6);
      text = StringC(std::string(buffer, end.ptr));
      return true;
    }
    case V::VT_WString:
    case V::VT_ASCIIString:
      text = value.GetString();
      return true;
    case V::VT_Boolean:
      text = value.GetBoolean() ? L"true" : L"false";
      return true;
    default:
      return false;
  }
}
bool IsSameValue(const V& a, const V& b) {
  StringC left, right;
  ValueText(a, left), ValueText(b, right);
  double first = 0, second = 0;
  return left == right ||
         (a.GetValueType() != b.GetValueType() && left.ToDouble(first) && right.ToDouble(second) && first == second);
}

// ---------------------------------------------------------------- codes

namespace {
AttributeT ReadAttribute(const ODM::DbCodeAttributeInstanceC& instance) {
  AttributeT attribute;
  if (const auto definition = instance.GetDescriptor(); !definition.IsNull()) {
    attribute.name = definition->GetName();
    attribute.type = definition->GetValueType();
  }
  attribute.value = instance.GetValue();
  if (!attribute.value.IsEmpty()) attribute.type = attribute.value.GetValueType();
  attribute.hasText = ValueText(attribute.value, attribute.text);
  return attribute;
}

std::vector<CodeT> Read(const ODM::DbCodeInstanceSetC& instances) {
  std::vector<CodeT> codes;
  for (const auto& record : instances.Select()) {
    CodeT& code = codes.emplace_back();
    code.instance = record;
    code.time = code.instance->GetTime();
    if (const auto descriptor = code.instance->GetCodeDescriptor(); !descriptor.IsNull()) {
      code.name = descriptor->GetName();
      code.description = descriptor->GetDescription();
      code.kind = descriptor->GetCodeKind();
      code.lineWork = descriptor->GetLineWork();
      if (const auto group = descriptor->GetCodeGroup(); !group.IsNull()) code.group = group->GetName();
    }
    ODM::DbCodeAttributeInstanceIteratorC attribute;
    code.instance->GetAttributeInstances()->Select(attribute);
    for (bool next = attribute.First(); next; next = attribute.Next())
      code.attributes.push_back(ReadAttribute(*attribute.GetCurrent()));
  }
  return codes;
}
}

std::vector<CodeT> ReadCodes(const ODM::DbTechnicalPointRefC& point) {
  return point.IsValid() ? Read(point->GetCodeInstances()) : std::vector<CodeT>();
}
std::vector<CodeT> ReadCodes(const ODM::DbFeatureRefC& feature) {
  return feature.IsValid() ? Read(feature->GetCodeInstances()) : std::vector<CodeT>();
}

void SetValues(const ODM::DbCodeInstanceRefC& code, const std::vector<ODM::DbVariantC>& values) {
  ODM::DbCodeAttributeInstanceIteratorC attribute;
  code->GetAttributeInstances()->Select(attribute);
  bool more = attribute.First();
  for (auto value = values.begin(); more && value != values.end(); ++value, more = attribute.Next())
    attribute.GetCurrent()->SetValue(*value);
}
void SetValues(const ODM::DbCodeInstanceRefC& code, const std::vector<AttributeT>& values) {
  for (const auto& attribute : code->GetAttributeInstances()->Select())
    for (const AttributeT& one : values)
      if (one.name == attribute->GetDescriptor()->GetName()) attribute->SetValue(one.value);
}

const CodeT* GetCurrent(const std::vector<CodeT>& codes) {
  const auto code = std::find_if(codes.rbegin(), codes.rend(), [](const CodeT& one) { return !one.name.IsEmpty(); });
  return code == codes.rend() ? nullptr : &*code;
}
CodeT ReadCode(const ODM::DbTechnicalPointRefC& point) {
  const std::vector<CodeT> codes = ReadCodes(point);
  const CodeT* code = GetCurrent(codes);
  return code ? *code : CodeT();
}

// ---------------------------------------------------------------- names of points

bool PointNamesC::IsFirst(const ODM::DbTechnicalPointRefC& point) const {
  if (!m_first) m_first = ODM::GetFirstPositions(m_job);
  return m_first->count(point.GetUniqueId());
}

StringC PointNamesC::Get(const ODM::DbTechnicalPointRefC& point, bool* changed) const {
  if (changed) *changed = false;
  if (!point.IsValid()) return StringC();
  const StringC name = point->GetPointId();
  if (IsFirst(point)) return name;
  if (changed) *changed = true;
  return name + L"@" + StringC(std::to_wstring(point.GetUniqueId()));
}

// ---------------------------------------------------------------- parameters of a coordinate system

namespace {
using WordsT = std::span<const char* const>;  // by number; null: the parameter is left out
constexpr const char* HEMISPHERES[] = {"north", "south"};
constexpr const char* ANGLE_CHOICES[] = {"gamma", "alpha"};
constexpr const char* YES_NO[] = {"false", "true"};
constexpr const char* HEIGHT_KINDS[] = {"undefined", "ellipsoidal", "orthometric"};
constexpr const char* MODELS[] = {"undefined", "bursaWolf", "molodensky"};
constexpr const char* CUSTOMIZED[] = {
    "Unknown",   "Swiss",        "New Zealand",     "Malayan RSO",    "Hungarian",       "Unknown",
    "Dutch",     "Finnish KKJ",  "Swiss 95",        "DK Bornholm",    "DK Jylland",      "DK Sjelland",
    "SK Krovak", "Romania ST70", "DK S34 Bornholm", "DK S34 Jylland", "DK S34 Sjelland", "Czech S-JTSK"};

struct EntryS {
  const char* name;
  ParamKindT kind;
  int index;  // of the value in the record
  WordsT words = {};
  const char* otherwise = nullptr;  // word of a number without one
};
using EntriesT = std::vector<EntryS>;

const EntriesT& ProjectionEntries(int kind) {
  static const EntryS e{"falseE", PK_Length, 0}, n{"falseN", PK_Length, 1}, lambda{"lambda0", PK_LatLong, 2},
      phi{"phi0", PK_LatLong, 3};
  static const EntriesT oblique{e,
                                n,
                                lambda,
                                phi,
                                {"angle", PK_LatLong, 4},
                                {"angleChoice", PK_Text, 5, ANGLE_CHOICES},
                                {"scale0", PK_Number, 6}};
  static const EntriesT stereographic{e, n, lambda, phi, {"scale0", PK_Number, 4}};
  static const std::map<int, EntriesT> all{
      {1, {e, n, lambda, phi, {"zoneWidth", PK_Angle, 4}, {"scale0", PK_Number, 5}}},
      {2, {{"hemisphere", PK_Text, 0, HEMISPHERES, "unknown"}, {"zoneNumber", PK_Integer, 1}}},
      {3, {e, n, lambda, phi, {"scale0", PK_Number, 4}, {"phi", PK_LatLong, 5}}},
      {4, {{"customizedProjectionKind", PK_Text, 0, CUSTOMIZED, "Unknown"}}},
      {5, oblique},
      {6, {e, n, lambda, phi}},
      {7, {e, n, lambda}},
      {8, {e, n, lambda, phi, {"phi1", PK_LatLong, 4}, {"phi2", PK_LatLong, 5}}},
      {9, stereographic},
      {10, {e, n, lambda, phi, {"angle", PK_Angle, 4}, oblique[5], oblique[6], {"rectify", PK_Text, 7, YES_NO}}},
      {11, stereographic}};
  static const EntriesT none;
  const auto found = all.find(kind);
  return found == all.end() ? none : found->second;
}

const EntriesT& TransformationEntries(int kind) {
  const auto heightKind = [](int index) { return EntryS{"heightKind", PK_Text, index, HEIGHT_KINDS, "undefined"}; };
  static const std::map<int, EntriesT> all{{1,
                                            {{"rotationX", PK_Angle, 2},
                                             {"rotationY", PK_Angle, 3},
                                             {"rotationZ", PK_Angle, 4},
                                             {"rotationOriginalX", PK_Length, 5},
                                             {"rotationOriginalY", PK_Length, 6},
                                             {"rotationOriginalZ", PK_Length, 7},
                                             {"shiftdX", PK_Length, 8},
                                             {"shiftdY", PK_Length, 9},
                                             {"shiftdZ", PK_Length, 10},
                                             {"scale", PK_Number, 11},
                                             heightKind(1),
                                             {"transformationModel", PK_Text, 0, MODELS, "undefined"}}},
                                           {2,
                                            {{"rotation", PK_Angle, 1},
                                             {"rotationOriginalX", PK_Length, 2},
                                             {"rotationOriginalY", PK_Length, 3},
                                             {"shiftdX", PK_Length, 4},
                                             {"shiftdY", PK_Length, 5},
                                             {"scale", PK_Number, 6},
                                             {"transformationModel", PK_Text, 0, MODELS, "undefined"}}},
                                           {3,
                                            {{"A0", PK_Number, 0},
                                             {"A1", PK_Number, 1},
                                             {"A2", PK_Number, 2},
                                             {"B0", PK_Number, 3},
                                             {"B1", PK_Number, 4},
                                             {"B2", PK_Number, 5},
                                             {"X0", PK_Length, 6},
                                             {"Y0", PK_Length, 7}}},
                                           {4,
                                            {{"parA", PK_Number, 0},
                                             {"parB", PK_Number, 1},
                                             {"parC", PK_Number, 2},
                                             {"X0", PK_Length, 3},
                                             {"Y0", PK_Length, 4},
                                             heightKind(5)}},
                                           {5, {heightKind(0)}},
                                           {6,
                                            {{"A11", PK_Number, 0},
                                             {"A12", PK_Number, 1},
                                             {"A21", PK_Number, 2},
                                             {"A22", PK_Number, 3},
                                             {"A31", PK_Number, 4},
                                             {"A32", PK_Number, 5},
                                             {"lambda0", PK_LatLong, 6},
                                             {"phi0", PK_LatLong, 7},
                                             {"X0", PK_Length, 8},
                                             {"Y0", PK_Length, 9},
                                             {"Z0", PK_Length, 10},
                                             {"characteristicDistance", PK_Length, 11},
                                             {"sigmaXY", PK_Length, 12},
                                             {"sigmaZ", PK_Length, 13},
                                             {"observations", PK_Integer, 14},
                                             {"positions", PK_Integer, 15},
                                             heightKind(16)}}};
  static const EntriesT none;
  const auto found = all.find(kind);
  return found == all.end() ? none : found->second;
}

std::vector<ParamT> Describe(const EntriesT& entries, const ODM::DbParamC* parameter) {
  std::vector<ParamT> params;
  if (!parameter) return params;
  for (const EntryS& entry : entries) {
    const double value = parameter->GetValues()[size_t(entry.index)];
    StringC text;
    if (entry.kind == PK_Text) {
      const bool known = value >= 0 && value < double(entry.words.size());
      const char* word = known ? entry.words[size_t(value)] : entry.otherwise;
      if (!word) continue;
      text = StringC(word);
    }
    params.push_back({entry.name, entry.kind, value, text});
  }
  return params;
}
}

std::vector<ParamT> DescribeProjection(const ODM::DbProjectionRefC& record) {
  return record.IsValid() ? Describe(ProjectionEntries(record->GetProjectionKind()), record->GetParameter())
                          : std::vector<ParamT>();
}
std::vector<ParamT> DescribeTransformation(const ODM::DbTransformationRefC& record) {
  return record.IsValid() ? Describe(TransformationEntries(record->GetTransformationKind()), record->GetParameter())
                          : std::vector<ParamT>();
}
}
