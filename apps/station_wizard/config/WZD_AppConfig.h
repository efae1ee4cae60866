#pragma once
#include "app/AppConfig.h"
#include "base/Zeta.h"

namespace WZD {
// The settings of the app. Radians and metres.
class AppConfigModel : public ABL::AppConfigModelC {
 public:
  enum HeightWeightT { HHW_InverseDistance = 1, HHW_InverseDistanceSquare = 2 };
  // The last four are searches in bands around the horizon, as the instrument has them.
  enum SearchMethodT { SM_Manual = 1, SM_SweepFind = 2, SM_CentralUpper = 3, SM_CentralLower = 4, SM_AllBands = 5 };

  static constexpr double DEFAULT_ORIENTATION_TOLERANCE = 0.01 * ZETA::PI / 200;
  static constexpr double DEFAULT_POSITION_TOLERANCE = 0.025, DEFAULT_HEIGHT_TOLERANCE = 0.025;

  AppConfigModel();

  bool UseTwoFaces = false;
  bool FilterControlPoints = false;    // only control points can be under the prisms
  bool CalculateScaleFromObs = false;  // the prisms may then lie further off their known points
  bool UseHelmert = false;
  HeightWeightT HeightWeight = HHW_InverseDistance;  // for Helmert
  SearchMethodT SearchMethod;
  bool AddTargetsToSFFilter = false;  // later searches pass over the prisms of the station
  bool UseSameReflectorDataForNextTarget = false;

  // Limits of quality, when the user wants his own.
  bool UseUserEnteredTolerances = false;
  double CQ_Orientation = DEFAULT_ORIENTATION_TOLERANCE;
  double CQ_Position = DEFAULT_POSITION_TOLERANCE;
  double CQ_Height = DEFAULT_HEIGHT_TOLERANCE;
  double GetOrientationTolerance() const;
  double GetPositionTolerance() const;
  double GetHeightTolerance() const;

  bool IsAutomaticSearch() const;  // and the instrument can
};

bool CanSearchPrisms();  // the instrument, by itself
}
