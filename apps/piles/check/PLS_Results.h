#pragma once
#include "check/PLS_CheckStep.h"
#include "gui/TabbedController.h"

namespace PLS {
// How the measured pile lies against its design, and the way of that into the job.
class PileResultsControllerC : public CheckStepT<GUI::TabbedControllerC> {
 public:
  explicit PileResultsControllerC(CheckRunS&);
  ~PileResultsControllerC() override;
  void OnActiveControllerClosed(int id, int result) override;
  void OnReturned() override;
  void OnControllerClosed(int result) override;
  void OnF1Pressed() override;  // stores
  void OnF5Pressed() override;  // another design pile

 private:
  void Recalculate();
  bool AskAboutName(const StringC& id) const;
  bool AskAboutLimits() const;
  StringC GetResultsId() const;  // with the name of the pile, as the settings say

  RememberedC<int> m_page;
  StringC m_id;
  ODM::KeptPointC m_former;  // the design pile before another one was looked for; Back leads to it
  class ResultsMapDialogC* m_map = nullptr;
};
}
