#include "brannlib/survey/instrument/TBLEx_FirstFace.h"

#include "app/HostNumbers.h"
#include "app/Registry.h"
#include "measure/Sensor.h"

namespace TBLEx {
void TurnToFace1() {
  if (TPI::HasMotors() && TPI::Sensor()->GetFace() == 2)
    ABL::CommandFactoryContainerC::Instance()->ExecuteCommand(ABL::CMD_FUNC_CHANGE_FACE_ID);
}

FirstFaceC::FirstFaceC() : m_beganInIt(TPI::Sensor()->GetFace() != 2) {}
void FirstFaceC::TurnBack() const {
  if (m_beganInIt) TurnToFace1();
}
}
