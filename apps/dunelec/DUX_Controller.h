#pragma once
#include "DUX_Dialog.h"
#include "gui/Controller.h"

namespace DUX {
class ControllerC : public GUI::ControllerC {
 public:
  ControllerC();
  void OnInitController() override;
  void OnF1Pressed() override;

 private:
  int Run(StringC& error);  // copies the measured job and converts the copy
  void ShowFailure(int result, const StringC& error) const;
  Ptr<ModelC> m_model = new ModelC;
  DialogC* m_pDlg = nullptr;
};
}
