#include "WZD_StationInfo.h"

#include "WZD_Texts.h"
#include "app/HostNumbers.h"
#include "app/JobHelper.h"
#include "brannlib/pages/GUIEx_Lines.h"
#include "screens/Marks.h"

namespace WZD {
void StationInfoController::OnInitController() {
  SetTitle(Text(T_WZD_STATION_INFO));
  NewStationController::OnInitController();
}

void StationInfoController::AddJobLines(GUI::StandardDialogC& dialog) {
  auto* line = GUIEx::AddHostLine(dialog, ABL::LINE_DATA_JOB);
  m_controlJob = dynamic_cast<ABL::JobComboBoxC*>(line->GetInputCtrl());
  if (!QTN_ASSERT(m_controlJob)) return;
  using InfoT = ABL::AppSystemInfoC;
  m_controlJob->SelectJobInUse(InfoT::Instance()->IsJobUsed(InfoT::JM_DataJob) ? InfoT::JM_DataJob : InfoT::JM_MeasJob);
}

// The user's data job changes only when he has chosen another one here.
bool StationInfoController::TakeJob() {
  const ODM::DbDatabaseInfoC* chosen = m_controlJob->GetSelectedDbInfo();
  ABL::JobHelperC now, job;
  if (chosen && job.Open(*chosen, m_controlJob->GetSelectedDevice()) && !ABL::MayUsePlacesOf(*job.GetDatabase()))
    return false;
  const bool isTheSame = !chosen || (now.Open(ABL::JobHelperC::JUT_DataJob) && now.GetDatabase()->GetInfo() == *chosen);
  return isTheSame || m_controlJob->Apply();
}
}
