#pragma once
#include "MMR_Model.h"
#include "gui/Application.h"

namespace MMR {
// Orients the total station against grid, true or magnetic north, and computes azimuths between job points.
class MapMeridianApplicationC : public GUI::ApplicationC, public GUI::ModelHandlerC {
 public:
  MapMeridianApplicationC();
  ~MapMeridianApplicationC() override;
  void OnInitApplication() override;
  void OnActiveControllerClosed(int id, int result) override;

 private:
  void OnMenuEntry(int entry);
  void RunHostCommand(int command);  // the menu comes back when it has ended
  template <class ControllerT>
  void Run(int id);

  OBS::ObserverC m_commandEnd;
};
}
