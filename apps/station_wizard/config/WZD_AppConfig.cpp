#include "config/WZD_AppConfig.h"

#include "WZD_Texts.h"
#include "measure/Sensor.h"

namespace WZD {
bool CanSearchPrisms() {
  TPI::InstrumentInfoC instrument;
  return instrument.Get() && (instrument.GetCapabilities() & TPI::CAP_Search);
}

AppConfigModel::AppConfigModel() : SearchMethod(CanSearchPrisms() ? SM_SweepFind : SM_Manual) {
  constexpr double longest = 100;
  SetApplicationId(WZD_APP_ID);
  SetName(Text(EPMM_WZD_APP_NAME_MENU));
  SetArchiveKey(1);
  SetArchiveVersion(3);
  Keep(UseTwoFaces);
  Keep(CalculateScaleFromObs);
  Keep(UseHelmert);
  Keep(HeightWeight, HHW_InverseDistance, HHW_InverseDistanceSquare);
  Keep(UseUserEnteredTolerances);
  Keep(CQ_Orientation, 0, ZETA::PI);
  Keep(CQ_Position, 0, longest);
  Keep(CQ_Height, 0, longest);
  Keep(FilterControlPoints);
  Keep(SearchMethod, SM_Manual, SM_AllBands);
  Keep(AddTargetsToSFFilter);
  Keep(UseSameReflectorDataForNextTarget);
}

double AppConfigModel::GetOrientationTolerance() const {
  return UseUserEnteredTolerances ? CQ_Orientation : DEFAULT_ORIENTATION_TOLERANCE;
}
double AppConfigModel::GetPositionTolerance() const {
  return UseUserEnteredTolerances ? CQ_Position : DEFAULT_POSITION_TOLERANCE;
}
double AppConfigModel::GetHeightTolerance() const {
  return UseUserEnteredTolerances ? CQ_Height : DEFAULT_HEIGHT_TOLERANCE;
}

bool AppConfigModel::IsAutomaticSearch() const { return SearchMethod != SM_Manual && CanSearchPrisms(); }
}
