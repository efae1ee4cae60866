#pragma once
#include "gui/ComboLine.h"

namespace GUIEx {
// For a line that chooses the job to measure in, beside keys that work on it: each choice becomes the working job at
// once. One that can't be opened leaves the former in force, so whoever goes on asks WorkingJobLine::Apply.
class WorkingJobFollowerC {
 public:
  void Attach(GUI::ComboLineCtrlC* jobLine);

 private:
  GUI::ComboLineCtrlC* m_line = nullptr;
  OBS::ObserverC m_onChoice{this, &WorkingJobFollowerC::OnChoice};
  void OnChoice(int event, int);
};
}
