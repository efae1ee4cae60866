#include "protocol/TBU_DriverGps.h"

#include "app/SystemState.h"
#include "base/Clock.h"
#include "base/Zeta.h"
#include "brannlib/files/Encoding.h"
#include "geometry/Cvt.h"
#include "measure/Setup.h"

namespace TBU {
namespace {
using ABL::SystemStateC;

StringC GetIsoTime(double utc) {
  constexpr double halfMillisecond = 0.0005 / 86400;
  int year = 0, month = 0, day = 0, hour = 0, minute = 0;
  double second = 0;
  ZETA::MjdToCalendar(utc + halfMillisecond, year, month, day, hour, minute, second);
  return StringC::Formatted(L"%04d-%02d-%02dT%02d:%02d:%02dZ", year, month, day, hour, minute, int(second));
}

const wchar_t* GetSolutionWord(int solution) {
  switch (solution) {
    case 2:
      return L"DC";
    case 3:
      return L"DPU";
    case 4:
    case 11:
      return L"DP";
    default:
      return L"ND";
  }
}

// daysToUtc: what turns the time of the epoch into UTC. Empty: there is no position.
StringC FormatPosition(const SDI::GPSMeasDataC& epoch, const SDI::PositionC& position, DriverGpsC::KindT kind,
                       double daysToUtc) {
  unsigned available = 0, used = 0;
  SDI::PositionC place = position;
  if (!epoch.GetSatInfo(available, used) || position.GetNumOfDimensions() < 3) return {};
  try {
    CVT::ConverterC().ToWgs84Geodetic(place);
  } catch (const CVT::ErrorC&) {
    return {};
  }
  StringC text;
  const auto add = [&text](const wchar_t* format, const auto&... values) {
    text += StringC::Formatted(format, values...);
  };
  if (kind == DriverGpsC::PK_Position) {
    add(L"POSITION=UTC %s;", GetIsoTime(epoch.GetTime() + daysToUtc));
  } else {
    const double start = epoch.GetStartEpoch() + daysToUtc;
    text = kind == DriverGpsC::PK_Occupying ? L"POSITIONVALUES" : L"MEASUREVALUES";
    add(L"=UTC %s,%s;MR 1.0;MC %d;", GetIsoTime(start), GetIsoTime(std::max(start, epoch.GetTime() + daysToUtc)),
        int(epoch.GetEpochCount()));
  }
  add(L"FIX PH;SM %s;DYN S;SYS WGS84;", GetSolutionWord(position.GetSolutionType()));
  double antenna = 0;
  epoch.GetAntennaHeight(antenna);
  const auto degrees = [](double radians) { return ZETA::ConvertAngle(radians, 0, 2); };
  add(L"B %.10f;L %.10f;H %.4f;", degrees(place.GetOrd1()), degrees(place.GetOrd2()), place.GetOrd3() + antenna);
  SDI::PositionC level = place;
  const CVT::ConverterC converter;  // without a geoid the heights of the job differ by their datum alone
  if (converter.GetDefinition().geoid && converter.ToOrthometric(level))
    add(L"UND %.4f;", place.GetOrd3() - level.GetOrd3());

  std::array<double, 5> quality{};  // north, east, plan, height, all
  const SDI::QualityC& q = place.GetQuality();
  q.GetSigma(1, quality[0]);
  q.GetSigma(2, quality[1]);
  q.GetCQ(2, quality[2]);
  q.GetCQ(1, quality[3]);
  q.GetCQ(3, quality[4]);
  add(L"QB %.4f;QL %.4f;QP %.4f;QH %.4f;Q3D %.4f;", quality[0], quality[1], quality[2], quality[3], quality[4]);
  SDI::GPSMeasDataC::DopsT dops{};
  epoch.GetDOPs(dops);
  add(L"HDOP %.2f;VDOP %.2f;TDOP %.2f;PDOP %.2f;GDOP %.2f;", dops.hdop, dops.vdop, dops.tdop, dops.pdop, dops.gdop);
  uint16_t reference = 0;
  uint32_t record = 0;
  if (epoch.GetReference(0, reference, record)) add(L"RSID %u;", unsigned(reference & 0x1FFF));
  add(L"SU %d;SA %d;SEM 10;", int(used), int(available));
  return text;
}
}

DriverGpsC::DriverGpsC(DeskLinkModelC& model) : DriverCommonC("Receiver"), m_model(model) {}

void DriverGpsC::HandleLine(const std::string& line) {
  static const std::map<std::string, const wchar_t*> answers = {
      {"DRIVER", L"DRIVER=VIREO_GNSS"}, {"NAME", L"NAME="},        {"PROPERTIES", L"PROPERTIES=GPS;"},
      {"INSTRUMENT", L"NOTACTIVE"},     {"ANTENNA", L"NOTACTIVE"}, {"REALTIMEDATALINK", L"REALTIMEDATALINK=NO"},
      {"ACTIVE", L"ACTIVE=NO"},         {"MINIMIZE", L"OK"}};
  if (const auto known = answers.find(line); known != answers.end()) {
    SendMessage(known->second);
  } else if (line.starts_with("PARAMETER=")) {
    SendMessage(L"OK");
  } else if (line == "CLOSE" || line == "BRINGTOTOP") {
    SendMessage(L"OK");
    GetSubject().Notify(line == "CLOSE" ? LE_Close : LE_ToFront, SystemStateC::MS_Gps);
  } else if (line.starts_with("POINTINFO=")) {
    OnPointInfo(line.substr(line.find('=') + 1));
  } else {
    static const std::map<std::string, int> requests = {{"POSITION=YES", LE_PositionsOn},
                                                        {"POSITION=NO", LE_PositionsOff},
                                                        {"MEASURE=YES", LE_StartOccupation},
                                                        {"MEASURE=NO", LE_EndOccupation},
                                                        {"SKYPLOT", LE_SkyPlot}};
    if (const auto request = requests.find(line); request != requests.end()) Request(request->second);
  }
}

void DriverGpsC::OnLink(bool isConnected) {
  if (!isConnected) GetSubject().Notify(LE_Lost, SystemStateC::MS_Gps);
}

void DriverGpsC::Request(int event) {
  if (!m_isServed) {
    SendMessage(L"NOTACTIVE");
    return;
  }
  SendMessage(L"OK");
  if (event == LE_SkyPlot) GetSubject().Notify(LE_ToFront, SystemStateC::MS_Gps);
  GetSubject().Notify(event, SystemStateC::MS_Gps);
}

// NAME p1;AH 1.8;AHT x;
void DriverGpsC::OnPointInfo(const std::string& text) {
  const auto pairs = SplitPairs(text);
  if (pairs.size() < 3) return;
  std::optional<double> height;
  if (pairs[1].first == "AH" && !(height = ParseNumber(pairs[1].second))) return;
  if (pairs[0].first == "NAME") m_model.GetGpsSurveyModel()->SetPointId(IO::DecodeText(pairs[0].second));
  if (height) m_model.GetGpsSurveyModel()->SetAntennaHeight(float(*height));
  SendMessage(L"OK");
}

// ---- answers of the screen

void DriverGpsC::SendProperties() {
  StringC properties = L"PROPERTIES=GPS;";
  SDI::GPSMeasDataC epoch = m_model.GetGpsSurveyModel()->GetEpoch();
  uint8_t available = 0, used = 0;
  if (epoch.GetSatInfo(SDI::GPSMeasDataC::GLONASS, available, used)) properties += L"GLONASS;";
  SendMessage(properties);
  const auto record = TBL::STP::CurrentRecordsC::GetReceiver();
  const SDI::InstrumentInfoC receiver = record.IsValid() ? record->GetData() : SDI::InstrumentInfoC();
  StringC serial = receiver.GetSerialNumber();
  if (serial.IsEmpty() || serial == L"1") serial = L"123456";
  SendMessage(L"INSTRUMENT=PRODUCER \"Orrin\";NAME \"" + receiver.GetName() + L"\";SERIAL \"" + serial +
              L"\";VERSION \"\";");
  SendMessage(L"ACTIVE=YES");
}

void DriverGpsC::SendPosition(const SDI::GPSMeasDataC& epoch, const SDI::PositionC& position, KindT kind) {
  const BSS::ClockC& clock = BSS::ClockC::Instance();
  const StringC text = FormatPosition(epoch, position, kind, clock.NowUtc() - clock.Now());
  if (!text.IsEmpty()) SendMessage(text);
}
}
