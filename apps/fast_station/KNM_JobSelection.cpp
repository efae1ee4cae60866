#include "KNM_JobSelection.h"

#include "KNM_Texts.h"
#include "app/HostNumbers.h"
#include "app/Jobs.h"
#include "brannlib/jobs/GUIEx_WorkingJob.h"
#include "brannlib/pages/GUIEx_Lines.h"
#include "gui/AppMgnt.h"
#include "gui/Message.h"
#include "measure/TblMeasurement.h"

namespace KNM {
namespace {
constexpr int DLG_JobSelection = 1;
enum SubControllerT { CTL_Config = 1, CTL_AtmosfericPPM, CTL_Scale };

class JobSelectionDlgC : public GUI::StandardDialogC {
 public:
  JobSelectionDlgC() {
    SetTitle(Text(T_KNM_SETUP_LITE));
    m_job = GUIEx::AddHostLine(*this, ABL::LINE_MEASURING_JOB);
    m_job->SetId(1);
    m_job->SetCaption(HostText(HOST_Job));
    if (IsJobInUse()) m_job->SetCtrlState(GUI::BaseCtrlC::CS_ReadOnly);
    m_follower.Attach(m_job);  // scale and atmosphere are those of the job that is shown
    AddCtrl(std::make_unique<GUI::TextCtrlC>())->SetText(Text(H_KNM_SELECT_JOB));
  }
  bool OpenSelectedJob() {
    if (ActivateSelectedJob()) return true;
    GUI::ShowMessage(GUI::MessageDialogC::MT_Error, IsJobInUse() ? 8001 : 8002,
                     Text(IsJobInUse() ? M_KNM_JOB_IN_USE : M_KNM_WORKING_JOB_INVALID));
    return false;
  }

 private:
  static bool IsJobInUse() { return GUI::AppMgntC::Instance()->GetCount() > 1; }
  bool ActivateSelectedJob() {
    auto* jobs = dynamic_cast<ABL::JobComboBoxC*>(m_job->GetInputCtrl());
    return QTN_ASSERT(jobs) && jobs->Apply();
  }
  GUI::ComboLineCtrlC* m_job;
  GUIEx::WorkingJobFollowerC m_follower;
};
}

JobSelectionControllerC::JobSelectionControllerC(FastSetupModelC* model) : m_model(model) {
  QTN_ASSERT(AddDialog(DLG_JobSelection, std::make_unique<JobSelectionDlgC>()));
  SetFunctionKey(GUI::FK1, HostText(HOST_Continue), this);
  SetFunctionKey(GUI::FK4, HostText(HOST_Scale), this);
  SetFunctionKey(GUI::FK5, HostText(HOST_Atmosphere), this);
  SetFunctionKey(GUI::SHFK1, HostText(HOST_Settings), this);
}

void JobSelectionControllerC::OnControllerActivated() {
  QTN_ASSERT(SetActiveDialog(DLG_JobSelection));
  ControllerC::OnControllerActivated();
}

void JobSelectionControllerC::OnF1Pressed() {
  auto* dialog = dynamic_cast<JobSelectionDlgC*>(GetDialog(DLG_JobSelection));
  if (TBL::MeasurementC::CheckSensor(true) && dialog->OpenSelectedJob()) Close(GUI::EC_KEY_CONT);
}

void JobSelectionControllerC::OnF4Pressed() {
  Run(CTL_Scale, [] { return ABL::ControllerFactoryContainerC::Instance()->Create(ABL::CTL_SCALE); });
}
void JobSelectionControllerC::OnF5Pressed() {
  Run(CTL_AtmosfericPPM, [] { return ABL::ControllerFactoryContainerC::Instance()->Create(ABL::CTL_ATMOSPHERE); });
}
void JobSelectionControllerC::OnSHF1Pressed() {
  Run(CTL_Config, [this] { return std::make_unique<ConfigControllerC>(&m_model->GetConfigModel()); });
}

void JobSelectionControllerC::OnActiveControllerClosed(int id, int result) {
  ControllerC::OnActiveControllerClosed(id, result);
  RemoveController(id);
}
}
