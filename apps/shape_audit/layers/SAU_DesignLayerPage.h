#pragma once
#include "layers/SAU_DesignLines.h"

namespace SAU {
// A layer of a road or tunnel to choose. It has become the reference when it closes with EC_KEY_CONT.
class DesignLayerController : public GUI::ControllerC {
 public:
  DesignLayerController(AppModel&, ReferenceSourceT kind);
  void OnF1Pressed() override;

 private:
  std::shared_ptr<CausewayLayer> Create() const;  // null: there is no such layer
  AppModel& m_model;
  const ReferenceSourceT m_kind;
  std::unique_ptr<DesignLinesC> m_lines;
  GUI::ComboLineCtrlC* m_projection;
};
}
