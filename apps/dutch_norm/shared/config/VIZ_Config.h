#pragma once
#include "VIZ_Api.h"
#include "app/AppConfig.h"
#include "app/SettingsPage.h"
#include "quality/VIZ_Tolerances.h"

namespace VIZ {
enum HiddenPtMethodT { HP_Bearing, HP_TwoDistances, HP_BackBearing };
// The edge from which the laser meter is to measure.
enum DistanceOriginT { DO_ControllerFront, DO_ControllerBack, DO_PoleFront, DO_PoleBack };
enum NationalGridT { NG_RdNap2008, NG_RdNap2018 };

class VIZ_API ConfigModelC : public ABL::AppConfigModelC {
 public:
  ConfigModelC();

  StringC ClassCode = L"L01";  // chosen last in the survey, for the next start

  HiddenPtMethodT HiddenPtMethod = HP_TwoDistances;
  double HiddenPtQuality2D = 0.3;
  bool UsesLaserMeter = true;  // that of the controller
  DistanceOriginT DistanceOrigin = DO_ControllerBack;
  bool IsMeterOnTheLeft = false;  // of the pole, as the controller is mounted
  bool UsesCompass = false;

  NationalGridT NationalGrid = NG_RdNap2008;
  StringC GetNationalGridName() const;

  // Who made the survey, for the total-station file.
  StringC OwnerName, OwnerStreet, OwnerHouseNumber, OwnerPostcode, OwnerTown;

 protected:
  bool CanRead(unsigned version) const override { return version >= 1 && version <= GetArchiveVersion(); }
};

// The page for hidden points and the laser meter, also shown by itself while one is measured.
std::unique_ptr<ABL::SettingsPageC> CreateHiddenPtPage(ConfigModelC&);

// One page alone, while the user does what it is for.
class SettingsPageControllerC : public ABL::AppConfigControllerC {
 public:
  SettingsPageControllerC(ABL::AppConfigModelC*, const StringC& title, std::unique_ptr<ABL::SettingsPageC>);
};

class ConfigControllerC : public ABL::AppConfigControllerC {
 public:
  explicit ConfigControllerC(ConfigModelC*);
  bool StoreConfigData() override;

 private:
  Ptr<ToleranceModelC> m_tolerances;
};
}
