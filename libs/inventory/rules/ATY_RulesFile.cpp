#include "inventory/rules/ATY_RulesFile.h"

#include "base/Clock.h"
#include "base/Xml.h"
#include "brannlib/files/IO_XmlStreamWriter.h"
#include "brannlib/run/GUIEx_Util.h"
#include "inventory/rules/ATY_JobCodes.h"
#include "inventory/rules/ATY_Messages.h"

namespace ATY {
namespace {
constexpr const wchar_t* VERSION = L"1.1";
constexpr int MAX_DEPTH = 40, SECONDS = 19;  // the text of a time up to its full seconds
constexpr uint64_t MAX_SIZE = 50'000'000;

struct FileErrorS {
  int number;
  TextTokenT text;
};

// The elements that are open around the present one.
struct PlaceC {
  bool isInRules = false, isInDisplay = false, isInConditionList = false, isInFilterList = false;
  CodeC* code = nullptr;
  AttributeC* attribute = nullptr;
  AttributeParentConditionC* condition = nullptr;
  AttributeChoiceListFilterC* filter = nullptr;
  CodeMappingS* mapping = nullptr;
};

class RulesReaderC {
 public:
  RulesReaderC(XML::ReaderC& reader, CodeRulesS& rules) : m_reader(reader), m_rules(rules) {}
  void ReadChildren(const XML::XMLDocObjectC& parent, const PlaceC& place, int depth) {
    if (depth > MAX_DEPTH) throw FileErrorS{8402, M_ATY_ERR_8402};
    for (auto child = m_reader.FirstChild(parent); child; child = m_reader.NextChild(parent))
      Read(*child, place, depth);
  }

 private:
  static StringC Get(const XML::XMLDocObjectC& element, const char* name) {
    const StringC* value = element.GetAttribute(name);
    return value ? *value : StringC();
  }
  static StringC Need(const StringC& text, const FileErrorS& error) {
    if (text.IsEmpty()) throw error;
    return text;
  }
  static StringC TextOf(const XML::XMLDocObjectC& element) {
    StringC text = element.GetText();
    text.Trim(L" \t\r\n");
    return text;
  }

  void Read(const XML::XMLDocObjectC& element, const PlaceC& around, int depth) {
    constexpr FileErrorS noParent{8405, M_ATY_ERR_8405}, noValue{8404, M_ATY_ERR_8404};
    const std::string tag = element.GetTag();
    PlaceC place = around;
    // Each is complete before it joins what it belongs to, so that no pointer outlives a growing list.
    if (tag == "Code" && place.isInRules) {
      CodeC code{TextOf(element), {}};
      place.code = &code;
      ReadChildren(element, place, depth + 1);
      m_rules.codelist.codes.push_back(std::move(code));
      return;
    }
    if (tag == "CodeAttribute" && place.code) {
      AttributeC attribute{Need(TextOf(element), {8403, M_ATY_ERR_8403}), {}, {}};
      place.attribute = &attribute;
      ReadChildren(element, place, depth + 1);
      place.code->attributes.push_back(std::move(attribute));
      return;
    }
    if (tag == "Condition" && place.isInDisplay) {
      AttributeParentConditionC condition{Need(Get(element, "parentName"), noParent), {}};
      place.condition = &condition;
      ReadChildren(element, place, depth + 1);
      place.attribute->conditions.push_back(std::move(condition));
      return;
    }
    if (tag == "Filter" && place.isInDisplay) {
      AttributeChoiceListFilterC filter{
          Need(Get(element, "parentName"), noParent), Need(Get(element, "parentValue"), {8406, M_ATY_ERR_8406}), {}};
      place.filter = &filter;
      ReadChildren(element, place, depth + 1);
      place.attribute->filters.push_back(std::move(filter));
      return;
    }
    if (tag == "CodeMapping") {
      CodeMappingS mapping{Need(Get(element, "applicationName"), {8452, M_ATY_ERR_8452}), {}};
      place.mapping = &mapping;
      ReadChildren(element, place, depth + 1);
      m_rules.mappings.push_back(std::move(mapping));
      return;
    }
    if (tag == "parentList" && place.isInConditionList)
      place.condition->values.push_back(Need(Get(element, "value"), noValue));
    if (tag == "textList" && place.isInFilterList) place.filter->values.push_back(Need(Get(element, "value"), noValue));
    if (tag == "Param" && place.mapping)
      place.mapping->names.emplace_back(Need(Get(element, "internalName"), noValue), Get(element, "codelistName"));
    place.isInRules |= tag == "AttributeRules";
    place.isInDisplay |= tag == "Display" && place.attribute;
    place.isInConditionList |= tag == "parentConditionList" && place.condition;
    place.isInFilterList |= tag == "textChoiceList" && place.filter;
    ReadChildren(element, place, depth + 1);
  }

  XML::ReaderC& m_reader;
  CodeRulesS& m_rules;
};

void Need(const StringC& text, const FileErrorS& error) {
  if (text.IsEmpty()) throw error;
}

void WriteValues(IO::XmlStreamWriterC& file, const char* list, const char* element,
                 const std::vector<StringC>& values) {
  if (values.empty()) return;
  file.StartElement(list);
  for (const StringC& value : values) file.StartElement(element).WriteAttribute("value", value).EndElement();
  file.EndElement();
}

void WriteDisplay(IO::XmlStreamWriterC& file, const AttributeC& attribute) {
  if (attribute.conditions.empty() && attribute.filters.empty()) return;
  file.StartElement("Display");
  for (const auto& condition : attribute.conditions) {
    Need(condition.parent, {8407, M_ATY_ERR_8407});
    file.StartElement("Condition").WriteAttribute("parentName", condition.parent);
    WriteValues(file, "parentConditionList", "parentList", condition.values);
    file.EndElement();
  }
  for (const auto& filter : attribute.filters) {
    Need(filter.parent, {8407, M_ATY_ERR_8407});
    Need(filter.parentValue, {8408, M_ATY_ERR_8408});
    file.StartElement("Filter").WriteAttribute("parentName", filter.parent);
    file.WriteAttribute("parentValue", filter.parentValue);
    WriteValues(file, "textChoiceList", "textList", filter.values);
    file.EndElement();
  }
  file.EndElement();
}

void WriteMappings(IO::XmlStreamWriterC& file, const std::vector<CodeMappingS>& mappings) {
  for (const CodeMappingS& mapping : mappings) {
    Need(mapping.application, {8451, M_ATY_ERR_8451});
    file.StartElement("CodeMapping").WriteAttribute("applicationName", mapping.application);
    for (const auto& [internal, name] : mapping.names) {
      file.StartElement("Param").WriteAttribute("internalName", internal);
      file.WriteAttribute("codelistName", name).EndElement();
    }
    file.EndElement();
  }
}

// ---- against the job

class RulesCheckC {
 public:
  RulesCheckC(ODM::DbDatabaseC& job, const StringC& name)
      : m_job(job), m_file(name), m_jobName(job.GetJob()->GetName()) {}

  bool Check(CodelistC& list) const {
    std::set<uint32_t> known;
    for (CodeC& code : list.codes) {
      auto inJob = FindPointCode(m_job, code.name);
      if (inJob.IsNull()) inJob = FindCode(m_job, code.name, ~ODM::DbCodeDescriptorC::POINT_CODES);  // one of lines
      if (inJob.IsNull()) return Warn(8412, M_ATY_WRN_8412, m_file, code.name, m_jobName);
      if (!known.insert(inJob.GetUniqueId()).second) return Warn(8401, M_ATY_WRN_8401, m_file, code.name);
      code.name = inJob->GetName();
      if (!Check(code, inJob)) return false;
    }
    return true;
  }

 private:
  using DefinitionT = ODM::DbCodeAttributeDescriptorC;

  bool Check(CodeC& code, const ODM::DbCodeDescriptorRefC& inJob) const {
    std::set<uint32_t> known;
    for (AttributeC& attribute : code.attributes) {
      const auto definition = FindAttribute(inJob, attribute.name);
      if (definition.IsNull()) return Warn(8413, M_ATY_WRN_8413, m_file, attribute.name, code.name, m_jobName);
      if (!known.insert(definition.GetUniqueId()).second)
        return Warn(8411, M_ATY_WRN_8411, m_file, attribute.name, code.name);
      attribute.name = definition->GetName();
      if (!CheckItself(code, attribute, *definition) || !CheckParents(code, attribute, inJob)) return false;
    }
    return true;
  }

  bool CheckItself(const CodeC& code, AttributeC& attribute, const DefinitionT& definition) const {
    if (attribute.conditions.size() > 1) return Warn(8414, M_ATY_WRN_8414, m_file, attribute.name, code.name);
    const bool isRuled = !attribute.conditions.empty() || !attribute.filters.empty();
    if (isRuled && definition.GetStatus() & DefinitionT::CAS_Fixed)
      return Warn(8417, M_ATY_WRN_8417, m_file, m_jobName, attribute.name, code.name);
    if (attribute.filters.empty()) return true;
    if (!(definition.GetStatus() & DefinitionT::CAS_HasChoiceList))
      return Warn(8415, M_ATY_WRN_8415, m_file, attribute.name, code.name, m_jobName);
    for (auto& filter : attribute.filters)
      for (StringC& value : filter.values)
        if (!TakeChoice(definition, value))
          return Warn(8416, M_ATY_WRN_8416, m_file, attribute.name, code.name, value, m_jobName);
    return true;
  }

  bool CheckParents(const CodeC& code, AttributeC& attribute, const ODM::DbCodeDescriptorRefC& inJob) const {
    for (auto& condition : attribute.conditions) {
      const auto parent = TakeParent(code, attribute, condition.parent, inJob);
      if (parent.IsNull()) return false;
      for (StringC& value : condition.values)
        if (!TakeChoice(*parent, value)) return Warn(8422, M_ATY_WRN_8422, m_file, value, attribute.name, code.name);
    }
    for (auto& filter : attribute.filters) {
      const auto parent = TakeParent(code, attribute, filter.parent, inJob);
      if (parent.IsNull()) return false;
      if (!TakeChoice(*parent, filter.parentValue))
        return Warn(8421, M_ATY_WRN_8421, m_file, filter.parentValue, attribute.name, code.name);
    }
    return true;
  }

  // A parent stands before its attribute, so that attributes never wait for each other.
  ODM::DbCodeAttributeDescriptorRefC TakeParent(const CodeC& code, const AttributeC& attribute, StringC& parent,
                                                const ODM::DbCodeDescriptorRefC& inJob) const {
    const auto wanted = FindAttribute(inJob, parent);
    for (const auto& definition : GetAttributes(inJob)) {
      if (definition->GetName() == attribute.name) break;
      if (definition != wanted) continue;
      parent = definition->GetName();
      if (definition->GetStatus() & DefinitionT::CAS_HasChoiceList) return definition;
      Warn(8420, M_ATY_WRN_8420, m_file, parent, attribute.name, code.name);
      return {};
    }
    Warn(8419, M_ATY_WRN_8419, m_file, parent, attribute.name, code.name, m_jobName);
    return {};
  }

  ODM::DbDatabaseC& m_job;
  StringC m_file, m_jobName;
};
}

bool ReadCodeRules(const StringC& path, CodeRulesS& rules) {
  const StringC name = IO::Path::GetFileNameWithoutExtension(path);
  XML::ReaderC reader(path);
  const auto root = IO::File::GetSize(path) > MAX_SIZE ? nullptr : reader.ReadRoot();
  if (!root) return Warn(8400, M_ATY_ERR_8400, name, reader.GetError());
  const StringC* version = root->GetAttribute("version");
  if (!version || *version != StringC(VERSION))
    return Warn(8409, M_ATY_WRN_8409, name, version ? *version : StringC(), StringC(VERSION));
  CodeRulesS read;
  try {
    RulesReaderC(reader, read).ReadChildren(*root, {}, 1);
  } catch (const FileErrorS& error) {
    return Warn(error.number, error.text, name);
  }
  rules = std::move(read);
  return true;
}

bool WriteCodeRules(const StringC& path, const CodeRulesS& rules, const StringC& company) {
  try {
    const double now = BSS::ClockC::Instance().Now();
    IO::XmlStreamWriterC file(path);
    file.WriteHeader().StartElement("CodeRules").WriteAttribute("version", StringC(VERSION));
    file.WriteAttribute("company", company).WriteAttribute("timeStamp", GUIEx::TimeToIsoString(now).Left(SECONDS));
    file.StartElement("AttributeRules");
    for (const CodeC& code : rules.codelist.codes) {
      file.StartElement("Code").WriteText(code.name);
      for (const AttributeC& attribute : code.attributes) {
        file.StartElement("CodeAttribute").WriteText(attribute.name);
        WriteDisplay(file, attribute);
        file.EndElement();
      }
      file.EndElement();
    }
    file.EndElement();
    WriteMappings(file, rules.mappings);
    file.Close();
    return true;
  } catch (const FileErrorS& error) {
    return Warn(error.number, error.text);
  } catch (const IO::IOException& error) {
    return Warn(8453, M_ATY_ERR_8453, IO::Path::GetFileName(path), error.Message);
  }
}

bool CheckCodeRules(CodeRulesS& rules, ODM::DbDatabaseC& job, const StringC& name) {
  return RulesCheckC(job, name).Check(rules.codelist);
}
}
