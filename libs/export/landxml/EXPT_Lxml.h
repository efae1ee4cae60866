#pragma once
#include "base/Std.h"
#include "job/Lxml.h"
#include "export/run/EXP_BaseConfig.h"
#include "export/run/EXP_BaseDataInfo.h"

namespace EXPT {
class LxmlModelC {                               // one levelling export
 public:
  explicit LxmlModelC(const SDI::VersionC&);  bool ReadUnits();          // also SetUnitsFromSystem
  void SetJobDataBase(ODM::DbDatabaseC*);  void SetJobDataBaseInfo(const ODM::DbDatabaseInfoC&);   // also SetDatabase, SetJob
  void SetOutputFileName(const StringC& fullPath);                       // also SetOutputPathPlusFileName. There is no SetFile: the converter opens, replaces, closes
  void AddPointId(uint32_t);  void AddLineId(uint32_t);                  // repeats are harmless; also AddApplicationId
  QVB::LxmlConfigModelC& GetLxmlConfigModel();                           // the app changes nothing in it
  EXP::BaseDataInfoC& GetDataInfo();                                     // GetPoints: points written. Also GetPointCount, GetExportedCount

 private:
  friend class LxmlConverterC;  friend class LxmlRunC;
  SDI::VersionC m_version;  QVB::LxmlConfigModelC m_settings;  EXP::BaseConfigC m_config;  std::unordered_set<uint32_t> m_points, m_lines;
};
class LxmlConverterC { public: explicit LxmlConverterC(LxmlModelC&);  int Convert();             // 1 written and in place
 private: LxmlModelC& m_model; };
}
