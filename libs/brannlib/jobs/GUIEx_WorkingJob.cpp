#include "brannlib/jobs/GUIEx_WorkingJob.h"

#include "app/Jobs.h"

namespace GUIEx {
void WorkingJobFollowerC::Attach(GUI::ComboLineCtrlC* jobLine) {
  if (!QTN_ASSERT(jobLine && dynamic_cast<ABL::JobComboBoxC*>(jobLine->GetInputCtrl()))) return;
  m_line = jobLine;
  m_onChoice.Attach(jobLine->GetSubject());
}

void WorkingJobFollowerC::OnChoice(int event, int) {
  if (event == GUI::CE_SelectionChanged) static_cast<ABL::JobComboBoxC*>(m_line->GetInputCtrl())->Apply();
}
}
