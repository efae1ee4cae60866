#include "results/WPX_Measurements.h"

#include <unordered_set>

#include "WPX_Texts.h"
#include "app/AppSystemInfo.h"
#include "brannlib/run/GUIEx_SleepTimer.h"
#include "brannlib/run/UTLEx_ThisApp.h"
#include "job/Filters.h"
#include "sets/WPX_PositionSetModel.h"

namespace WPX {
namespace {
struct RecordS {
  int Number = 0;      // 0: it belongs to another set, or was cut off
  double SetBack = 0;  // the clock, since the cycle before
};
RecordS ReadRecord(const ODM::DbApplicationRefC& cycle, const PositionSet& set) {
  DbMonitoringMeasResultAccessor record;
  const bool isOwn = record.AttachResults(cycle, false) && record.GetSetUniqueId() == set.Record.GetUniqueId();
  return isOwn ? RecordS{record.GetSetCount(), record.GetSetBack()} : RecordS();
}
int GetNumber(const ODM::DbApplicationRefC& cycle, const PositionSet& set) { return ReadRecord(cycle, set).Number; }

// Oldest first, whatever the clock said.
void SelectCycles(ODM::DbDatabaseC& job, ODM::DbApplicationIteratorC& to) {
  ODM::DbApplicationNameFilterC isCycle(APPLICATION_Measurements, WPX_APP_ID);
  const ODM::DbApplicationFilterListC filters{&isCycle};
  const ODM::DbApplicationSortCriterionC byId(false, 0);
  ODM::DbApplicationExtentC(job).Select(to, &filters, &byId);
}

struct LastCycleS {
  int Number = 0;
  uint32_t Id = 0;
  double End = 0;
};

LastCycleS FindLastCycle(const PositionSet& set) {
  ODM::DbDatabaseC* job = ABL::GetMeasJob();
  if (!job || !set.Record.IsValid()) return {};
  ODM::DbApplicationIteratorC it;
  SelectCycles(*job, it);
  for (bool more = it.Last(); more; more = it.Previous())
    if (const int number = GetNumber(it.GetCurrent(), set))
      return {number, it.GetCurrent().GetUniqueId(), it.GetCurrent()->GetModificationTime()};
  return {};
}
}

int GetLastCycleNumber(const PositionSet& set, uint32_t afterApplication) {
  const LastCycleS last = FindLastCycle(set);
  return last.Id > afterApplication ? last.Number : 0;
}
uint32_t GetLastCycleId(const PositionSet& set) try {
  return FindLastCycle(set).Id;
} catch (const ODM::DbErrorC& error) {
  UTLEx::ThisAppC::Log().Write(LOG::Error, "The last cycle of '%s': %s", set.Name, error.what());
  return 0;
}

TimeRange GetEndsOfCycles(const PositionSet& set, uint32_t afterApplication) {
  TimeRange ends{std::numeric_limits<double>::max(), 0};  // a clock that was set back may have turned their order
  ODM::DbDatabaseC* job = ABL::GetMeasJob();
  if (!job || !set.Record.IsValid()) return ends;
  ODM::DbApplicationIteratorC it;
  SelectCycles(*job, it);
  for (bool more = it.Last(); more && it.GetCurrent().GetUniqueId() > afterApplication; more = it.Previous()) {
    if (!GetNumber(it.GetCurrent(), set)) continue;
    const double end = it.GetCurrent()->GetModificationTime();
    ends = {std::min(ends.Start, end), std::max(ends.End, end)};
  }
  return ends;
}

// That saw each prism last before that time: after a gap it is compared with these. Several, as a length needs one that
// saw both ends.
static std::unordered_set<uint32_t> FindFormerCycles(ODM::DbDatabaseC& job, const MonitoringSet& set, double time) {
  ODM::DbTechPointTimeRangeFilterC isEarlier(0, time);
  ODM::DbTechPointCoordinateClassFilterC isMeasured(SDI::PositionC::CCF_Measured);
  ODM::DbTechPointStatusFilterC exists(0, ODM::DbTechnicalPointC::TS_Deleted);
  const ODM::DbTechnicalPointFilterListC filters{&isEarlier, &isMeasured, &exists};
  std::unordered_set<uint32_t> former;
  for (const PositionPtr& prism : set.Positions) {
    const auto point = job.FindPoint(prism->Name);
    if (!point.IsValid()) continue;
    auto places = point->GetTechnicalPoints().Select(&filters);
    int wanted = 5;
    for (bool more = places.Last(); more && wanted > 0; more = places.Previous()) {
      const auto cycle = places.GetCurrent()->GetApplication();
      const uint32_t id = cycle.GetUniqueId();
      if (cycle.IsNull() || id < set.Record.GetUniqueId() || (!former.contains(id) && !GetNumber(cycle, set))) continue;
      former.insert(id);
      --wanted;
    }
  }
  return former;
}

bool MeasurementsReader::Load(const MonitoringSet& set, int period, TimeRange local, GUIEx::ProgressI* progress) {
  m_period = period;
  m_cycles.clear();
  m_measurements.clear();
  ODM::DbDatabaseC* job = ABL::GetMeasJob();
  if (!job || !set.Record.IsValid()) return false;
  const UTLEx::ScopedTimer timer("Reading the cycles");
  try {
    std::unordered_set<uint32_t> former;
    if (period != Time::FT_Auto) {
      local.Start -= 1.5 * TimeRangeToDays(period) + 1;
      former = FindFormerCycles(*job, set, local.Start);
    }
    ODM::DbApplicationIteratorC it;
    SelectCycles(*job, it);
    GUIEx::ProgressManager steps(progress);
    steps.SetMaximum(it.Count());
    for (bool more = it.First(); more; more = it.Next()) {
      if (!steps.Increment()) return false;
      const auto application = it.GetCurrent();
      const double end = application->GetModificationTime();
      if ((end < local.Start || end > local.End) && !former.contains(application.GetUniqueId())) continue;
      const RecordS record = ReadRecord(application, set);
      if (!record.Number) continue;
      SetBack(record.SetBack);
      m_cycles.push_back({application, application->GetTime(), end, record.Number});
      ReadPoints(set.Positions);
    }
    return true;
  } catch (const ODM::DbErrorC& error) {
    UTLEx::ThisAppC::Log().Write(LOG::Error, "Measurements: %s", error.what());
    return false;
  }
}

static double GetClockZero() {
  const BSS::ClockC& clock = BSS::ClockC::Instance();
  return clock.Now() - std::chrono::duration<double, std::ratio<86400>>(clock.Tick().time_since_epoch()).count();
}

bool MeasurementsReader::LoadReferences(const MonitoringSet& set) {
  m_period = set.TolRefTime;
  // A last cycle that lies ahead: the clock was set back while nobody watched, and FollowClock is to notice.
  const double now = BSS::ClockC::Instance().Now(), latest = std::max(now, FindLastCycle(set).End);
  m_clockZero = GetClockZero() + latest - now;
  return m_period == Time::FT_Auto || Load(set, m_period, {latest, latest + 1});
}

void MeasurementsReader::Append(std::span<const PlaceInCycle> places) {
  if (m_period == Time::FT_Auto) {
    m_cycles.clear();
    m_measurements.clear();
  }
  for (const auto& [prism, measured] : places)
    m_measurements[prism.get()].emplace_back(measured).Cycle = int(m_cycles.size());
  Cycle& cycle = m_cycles.emplace_back();
  if (!places.empty())
    cycle = {{}, places.front().Measured.Time, places.back().Measured.Time, places.front().Measured.SetNumber};
}

double MeasurementsReader::FollowClock() {
  constexpr double minute = 1.0 / 1440;
  const double zero = GetClockZero(), change = zero - std::exchange(m_clockZero, zero);
  if (change > -minute) return 0;  // forward it goes also while the controller sleeps
  SetBack(-change);
  return -change;
}

void MeasurementsReader::SetBack(double days) {
  if (days == 0) return;
  for (auto& [position, all] : m_measurements)
    for (Measurement& measured : all) measured.SetBack += days;
}

void MeasurementsReader::ReadPoints(const PositionCollection& prisms) {
  const Cycle& cycle = m_cycles.back();
  ODM::DbTechPointCoordinateClassFilterC isMeasured(SDI::PositionC::CCF_Measured);
  ODM::DbTechPointStatusFilterC exists(0, ODM::DbTechnicalPointC::TS_Deleted);
  const ODM::DbTechnicalPointFilterListC filters{&isMeasured, &exists};
  for (const auto& point : cycle.Application->GetTechnicalPoints().Select(&filters))
    if (const PositionPtr prism = prisms.FindByName(point->GetPointId()))
      m_measurements[prism.get()].push_back({point->GetTime(), GMPEx::Point(point->GetPosition()), point.GetUniqueId(),
                                             cycle.SetNumber, int(m_cycles.size()) - 1});
}

const std::vector<Measurement>& MeasurementsReader::GetMeasurements(const Position& position) const {
  static const std::vector<Measurement> none;
  const auto found = m_measurements.find(&position);
  return found == m_measurements.end() ? none : found->second;
}

const Measurement* MeasurementsReader::FindMeasurement(const Position& position, int cycle) const {
  const auto& all = GetMeasurements(position);
  const auto found = std::ranges::lower_bound(all, cycle, {}, &Measurement::Cycle);
  return found == all.end() || found->Cycle != cycle ? nullptr : &*found;
}

const Measurement* MeasurementsReader::FindReference(const Position& position, const Measurement& measured) const {
  return FindReferences(position, measured, position, measured).first;
}

// It was put up elsewhere since, and has its new coordinates.
static bool IsPutUpAnew(const Position& position, const Measurement& now, const Measurement& then) {
  return IsElsewhere(then.Place, now.Place) && !IsElsewhere(position.Design, now.Place);
}

MeasurementsReader::EndsT MeasurementsReader::FindReferences(const Position& position, const Measurement& measured,
                                                             const Position& other, const Measurement& ofOther) const {
  if (m_period == Time::FT_Auto) return {};
  // A little less than half a period: no cycle begins to the second, and with two cycles a period the one between would
  // count at one time and not at the next.
  const double time = measured.GetTimeByNewClock(), wanted = GetTimeRangeStart(time, m_period),
               latest = time - 0.45 * (time - wanted);
  const auto& past = GetMeasurements(position);
  EndsT nearest;
  const auto take = [&](const Measurement& m) {
    const Measurement* o = FindMeasurement(other, m.Cycle);
    if (!o || IsPutUpAnew(position, measured, m) || IsPutUpAnew(other, ofOther, *o)) return false;
    nearest = {&m, o};
    return true;
  };
  const auto next = std::ranges::lower_bound(past, wanted, {}, &Measurement::GetTimeByNewClock);
  for (auto m = next; m != past.begin() && !take(*--m);) {
  }
  // A later one has to lie nearer. As long as none is that old, the first one counts.
  const double end = nearest.first ? std::min(latest, 2 * wanted - nearest.first->GetTimeByNewClock()) : time;
  for (auto m = next; m != past.end() && m->GetTimeByNewClock() < end && !take(*m);) ++m;
  return nearest;
}
}
