#pragma once
#include "results/WPX_Calculators.h"

namespace WPX {
// What a set has done in a time: where each prism stood and how far it moved, and the lengths between them, with its
// points as the job has them now. Tables, maps and reports all show one of these.
class ResultsModel {
 public:
  enum ErrorT { E_Ok = 0, E_DbError, E_NoPositions, E_NoMeasures, E_Aborted };
  // What movements are measured against.
  enum ReferencePoint {
    RM_Design = 1,      // the first coordinates
    RM_StartTimeRange,  // the first measurement in the time
    RM_SetDefined       // the moving reference of the set; without one the first coordinates
  };

  explicit ResultsModel(std::shared_ptr<MonitoringSet>);
  ResultsModel(const ResultsModel&) = delete;
  ResultsModel& operator=(const ResultsModel&) = delete;

  // ---- What is wanted

  const std::shared_ptr<MonitoringSet>& GetSet() const { return m_set; }
  void SetDateTimeRange(const TimeRange& local) { m_range = local; }  // by the ends of the cycles; else all of them
  const TimeRange& GetDateTimeRange() const { return m_range; }
  void SetLastCycleBefore(uint32_t applicationId) { m_before = applicationId; }  // only cycles after that one
  void SetLastCycleOf(const MeasurementsReader& run);                            // this one, not those of the job
  void SetReferencePoint(ReferencePoint reference) { m_reference = reference; }
  ReferencePoint GetReferencePoint() const;
  std::shared_ptr<ResultsModel> CompareWith(ReferencePoint) const;  // the same cycles, to be calculated

  // ---- What came out. After any other answer than E_Ok there are no results

  ErrorT CalculateAll(GUIEx::ProgressI* = nullptr);  // tells the user nothing
  std::span<const Cycle> GetCycles() const;
  int GetCycleNumber(int cycle) const { return cycle - int(m_firstCycle) + 1; }  // of a measurement, among these
  const std::vector<PositionResults>& GetPositionResults() const { return m_positions; }  // that were measured, by name
  const std::vector<SegmentResults>& GetSegmentResults() const { return m_segments; }
  std::span<const Measurement> GetMeasurements(const Position&) const;  // oldest first
  // One measurement alone, against its own reference.
  PositionResults Calculate(const PositionPtr&, const Measurement&) const;
  const Measurement* FindReferenceMeasurement(const Position&, const Measurement&) const;  // null: the design place

 private:
  bool Load(GUIEx::ProgressI*);
  bool CalculatePositions(GUIEx::ProgressManager&);
  bool CalculateSegments(GUIEx::ProgressManager&);

  const std::shared_ptr<MonitoringSet> m_set;
  TimeRange m_range{0, std::numeric_limits<double>::max()};
  uint32_t m_before = 0;
  ReferencePoint m_reference = RM_SetDefined;
  bool m_isOfRun = false;
  MeasurementsReader m_reader;  // with what the moving reference needs before the time
  size_t m_firstCycle = 0;
  std::vector<PositionResults> m_positions;
  std::vector<SegmentResults> m_segments;
};
}
