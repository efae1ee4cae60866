#include "base/Cpi.h"

#include "Root.h"
#include "Simulated.h"
#include "base/HostTexts.h"
#include "base/Rsc.h"
#include "base/TestHost.h"

namespace CPI {
namespace {
struct DeviceFolderT {
  unsigned device;
  const char* folder;
  bool removable;
  unsigned longName, shortName;  // texts of the host
};
constexpr std::array<DeviceFolderT, 4> DEVICES = {
    {{deviceLocalMemory, "Local", false, HOST_InternalMemory, HOST_Internal},
     {deviceSystemMemory, "System", false, 0, 0},
     {deviceSDCard, "SD", true, HOST_SDCard, HOST_SDCard},
     {deviceUSB, "Usb", true, HOST_USBStick, HOST_USBStick}}};
constexpr std::array<const char*, 10> FOLDERS = {"",     "Data", "Codes", "RLX",      "Styles",
                                                 "Jobs", "Jobs", "Geoid", "CoordSys", "Temp"};

const DeviceFolderT* FindPresent(unsigned device) {
  const auto found =
      std::find_if(DEVICES.begin(), DEVICES.end(), [&](const DeviceFolderT& d) { return d.device == device; });
  if (found == DEVICES.end()) return nullptr;
  std::error_code error;
  return !found->removable || std::filesystem::is_directory(BSS::RootFolder() / found->folder, error) ? &*found
                                                                                                      : nullptr;
}

// What an earlier run of the program left behind.
void EmptyOnce(const std::filesystem::path& temporary) {
  static auto* emptied = new std::set<std::filesystem::path>;
  if (!emptied->insert(temporary).second) return;
  std::error_code error;
  std::filesystem::remove_all(temporary, error);
}

std::function<void(SensorC::InstrumentT&)>& Source() {
  static auto* source = new std::function<void(SensorC::InstrumentT&)>;
  return *source;
}

SensorC::InstrumentT Instrument() {
  SensorC::InstrumentT instrument;
  if (Source()) Source()(instrument);
  return instrument;
}
}

SensorC* SensorC::GetInstance() {
  static SensorC sensor;
  return &sensor;
}
SensorC* Sensor() { return SensorC::GetInstance(); }

bool SensorC::GetPath(unsigned device, int folderType, StringC& path) {
  const DeviceFolderT* present = FindPresent(device);
  if (!present || folderType < 0 || folderType >= static_cast<int>(FOLDERS.size())) return false;
  std::filesystem::path folder = BSS::RootFolder() / present->folder;
  if (folderType != ftRoot) folder /= FOLDERS[folderType];
  if (folderType == ftTemp) EmptyOnce(folder);
  std::error_code error;
  std::filesystem::create_directories(folder, error);
  if (error) return false;
  path = StringC::FromPath(folder / "");
  return true;
}

bool SensorC::GetDeviceName(unsigned device, int form, StringC& name) {
  const DeviceFolderT* present = FindPresent(device);
  if (!present) return false;
  if (!present->longName)
    name = StringC(present->folder);
  else
    name.LoadTxt(0, form == 1 ? present->shortName : present->longName);
  return true;
}

unsigned SensorC::GetPresentDevices() const {
  unsigned mask = 0;
  for (const DeviceFolderT& d : DEVICES) {
    if (FindPresent(d.device)) mask |= d.device;
  }
  return mask;
}

RcT SensorC::GetFreeSpaceOnDevice(unsigned device, std::uint64_t* bytes) {
  StringC root;
  if (!GetPath(device, ftRoot, root)) return RC_NOT_AVAILABLE;
  BSS::SimulatedS& simulated = BSS::SimulatedS::Instance();
  std::lock_guard lock(simulated.mutex);
  if (const auto found = simulated.freeSpace.find(device); found != simulated.freeSpace.end()) {
    *bytes = found->second;
    return RC_OK;
  }
  std::error_code error;
  const auto space = std::filesystem::space(root.ToPath(), error);
  if (error) return RC_FAILED;
  *bytes = space.available;
  return RC_OK;
}

RcT SensorC::GetSerialNumber(StringC& number) {
  number = Instrument().serialNumber;
  return RC_OK;
}

bool SensorC::GetInstrumentId(StringC& id) {
  id = Instrument().id;
  return !id.IsEmpty();
}

RcT SensorC::GetPowerState(int* percent) {
  *percent = GetBatteryLevel();
  return RC_OK;
}

int SensorC::GetBatteryLevel() { return std::clamp(Instrument().batteryPercent, 0, 100); }
bool SensorC::HasFeature(unsigned number) { return Instrument().features.contains(number); }
int SensorC::GetSensorKind() { return Instrument().sensorKind; }
void SensorC::SetInstrumentSource(std::function<void(InstrumentT&)> source) { Source() = std::move(source); }

bool SensorC::DisplayFile(const StringC& path) {
  std::error_code error;
  if (!RSC::Sinks().file || !std::filesystem::exists(path.ToPath(), error)) return false;
  RSC::Sinks().file(path);
  return true;
}
}
