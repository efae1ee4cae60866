#include "DUX_Dialog.h"

#include "DUX_Texts.h"
#include "gui/Message.h"

namespace DUX {
namespace {
using SystemT = ABL::AppSystemInfoC;
constexpr int LONGEST_NAME = 16;
constexpr wchar_t SUFFIX[] = L"_Lumen";
}

DialogC::DialogC(ModelC* model) : m_model(model) {}

void DialogC::OnInitDialog() {
  SetTitle(Text(T_DUX_CONVERTER_TITLE));
  m_pInJobCtrl = AddCtrl(std::make_unique<ABL::JobComboLineC>(SystemT::JM_MeasJob));
  m_pInJobCtrl->SetId(CTRL_InJob);
  m_pInJobCtrl->SetCaption(Text(P_DUX_INPUT_JOB));
  m_jobChosen.Attach(m_pInJobCtrl->GetSubject());

  m_pOutJobDeviceCtrl = AddCtrl(std::make_unique<ABL::MemoryDeviceCtrlC>());
  m_pOutJobDeviceCtrl->SetId(CTRL_OutJobDevice);
  m_pOutJobDeviceCtrl->SetCaption(HostText(HOST_ToDevice));

  m_pOutJobNameCtrl = AddCtrl(std::make_unique<GUI::ComboLineCtrlC>(GUI::ComboLineCtrlC::IC_String));
  m_pOutJobNameCtrl->SetId(CTRL_OutJobName);
  m_pOutJobNameCtrl->SetCaption(Text(P_DUX_OUTPUT_JOB));
  m_pOutJobNameCtrl->GetStringInputCtrl()->SetCharsCountMax(LONGEST_NAME);
  m_pOutJobNameCtrl->GetStringInputCtrl()->SetAllowedCharsDef(GUI::EditStringCtrlC::AC_FileName);

  auto* info = AddCtrl(std::make_unique<GUI::TextCtrlC>());
  info->SetId(CTRL_Info);
  info->SetText(Text(L_DUX_CONVERSION_INFO));
  QTN_ASSERT(Group(m_pOutJobDeviceCtrl, m_pOutJobNameCtrl));
  StandardDialogC::OnInitDialog();
}

void DialogC::RefreshControls() {
  StandardDialogC::RefreshControls();
  const ABL::JobComboBoxC& jobs = *m_pInJobCtrl->GetJobBox();
  const ODM::DbDatabaseInfoC* job = jobs.GetSelectedDbInfo();
  if (!job) return;
  StringC name = job->GetJobName().Left(LONGEST_NAME - StringC(SUFFIX).GetLength()) + SUFFIX;
  name.ReplaceInvalidFileChars();
  m_pOutJobNameCtrl->GetStringInputCtrl()->SetString(name);
  m_pOutJobDeviceCtrl->SetSelectedMemDevice(jobs.GetSelectedDevice());
}

void DialogC::UpdateData() {
  StandardDialogC::UpdateData();
  m_model->m_strOutputJobName = m_pOutJobNameCtrl->GetStringInputCtrl()->GetString();
  m_model->m_eOutputDevice = m_pOutJobDeviceCtrl->GetSelectedMemDevice();
}

bool DialogC::CheckInput() {
  GUI::BaseCtrlC* wrong = nullptr;
  const auto result = ValidateInput(wrong);
  if (result == GUI::InputValidationC::VR_Ok) return true;
  const auto* line = dynamic_cast<GUI::ComboLineCtrlC*>(wrong);
  if (result == GUI::InputValidationC::VR_Empty && line)
    GUI::ShowHostMessage(MESSAGE_MustNotBeEmpty, 0, line->GetCaption());
  if (wrong) wrong->SetFocus();
  return false;
}

// The converter copies the job that the host measures in: the one shown must be it.
void DialogC::OnCtrlChanged(int event, int) {
  if (event != GUI::CE_SelectionChanged) return;
  ABL::JobComboBoxC& jobs = *m_pInJobCtrl->GetJobBox();
  if (!jobs.Apply()) {
    const bool isFree = SystemT::Instance()->CanChangeJob(SystemT::JM_MeasJob);
    GUI::ShowHostMessage(isFree ? MESSAGE_JobNotValid : MESSAGE_JobHeldByOtherApps);
    jobs.SelectJobInUse(SystemT::JM_MeasJob);
  }
  RefreshControls();
}
}
