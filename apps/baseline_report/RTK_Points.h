#pragma once
#include "RTK_Values.h"
#include "RTK_Writers.h"

namespace RTK {
struct TechPointT {  // a position of the job as the report sees it
  explicit TechPointT(const ODM::DbTechnicalPointRefC&);
  bool IsAveraged() const;
  ODM::DbTechnicalPointRefC point;
  GridPlaceT place;
  uint32_t application = 0;               // type of the one that stored it
  std::optional<SDI::GPSMeasDataC> gnss;  // of an average: that of its newest measurement. None: not found by GNSS
};

struct ColumnT {
  ColumnAlignT align;
  int width;  // with three decimals where it holds lengths
  StringC header;
};
ColumnT LengthColumn(int width, const StringC& header);
ColumnT HeightColumn(int heightKind);
void BeginPointTable(WriterI&, const StringC& title, const std::vector<ColumnT>&);

// The points that were measured from one reference station, in a part of the report of their own. Each source of its
// corrections has a table of control points and one of measured points.
class ReferenceStationT {
 public:
  // A null record: the points whose station is not in the job. They have no baseline.
  ReferenceStationT(const ODM::DbReferenceStationRefC&, std::unique_ptr<WriterCollectionC>);
  uint32_t GetUniqueId() const { return m_record; }  // of the record
  WriterCollectionC& GetWriters() { return *m_writers; }
  void WritePoint(const TechPointT&);
  void CloseTables();

 private:
  void SelectTable(const TechPointT&, bool isControl);
  void WriteMeasuredRow(const TechPointT&);

  uint32_t m_record;
  StringC m_name;
  GridPlaceT m_place;
  std::array<double, 3> m_cartesians{UNKNOWN, UNKNOWN, UNKNOWN};
  std::unique_ptr<WriterCollectionC> m_writers;
  std::vector<StringC> m_corrections;
  std::set<unsigned> m_openTables;  // by chapter
};

class ReferenceStationsC {  // in the order in which the points meet them
 public:
  ReferenceStationsC(ODM::DbDatabaseC&, const WriterCollectionC& report);
  void WritePoint(const TechPointT&);  // measured by GNSS
  void MergeInto(WriterCollectionC& report);

 private:
  ODM::DbReferenceStationRefC FindRecord(const SDI::GPSMeasDataC&) const;
  ReferenceStationT& SelectStation(const SDI::GPSMeasDataC&);

  const WriterCollectionC& m_report;
  std::vector<ODM::DbReferenceStationRefC> m_records;
  std::list<ReferenceStationT> m_stations;
  ReferenceStationT* m_current = nullptr;
};
}
