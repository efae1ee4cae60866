#pragma once
#include "gui/ComboLine.h"
#include "gui/Layout.h"
#include "panel/VIZ_ClassSelection.h"

namespace VIZ {
// Base of the pages of a survey: point id, class code and line code of the next point, beside the lines of the page's
// own. On the line code a digit chooses it.
class VIZ_API BaseSurveyDialogC : public GUI::DialogC {
 public:
  enum CtrlT { CTRL_PointId = 1, CTRL_ClassCode, CTRL_LineCode };
  using LineC = GUI::ComboLineCtrlC;

  BaseSurveyDialogC(BaseSurveyModelC* common, ABL::SurveyModelC* survey);
  void RefreshControls() override;
  bool OnKeyPress(GUI::Key) override;

 protected:
  std::unique_ptr<LineC> CreateCtrl(CtrlT);
  std::unique_ptr<LineC> CreateHostCtrl(int id, int kind, const StringC& caption = {});  // empty: the host's own
  std::unique_ptr<LineC> CreateOutput(int id, int kind, const StringC& caption);
  BaseSurveyModelC* GetCommonModel() const;
  virtual int GetCtrlAboveLineCode() const;  // where the focus goes from there

 private:
  void OnLineCode(int event, int);
  Ptr<BaseSurveyModelC> m_common;
  Ptr<ABL::SurveyModelC> m_survey;
  AutomaticSelector m_selector{1};
  OBS::ObserverC m_onLineCode{this, &BaseSurveyDialogC::OnLineCode};
};

// A point keeps its first class code: says so when the chosen one is another.
VIZ_API void TellOtherCode(const BaseSurveyModelC&, const ODM::DbTechnicalPointRefC&);
}
