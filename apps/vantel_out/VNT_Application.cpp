#include "VNT_Converter.h"
#include "VNT_Texts.h"
#include "brannlib/run/BRANN_App.h"
#include "export/app/EXP_BaseController.h"

namespace VNT {
class VantelConfigModelC : public EXP::BaseConfigModelC {
 public:
  VantelConfigModelC() : BaseConfigModelC(VNT_APP_ID, VERSION, JM_RTK_APP_NAME, EXP::EF_Lines) {}

 private:
  static constexpr unsigned VERSION = 2;
};

class VantelModelC : public EXP::BaseModelC {
 public:
  VantelModelC() { SetConfigModel(new VantelConfigModelC); }
  StringC GetFileExtension() const override { return L"csv"; }
  unsigned GetApplicationId() const override { return VNT_APP_ID; }
};

class VantelDialogC : public EXP::BaseDialogC {
 public:
  void OnInitDialog() override {
    BaseDialogC::OnInitDialog();
    AddUsualLines(T_RTK_MAINDLG);
  }
};

class VantelControllerC : public EXP::BaseControllerC {
 public:
  void OnInitController() override {
    BaseControllerC::OnInitController();
    RemoveFunctionKey(GUI::SHFK1);  // there is nothing to set
    RemoveFunctionKey(GUI::SHFK4);  // it chooses points
  }
  std::unique_ptr<EXP::BaseDialogC> CreateMainDialog() override { return std::make_unique<VantelDialogC>(); }
  std::unique_ptr<EXP::BaseConfigControllerC> CreateConfigController() override {
    return std::make_unique<EXP::BaseConfigControllerC>(GetBaseModel()->GetConfigModel());
  }
  std::unique_ptr<EXP::BaseConverterC> CreateConverter() override {
    return std::make_unique<VantelConverterC>(GetExportConfig());
  }
};

// Exports the lengths of a job's lines, segment by segment.
using ApplicationC = EXP::ApplicationT<VantelModelC, VantelControllerC>;
}

BRANN_APP(VNT::ApplicationC, 15022, "VNT_VantelOut")
