#include "export/app/EXP_BaseModel.h"

#include <bit>

#include "base/Cpi.h"
#include "base/Zeta.h"
#include "brannlib/files/IO_Files.h"

namespace EXP {
using DeviceT = ABL::AppSystemInfoC::eDevicesT;

BaseModelC::BaseModelC() {
  m_ExportConfig.SetCopyImages(false);
  m_ExportConfig.SetCopyScans(false);
}
void BaseModelC::Update() {}
BaseDataInfoC& BaseModelC::GetExportDataInfo() { return m_ExportConfig.GetDataInfo(); }
void BaseModelC::SetConfigModel(BaseConfigModelC* config) { m_config.SetModel(config); }
BaseConfigModelC* BaseModelC::GetConfigModel() const { return dynamic_cast<BaseConfigModelC*>(m_config.GetModel()); }

StringC BaseModelC::GetOutputFileName() const { return m_fileName; }
StringC BaseModelC::GetOutputPath() const { return m_path; }
StringC BaseModelC::GetDatabasePath() const { return m_databasePath; }
void BaseModelC::SetOutputFileName(const StringC& name) { m_fileName = name; }
void BaseModelC::SetOutputPath(const StringC& path) { m_path = path; }
void BaseModelC::SetDatabasePath(const StringC& path) { m_databasePath = path; }
StringC BaseModelC::GetOutputPathPlusFileName() const { return IO::Path::Combine(m_path, m_fileName); }

ODM::DbDatabaseInfoC BaseModelC::GetJobDataBaseInfo() const { return m_jobInfo; }
DeviceT BaseModelC::GetJobDataBaseDevice() const { return m_jobDevice; }
void BaseModelC::SetJobDataBaseInfo(const ODM::DbDatabaseInfoC& info) { m_jobInfo = info; }
void BaseModelC::SetJobDataBaseDevice(DeviceT device) { m_jobDevice = device; }
DeviceT BaseModelC::GetExportDevice() const {
  const BaseConfigModelC* config = GetConfigModel();
  return config ? config->GetExportDevice() : ABL::AppSystemInfoC::eLocalMemory;
}
Export2DeviceDirectoryT BaseModelC::GetOutputFolderType() const {
  const BaseConfigModelC* config = GetConfigModel();
  return config ? config->GetOutputFolderType() : E2D_UserAsciiFolder;
}
void BaseModelC::SetExportDevice(DeviceT device) {
  if (BaseConfigModelC* config = GetConfigModel(); QTN_ASSERT(config)) config->SetExportDevice(device);
}
void BaseModelC::SetOutputFolderType(Export2DeviceDirectoryT type) {
  if (BaseConfigModelC* config = GetConfigModel(); QTN_ASSERT(config)) config->SetOutputFolderType(type);
}

bool BaseModelC::AppendFileExtension() {
  const StringC extension = GetFileExtension();
  if (extension.IsEmpty() || m_fileName.IsEmpty()) return false;
  const int dot = m_fileName.ReverseFind(L'.');
  if (dot >= 0 && m_fileName.Mid(dot + 1) == extension) return false;
  if (dot != m_fileName.GetLength() - 1) m_fileName += L'.';
  m_fileName += extension;
  return true;
}

namespace {
// The stored record, in this order: one function for reading and writing.
template <class V>
bool VisitRecord(BaseConfigModelC& config, V&& value) {
  ABL::DMPointFilterSettingC& filter = *config.GetPointFilterSetting();
  using FilterT = ABL::DMPointFilterSettingC;
  const auto own = [&](auto get, auto set) { return value(config, get, set); };
  const auto of = [&](auto get, auto set) { return value(filter, get, set); };
  return own(&BaseConfigModelC::GetExportFlag, &BaseConfigModelC::SetExportFlag) &&
         of(&FilterT::GetSort, &FilterT::SetSort) && of(&FilterT::GetPointMode, &FilterT::SetPointMode) &&
         of(&FilterT::GetFromId, &FilterT::SetFromId) && of(&FilterT::GetToId, &FilterT::SetToId) &&
         of(&FilterT::GetIdPattern, &FilterT::SetIdPattern) && of(&FilterT::GetFromTime, &FilterT::SetFromTime) &&
         of(&FilterT::GetToTime, &FilterT::SetToTime) && of(&FilterT::GetClassMask, &FilterT::SetClassMask) &&
         of(&FilterT::GetInstrument, &FilterT::SetInstrument) && of(&FilterT::GetMode, &FilterT::SetMode) &&
         of(&FilterT::GetRadius, &FilterT::SetRadius) && of(&FilterT::GetCentreId, &FilterT::SetCentreId) &&
         of(&FilterT::GetCodeName, &FilterT::SetCodeName) &&
         own(&BaseConfigModelC::GetOutputFolderType, &BaseConfigModelC::SetOutputFolderType) &&
         own(&BaseConfigModelC::GetExportDevice, &BaseConfigModelC::SetExportDevice);
}

template <class T>
struct StoredT {
  using Type = T;
};
template <class T>
requires std::is_enum_v<T>
struct StoredT<T> {
  using Type = int32_t;
};

void ReadRecord(BaseConfigModelC& config, CPI::ArchiveC* archive) {
  if (!archive) return config.SetDefaults();
  VisitRecord(config, [&](auto& object, auto get, auto set) {
    using ValueT = std::remove_cvref_t<std::invoke_result_t<decltype(get), decltype(object)>>;
    typename StoredT<ValueT>::Type stored{};
    if (!archive->Read(stored)) return false;
    // A folder or device that does not exist: from another version, or damaged.
    if constexpr (std::is_same_v<ValueT, Export2DeviceDirectoryT>)
      if (stored != E2D_JobFolder) stored = E2D_UserAsciiFolder;
    std::invoke(set, object, ValueT(stored));
    return true;
  });
  constexpr unsigned devices = CPI::deviceLocalMemory | CPI::deviceSDCard | CPI::deviceUSB;
  const unsigned device = config.GetExportDevice();
  if (!std::has_single_bit(device) || !(device & devices)) config.SetExportDevice(ABL::AppSystemInfoC::eLocalMemory);
}

void WriteRecord(BaseConfigModelC& config, CPI::ArchiveC& archive) {
  VisitRecord(config, [&](auto& object, auto get, auto) {
    using ValueT = std::remove_cvref_t<std::invoke_result_t<decltype(get), decltype(object)>>;
    return archive.Write(typename StoredT<ValueT>::Type(std::invoke(get, object)));
  });
}
}

BaseConfigModelC::BaseConfigModelC(int appId, unsigned version, int nameToken, unsigned flags, int archiveKey)
    : m_defaultFlags(flags) {
  SetApplicationId(appId);
  SetArchiveVersion(version);
  SetArchiveKey(archiveKey);
  SetName(StringC(unsigned(appId), unsigned(nameToken)));
  Keep([this](CPI::ArchiveC* archive) { ReadRecord(*this, archive); },
       [this](CPI::ArchiveC& archive) { WriteRecord(*this, archive); });
  BaseConfigModelC::SetDefaults();
}

void BaseConfigModelC::SetDefaults() {
  m_flags = m_defaultFlags;
  m_filter.Reset();
  m_folderType = E2D_UserAsciiFolder;
  m_device = ABL::AppSystemInfoC::eLocalMemory;
  SetLinearUnit(UL_Meter);
}
unsigned BaseConfigModelC::GetExportFlag() const { return m_flags; }
void BaseConfigModelC::SetExportFlag(unsigned flags) { m_flags = flags; }
void BaseConfigModelC::ModifyExportFlag(unsigned set, unsigned clear) { m_flags = (m_flags | set) & ~clear; }
bool BaseConfigModelC::IsExportFlagOn(unsigned flags) const { return (m_flags & flags) == flags; }
ABL::DMPointFilterSettingC* BaseConfigModelC::GetPointFilterSetting() { return &m_filter; }
Export2DeviceDirectoryT BaseConfigModelC::GetOutputFolderType() const { return m_folderType; }
DeviceT BaseConfigModelC::GetExportDevice() const { return m_device; }
void BaseConfigModelC::SetOutputFolderType(Export2DeviceDirectoryT type) { m_folderType = type; }
void BaseConfigModelC::SetExportDevice(DeviceT device) { m_device = device; }

double BaseConfigModelC::ConvertLinearUnit(double metres) const {
  constexpr int METRE = 0, US_MILE = 2, US_FOOT = 3, FOOT = 4, INCH = 6;
  switch (GetUnitLinear()) {
    case UL_Millimeter:
      return metres * 1000;
    case UL_Centimeter:
      return metres * 100;
    case UL_Meter:
      return metres;
    case UL_Kilometer:
      return metres * 0.001;
    case UL_HostUnit5:
      return ZETA::ConvertLength(metres, METRE, FOOT);
    case UL_HostUnit6:
      return ZETA::ConvertLength(metres, METRE, US_FOOT);
    case UL_Inch:
      return ZETA::ConvertLength(metres, METRE, INCH);
    case UL_HostUnit8:
      return ZETA::ConvertLength(metres, METRE, US_MILE);
  }
  QTN_REPORT("false");
  return metres;
}

namespace {
// 1 degree 30 minutes is 1.3. Whole minutes lie a little beside their number: the seconds are rounded before they are
// split, or 13 minutes would read 12 minutes and 60 seconds.
double PackDegrees(double radians) {
  constexpr int64_t SECOND = 1'000'000, MINUTE = 60 * SECOND, DEGREE = 60 * MINUTE;
  const int64_t all = std::llround(std::fabs(radians) * 180 / ZETA::PI * double(DEGREE));
  const double seconds = double(all % MINUTE) / double(SECOND);
  return std::copysign(double(all / DEGREE) + double(all % DEGREE / MINUTE) / 100 + seconds / 10000, radians);
}
}

double BaseConfigModelC::ConvertAngUnit(double radians, UnitAngleT unit) const {
  switch (unit == 0 ? GetAngleUnit() : unit) {
    case UA_Radian:
      return radians;
    case UA_Gon:
      return radians * 200 / ZETA::PI;
    case UA_Degree:
      return radians * 180 / ZETA::PI;
    case UA_DegMinSec:
      return std::isfinite(radians) ? PackDegrees(radians) : radians;
  }
  QTN_REPORT("false");
  return radians;
}
}
