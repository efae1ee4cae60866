#include "SHP_Application.h"

#include "SHP_Converter.h"
#include "SHP_Texts.h"
#include "app/Registry.h"
#include "base/Txt.h"
#include "brannlib/run/UTLEx_ThisApp.h"
#include "config/SHP_ConfigController.h"

namespace SHP {
namespace {
const char* const c_Names[] = {"EPHK_SHP_APP_NAME",
                               "JM_SHP_APP_NAME",
                               "T_SHP_MAINDLG",
                               "TT_SHP_CFG_GENERAL",
                               "M_SHP_OUTPUT_EXIST",
                               "P_SHP_FOLDER_NAME",
                               "TT_SHP_CFG_PAGE_FIELDS",
                               "P_SHP_CFG_ENCODE_FIELD",
                               "P_SHP_CFG_EXPORT_EMPTY",
                               "TT_SHP_CFG_SHAPEFILE",
                               "MD_SHP_EXPORT",
                               "K_SHP_EXPORT",
                               "MD_SHP_FIELDNAME",
                               "P_SHP_DIMENSIONS",
                               "V_SHP_2D",
                               "V_SHP_3D",
                               "TT_SHP_EXPORT",
                               "P_SHP_POINTS",
                               "P_SHP_LINES",
                               "P_SHP_AREAS",
                               "V_SHP_ATT_POINT_ID",
                               "V_SHP_ATT_POINT_ROLE",
                               "V_SHP_ATT_EASTING",
                               "V_SHP_ATT_NORTHING",
                               "V_SHP_ATT_HEIGHT",
                               "V_SHP_ATT_QUALITY_3D",
                               "V_SHP_ATT_QUALITY_2D",
                               "V_SHP_ATT_QUALITY_1D",
                               "V_SHP_ATT_QUALITY_EASTING",
                               "V_SHP_ATT_QUALITY_NORTHING",
                               "V_SHP_ATT_LINE_ID",
                               "V_SHP_ATT_LINE_PTS_NUMBER",
                               "V_SHP_ATT_LINE_LENGTH",
                               "V_SHP_ATT_AREA_ID",
                               "V_SHP_ATT_AREA",
                               "V_SHP_ATT_PERIMETER",
                               "V_SHP_ATT_DATE_TIME",
                               "V_SHP_ATT_CODE",
                               "V_SHP_ATT_CODE_DES",
                               "V_SHP_ATT_CODE_GROUP",
                               "V_SHP_ATT_CODE_ATTRIBUTES",
                               "V_SHP_ATT_CODE_INFO",
                               "V_SHP_ATT_IMAGES",
                               "V_SHP_ATT_ANNOTATION",
                               "V_SHP_ATT_DATE",
                               "V_SHP_ATT_TIME",
                               "P_SHP_ADD_JOB_NAME_TO_LAYER_NAME",
                               "P_SHP_ADD_ALL_POINTS_TO_SAME_LAYER",
                               "P_SHP_ADD_ALL_LINES_TO_SAME_LAYER",
                               "P_SHP_ADD_ALL_AREAS_TO_SAME_LAYER",
                               "V_SHP_JOB_NAME"};
static_assert(std::size(c_Names) == SHP_NAMED_TEXTS);
const TextTokenTableT<SHP_APP_ID> s_names(c_Names, SHP_NAMED_TEXTS);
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
