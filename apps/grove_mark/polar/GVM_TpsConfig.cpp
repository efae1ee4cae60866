#include "GVM_TpsConfig.h"

namespace GVM {
TpsGroveMarkConfigModelC::TpsGroveMarkConfigModelC() : GridConfigModelT(SENSOR_Tps, STO::OR_App) {
  using namespace STO;
  Keep(m_enableAutoPos, Yes, No);
  Keep(m_autoPos, TPS::AP_2D, TPS::AP_3D);
  Keep(m_angleUpdate, Yes, No);
  Keep(m_enableMsgLine, Yes, No);
  Keep(m_msgLineInfo, TPS::MLI_Direction, TPS::MLI_Height);
  Keep(
      [this](CPI::ArchiveC* archive) {
        int twoFaces = No;
        m_twoFaces = archive && archive->Read(twoFaces) && twoFaces == Yes;
      },
      [this](CPI::ArchiveC& archive) { archive.Write(int(m_twoFaces ? Yes : No)); });
}
}
