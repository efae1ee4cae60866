#include "export/run/EXP_BaseConfig.h"

#include "brannlib/files/IO_Files.h"
#include "export/run/EXP_BaseDataInfo.h"

namespace EXP {
UnitLinearT BaseConfigSharedC::GetUnitLinear() const { return m_linearUnit; }
void BaseConfigSharedC::SetLinearUnit(UnitLinearT unit) { m_linearUnit = unit; }
UnitAngleT BaseConfigSharedC::GetAngleUnit() const { return m_angleUnit; }
void BaseConfigSharedC::SetAngleUnit(UnitAngleT unit) { m_angleUnit = unit; }
int BaseConfigSharedC::GetOptionValue() const { return m_optionValue; }
void BaseConfigSharedC::SetOptionValue(int value) { m_optionValue = value; }
bool BaseConfigSharedC::IsAreasAsAreas() const { return m_areasAsAreas; }
void BaseConfigSharedC::SetAreasAsAreas(bool on) { m_areasAsAreas = on; }

ODM::DbDatabaseC* BaseConfigC::GetJobDataBase() const { return m_job; }
void BaseConfigC::SetJobDataBase(ODM::DbDatabaseC* job) { m_job = job; }
const ODM::DbDatabaseInfoC& BaseConfigC::GetJobDataBaseInfo() const { return m_jobInfo; }
void BaseConfigC::SetJobDataBaseInfo(const ODM::DbDatabaseInfoC& info) { m_jobInfo = info; }
unsigned BaseConfigC::GetApplicationId() const { return m_appId; }
void BaseConfigC::SetApplicationId(unsigned appId) { m_appId = appId; }

StringC BaseConfigC::GetOutputFileName() const { return m_fileName; }
StringC BaseConfigC::GetOutputPath() const { return m_path; }
void BaseConfigC::SetOutputFileName(const StringC& name) { m_fileName = name; }
void BaseConfigC::SetOutputPath(const StringC& path) { m_path = path; }
StringC BaseConfigC::GetOutputPathPlusFileName() const { return IO::Path::Combine(m_path, m_fileName); }
StringC BaseConfigC::GetTargetFolderName() const {
  StringC name = m_fileName;
  if (name.Replace(L".", L"_") == 0) name += L'_';  // never the name of the file itself
  return name;
}

bool BaseConfigC::IsExportItemOn(int item) const {
  return item >= 0 && item <= E_EXP_LastItem && m_items[size_t(item)];
}
void BaseConfigC::SetExportItem(int item, bool on) {
  if (item >= 0 && item <= E_EXP_LastItem) m_items[size_t(item)] = on;
}
bool BaseConfigC::IsCopyImages() const { return m_copyImages; }
void BaseConfigC::SetCopyImages(bool on) { m_copyImages = on; }
bool BaseConfigC::IsCopyScans() const { return m_copyScans; }
void BaseConfigC::SetCopyScans(bool on) { m_copyScans = on; }
void BaseConfigC::SetOnlyPoints(std::unordered_set<uint32_t> ids) { m_onlyPoints = std::move(ids); }
void BaseConfigC::ExcludePoint(uint32_t id) { m_excluded.insert(id); }
bool BaseConfigC::IsPointExcluded(uint32_t id) const { return m_excluded.contains(id); }

BaseDataInfoC& BaseConfigC::GetDataInfo() {
  if (!m_dataInfo) static_cast<std::shared_ptr<BaseDataInfoC>&>(m_dataInfo) = std::make_shared<BaseDataInfoC>();
  return *m_dataInfo;
}
}
