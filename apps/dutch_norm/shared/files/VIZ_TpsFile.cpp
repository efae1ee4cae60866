#include "base/Clock.h"
#include "base/Zeta.h"
#include "brannlib/files/IO_StreamWriter.h"
#include "brannlib/jobs/ODMEx_SightedPoint.h"
#include "files/VIZ_ExchangeFiles.h"
#include "files/VIZ_PointCodes.h"
#include "files/VIZ_Relations.h"
#include "geometry/Cvt.h"
#include "geometry/Mat.h"
#include "job/Filters.h"
#include "job/Measurement.h"
#include "job/VIZ_QvbCodesHelper.h"

namespace VIZ {
ODM::DbTechnicalPointRefC GeometricalRelationsAccessorC::GetPoint(int number) const {
  ODM::DbVariantC point;
  ReadValue(("Point" + std::to_string(number)).c_str(), point);
  return point.GetTechPointRef();
}

namespace {
using DataT = SDI::TPSMeasDataC;
constexpr size_t RECORD_LENGTH = 64, ID_LENGTH = 8;

bool IsUsable(const ODM::DbTechnicalPointRefC& point) {
  return point.IsValid() && point->GetAbstractPoint().IsValid() &&
         !(point->GetStatus() & ODM::DbTechnicalPointC::TS_Deleted);
}
bool IsOfSetup(const ODM::DbTPSMeasurementC& sight) { return sight.GetMeasKind() == ODMEx::MK_Orientation; }
int64_t ToMillimetres(double metres) { return std::llround(metres * 1000); }
// Empty columns: there is no such value, or it needs more of them.
StringC ToColumns(double metres) {
  constexpr int width = 9;
  const StringC text = std::isfinite(metres) ? StringC::Formatted(L"%9d", ToMillimetres(metres)) : StringC();
  return text.GetLength() == width ? text : StringC(std::wstring(width, L' '));
}

// The id of each point in the file, the same in all of its records. Of a longer one the beginning stands there when no
// other point begins so, else its end, else a number.
class ShortIdsC {
 public:
  explicit ShortIdsC(ODM::DbDatabaseC& job) {
    for (const auto& point : ODM::DbAbstractPointExtentC(job).Select()) {
      const StringC id = point->GetPointId();
      const std::string text = Spell(id);
      ++m_beginnings[text.substr(0, ID_LENGTH)];
      if (Fits(id, text)) m_taken.insert(text);
    }
  }
  const std::string& Get(const StringC& id) {
    const auto [entry, isNew] = m_ids.try_emplace(id, Spell(id));
    std::string& text = entry->second;
    if (!isNew || Fits(id, text)) return text;
    const std::string whole = text, beginning = whole.substr(0, ID_LENGTH);
    text = beginning;
    if (m_beginnings[beginning] == 1 && m_taken.insert(text).second) return text;
    text = whole.substr(whole.size() - beginning.size());
    for (int number = 1; !m_taken.insert(text).second; ++number) {
      const std::string end = "~" + std::to_string(number);
      text = whole.substr(0, ID_LENGTH - end.size()) + end;
    }
    m_renamed.push_back(id + L" = " + StringC(text));
    return text;
  }
  std::vector<StringC> TakeRenamed() { return std::move(m_renamed); }

 private:
  static std::string Spell(const StringC& id) {
    std::string text = id.ToAscii();
    std::replace(text.begin(), text.end(), ' ', '_');
    return text;
  }
  static bool Fits(const StringC& id, const std::string& text) {
    return text.size() <= ID_LENGTH && StringC(text) == id;
  }
  std::map<std::string, int> m_beginnings;
  std::set<std::string> m_taken;
  std::unordered_map<StringC, std::string> m_ids;
  std::vector<StringC> m_renamed;
};

class TpsFileC {
 public:
  TpsFileC(ODM::DbDatabaseC& job, const StringC& path) : m_job(job), m_ids(job), m_codes(job), m_file(path, false) {}

  FileReportS Write(const ConfigModelC& owner) {
    WriteHeader();
    m_file.Format("020102150201%10d%10d%10d%10d%10d01", 0, 0, 1, 0, 1).WriteNewLine();
    m_file.Format("07N%-59.59s00", owner.OwnerName).WriteNewLine();
    m_file.Format("07A%-27.27s%-22.22sP%-9.9s00", owner.OwnerStreet, owner.OwnerHouseNumber, owner.OwnerPostcode)
        .WriteNewLine();
    m_file.Format("07W%-59.59s01", owner.OwnerTown).WriteNewLine();
    WriteStations();
    WriteRelations();
    m_file.Format("99%62s", "").WriteNewLine();
    m_file.Close();
    m_report.renamed = m_ids.TakeRenamed();
    return std::move(m_report);
  }

 private:
  // A value that has no room makes the record longer.
  bool Put(const StringC& record) {
    if (record.GetLength() != int(RECORD_LENGTH)) return false;
    m_file.WriteString(record).WriteNewLine();
    return true;
  }

  void WriteHeader() {
    ODM::DbTPSInstrumentSetupIteratorC setups;
    ODM::DbTPSInstrumentSetupExtentC(m_job).Select(setups);
    const auto instrument = setups.Last() ? setups.GetCurrent()->GetInstrument() : ODM::DbInstrumentRefC();
    const StringC serial = instrument.IsValid() ? instrument->GetData().GetSerialNumber() : StringC();
    StringC name = m_job.GetJob()->GetName();
    if (name.GetLength() > int(ID_LENGTH)) name = name.Left(int(ID_LENGTH) - 2) + L"~1";
    int year, month, day, hour, minute;
    double second;
    ZETA::MjdToCalendar(BSS::ClockC::Instance().Now(), year, month, day, hour, minute, second);
    m_file
        .Format("011%-11.11sN%13s%02d%02d%02d 1 1   %-12s%9s01", serial, "", day, month, year % 100,
                name + TPS_FILE_SUFFIX, "")
        .WriteNewLine();
  }

  void WriteStations() {
    std::vector<SightS> sights;
    std::map<uint32_t, std::vector<SightS>> backsights;  // by station, which has them wherever it begins again
    for (const auto& measurement : ODM::DbTPSMeasurementExtentC(m_job).Select()) {
      const auto result = measurement->GetResultTechPoint(), point = ODMEx::GetSightedPoint(*measurement);
      if (!IsUsable(point) || (result.IsValid() && !IsUsable(result))) continue;
      const auto setup = measurement->GetInstrumentSetup();
      if (!setup.IsValid()) continue;  // for a station that nobody accepted
      sights.push_back({point, measurement, m_codes.Get(point, IsOfSetup(*measurement))});
      if (IsOfSetup(*measurement)) backsights[setup.GetUniqueId()].push_back(sights.back());
    }
    uint32_t station = 0;
    bool hasStation = false;
    const auto write = [&](const SightS& sight) {
      if (!hasStation || !TakeObservation(sight)) LeaveOut(sight.point->GetPointId());
    };
    for (const SightS& sight : m_codes.Arrange(sights)) {
      const auto setup = sight.measurement->GetInstrumentSetup();
      if (setup.GetUniqueId() != station) {
        station = setup.GetUniqueId();
        EndStation();
        hasStation = WriteStation(*setup);
        std::ranges::for_each(backsights[station], write);
      }
      if (!IsOfSetup(*sight.measurement)) write(sight);
    }
    EndStation();
  }

  bool WriteStation(const ODM::DbTPSInstrumentSetupC& setup) {
    const SDI::TPSSetupDataC& data = setup.GetSetupData();
    const auto point = setup.GetStationPoint();
    SDI::PositionC place = data.GetStationPosition(), corrected;  // since it was set up
    if (IsUsable(point) && CVT::TryToLocalGrid(point->GetPosition(), corrected) &&
        corrected.GetNumOfDimensions() >= place.GetNumOfDimensions())
      place = corrected;
    const bool isGiven =
        data.GetSetupMethod() == DataSetupT::SM_LocalCoordinates || data.GetSetupMethod() == DataSetupT::SM_System;
    const auto toColumns = [&place](int dimensions, double metres) {
      return ToColumns(place.GetNumOfDimensions() >= dimensions ? metres : NAN);
    };
    StringC east = toColumns(2, place.GetOrd2()), north = toColumns(2, place.GetOrd1());
    const StringC blank = ToColumns(NAN);
    const bool isOfLevelling = place.GetCoordinateClass() == SDI::PositionC::CC_Adjusted && place.GetOrd1() == 0;
    const bool isPlaced = !(east == blank || north == blank || isOfLevelling);  // those lie on a map of their own
    if (!isPlaced) east = north = blank;
    const bool isWritten = IsUsable(point) && Put(StringC::Formatted(L"90N%s%sH%9dX%sY%sZ%s00", isGiven ? L"B" : L"V",
                                                                     DescribePoint(point, m_codes.Get(point, true)),
                                                                     ToMillimetres(data.GetInstrumentHeight()), east,
                                                                     north, toColumns(3, place.GetOrd3())));
    if (isWritten && !isPlaced) m_report.notPlaced.push_back(data.GetStationId());
    if (!isWritten) LeaveOut(data.GetStationId());
    return isWritten;
  }

  // Id, class code and line code, as stations and observations have them.
  StringC DescribePoint(const ODM::DbTechnicalPointRefC& point, const PointCodesS& codes) {
    const bool isOwn = codes.group == VIZ_CODEGROUP_NAME;
    const int lineCode = isOwn ? codes.GetLineCode() : 0;
    return StringC::Formatted(L"%-8sM%-6.3s%1d  ", m_ids.Get(point->GetPointId()), isOwn ? codes.classCode : StringC(),
                              lineCode >= 0 && lineCode <= 9 ? lineCode : 0);
  }

  static int64_t ToCircle(double rad) {  // 0.0001 gon
    constexpr int64_t circle = 4000000;
    const int64_t angle = std::llround(rad * circle / (2 * M_PI)) % circle;
    return angle < 0 ? angle + circle : angle;
  }

  // It waits for the next one: the last of a station has another end.
  bool TakeObservation(const SightS& sight) {
    const auto& [point, measurement, codes] = sight;
    DataT data = measurement->GetMeasData();
    if (!data.IsHorizontalAngleValid() || !data.IsVerticalAngleValid()) return false;
    StringC offset(L"      ");
    const auto describe = [&offset](double metres, const wchar_t* above, const wchar_t* below) {
      if (metres != 0)
        offset = StringC::Formatted(L"%s%5d", metres > 0 ? above : below, ToMillimetres(std::abs(metres)));
      return metres != 0;
    };
    if (data.GetValidFlags() & DataT::V_Offsets &&
        (describe(data.GetOffsetLength(), L"+", L"-") || describe(data.GetOffsetRight(), L"R", L"L") ||
         describe(data.GetOffsetUp(), L"B", L"O"))) {
      DataT centred;
      if (MAT::ReduceToCentre(centred, data) == MAT::MAT_NoSolution) return false;
      data = centred;
    }
    constexpr double shortest = 0.001;
    const bool hasDistance = data.IsSlopeDistValid() && std::abs(data.GetSlopeDist()) > shortest;
    const StringC distance =
        hasDistance ? StringC::Formatted(L"%9d", ToMillimetres(data.GetSlopeDist())) : StringC(std::wstring(9, L' '));
    const bool hasForeignCode = !codes.classCode.IsEmpty() && codes.group != VIZ_CODEGROUP_NAME;
    const bool isOrientation = IsOfSetup(*measurement) && !hasForeignCode;
    const StringC record =
        StringC::Formatted(L"91N%s%sH0%8dV%9dA%sE%s%3d", isOrientation ? L"O" : L"D", DescribePoint(point, codes),
                           ToCircle(data.GetHzAngle()), ToCircle(data.GetVAngle()), distance, offset,
                           std::llround(data.GetReflectorHeight() * 100));
    if (record.GetLength() != int(RECORD_LENGTH) - 2) return false;
    if (!m_observation.IsEmpty()) Put(m_observation + L"00");
    m_observation = record;
    return true;
  }
  void EndStation() {
    if (!m_observation.IsEmpty()) Put(m_observation + L"01");
    m_observation.Empty();
  }

  void WriteRelations() {
    constexpr int standsAlone = 2;
    ODM::DbGenericResultNameFilterC named(GeometricalRelationsAccessorC::RECORD_NAME, standsAlone);
    const ODM::DbGenericResultFilterListC filters{&named};
    for (const auto& relation : ODM::DbGenericResultExtentC(m_job).Select(&filters)) {
      if (IsUsable(relation->GetTechnicalPoint()) && !WriteRelation(*relation))
        LeaveOut(StringC(relation->GetTypeName()) + L" " + relation->GetTechnicalPoint()->GetPointId());
    }
  }

  bool WriteRelation(ODM::DbGenericResultC& record) {
    GeometricalRelationsAccessorC relation;
    relation.Attach(&record);
    const auto application = record.GetApplication();
    std::array<std::string, 3> id;
    for (int i = 0; i < 3; ++i) {
      const auto point = relation.GetPoint(i + 1);
      if (!IsUsable(point)) return false;
      id[size_t(i)] = m_ids.Get(point->GetPointId());
    }
    if (application.IsNull()) return false;
    const StringC kind = application->GetName();
    const auto put = [this](const StringC& first, const StringC& second) {
      return second.GetLength() == int(RECORD_LENGTH) && Put(first) && Put(second);
    };
    if (kind == L"GMR-Orthogonal")
      return put(StringC::Formatted(L"94B%-9sN%-9s%40s00", id[1], id[0], ""),
                 StringC::Formatted(L"94N%-9sA2%48s01", id[2], ""));
    const bool isOnLine = kind == L"GMR-Colinear";
    const double metres = isOnLine ? relation.GetDistErr() : relation.GetDefOffset();
    if ((!isOnLine && kind != L"GMR-DistPntLine") || !std::isfinite(metres)) return false;
    if (isOnLine)
      return put(StringC::Formatted(L"94B%-9sN%-9s%40s00", id[1], id[2], ""),
                 StringC::Formatted(L"94N%-9sA1%8d%40s01", id[0], ToMillimetres(metres), ""));
    return put(StringC::Formatted(L"92B%-9sE%-9s%40s00", id[1], id[2], ""),
               StringC::Formatted(L"92N%-9sL%9d%41s0", id[0], ToMillimetres(metres), ""));
  }

  void LeaveOut(const StringC& what) {
    if (!what.IsEmpty()) m_report.leftOut.push_back(what);  // measured without a station: it has no name
  }

  using DataSetupT = SDI::TPSSetupDataC;
  ODM::DbDatabaseC& m_job;
  ShortIdsC m_ids;
  const PointCodesC m_codes;
  IO::StreamWriterC m_file;
  StringC m_observation;
  FileReportS m_report;
};
}

FileReportS WriteTpsFile(ODM::DbDatabaseC& job, const ConfigModelC& owner, const StringC& path) {
  return TpsFileC(job, path).Write(owner);
}
}
