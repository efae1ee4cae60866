#pragma once
#include "app/AppConfig.h"
#include "app/AppSystemInfo.h"
#include "app/Points.h"
#include "base/Std.h"
#include "export/run/EXP_BaseConfig.h"
#include "export/run/EXP_BaseDataInfo.h"

namespace EXP {
// What the user has chosen in the exporter's dialog, and what comes of it for the run.
class BaseModelC : public GUI::ModelC {
 public:
  // Pictures and scans stay behind; an exporter that copies them says so in m_ExportConfig.
  BaseModelC();

  virtual StringC GetFileExtension() const = 0;  // without its dot
  virtual unsigned GetApplicationId() const = 0;
  virtual void Update();  // empty; for what an app keeps up to date

  BaseConfigC m_ExportConfig;          // of the run
  BaseDataInfoC& GetExportDataInfo();  // what it has counted

  // The stored settings; the model shares them.
  class BaseConfigModelC* GetConfigModel() const;
  void SetConfigModel(BaseConfigModelC*);

  // ---- The job. Empty: none is chosen.

  ODM::DbDatabaseInfoC GetJobDataBaseInfo() const;
  void SetJobDataBaseInfo(const ODM::DbDatabaseInfoC&);
  ABL::AppSystemInfoC::eDevicesT GetJobDataBaseDevice() const;
  void SetJobDataBaseDevice(ABL::AppSystemInfoC::eDevicesT);
  StringC GetDatabasePath() const;  // its folder, while it is exported
  void SetDatabasePath(const StringC&);

  // ---- The output file

  // Device and kind of folder are settings: they stay for the next time.
  ABL::AppSystemInfoC::eDevicesT GetExportDevice() const;
  void SetExportDevice(ABL::AppSystemInfoC::eDevicesT);
  Export2DeviceDirectoryT GetOutputFolderType() const;
  void SetOutputFolderType(Export2DeviceDirectoryT);

  StringC GetOutputPath() const;  // the folder itself
  void SetOutputPath(const StringC&);
  StringC GetOutputFileName() const;
  void SetOutputFileName(const StringC&);
  StringC GetOutputPathPlusFileName() const;
  // "a" and "a." become "a.dxf", "a.b" becomes "a.b.dxf". False: the name stays, as it has the extension or is empty.
  bool AppendFileExtension();

 private:
  GUI::ModelHandlerC m_config;
  StringC m_fileName, m_path, m_databasePath;
  ODM::DbDatabaseInfoC m_jobInfo;
  ABL::AppSystemInfoC::eDevicesT m_jobDevice = ABL::AppSystemInfoC::eLocalMemory;
};

// The stored settings of an exporter: export flags, point filter, folder and device. An app with settings of its own
// derives from it and names them with Keep; they lie behind these.
class BaseConfigModelC : public ABL::AppConfigModelC, public BaseConfigSharedC {
 public:
  // The flags say what is exported at first, as ExportFlagT.
  BaseConfigModelC(int appId, unsigned version, int nameToken, unsigned flags = 0x3FF, int archiveKey = 1);

  // As on the first day. An override is for what Keep doesn't name; it calls the base, and the constructor of its class
  // calls it.
  virtual void SetDefaults();

  // What is exported, as ExportFlagT.
  unsigned GetExportFlag() const;
  void SetExportFlag(unsigned);
  void ModifyExportFlag(unsigned set, unsigned clear);  // a flag in both is cleared
  bool IsExportFlagOn(unsigned flags) const;            // all of them

  ABL::DMPointFilterSettingC* GetPointFilterSetting();

  ABL::AppSystemInfoC::eDevicesT GetExportDevice() const;
  void SetExportDevice(ABL::AppSystemInfoC::eDevicesT);
  Export2DeviceDirectoryT GetOutputFolderType() const;
  void SetOutputFolderType(Export2DeviceDirectoryT);

  // In the units of these settings. 1 degree 30 minutes is 1.3 as UA_DegMinSec. Without a unit: the one that is set.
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
