#include "model/CDT_Settings.h"

#include "CDT_Messages.h"
#include "inventory/rules/ATY_JobCodes.h"

namespace CDT {
namespace {
constexpr const wchar_t* APPLICATION = L"Pipeline";
constexpr FeatureS FEATURES[] = {{L"Joint", -1, FeatureS::Any, P_CDT_JOINT},
                                 {L"Joint length", CMI_JOINT, FeatureS::Real, P_CDT_JOINT_LENGTH},
                                 {L"Weld", -1, FeatureS::Any, P_CDT_WELD},
                                 {L"Weld location", CMI_WELD, FeatureS::Any, P_CDT_WELD_LOCATION},
                                 {L"Weld joint behind", CMI_WELD, FeatureS::Text, P_CDT_WELD_JOINT_BEHIND},
                                 {L"Weld joint ahead", CMI_WELD, FeatureS::Text, P_CDT_WELD_JOINT_AHEAD},
                                 {L"Weld depth of cover", CMI_WELD, FeatureS::Real, P_CDT_WELD_DEPTH_OF_COVER},
                                 {L"Field bend", -1, FeatureS::Any, P_CDT_FIELD_BEND},
                                 {L"Manufactured bend", -1, FeatureS::Any, P_CDT_MANUFACTURED_BEND},
                                 {L"Bend point", -1, FeatureS::Any, P_CDT_BEND_POINT},
                                 {L"Bend point bend ID", CMI_BEND_POINT, FeatureS::Text, P_CDT_BEND_POINT_BEND_ID},
                                 {L"Loose end", -1, FeatureS::Any, P_CDT_LOOSE_END},
                                 {L"Loose end location", CMI_LOOSE_END, FeatureS::Any, P_CDT_LOOSE_END_LOCATION},
                                 {L"Loose end joint ID", CMI_LOOSE_END, FeatureS::Text, P_CDT_LOOSE_END_JOINT_ID},
                                 {L"PUP", -1, FeatureS::Any, P_CDT_PUP},
                                 {L"Ground point", -1, FeatureS::Any, P_CDT_GROUND_POINT},
                                 {L"Intersection", -1, FeatureS::Any, 0},
                                 {L"Intersection angle", CMI_INTERSECTION, FeatureS::Any, 0},
                                 {L"Intersection vertical separation", CMI_INTERSECTION, FeatureS::Any, 0}};
static_assert(std::size(FEATURES) == CMI_LAST_PLUS_ONE);
}

const FeatureS& GetFeature(int id) { return FEATURES[id]; }

// ---- mapping

const StringC& CodeMappingC::GetCodelistName(int id) const { return m_names.at(size_t(id)); }
void CodeMappingC::SetCodelistName(int id, const StringC& name) {
  m_names.at(size_t(id)) = ATY::IsSame(name, HostText(HOST_None)) ? StringC() : name;
}
bool CodeMappingC::IsDefined(int id) const {
  const int code = FEATURES[id].code;
  return !GetCodelistName(id).IsEmpty() && (code < 0 || !GetCodelistName(code).IsEmpty());
}
bool CodeMappingC::Is(int id, const StringC& name) const { return IsDefined(id) && GetCodelistName(id) == name; }
bool CodeMappingC::IsOneOf(std::initializer_list<int> ids, const StringC& name) const {
  return std::any_of(ids.begin(), ids.end(), [&](int id) { return Is(id, name); });
}
bool CodeMappingC::IsFromRules() const { return m_isFromRules; }

void CodeMappingC::Take(const ATY::CodeRulesS& rules) {
  const auto found = std::find_if(rules.mappings.begin(), rules.mappings.end(),
                                  [](const auto& mapping) { return ATY::IsSame(mapping.application, APPLICATION); });
  m_isFromRules = found != rules.mappings.end();
  if (!m_isFromRules) return;
  m_names = {};
  for (const auto& [internal, name] : found->names)
    for (int id = 0; id < CMI_LAST_PLUS_ONE; ++id)
      if (ATY::IsSame(internal, FEATURES[id].name)) SetCodelistName(id, name);
}

bool CodeMappingC::Check(ODM::DbDatabaseC& job) {
  const StringC jobName = job.GetJob()->GetName();
  for (int id = 0; id < CMI_LAST_PLUS_ONE; ++id) {
    const FeatureS& feature = FEATURES[id];
    StringC& name = m_names[size_t(id)];
    if (!IsDefined(id)) continue;
    if (feature.code < 0) {
      const auto code = ATY::FindPointCode(job, name);
      if (code.IsNull()) return Warn(8501, M_CDT_NO_CODE, feature.name, name, jobName);
      name = code->GetName();
      continue;
    }
    const StringC& code = GetCodelistName(feature.code);
    const auto attribute = ATY::FindAttribute(ATY::FindPointCode(job, code), name);
    if (attribute.IsNull()) return Warn(8502, M_CDT_NO_ATTRIBUTE, feature.name, name, code, jobName);
    name = attribute->GetName();
    const int type = attribute->GetValueType();
    if (feature.value == FeatureS::Real && type != ODM::DbVariantC::VT_Real)
      return Warn(8531, M_CDT_NOT_REAL, name, feature.name);
    if (feature.value == FeatureS::Text && type != ODM::DbVariantC::VT_WString)
      return Warn(8532, M_CDT_NOT_TEXT, name, feature.name);
  }
  for (const int single : {CMI_WELD, CMI_LOOSE_END, CMI_GROUND_POINT})
    for (int id = 0; id < CMI_LAST_PLUS_ONE; ++id)
      if (id != single && FEATURES[id].code < 0 && IsDefined(single) && Is(id, GetCodelistName(single)))
        return Warn(8503, M_CDT_SHARED_CODE, GetCodelistName(single), FEATURES[single].name, FEATURES[id].name);
  return true;
}

// ---- settings

ConfigModelC::ConfigModelC() {
  SetApplicationId(CDT_APP_ID);
  SetArchiveKey(1);
  SetArchiveVersion(2);
  Keep(PromptForPUP);
  Keep(PUPLengthLimit, 0.001, 100);
  Keep(CheckWeldAdjacentJointsLength);
  Keep(WeldAdjacentJointsLengthLimit, 0.001, 10);
  Keep(WeldAdjacentJointsLengthType, MAT::DK_Grid, MAT::DK_Ground);
  Keep(ComputeDepthOfCover);
  Keep(CoverReference, CR_LastGroundPoint, CR_Dtm);
  Keep(CoverHzDistanceLimit, 0.001, 1000);
  Keep(FixedHeightPoint);
  Keep(CheckWeldDepthOfCover);
  Keep(WeldDepthLimit, 0.1, 100);
  Keep(PUPIdSuffix, PIS_Digits, PIS_Letters);
  Keep(CheckWeldReferenceLineOffset);
  Keep(WeldReferenceLineOffsetLimit, 0.001, 20);
}
bool ConfigModelC::CanRead(unsigned version) const { return version == 1 || version == 2; }
}
