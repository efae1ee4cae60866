#pragma once
#include "primitives/SAU_PrimitiveBuilder.h"
#include "sections/SAU_Section.h"

namespace SAU {
// The axis of the sections, from two points of the job.
class AxisBuilderController : public PrimitiveBuilderController {
 public:
  AxisBuilderController(AppModel&, SectionsModel&);

 protected:
  bool Take(std::shared_ptr<PrimitiveI>) override;

 private:
  SectionsModel& m_sections;
};

// Asks where the sections lie, and makes them. They follow the line of a road or tunnel, the centre line that chainages
// are counted along, or the axis of the reference; without any of them the user defines an axis first.
class SectionsBuilderController : public GUI::GControllerC {
 public:
  explicit SectionsBuilderController(AppModel&);
  ~SectionsBuilderController() override;
  void OnControllerActivated() override;
  void OnActiveControllerClosed(int id, int result) override;
  void OnF1Pressed() override;
  void OnSHF1Pressed() override;

 private:
  enum ControllerT { CTL_Axis = 1, CTL_Results, CTL_Config };
  void SetRanges();
  AppModel& m_model;
  const Ptr<SectionsModel> m_sections{new SectionsModel};
  GUI::StandardDialogC* m_page;
};
}
