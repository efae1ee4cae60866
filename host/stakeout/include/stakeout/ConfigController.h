#pragma once
#include "app/AppConfig.h"
#include "base/Std.h"
#include "stakeout/Config.h"

namespace STO {
// pages General, Visual/audio, Checks, Heights and Log, added behind those that an app put in before
class ConfigControllerC : public ABL::AppConfigControllerC {
 public:
  ConfigControllerC(GUI::ApplicationC* application, int appId) : AppConfigControllerC(application, appId) {
    SetTitle(StringC(10005, 32));
  }

  bool SetModel(GUI::ModelC*) override;  // false unless a ConfigModelC
  void OnInitController() override;

 protected:
  void UpdateModel(unsigned key, CPI::ArchiveC*) override;
  void ReadModel(unsigned key, CPI::ArchiveC*) override;
  virtual void AddSensorPages();
  virtual std::vector<int> GetOrientations() const = 0;
  // What the pages call OR_App, for an app that offers it.
  virtual StringC GetAppOrientation() const;
};

namespace TPS {
class TpsConfigControllerC : public ConfigControllerC {
 public:
  explicit TpsConfigControllerC(GUI::ApplicationC* application = nullptr, int appId = 10005)
      : ConfigControllerC(application, appId) {}

 protected:
  void UpdateModel(unsigned, CPI::ArchiveC*) override;
  void ReadModel(unsigned, CPI::ArchiveC*) override;
  void AddSensorPages() override;
  std::vector<int> GetOrientations() const override;
};
}

namespace GPS {
class GpsConfigControllerC : public ConfigControllerC {
 public:
  explicit GpsConfigControllerC(GUI::ApplicationC* application = nullptr, int appId = 10005)
      : ConfigControllerC(application, appId) {}

 protected:
  std::vector<int> GetOrientations() const override;
};
}
}
