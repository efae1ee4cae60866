#pragma once
#include "base/Std.h"
#include "causeway/tunnel/CWT_ShotDiagram.h"
#include "gui/Controller.h"
#include "gui/StandardDialog.h"

namespace CW {
// The points on the face of a tunnel: at which chainage, how close together, and which one is staked.
class FacePageC : public GUI::StandardDialogC {
 public:
  FacePageC();

 private:
  void ShowPoints();
  void OnPointChosen(int event, int);
  CWT::StakeModelC& m_model;
  GUI::ComboLineCtrlC* m_points;
  OBS::ObserverC m_listObserver{[this](int, int) { ShowPoints(); }};
  OBS::ObserverC m_choiceObserver{this, &FacePageC::OnPointChosen};
};

struct FaceControllerC : GUI::ControllerC {
  FaceControllerC();
};
}
