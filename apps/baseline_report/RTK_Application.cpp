#include "RTK_Application.h"

#include "RTK_Config.h"
#include "RTK_Converter.h"
#include "RTK_Texts.h"
#include "app/Registry.h"
#include "brannlib/run/UTLEx_ThisApp.h"

namespace RTK {
namespace {
const UTLEx::ThisAppC s_app(RTK_APP_ID, "BaselineReport");
const ABL::ApplicationCommandFactoryC<ApplicationC, RTK_APP_ID> s_factory;
}

void AsgDialogC::OnInitDialog() {
  BaseDialogC::OnInitDialog();
  AddUsualLines(T_RTK_MAINDLG);
}

AsgControllerC::AsgControllerC() { SetApplId(RTK_APP_ID); }
AsgModelC& AsgControllerC::GetAsgModel() const { return dynamic_cast<AsgModelC&>(*GetModel()); }

void AsgControllerC::OnActiveControllerClosed(int id, int result) {
  BaseControllerC::OnActiveControllerClosed(id, result);
  auto* dialog = dynamic_cast<EXP::BaseDialogC*>(GetDialog(DID_Dialog));
  if (id == CID_Config && QTN_ASSERT(dialog)) dialog->OnValueChanged(EXP::BaseDialogC::CTRL_MeasJob, -1);
}

std::unique_ptr<EXP::BaseDialogC> AsgControllerC::CreateMainDialog() { return std::make_unique<AsgDialogC>(); }

std::unique_ptr<EXP::BaseConfigControllerC> AsgControllerC::CreateConfigController() {
  return std::make_unique<AsgConfigControllerC>(this, GetAsgModel().GetAsgConfig());
}

std::unique_ptr<EXP::BaseConverterC> AsgControllerC::CreateConverter() {
  return std::make_unique<AsgConverterC>(GetAsgModel());
}

bool AsgControllerC::CheckExportPreconditions() {
  if (!BaseControllerC::CheckExportPreconditions()) return false;
  const AsgModelC& model = GetAsgModel();
  constexpr int c_Both = AsgConfigModelC::F_Ascii | AsgConfigModelC::F_Html;
  return model.GetAsgConfig()->GetFormats() != c_Both || AskOverwrite(model.ComposePathHtmlFile().ToPath());
}

ApplicationC::ApplicationC() { SetApplId(RTK_APP_ID); }
Ptr<EXP::BaseModelC> ApplicationC::CreateModel() { return new AsgModelC; }
std::unique_ptr<EXP::BaseControllerC> ApplicationC::CreateController() { return std::make_unique<AsgControllerC>(); }
}

extern "C" __attribute__((visibility("default"))) int Start14054(int, int) {
  return ABL::RunApplication(std::make_unique<RTK::ApplicationC>(), std::make_unique<ABL::DefaultExecuteTesterC>(),
                             RTK::RTK_APP_ID);
}
