#pragma once
#include "base/Std.h"
#include "job/Database.h"

namespace EXP {
// How a run ended. Exporters add numbers of their own; BaseControllerC::GetFailureText has the words for them.
using ResultT = int;

enum : ResultT {
  RC_Ok = 8001,
  RC_File = 8003,  // a file could not be written
  RC_NoJob = 8005,
  RC_Database = 8006,  // the job could not be read
  RC_NoSpace = 8007,
  RC_Cancelled = 8009,
  RC_NoCoordSystem = 8010,
  RC_Data = 8011,   // what the job holds makes no file
  RC_Close = 8018,  // without a message: the exporter closes
  RC_Again = 8019   // without a message: it stays for another run
};

// What a run walks through, one after the other.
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

// The same things as the settings store them.
enum ExportFlagT {
  EF_Points = 0x1,
  EF_Lines = 0x2,
  EF_Areas = 0x4,
  EF_TpsMeasurements = 0x8,
  EF_GpsMeasurements = 0x10,
  EF_ApplicationResults = 0x20,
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
  UL_HostUnit5 = 5,  // foot
  UL_HostUnit6 = 6,  // US survey foot
  UL_Inch = 7,
  UL_HostUnit8 = 8  // US mile
};

enum UnitAngleT { UA_Radian = 1, UA_Gon = 2, UA_Degree = 3, UA_DegMinSec = 4 };

// Where exports go: to the data folder of the chosen device, or to a folder beside the job.
enum Export2DeviceDirectoryT { E2D_UserAsciiFolder = 0, E2D_JobFolder = 1 };

// What the stored settings and a run have in common.
class BaseConfigSharedC {
 public:
  // Metres at first.
  UnitLinearT GetUnitLinear() const;
  void SetLinearUnit(UnitLinearT);

  // Gon at first.
  UnitAngleT GetAngleUnit() const;
  void SetAngleUnit(UnitAngleT);

  // 1: with heights, as at first; 0: in plan. Exporters may give further values a meaning.
  int GetOptionValue() const;
  void SetOptionValue(int);

  // False: closed figures are handed to WriteLine in place of WriteArea.
  bool IsAreasAsAreas() const;
  void SetAreasAsAreas(bool);

 private:
  UnitLinearT m_linearUnit = UL_Meter;
  UnitAngleT m_angleUnit = UA_Gon;
  int m_optionValue = 1;
  bool m_areasAsAreas = true;
};

// What one run exports, and where to. A copy counts its own elements.
class BaseConfigC : public BaseConfigSharedC {
 public:
  // ---- The job

  // Null until it is open. It belongs to whoever opened it.
  ODM::DbDatabaseC* GetJobDataBase() const;
  void SetJobDataBase(ODM::DbDatabaseC*);
  const ODM::DbDatabaseInfoC& GetJobDataBaseInfo() const;
  void SetJobDataBaseInfo(const ODM::DbDatabaseInfoC&);

  // The app whose texts the exporter shows.
  unsigned GetApplicationId() const;
  void SetApplicationId(unsigned);

  // ---- The output file

  StringC GetOutputFileName() const;
  void SetOutputFileName(const StringC&);
  StringC GetOutputPath() const;  // its folder
  void SetOutputPath(const StringC&);
  // Where the file will stand at the end, for questions and messages. BaseConverterC::NewFile says where to write it.
  StringC GetOutputPathPlusFileName() const;
  // The folder for pictures and scans beside it: "Job1_dxf" for Job1.dxf, "Job1_" for Job1.
  StringC GetTargetFolderName() const;

  // ---- What is exported

  // All items are on at first. A number that is no ExportItemT is off and stays so.
  bool IsExportItemOn(int item) const;
  void SetExportItem(int item, bool);
  // Pictures and groups of pictures are copied, as at first.
  bool IsCopyImages() const;
  void SetCopyImages(bool);
  bool IsCopyScans() const;
  void SetCopyScans(bool);

  // Of the points that the filter lets pass only those with these record ids; an empty set gives none. Never called:
  // all of them.
  void SetOnlyPoints(std::unordered_set<uint32_t>);
  void ExcludePoint(uint32_t id);
  bool IsPointExcluded(uint32_t id) const;

  // What the run has counted so far.
  class BaseDataInfoC& GetDataInfo();

 private:
  friend class BaseConverterC;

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
