#include "VNT_Application.h"

#include "VNT_Converter.h"
#include "VNT_Texts.h"
#include "brannlib/run/BRANN_App.h"

namespace VNT {
namespace {
constexpr unsigned CONFIG_VERSION = 2;
}

VantelConfigModelC::VantelConfigModelC()
    : BaseConfigModelC(VNT_APP_ID, CONFIG_VERSION, JM_RTK_APP_NAME, EXP::EF_Lines) {}

VantelModelC::VantelModelC() { SetConfigModel(new VantelConfigModelC); }
StringC VantelModelC::GetFileExtension() const { return L"csv"; }
unsigned VantelModelC::GetApplicationId() const { return VNT_APP_ID; }

void VantelDialogC::OnInitDialog() {
  BaseDialogC::OnInitDialog();
  AddUsualLines(T_RTK_MAINDLG);
}

void VantelControllerC::OnInitController() {
  BaseControllerC::OnInitController();
  RemoveFunctionKey(GUI::SHFK1);  // there is nothing to set
}

std::unique_ptr<EXP::BaseDialogC> VantelControllerC::CreateMainDialog() { return std::make_unique<VantelDialogC>(); }

std::unique_ptr<EXP::BaseConfigControllerC> VantelControllerC::CreateConfigController() {
  return std::make_unique<EXP::BaseConfigControllerC>(GetBaseModel()->GetConfigModel());
}

std::unique_ptr<EXP::BaseConverterC> VantelControllerC::CreateConverter() {
  return std::make_unique<VantelConverterC>(GetExportConfig());
}
}

BRANN_APP(VNT::ApplicationC, 15022, "VNT_VantelOut")
