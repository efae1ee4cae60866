#pragma once
#include "app/AppConfig.h"
#include "config/GVM_ConfigModel.h"
#include "stakeout/Config.h"

namespace GVM {
class SettingsPageC;
using OrientationsT = std::vector<std::pair<int, StringC>>;

// Settings of a stake-out of trees. Each sensor has its own, with its own orientations and perhaps a page more.
class GVM_API ConfigControllerC : public ABL::AppConfigControllerC {
 public:
  void OnInitController() override;

 protected:
  enum SensorT { SENSOR_Tps = 1, SENSOR_Gps = 2 };  // also the key of the archive
  ConfigControllerC(STO::ConfigModelC*, SensorT);   // loads what is not loaded yet
  ~ConfigControllerC() override;

  void OnControllerActivated() override;
  void UpdateModel(unsigned key, CPI::ArchiveC*) override;
  void ReadModel(unsigned key, CPI::ArchiveC*) override;
  virtual OrientationsT GetOrientations() const = 0;
  virtual void AddSensorPage() {}

  STO::ConfigModelC& GetConfig() const;
  void AddPage(std::unique_ptr<SettingsPageC>, unsigned caption);

 private:
  void SetFactoryDefaults();
};

// Enumerations and numbers of an archive. What is out of range, or missing, leaves the setting as it is.
template <class T>
void ReadEnum(CPI::ArchiveC& archive, int last, T current, const std::function<void(T)>& set) {
  int stored = 0;
  const bool isKnown = archive.Read(stored) && stored >= 0 && stored <= last;
  set(isKnown ? static_cast<T>(stored) : current);
}
}
