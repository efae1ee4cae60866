#include "results/WPX_Calculators.h"

namespace WPX {
namespace {
struct SpreadT {
  double Std, Avg, Min, Max;
};

SpreadT GetSpread(std::vector<double> values) {
  const bool isSingle = values.size() == 1;
  std::erase_if(values, [](double value) { return std::isnan(value); });  // a height was missing
  if (values.empty()) return {GMP::NaN(), GMP::NaN(), GMP::NaN(), GMP::NaN()};
  const auto count = static_cast<double>(values.size());
  // From the first value on, so that large coordinates keep their digits.
  double sum = 0, squares = 0;
  for (const double value : values) sum += value - values.front();
  const double mean = values.front() + sum / count;
  for (const double value : values) squares += (value - mean) * (value - mean);
  const auto [low, high] = std::ranges::minmax(values);
  const double unknown = isSingle ? 0 : GMP::NaN();  // reports have 0 for a single cycle
  return {values.size() > 1 ? std::sqrt(squares / (count - 1)) : unknown, mean, low, high};
}
}

double SegmentResults::GetMaxLengthError() const {
  return std::abs(MaxChange) > std::abs(MinChange) ? MaxChange : MinChange;
}

// ---- Prisms

void PositionCalculator::Statistics(PositionResults& results, std::span<const Measurement> measurements) {
  auto& statistics = results.StaCoord;
  statistics.Count = static_cast<int>(measurements.size());
  for (double GMPEx::Point::*axis : {&GMPEx::Point::x, &GMPEx::Point::y, &GMPEx::Point::z}) {
    std::vector<double> values;
    for (const Measurement& m : measurements) values.push_back(m.Place.*axis);
    const SpreadT spread = GetSpread(std::move(values));
    statistics.Std.*axis = spread.Std;
    statistics.Avg.*axis = spread.Avg;
    statistics.Min.*axis = spread.Min;
    statistics.Max.*axis = spread.Max;
  }
}

GMPEx::Point PositionCalculator::Displacements(const PositionResults& results) {
  const GMPEx::Point &from = results.NullRefPoint, &to = results.StaCoord.Avg;
  return {to.x - from.x, to.y - from.y, to.z - from.z};
}

PositionRelativeData PositionCalculator::DisplacementsExtended(const PositionResults& results) {
  const GMPEx::Point &from = results.NullRefPoint, &to = results.StaCoord.Avg;
  return {from.Distance2DTo(to), from.Distance3DTo(to), from.AzimuthTo(to), from.ElevationAngleTo(to)};
}

void PositionCalculator::LineDisplacements(PositionResults& results, double azimuth) {
  const GMPEx::Point d = Displacements(results);
  results.VirtualLine = {d.x * std::sin(azimuth) + d.y * std::cos(azimuth),
                         d.x * std::cos(azimuth) - d.y * std::sin(azimuth)};
}

std::map<int, double> PositionCalculator::GetMovements(const PositionResults& results) {
  using T = ToleranceCollection;
  const PositionRelativeData moved = DisplacementsExtended(results);
  return {{T::TK_2D, moved.Length2D},
          {T::TK_3D, std::isnan(moved.Length3D) ? moved.Length2D : moved.Length3D},  // at least
          {T::TK_Height, Displacements(results).z},
          {T::TK_Along, results.VirtualLine.Along},
          {T::TK_Across, results.VirtualLine.Across},
          {T::TK_Length, results.LengthChange}};
}

void PositionCalculator::Tolerances(PositionResults& results, const ToleranceCollection& tolerances) {
  for (const auto& [kind, value] : GetMovements(results))
    results.ToleranceFlags.set(size_t(kind), tolerances.IsExceeded(kind, value));
}

PositionResults PositionCalculator::Calculate(const MonitoringSet& set, const PositionPtr& position,
                                              const GMPEx::Point& place, const Measurement* reference,
                                              double lengthChange) {
  PositionResults results;
  results.Design = position;
  results.NullRefPoint = reference ? reference->Place : position->Design;
  results.LengthChange = lengthChange;
  const Measurement measurement{0, place, 0, 0};
  Statistics(results, {&measurement, 1});
  LineDisplacements(results, set.GetAlignment(*position));
  Tolerances(results, set.Tolerances);
  return results;
}

// ---- Lengths between them

void SegmentCalculator::SetSegments(const std::vector<SegmentPtr>& segments) {
  m_results.clear();
  m_segmentsOf.clear();
  for (const SegmentPtr& segment : segments) {
    if (!segment->Enabled) continue;
    for (const PositionPtr& end : {segment->A, segment->B}) m_segmentsOf[end.get()].push_back(m_results.size());
    m_results.emplace_back().Design = segment;
  }
}

void SegmentCalculator::PrepareForNewSet() { m_measured.clear(); }

SegmentCalculator::LengthsT SegmentCalculator::Measure(const PositionPtr& position, const Measurement& measured) const {
  LengthsT lengths;
  const auto own = m_segmentsOf.find(position.get());
  if (own == m_segmentsOf.end()) return lengths;
  for (const size_t number : own->second) {
    const Segment& segment = *m_results[number].Design;
    const bool isA = segment.A == position;
    const auto other = m_measured.find((isA ? segment.B : segment.A).get());
    if (other == m_measured.end()) continue;
    const Measurement &a = isA ? measured : other->second, &b = isA ? other->second : measured;
    const auto [formerA, formerB] = m_findReferences(segment, a, b);
    const bool hasFormer = formerA && formerB;
    const GMPEx::Point &fromA = hasFormer ? formerA->Place : segment.A->Design,
                       &fromB = hasFormer ? formerB->Place : segment.B->Design;
    const bool isInPlan = std::isnan(a.Place.z + b.Place.z + fromA.z + fromB.z);
    const auto measure = isInPlan ? &GMPEx::Point::Distance2DTo : &GMPEx::Point::Distance3DTo;
    SegmentMeasure length{measured.Time,           measured.Cycle, a.PointId, b.PointId, (a.Place.*measure)(b.Place),
                          (fromA.*measure)(fromB), isInPlan};
    if (hasFormer) {
      length.RefId1 = formerA->PointId;
      length.RefId2 = formerB->PointId;
    }
    lengths.emplace_back(number, length);
  }
  return lengths;
}

SegmentCalculator::LengthsT SegmentCalculator::AddPosition(const PositionPtr& position, const Measurement& measured) {
  const LengthsT lengths = Measure(position, measured);
  for (const auto& [number, length] : lengths) m_results[number].Measures.push_back(length);
  m_measured.insert_or_assign(position.get(), measured);
  return lengths;
}

double SegmentCalculator::CheckPosition(const PositionPtr& position, const Measurement& measured) const {
  double greatest = GMP::NaN();
  for (const auto& [number, length] : Measure(position, measured))
    if (const double change = length.GetChange(); std::isnan(greatest) || std::abs(change) > std::abs(greatest))
      greatest = change;
  return greatest;
}

void SegmentCalculator::CalculateStatistics() {
  for (SegmentResults& results : m_results) {
    std::vector<double> lengths, references, changes;
    // Those in plan have a mean of their own: they count where there are no others.
    const bool isInPlan = std::ranges::all_of(results.Measures, &SegmentMeasure::IsInPlan);
    for (const SegmentMeasure& measure : results.Measures) {
      changes.push_back(measure.GetChange());
      const bool counts = measure.IsInPlan == isInPlan;
      lengths.push_back(counts ? measure.Length : GMP::NaN());
      references.push_back(counts ? measure.RefLength : GMP::NaN());
    }
    const SpreadT spread = GetSpread(lengths), change = GetSpread(changes);
    results.StaLength = {static_cast<int>(changes.size()), spread.Std, spread.Avg, spread.Min, spread.Max};
    results.MinChange = change.Min;
    results.MaxChange = change.Max;
    results.NullRefLength = references.empty() ? results.Design->GetLength() : GetSpread(references).Avg;
  }
}
}
