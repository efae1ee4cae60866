#pragma once
#include <unordered_map>

#include "brannlib/run/GUIEx_Progress.h"
#include "schedule/WPX_Time.h"
#include "sets/WPX_Sets.h"

namespace WPX {
// A prism in one cycle. Times are local, as the job has them.
struct Measurement {
  double Time;
  GMPEx::Point Place;
  uint32_t PointId;    // of the job's record
  int SetNumber;       // of the cycle in its run
  int Cycle = 0;       // among those that were read, from 0
  double SetBack = 0;  // days by which the clock was set back since

  double GetTimeByNewClock() const { return Time - SetBack; }
};

// A prism in the cycle that a run has just ended.
struct PlaceInCycle {
  PositionPtr Prism;
  Measurement Measured;
};

struct Cycle {
  ODM::DbApplicationRefC Application;
  double Start, End;
  int SetNumber;
};

// The finished cycles of one set, oldest first. Cycles that were cut off and blunders are left out.
class MeasurementsReader {
 public:
  // The cycles that ended in that time, and those before it that they are compared with. period: of the moving
  // reference, a Time::FixTime. False: cancelled, or an error in the log.
  bool Load(const MonitoringSet&, int period, TimeRange local, GUIEx::ProgressI* = nullptr);
  // So much of the past as a run needs.
  bool LoadReferences(const MonitoringSet&);
  // Before each cycle. Days by which the clock was set back since the last call: this past has moved with it.
  double FollowClock();
  // A cycle that has just ended. A running set knows its past also when the job took none of it; without a moving
  // reference only the last cycle.
  void Append(std::span<const PlaceInCycle>);

  const std::vector<Cycle>& GetCycles() const { return m_cycles; }
  const std::vector<Measurement>& GetMeasurements(const Position&) const;  // of the set that was loaded
  const Measurement* FindMeasurement(const Position&, int cycle) const;    // null: it was not seen then

  // What a measurement is compared with: the one that lies next to a period before it, and at least about half a
  // period. After a gap that is the last one before it, and as long as none is that old the first one. Null, and always
  // without a period: the design place.
  const Measurement* FindReference(const Position&, const Measurement&) const;
  // The same for two prisms that were measured in one cycle: both as they were in one cycle. Nulls: none has both.
  using EndsT = std::pair<const Measurement*, const Measurement*>;
  EndsT FindReferences(const Position&, const Measurement&, const Position& other, const Measurement& ofOther) const;

 private:
  void ReadPoints(const PositionCollection&);  // of the last cycle
  void SetBack(double days);                   // the clock, since all that is there
  int m_period = Time::FT_Auto;
  double m_clockZero = 0;  // local time when nothing had passed yet
  std::vector<Cycle> m_cycles;
  std::unordered_map<const Position*, std::vector<Measurement>> m_measurements;
};

// Of the newest finished cycle; 0: there is none.
int GetLastCycleNumber(const PositionSet&, uint32_t afterApplication = 0);
uint32_t GetLastCycleId(const PositionSet&);  // of its application. 0 also when the job cannot be read
// When the first and the last one by the clock ended of the cycles after that application. Start is the greatest number
// when there is none.
TimeRange GetEndsOfCycles(const PositionSet&, uint32_t afterApplication = 0);
}
