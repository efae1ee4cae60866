#include "data/CDT_PipelineData.h"

#include "CDT_Help.h"
#include "CDT_Messages.h"
#include "data/CDT_CodeMapping.h"
#include "data/CDT_ReferencePage.h"
#include "gui/TabbedDialog.h"
#include "inventory/rules/ATY_CodeData.h"

namespace CDT {
// The library's page; F3 leads to what the codes mean.
class CodeDataControllerC : public ATY::CodeDataControllerC {
 public:
  explicit CodeDataControllerC(PipelineModelC& model) : ATY::CodeDataControllerC(&model), m_model(model) {
    SetFunctionKey(GUI::FK3, Text(K_CDT_CODE_MAPPING), this);
    SetHelp(*GetActiveDialog(), HELP_CodeData);
  }
  void OnF1Pressed() override { dynamic_cast<PipelineDataControllerC&>(*GetParent()).OnF1Pressed(); }
  void OnF3Pressed() override {
    ATY::CodeRulesS rules;
    if (!ReadChosenRules(rules)) return;
    CodeMappingC shown = m_model.mapping;
    shown.Take(rules);
    if (shown.IsFromRules()) Warn(8500, M_CDT_MAPPING_FROM_RULES, GetChoice().rules.name);
    QTN_ASSERT(Run(CTL_Mapping, [&] { return std::make_unique<CodeMappingControllerC>(m_model, shown); }));
  }

 private:
  enum { CTL_Mapping = 10 };
  PipelineModelC& m_model;
};

PipelineDataControllerC::PipelineDataControllerC(PipelineModelC& model) : m_model(model) {
  SetTitle(Text(T_CDT_PIPELINE_DATA));
  m_codes = AddPage(std::make_unique<CodeDataControllerC>(model), Text(TT_CDT_CODE_DATA));
  auto page = std::make_unique<ReferencePageC>(model);
  m_reference = page.get();
  QTN_ASSERT(GetTabbedDialog()->AddPage(std::move(page), Text(TT_CDT_REFERENCE)));
  SetFunctionKey(GUI::FK1, HostText(HOST_Continue), this);
}

void PipelineDataControllerC::OnF1Pressed() {
  if (!m_codes->IsInputValid()) {
    GetTabbedDialog()->SetActivePage(0);
  } else if (!m_reference->Take()) {
    GetTabbedDialog()->SetActivePage(1);
  } else {
    Close(GUI::EC_KEY_CONT);
  }
}
}
