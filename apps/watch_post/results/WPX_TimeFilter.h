#pragma once
#include "gui/ComboLine.h"
#include "gui/Controller.h"
#include "gui/StandardDialog.h"
#include "results/WPX_ResultsModel.h"

namespace WPX {
// Chooses a time: from start to end, or so much before now. It remembers the kind of choice.
class TimeFilterController : public GUI::ControllerC {
 public:
  // typed: the local time that "from start to end" begins with. withReference: also what movements are compared with.
  TimeFilterController(unsigned archive, const TimeRange& typed, bool withReference);
  const TimeRange& GetRange() const { return m_range; }  // local
  ResultsModel::ReferencePoint GetReferencePoint() const;
  void OnF1Pressed() override;

 private:
  struct MomentS {
    GUI::ComboLineCtrlC *Date, *Time;
    void Show(double local, bool isTyped) const;
    double Get() const;
  };
  MomentS AddMoment(GUI::StandardDialogC&, unsigned date, unsigned time);
  void OnChoice(int event, int);
  bool CheckRange() const;

  const unsigned m_archive;
  TimeRange m_range, m_typed;
  bool m_isTyped = true;
  GUI::ComboLineCtrlC *m_choice, *m_reference = nullptr;
  MomentS m_start, m_end;
  OBS::ObserverC m_onChoice{this, &TimeFilterController::OnChoice};
};
}
