#include "base/Zeta.h"
#include "brannlib/files/IO_StreamWriter.h"
#include "files/VIZ_ExchangeFiles.h"
#include "files/VIZ_PointCodes.h"
#include "geometry/Cvt.h"
#include "geometry/Mat.h"
#include "job/Filters.h"
#include "model/VIZ_NationalGrid.h"

namespace VIZ {
namespace {
using PositionT = SDI::PositionC;

// Every baseline begins there: its place in the national grid, and earth-centred.
constexpr const wchar_t* REFERENCE = L"RTCM0000";
constexpr std::array REFERENCE_GRID{155000.0, 463000.0, 0.0}, REFERENCE_XYZ{3904046.064, 368161.3117, 5013449.019};

StringC FormatTime(double mjd) {
  int year, month, day, hour, minute;
  double second;
  ZETA::MjdToCalendar(mjd, year, month, day, hour, minute, second);
  return StringC::Formatted(L"%02d/%02d/%02d %02d:%02d:%02d", day, month, year % 100, hour, minute, int(second));
}

bool IsFromSatellites(const ODM::DbTechnicalPointRefC& point) {
  return point.IsValid() && point->GetPosition().GetCRS().GetDatumKind() == SDI::CrsC::GD_WGS84;
}
// Without the geoid a height of the national datum leads nowhere. One that a hidden point or a mean has from the
// satellites comes back unharmed.
bool HasExactHeight(const ODM::DbTechnicalPointRefC& point) {
  if (IsFromSatellites(point) || !IsNationalGridRough()) return true;
  if (point.IsValid() && point->GetCoordinateClass() == PositionT::CC_Averaged) {
    for (const auto& one : point->GetAbstractPoint()->GetTechnicalPoints().Select())
      if (one->GetCoordinateClass() == PositionT::CC_Measured && !HasExactHeight(one)) return false;
    return true;
  }
  ODM::HiddenPointS found;
  return point.IsValid() && ODM::ReadHiddenPoint(point->GetApplication(), found) &&
         (found.aux1.IsNull() || HasExactHeight(found.aux1)) &&  // deleted since
         (found.aux2.IsNull() || HasExactHeight(found.aux2));
}

class GpsFileC {
 public:
  GpsFileC(ODM::DbDatabaseC& job, const StringC& path) : m_codes(job), m_file(path, false) {}

  FileReportS Write(ODM::DbDatabaseC& job) {
    Line("@%%Unit:                m");
    Line("@%%Coordinate type:     Cartesian");
    Line("@%%Reference ellipsoid: WGS 1984");
    ODM::DbTechPointStatusFilterC status(0, ODM::DbTechnicalPointC::TS_Deleted);
    ODM::DbTechPointCoordinateClassFilterC classes(PositionT::CCF_All & ~PositionT::CCF_Reference);
    ODM::DbTechPointSensorFilterC satellites(PositionT::IG_GPS);
    const ODM::DbTechnicalPointFilterListC filters{&status, &classes, &satellites};
    const ODM::DbTechnicalPointSortCriterionC byTime(false, 2);
    std::vector<SightS> sights;
    for (const auto& point : ODM::DbTechnicalPointExtentC(job).Select(&filters, &byTime)) {
      if (PositionT position; Convert(point, position))
        sights.push_back({point, {}, m_codes.Get(point)});
      else
        m_report.leftOut.push_back(point->GetPointId());
    }
    for (const SightS& sight : m_codes.Arrange(sights)) WritePoint(sight);
    m_file.Close();
    return std::move(m_report);
  }

 private:
  template <class... A>
  void Line(const char* pattern, const A&... args) {
    m_file.Format(pattern, args...).WriteNewLine();
  }
  static StringC Place(const StringC& id, const std::array<double, 3>& xyz) {
    return StringC::Formatted(L"%-16s %14.4f %14.4f %14.4f", id, xyz[0], xyz[1], xyz[2]);
  }

  // Earth-centred. False: it cannot be converted, or has no height.
  bool Convert(const ODM::DbTechnicalPointRefC& point, PositionT& position) const {
    position = point->GetPosition();
    if (position.GetNumOfDimensions() < 3 || !HasExactHeight(point)) return false;
    try {
      m_converter.ToWgs84Cartesian(position);
    } catch (const CVT::ErrorC&) {
      return false;
    }
    return true;
  }
  static std::array<double, 3> GetXyz(const PositionT& p) { return {p.GetOrd1(), p.GetOrd2(), p.GetOrd3()}; }

  void WritePoint(const SightS& sight) {
    const auto& [point, measurement, codes] = sight;
    PositionT position;
    Convert(point, position);
    SDI::GPSMeasDataC measured;
    const bool isMeasured = point->GetGpsMeasData(measured);
    const bool isMean = point->GetCoordinateClass() == PositionT::CC_Averaged;  // its measurements have their baselines
    if (isMeasured || (position.GetCoordinateSubClass() == PositionT::CSC_GPS && !isMean))
      WriteBaseline(point, position, measured);
    else if (position.GetCoordinateSubClass() == PositionT::CSC_GPS_HiddenPoint)
      WriteHiddenPoint(point, position);

    Line("@#%s", Place(point->GetPointId(), GetXyz(position)));
    Line("@1%-20.19s", codes.classCode);
    Line("@2%-20.19s", codes.description);
    Line("@3%-20.19s", codes.group);
    Line("@A%-20.19s", codes.lineCode);
  }

  void WriteBaseline(const ODM::DbTechnicalPointRefC& point, const PositionT& position,
                     const SDI::GPSMeasDataC& measured) {
    const auto xyz = GetXyz(position);
    const StringC id = point->GetPointId();
    const auto& q = position.GetQuality().GetCovariance();
    const StringC quality = StringC::Formatted(L"           %10.8f %10.8f %10.8f %10.8f %10.8f %10.8f %10.8f",
                                               position.GetQuality().GetScale(), q[0], q[1], q[2], q[3], q[4], q[5]);
    double antennaHeight = 0;
    measured.GetAntennaHeight(antennaHeight);
    Line("@#%s             12", Place(id, xyz));
    Line("@&%s", quality);
    Line("@#%s         REF 35", Place(REFERENCE, REFERENCE_GRID));
    Line("@+%s", Place(REFERENCE, REFERENCE_XYZ));
    Line("@-%s", Place(id, {xyz[0] - REFERENCE_XYZ[0], xyz[1] - REFERENCE_XYZ[1], xyz[2] - REFERENCE_XYZ[2]}));
    Line("@=%s", quality);
    Line("@:         %8.4f   0.0000", 0.0);
    Line("@;         %8.4f   0.0000", antennaHeight);
    Line("@*         %s", FormatTime(point->GetTime()));
  }

  void WriteHiddenPoint(const ODM::DbTechnicalPointRefC& point, const PositionT& position) {
    using MethodT = ODM::HiddenPointS;
    MethodT found;
    if (ODM::ReadHiddenPoint(point->GetApplication(), found) && found.isGnss) {
      const bool byDistances = found.method == MethodT::TwoDistances;
      Line("@HP %d %s %s", byDistances ? 1 : 2, Place(point->GetPointId(), GetXyz(position)),
           FormatTime(point->GetTime()));
      WriteAuxPoint("A", found.aux1);
      if (byDistances) {
        WriteAuxPoint("B", found.aux2);
        Line("@HPBearA - - - - - - -");
      } else {
        double bearing = found.bearing1 + (found.method == MethodT::BackBearingAndDistance ? M_PI : 0);
        MAT::AdjustAngle(bearing);
        Line("@HPBearA - - - - 0 %.8f 1", bearing);
      }
      Line("@HPBearB - - - - - - -");
      if (byDistances)
        Line("@HPDist1 %.4f %.4f %d", found.distance1, found.distance2, found.location ? 1 : 0);
      else
        Line("@HPDist1 %.4f - -", found.distance1);
    }
    Line("@HPDist2 - - -");
    Line("@HPHgt - -");
    Line("@HPQlty %1.4f %1.4f", std::sqrt(point->GetPosition().GetQuality().GetCovariance()[0]), 0.0);
  }
  void WriteAuxPoint(const char* letter, const ODM::DbTechnicalPointRefC& point) {
    PositionT position;
    const bool isThere = point.IsValid() && Convert(point, position);
    Line("@HPAux%s %s", letter, isThere ? Place(point->GetPointId(), GetXyz(position)) : StringC(L"- - - -"));
  }

  const CVT::ConverterC m_converter;
  const PointCodesC m_codes;
  IO::StreamWriterC m_file;
  FileReportS m_report;
};
}

FileReportS WriteGpsFile(ODM::DbDatabaseC& job, const StringC& path) { return GpsFileC(job, path).Write(job); }
}
