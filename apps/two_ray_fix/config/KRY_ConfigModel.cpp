#include "config/KRY_ConfigModel.h"

#include "KRY_Texts.h"

namespace KRY {
ConfigModelC::ConfigModelC() {
  SetApplicationId(KRY_APP_ID);
  SetName(Text(EPMM_KRY_APPLICATION_NAME));
  SetArchiveKey(0);
  SetArchiveVersion(0);
  Keep(twoFaces);
  Keep(useTolerances);
  Keep(positionTolerance, MIN_ACCURACY, MAX_ACCURACY);
  Keep(heightTolerance, MIN_ACCURACY, MAX_ACCURACY);
  Keep(warningGlancing);
  Keep(useToleranceAngle);
  Keep(hzTolerance, 0, MAX_ANGLE);
  Keep(vtTolerance, 0, MAX_ANGLE);
  Keep(glancingAngle, 0, MAX_ANGLE);
}
}
