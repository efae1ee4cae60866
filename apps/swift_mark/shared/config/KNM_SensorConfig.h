#pragma once
#include "base/Archive.h"
#include "config/KNM_ConfigModel.h"

namespace KNM {
enum SensorT { SENSOR_Tps = 1, SENSOR_Gps = 2 };  // also the key of the archive

constexpr unsigned CONFIG_VERSION = 7;

// The settings that both sensors have, the host's and the app's, in the order of the archive. Whatever a record of an
// older version lacks, and a value that no page would take, gets its default.
KNM_API void ReadSettings(ConfigModelC&, SensorT, CPI::ArchiveC*, unsigned version);  // null: the defaults
KNM_API void WriteSettings(const ConfigModelC&, CPI::ArchiveC&);

// Takes over what both sensors mean alike, and stores it.
KNM_API void MergeConfigChange(const ConfigModelC& source, ConfigModelC& target);

template <class HostT, SensorT Sensor>
class SensorConfigModelT : public HostT, public ConfigModelC {
 public:
  SensorConfigModelT() {
    this->SetApplicationId(KNM_APP_ID);
    this->SetArchiveKey(Sensor);
    this->SetArchiveVersion(CONFIG_VERSION);
    this->SetSensorKind(Sensor);
    this->SetCaption(Text(T_KNM_CONFIG));
    this->KeepNothing();  // the archive has an order of its own
    this->Keep([this](CPI::ArchiveC* archive) { ReadSettings(*this, Sensor, archive, this->GetStoredVersion()); },
               [this](CPI::ArchiveC& archive) { WriteSettings(*this, archive); });
  }

 protected:
  bool CanRead(unsigned version) const override { return version >= 1 && version <= CONFIG_VERSION; }
};
}
