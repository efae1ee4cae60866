#include "results/WPX_ResultsModel.h"

namespace WPX {
ResultsModel::ResultsModel(std::shared_ptr<MonitoringSet> set) : m_set(std::move(set)) {}

void ResultsModel::SetLastCycleOf(const MeasurementsReader& run) {
  m_isOfRun = true;
  m_reader = run;
}

ResultsModel::ReferencePoint ResultsModel::GetReferencePoint() const {
  return m_reference == RM_SetDefined && m_set->TolRefTime == Time::FT_Auto ? RM_Design : m_reference;
}

std::shared_ptr<ResultsModel> ResultsModel::CompareWith(ReferencePoint reference) const {
  auto results = std::make_shared<ResultsModel>(m_set);
  results->m_range = m_range;
  results->m_before = m_before;
  results->m_reference = reference;
  return results;
}

ResultsModel::ErrorT ResultsModel::CalculateAll(GUIEx::ProgressI* progress) {
  m_positions.clear();
  m_segments.clear();
  if (m_set->Positions.empty()) return E_NoPositions;
  m_set->FollowPoints();
  const auto isAborted = [&] { return progress && progress->IsAborted(); };
  if (!Load(progress)) return isAborted() ? E_Aborted : E_DbError;
  GUIEx::ProgressManager steps(progress);
  steps.SetMaximum(m_set->Positions.size() + GetCycles().size());
  if (!CalculatePositions(steps) || !CalculateSegments(steps)) {
    m_positions.clear();
    m_segments.clear();
    return E_Aborted;
  }
  return m_positions.empty() ? E_NoMeasures : E_Ok;
}

bool ResultsModel::Load(GUIEx::ProgressI* progress) {
  if (m_isOfRun) {
    m_firstCycle = m_reader.GetCycles().size() - 1;
    return true;
  }
  TimeRange wanted = m_range;
  if (m_before) wanted.Start = std::max(wanted.Start, GetEndsOfCycles(*m_set, m_before).Start);
  const int period = m_reference == RM_SetDefined ? m_set->TolRefTime : int(Time::FT_Auto);
  if (!m_reader.Load(*m_set, period, wanted, progress)) return false;
  const auto& cycles = m_reader.GetCycles();
  const auto first = std::ranges::find_if(cycles, [&](const Cycle& cycle) {
    return cycle.End >= m_range.Start && cycle.Application.GetUniqueId() > m_before;
  });
  m_firstCycle = size_t(first - cycles.begin());
  return true;
}

std::span<const Cycle> ResultsModel::GetCycles() const { return std::span(m_reader.GetCycles()).subspan(m_firstCycle); }

std::span<const Measurement> ResultsModel::GetMeasurements(const Position& position) const {
  const auto& all = m_reader.GetMeasurements(position);
  return {std::ranges::lower_bound(all, int(m_firstCycle), {}, &Measurement::Cycle), all.end()};
}

const Measurement* ResultsModel::FindReferenceMeasurement(const Position& position, const Measurement& m) const {
  return m_reference == RM_StartTimeRange ? &GetMeasurements(position).front() : m_reader.FindReference(position, m);
}

PositionResults ResultsModel::Calculate(const PositionPtr& position, const Measurement& m) const {
  return PositionCalculator::Calculate(*m_set, position, m.Place, FindReferenceMeasurement(*position, m));
}

bool ResultsModel::CalculatePositions(GUIEx::ProgressManager& steps) {
  for (const PositionPtr& position : m_set->Positions) {
    if (!steps.Increment()) return false;
    const auto measurements = GetMeasurements(*position);
    if (measurements.empty()) continue;
    // Each measurement has its own reference, and some of these may lack a height: the mean is one of movements.
    std::vector<Measurement> movements;
    for (const Measurement& m : measurements) {
      const Measurement* reference = FindReferenceMeasurement(*position, m);
      const GMPEx::Point &to = m.Place, &from = reference ? reference->Place : position->Design;
      movements.push_back({0, {to.x - from.x, to.y - from.y, to.z - from.z}, ODM::NULL_ID, 0});
    }
    PositionResults movement, results;
    PositionCalculator::Statistics(movement, movements);
    PositionCalculator::Statistics(results, measurements);
    const GMPEx::Point &mean = results.StaCoord.Avg, &moved = movement.StaCoord.Avg;
    results.Design = position;
    results.NullRefPoint = {mean.x - moved.x, mean.y - moved.y, mean.z - moved.z};
    PositionCalculator::LineDisplacements(results, m_set->GetAlignment(*position));
    PositionCalculator::Tolerances(results, m_set->Tolerances);
    m_positions.push_back(std::move(results));
  }
  std::ranges::sort(m_positions, {}, [](const PositionResults& results) { return results.Design->Name; });
  return true;
}

bool ResultsModel::CalculateSegments(GUIEx::ProgressManager& steps) {
  SegmentCalculator lengths([this](const Segment& length, const Measurement& a, const Measurement& b) {
    return m_reference == RM_StartTimeRange
               ? std::pair(FindReferenceMeasurement(*length.A, a), FindReferenceMeasurement(*length.B, b))
               : m_reader.FindReferences(*length.A, a, *length.B, b);
  });
  lengths.SetSegments(m_set->Segments.Segments);
  for (size_t cycle = m_firstCycle; cycle < m_reader.GetCycles().size(); ++cycle) {
    if (!steps.Increment()) return false;
    lengths.PrepareForNewSet();
    for (const PositionPtr& position : m_set->Positions)
      if (const Measurement* m = m_reader.FindMeasurement(*position, int(cycle))) lengths.AddPosition(position, *m);
  }
  lengths.CalculateStatistics();
  m_segments = std::move(lengths.GetResults());
  return true;
}
}
