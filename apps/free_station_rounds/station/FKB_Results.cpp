#include "station/FKB_Results.h"

#include "FKB_Texts.h"
#include "app/Helpers.h"
#include "gui/Message.h"
#include "run/FKB_Records.h"
#include "station/FKB_StationRecords.h"

namespace FKB {
ResectionResultsControllerC::ResectionResultsControllerC(WZD::ResectionResultsModel& results, SurveyModelC& run)
    : ResectionResultsController(
          &results, [&results, &run] { return std::make_unique<StationRecordsC>(results, run); },
          {.remove = false, .parts = true, .namesStations = true, .robustFrom = 3, .usageKey = GUI::FK4}),
      m_run(run),
      m_fullTargets(run.CountFullTargets()) {}

void ResectionResultsControllerC::OnUsageChanged(WZD::ResectionTarget& changed) {
  ABL::WriteToJob(m_run.m_oMeasJobHelper.GetDatabase(), [&] {
    WriteTarget(dynamic_cast<TargetRowDataC&>(changed));
    return true;
  });
  constexpr int message = 9217;
  const int before = std::exchange(m_fullTargets, m_run.CountFullTargets());
  if (before >= FEWEST_TARGETS && m_fullTargets < FEWEST_TARGETS)
    GUI::ShowMessage(GUI::MessageDialogC::MT_Warning, message, Text(M_FKB_TOO_FEW_TARGETS));
}
}
