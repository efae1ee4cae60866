#include "remote/WPX_MessageData.h"

#include "base/Clock.h"
#include "base/Zeta.h"
#include "brannlib/files/Encoding.h"
#include "brannlib/files/IO_TextRecord.h"
#include "brannlib/survey/points/ABLEx_PointRecords.h"
#include "schedule/WPX_Time.h"

namespace WPX {
namespace {
using DataT = SDI::TPSMeasDataC;
constexpr std::array EDM_MODES{DataT::EM_None, DataT::EM_Standard, DataT::EM_Fast, DataT::EM_SyncTrack};
constexpr int SECONDS_OF_MINUTE = 60, SECONDS_OF_DAY = 86400;
constexpr double NOT_KNOWN = -1;

std::string ToField(const StringC& text, std::string_view without = ",*") {
  std::string field = text.ToUtf8();
  std::ranges::replace_if(
      field, [&](unsigned char c) { return c < 32 || c == 127 || without.find(char(c)) != std::string_view::npos; },
      '_');
  return field;
}

double OrUnknown(double value) { return std::isnan(value) ? NOT_KNOWN : value; }

// Takes one value after the other. A single bad one spoils them all.
class FieldReaderC {
 public:
  explicit FieldReaderC(const Message::FieldsT& fields) : m_fields(fields) {}

  StringC Text() {
    const std::string field = Take();
    m_isGood &= !field.empty() && IO::IsUtf8(field);
    return StringC::FromUtf8(field);
  }
  int Integer(int least = std::numeric_limits<int>::min(), int most = std::numeric_limits<int>::max()) {
    int value = 0;
    m_isGood &= ToInteger(Take(), value) && value >= least && value <= most;
    return value;
  }
  bool Flag() { return Integer() != 0; }
  double Number(double most = std::numeric_limits<double>::max()) {
    double value = 0;
    m_isGood &= IO::ToNumber(Take(), value) && value <= most;
    return value;
  }
  bool IsGood() const { return m_isGood; }

 private:
  std::string Take() {
    if (m_next < m_fields.size()) return m_fields[m_next++];
    m_isGood = false;
    return {};
  }
  const Message::FieldsT& m_fields;
  size_t m_next = 0;
  bool m_isGood = true;
};

void TakeErrorTimeout(PositionSet& set, int seconds) {
  set.ShowMeasErrors = seconds > 0;
  if (seconds > 0) set.MeasErrorTimeout = seconds;
}
int GetErrorTimeout(const PositionSet& set) { return set.ShowMeasErrors ? set.MeasErrorTimeout : -1; }
}

bool ToInteger(const std::string& field, int& value) {
  int64_t number = 0;
  if (!IO::ToInteger(field, number) || !std::in_range<int>(number)) return false;
  value = int(number);
  return true;
}

// ---- From the peer

SetDefinition<MonitoringSet> UnpackMonitoringSet(const Message::FieldsT& fields) {
  constexpr double smallestLimit = 0.0001, greatestLimit = 10'000;
  constexpr int poorestVisibility = 9;  // instruments number them
  FieldReaderC in(fields);
  auto set = std::make_shared<MonitoringSet>();
  set->Name = in.Text();
  const int count = in.Integer(1);
  set->UseTwoFaces = in.Flag();
  set->StoreMeasPoint = in.Flag();
  TakeErrorTimeout(*set, in.Integer());
  set->PositToLast = in.Flag();
  const double blunder = in.Number(greatestLimit);
  set->UseBlunder = blunder > smallestLimit;
  if (set->UseBlunder) set->Blunder = float(blunder);
  set->AsSolid = in.Flag();
  set->MeasConfig.SetATRVisibility(in.Integer(0, poorestVisibility));
  // Without a distance there is no place: any other code leaves the usual mode.
  if (const auto mode = size_t(in.Integer()); mode > 0 && mode < EDM_MODES.size())
    set->MeasConfig.SetEDMMode(EDM_MODES[mode]);
  const int pause = in.Integer();
  set->SleepOn = pause > 0;
  if (set->SleepOn) set->SleepSeconds = pause;
  set->DfltReflector = in.Text();
  if (!in.IsGood()) return {};
  return {std::move(set), count};
}

SetDefinition<ResectionSet> UnpackResectionSet(const Message::FieldsT& fields) {
  constexpr size_t fieldCount = 13;
  FieldReaderC in(fields);
  auto set = std::make_shared<ResectionSet>();
  set->Name = in.Text();
  const int count = in.Integer(1);
  set->UseTwoFaces = in.Flag();
  set->StoreMeasPoint = in.Flag();
  TakeErrorTimeout(*set, in.Integer());
  const int interval = in.Integer(0);
  set->ScheduleMethod = interval > 0 ? MinutesToFixTime(interval / SECONDS_OF_MINUTE) : 0;
  set->SchRecurrenceCfg.clear();
  set->CQ_On = in.Flag();
  set->TolOri = in.Number();
  set->TolPos = in.Number();
  set->TolHeight = in.Number();
  set->MinReflectors = in.Integer(1);
  set->Method = in.Integer(ResectionSet::RM_All);
  set->CalcScale = in.Flag();
  if (!in.IsGood() || fields.size() != fieldCount || set->Method > ResectionSet::RM_Orientation) return {};
  return {std::move(set), count};
}

PositionPtr UnpackPosition(const Message::FieldsT& fields, StringC& reflector) {
  constexpr size_t fieldCount = 5;
  FieldReaderC in(fields);
  auto position = std::make_shared<Position>();
  position->Name = in.Text();
  position->Design.x = in.Number();
  position->Design.y = in.Number();
  position->Design.z = in.Number();
  position->Last = position->Design;
  reflector = in.Text();
  const bool fits = position->Name.GetLength() <= TPI::InstrumentSetupC::MAX_POINT_ID_SIZE &&
                    ABLEx::IsPossible(GMP::ToPosition(position->Design.ToGMP()));
  return in.IsGood() && fits && fields.size() == fieldCount ? position : nullptr;
}

// ---- To the peer

std::string PackMonitoringSet(const MonitoringSet& set) {
  const auto mode = std::ranges::find(EDM_MODES, set.MeasConfig.GetEDMMode());
  return StrFormatA("%s,%d,%d,%d,%d,%d,%.3f,%d,%d,%d,%d,%s", ToField(set.Name), set.Positions.size(), set.UseTwoFaces,
                    set.StoreMeasPoint, GetErrorTimeout(set), set.PositToLast, set.UseBlunder ? set.Blunder : 0.0f,
                    set.PositToLast && set.AsSolid, set.MeasConfig.GetATRVisibility(),
                    mode == EDM_MODES.end() ? 0 : mode - EDM_MODES.begin(), set.SleepOn ? set.SleepSeconds : 0,
                    ToField(set.DfltReflector));
}

int GetSetupInterval(const ResectionSet& set) {
  if (set.ScheduleMethod == 0) return 0;
  const int recurrence = ParseFixId(set.SchRecurrenceCfg);
  const int fixTime = set.ScheduleMethod != Time::FT_Scheduled ? set.ScheduleMethod
                      : recurrence > 0                         ? recurrence
                                                               : int(Time::FT_Day);
  return int(std::lround(TimeRangeToDays(fixTime) * SECONDS_OF_DAY));
}

std::string PackResectionSet(const ResectionSet& set) {
  return StrFormatA("%s,%d,%d,%d,%d,%d,%d,%.4f,%.3f,%.3f,%d,%d,%d", ToField(set.Name), set.Positions.size(),
                    set.UseTwoFaces, set.StoreMeasPoint, GetErrorTimeout(set), GetSetupInterval(set), set.CQ_On,
                    set.TolOri, set.TolPos, set.TolHeight, set.MinReflectors, set.Method, set.CalcScale);
}

std::string PackMeasuringState(const StringC& setName, int engineState, int kind) {
  return StrFormatA("%s,%d,%d", ToField(setName), engineState, kind);
}

std::string MakeTimeStamp() {
  int year, month, day, hour, minute;
  double second;
  ZETA::MjdToCalendar(BSS::ClockC::Instance().Now(), year, month, day, hour, minute, second);
  return StrFormatA("%2d%02d%02d%02d%02d%02d", year % 100, month, day, hour, minute, int(second));
}

std::string PackMeasureResult(const PositionMeasReport& report) {
  const std::string name = ToField(report.Name), instrument = ToField(report.Instrument);
  if (report.Status != MS_Measured && report.Status != MS_Blunder)
    return StrFormatA("%s,%02d,0,0,0,0,0,0,%s,%s", name, report.Status, MakeTimeStamp(), instrument);
  return StrFormatA("%s,%02d,%.4f,%.4f,%.4f,%.8f,%.8f,%.4f,%s,%s", name, report.Status, report.Place.x, report.Place.y,
                    OrUnknown(report.Place.z), report.Hz, report.V, report.SlopeDist, MakeTimeStamp(), instrument);
}

std::string PackResectionResult(const ResectionReport& report) {
  return StrFormatA("%d,%s,%.8f,%.4f,%.4f,%.4f,%u,%.8f,%.5f,%.5f,%.5f,%.12f", report.Result, ToField(report.StationId),
                    report.Orientation, OrUnknown(report.Station.x), OrUnknown(report.Station.y),
                    OrUnknown(report.Station.z), report.Quality, OrUnknown(report.OrientationSigma),
                    OrUnknown(report.Sigma.x), OrUnknown(report.Sigma.y), OrUnknown(report.Sigma.z), report.Scale);
}

std::string PackResectionResidual(const ResidualReport& report) {
  const double values[] = {report.Hz, report.Distance, report.East, report.North, report.Height};
  constexpr unsigned firstMissing = 4;
  unsigned flags = report.IsOutlier ? 1 : 0;
  for (size_t i = 0; i < std::size(values); ++i)
    if (std::isnan(values[i])) flags |= firstMissing << i;
  return StrFormatA("%u,%s,%.8f,%.4f,%.4f,%.4f,%.4f", flags, ToField(report.Name), OrUnknown(values[0]),
                    OrUnknown(values[1]), OrUnknown(values[2]), OrUnknown(values[3]), OrUnknown(values[4]));
}

std::string PackModalDialog(const GUIEx::MessageAutocloser::MessageData& box) {
  StringC text = box.Text;
  text.Replace(L"\r", L"");
  text.Replace(L"\n", L"\\");
  std::string keys;
  for (const StringC& caption : box.Texts) keys += (keys.empty() ? "" : ",") + ToField(caption);
  return StrFormatA("%d,%d,%d,%s,%u,\"%s\",%s", box.Id, box.Nr, box.Type, MakeTimeStamp(), box.Keys.to_ulong(),
                    ToField(text, "\"*"), keys);
}

std::string PackModalDialogClosed(const GUIEx::MessageAutocloser::MessageData& box) {
  const unsigned long key = box.Pressed < int(box.Keys.size()) ? 1ul << box.Pressed : 0;
  return StrFormatA("%d,%d,%d,%s,%u", box.Id, box.Nr, box.Type, MakeTimeStamp(), key);
}

std::string PackReflectorNames() {
  TPI::MeasConfigC config;
  std::string names;
  if (!config.Get()) return names;
  for (const TPI::ReflectorC& reflector : config.GetReflectors())
    names += (names.empty() ? "" : ",") + ToField(reflector.GetName());
  return names;
}
}
