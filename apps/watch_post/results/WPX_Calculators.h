#pragma once
#include "results/WPX_Measurements.h"

namespace WPX {
// How a prism has moved. For one measurement Avg, Min and Max are the same.
struct PositionResults {
  PositionPtr Design;
  GMPEx::Point NullRefPoint;  // what it is compared with
  struct {
    int Count = 0;
    GMPEx::Point Std, Avg, Min, Max;
  } StaCoord;
  struct {
    double Along = GMP::NaN(), Across = GMP::NaN();  // NaN: there is no azimuth
  } VirtualLine;
  double LengthChange = GMP::NaN();  // the greatest one of its lengths in a cycle; NaN: none, or several cycles
  std::bitset<11> ToleranceFlags;    // by ToleranceCollection::KindT
};

struct SegmentMeasure {
  double Time;
  int Cycle;  // as that of Measurement
  uint32_t MeasId1, MeasId2;
  double Length, RefLength;
  bool IsInPlan;                                          // as one of these places has no height
  uint32_t RefId1 = ODM::NULL_ID, RefId2 = ODM::NULL_ID;  // NULL_ID: the design place
  double GetChange() const { return Length - RefLength; }
};

struct SegmentResults {
  SegmentPtr Design;
  double NullRefLength = 0;  // the mean of its references; not measured: the design length
  std::vector<SegmentMeasure> Measures;
  struct {
    int Count = 0;
    double Std = GMP::NaN(), Avg = GMP::NaN(), Min = GMP::NaN(), Max = GMP::NaN();  // NaN: not measured, as the next
  } StaLength;
  double MinChange = GMP::NaN(), MaxChange = GMP::NaN();  // each length against its own reference

  double GetMaxLengthError() const;  // the greater one by size, with its sign
};

struct PositionRelativeData {
  double Length2D, Length3D, Azimuth, Elevation;
};

struct PositionCalculator {
  static void Statistics(PositionResults&, std::span<const Measurement>);
  static GMPEx::Point Displacements(const PositionResults&);
  static PositionRelativeData DisplacementsExtended(const PositionResults&);
  static void LineDisplacements(PositionResults&, double azimuth);
  // All that can have a tolerance, by ToleranceCollection::KindT.
  static std::map<int, double> GetMovements(const PositionResults&);
  static void Tolerances(PositionResults&, const ToleranceCollection&);
  // All of it for one measurement, against that reference; null: the design place.
  static PositionResults Calculate(const MonitoringSet&, const PositionPtr&, const GMPEx::Point& place,
                                   const Measurement* reference, double lengthChange = GMP::NaN());
};

// Follows the lengths between prisms, cycle by cycle. A cycle in which one end is missing has no length.
class SegmentCalculator {
 public:
  // What both ends are compared with, as they were measured in one cycle. Nulls: with the design length.
  using FindReferencesT =
      std::function<MeasurementsReader::EndsT(const Segment&, const Measurement& a, const Measurement& b)>;
  explicit SegmentCalculator(FindReferencesT find) : m_findReferences(std::move(find)) {}
  void SetSegments(const std::vector<SegmentPtr>&);  // the enabled ones. What was measured in this cycle stays
  void PrepareForNewSet();
  // The lengths of a prism to those that were measured before it in this cycle, with the numbers of their results.
  using LengthsT = std::vector<std::pair<size_t, SegmentMeasure>>;
  LengthsT AddPosition(const PositionPtr&, const Measurement&);
  // The greatest change of these by size, if it stood there. NaN: there are none.
  double CheckPosition(const PositionPtr&, const Measurement&) const;
  void CalculateStatistics();
  std::vector<SegmentResults>& GetResults() { return m_results; }

 private:
  LengthsT Measure(const PositionPtr&, const Measurement&) const;
  const FindReferencesT m_findReferences;
  std::vector<SegmentResults> m_results;
  std::unordered_map<const Position*, std::vector<size_t>> m_segmentsOf;
  std::unordered_map<const Position*, Measurement> m_measured;  // in this cycle
};
}
