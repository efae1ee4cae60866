#pragma once
#include "base/Std.h"
#include "export/run/EXP_BaseConfig.h"
#include "export/run/EXP_BaseDataInfo.h"
#include "app/AppConfig.h"
#include "app/AppSystemInfo.h"
#include "app/Points.h"

namespace EXP {
class BaseModelC : public GUI::ModelC {          // what the dialog has chosen
 public:
  BaseModelC();                                  // pictures and scans stay behind: an exporter that copies them sets it in m_ExportConfig
  virtual StringC GetFileExtension() const = 0;  virtual unsigned GetApplicationId() const = 0;  virtual void Update();
  BaseConfigC m_ExportConfig;  BaseDataInfoC& GetExportDataInfo();
  void SetConfigModel(class BaseConfigModelC*);  BaseConfigModelC* GetConfigModel() const;
  StringC GetOutputFileName() const, GetOutputPath() const, GetDatabasePath() const;
  void SetOutputFileName(const StringC&);  void SetOutputPath(const StringC&);  void SetDatabasePath(const StringC&);
  StringC GetOutputPathPlusFileName() const;     // the first two joined
  ODM::DbDatabaseInfoC GetJobDataBaseInfo() const;  ABL::AppSystemInfoC::eDevicesT GetJobDataBaseDevice() const;  // Empty: no job chosen
  void SetJobDataBaseInfo(const ODM::DbDatabaseInfoC&);  void SetJobDataBaseDevice(ABL::AppSystemInfoC::eDevicesT);
  ABL::AppSystemInfoC::eDevicesT GetExportDevice() const;  Export2DeviceDirectoryT GetOutputFolderType() const;  // of the settings model
  void SetExportDevice(ABL::AppSystemInfoC::eDevicesT);  void SetOutputFolderType(Export2DeviceDirectoryT);
  bool AppendFileExtension();                    // "a" → "a.dxf", "a." → "a.dxf", "a.b" → "a.b.dxf"; exact comparison; false: unchanged, as an empty name

 private:
  GUI::ModelHandlerC m_config;  StringC m_fileName, m_path, m_databasePath;
  ODM::DbDatabaseInfoC m_jobInfo;  ABL::AppSystemInfoC::eDevicesT m_jobDevice = ABL::AppSystemInfoC::eLocalMemory;
};
class BaseConfigModelC : public ABL::AppConfigModelC, public BaseConfigSharedC {       // stored settings
 public:
  BaseConfigModelC(int appId, unsigned version, int nameToken, unsigned flags = 0x3FF, int archiveKey = 1);
  virtual void SetDefaults();                    // flags, unit, folder, device; overrides add theirs and are called by their own constructor. Also SetFactoryDefaults
  unsigned GetExportFlag() const;  void SetExportFlag(unsigned);  void ModifyExportFlag(unsigned set, unsigned clear);   // clearing wins
  bool IsExportFlagOn(unsigned) const;           // all given bits
  ABL::DMPointFilterSettingC* GetPointFilterSetting();
  Export2DeviceDirectoryT GetOutputFolderType() const;  ABL::AppSystemInfoC::eDevicesT GetExportDevice() const;  // 0 and 1
  void SetOutputFolderType(Export2DeviceDirectoryT);  void SetExportDevice(ABL::AppSystemInfoC::eDevicesT);
  double ConvertLinearUnit(double metres) const;  double ConvertAngUnit(double radians, UnitAngleT = UnitAngleT(0)) const;

 private:
  const unsigned m_defaultFlags;  unsigned m_flags = 0;  ABL::DMPointFilterSettingC m_filter;
  Export2DeviceDirectoryT m_folderType = E2D_UserAsciiFolder;  ABL::AppSystemInfoC::eDevicesT m_device = ABL::AppSystemInfoC::eLocalMemory;
};
}
