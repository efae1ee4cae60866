#include "PRE_Config.h"
#include "PRE_Converter.h"
#include "PRE_Texts.h"
#include "brannlib/run/BRANN_App.h"
#include "export/app/EXP_BaseController.h"

namespace PRE {
class ParcelModelC : public EXP::BaseModelC {
 public:
  ParcelModelC() { SetConfigModel(new ParcelConfigModelC); }
  StringC GetFileExtension() const override { return L"dat"; }
  unsigned GetApplicationId() const override { return PRE_APP_ID; }
};

class ParcelDialogC : public EXP::BaseDialogC {
 public:
  void OnInitDialog() override {
    BaseDialogC::OnInitDialog();
    AddUsualLines(T_PRE_MAINDLG);
  }

  // Another job has other points: the reference station is forgotten.
  void UpdateData() override {
    auto* model = dynamic_cast<ParcelModelC*>(GetModel());
    auto* config = model ? dynamic_cast<ParcelConfigModelC*>(model->GetConfigModel()) : nullptr;
    if (!QTN_ASSERT(config)) return;
    const ODM::DbDatabaseInfoC former = model->GetJobDataBaseInfo();
    BaseDialogC::UpdateData();
    const ODM::DbDatabaseInfoC now = model->GetJobDataBaseInfo();
    const auto& reference = config->UserReference.Get();  // it may have been chosen there already
    const bool isThere = reference.IsValid() && reference->GetDatabase()->GetInfo() == now;
    if (!isThere && !(now == former)) config->UserReference = {};
  }
};

class ParcelControllerC : public EXP::BaseControllerC {
 public:
  std::unique_ptr<EXP::BaseDialogC> CreateMainDialog() override { return std::make_unique<ParcelDialogC>(); }
  std::unique_ptr<EXP::BaseConfigControllerC> CreateConfigController() override {
    return std::make_unique<ParcelConfigControllerC>(GetConfig());
  }
  std::unique_ptr<EXP::BaseConverterC> CreateConverter() override {
    return std::make_unique<ParcelConverterC>(GetExportConfig(), *GetConfig());
  }
  StringC GetFailureText(EXP::ResultT result) override {
    const auto* converter = dynamic_cast<ParcelConverterC*>(GetConverter());
    const bool isReferenceMissing = result == EXP::RC_Database && converter && converter->IsReferenceMissing();
    return isReferenceMissing ? Text(M_PRE_REFERENCE_MISSING) : StringC();
  }

 private:
  ParcelConfigModelC* GetConfig() const { return dynamic_cast<ParcelConfigModelC*>(GetBaseModel()->GetConfigModel()); }
};

// Exports the measurements of a job as a survey file for the cadastre.
using ApplicationC = EXP::ApplicationT<ParcelModelC, ParcelControllerC>;
}

BRANN_APP(PRE::ApplicationC, 14053, "PRE_ParcelOut")
