#include "RTK_Application.h"

#include "RTK_Config.h"
#include "RTK_Converter.h"
#include "RTK_Texts.h"
#include "brannlib/run/BRANN_App.h"

namespace RTK {
void AsgDialogC::OnInitDialog() {
  BaseDialogC::OnInitDialog();
  AddUsualLines(T_RTK_MAINDLG);
}

AsgModelC& AsgControllerC::GetAsgModel() const { return dynamic_cast<AsgModelC&>(*GetModel()); }

void AsgControllerC::OnActiveControllerClosed(int id, int result) {
  BaseControllerC::OnActiveControllerClosed(id, result);
  auto* dialog = dynamic_cast<EXP::BaseDialogC*>(GetDialog(DID_Dialog));
  if (id == CID_Config && QTN_ASSERT(dialog)) dialog->OnValueChanged(EXP::BaseDialogC::CTRL_MeasJob, -1);
}

std::unique_ptr<EXP::BaseDialogC> AsgControllerC::CreateMainDialog() { return std::make_unique<AsgDialogC>(); }

std::unique_ptr<EXP::BaseConfigControllerC> AsgControllerC::CreateConfigController() {
  return std::make_unique<AsgConfigControllerC>(GetAsgModel().GetAsgConfig());
}

std::unique_ptr<EXP::BaseConverterC> AsgControllerC::CreateConverter() {
  return std::make_unique<AsgConverterC>(GetAsgModel());
}

bool AsgControllerC::CheckExportPreconditions() {
  if (!BaseControllerC::CheckExportPreconditions()) return false;
  const AsgModelC& model = GetAsgModel();
  constexpr int BOTH = AsgConfigModelC::F_Ascii | AsgConfigModelC::F_Html;
  return model.GetAsgConfig()->GetFormats() != BOTH || AskOverwrite(model.ComposePathHtmlFile().ToPath());
}
}

BRANN_APP(RTK::ApplicationC, 14054, "BaselineReport")
