#pragma once
#include "base/Std.h"
#include "base/StringC.h"

namespace CPI {
// single bits
enum DeviceT : unsigned {
  deviceLocalMemory = 1,
  deviceCard2 = 2,
  deviceSystemMemory = 4,
  deviceSDCard = 8,
  deviceUSB = 16
};

enum FolderTypeT {
  ftRoot = 0,
  ftUserAscii = 1,
  ftCodes = 2,
  ftRlx = 3,
  ftStylesheets = 4,
  ftPointRelatedDB = 5,
  ftAddJobs = 6,
  ftGeoid = 7,
  ftCoordSystems = 8,
  ftTemp = 9
};

enum RcT { RC_OK = 0, RC_FAILED = 1, RC_NOT_AVAILABLE = 2 };

class SensorC {
 public:
  static SensorC* GetInstance();
  bool GetPath(unsigned device, int folderType, StringC& path);     // false: device not present, unknown type
  bool GetDeviceName(unsigned device, int form, StringC& name);     // false: not present; form 0 long, 1 short
  unsigned GetPresentDevices() const;                               // mask
  RcT GetFreeSpaceOnDevice(unsigned device, std::uint64_t* bytes);  // device 0: RC_NOT_AVAILABLE
  RcT GetSerialNumber(StringC&);  // of the connected instrument; Mining derives a password from it
  bool GetInstrumentId(StringC&);
  // 0..100
  RcT GetPowerState(int* percent);
  int GetBatteryLevel();
  // 104 running point ids in GNSS survey, 107 full stake-out pages, 514 overview camera, 515 telescope
  // camera
  bool HasFeature(unsigned number);
  int GetSensorKind();  // 1 GNSS, 2 total station (also when both are there), 0 none

  struct InstrumentT {
    StringC serialNumber = L"000000", id;
    int sensorKind = 0, batteryPercent = 100;
    std::set<unsigned> features;
  };

  // by the measuring module; asked at each call, so nothing is to be refreshed
  static void SetInstrumentSource(std::function<void(InstrumentT&)>);
  bool DisplayFile(const StringC& path);  // shows a file (RSC::Sinks); false when missing
};

SensorC* Sensor();  // the same object
}
