#include "PTS_Application.h"

#include "PTS_Converter.h"
#include "PTS_Texts.h"
#include "app/JobHelper.h"
#include "app/Jobs.h"
#include "brannlib/run/BRANN_App.h"
#include "gui/Message.h"
#include "job/Media.h"

namespace PTS {
namespace {
constexpr unsigned CONFIG_VERSION = 1;
}

PTSConfigModelC::PTSConfigModelC() : BaseConfigModelC(PTS_APP_ID, CONFIG_VERSION, JM_PTS_APPLICATION_NAME) {}

CloudDumpModelC::CloudDumpModelC() { SetConfigModel(new PTSConfigModelC); }
StringC CloudDumpModelC::GetFileExtension() const { return L"pts"; }
unsigned CloudDumpModelC::GetApplicationId() const { return PTS_APP_ID; }

// ---------------------------------------------------------------- dialog

std::unique_ptr<GUI::ComboLineCtrlC> CloudDumpDialogC::CreateCtrl(int id) {
  if (id != CTRL_Scans) return BaseDialogC::CreateCtrl(id);
  auto line = std::make_unique<GUI::ComboLineCtrlC>(GUI::ComboLineCtrlC::IC_Int);
  line->SetId(id);
  line->SetCaption(Text(P_PTS_SCANS));
  line->SetCtrlState(GUI::BaseCtrlC::CS_FocusUnable);
  return line;
}

void CloudDumpDialogC::OnInitDialog() {
  BaseDialogC::OnInitDialog();
  SetTitle(Text(T_PTS_EXPORTER));
  for (const int id : {int(CTRL_MeasJob), CTRL_Scans, int(CTRL_OutputDevice), int(CTRL_OutputFolder)})
    QTN_ASSERT(AddCtrl(CreateCtrl(id)));
  GetComboLineCtrl(CTRL_MeasJob)->SetCtrlState(GUI::BaseCtrlC::CS_FocusUnable);
  QTN_ASSERT(Group(CTRL_MeasJob, CTRL_Scans));
  QTN_ASSERT(Group(CTRL_OutputDevice, CTRL_OutputFolder));
}

void CloudDumpDialogC::OnValueChanged(int lineId, int value) {
  BaseDialogC::OnValueChanged(lineId, value);
  if (lineId == CTRL_MeasJob) ShowScanCount();
}

void CloudDumpDialogC::ShowScanCount() {
  auto* line = dynamic_cast<ABL::JobComboLineC*>(GetComboLineCtrl(CTRL_MeasJob));
  GUI::ComboLineCtrlC* scans = GetComboLineCtrl(CTRL_Scans);
  if (!QTN_ASSERT(line && scans)) return;
  ABL::JobHelperC job;
  const ODM::DbDatabaseInfoC* info = line->GetJobBox()->GetSelectedDbInfo();
  if (info && job.Open(*info, line->GetJobBox()->GetSelectedDevice()))
    scans->GetIntInputCtrl()->SetValue(ODM::DbScanExtentC(*job.GetDatabase()).Count());
}

// ---------------------------------------------------------------- controller

void CloudDumpControllerC::OnInitController() {
  BaseControllerC::OnInitController();
  RemoveFunctionKey(GUI::SHFK1);  // there is nothing to set
}

std::unique_ptr<EXP::BaseDialogC> CloudDumpControllerC::CreateMainDialog() {
  return std::make_unique<CloudDumpDialogC>();
}

std::unique_ptr<EXP::BaseConfigControllerC> CloudDumpControllerC::CreateConfigController() {
  return std::make_unique<EXP::BaseConfigControllerC>(GetBaseModel()->GetConfigModel());
}

std::unique_ptr<EXP::BaseConverterC> CloudDumpControllerC::CreateConverter() {
  return std::make_unique<PTSConverterC>(GetExportConfig());
}

bool CloudDumpControllerC::PrepareOutput() {
  GetBaseModel()->SetOutputFileName(L"PTS");  // the folder of the files
  return BaseControllerC::PrepareOutput();
}

// The converter asks for each file that exists.
bool CloudDumpControllerC::CheckExportPreconditions() {
  const EXP::BaseModelC& model = *GetBaseModel();
  if (model.GetJobDataBaseInfo().IsEmpty()) return BaseControllerC::CheckExportPreconditions();
  if (model.GetJobDataBaseDevice() != ABL::AppSystemInfoC::eLocalMemory ||
      model.GetExportDevice() != ABL::AppSystemInfoC::eLocalMemory)
    GUI::ShowInfo(HostText(HOST_KeepDevice));
  return true;
}

bool CloudDumpControllerC::SetupExportConfig() {
  if (!BaseControllerC::SetupExportConfig()) return false;
  auto* converter = dynamic_cast<PTSConverterC*>(GetConverter());
  if (!QTN_ASSERT(converter)) return false;
  converter->ChooseScans();
  return true;
}

StringC CloudDumpControllerC::GetFailureText(EXP::ResultT result) {
  return result == EXP::RC_NoSpace ? Text(M_PTS_NOT_ENOUGH_MEMORY) : StringC();
}
}

BRANN_APP(PTS::ApplicationC, 14063, "PTS_CloudDump")
