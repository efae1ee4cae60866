#include "PRE_Application.h"

#include "PRE_Converter.h"
#include "PRE_Texts.h"
#include "brannlib/run/BRANN_App.h"

namespace PRE {
PreGeoModelC::PreGeoModelC() { SetConfigModel(new PreGeoConfigModelC); }
StringC PreGeoModelC::GetFileExtension() const { return L"dat"; }
unsigned PreGeoModelC::GetApplicationId() const { return PRE_APP_ID; }

void PreGeoDialogC::OnInitDialog() {
  BaseDialogC::OnInitDialog();
  AddUsualLines(T_PRE_MAINDLG);
}

void PreGeoDialogC::OnValueChanged(int lineId, int value) {
  constexpr int ONLY_SHOWN = -1;  // the dialog comes back, with the same job
  auto* model = dynamic_cast<PreGeoModelC*>(GetModel());
  auto* config = model ? dynamic_cast<PreGeoConfigModelC*>(model->GetConfigModel()) : nullptr;
  if (QTN_ASSERT(config) && lineId == CTRL_MeasJob && value != ONLY_SHOWN) config->SetUserReference(0, {});
  BaseDialogC::OnValueChanged(lineId, value);
}

PreGeoConfigModelC* PreGeoControllerC::GetConfig() const {
  return dynamic_cast<PreGeoConfigModelC*>(GetBaseModel()->GetConfigModel());
}

std::unique_ptr<EXP::BaseDialogC> PreGeoControllerC::CreateMainDialog() { return std::make_unique<PreGeoDialogC>(); }

std::unique_ptr<EXP::BaseConfigControllerC> PreGeoControllerC::CreateConfigController() {
  return std::make_unique<PreGeoConfigControllerC>(GetConfig());
}

std::unique_ptr<EXP::BaseConverterC> PreGeoControllerC::CreateConverter() {
  return std::make_unique<PreGeoConverterC>(GetExportConfig(), *GetConfig());
}

StringC PreGeoControllerC::GetFailureText(EXP::ResultT result) {
  const auto* converter = dynamic_cast<PreGeoConverterC*>(GetConverter());
  const bool isReferenceMissing = result == EXP::RC_Database && converter && converter->IsReferenceMissing();
  return isReferenceMissing ? Text(M_PRE_REFERENCE_MISSING) : StringC();
}
}

BRANN_APP(PRE::ApplicationC, 14053, "PRE_ParcelOut")
