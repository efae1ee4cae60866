#include "RTK_Points.h"

#include "brannlib/run/UTLEx_ThisApp.h"
#include "job/Measurement.h"
#include "stakeout/Results.h"

namespace RTK {
namespace {
using PositionT = SDI::PositionC;

template <class T>
std::vector<ODM::RefC<T>> All(const ODM::ExtentC<T>& extent) {
  std::vector<ODM::RefC<T>> records;
  for (const auto& record : extent.Select()) records.push_back(record);
  return records;
}

std::optional<SDI::GPSMeasDataC> ReadGnss(const ODM::DbTechnicalPointC& point) {
  SDI::GPSMeasDataC data;
  return point.GetGpsMeasData(data) ? std::optional(data) : std::nullopt;
}

std::optional<SDI::GPSMeasDataC> ReadGnssOfAverage(const ODM::DbTechnicalPointC& average) {
  const ODM::DbAbstractPointRefC named = average.GetAbstractPoint();
  if (!named.IsValid()) return {};
  std::pair<double, std::optional<SDI::GPSMeasDataC>> newest;
  for (const auto& one : All(named->GetTechnicalPoints())) {
    if (one->GetStatus() & ODM::DbTechnicalPointC::TS_Deleted) continue;
    if (auto data = ReadGnss(*one); data && (!newest.second || one->GetTime() >= newest.first))
      newest = {one->GetTime(), std::move(data)};
  }
  return newest.second;
}
}

TechPointT::TechPointT(const ODM::DbTechnicalPointRefC& ref) : point(ref), place(ToLocalGrid(ref->GetPosition())) {
  if (const auto owner = point->GetApplication(); owner.IsValid()) application = owner->GetApplType();
  gnss = ReadGnss(*point);
  if (!gnss && IsAveraged()) gnss = ReadGnssOfAverage(*point);
}
bool TechPointT::IsAveraged() const { return point->GetCoordinateClass() == PositionT::CC_Averaged; }

// ---------------------------------------------------------------- tables

ColumnT LengthColumn(int width, const StringC& header) { return {AL_Right, width + GetExtraDecimals(), header}; }
ColumnT HeightColumn(int heightKind) {
  return LengthColumn(8, heightKind == SDI::CrsC::HK_Ellipsoidal ? StringC(L"h") : Text(M_RTK_C_COORD_H));
}

void BeginPointTable(WriterI& report, const StringC& title, const std::vector<ColumnT>& columns) {
  ColumnFormatsT formats;
  for (const ColumnT& column : columns) formats.push_back({column.align, column.width});
  report.BeginTable(formats);
  report.BeginRow();
  report.WriteHeaderCell(title, int(columns.size()));
  report.BeginRow();
  for (const ColumnT& column : columns) report.WriteHeaderCell(column.header);
}

// ---------------------------------------------------------------- reference station

ReferenceStationT::ReferenceStationT(const ODM::DbReferenceStationRefC& record,
                                     std::unique_ptr<WriterCollectionC> writers)
    : m_record(record.GetUniqueId()), m_name(L"----"), m_writers(std::move(writers)) {
  const ODM::DbTechnicalPointRefC point = record.IsValid() ? record->GetStationPoint() : ODM::DbTechnicalPointRefC();
  if (!point.IsValid()) return;
  m_name = point->GetPointId();
  m_place = ToLocalGrid(point->GetPosition());
  m_cartesians = ToCartesians(point->GetPosition());
}

void ReferenceStationT::SelectTable(const TechPointT& point, bool isControl) {
  const StringC correction = point.gnss->GetCorrectionText();
  const auto found = std::find(m_corrections.begin(), m_corrections.end(), correction);
  const unsigned group = unsigned(found - m_corrections.begin());
  if (found == m_corrections.end()) m_corrections.push_back(correction);
  const unsigned chapter = 2 * group + (isControl ? 1 : 2);
  m_writers->SelectChapter(chapter);
  if (!m_openTables.insert(chapter).second) return;

  UTLEx::ThisAppC::Log().Write(LOG::Detail, isControl ? "TABLE Control points...\n" : "TABLE Measured points...\n");
  m_writers->WriteText({});
  m_writers->WriteField(Text(M_RTK_C_REFSTATION), m_name);
  if (std::isfinite(m_place.east)) {
    m_writers->WriteField(
        Text(M_RTK_C_STATION_FROM),
        StringC::Formatted(L"X=%s Y=%s %s=%s", FormatLength(m_place.east), FormatLength(m_place.north),
                           GetHeightSymbol(m_place.heightKind), FormatLength(m_place.height)));
  }
  m_writers->WriteField(Text(M_RTK_C_CORRECTION_FROM), correction);
  BeginPointTable(*m_writers, Text(isControl ? M_RTK_C_POINTS_CONTROL : M_RTK_C_POINTS_MEAS),
                  {{AL_Left, 16, isControl ? Text(M_RTK_C_CTRL_PT) : StringC()},
                   {AL_Center, 19, Text(M_RTK_C_START_TIME)},
                   {AL_Center, 5, Text(M_RTK_C_AMBIGUITY)},
                   LengthColumn(11, Text(M_RTK_C_COORD_DIFX)),
                   LengthColumn(11, Text(M_RTK_C_COORD_DIFY)),
                   LengthColumn(isControl ? 9 : 10, Text(M_RTK_C_COORD_DIFZ)),
                   LengthColumn(11, Text(M_RTK_C_COORD_X)),
                   LengthColumn(11, Text(M_RTK_C_COORD_Y)),
                   HeightColumn(point.place.heightKind),
                   LengthColumn(6, Text(M_RTK_C_H_ANT)),
                   {AL_Right, 5, Text(M_RTK_C_EPOCH)},
                   {AL_Right, 3, Text(M_RTK_C_SAT)},
                   {AL_Right, 4, Text(M_RTK_C_PDOP)},
                   LengthColumn(5, Text(M_RTK_C_RMS2D)),
                   LengthColumn(5, Text(M_RTK_C_RMS1D))});
}

// ---------------------------------------------------------------- rows

namespace {
struct DesignT {
  StringC id;
  double east = UNKNOWN, north = UNKNOWN, height = UNKNOWN;
};

std::optional<DesignT> ReadDesign(const TechPointT& point) {
  for (const auto& result : All(point.point->GetPointResults())) {
    const ODM::DbApplicationRefC application = result->GetApplication();
    ABL::StakeResultsModelC staked(result);
    if (!application.IsValid() || application->GetApplType() != ODM::DbApplicationC::AT_Stakeout || !staked.Load())
      continue;
    const auto number = [](const ABL::DoubleValueC& value) { return value.Valid ? value.Value : UNKNOWN; };
    DesignT design{staked.designId, number(staked.GetDesignEasting()), number(staked.GetDesignNorthing())};
    const bool isComparable =
        staked.GetHeightKind() == SDI::CrsC::HK_Orthometric || staked.GetHeightKind() == point.place.heightKind;
    if (isComparable) design.height = number(staked.GetDesignHeight());
    return design;
  }
  return {};
}

void WritePlace(WriterI& report, double east, double north, double height) {
  for (const double value : {east, north, height}) report.WriteCell(FormatLength(value));
}

StringC GetSolutionText(const SDI::PositionC& position, const SDI::GPSMeasDataC& gnss) {
  if (position.GetCoordinateClass() == PositionT::CC_Navigated) return Text(M_RTK_V_CODE);
  constexpr int NO_CORRECTION = 0, SINGLE_STATION = 3;
  const int kind = gnss.GetCorrectionKind();
  const bool isNetwork = gnss.IsNetworkRtk() && kind != NO_CORRECTION && kind != SINGLE_STATION;
  switch (position.GetSolutionType()) {
    case 2:
    case 3:
      return Text(M_RTK_V_FLOAT);
    case 4:
    case 11:
      return Text(isNetwork ? M_RTK_V_RTN : M_RTK_V_RTK);
    default:
      return {};
  }
}
}

void ReferenceStationT::WritePoint(const TechPointT& point) {
  const bool isControl = point.application == ODM::DbApplicationC::AT_Stakeout;
  SelectTable(point, isControl);
  const std::optional<DesignT> design = isControl ? ReadDesign(point) : std::nullopt;
  if (design) {
    m_writers->BeginRow();
    m_writers->WriteCell(design->id.Left(ODM::DbAbstractPointC::MAX_POINT_ID_SIZE));
    m_writers->WriteCell({});
    m_writers->WriteCell(Text(M_RTK_V_CONTROL));
    m_writers->WriteCell({}, 3);
    WritePlace(*m_writers, design->east, design->north, design->height);
    m_writers->WriteCell({}, 6);
  }
  WriteMeasuredRow(point);
  if (design) {
    m_writers->BeginRow();
    m_writers->WriteCell({}, 6);
    WritePlace(*m_writers, design->east - point.place.east, design->north - point.place.north,
               design->height - point.place.height);
    m_writers->WriteCell({}, 6);
  }
}

void ReferenceStationT::WriteMeasuredRow(const TechPointT& point) {
  WriterI& report = *m_writers;
  const GridPlaceT& place = point.place;
  report.BeginRow();
  report.WriteCell(FormatPointId(point.point));
  if (point.IsAveraged()) {
    report.WriteCell({});
    report.WriteCell(Text(M_RTK_V_AVERAGED));
    report.WriteCell({}, 3);
    WritePlace(report, place.east, place.north, place.height);
    report.WriteCell({}, 6);
    return;
  }
  const SDI::GPSMeasDataC& gnss = *point.gnss;
  const SDI::PositionC& position = point.point->GetPosition();
  report.WriteCell(FormatTime(gnss.GetStartEpoch() > 0 ? gnss.GetStartEpoch() : point.point->GetTime()));
  report.WriteCell(GetSolutionText(position, gnss));
  const auto rover = ToCartesians(position);
  for (size_t i = 0; i < rover.size(); ++i) report.WriteCell(FormatLength(rover[i] - m_cartesians[i]));
  WritePlace(report, place.east, place.north, place.height);

  double antenna = UNKNOWN;
  gnss.GetAntennaHeight(antenna);
  report.WriteCell(FormatLength(antenna));
  report.WriteCell(StringC::Formatted(L"%u", std::max(1u, gnss.GetEpochCount())));
  unsigned available = 0, used = 0;
  const bool hasSatellites = gnss.GetSatInfo(available, used);
  report.WriteCell(hasSatellites ? StringC::Formatted(L"%u", used) : L"----");
  SDI::GPSMeasDataC::DopsT dops{};
  report.WriteCell(gnss.GetDOPs(dops) ? StringC::Formatted(L"%.1f", dops.pdop) : L"----");
  report.WriteCell(FormatLength(place.rms2d));
  report.WriteCell(FormatLength(place.rms1d));
}

void ReferenceStationT::CloseTables() {
  for (const unsigned chapter : m_openTables) {
    m_writers->SelectChapter(chapter);
    m_writers->EndTable();
    m_writers->WriteText({});
  }
  m_openTables.clear();
}

// ---------------------------------------------------------------- all stations

ReferenceStationsC::ReferenceStationsC(ODM::DbDatabaseC& job, const WriterCollectionC& report)
    : m_report(report), m_records(All(ODM::DbReferenceStationExtentC(job))) {}

ODM::DbReferenceStationRefC ReferenceStationsC::FindRecord(const SDI::GPSMeasDataC& gnss) const {
  uint16_t id = 0;
  uint32_t record = 0;
  if (!gnss.GetReference(0, id, record)) return {};
  const bool hasRecord = record != 0 && record != ODM::NULL_ID;
  const auto found = std::find_if(m_records.begin(), m_records.end(), [&](const ODM::DbReferenceStationRefC& station) {
    return hasRecord ? station.GetUniqueId() == record : station->GetReferenceId() == id;
  });
  return found == m_records.end() ? ODM::DbReferenceStationRefC() : *found;
}

ReferenceStationT& ReferenceStationsC::SelectStation(const SDI::GPSMeasDataC& gnss) {
  constexpr size_t OPEN_STATIONS = 8;  // with more of them only the files of the current one stay open
  const ODM::DbReferenceStationRefC record = FindRecord(gnss);
  if (m_current && m_current->GetUniqueId() == record.GetUniqueId()) return *m_current;
  if (m_current && m_stations.size() > OPEN_STATIONS) m_current->GetWriters().SuspendChapterFiles();
  const auto found = std::find_if(m_stations.begin(), m_stations.end(), [&](const ReferenceStationT& station) {
    return station.GetUniqueId() == record.GetUniqueId();
  });
  if (found == m_stations.end()) {
    const StringC suffix = StringC::Formatted(L"R%u", record.GetUniqueId());
    m_current = &m_stations.emplace_back(record, m_report.CreateSubWriters(suffix));
  } else {
    m_current = &*found;
    m_current->GetWriters().ResumeChapterFiles();
  }
  return *m_current;
}

void ReferenceStationsC::WritePoint(const TechPointT& point) { SelectStation(*point.gnss).WritePoint(point); }

void ReferenceStationsC::MergeInto(WriterCollectionC& report) {
  for (ReferenceStationT& station : m_stations) {
    station.GetWriters().ResumeChapterFiles();
    station.CloseTables();
    report.MergeSubWriters(station.GetWriters());
  }
}
}
