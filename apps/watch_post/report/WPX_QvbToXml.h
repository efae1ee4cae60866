#pragma once
#include <unordered_map>

#include "brannlib/files/IO_XmlStreamWriter.h"
#include "job/Measurement.h"
#include "job/Points.h"

namespace WPX {
// Writes records of a job as XML: those that a report uses, and all that these refer to. First everything is used, then
// the sections are written. Each leaves its element open. Errors of the job go to the caller.
class QvbToXml {
 public:
  // withMeasurements: also what the instrument read for each point.
  QvbToXml(ODM::DbDatabaseC&, IO::XmlStreamWriterC&, bool withMeasurements);

  // ---- What is used, with all that belongs to it

  void UsePoint(uint32_t id);
  void UsePointResult(const ODM::DbPointResultRefC&);
  void UseApplication(const ODM::DbApplicationRefC&);

  // ---- The sections

  void WriteJobInfo();
  void WriteUnitConfig();
  void WriteApplicationsUsed();
  void WriteTechnicalPointsUsed();
  void WriteInstrumentSetupsUsed();
  void WritePointResultsUsed();
  void WriteTpsMeasurementsUsed();
  void WriteTpsCorrectionsUsed();
  void WriteInstrumentsInfo();
  void WriteTpsCalibrations();

 private:
  using IdsT = std::set<uint32_t>;
  void UseAllOf(uint32_t point);
  void UseSetup(const ODM::DbTPSInstrumentSetupRefC&);
  void UseMeasurement(const ODM::DbTPSMeasurementRefC&);
  void UseFields(const ODM::DbGenericResultC*);
  void WriteGenericRecord(const ODM::DbGenericResultC*, const char* element);
  template <class T, class WriteT>
  void WriteRecords(const char* section, const char* element, const IdsT&, WriteT);
  template <class T, class WriteT>
  void WriteAll(const char* section, const char* element, WriteT);

  ODM::DbDatabaseC& m_job;
  IO::XmlStreamWriterC& m_xml;
  const bool m_withMeasurements;
  std::unordered_map<uint32_t, std::vector<uint32_t>> m_resultsOfPoint;
  std::vector<uint32_t> m_pending;
  IdsT m_points, m_pointResults, m_applications, m_setups, m_measurements, m_corrections;
};
}
