#include "data/CDT_CodeMapping.h"

#include "CDT_Help.h"
#include "gui/SimpleCtrls.h"
#include "gui/StandardDialog.h"
#include "inventory/rules/ATY_JobCodes.h"
#include "job/Filters.h"

namespace CDT {
namespace {
constexpr int ID_None = 0;
// Along the pipe, with the attributes behind their code.
constexpr std::array ORDER{CMI_JOINT,
                           CMI_JOINT_LENGTH,
                           CMI_WELD,
                           CMI_WELD_LOCATION,
                           CMI_WELD_JOINT_BEHIND,
                           CMI_WELD_JOINT_AHEAD,
                           CMI_WELD_DEPTH_OF_COVER,
                           CMI_LOOSE_END,
                           CMI_LOOSE_END_LOCATION,
                           CMI_LOOSE_END_JOINT_ID,
                           CMI_PUP,
                           CMI_FIELD_BEND,
                           CMI_MANUFACTURED_BEND,
                           CMI_BEND_POINT,
                           CMI_BEND_POINT_BEND_ID,
                           CMI_GROUND_POINT};

std::vector<StringC> GetCodes(ODM::DbDatabaseC& job) {
  ODM::DbCodeKindFilterC kind(ODM::DbCodeDescriptorC::POINT_CODES);
  const ODM::DbCodeDescriptorFilterListC filters{&kind};
  const ODM::DbCodeDescriptorSortCriterionC byName(false, 1);
  std::vector<StringC> names;
  for (const auto& code : ODM::DbCodeDescriptorExtentC(job).Select(&filters, &byName)) names.push_back(code->GetName());
  return names;
}

std::vector<StringC> GetFittingAttributes(ODM::DbDatabaseC& job, const StringC& code, FeatureS::ValueT wanted) {
  std::vector<StringC> names;
  for (const auto& attribute : ATY::GetAttributes(ATY::FindPointCode(job, code))) {
    const bool isReal = attribute->GetValueType() == ODM::DbVariantC::VT_Real;
    const bool isChoice = attribute->GetStatus() & ODM::DbCodeAttributeDescriptorC::CAS_HasChoiceList;
    const bool isText = attribute->GetValueType() == ODM::DbVariantC::VT_WString;
    const bool fits = wanted == FeatureS::Any    ? !isReal
                      : wanted == FeatureS::Real ? isReal && !isChoice
                                                 : isText && !isChoice;
    if (fits) names.push_back(attribute->GetName());
  }
  return names;
}
}

class CodeMappingDialogC : public GUI::StandardDialogC {
 public:
  CodeMappingDialogC(ODM::DbDatabaseC& job, const CodeMappingC& mapping) : m_job(job), m_mapping(mapping) {
    SetTitle(Text(T_CDT_CODE_MAPPING));
    SetHelp(*this, HELP_CodeMapping);
    AddCtrl(std::make_unique<GUI::TextCtrlC>())->SetText(Text(L_CDT_CODE_MAPPING));
    const auto codes = GetCodes(job);
    for (const int id : ORDER) {
      auto* line = AddCtrl(std::make_unique<GUI::ComboLineCtrlC>(GUI::ComboLineCtrlC::IC_ComboBox));
      line->SetId(id + 1);
      line->SetCaption(Text(TextTokenT(GetFeature(id).caption)));
      if (mapping.IsFromRules()) line->SetCtrlState(GUI::BaseCtrlC::CS_FocusUnable);
      m_lines[id] = line;
      if (GetFeature(id).code < 0) {
        Fill(id, codes, mapping.GetCodelistName(id));
        m_onCode.Attach(line->GetSubject());
      } else {
        FillAttribute(id, mapping.GetCodelistName(id));
      }
    }
  }
  StringC GetName(int id) const {
    if (m_lines.at(id)->IsHidden()) return m_mapping.GetCodelistName(id);  // until its code is chosen again
    auto* box = m_lines.at(id)->GetComboBoxInputCtrl();
    return box->GetSelectedId() > ID_None ? box->GetSelectedStr() : StringC();
  }

 private:
  void Fill(int id, std::vector<StringC> names, const StringC& chosen) {
    if (m_mapping.IsFromRules() && !chosen.IsEmpty()) names = {chosen};  // as it stands there: the job may lack it
    auto* box = m_lines[id]->GetComboBoxInputCtrl();
    box->RemoveAllItems();
    box->AddItem(HostText(HOST_None), ID_None);
    for (size_t i = 0; i < names.size(); ++i) box->AddItem(names[i], int(i) + 1);
    if (!box->SetSelectedStr(chosen)) box->SetSelectedId(ID_None);
  }
  void FillAttribute(int id, const StringC& chosen) {
    const FeatureS& feature = GetFeature(id);
    const StringC code = GetName(feature.code);
    Fill(id, GetFittingAttributes(m_job, code, feature.value), chosen);
    m_lines[id]->SetHidden(code.IsEmpty());
  }
  // An attribute stays chosen when the new code has one of that name.
  void OnCode(int event, int lineId) {
    if (event != GUI::CE_SelectionChanged) return;
    for (const int id : ORDER)
      if (GetFeature(id).code == lineId - 1) FillAttribute(id, GetName(id));
  }

  ODM::DbDatabaseC& m_job;
  const CodeMappingC m_mapping;
  std::map<int, GUI::ComboLineCtrlC*> m_lines;
  OBS::ObserverC m_onCode{this, &CodeMappingDialogC::OnCode};
};

CodeMappingControllerC::CodeMappingControllerC(PipelineModelC& model, const CodeMappingC& shown)
    : m_model(model), m_mapping(shown) {
  m_dialog = AddDialog(1, std::make_unique<CodeMappingDialogC>(*model.GetDatabase(), shown), true);
  SetFunctionKey(GUI::FK1, HostText(HOST_Ok), this);
}

void CodeMappingControllerC::OnF1Pressed() {
  if (!m_mapping.IsFromRules()) {
    for (const int id : ORDER) m_mapping.SetCodelistName(id, m_dialog->GetName(id));
    if (!m_mapping.Check(*m_model.GetDatabase())) return;
    m_model.mapping = m_mapping;
    m_model.StoreApplConfigData();
  }
  Close(GUI::EC_KEY_CONT);
}
}
