#pragma once
#include "CW_Texts.h"
#include "base/Std.h"
#include "causeway/lines/CW_SelectElement.h"
#include "gui/ComboLine.h"
#include "gui/Controller.h"
#include "gui/StandardDialog.h"

namespace CW {
// The slope to stake: from which line, and how steep in cut and in fill. Without a ratio the design's slope is taken.
// The way to a second line can be shown with it.
class SlopePageC : public GUI::StandardDialogC {
 public:
  SlopePageC();

 private:
  GUI::ComboBoxCtrlC* AddLines(SelectElementModelC::RoleT, TextTokenT caption);
  void OnLineChosen(int event, int);
  SelectElementModelC m_choice{SelectElementListC::ROLE_Working, SelectElementListC::ROLE_Second};
  GUI::ComboBoxCtrlC *m_hinge, *m_second;
  OBS::ObserverC m_lineObserver{this, &SlopePageC::OnLineChosen};
};

struct SlopeControllerC : GUI::ControllerC {
  SlopeControllerC();
};
}
