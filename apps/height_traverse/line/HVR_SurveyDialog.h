#pragma once
#include "gui/ComboLine.h"
#include "gui/StandardDialog.h"
#include "line/HVR_Model.h"

namespace HVR {
// The sights of a station and the heights that follow from them. The sight whose lines have the focus is the one that
// is measured next. Height differences stand here as the surveyor sees them: how far a point lies above the axis.
class SurveyDialogC : public GUI::StandardDialogC {
 public:
  explicit SurveyDialogC(ModelC&);
  void ShowSights();                    // of another kind, or of another station: the focus goes to their first line
  void GoToForesight();                 // from the backsight, unless something is being typed there
  bool HasReflectorHeight(SightTypeT);  // false: the user stands on its line and knows why

  void RefreshControls() override;
  void OnChildFocusGot(int ctrlId) override;
  bool OnKeyPress(GUI::Key) override;
  void OnShow() override;

 private:
  using LineT = GUI::ComboLineCtrlC;
  LineT* AddLine(int id, int kind, bool isEditable);
  LineT* GetLine(int id) const { return GetCtrlAs<LineT>(id); }
  void ShowPoint(int firstDifference, SightTypeT);
  void OnEdited(int event, int id);
  ModelC& m_model;
  OBS::ObserverC m_onEdited{this, &SurveyDialogC::OnEdited};
};
}
