#pragma once
#include "brannlib/pages/GUIEx_Menus.h"
#include "gui/Controller.h"
#include "model/PRY_Models.h"
#include "screens/PointLines.h"

namespace PRY {
// Where the plumb line starts: the station or a known point. Closes with EC_KEY_CONT once the model has the reference.
class ReferenceMenuController : public GUI::ControllerC {
 public:
  explicit ReferenceMenuController(AppModel*);

 private:
  enum ItemT { ITEM_Station = 1, ITEM_MeasJob = 2, ITEM_DataJob = 4 };
  void AddPointField(ItemT, int id, std::unique_ptr<ABL::PointSelectionCtrlC>);
  void OnMenuEvent(int event, int item);
  void EnableItemControls();
  void DefineReference();
  bool TakeStation(ReferenceT&) const;
  bool TakePoint(int item, ReferenceT&);  // false: the user has been told what is missing
  void LoadState();
  void StoreState() const;

  Ptr<AppModel> m_model;
  GUIEx::RadioButtonMenuDialog* m_menu;
  std::map<int, ABL::PointSelectionCtrlC*> m_points;  // by item
  OBS::ObserverC m_menuEvents{this, &ReferenceMenuController::OnMenuEvent};
};
}
