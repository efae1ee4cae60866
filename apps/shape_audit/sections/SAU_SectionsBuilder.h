#pragma once
#include "gui/Controller.h"
#include "model/SAU_AppModel.h"
#include "sections/SAU_Section.h"

namespace SAU {
// Asks where the sections lie, and makes them. They follow the line of a road or tunnel, the centre line that chainages
// are counted along, or the axis of the reference; without any of them the user defines an axis first.
class SectionsBuilderController : public GUI::GControllerC {
 public:
  explicit SectionsBuilderController(AppModel&);
  ~SectionsBuilderController() override;
  void OnControllerActivated() override;
  void OnShown() override;
  void OnActiveControllerClosed(int id, int result) override;
  void OnF1Pressed() override;
  void OnSHF1Pressed() override;

 private:
  enum ControllerT { CTL_Axis = 1, CTL_Results, CTL_Config };
  AppModel& m_model;
  const Ptr<SectionsModel> m_sections{new SectionsModel};
  GUI::StandardDialogC* m_page;
};
}
