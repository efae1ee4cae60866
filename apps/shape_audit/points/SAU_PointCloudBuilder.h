#pragma once
#include "brannlib/pages/GUIEx_Menus.h"
#include "model/SAU_AppModel.h"

namespace SAU {
// Asks where the compared points come from, and gets them.
class PointCloudBuilderController : public GUI::ControllerC {
 public:
  explicit PointCloudBuilderController(AppModel&);
  void OnActiveControllerClosed(int id, int result) override;

 private:
  void OnMenu(int event, int source);
  void Choose(int source);
  bool TakeGrid(const std::vector<Point>& corners);
  bool TakeScans(const std::vector<uint32_t>& ids, PointCloudSourceT);
  bool Take(PointListS, uint64_t total, PointCloudSourceT);
  AppModel& m_model;
  GUIEx::RadioButtonMenuDialog* const m_menu;
  OBS::ObserverC m_onMenu{this, &PointCloudBuilderController::OnMenu};
};
}
