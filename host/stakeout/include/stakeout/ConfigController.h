#pragma once
#include "app/AppConfig.h"
#include "app/SettingsPage.h"
#include "base/Std.h"
#include "job/Database.h"
#include "stakeout/Config.h"

namespace STO {
// Adds the choice of the orientation and below it the reference that belongs to the chosen one: a point or a line of
// the stake job or of the measuring job. Answers the choice.
// isFree: the lines can be changed while it holds.
GUI::ComboLineCtrlC* AddOrientationLines(
    ABL::SettingsPageC&, ConfigModelC&, const ABL::SettingsPageC::ChoicesT&, ODM::DbDatabaseC* stakeJob,
    const std::function<bool()>& isFree = [] { return true; });

// The settings screen of a stake-out: General, Visual/audio, Checks, Heights, the pages of the sensor, Log.
//
// An app derives from the form of its sensor. Pages of its own stand in front when they are added before the base's
// OnInitController.
class ConfigControllerC : public ABL::AppConfigControllerC {
 public:
  explicit ConfigControllerC(int appId);
  bool SetModel(GUI::ModelC*) override;  // false unless a ConfigModelC
  void OnInitController() override;

 protected:
  ConfigModelC& GetConfig() const;

  // ---- Hooks for the pages

  // The page "General". An app without a list of points has another one.
  virtual std::unique_ptr<ABL::SettingsPageC> CreateGeneralPage();
  virtual std::vector<int> GetOrientations() const = 0;  // OrientationT, as they are offered
  // What the pages call OR_App, for an app that offers it.
  virtual StringC GetAppOrientation() const;
  // Along what it runs, shown below it. Base: "", no such line.
  virtual StringC GetAppReference() const;
  virtual bool OffersTerrainModel() const;  // for design heights. Base: true
  virtual bool OffersHeightCheck() const;   // before a store; else positions alone are checked. Base: true
  virtual void AddSensorPages();
  // More lines for the page "Checks". isPositionChecked: as the page stands now.
  virtual void AddCheckLines(ABL::SettingsPageC&, std::function<bool()> isPositionChecked);
};

namespace TPS {
class TpsConfigControllerC : public ConfigControllerC {
 public:
  explicit TpsConfigControllerC(int appId = 10005) : ConfigControllerC(appId) {}

 protected:
  std::vector<int> GetOrientations() const override;
  void AddSensorPages() override;
};
}

namespace GPS {
class GpsConfigControllerC : public ConfigControllerC {
 public:
  explicit GpsConfigControllerC(int appId = 10005) : ConfigControllerC(appId) {}

 protected:
  std::vector<int> GetOrientations() const override;
};
}
}
