#pragma once
#include "brannlib/jobs/GUIEx_PointList.h"
#include "gui/TabbedController.h"
#include "map/SAU_Canvas.h"
#include "model/SAU_AppModel.h"
#include "primitives/SAU_PrimitiveI.h"
#include "screens/PointLines.h"

namespace SAU {
// What the page asks for: points of the job, then lengths. field: where the job keeps what was chosen last.
struct PrimitiveKindS {
  struct PointS {
    unsigned caption, prompt;
    const char* field;
  };
  struct LengthS {
    unsigned caption;
    const char* field;
  };
  ReferenceSourceT source;
  unsigned title, info, name, error;
  std::vector<PointS> points;
  std::vector<LengthS> lengths;  // as many as points: each stands below its point
  std::shared_ptr<PrimitiveI> (*make)();
};
const PrimitiveKindS* FindPrimitiveKind(int source);  // null: none

// Defines a plane, a cylinder or a cone: lines to choose points of the job, which follow taps in the map beside them,
// where a preview shows what they make.
class PrimitiveBuilderController : public GUI::TabbedControllerC {
 public:
  using TakeT = std::function<void(std::shared_ptr<PrimitiveI>)>;
  PrimitiveBuilderController(AppModel&, const PrimitiveKindS&, TakeT = {});  // null: it becomes the reference
  void OnControllerActivated() override;
  void OnShown() override;
  void OnF1Pressed() override;

 private:
  void AddPointLine(GUI::StandardDialogC&, size_t index);
  void AddLengthLine(GUI::StandardDialogC&, size_t index);
  void SetUpMap();
  void ShowPrompt() const;  // of the point that takes the next tap
  std::shared_ptr<PrimitiveI> Build() const;
  void UpdatePreview();
  bool StoreInput() const;

  AppModel& m_model;
  const PrimitiveKindS& m_kind;
  const TakeT m_take;
  GSV::GeospatialViewCtrlC* m_map;
  Canvas m_canvas;
  std::vector<ABL::DataManagementPointCtrlC*> m_points;
  std::vector<GUI::ComboLineCtrlC*> m_lengths;
  GUIEx::GsvDataManagementBinding m_binding;
  OBS::ObserverC m_changes{[this](int, int) { UpdatePreview(); }}, m_mapShown{[this](int, int) { ShowPrompt(); }};
};
}
