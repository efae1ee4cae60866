#pragma once
#include "gui/Controller.h"
#include "model/OBT_Model.h"

namespace OBT {
enum ToolT { TOOL_ResetBacksight = 0, TOOL_PointIdMode = 1 };

class ToolsMenuControllerC : public GUI::ControllerC {  // closes with EC_KEY_CONT when a tool was chosen
 public:
  explicit ToolsMenuControllerC(OBTModelC*);
  int GetChosen() const { return m_chosen; }

 private:
  void OnSelected(int event, int id);
  int m_chosen = -1;
  OBS::ObserverC m_selection;
};
}
