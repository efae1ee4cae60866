#include "results/ATH_AppModel.h"

#include "base/Clock.h"
#include "base/Zeta.h"
#include "brannlib/files/IO_StreamReader.h"
#include "brannlib/files/IO_StreamWriter.h"

namespace ATH {
namespace {
constexpr int SENT_DECIMALS = 2;
constexpr double FOUL_IN_LOG = -1;

// What stands behind the colon.
StringC GetEntry(const StringC& line) {
  StringC entry = line.Mid(line.Find(L':') + 1);
  entry.Trim();
  return entry;
}
}

bool IsMark(double value) { return std::isfinite(value) && std::abs(value - NO_MARK) > 1e-6; }

double TruncateMark(double value, int decimals) {
  constexpr double tolerance = 1e-6;
  if (!IsMark(value)) return value;
  const double factor = std::pow(10, std::max(decimals, 0));
  return std::trunc((value + std::copysign(tolerance, value)) * factor) / factor;
}

double GetGroundScale() {
  TPI::CorrectionsC now;
  if (!now.Get()) return 1;
  const double ppm = double(now.GetPpmProjection()) + now.GetPpmHeight() + now.GetPpmIndividual();
  return 1 / TPI::CorrectionsC::ConvertPPMToScaleFactor(ppm);
}

AppModelC::AppModelC(AppConfigModelC* config, int event) : m_config(config), m_event(event) {}

StringC AppModelC::GetEventName() const {
  constexpr std::array<const wchar_t*, EV_PoleVault> names = {L"Discus",  L"Hammer",    L"Shot putt",
                                                              L"Javelin", L"Long jump", L"Pole vault"};
  return names.at(size_t(m_event - 1));
}

void AppModelC::SetFoulMeasured(bool measured) {
  m_isFoulMeasured = measured;
  m_station.reset();
  if (measured) KeepStation();
}

void AppModelC::KeepStation() {
  if (!m_station) m_station.emplace().Get();
}

bool AppModelC::HasNewStation() {
  if (!m_station) return false;
  const TPI::InstrumentSetupC former = *m_station;
  m_station->Get();
  return !m_station->IsSameStation(former);
}

void AppModelC::ResetMeasurement() {
  m_current = m_saved = {};
  m_place = {};
  SetState(MS_Measuring);
}

void AppModelC::SetState(StateT state) {
  m_state = state;
  if (state == MS_Valid && IsMark(m_current.Mark)) m_current.Mark = std::abs(m_current.Mark);
  if (state == MS_Foul) {
    m_current.Mark = -std::abs(m_current.Mark);
    if (m_current.Time < 0) m_current.Time = BSS::ClockC::Instance().Now();
  }
  Notify(0, state);
}

void AppModelC::SetMark(const StringC& athlete, double time, double mark, const GMPEx::Point& place) {
  m_current = {athlete, time, mark};
  m_place = place;
}

void AppModelC::StoreCurrentMark() {
  QTN_ASSERT(!m_current.IsEmpty());
  m_saved = std::exchange(m_current, {});
  m_savedPlace = m_place;
}

void AppModelC::RestoreSavedMark() {
  QTN_ASSERT(!m_saved.IsEmpty());
  m_current = m_saved;
  if (IsMark(m_current.Mark)) m_current.Mark = std::abs(m_current.Mark);
  m_place = m_savedPlace;
}

bool AppModelC::SendMark() {
  if (!m_config->IsSending) return true;
  const ResultT result = {.Athlete = m_current.Athlete,
                          .Event = m_event,
                          .IsValid = m_state != MS_Foul,
                          .Mark = TruncateMark(m_current.Mark, SENT_DECIMALS),
                          .Time = m_current.Time,
                          .Place = m_place};
  return m_output.Send(*m_config,
                       m_config->Format == MF_Scoreboard ? GetScoreboardFrame(result) : GetResultSentence(result));
}

// ---- log

std::string GetTimeText(double time) {
  int year = 0, month = 0, day = 0, hour = 0, minute = 0;
  double second = 0;
  ZETA::MjdToCalendar(time, year, month, day, hour, minute, second);
  return StrFormatA("%04d-%02d-%02d %02d:%02d:%02d", year, month, day, hour, minute, int(second));
}
std::string GetTimeText() { return GetTimeText(BSS::ClockC::Instance().Now()); }

std::string GetPlaceText(const std::string& name, const GMPEx::Point& place, bool withHeight) {
  std::string text = name + StrFormatA("\t X = %f \t Y = %f", place.x, place.y);
  return text + (withHeight ? StrFormatA(" \t Z = %f\n", place.z) : " \n");
}

bool AppModelC::Log(const std::string& lines) const {
  if (!m_config->IsLogWritten) return true;
  const StringC path = m_config->GetLogFilePath();
  if (!IO::File::Exists(path) && !IO::File::Create(path)) return false;
  try {
    IO::StreamWriterC log(path, false);  // the lines are UTF-8 already, without a mark
    log.OpenForAppend();
    log.Write(lines.c_str());
    log.Close();
    return true;
  } catch (const IO::IOException&) {
    return false;
  }
}

bool AppModelC::LogMark() {
  if (m_current.IsEmpty()) return false;
  const StringC path = m_config->IsLogWritten ? m_config->GetLogFilePath() : StringC();
  if (m_current == m_logged && path == m_logOfMark) return true;
  const bool isHeight = m_event == EV_PoleVault;
  std::string lines = "\n>> " + GetEventName().ToUtf8() + (isHeight ? " crossbar height" : " distance") + " measure (" +
                      GetTimeText(m_current.Time) + ")\n Athlete ID: " + m_current.Athlete.ToUtf8() +
                      (isHeight ? "\n" : " \n");
  if (!(m_current.Mark > 0))
    lines += " Distance: Foul\n";
  else if (isHeight)
    lines += StrFormatA(" Height: %f\n", m_current.Mark);
  else
    lines += StrFormatA(" Distance: %f \tPoint: \t X = %f\t Y = %f\n", m_current.Mark, m_place.x, m_place.y);
  if (!Log(lines)) return false;
  m_logged = m_current;
  m_logOfMark = path;
  return true;
}

std::vector<AppModelC::MarkData> AppModelC::LoadMarks() const {
  std::vector<MarkData> marks;
  const std::string begin = ">> " + GetEventName().ToUtf8() + " ";
  IO::StreamReaderC log;
  try {
    log.Open(m_config->GetLogFilePath());
    for (StringC line; log.ReadText(line);) {
      const std::string head = line.ToUtf8();
      int year = 0, month = 0, day = 0, hour = 0, minute = 0, second = 0;
      if (!head.starts_with(begin) || std::sscanf(head.c_str(), ">>%*64[A-Za-z ] (%4d-%2d-%2d %2d:%2d:%2d", &year,
                                                  &month, &day, &hour, &minute, &second) != 6)
        continue;
      MarkData mark{{}, ZETA::CalendarToMjd(year, month, day, hour, minute, second), FOUL_IN_LOG};
      if (log.ReadText(line)) mark.Athlete = GetEntry(line);
      if (log.ReadText(line)) std::sscanf(GetEntry(line).ToUtf8().c_str(), "%lf", &mark.Mark);
      // A throw that was sent again, as a foul or for another athlete, counts as it was sent last. A bar is there for
      // all athletes.
      if (m_event != EV_PoleVault && !marks.empty() && marks.back().Time == mark.Time &&
          (marks.back().Athlete == mark.Athlete || marks.back().Mark == mark.Mark))
        marks.pop_back();
      marks.push_back(mark);
    }
  } catch (const IO::IOException&) {  // no log yet, or it ends here
  }
  std::reverse(marks.begin(), marks.end());
  return marks;
}

void SortMarks(std::vector<AppModelC::MarkData>& marks, int order) {
  using MarkT = AppModelC::MarkData;
  const auto isBetter = [](const MarkT& a, const MarkT& b) {
    if (std::max(a.Mark, b.Mark) > 0 && a.Mark != b.Mark) return a.Mark > b.Mark;
    return a.Time < b.Time;
  };
  const auto isBefore = [](const MarkT& a, const MarkT& b) {
    return a.Athlete == b.Athlete ? a.Time < b.Time : a.Athlete < b.Athlete;
  };
  if (order == SORT_Time)
    std::stable_sort(marks.begin(), marks.end(), [](const MarkT& a, const MarkT& b) { return a.Time > b.Time; });
  else if (order == SORT_Mark)
    std::stable_sort(marks.begin(), marks.end(), isBetter);
  else if (order == SORT_Athlete)
    std::stable_sort(marks.begin(), marks.end(), isBefore);
}

std::vector<AppModelC::MarkData> GetRanking(std::vector<AppModelC::MarkData> marks) {
  SortMarks(marks, SORT_Mark);
  std::set<StringC> known;
  std::erase_if(marks, [&](const auto& mark) { return !(mark.Mark > 0) || !known.insert(mark.Athlete).second; });
  return marks;
}
}
