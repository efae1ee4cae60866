#pragma once
#include "gui/Controller.h"
#include "layers/SAU_TunnelLayer.h"

namespace SAU {
// Points of the design, every half metre along the centre line and every 20 cm around, as a .pts file in the data
// folder. False: it can't be written.
bool WriteTunnelPoints(const TunnelLayer&);

// A menu with that as its only entry.
class DesignToolsController : public GUI::ControllerC {
 public:
  explicit DesignToolsController(std::shared_ptr<const TunnelLayer>);

 private:
  std::shared_ptr<const TunnelLayer> m_tunnel;
  OBS::ObserverC m_chosen;
};
}
