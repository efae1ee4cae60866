#pragma once
#include "gui/Model.h"
#include "measure/Sensor.h"
#include "results/ATH_Output.h"

namespace ATH {
constexpr double NO_MARK = -9999999.9999999;
bool IsMark(double);  // not NO_MARK

// Cut, never rounded up: 8.4567 with two decimals is 8.45. What lies less than a micrometre below the next step counts
// as that step: 4.35 stays 4.35, however often it is cut.
double TruncateMark(double value, int decimals);

// The length on the ground of a metre in the grid. Marks are what a tape would measure.
double GetGroundScale();

// One event: the mark that is being measured, the one sent last, and the results log.
class AppModelC : public GUI::ModelC {
 public:
  // 0 to 5; GetSubject sends (0, state).
  enum StateT { MS_Measuring, MS_NoMark, MS_Ready, MS_Valid /* being sent */, MS_Foul /* being sent */, MS_Sent };

  struct MarkData {
    StringC Athlete;
    double Time = -1;       // local
    double Mark = NO_MARK;  // metres; a foul is negative
    bool IsEmpty() const { return Athlete.IsEmpty() || !(Time > 0); }
    bool operator==(const MarkData&) const = default;
  };

  AppModelC(AppConfigModelC*, int event);
  AppConfigModelC& GetConfig() const { return *m_config; }
  int GetEvent() const { return m_event; }
  StringC GetEventName() const;  // English: the log has it in every language
  int GetDecimals() const { return m_config->GetEventConfig(m_event).Decimals; }

  // The setup of the event was measured or taken over since its menu was opened.
  bool IsFoulMeasured() const { return m_isFoulMeasured; }
  void SetFoulMeasured(bool);
  void KeepStation();    // of the first point of the setup
  bool HasNewStation();  // since then, or since it was asked last

  // ---- The mark

  // Metres on the ground, to four decimals. NO_MARK: the event is not set up.
  virtual double ComputeMark(const GMPEx::Point&) const { return NO_MARK; }
  void ResetMeasurement();  // forgets both marks
  StateT GetState() const { return m_state; }
  void SetState(StateT);
  void SetMark(const StringC& athlete, double time, double mark, const GMPEx::Point& place);
  void SetAthlete(const StringC& id) { m_current.Athlete = id; }
  const MarkData& GetCurrentMark() const { return m_current; }
  const MarkData& GetSavedMark() const { return m_saved; }  // that was sent last
  const MarkData& GetShownMark() const { return m_state == MS_Sent ? m_saved : m_current; }
  const GMPEx::Point& GetPlace() const { return m_place; }
  void StoreCurrentMark();  // it was sent
  void RestoreSavedMark();  // to send it again
  bool SendMark();          // the current one, to the centimetre. True as well when sending is switched off

  // ---- The results log. False: it could not be written; true as well when it is switched off

  bool LogMark();  // the current one. The same mark is not logged twice in the same file
  bool Log(const std::string& lines) const;
  std::vector<MarkData> LoadMarks() const;  // of this event, the newest first. A foul is -1

 private:
  AppConfigModelC* m_config;
  int m_event;
  bool m_isFoulMeasured = false;
  std::optional<TPI::InstrumentSetupC> m_station;
  StateT m_state = MS_Measuring;
  MarkData m_current, m_saved, m_logged;
  StringC m_logOfMark;  // that m_logged stands in; empty: the log was off
  GMPEx::Point m_place, m_savedPlace;
  ComAdapter m_output;
};

std::string GetTimeText(double time);
std::string GetTimeText();  // now
// "Point 1:" with its coordinates, as the log shows measured points.
std::string GetPlaceText(const std::string& name, const GMPEx::Point&, bool withHeight = false);

enum SortT { SORT_Time = 1 /* the newest first */, SORT_Mark /* the best first, fouls last */, SORT_Athlete };
void SortMarks(std::vector<AppModelC::MarkData>&, int order);
// The best valid mark of each athlete, the best first.
std::vector<AppModelC::MarkData> GetRanking(std::vector<AppModelC::MarkData>);
}
