#pragma once
#include "panel/VIZ_Survey.h"

namespace VIZ::GPS {
// The satellite receiver measures points by class code and line code.
class GpsSurveyControllerC final : public SurveyT<GBLEx::GpsSurveyT<SurveyC>> {
 public:
  GpsSurveyControllerC(BaseSurveyModelC* common, bool isForHiddenPoint);
  void OnF3Pressed() override;  // data management
  void OnF5Pressed() override { FindHiddenPoint(); }

 protected:
  std::unique_ptr<BaseSurveyDialogC> CreatePage() override;
  void RefreshSurveyScreen() override;
};
}
