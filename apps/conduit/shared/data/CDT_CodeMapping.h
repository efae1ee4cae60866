#pragma once
#include "gui/Controller.h"
#include "model/CDT_Model.h"

namespace CDT {
// Which codes and attributes of the job stand for the parts of a pipeline. A mapping from a rules file is only shown.
class CodeMappingControllerC : public GUI::ControllerC {
 public:
  CodeMappingControllerC(PipelineModelC&, const CodeMappingC& shown);
  void OnF1Pressed() override;

 private:
  PipelineModelC& m_model;
  CodeMappingC m_mapping;
  class CodeMappingDialogC* m_dialog;
};
}
