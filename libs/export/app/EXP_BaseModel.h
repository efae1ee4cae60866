#pragma once
#include "app/AppConfig.h"
#include "app/AppSystemInfo.h"
#include "app/Points.h"
#include "base/Std.h"
#include "export/run/EXP_BaseConfig.h"
#include "export/run/EXP_BaseDataInfo.h"

namespace EXP {
// what the dialog has chosen
class BaseModelC : public GUI::ModelC {
 public:
  BaseModelC();  // pictures and scans stay behind: an exporter that copies them sets it in m_ExportConfig
  virtual StringC GetFileExtension() const = 0;
  virtual unsigned GetApplicationId() const = 0;
  virtual void Update();
  BaseConfigC m_ExportConfig;
  BaseDataInfoC& GetExportDataInfo();
  void SetConfigModel(class BaseConfigModelC*);
  BaseConfigModelC* GetConfigModel() const;
  StringC GetOutputFileName() const;
  StringC GetOutputPath() const;
  StringC GetDatabasePath() const;
  void SetOutputFileName(const StringC&);
  void SetOutputPath(const StringC&);
  void SetDatabasePath(const StringC&);
  StringC GetOutputPathPlusFileName() const;  // the first two joined
  // Empty: no job chosen
  ODM::DbDatabaseInfoC GetJobDataBaseInfo() const;
  ABL::AppSystemInfoC::eDevicesT GetJobDataBaseDevice() const;
  void SetJobDataBaseInfo(const ODM::DbDatabaseInfoC&);
  void SetJobDataBaseDevice(ABL::AppSystemInfoC::eDevicesT);
  // of the settings model
  ABL::AppSystemInfoC::eDevicesT GetExportDevice() const;
  Export2DeviceDirectoryT GetOutputFolderType() const;
  void SetExportDevice(ABL::AppSystemInfoC::eDevicesT);
  void SetOutputFolderType(Export2DeviceDirectoryT);
  // "a" → "a.dxf", "a." → "a.dxf", "a.b" → "a.b.dxf"; exact comparison; false: unchanged, as an empty name
  bool AppendFileExtension();

 private:
  GUI::ModelHandlerC m_config;
  StringC m_fileName, m_path, m_databasePath;
  ODM::DbDatabaseInfoC m_jobInfo;
  ABL::AppSystemInfoC::eDevicesT m_jobDevice = ABL::AppSystemInfoC::eLocalMemory;
};

// stored settings
class BaseConfigModelC : public ABL::AppConfigModelC, public BaseConfigSharedC {
 public:
  BaseConfigModelC(int appId, unsigned version, int nameToken, unsigned flags = 0x3FF, int archiveKey = 1);
  // flags, unit, folder, device; overrides add theirs and are called by their own constructor. Also
  // SetFactoryDefaults
  virtual void SetDefaults();
  // clearing wins
  unsigned GetExportFlag() const;
  void SetExportFlag(unsigned);
  void ModifyExportFlag(unsigned set, unsigned clear);
  bool IsExportFlagOn(unsigned) const;  // all given bits
  ABL::DMPointFilterSettingC* GetPointFilterSetting();
  // 0 and 1
  Export2DeviceDirectoryT GetOutputFolderType() const;
  ABL::AppSystemInfoC::eDevicesT GetExportDevice() const;
  void SetOutputFolderType(Export2DeviceDirectoryT);
  void SetExportDevice(ABL::AppSystemInfoC::eDevicesT);
  double ConvertLinearUnit(double metres) const;
  double ConvertAngUnit(double radians, UnitAngleT = UnitAngleT(0)) const;

 private:
  const unsigned m_defaultFlags;
  unsigned m_flags = 0;
  ABL::DMPointFilterSettingC m_filter;
  Export2DeviceDirectoryT m_folderType = E2D_UserAsciiFolder;
  ABL::AppSystemInfoC::eDevicesT m_device = ABL::AppSystemInfoC::eLocalMemory;
};
}
