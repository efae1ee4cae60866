#pragma once
#include "base/Std.h"
#include "causeway/lines/CW_SelectElement.h"
#include "gui/ComboLine.h"
#include "gui/Controller.h"
#include "gui/StandardDialog.h"

namespace CW {
// The slope to stake: from which line, and how steep in cut and in fill. Without a ratio the design's slope is taken.
class SlopePageC : public GUI::StandardDialogC {
 public:
  SlopePageC();

 private:
  void OnHingeChosen(int event, int);
  SelectElementModelC m_choice{SelectElementListC::ROLE_Working};
  GUI::ComboLineCtrlC* m_hinge;
  OBS::ObserverC m_hingeObserver{this, &SlopePageC::OnHingeChosen};
};

struct SlopeControllerC : GUI::ControllerC {
  SlopeControllerC();
};
}
