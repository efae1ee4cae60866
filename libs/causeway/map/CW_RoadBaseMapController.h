#pragma once
#include "base/Std.h"
#include "gui/Controller.h"
#include "map/MapCtrl.h"

namespace CW {
// The map of a design as a tab of its own. A derived class makes a RoadMapHandlerC for it.
class RoadBaseMapControllerC : public GUI::ControllerC {
 public:
  explicit RoadBaseMapControllerC(int mapDialogId);
  bool CanRun(WhereToRunFlagT where) const override { return where == WTR_Tab; }
  GSV::GeospatialViewDialogC& GetGsvDialog() const { return *m_dialog; }
  GSV::GeospatialViewCtrlC& GetGsvCtrl() const { return *m_dialog->GetGsvCtrl(); }

 private:
  GSV::GeospatialViewDialogC* m_dialog;
};
}
