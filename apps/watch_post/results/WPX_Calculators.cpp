#include "results/WPX_Calculators.h"

namespace WPX {
namespace {
struct SpreadT {
  double Std, Avg, Min, Max;
};

SpreadT GetSpread(std::span<const double> values) {
  if (values.empty()) return {GMP::NaN(), GMP::NaN(), GMP::NaN(), GMP::NaN()};
  const auto count = static_cast<double>(values.size());
  // From the first value on, so that large coordinates keep their digits.
  double sum = 0, squares = 0;
  for (const double value : values) sum += value - values.front();
  const double mean = values.front() + sum / count;
  for (const double value : values) squares += (value - mean) * (value - mean);
  const auto [low, high] = std::ranges::minmax(values);
  return {values.size() > 1 ? std::sqrt(squares / (count - 1)) : 0, mean, low, high};
}
}

bool IsExceeded(std::optional<float> tolerance, double value) {
  constexpr double slack = 1e-6;
  return tolerance && std::abs(value) > double(*tolerance) + slack;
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
    for (const Measurement& m : measurements)
      if (!std::isnan(m.Place.*axis)) values.push_back(m.Place.*axis);
    const SpreadT spread = GetSpread(values);
    statistics.Std.*axis = spread.Std;
    statistics.Avg.*axis = spread.Avg;
    statistics.Min.*axis = spread.Min;
    statistics.Max.*axis = spread.Max;
  }
}

GMPEx::Point PositionCalculator::Displacements(const PositionResults& results) {
  const GMPEx::Point from = results.GetReference(), &to = results.StaCoord.Avg;
  return {to.x - from.x, to.y - from.y, to.z - from.z};
}

PositionRelativeData PositionCalculator::DisplacementsExtended(const PositionResults& results) {
  const GMPEx::Point from = results.GetReference(), &to = results.StaCoord.Avg;
  return {from.Distance2DTo(to), from.Distance3DTo(to), from.AzimuthTo(to), from.ElevationAngleTo(to)};
}

void PositionCalculator::LineDisplacements(PositionResults& results, double azimuth) {
  const GMPEx::Point d = Displacements(results);
  results.VirtualLine = {d.x * std::sin(azimuth) + d.y * std::cos(azimuth),
                         d.x * std::cos(azimuth) - d.y * std::sin(azimuth)};
}

void PositionCalculator::Tolerances(PositionResults& results, const ToleranceCollection& tolerances) {
  using T = ToleranceCollection;
  const PositionRelativeData moved = DisplacementsExtended(results);
  for (const auto& [kind, value] : {std::pair(T::TK_2D, moved.Length2D),
                                    {T::TK_3D, moved.Length3D},
                                    {T::TK_Height, Displacements(results).z},
                                    {T::TK_Along, results.VirtualLine.Along},
                                    {T::TK_Across, results.VirtualLine.Across}})
    results.ToleranceFlags.set(size_t(kind), IsExceeded(tolerances.Get(kind), value));
}

PositionResults PositionCalculator::Calculate(const MonitoringSet& set, const PositionPtr& position,
                                              const GMPEx::Point& place, const GMPEx::Point& reference) {
  PositionResults results;
  results.Design = position;
  results.NullRefPoint = reference;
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
    m_results.push_back({.Design = segment, .NullRefLength = segment->Length, .Measures = {}, .StaLength = {}});
  }
}

void SegmentCalculator::PrepareForNewSet(int setNumber) {
  m_setNumber = setNumber;
  m_measured.clear();
}

SegmentCalculator::EndT::EndT(const GMPEx::Point& place, uint32_t pointId, const Measurement* reference)
    : Place(place), PointId(pointId) {
  if (reference) SetReference(*reference);
}

void SegmentCalculator::EndT::SetReference(const Measurement& reference) {
  Reference = reference.Place;
  ReferenceId = reference.PointId;
}

// A design place and a later one would differ by all that the slope has moved in between.
double SegmentCalculator::GetReferenceLength(const Segment& segment, EndT& a, EndT& b) const {
  if (m_history && !(a.Reference && b.Reference)) {
    const auto [formerA, formerB] = m_history->FindFormerEnds(segment, std::fmin(a.Time, b.Time), a.Place, b.Place);
    if (formerA) a.SetReference(*formerA), b.SetReference(*formerB);
  }
  return a.Reference && b.Reference ? a.Reference->Distance3DTo(*b.Reference) : segment.Length;
}

std::vector<size_t> SegmentCalculator::AddPosition(const PositionPtr& position, const Measurement& measurement,
                                                   const Measurement* reference) {
  const auto own = m_segmentsOf.find(position.get());
  if (own == m_segmentsOf.end()) return {};
  EndT end(measurement.Place, measurement.PointId, reference);
  end.Time = measurement.GetTimeByNewClock();
  m_measured.insert_or_assign(position.get(), end);
  std::vector<size_t> changed;
  for (const size_t number : own->second) {
    SegmentResults& results = m_results[number];
    const auto measuredA = m_measured.find(results.Design->A.get()),
               measuredB = m_measured.find(results.Design->B.get());
    if (measuredA == m_measured.end() || measuredB == m_measured.end()) continue;
    EndT a = measuredA->second, b = measuredB->second;
    const double referenceLength = GetReferenceLength(*results.Design, a, b);
    results.Measures.push_back({measurement.Time, m_setNumber, a.PointId, b.PointId, a.Place.Distance3DTo(b.Place),
                                referenceLength, a.ReferenceId, b.ReferenceId});
    changed.push_back(number);
  }
  return changed;
}

double SegmentCalculator::CheckPosition(const PositionPtr& position, const GMPEx::Point& place,
                                        const Measurement* reference) const {
  double greatest = GMP::NaN();
  const auto own = m_segmentsOf.find(position.get());
  if (own == m_segmentsOf.end()) return greatest;
  for (const size_t number : own->second) {
    const Segment& segment = *m_results[number].Design;
    const bool isA = segment.A == position;
    const auto measured = m_measured.find((isA ? segment.B : segment.A).get());
    if (measured == m_measured.end()) continue;
    EndT end(place, ODM::NULL_ID, reference), other = measured->second;
    const double change =
        place.Distance3DTo(other.Place) - GetReferenceLength(segment, isA ? end : other, isA ? other : end);
    if (!(std::abs(greatest) >= std::abs(change))) greatest = change;
  }
  return greatest;
}

void SegmentCalculator::CalculateStatistics() {
  for (SegmentResults& results : m_results) {
    std::vector<double> lengths, references, changes;
    for (const SegmentMeasure& measure : results.Measures) {
      lengths.push_back(measure.Length);
      references.push_back(measure.RefLength);
      changes.push_back(measure.GetChange());
    }
    const SpreadT spread = GetSpread(lengths), change = GetSpread(changes);
    results.StaLength = {static_cast<int>(lengths.size()), spread.Std, spread.Avg, spread.Min, spread.Max};
    results.MinChange = change.Min;
    results.MaxChange = change.Max;
    results.NullRefLength = references.empty() ? results.Design->Length : GetSpread(references).Avg;
  }
}
}
