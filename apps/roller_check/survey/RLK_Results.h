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

void ShowText(const GUI::DialogC&, int id, const StringC&);
void ShowNumber(const GUI::DialogC&, int id, double);  // NaN: empty
}
