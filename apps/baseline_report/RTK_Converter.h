#pragma once
#include "RTK_HiddenPoints.h"
#include "RTK_Model.h"
#include "export/run/EXP_BaseConverter.h"

namespace RTK {
// Writes the report of a survey by GNSS in the chosen forms: equipment, coordinate system, the points of each reference
// station, points computed from them, abbreviations. Points that were not found by GNSS are left out.
class ReportConverterC : public EXP::BaseConverterC {
 public:
  explicit ReportConverterC(ReportModelC&);
  void Reset() override;
  StringC GetClosingText() override;

 protected:
  EXP::ResultT CountElements() override;
  EXP::ResultT SetupGeometryUnits() override;
  EXP::ResultT ExportPoints() override;
  bool WritePoint(const GMP::Point3DC&, const ODM::DbTechnicalPointRefC&) override;
  bool WriteLine(const ODM::DbFeatureRefC&) override;
  bool WriteArea(const ODM::DbFeatureRefC&) override;

 private:
  void SetupWriters(WriterCollectionC&);
  void WriteEquipment(WriterI&);
  EXP::ResultT WriteTopographicParameters(WriterCollectionC&);

  ReportModelC& m_model;
  std::unique_ptr<ABL::PointListIteratorC> m_points;  // during a run
  unsigned m_surveyed = 0;                            // points of the job, also those that the filter hides
};
}
