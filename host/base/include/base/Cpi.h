#pragma once
#include "base/Std.h"
#include "base/StringC.h"

// All data of the controller lies below one root folder: VIREO_ROOT, else ~/.vireo; a test has its own.
//
// Paths are native: "/", UTF-8, names as written. Every folder that the host hands out ends with a separator, so that a
// name can be appended, and it exists then. The folder of the jobs lies one level below its device: apps find the
// others by going up.
namespace CPI {
// Memories, one bit each; 25 is all that a user may choose from. ABL::AppSystemInfoC::eDevicesT has the same numbers.
enum DeviceT : unsigned {
  deviceLocalMemory = 1,   // <root>/Local, always there
  deviceCard2 = 2,         // never there
  deviceSystemMemory = 4,  // <root>/System, for the program's own files; never offered
  deviceSDCard = 8,        // <root>/SD, there while that folder exists
  deviceUSB = 16           // <root>/Usb, likewise
};

// What lies in the folders of a device.
enum FolderTypeT {
  ftRoot = 0,            // the device's own folder
  ftUserAscii = 1,       // Data/
  ftCodes = 2,           // Codes/, *.ocf
  ftRlx = 3,             // RLX/
  ftStylesheets = 4,     // Styles/, *.xsl
  ftPointRelatedDB = 5,  // Jobs/
  ftAddJobs = 6,         // Jobs/
  ftGeoid = 7,           // Geoid/
  ftCoordSystems = 8,    // CoordSys/
  ftTemp = 9             // Temp/, emptied when the program starts
};

// What some controllers and instruments have. Apps hide what needs a feature that is missing.
enum FeatureT : unsigned {
  FEATURE_RunningGnssIds = 104,  // point ids that count up in the survey with satellites
  FEATURE_FullStakeout = 107,    // all pages of the stake-out
  FEATURE_OverviewCamera = 514,
  FEATURE_TelescopeCamera = 515,
};

enum RcT { RC_OK = 0, RC_FAILED = 1, RC_NOT_AVAILABLE = 2 };

// The controller's memories, and what it knows of the instrument that is connected.
class SensorC {
 public:
  static SensorC* GetInstance();

  // ---- Memories

  bool GetPath(unsigned device, int folderType, StringC& path);     // false: no such device now, or no such type
  bool GetDeviceName(unsigned device, int form, StringC& name);     // form 0 long, 1 short; false: it is not there
  unsigned GetPresentDevices() const;                               // their bits
  RcT GetFreeSpaceOnDevice(unsigned device, std::uint64_t* bytes);  // RC_NOT_AVAILABLE: it is not there
  bool DisplayFile(const StringC& path);                            // shows it to the user; false: it is missing

  // ---- Instrument

  RcT GetSerialNumber(StringC&);  // "000000" without one
  bool GetInstrumentId(StringC&);
  RcT GetPowerState(int* percent);
  int GetBatteryLevel();             // per cent
  bool HasFeature(unsigned number);  // FeatureT, and others
  int GetSensorKind();               // 0 none, 1 GNSS, 2 total station, also when both are there

  struct InstrumentT {
    StringC serialNumber = L"000000", id;
    int sensorKind = 0, batteryPercent = 100;
    std::set<unsigned> features;
  };

  // Who knows the instrument fills this in at each of the calls above.
  static void SetInstrumentSource(std::function<void(InstrumentT&)>);
};

SensorC* Sensor();  // SensorC::GetInstance()
}
