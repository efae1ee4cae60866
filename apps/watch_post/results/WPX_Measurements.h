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
  uint32_t PointId;  // of the job's record
  int SetNumber;     // of the cycle in its run
  int Cycle = 0;     // among those that were read, from 0
};

struct Cycle {
  ODM::DbApplicationRefC Application;
  double Start, End;
  int SetNumber;
};

// The finished cycles of one set, oldest first. Cycles that were cut off and blunders are left out.
class MeasurementsReader {
 public:
  // Of the cycles that ended in that time; null: all. False: cancelled, or an error in the log.
  bool Load(const MonitoringSet&, const TimeRange* local = nullptr, GUIEx::ProgressI* = nullptr);
  // So much of the past as the moving reference of a running set needs.
  bool LoadReferences(const MonitoringSet&);
  // Of a cycle that has just ended. A running set knows its past also when the job took none of it.
  void Append(const StringC& position, const Measurement&);

  const std::vector<Cycle>& GetCycles() const { return m_cycles; }
  const std::vector<Measurement>& GetMeasurements(const StringC& position) const;

  // What a measurement of that time is compared with: the older measurement that lies next to time - period, about half
  // a period off at most. Else, and without a period, the design place.
  GMPEx::Point FindReference(const Position&, double time) const;
  const Measurement* FindReferenceMeasurement(const Position&, double time) const;  // null: the design place

 private:
  void ReadPoints(const Cycle&);
  int m_fixTime = Time::FT_Auto;
  std::vector<Cycle> m_cycles;
  std::unordered_map<std::wstring, std::vector<Measurement>> m_measurements;
};

// Of the newest finished cycle; 0: there is none.
int GetLastCycleNumber(const PositionSet&);
uint32_t GetLastCycleId(const PositionSet&);  // of its application
// When the first of the cycles ended that came after that application; the greatest number: there is none.
double GetEndOfNextCycle(const PositionSet&, uint32_t applicationId);
}
