#pragma once
#include "PRE_Writer.h"
#include "export/run/EXP_BaseConverter.h"
#include "job/Measurement.h"
#include "job/Points.h"

namespace PRE {
// Writes the measurements of a job, those of the points that its filter lets pass: GNSS points as baselines from their
// reference station, total-station observations by station, hidden points by the measures that they were found with.
class ParcelConverterC : public EXP::BaseConverterC {
 public:
  ParcelConverterC(EXP::BaseConfigC&, ParcelConfigModelC&);
  void Reset() override;
  StringC GetClosingText() override;
  bool IsReferenceMissing() const { return m_isReferenceMissing; }  // why the last run ended with 8006

 protected:
  EXP::ResultT CountElements() override, ExportData() override, WriteHeader() override;
  EXP::ResultT ExportPoints() override, ExportTpsMeasurements() override, ExportGpsMeasurements() override;
  bool WritePoint(const GMP::Point3DC&, const ODM::DbTechnicalPointRefC&) override { return true; }
  bool WriteLine(const ODM::DbFeatureRefC&) override { return true; }
  bool WriteArea(const ODM::DbFeatureRefC&) override { return true; }
  bool WriteFooter() override;

 private:
  using PointRefT = ODM::DbTechnicalPointRefC;
  struct StationT {  // a reference station
    PointRefT point;
    uint16_t refId;        // the number that it sends
    SDI::PositionC place;  // earth-centred
  };
  struct LevellingT {
    ParcelWriterC::PointT reference, hidden;
    double reading;
  };
  ODM::DbDatabaseC& GetJob() const { return *m_roExportConfig.GetJobDataBase(); }
  StringC GetCodeInfo(const PointRefT&) const;
  StringC GetName(const StringC& id, const SDI::PositionC&, bool isStation = false);  // in the file
  ParcelWriterC::PointT GetPoint(const PointRefT& point) {
    return {GetName(point->GetPointId(), point->GetPosition()), GetCodeInfo(point)};
  }
  bool ReadPointFilter();  // false: the job cannot be read
  bool IsWanted(const PointRefT&) const;
  void Count(const PointRefT&, bool isWritten);  // this element is done
  void Skip();                                   // there is nothing to write for this one
  void CollectLeftOut();

  bool IsWanted(const ODM::DbTPSMeasurementC&) const;
  bool WriteMeasurement(const ODM::DbTPSMeasurementC&, const PointRefT& target);
  bool WriteStation(const ODM::DbTPSInstrumentSetupRefC&);

  void CollectReferenceStations(), CollectSetupStations();
  const StationT* FindReferenceStation(const SDI::GPSMeasDataC&) const;
  EXP::ResultT WriteUserReference();
  EXP::ResultT FindReferenceData(const PointRefT& reference, PointRefT& measured, SDI::GPSMeasDataC&);
  void WriteGpsPoint(const SDI::GPSMeasDataC&, const PointRefT&);
  bool WriteGPSObservation(const PointRefT&, double pdop);
  void WriteGpsStation(const StationT&, const SDI::GPSMeasDataC&);
  void WriteSetupStations();
  void WriteCombinedSetupPoints(const PointRefT&);

  EXP::ResultT ExportHiddenPoints(bool asBaselines);
  bool ExportHiddenPoint(const ODM::HiddenPointS&);
  bool ExportDoubleDistance(const ODM::HiddenPointS&), ExportChainageOffset(const ODM::HiddenPointS&);
  void AddLevelling(const ODM::HiddenPointS&);

  ParcelConfigModelC& m_config;
  ParcelWriterC* m_writer = nullptr;  // during a run
  std::unordered_set<uint32_t> m_wanted;
  std::set<StringC> m_written, m_leftOut;                                      // names of points
  std::set<std::pair<StringC, StringC>> m_renamed;                             // names that are others in the file
  std::map<StringC, std::vector<std::pair<StringC, SDI::PositionC>>> m_names;  // in the file, of the places of each id

  // Station point, instrument height and orientation of the last station record.
  std::optional<std::tuple<uint32_t, float, double>> m_setup;
  std::map<uint32_t, StationT> m_stations;  // by their records
  std::vector<PointRefT> m_setupStations;
  const StationT* m_station = nullptr;       // that the last GNSS point was measured from
  std::optional<StationT> m_userReference;   // that all baselines start from
  std::unordered_set<uint32_t> m_baselines;  // points written since the reference station changed
  std::vector<LevellingT> m_levelling;
  bool m_isReferenceMissing = false;
};
}
