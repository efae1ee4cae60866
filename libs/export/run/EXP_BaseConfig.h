#pragma once
#include "base/Std.h"
#include "job/Database.h"

namespace EXP {
using ResultT = int;  // apps return numbers of their own too

enum : ResultT {
  RC_Ok = 8001,
  RC_File = 8003,
  RC_NoJob = 8005,
  RC_Database = 8006,
  RC_NoSpace = 8007,
  RC_Cancelled = 8009,
  RC_NoCoordSystem = 8010,
  RC_Data = 8011,
  RC_Close = 8018,
  RC_Again = 8019
};

enum ExportItemT {
  E_EXP_Points = 0,
  E_EXP_Lines = 1,
  E_EXP_Areas = 2,
  E_EXP_Images = 3,
  E_EXP_ImageGroups = 4,
  E_EXP_TpsMeasurements = 5,
  E_EXP_Scans = 6,
  E_EXP_GpsMeasurements = 7,
  E_EXP_Item8 = 8,
  E_EXP_FreeCodes = 9,
  E_EXP_ApplicationResults = 10,
  E_EXP_LastItem = 10
};

enum ExportFlagT {
  EF_Points = 0x1,
  EF_Lines = 0x2,
  EF_Areas = 0x4,
  EF_TpsMeasurements = 0x8,
  EF_GpsMeasurements = 0x10,
  EF_ApplicationResults = 0x20,
  // stored; also `_ExportFlagT`
  EF_Item8 = 0x40,
  EF_FreeCodes = 0x80,
  EF_Images = 0x100,
  EF_Scans = 0x200
};

enum UnitLinearT {
  UL_Millimeter = 1,
  UL_Centimeter = 2,
  UL_Meter = 3,
  UL_Kilometer = 4,
  UL_HostUnit5 = 5,
  UL_HostUnit6 = 6,
  UL_Inch = 7,
  UL_HostUnit8 = 8
};

// the device's `Data/`; a folder in the job's
enum Export2DeviceDirectoryT { E2D_UserAsciiFolder = 0, E2D_JobFolder = 1 };

enum UnitAngleT { UA_Radian = 1, UA_Gon = 2, UA_Degree = 3, UA_DegMinSec = 4 };  // 0 as argument: the one that is set

// what the stored settings and the run have in common
class BaseConfigSharedC {
 public:
  // UL_Meter
  UnitLinearT GetUnitLinear() const;
  void SetLinearUnit(UnitLinearT);
  // UA_Gon
  UnitAngleT GetAngleUnit() const;
  void SetAngleUnit(UnitAngleT);
  // dimensions: 1 with heights (default), 0 without
  int GetOptionValue() const;
  void SetOptionValue(int);
  // true. False: closed figures go through the line hooks
  bool IsAreasAsAreas() const;
  void SetAreasAsAreas(bool);

 private:
  UnitLinearT m_linearUnit = UL_Meter;
  UnitAngleT m_angleUnit = UA_Gon;
  int m_optionValue = 1;
  bool m_areasAsAreas = true;
};

// one run. Filled by SetupExportConfig or by hand (DrawingWriter); copyable
class BaseConfigC : public BaseConfigSharedC {
 public:
  // null until the job is open
  ODM::DbDatabaseC* GetJobDataBase() const;
  void SetJobDataBase(ODM::DbDatabaseC*);
  const ODM::DbDatabaseInfoC& GetJobDataBaseInfo() const;
  void SetJobDataBaseInfo(const ODM::DbDatabaseInfoC&);
  // of the exporter's texts
  unsigned GetApplicationId() const;
  void SetApplicationId(unsigned);
  StringC GetOutputFileName() const;
  StringC GetOutputPath() const;
  void SetOutputFileName(const StringC&);
  void SetOutputPath(const StringC&);
  // the FINAL place: for questions and messages. Write to BaseConverterC::NewFile
  StringC GetOutputPathPlusFileName() const;
  // folder for pictures: Job1.dxf → "Job1_dxf", Job1 → "Job1_"; dots become "_"
  StringC GetTargetFolderName() const;
  // all on; numbers above 10: off, ignored
  bool IsExportItemOn(int) const;
  void SetExportItem(int, bool);
  // true. False holds for picture groups too
  bool IsCopyImages() const;
  void SetCopyImages(bool);
  // true
  bool IsCopyScans() const;
  void SetCopyScans(bool);
  void SetOnlyPoints(std::unordered_set<uint32_t>);  // empty set given: no point; never called: all
  void ExcludePoint(uint32_t id);
  bool IsPointExcluded(uint32_t id) const;
  class BaseDataInfoC& GetDataInfo();  // made on first use, never shared between copies

 private:
  friend class BaseConverterC;

  // a copy counts for itself
  struct DataInfoPtrT : std::shared_ptr<class BaseDataInfoC> {
    DataInfoPtrT() = default;

    DataInfoPtrT(const DataInfoPtrT&) : DataInfoPtrT() {}

    DataInfoPtrT& operator=(const DataInfoPtrT&) { return *this; }
  };

  ODM::DbDatabaseC* m_job = nullptr;
  ODM::DbDatabaseInfoC m_jobInfo;
  unsigned m_appId = 0;
  StringC m_fileName, m_path;
  std::bitset<E_EXP_LastItem + 1> m_items = std::bitset<E_EXP_LastItem + 1>().set();
  bool m_copyImages = true, m_copyScans = true;
  std::optional<std::unordered_set<uint32_t>> m_onlyPoints;
  std::unordered_set<uint32_t> m_excluded;
  DataInfoPtrT m_dataInfo;
};
}
