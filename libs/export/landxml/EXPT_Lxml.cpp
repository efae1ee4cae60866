#include "export/landxml/EXPT_Lxml.h"

#include <fstream>

#include "base/Clock.h"
#include "export/landxml/EXPT_LevelLines.h"
#include "export/run/EXP_BaseConverter.h"
#include "gui/Config.h"
#include "job/Filters.h"
#include "job/Transaction.h"

namespace EXPT {
namespace {
constexpr wchar_t APPLICATION_NAME[] = L"Height Traverse";
constexpr int CODE_BASE = 8000;  // of the results of a run
}

LxmlModelC::LxmlModelC(const SDI::VersionC& version) : m_version(version) {}
bool LxmlModelC::ReadUnits() {
  const GUI::ConfigC& user = *GUI::ConfigC::Instance();
  m_settings.SetUnits(user.GetDistanceUnit(), user.GetAngleUnit());
  return true;
}
void LxmlModelC::SetJobDataBase(ODM::DbDatabaseC* job) { m_config.SetJobDataBase(job); }
void LxmlModelC::SetJobDataBaseInfo(const ODM::DbDatabaseInfoC& info) { m_config.SetJobDataBaseInfo(info); }
void LxmlModelC::SetOutputFileName(const StringC& fullPath) {
  const std::filesystem::path path = std::filesystem::absolute(fullPath.ToPath());
  m_config.SetOutputPath(StringC::FromPath(path.parent_path()));
  m_config.SetOutputFileName(StringC::FromPath(path.filename()));
}
void LxmlModelC::AddPointId(uint32_t id) { m_points.insert(id); }
void LxmlModelC::AddLineId(uint32_t id) { m_lines.insert(id); }
QVB::LxmlConfigModelC& LxmlModelC::GetLxmlConfigModel() { return m_settings; }
EXP::BaseDataInfoC& LxmlModelC::GetDataInfo() { return m_config.GetDataInfo(); }

// Writes the chosen points twice, once for each part of the file.
class LxmlRunC : public EXP::BaseConverterC {
 public:
  explicit LxmlRunC(LxmlModelC& model)
      : BaseConverterC(model.m_config),
        m_model(model),
        m_job(*model.m_config.GetJobDataBase()),
        m_names(m_job),
        m_jobName(m_job.GetJob()->GetName()) {
    model.m_config.SetOnlyPoints(model.m_points);
    for (const int item : {EXP::E_EXP_Images, EXP::E_EXP_ImageGroups, EXP::E_EXP_Scans})
      model.m_config.SetExportItem(item, false);
  }

 protected:
  EXP::ResultT CountElements() override {
    m_model.GetDataInfo().SetMaxElements(unsigned(m_model.m_points.size()));
    return EXP::RC_Ok;
  }

  EXP::ResultT ExportData() override {
    m_file.exceptions(std::ios::badbit | std::ios::failbit);
    m_file.open(NewFile(), std::ios::binary);
    QVB::XmlOutC out(m_file);
    QVB::LxmlWriterC land(out, m_model.m_settings, m_job, m_names);
    const double now = BSS::ClockC::Instance().Now();
    land.WriteTagHeader(now);
    land.WriteTagUnits();
    land.WriteTagCoordinateSystem();
    land.WriteTagApplication(APPLICATION_NAME, m_model.m_version, now);
    m_land = &land;
    EXP::ResultT result = ExportPoints();
    m_land = nullptr;
    if (result == EXP::RC_Ok) result = WriteSurveys(land);
    if (result != EXP::RC_Ok) return result;

    QVB::TesLxmlWriterC tes(out, m_model.m_settings, m_job, m_names);
    tes.WriteTagTesRoot();
    m_tes = &tes;
    result = ExportPoints();
    m_tes = nullptr;
    if (result == EXP::RC_Ok) result = WriteLevelLines(tes);
    if (result != EXP::RC_Ok) return result;
    tes.WriteTagTesRootClose();
    land.WriteTagFooter();
    m_file.close();
    return EXP::RC_Ok;
  }

  bool WritePointsHeader() override { return !m_land || m_land->WriteTagCgPoints(); }
  bool WritePointsFooter() override { return !m_land || m_land->WriteTagCgPointsClose(); }
  bool WritePoint(const GMP::Point3DC&, const ODM::DbTechnicalPointRefC& point) override {
    if (m_tes) return m_tes->WriteTagCgPoint(point);
    const bool isWritten = m_land->WriteTagCgPoint(point);
    if (isWritten) m_model.GetDataInfo().AddPoint();
    return isWritten;
  }
  bool ExportPointsWithoutPosition(const ODM::DbTechnicalPointRefC& point) override {  // benchmarks have a height alone
    return m_land || point->GetPosition().GetNumOfDimensions() > 0;
  }
  bool WriteLine(const ODM::DbFeatureRefC&) override { return false; }
  bool WriteArea(const ODM::DbFeatureRefC&) override { return false; }

 private:
  EXP::ResultT WriteSurveys(QVB::LxmlWriterC& land) {
    ODM::DbTransactionC transaction(&m_job);
    transaction.Begin(false);
    unsigned counter = 0;
    for (const auto& calibration : ODM::DbTPSCalibrationExtentC(m_job).Select()) {
      if (const EXP::ResultT result = CheckProgress(); result != EXP::RC_Ok) return result;
      land.WriteTagSurvey(m_jobName, counter);
      land.WriteTagEquipmentTps(calibration);
      land.WriteTagSurveyClose();
    }
    return EXP::RC_Ok;
  }

  EXP::ResultT WriteLevelLines(QVB::TesLxmlWriterC& tes) {
    ODM::DbTransactionC transaction(&m_job);
    transaction.Begin(false);
    ODM::DbApplicationTypeFilterC levelling({LEVELLING_APP});
    const ODM::DbApplicationFilterListC filter{&levelling};
    unsigned counter = 0;
    bool isOpen = false;
    for (const auto& line : ODM::DbApplicationExtentC(m_job).Select(&filter)) {
      if (const EXP::ResultT result = CheckProgress(); result != EXP::RC_Ok) return result;
      if (line.IsNull() || !m_model.m_lines.contains(line.GetUniqueId())) continue;
      if (!std::exchange(isOpen, true)) tes.WriteTagSurvey(m_jobName, counter);
      tes.WriteTagLevelSetups(ReadLevelLine(line));
    }
    if (isOpen) tes.WriteTagSurveyClose();
    return EXP::RC_Ok;
  }

  LxmlModelC& m_model;
  ODM::DbDatabaseC& m_job;
  QVB::PointNamesC m_names;
  StringC m_jobName;
  std::ofstream m_file;
  QVB::LxmlWriterC* m_land = nullptr;  // while its points are written
  QVB::TesLxmlWriterC* m_tes = nullptr;
};

LxmlConverterC::LxmlConverterC(LxmlModelC& model) : m_model(model) {}
int LxmlConverterC::Convert() {
  const ODM::DbDatabaseC* job = m_model.m_config.GetJobDataBase();
  if (!job || !job->IsOpen()) return EXP::RC_NoJob - CODE_BASE;
  return LxmlRunC(m_model).Convert() - CODE_BASE;
}
}
