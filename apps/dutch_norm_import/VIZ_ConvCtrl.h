#pragma once
#include "VIZ_ConvDialog.h"
#include "export/run/EXP_BaseConfig.h"
#include "gui/Controller.h"

namespace VIZ {
class ConvControllerC : public GUI::ControllerC {
 public:
  ConvControllerC();
  void OnInitController() override;
  void OnF1Pressed() override;
  void OnSHF6Pressed() override;

 private:
  StringC GetClosingText() const;
  void ShowFailure(EXP::ResultT, const StringC& error) const;
  Ptr<ConvModelC> m_model = new ConvModelC;
  ConvDialogC* m_dialog = nullptr;
};
}
