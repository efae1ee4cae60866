#include "model/VIZ_BaseSurveyModel.h"

#include "app/AppSystemInfo.h"
#include "app/SystemState.h"
#include "base/SafeFile.h"
#include "brannlib/files/Encoding.h"
#include "brannlib/files/IO_Files.h"
#include "job/Codes.h"
#include "job/Features.h"

namespace VIZ {
struct BaseSurveyModelC::StateS {
  Ptr<ConfigModelC> config;
  Ptr<ABL::SurveyModelC> tps, gps;
  std::vector<ClassCodeT> classCodes;
  StringC classCode;
  LineCodeT lineCode = LC_Point;
  bool usesOffset = false;
  OffsetT offsetType = OT_Farther;
  double offset = 0;
  std::unordered_map<StringC, ODM::DbCodeDescriptorRefC> knownCodes;
};

BaseSurveyModelC::BaseSurveyModelC(Ptr<ConfigModelC> config, Ptr<ABL::SurveyModelC> tps, Ptr<ABL::SurveyModelC> gps)
    : m_state(std::make_unique<StateS>()) {
  m_state->config = config;
  m_state->classCode = config->ClassCode;
  m_state->tps = tps;
  m_state->gps = gps;
}
BaseSurveyModelC::~BaseSurveyModelC() = default;

ConfigModelC* BaseSurveyModelC::GetConfigModel() const { return m_state->config.p; }
ABL::SurveyModelC* BaseSurveyModelC::GetTpsSurveyModel() const { return m_state->tps.p; }
ABL::SurveyModelC* BaseSurveyModelC::GetGpsSurveyModel() const { return m_state->gps.p; }
ABL::SurveyModelC* BaseSurveyModelC::GetActiveSurveyModel() const {
  return ABL::QuerySystemState() ? GetGpsSurveyModel() : GetTpsSurveyModel();
}
LineCodeT BaseSurveyModelC::GetLineCode() const { return m_state->lineCode; }
void BaseSurveyModelC::SetLineCode(LineCodeT code) { m_state->lineCode = code; }
bool BaseSurveyModelC::IsUseOffsets() const { return m_state->usesOffset; }
void BaseSurveyModelC::SetUseOffsets(bool use) { m_state->usesOffset = use; }
OffsetT BaseSurveyModelC::GetOffsetType() const { return m_state->offsetType; }
void BaseSurveyModelC::SetOffsetType(OffsetT type) { m_state->offsetType = type; }
double BaseSurveyModelC::GetOffset() const { return m_state->offset; }
void BaseSurveyModelC::SetOffset(double metres) { m_state->offset = metres; }
std::unordered_map<StringC, ODM::DbCodeDescriptorRefC>& BaseSurveyModelC::GetKnownCodes() {
  return m_state->knownCodes;
}
const std::vector<BaseSurveyModelC::ClassCodeT>& BaseSurveyModelC::GetClassCodes() const { return m_state->classCodes; }

// ---- the table: three characters, a comma, the description, a comma, the kind. Other lines are remarks.

bool BaseSurveyModelC::ReadCodeFile() {
  m_state->classCodes.clear();
  const unsigned jobDevice = ABL::AppSystemInfoC::Instance()->GetJobDevice(ABL::AppSystemInfoC::JM_MeasJob);
  std::optional<std::string> table;
  for (const unsigned device : {jobDevice, unsigned(ABL::AppSystemInfoC::eLocalMemory)}) {
    const StringC folder = IO::Utils::GetFolderPath(device, IO::F_Data);
    if (!table && !folder.IsEmpty()) table = BSS::ReadFile(IO::Path::Combine(folder, CODE_TABLE).ToPath());
  }
  if (!table) return false;
  if (table->starts_with(IO::UTF8_MARK)) table->erase(0, IO::UTF8_MARK.size());  // it would hide the first code
  std::istringstream lines(*table);
  for (std::string line; std::getline(lines, line);) {
    constexpr size_t codeLength = 3;
    const size_t first = line.find(','), second = line.find(',', first + 1);
    if (first != codeLength || second == std::string::npos) continue;
    ClassCodeT entry{IO::DecodeText(line.substr(0, first)), IO::DecodeText(line.substr(first + 1, second - first - 1)),
                     IO::DecodeText(line.substr(second + 1))};
    for (StringC* field : {&entry.code, &entry.description, &entry.kind}) field->Trim(L" \t\r");
    if (!entry.code.IsEmpty()) m_state->classCodes.push_back(std::move(entry));
  }
  return true;
}

const BaseSurveyModelC::ClassCodeT* BaseSurveyModelC::SearchClassCode(const StringC& code) const {
  const auto& all = m_state->classCodes;
  const auto found = std::find_if(all.begin(), all.end(), [&](const ClassCodeT& one) { return one.code == code; });
  return found == all.end() ? nullptr : &*found;
}

const StringC& BaseSurveyModelC::GetClassCode() const { return m_state->classCode; }
void BaseSurveyModelC::KeepClassCode() const {
  GetConfigModel()->ClassCode = GetClassCode();
  GetConfigModel()->Store();
}
void BaseSurveyModelC::ChooseClassCode(const StringC& code) {
  m_state->classCode = code;
  const ClassCodeT* entry = SearchClassCode(code);
  if (entry && entry->kind == L"P") SetLineCode(LC_Point);
}

// ---- line codes

void BaseSurveyModelC::SelectNextLineCode(LineCodeT stored) {
  if (stored == LC_Begin || stored == LC_Arc) stored = LC_Continue;
  SetLineCode(stored == LC_Close ? LC_Begin : stored);
}

StringC GetDescription(LineCodeT code) {
  constexpr TextTokenT texts[] = {V_VIZ_LC_BEGIN_LINE, V_VIZ_LC_CONT_LINE,  V_VIZ_LC_SPLINE,
                                  V_VIZ_LC_ARC,        V_VIZ_LC_RECTANGLE,  V_VIZ_LC_PARALELOGRAM,
                                  V_VIZ_LC_POINT,      V_VIZ_LC_CLOSE_LINE, V_VIZ_LC_NONE};
  return Text(texts[code - LC_Begin]);
}
}
