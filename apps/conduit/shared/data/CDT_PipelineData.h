#pragma once
#include "gui/TabbedController.h"
#include "model/CDT_Model.h"

namespace CDT {
// The first step: codes, rules and known items, and the reference line. Closes with EC_KEY_CONT when all of it is taken
// over.
class PipelineDataControllerC : public GUI::TabbedControllerC {
 public:
  explicit PipelineDataControllerC(PipelineModelC&);
  void OnF1Pressed() override;

 private:
  PipelineModelC& m_model;
  class CodeDataControllerC* m_codes;
  class ReferencePageC* m_reference;
};
}
