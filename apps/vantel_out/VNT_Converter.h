#pragma once
#include "export/run/EXP_BaseConverter.h"

namespace VNT {
// One record a segment, ended by a line feed, fields parted by semicolons:
//   line; number of the segment from 1; point ids of its start and end; its length with and without the height
//   difference; both totals since the start of the line. Metres in the job's grid, three decimals.
// Windows-1252, or UTF-8 with its mark when a name needs it. Its readers expect open lines alone: closed ones are left
// out, and areas are no lines.
class VantelConverterC : public EXP::BaseConverterC {
 public:
  using BaseConverterC::BaseConverterC;
  StringC GetClosingText() override;

 protected:
  EXP::ResultT ExportData() override;
  EXP::ResultT ExportLines() override;
  bool WriteLinesHeader() override;
  bool WritePoint(const GMP::Point3DC&, const ODM::DbTechnicalPointRefC&) override;
  bool WriteLine(const ODM::DbFeatureRefC&) override;
  bool WriteArea(const ODM::DbFeatureRefC&) override;
  bool WriteFooter() override;

 private:
  StringC GetPointId(const GMP::VertexC&) const;
  std::wstring m_text;  // of the file
};
}
