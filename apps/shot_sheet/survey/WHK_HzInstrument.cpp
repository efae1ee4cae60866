#include "survey/WHK_HzInstrument.h"

#include "WHK_Texts.h"
#include "measure/Sensor.h"

namespace WHK {
bool GetLiveDirection(double& hz) {
  double v = 0;
  if (!TPI::Sensor()->GetAngles(hz, v)) return false;
  TPI::SensorC::ConvertToFace(1, hz, v);
  return true;
}

HzInstrumentCtrlC::HzInstrumentCtrlC(std::function<double()> zero)
    : ComboLineCtrlC(IC_AngleHz), m_zero(std::move(zero)) {
  SetCaption(Text(P_WHK_ANGLE_RIGHT));
  SetCtrlState(CS_FocusUnable);
  m_onInstrument.Attach(TPI::Sensor()->GetSubject(TPI::SensorC::SU_Direction));
  OnInstrument(0, 0);
}

void HzInstrumentCtrlC::OnInstrument(int, int) {
  double hz = 0;
  if (GetLiveDirection(hz))
    GetAngleHzInputCtrl()->SetValue(m_zero ? hz - m_zero() : hz);
  else
    GetAngleHzInputCtrl()->SetEmpty();
}
}
