#include "system/SurveyImport.h"

#include <charconv>

#include "app/AppSystemInfo.h"
#include "geometry/Cvt.h"
#include "job/Codes.h"
#include "job/Features.h"
#include "job/NewPoint.h"

namespace ABL::Screens {
namespace {
using CodeT = RCL::SurveyS::CodeS;
using DescriptorT = ODM::DbCodeDescriptorC;
using VariantT = ODM::DbVariantC;

// Files tell no types. A real number always has six decimals. A whole one may be a name, as "007" is: only a job that
// has the code can tell.
std::optional<double> ToReal(const StringC& value) {
  constexpr size_t decimals = 6;
  const std::string text = value.ToUtf8();
  const char* last = text.data() + text.size();
  double number = 0;
  const auto [end, error] = std::from_chars(text.data(), last, number, std::chars_format::fixed);
  const size_t point = text.find('.');
  const bool isReal = error == std::errc() && end == last && point != text.npos && point + decimals + 1 == text.size();
  return isReal ? std::optional(number) : std::nullopt;
}

std::optional<int> ToWhole(const StringC& value) {
  const std::string text = value.ToUtf8();
  int number = 0;
  const auto [end, error] = std::from_chars(text.data(), text.data() + text.size(), number);
  return error == std::errc() && std::to_string(number) == text ? std::optional(number) : std::nullopt;
}

// The attributes with whole numbers in the code list of the measuring job: kind and name of the code, then their own.
std::set<std::tuple<int, StringC, StringC>> FindWholeNumbers() {
  std::set<std::tuple<int, StringC, StringC>> found;
  if (ODM::DbDatabaseC* job = GetMeasJob())
    for (const auto& code : ODM::DbCodeDescriptorExtentC(*job).Select())
      for (const auto& attribute : code->GetAttributeDescriptors().Select())
        if (attribute->GetValueType() == VariantT::VT_Long)
          found.insert({code->GetCodeKind(), code->GetName(), attribute->GetName()});
  return found;
}

// The code list of the job: each code with all attributes that it has anywhere in the file.
class CodeListC {
 public:
  explicit CodeListC(ODM::DbDatabaseC& job) : m_job(job) {}

  void Add(int kind, const CodeT& code, bool isArea = false) {
    if (code.name.IsEmpty()) return;
    EntryT& entry = m_entries[{kind, code.name}];
    if (entry.first.name.IsEmpty()) entry.first = code;
    entry.hasLines |= !isArea;
    for (const auto& value : code.values) {
      if (value.first.IsEmpty()) continue;
      const auto isSame = [&](const AttributeT& attribute) { return attribute.name == value.first; };
      auto known = std::find_if(entry.attributes.begin(), entry.attributes.end(), isSame);
      if (known == entry.attributes.end())
        known = entry.attributes.insert(known,
                                        {value.first, true, m_wholeNumbers.contains({kind, code.name, value.first})});
      known->isReal = known->isReal && ToReal(value.second);
      known->isWhole = known->isWhole && ToWhole(value.second);
    }
  }
  void Store() {
    for (auto& [key, entry] : m_entries) {
      entry.record = m_job.Create<DescriptorT>();
      entry.record->SetCodeKind(key.first);
      entry.record->SetName(key.second);
      entry.record->SetDescription(entry.first.description);
      if (!entry.hasLines) entry.record->SetLineWork(DescriptorT::LW_Area);
      if (!entry.first.group.IsEmpty()) entry.record->SetCodeGroup(GetGroup(entry.first.group));
      for (const auto& one : entry.attributes) {
        auto attribute = m_job.Create<ODM::DbCodeAttributeDescriptorC>();
        attribute->SetName(one.name);
        attribute->SetValueType(one.isReal    ? VariantT::VT_Real
                                : one.isWhole ? VariantT::VT_Long
                                              : VariantT::VT_WString);
        attribute->SetCodeDescriptor(entry.record);
      }
    }
  }
  template <class T>
  void Give(const ODM::RefC<T>& owner, int kind, const CodeT& code) {
    if (code.name.IsEmpty()) return;
    const auto instance = m_job.Add(ODM::DbCodeInstanceC(m_entries.at({kind, code.name}).record));
    instance->SetOwner(owner);
    for (const auto& attribute : instance->GetAttributeInstances()->Select()) {
      const auto definition = attribute->GetDescriptor();
      const auto isSame = [&](const auto& value) { return value.first == definition->GetName(); };
      const auto value = std::find_if(code.values.begin(), code.values.end(), isSame);
      if (value == code.values.end()) continue;
      const auto type = definition->GetValueType();
      attribute->SetValue(type == VariantT::VT_Real   ? VariantT(type, *ToReal(value->second))
                          : type == VariantT::VT_Long ? VariantT(type, *ToWhole(value->second))
                                                      : VariantT(value->second));
    }
  }

 private:
  struct AttributeT {
    StringC name;
    bool isReal, isWhole;
  };
  struct EntryT {
    CodeT first;
    std::vector<AttributeT> attributes;
    bool hasLines = false;  // else it belongs to areas
    ODM::DbCodeDescriptorRefC record;
  };
  ODM::DbCodeGroupRefC GetGroup(const StringC& name) {
    auto& group = m_groups[name];
    if (group.IsNull()) {
      group = m_job.Create<ODM::DbCodeGroupC>();
      group->SetName(name);
    }
    return group;
  }
  ODM::DbDatabaseC& m_job;
  const std::set<std::tuple<int, StringC, StringC>> m_wholeNumbers = FindWholeNumbers();
  std::map<std::pair<int, StringC>, EntryT> m_entries;
  std::map<StringC, ODM::DbCodeGroupRefC> m_groups;
};

ODM::DbTechnicalPointRefC StorePoint(ODM::DbDatabaseC& job, const RCL::SurveyS::PointS& source) {
  auto position = GMP::ToPosition(source.place);
  if (!source.place.HasPlan()) position.GetCRS().SetSystemKind(SDI::CrsC::CS_Vertical);
  position.SetCoordinateClass(SDI::PositionC::CC_Control);
  const auto point = ODM::CreateTechnicalPoint(job, source.name, position);
  ODM::DbTechnicalPointGenResultAccessorC annotations(point);
  for (int i = 0; i < int(source.annotations.size()); ++i)
    if (const StringC& text = source.annotations[size_t(i)]; !text.IsEmpty())
      annotations.SetPointAnnotation(i, text.c_str());
  return point;
}

Ptr<GMP::PolycurveC> MakeShape(const RCL::SurveyS::LineS& source,
                               const std::vector<ODM::DbTechnicalPointRefC>& points) {
  source.line->MapPoints([&](GMP::Point3DC& corner) {
    if (corner.GetID() > 0) corner.SetID(int(points.at(size_t(corner.GetID()) - 1).GetUniqueId()));
    return true;
  });
  if (!source.isArea) return source.line;
  Ptr<GMP::Area2DC> area = new GMP::Area2DC;
  for (int i = 0; i < source.line->GetSegmentCount(); ++i)
    if (Ptr<GMP::SegmentC> side; source.line->GetSegment(i, side) >= 0) area->AddSegment(*side);
  return area;
}
}

void StoreSurvey(ODM::DbDatabaseC& job, const RCL::SurveyS& survey) {
  CodeListC codes(job);
  for (const auto& point : survey.points) codes.Add(DescriptorT::CK_Point, point.code);
  for (const auto& line : survey.lines) codes.Add(DescriptorT::CK_Line, line.code, line.isArea);
  codes.Store();
  std::vector<ODM::DbTechnicalPointRefC> points;
  for (const auto& point : survey.points) {
    points.push_back(StorePoint(job, point));
    codes.Give(points.back(), DescriptorT::CK_Point, point.code);
  }
  std::set<std::pair<bool, StringC>> names;
  std::map<StringC, int> numbers;
  for (const auto& line : survey.lines) {
    StringC name = line.name;  // apps find a line again by its name
    for (int& number = numbers.try_emplace(name, 1).first->second; !names.insert({line.isArea, name}).second;)
      name = line.name + StringC::Formatted(L"-%d", ++number);
    auto feature = job.Create<ODM::DbFeatureC>();
    feature->SetName(name);
    feature->SetFeatureKind(line.isArea ? ODM::DbFeatureC::FK_Area : ODM::DbFeatureC::FK_Line3D);
    feature->SetGeometry(MakeShape(line, points));
    feature->SetDisplayAttributes(line.code.display);
    codes.Give(feature, DescriptorT::CK_Line, line.code);
  }
}
}
