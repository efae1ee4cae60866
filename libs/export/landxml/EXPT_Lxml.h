#pragma once
#include "base/Std.h"
#include "export/run/EXP_BaseConfig.h"
#include "export/run/EXP_BaseDataInfo.h"
#include "job/Lxml.h"

namespace EXPT {
// What a LandXML file of levelling lines is to hold.
class LxmlModelC {
 public:
  explicit LxmlModelC(const SDI::VersionC& ofTheApp);
  // Takes over the user's units; otherwise the file has metres and gon.
  bool ReadUnits();

  // The job must be open until Convert returns.
  void SetJobDataBase(ODM::DbDatabaseC*);
  void SetJobDataBaseInfo(const ODM::DbDatabaseInfoC&);
  void SetOutputFileName(const StringC& fullPath);

  // The points and levelling lines that go into the file, by their record ids, each once.
  void AddPointId(uint32_t);
  void AddLineId(uint32_t);  // of the application record

  QVB::LxmlConfigModelC& GetLxmlConfigModel();
  EXP::BaseDataInfoC& GetDataInfo();  // what the last run has written

 private:
  friend class LxmlConverterC;
  friend class LxmlRunC;
  SDI::VersionC m_version;
  QVB::LxmlConfigModelC m_settings;
  EXP::BaseConfigC m_config;
  std::unordered_set<uint32_t> m_points, m_lines;
};

class LxmlConverterC {
 public:
  explicit LxmlConverterC(LxmlModelC&);
  // 1: the file is in its place. Otherwise an EXP::ResultT less 8000, and an older file stands as it was.
  int Convert();

 private:
  LxmlModelC& m_model;
};
}
