#include "station/FKB_Setup.h"

#include "FKB_Texts.h"
#include "app/HostNumbers.h"
#include "brannlib/pages/GUIEx_Lines.h"
#include "gui/Message.h"
#include "screens/Marks.h"

namespace FKB {
namespace {
enum { LINE_OtherJob = 30, LINE_Job };
}

SetupControllerC::SetupControllerC(WZD::ResectionResultsModel& model, SurveyModelC& run)
    : NewStationController(model), m_run(run) {}

void SetupControllerC::OnInitController() {
  SetTitle(Text(T_FKB_SETUP));
  NewStationController::OnInitController();
}

void SetupControllerC::AddJobLines(GUI::StandardDialogC& dialog) {
  const RunSettingsC& settings = m_run.GetRunSettings();
  m_isOtherJob = dialog.AddCtrl(std::make_unique<GUI::CheckBoxCtrlC>());
  m_isOtherJob->SetId(LINE_OtherJob);
  m_isOtherJob->SetText(Text(P_FKB_POINTS_FROM_OTHER_JOB));
  m_isOtherJob->SetChecked(settings.m_bChooseFromDifferentJob);
  m_jobLine = GUIEx::AddHostLine(dialog, ABL::LINE_ANY_JOB);
  m_jobLine->SetId(LINE_Job);
  m_jobLine->SetHidden(!m_isOtherJob->IsChecked());
  m_job = dynamic_cast<ABL::JobComboBoxC*>(m_jobLine->GetInputCtrl());
  if (QTN_ASSERT(m_job) && !settings.m_strLastFixPointsJob.IsEmpty())
    m_job->SetSelectedJobUnique(settings.m_strLastFixPointsJob,
                                ABL::AppSystemInfoC::eDevicesT(settings.m_eLastFixPointsJobDevice));
  QTN_ASSERT(dialog.Group(m_isOtherJob, m_jobLine));
}

void SetupControllerC::OnUserEvent(int event, int id) {
  if (id == LINE_OtherJob) m_jobLine->SetHidden(!m_isOtherJob->IsChecked());
  if (id < LINE_OtherJob) NewStationController::OnUserEvent(event, id);
}

bool SetupControllerC::MayUseStationId(const StringC& id) const {
  constexpr int message = 9200;
  if (m_run.m_oMeasJobHelper.GetDatabase()->FindPoint(id).IsNull()) return true;
  GUI::ShowMessage(GUI::MessageDialogC::MT_Warning, message, Text(M_FKB_STATION_EXISTS, id));
  return false;
}

bool SetupControllerC::TakeJob() {
  RunSettingsC& settings = m_run.GetRunSettings();
  settings.m_bChooseFromDifferentJob = m_isOtherJob->IsChecked();
  m_run.m_oFixPointJobHelper.Close();
  if (!settings.m_bChooseFromDifferentJob) return m_run.m_oFixPointJobHelper.Open(ABL::JobHelperC::JUT_MeasJob);
  const ODM::DbDatabaseInfoC* chosen = m_job->GetSelectedDbInfo();
  if (!chosen) {
    GUI::ShowHostMessage(MESSAGE_MustNotBeEmpty, 0, m_jobLine->GetCaption());
    m_jobLine->SetFocus();
    return false;
  }
  settings.m_strLastFixPointsJob = StringC::FromUtf8(chosen->GetDatabaseName());
  settings.m_eLastFixPointsJobDevice = int(m_job->GetSelectedDevice());
  if (!m_run.m_oFixPointJobHelper.Open(*chosen, m_job->GetSelectedDevice())) {
    GUI::ShowHostMessage(MESSAGE_JobDamaged, 0, chosen->GetJobName());
    return false;
  }
  return ABL::MayUsePlacesOf(*m_run.m_oFixPointJobHelper.GetDatabase());
}
}
