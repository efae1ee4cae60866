#include "VIZ_ConvDialog.h"

#include "VIZ_Texts.h"
#include "app/AppConfig.h"
#include "brannlib/files/IO_Files.h"
#include "gui/Message.h"

namespace VIZ {
namespace {
using SystemT = ABL::AppSystemInfoC;
constexpr int NO_JOB = 8012;  // message
}

ConvDialogC::ConvDialogC(ConvModelC* model) : m_model(model) {}

void ConvDialogC::OnInitDialog() {
  SetTitle(Text(T_DLG_TITLE));
  AddText(Text(L_INFO3));
  auto* device = AddCtrl(std::make_unique<ABL::MemoryDeviceCtrlC>());
  device->SetId(CTRL_Device);
  device->SetCaption(HostText(HOST_FromDevice));
  if (!device->SetSelectedMemDevice(SystemT::eSDCard)) device->SetSelectedMemDevice(SystemT::GetDefaultDevice());

  m_cmbDirList = AddCtrl(std::make_unique<GUIEx::FileComboLineCtrlC>());
  m_cmbDirList->SetId(CTRL_File);
  m_cmbDirList->SetCaption(Text(P_INFO5));
  m_cmbDirList->GetModel()->SetFolder(IO::F_Data);
  m_cmbDirList->GetModel()->SetFilter(L"*.sfn");
  m_cmbDirList->GetModel()->SetShowExtension(false);
  m_cmbDirList->GetModel()->SetTitle(Text(P_INFO5));
  m_cmbDirList->SetDeviceCtrl(device);
  QTN_ASSERT(Group(device, m_cmbDirList));

  m_cmbToJob = AddCtrl(std::make_unique<ABL::JobComboLineC>(SystemT::JM_MeasJob));
  m_cmbToJob->SetId(CTRL_Job);
  m_cmbToJob->SetCaption(HostText(HOST_Job));
  if (!SystemT::Instance()->CanChangeJob(SystemT::JM_MeasJob)) m_cmbToJob->SetCtrlState(GUI::BaseCtrlC::CS_FocusUnable);

  SDI::VersionC version;
  StringC text;
  if (ABL::AppConfigModelC::ReadAppVersion(VIZ_APP_ID, version)) text.Format(Text(L_VIZ_VERSION), version.GetText(0));
  auto* info = AddText(Text(L_INFO1), CTRL_Info);
  QTN_ASSERT(Group(info, AddText(text)));
  StandardDialogC::OnInitDialog();
}

GUI::TextCtrlC* ConvDialogC::AddText(const StringC& text, int id) {
  auto* ctrl = AddCtrl(std::make_unique<GUI::TextCtrlC>());
  ctrl->SetId(id);
  ctrl->SetText(text);
  return ctrl;
}

void ConvDialogC::RefreshControls() {
  StandardDialogC::RefreshControls();
  m_cmbDirList->RefreshFileList();
}

void ConvDialogC::UpdateData() {
  StandardDialogC::UpdateData();
  m_model->m_file = m_cmbDirList->GetModel()->GetPathToFile();
}

void ConvDialogC::AskForFile() {
  GUI::ShowInfo(Text(I_VIZ_CHOOSE_FILE));
  QTN_ASSERT(m_cmbDirList->SetFocus());
}

bool ConvDialogC::ActivateJob() {
  if (m_cmbToJob->GetJobBox()->Apply()) return true;
  if (m_cmbToJob->IsEmpty())
    GUI::ShowMessage(GUI::MessageDialogC::MT_Error, NO_JOB, HostText(HOST_ChooseJobFirst));
  else
    GUI::ShowHostMessage(SystemT::Instance()->CanChangeJob(SystemT::JM_MeasJob) ? MESSAGE_JobNotValid
                                                                                : MESSAGE_JobHeldByOtherApps);
  return false;
}
}
