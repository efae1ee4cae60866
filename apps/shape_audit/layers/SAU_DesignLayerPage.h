#pragma once
#include "layers/SAU_DesignLines.h"

namespace SAU {
// A layer of a road, or a part of a tunnel, to choose. It has become the reference when it closes with EC_KEY_CONT.
class DesignLayerController : public GUI::ControllerC {
 public:
  DesignLayerController(AppModel&, ReferenceSourceT kind);
  void OnF1Pressed() override;
  void OnF5Pressed() override;    // the whole tunnel
  void OnSHF6Pressed() override;  // for those who look after the app: tools for tunnels

 private:
  enum ControllerT { CTL_Tools = 1 };
  using LineC = GUI::ComboLineCtrlC;
  void AddProjection(GUI::StandardDialogC&);
  LineC* AddChainage(GUI::StandardDialogC&, unsigned caption);
  void ShowChainages();  // those of the chosen layer
  void UpdateResetKey();
  void KeepChainages();
  std::shared_ptr<CausewayLayer> Create() const;  // null: there is no such layer
  AppModel& m_model;
  const ReferenceSourceT m_kind;
  std::unique_ptr<DesignLinesC> m_lines;
  LineC *m_projection = nullptr, *m_start = nullptr, *m_end = nullptr;  // of roads; the other two of tunnels
  OBS::ObserverC m_chainageTyped{[this](int, int) { UpdateResetKey(); }};
};
}
