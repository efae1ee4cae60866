#include "PRE_Application.h"

#include "PRE_Converter.h"
#include "PRE_Texts.h"
#include "app/Registry.h"
#include "base/Txt.h"
#include "brannlib/run/UTLEx_ThisApp.h"

namespace PRE {
namespace {
const char* const c_Names[] = {"T_PRE_APP_NAME1",
                               "T_PRE_APP_NAME2",
                               "T_PRE_MAINDLG",
                               "M_EXP_IMPORT_COMPLETE",
                               "P_PRE_PROFESSION",
                               "V_PRE_PROF_ARCHITETTO",
                               "V_PRE_PROF_D_AGRONOMO",
                               "V_PRE_PROF_GEOMETRA",
                               "V_PRE_PROF_INGEGNERE",
                               "V_PRE_PROF_P_AGRARIO",
                               "V_PRE_PROF_P_EDILE",
                               "TT_PRE_SURVEY_INFO",
                               "TT_PRE_JOB_INFO",
                               "TT_PRE_USER_REFERENCE",
                               "P_PRE_PROTOCOL_NUMBER",
                               "P_PRE_MAP_SHEET",
                               "P_PRE_PARCELS",
                               "P_PRE_TOWN",
                               "P_PRE_COUNTRY_CODE",
                               "P_PRE_ANT_H_REF",
                               "P_PRE_ANT_H_ROV",
                               "P_PRE_ACC_EDM",
                               "P_PRE_ACC_ANGULAR",
                               "P_PRE_AVGR_EAST",
                               "P_PRE_AVGR_HEIGHT",
                               "P_PRE_USE_REF",
                               "P_PRE_REFERENCE",
                               "P_PRE_OPERATOR",
                               "P_PRE_DOC_DOCUMENT",
                               "P_PRE_DOC_NOTE",
                               "H_PRE_EXPORT",
                               "H_PRE_CONF_SURVEY",
                               "H_PRE_CONF_JOB",
                               "H_PRE_CONF_REFERENCE",
                               "M_PRE_IMPORT_COMPLETE",
                               "P_PRE_ADDITIONAL_CODE_INFO",
                               "P_PRE_HIDDEN_PTS_TO_BASELINE"};
static_assert(std::size(c_Names) == PRE_NAMED_TEXTS);
const TextTokenTableT<PRE_APP_ID> s_names(c_Names, PRE_NAMED_TEXTS);
const UTLEx::ThisAppC s_app(PRE_APP_ID, "PRE_ParcelOut");
const ABL::ApplicationCommandFactoryC<ApplicationC, PRE_APP_ID> s_factory;
}

PreGeoModelC::PreGeoModelC() { SetConfigModel(new PreGeoConfigModelC); }
StringC PreGeoModelC::GetFileExtension() const { return L"dat"; }
unsigned PreGeoModelC::GetApplicationId() const { return PRE_APP_ID; }

void PreGeoDialogC::OnInitDialog() {
  BaseDialogC::OnInitDialog();
  AddUsualLines(T_PRE_MAINDLG);
}

void PreGeoDialogC::OnValueChanged(int lineId, int value) {
  constexpr int c_OnlyShown = -1;  // the dialog comes back, with the same job
  auto* model = dynamic_cast<PreGeoModelC*>(GetModel());
  auto* config = model ? dynamic_cast<PreGeoConfigModelC*>(model->GetConfigModel()) : nullptr;
  if (QTN_ASSERT(config) && lineId == CTRL_MeasJob && value != c_OnlyShown) config->SetUserReference(0, {});
  BaseDialogC::OnValueChanged(lineId, value);
}

PreGeoControllerC::PreGeoControllerC() { SetApplId(PRE_APP_ID); }

PreGeoConfigModelC* PreGeoControllerC::GetConfig() const {
  return dynamic_cast<PreGeoConfigModelC*>(GetBaseModel()->GetConfigModel());
}

std::unique_ptr<EXP::BaseDialogC> PreGeoControllerC::CreateMainDialog() { return std::make_unique<PreGeoDialogC>(); }

std::unique_ptr<EXP::BaseConfigControllerC> PreGeoControllerC::CreateConfigController() {
  PreGeoConfigModelC* config = GetConfig();
  return QTN_ASSERT(config) ? std::make_unique<PreGeoConfigControllerC>(this, config) : nullptr;
}

std::unique_ptr<EXP::BaseConverterC> PreGeoControllerC::CreateConverter() {
  return std::make_unique<PreGeoConverterC>(GetExportConfig(), *GetConfig());
}

StringC PreGeoControllerC::GetFailureText(EXP::ResultT result) {
  const auto* converter = dynamic_cast<PreGeoConverterC*>(GetConverter());
  const bool isReferenceMissing = result == EXP::RC_Database && converter && converter->IsReferenceMissing();
  return isReferenceMissing ? Text(M_PRE_REFERENCE_MISSING) : StringC();
}

ApplicationC::ApplicationC() { SetApplId(PRE_APP_ID); }
Ptr<EXP::BaseModelC> ApplicationC::CreateModel() { return new PreGeoModelC; }
std::unique_ptr<EXP::BaseControllerC> ApplicationC::CreateController() { return std::make_unique<PreGeoControllerC>(); }
}

extern "C" __attribute__((visibility("default"))) int Start14053(int, int) {
  return ABL::RunApplication(std::make_unique<PRE::ApplicationC>(), std::make_unique<ABL::DefaultExecuteTesterC>(),
                             PRE::PRE_APP_ID);
}
