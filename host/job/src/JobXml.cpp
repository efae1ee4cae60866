#include "job/JobXml.h"

#include <fstream>

#include "base/Clock.h"
#include "base/Log.h"
#include "base/SafeFile.h"
#include "job/Filters.h"
#include "job/Lxml.h"
#include "job/Transaction.h"

namespace fs = std::filesystem;

namespace QVB {
using namespace ODM;

namespace {
constexpr int WRITTEN = 8001, CANNOT_WRITE = 8002, DATABASE_ERROR = 8003;

struct CalibrationFilterC : FilterC<DbTPSMeasurementC> {  // null: sights that know of none
  explicit CalibrationFilterC(const DbTPSCalibrationRefC& calibration = {}) {
    Where("coalesce((SELECT id FROM tps_calibration WHERE id = t.calibration), 0) = ?",
          {int64_t(calibration.IsNull() ? 0 : calibration.GetUniqueId())});
  }
};
struct WholeSightFilterC : FilterC<DbTPSMeasurementC> {  // has its station, and has not lost its point
  WholeSightFilterC() {
    Where(
        "EXISTS (SELECT 1 FROM tps_setup WHERE id = t.setup) AND "
        "(coalesce(t.tech_point, 0) = 0 OR EXISTS (SELECT 1 FROM tech_point WHERE id = t.tech_point))",
        {});
  }
};

class JobWriterC {
 public:
  JobWriterC(std::ostream& out, const Qvb2XmlConfigC& config)
      : m_job(*config.database), m_run(config), m_names(m_job), m_out(out) {
    m_config.angleUnit = m_config.latLongUnit = 0;
    m_config.attributeLimit = 0;
    m_config.images = config.images;
    m_config.tesVersion = config.schema;
    DbTPSCalibrationIteratorC it;
    DbTPSCalibrationExtentC(m_job).Select(it);
    for (bool more = it.First(); more; more = it.Next()) m_calibrations.push_back(it.GetCurrent());
    CalibrationFilterC others;
    const DbTPSMeasurementFilterListC filters{&others};
    if (m_calibrations.empty() || DbTPSMeasurementExtentC(m_job).Exists(&filters)) m_calibrations.emplace_back();
  }

  bool Write() {
    const double now = BSS::ClockC::Instance().Now();
    LxmlWriterC land(m_out, m_config, m_job, m_names);
    land.WriteTagHeader(now);
    land.WriteTagUnits();
    land.WriteTagCoordinateSystem();
    land.WriteTagApplication(m_run.appName, SDI::VersionC(), now);
    land.WriteTagCgPoints();
    ForPoints([&](const auto& point) { land.WriteTagCgPoint(point); });
    land.WriteTagCgPointsClose();
    land.WriteTagPlanFeatures();
    const auto writeShape = [&](const DbFeatureRefC& feature) {
      if (!m_run.isWhole || m_run.isWhole(feature)) land.WriteTagPlanFeature(feature);
    };
    ForFeatures(DbFeatureC::LINES, writeShape);
    land.WriteTagPlanFeaturesClose();
    land.WriteTagParcels();
    ForFeatures(DbFeatureC::AREAS, writeShape);
    land.WriteTagParcelsClose();
    WriteSurveys(land);

    TesLxmlWriterC tes(m_out, m_config, m_job, m_names);
    tes.WriteTagTesRoot();
    WriteExtension(tes);
    tes.WriteTagTesRootClose();
    land.WriteTagFooter();
    return m_out.IsGood();
  }

 private:
  template <class F>
  void ForPoints(F write) {
    DbTechPointStatusFilterC isThere(0, DbTechnicalPointC::TS_Deleted);
    const DbTechnicalPointFilterListC filters{&isThere};
    For<DbTechnicalPointC>(&filters, write);
  }
  template <class F>
  void ForFeatures(unsigned kinds, F write) {
    DbFeatureStatusFilterC isThere(0, DbFeatureC::DELETED);
    DbFeatureKindFilterC kind(kinds);
    const DbFeatureFilterListC filters{&isThere, &kind};
    For<DbFeatureC>(&filters, write);
  }
  template <class T, class F>
  void For(const FilterListC<T>* filters, F write) {
    IteratorC<T> it;
    ExtentC<T>(m_job).Select(it, filters);
    unsigned count = 0;
    for (bool more = it.First(); more; more = it.Next()) {
      if (const RefC<T> record = it.GetCurrent(); !record.IsNull()) write(record);
      if (++count % 1000 == 0) Renew();
    }
  }
  static void Renew() {  // lets go of what was read
    DbTransactionC guard;
    guard.Begin(false);
    guard.End();
  }

  void WriteSurveys(LxmlWriterC& land) {
    const StringC name = m_job.GetJob()->GetName();
    unsigned counter = 0;
    for (const DbTPSCalibrationRefC& calibration : m_calibrations) {
      std::vector<DbTPSMeasurementRefC> measurements;
      CalibrationFilterC known(calibration);
      WholeSightFilterC whole;
      const DbTPSMeasurementFilterListC filters{&known, &whole};
      if (m_run.rawObservations)
        For<DbTPSMeasurementC>(&filters, [&](const DbTPSMeasurementRefC& m) { measurements.push_back(m); });
      if (calibration.IsNull() && measurements.empty()) continue;
      land.WriteTagSurvey(name, counter);
      land.WriteTagEquipmentTps(calibration);
      std::set<uint32_t> stations;
      for (const DbTPSMeasurementRefC& measurement : measurements)
        if (stations.insert(measurement->GetInstrumentSetup().GetUniqueId()).second) land.WriteTagStation(measurement);
      for (const DbTPSMeasurementRefC& measurement : measurements) land.WriteTagRawObservation(measurement);
      land.WriteTagSurveyClose();
    }
  }

  void WriteExtension(TesLxmlWriterC& tes) {
    const StringC name = m_job.GetJob()->GetName();
    unsigned counter = 0;
    tes.WriteTagCoordinateSystem();
    ForPoints([&](const auto& point) { tes.WriteTagCgPoint(point); });
    ForFeatures(DbFeatureC::LINES, [&](const auto& line) { tes.WriteTagPlanFeature(line); });
    ForFeatures(DbFeatureC::AREAS, [&](const auto& area) { tes.WriteTagParcel(area); });
    for (const DbTPSCalibrationRefC& calibration : m_calibrations) {
      tes.WriteTagSurvey(name, counter);
      tes.WriteTagTPSCorrections(calibration);
      For<DbTPSInstrumentSetupC>(nullptr, [&](const auto& setup) { tes.WriteTagInstrumentSetup(setup); });
      tes.WriteTagSurveyClose();
      ++counter;
    }
    tes.WriteTagSurvey(name, counter);
    ForPoints([&](const auto& point) { tes.WriteTagRoverGPSSetup(point); });
    tes.WriteTagSurveyClose();
    For<DbApplicationC>(nullptr, [&](const auto& application) { tes.WriteTagAppRecord(application); });
    DbGenericResultAloneFilterC alone;
    const DbGenericResultFilterListC filters{&alone};
    For<DbGenericResultC>(&filters, [&](const auto& record) { tes.WriteTagAppRecord(record); });
  }

  DbDatabaseC& m_job;
  const Qvb2XmlConfigC& m_run;
  PointNamesC m_names;
  XmlOutC m_out;
  LxmlConfigModelC m_config;
  std::vector<DbTPSCalibrationRefC> m_calibrations;
};
}

int WriteJobXml(const Qvb2XmlConfigC& config) {
  if (!config.database || !config.database->IsOpen()) return DATABASE_ERROR;
  const fs::path unfinished = BSS::HiddenBeside(config.file);  // the old file stays until the new one is whole
  std::error_code error;
  int result = WRITTEN;
  try {
    std::ofstream file(unfinished, std::ios::binary);
    const bool isWritten = file && JobWriterC(file, config).Write();
    file.close();
    if (!isWritten || !file) result = CANNOT_WRITE;
  } catch (const DbErrorC& failure) {
    LOG::ChannelC::Get("job").Write(LOG::Error, "no XML of the job: %s (%s)", failure.what(), failure.GetPlace());
    result = DATABASE_ERROR;
  }
  if (result == WRITTEN && !BSS::MoveIntoPlace(unfinished, config.file)) result = CANNOT_WRITE;
  if (result != WRITTEN) fs::remove(unfinished, error);
  return result;
}
}
