#pragma once
#include "gui/Controller.h"
#include "gui/StandardDialog.h"
#include "model/RLK_Model.h"

namespace RLK {
class ResultsControllerC : public GUI::ControllerC {  // what the passes have reached
 public:
  explicit ResultsControllerC(ModelC*);
  void OnControllerActivated() override;
};

// A line that shows a value and takes no focus. NaN: empty.
GUI::ComboLineCtrlC* AddShownLine(GUI::StandardDialogC&, int id, int kind, const StringC& caption);
void ShowText(const GUI::DialogC&, int id, const StringC&);
void ShowNumber(const GUI::DialogC&, int id, double);
}
