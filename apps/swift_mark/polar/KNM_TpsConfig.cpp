#include "KNM_TpsConfig.h"

namespace KNM::TPS {
TpsConfigModelC::TpsConfigModelC() {
  m_angleUpdate = STO::No;
  Keep(m_enableAutoPos, STO::Yes, STO::No);
  Keep(m_autoPos, STO::TPS::AP_2D, STO::TPS::AP_3D);
  Keep(m_autoLock);
}
}
