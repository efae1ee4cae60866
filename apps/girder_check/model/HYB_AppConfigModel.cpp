#include "model/HYB_AppConfigModel.h"

#include "HYB_Texts.h"

namespace HYB {
AppConfigModel::AppConfigModel() {
  SetApplicationId(HYB_APP_ID);
  SetArchiveKey(1);
  SetArchiveVersion(1);
  Keep(UseCenterCode);
  Keep(CenterCode);
}
}
