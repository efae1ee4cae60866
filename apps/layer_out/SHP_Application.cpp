#include "SHP_Application.h"

#include "SHP_Converter.h"
#include "SHP_Texts.h"
#include "app/Registry.h"
#include "brannlib/run/UTLEx_ThisApp.h"
#include "config/SHP_ConfigController.h"

namespace SHP {
namespace {
const UTLEx::ThisAppC s_app(SHP_APP_ID, "SHP_LayerOut");
const ABL::ApplicationCommandFactoryC<ApplicationC, SHP_APP_ID> s_factory;
}

ShpModelC::ShpModelC() { SetConfigModel(new ShpConfigModelC); }
StringC ShpModelC::GetFileExtension() const { return {}; }
unsigned ShpModelC::GetApplicationId() const { return SHP_APP_ID; }

// ---------------------------------------------------------------- dialog

void ShpDialogC::OnInitDialog() {
  BaseDialogC::OnInitDialog();
  AddUsualLines(T_SHP_MAINDLG, P_SHP_FOLDER_NAME);
}

void ShpDialogC::OnValueChanged(int lineId, int value) {
  BaseDialogC::OnValueChanged(lineId, value);
  GUI::ComboLineCtrlC* line = GetComboLineCtrl(CTRL_FileName);
  if (lineId != CTRL_MeasJob || !QTN_ASSERT(line)) return;
  StringC folder = line->GetStringInputCtrl()->GetString();  // cards cannot keep a dot or a blank at its end
  folder.Trim(L". ");
  line->GetStringInputCtrl()->SetString(folder);
}

// ---------------------------------------------------------------- controller

ShpControllerC::ShpControllerC() { SetApplId(SHP_APP_ID); }

ShpConfigModelC* ShpControllerC::GetConfig() const {
  return dynamic_cast<ShpConfigModelC*>(GetBaseModel()->GetConfigModel());
}

std::unique_ptr<EXP::BaseDialogC> ShpControllerC::CreateMainDialog() { return std::make_unique<ShpDialogC>(); }

std::unique_ptr<EXP::BaseConfigControllerC> ShpControllerC::CreateConfigController() {
  return QTN_ASSERT(GetConfig()) ? std::make_unique<ShpConfigControllerC>(this, GetConfig()) : nullptr;
}

std::unique_ptr<EXP::BaseConverterC> ShpControllerC::CreateConverter() {
  return QTN_ASSERT(GetConfig()) ? std::make_unique<ShpConverterC>(GetExportConfig(), *GetConfig()) : nullptr;
}

bool ShpControllerC::CheckExportPreconditions() {
  const EXP::BaseModelC& model = *GetBaseModel();
  if (model.GetJobDataBaseInfo().IsEmpty()) return BaseControllerC::CheckExportPreconditions();
  const std::filesystem::path folder = model.GetOutputPathPlusFileName().ToPath();
  std::error_code error;
  if (!std::filesystem::is_directory(folder, error)) return true;
  StringC question;
  question.Format(Text(M_SHP_OUTPUT_EXIST), model.GetOutputFileName());
  return AskOverwrite(folder, question);
}

ApplicationC::ApplicationC() { SetApplId(SHP_APP_ID); }
Ptr<EXP::BaseModelC> ApplicationC::CreateModel() { return new ShpModelC; }
std::unique_ptr<EXP::BaseControllerC> ApplicationC::CreateController() { return std::make_unique<ShpControllerC>(); }
}

extern "C" __attribute__((visibility("default"))) int Start14060(int, int) {
  return ABL::RunApplication(std::make_unique<SHP::ApplicationC>(), std::make_unique<ABL::DefaultExecuteTesterC>(),
                             SHP::SHP_APP_ID);
}
