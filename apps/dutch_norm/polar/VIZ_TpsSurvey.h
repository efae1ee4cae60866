#pragma once
#include "panel/VIZ_Survey.h"

namespace VIZ::TPS {
// The total station measures points by class code and line code. The next one may lie beside the prism.
class TpsSurveyControllerC final : public SurveyT<TBLEx::TpsSurveyT<SurveyC>> {
 public:
  TpsSurveyControllerC(BaseSurveyModelC* common, bool isForHiddenPoint);
  void OnControllerActivated() override;
  void OnReturned() override;
  void OnActiveDialogClosed(int id, int result) override;
  void OnF4Pressed() override;
  void OnF5Pressed() override;  // goes on with a setup that was left open, else the offset
  bool OnReflectorChanged(int id, int type) override;

 protected:
  std::unique_ptr<BaseSurveyDialogC> CreatePage() override;
  void RefreshSurveyScreen() override;
  void OnStored(ABL::MeasResultsC&) override;

 private:
  void CodeStation() const;  // whichever way it was set up
  void ApplyOffset();        // also to the distance that is there
};
}
