#pragma once
#include "base/Std.h"
#include "export/run/EXP_BaseConfig.h"
#include "export/run/EXP_BaseDataInfo.h"
#include "job/Lxml.h"

namespace EXPT {
// one levelling export
class LxmlModelC {
 public:
  // also SetUnitsFromSystem
  explicit LxmlModelC(const SDI::VersionC&);
  bool ReadUnits();
  // also SetDatabase, SetJob
  void SetJobDataBase(ODM::DbDatabaseC*);
  void SetJobDataBaseInfo(const ODM::DbDatabaseInfoC&);
  // also SetOutputPathPlusFileName. There is no SetFile: the converter opens, replaces, closes
  void SetOutputFileName(const StringC& fullPath);
  // repeats are harmless; also AddApplicationId
  void AddPointId(uint32_t);
  void AddLineId(uint32_t);
  QVB::LxmlConfigModelC& GetLxmlConfigModel();  // the app changes nothing in it
  EXP::BaseDataInfoC& GetDataInfo();            // GetPoints: points written. Also GetPointCount, GetExportedCount

 private:
  friend class LxmlConverterC;
  friend class LxmlRunC;
  SDI::VersionC m_version;
  QVB::LxmlConfigModelC m_settings;
  EXP::BaseConfigC m_config;
  std::unordered_set<uint32_t> m_points, m_lines;
};

// 1 written and in place
class LxmlConverterC {
 public:
  explicit LxmlConverterC(LxmlModelC&);
  int Convert();

 private:
  LxmlModelC& m_model;
};
}
