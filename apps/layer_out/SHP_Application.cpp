#include "SHP_Application.h"

#include "SHP_Converter.h"
#include "SHP_Texts.h"
#include "brannlib/run/BRANN_App.h"
#include "config/SHP_ConfigController.h"

namespace SHP {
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

ShpConfigModelC* ShpControllerC::GetConfig() const {
  return dynamic_cast<ShpConfigModelC*>(GetBaseModel()->GetConfigModel());
}

std::unique_ptr<EXP::BaseDialogC> ShpControllerC::CreateMainDialog() { return std::make_unique<ShpDialogC>(); }

std::unique_ptr<EXP::BaseConfigControllerC> ShpControllerC::CreateConfigController() {
  return std::make_unique<ShpConfigControllerC>(GetConfig());
}

std::unique_ptr<EXP::BaseConverterC> ShpControllerC::CreateConverter() {
  return std::make_unique<ShpConverterC>(GetExportConfig(), *GetConfig());
}

bool ShpControllerC::CheckExportPreconditions() {
  const EXP::BaseModelC& model = *GetBaseModel();
  if (model.GetJobDataBaseInfo().IsEmpty()) return BaseControllerC::CheckExportPreconditions();
  const std::filesystem::path folder = model.GetOutputPathPlusFileName().ToPath();
  std::error_code error;
  if (!std::filesystem::is_directory(folder, error)) return true;
  return AskOverwrite(folder, Text(M_SHP_OUTPUT_EXIST, model.GetOutputFileName()));
}
}

BRANN_APP(SHP::ApplicationC, 14060, "SHP_LayerOut")
