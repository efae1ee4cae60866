#include "VNT_Application.h"

#include "VNT_Converter.h"
#include "VNT_Texts.h"
#include "app/Registry.h"
#include "brannlib/run/UTLEx_ThisApp.h"

namespace VNT {
namespace {
constexpr unsigned c_ConfigVersion = 2;

const UTLEx::ThisAppC s_app(VNT_APP_ID, "VNT_VantelOut");
const ABL::ApplicationCommandFactoryC<ApplicationC, VNT_APP_ID> s_factory;
}

VantelConfigModelC::VantelConfigModelC()
    : BaseConfigModelC(VNT_APP_ID, c_ConfigVersion, JM_RTK_APP_NAME, EXP::EF_Lines) {}

VantelModelC::VantelModelC() { SetConfigModel(new VantelConfigModelC); }
StringC VantelModelC::GetFileExtension() const { return L"csv"; }
unsigned VantelModelC::GetApplicationId() const { return VNT_APP_ID; }

VantelConfigControllerC::VantelConfigControllerC(GUI::ControllerC* parent, VantelConfigModelC* config)
    : BaseConfigControllerC(parent, config) {
  EnsureLoaded();
}

void VantelDialogC::OnInitDialog() {
  BaseDialogC::OnInitDialog();
  AddUsualLines(T_RTK_MAINDLG);
}

VantelControllerC::VantelControllerC() { SetApplId(VNT_APP_ID); }

void VantelControllerC::OnInitController() {
  BaseControllerC::OnInitController();
  RemoveFunctionKey(GUI::SHFK1);  // there is nothing to set
}

std::unique_ptr<EXP::BaseDialogC> VantelControllerC::CreateMainDialog() { return std::make_unique<VantelDialogC>(); }

std::unique_ptr<EXP::BaseConfigControllerC> VantelControllerC::CreateConfigController() {
  auto* config = dynamic_cast<VantelConfigModelC*>(GetBaseModel()->GetConfigModel());
  return QTN_ASSERT(config) ? std::make_unique<VantelConfigControllerC>(this, config) : nullptr;
}

std::unique_ptr<EXP::BaseConverterC> VantelControllerC::CreateConverter() {
  return std::make_unique<VantelConverterC>(GetExportConfig());
}

ApplicationC::ApplicationC() { SetApplId(VNT_APP_ID); }
Ptr<EXP::BaseModelC> ApplicationC::CreateModel() { return new VantelModelC; }
std::unique_ptr<EXP::BaseControllerC> ApplicationC::CreateController() { return std::make_unique<VantelControllerC>(); }
}

extern "C" __attribute__((visibility("default"))) int Start15022(int, int) {
  return ABL::RunApplication(std::make_unique<VNT::ApplicationC>(), std::make_unique<ABL::DefaultExecuteTesterC>(),
                             VNT::VNT_APP_ID);
}
