#include "job/TBU_CreateJob.h"

#include "TBU_Texts.h"
#include "app/Controls.h"
#include "app/Jobs.h"
#include "app/SettingsPage.h"
#include "brannlib/files/IO_Files.h"
#include "brannlib/jobs/ODMEx_DbJob.h"
#include "brannlib/pickers/GUIEx_FileCombo.h"
#include "gui/Message.h"
#include "job/TBU_ProjectFile.h"

namespace TBU {
namespace {
constexpr int DLG_Main = 1, LONGEST_NAME = 16, LONGEST_DESCRIPTION = 64;
using BoxT = GUI::MessageDialogC;

void Tell(const StringC& text) { GUI::ShowMessage(BoxT::MT_Error, 0, text); }

// The file's name, as long as a job's name may be, with a number behind it when there is such a job.
StringC ProposeJobName(const StringC& projectFile, unsigned device) {
  constexpr int beginning = 13;
  const StringC name = IO::Path::GetFileNameWithoutExtension(projectFile).Left(LONGEST_NAME);
  StringC proposed = name;
  for (int i = 1; ODMEx::DbJob::Exists(proposed, device); ++i)
    proposed = name.Left(beginning) + StringC::Formatted(L"_%02d", i);
  return proposed;
}
}

CreateJobModelC::CreateJobModelC() {
  using JobsT = ABL::AppSystemInfoC;
  SetApplicationId(TBU_APP_ID);
  SetArchiveKey(4);
  SetArchiveVersion(2);
  for (auto* device : {&FileDevice, &JobDevice}) Keep(*device, JobsT::eLocalMemory, JobsT::eUsb);
  Keep(ProjectFile);
}

class CreateJobDialogC : public ABL::SettingsPageC {
 public:
  explicit CreateJobDialogC(CreateJobModelC& job) {
    using DeviceT = ABL::MemoryDeviceCtrlC;
    using FileT = GUIEx::FileComboLineCtrlC;
    SetTitle(Text(T_TBU_CREATE_JOB_FOM_TBU_FILE));
    const auto addDevice = [this](unsigned caption, ABL::AppSystemInfoC::eDevicesT& device) {
      return AddOwnLine(
          HostText(caption), std::make_unique<DeviceT>(),
          [&device](DeviceT& line) { line.SetSelectedMemDevice(device); },
          [&device](DeviceT& line) { device = line.GetSelectedMemDevice(); });
    };
    auto* from = addDevice(HOST_FromDevice, job.FileDevice);
    auto file = std::make_unique<FileT>();
    file->GetModel()->SetTitle(Text(T_TBU_PROJECTS_FILES));
    file->GetModel()->SetFolder(IO::F_Data);
    file->GetModel()->SetFilter(L"*.tbp");
    file->SetDeviceCtrl(from);
    m_file = AddOwnLine(
        Text(P_TBU_PROJECT_FILE), std::move(file),
        [from, &job](FileT& line) {
          line.GetModel()->SetDevice(from->GetSelectedMemDevice());
          line.RefreshFileList();
          line.GetComboBoxDynInputCtrl()->SetSelectedStr(IO::Path::GetFileName(job.ProjectFile), true);
        },
        [&job](FileT& line) { job.ProjectFile = line.GetModel()->GetPathToFile(); });
    m_device = addDevice(HOST_ToDevice, job.JobDevice);
    m_name = AddText(Text(P_TBU_VIREO_JOB_NAME), LONGEST_NAME, job.JobName);
    m_name->SetEmptyAllowed(false);
    m_description = AddText(Text(P_TBU_DESCRIPTION), LONGEST_DESCRIPTION, job.Description);
    AddRemark(Text(L_TBU_CREATE_JOB_INFO));
    for (GUI::BaseCtrlC* line : std::initializer_list<GUI::BaseCtrlC*>{from, m_file, m_device})
      m_onChoice.Attach(line->GetSubject());
  }
  void RefreshControls() override {
    SettingsPageC::RefreshControls();
    Propose();
  }

 private:
  void Propose() {
    const StringC path = m_file->GetModel()->GetPathToFile();
    m_name->GetStringInputCtrl()->SetString(path.IsEmpty() ? StringC()
                                                           : ProposeJobName(path, m_device->GetSelectedMemDevice()));
    m_description->GetStringInputCtrl()->SetString(IO::Path::GetFileName(path));
  }
  GUIEx::FileComboLineCtrlC* m_file;
  ABL::MemoryDeviceCtrlC* m_device;
  GUI::ComboLineCtrlC *m_name, *m_description;
  OBS::ObserverC m_onChoice{[this](int event, int) {
    if (event == GUI::CE_SelectionChanged) Propose();
  }};
};

CreateJobControllerC::CreateJobControllerC() {
  SetTextApplId(TBU_APP_ID);
  m_job.Load();
  m_dialog = AddDialog(DLG_Main, std::make_unique<CreateJobDialogC>(m_job), true);
  SetFunctionKey(GUI::FK1, HostText(HOST_Continue), this);
}

void CreateJobControllerC::OnF1Pressed() {
  if (!m_dialog->ConfirmInput()) return;
  m_dialog->UpdateData();
  if (!CreateJobAndCopyProject()) return;
  m_job.Store();
  Close(GUI::EC_KEY_CONT);
}

bool CreateJobControllerC::CreateJobAndCopyProject() {
  if (m_job.JobName.IsEmpty() || m_job.ProjectFile.IsEmpty()) return false;
  if (!IO::Path::IsValidFileName(m_job.JobName)) {
    GUI::ShowHostMessage(MESSAGE_BadFileName, 0, m_job.JobName);
    return false;
  }
  if (ODMEx::DbJob::Exists(m_job.JobName, m_job.JobDevice)) {
    Tell(Text(M_TBU_JOB_ALREADY_EXITS, m_job.JobName));
    return false;
  }
  ABL::JobModelC model(m_job.JobDevice);
  model.SetName(m_job.JobName);
  model.SetDescription(m_job.Description);
  model.SetCreator(L"Tabuloplan");
  if (!ABL::JobManagementControllerC::CreateNewJob(&model, true)) {
    Tell(Text(M_TBU_UNABLE_CREATE_JOB));
    return false;
  }
  // The former working job stays in use until the new one is complete.
  bool isCopied = false;
  try {
    const auto job = ODM::DbDatabaseC::Open(model.GetDBInfo());
    isCopied = IO::File::Copy(m_job.ProjectFile, GetJobFolder(*job) + IO::Path::GetFileName(m_job.ProjectFile));
  } catch (const ODM::DbErrorC&) {  // told below
  }
  if (!isCopied || !ABL::JobComboBoxC::ActivateJob(&model.GetDBInfo(), m_job.JobDevice)) {
    ABL::JobManagementControllerC::DeleteJob(&model.GetDBInfo(), m_job.JobDevice);
    Tell(Text(isCopied ? M_TBU_UNABLE_CREATE_JOB : M_TBU_UNABLE_COPY_TBP_FILE));
    return false;
  }
  return true;
}
}
