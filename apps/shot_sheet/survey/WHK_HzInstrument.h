#pragma once
#include "gui/ComboLine.h"

namespace WHK {
// Where the telescope points now, as face I reads it. It follows the instrument.
class HzInstrumentCtrlC : public GUI::ComboLineCtrlC {
 public:
  // zero: from where the direction is counted; none: from north
  explicit HzInstrumentCtrlC(std::function<double()> zero = {});

 private:
  void OnInstrument(int, int);
  std::function<double()> m_zero;
  OBS::ObserverC m_onInstrument{this, &HzInstrumentCtrlC::OnInstrument};
};

// In face I, oriented. False: no instrument.
bool GetLiveDirection(double& hz);
}
