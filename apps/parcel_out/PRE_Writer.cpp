#include "PRE_Writer.h"

#include "base/Zeta.h"
#include "geometry/Mat.h"

namespace PRE {
namespace {
constexpr double FULL_CIRCLE = 400;
constexpr const wchar_t* FORMAT = L"8.00-G,Stda 3.11";  // of this file
enum RecordT : char {
  R_Survey = '0',
  R_Station = '1',
  R_Observation = '2',
  R_Alignment = '4',
  R_Offset = '5',
  R_Occupation = '6',
  R_Job = '9'
};

double ToGon(double radians) { return ZETA::ConvertAngle(radians, 0, 1); }

StringC ToDate(double day, bool withTime) {
  constexpr double HALF_SECOND = 0.5 / 86400;  // 8:30 may lie a little before its number
  int year, month, date, hour, minute;
  double second;
  ZETA::MjdToCalendar(day + HALF_SECOND, year, month, date, hour, minute, second);
  const StringC text = StringC::Formatted(L"%02d%02d%04d", date, month, year);
  return withTime ? text + StringC::Formatted(L"-%02d:%02d", hour, minute) : text;
}
}

// One line while it is written.
class ParcelWriterC::RecordC {
 public:
  RecordC(IO::StreamWriterC& file, RecordT type) : m_file(file) { m_file.WriteChar(type).WriteChar('|'); }
  RecordC& Text(StringC text) {
    for (const wchar_t* end : {L"|", L"\r", L"\n"}) text.Replace(end, L" ");
    m_file.WriteString(text).WriteChar('|');
    return *this;
  }
  RecordC& Number(double value, int decimals) { return Numbers(std::array{value}, decimals); }
  RecordC& Pdop(double value) {
    m_file.Write("PDOP=");
    return Number(value, 0);
  }
  template <size_t N>
  RecordC& Numbers(const std::array<double, N>& values, int decimals) {
    for (size_t i = 0; i < N; ++i) {
      if (i > 0) m_file.WriteChar(',');
      m_file.WriteReal(values[i], decimals);
    }
    m_file.WriteChar('|');
    return *this;
  }
  void End() { m_file.WriteNewLine(); }

 private:
  IO::StreamWriterC& m_file;
};

ParcelWriterC::ParcelWriterC(const std::filesystem::path& path) : m_file(StringC::FromPath(path), false) {
  m_file.Create();
}
void ParcelWriterC::Close() { m_file.Close(); }

void ParcelWriterC::WriteSurveyHeader(const SurveyInfo& survey, const JobInfo& job, double today) {
  RecordC(m_file, R_Survey)
      .Text(ToDate(today, false))
      .Number(survey.ProtocolNumber, 0)
      .Text(survey.CountryCode)
      .Text(survey.MapSheet)
      .Text(survey.Parcels)
      .Text(survey.Operator)
      .Text(survey.Profession)
      .Text(survey.Town)
      .End();
  RecordC(m_file, R_Job)
      .Number(job.AvgrHeight, 0)
      .Number(job.AccuracyEDM, 0)
      .Number(job.AccuracyAngular, 0)
      .Number(job.AvgrEast, 0)
      .Text(FORMAT)
      .Text(job.Document)
      .Text(job.Note)
      .End();
}

// ---------------------------------------------------------------- total station

void ParcelWriterC::WriteTpsStation(const PointT& point, float instrumentHeight) {
  RecordC(m_file, R_Station).Text(point.name).Number(instrumentHeight, 3).Text(point.code).End();
}

void ParcelWriterC::WriteTpsObservation(const PointT& point, const SDI::TPSMeasDataC& measured) {
  constexpr int DECIMALS = 4;
  constexpr double LAST_PLACE = 1e-4;
  SDI::TPSMeasDataC data = measured;
  MAT::ReduceToCentre(data, measured);  // without offsets it stays as it is
  double direction = data.GetHzAngle();
  MAT::AdjustAngle(direction);
  direction = ToGon(direction);
  if (direction > FULL_CIRCLE - LAST_PLACE / 2) direction = 0;  // it would read 400
  RecordC(m_file, R_Observation)
      .Text(point.name)
      .Number(direction, DECIMALS)
      .Number(ToGon(data.GetVAngle()), DECIMALS)
      .Number(data.IsSlopeDistValid() ? data.GetSlopeDist() : 0, 3)
      .Number(data.GetReflectorHeight(), 3)
      .Text(point.code)
      .End();
}

// ---------------------------------------------------------------- GNSS

void ParcelWriterC::WriteGpsStation(const PointT& point, const SDI::PositionC& cartesian, double pdop,
                                    float antennaHeight, double from, double to) {
  const auto& place = cartesian.GetCoordinates();
  RecordC(m_file, R_Station)
      .Text(point.name)
      .Numbers(std::array{place.GetX(), place.GetY(), place.GetZ()}, 2)
      .Number(antennaHeight, 3)
      .Text(point.code)
      .End();
  RecordC(m_file, R_Occupation)
      .Text(L"L2")
      .Text(ToDate(from, true))
      .Text(ToDate(to, true))
      .Text(L"RTK")
      .Pdop(pdop)
      .End();
}

void ParcelWriterC::WriteGpsBaseline(const PointT& point, const BaselineT& baseline, double pdop, float antennaHeight) {
  RecordC(m_file, R_Observation)
      .Text(point.name)
      .Numbers(baseline.vector, 3)
      .Numbers(baseline.covariance, 9)
      .Pdop(pdop)
      .Number(antennaHeight, 3)
      .Text(point.code)
      .End();
}

// ---------------------------------------------------------------- hidden points

void ParcelWriterC::WriteAlignment(const PointT& a, const PointT& b, double angle) {
  RecordC(m_file, R_Alignment).Text(a.name).Text(b.name).Number(ToGon(angle), 0).Text(a.code).End();
}
void ParcelWriterC::WriteOffset(const PointT& point, double along, double across) {
  RecordC(m_file, R_Offset).Text(point.name).Number(along, 3).Number(across, 3).Text(point.code).End();
}

void ParcelWriterC::WriteChainageOffset(const PointT& a, const PointT& b, const PointT& hidden, double chainage,
                                        double offset) {
  WriteAlignment(a, b, 0);
  WriteOffset(hidden, chainage, offset);
}

void ParcelWriterC::WriteDoubleDistance(const PointT& a, const PointT& b, const PointT& hidden, double distanceA,
                                        double distanceB, double angle) {
  WriteAlignment(a, b, angle);
  WriteOffset(hidden, distanceA, 0);
  WriteAlignment(b, hidden, 0);
  WriteOffset(hidden, distanceB, 0);
}

void ParcelWriterC::WriteLevelling(const PointT& reference, const PointT& hidden, double reading) {
  RecordC(m_file, R_Alignment).Text(reference.name).Number(0, 2).Text(reference.code).End();
  RecordC(m_file, R_Offset).Text(hidden.name).Number(reading, 2).Text(hidden.code).End();
}
}
