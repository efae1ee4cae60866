#pragma once
#include "PLS_Model.h"
#include "gui/Controller.h"
#include "gui/Inputs.h"

namespace PLS {
class AnnotationsControllerC : public GUI::ControllerC {  // F1 hands the first and the last one to the model
 public:
  explicit AnnotationsControllerC(DaderModelC*);
  ~AnnotationsControllerC() override;
  void OnF1Pressed() override;

 private:
  Ptr<DaderModelC> m_model;
  std::array<GUI::EditStringCtrlC*, AN_Count> m_lines{};
};
}
