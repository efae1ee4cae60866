/*
 * Turns distances along a line into chainages and back, and keeps the chainage data as a blob on
 * the line's feature. Both directions pass through an internal station: GetChainage goes from
 * distance to station, finds the scope there and adds its offset, while GetDistance takes the
 * offset off and asks StationsC for the distance. The StationsC object is built on demand and
 * reused until the axis or the shift changes. ChainageInfoC holds ranges copied from the scopes,
 * so it does not follow later changes. The store and load functions must agree on one byte layout.
 */
#include "design/Dtm.h"
#include "job/Transaction.h"
#include "line/Stations.h"

namespace RCL {
namespace {
constexpr double SAME = 1e-6;
constexpr char CHAINAGE_MARK[] = {'R', 'C', 'C', '1'};
constexpr const char* CHAINAGE_BLOB = "RCL.Chainage";

// The widest distances that have a chainage: the line itself, more while it is extended.
bool IsReached(double distance, double length, bool extend) {
  return extend || (distance >= -SAME && distance <= length + SAME);
}
}

// --- the line

const StationsC& StringlineC::GetStations() const {
  // The axis comes first because GetAxis drops m_stations whenever it builds a new axis. Testing
  // m_stations before that call could let it vanish between the test and the return.
  const AxisC& axis = GetAxis();
  if (!m_stations) m_stations = std::make_shared<StationsC>(axis, m_chainage.get(), m_shift.GetDbl(), m_chord);
  return *m_stations;
}

bool StringlineC::GetChainage(ChainageC& out, const DoubleC& distance) const {
  out.SetInvalid();
  if (!m_hasChainage || !distance.IsValid()) return false;
  const StationsC& stations = GetStations();
  if (!IsReached(distance.GetDbl(), stations.GetLength(), m_useExtensions)) return false;
  const double station = stations.GetStation(distance.GetDbl());
  const size_t scope = stations.FindScope(station);
  // Example: start 0 and an equation with back 500 and ahead 1000 open scope 1 at station 500 with
  // offset 500. Distance 600, without chord shortening, then gives chainage 1100 in scope 1.
  out = ChainageC(station + stations.GetScopes()[scope].offset, int(scope));
  return true;
}

// Equations can make a chainage occur twice, so the scope named in the chainage is tried first,
// then the first scope whose range holds the value. Only when both fail may the value lie beyond
// the line.
bool StringlineC::GetDistance(const ChainageC& chainage, DoubleC& out) const {
  out.SetInvalid();
  if (!m_hasChainage || !chainage.IsValid()) return false;
  const StationsC& stations = GetStations();
  const auto& scopes = stations.GetScopes();
  const double value = chainage.GetValue().GetDbl();
  const auto take = [&](size_t scope, bool beyond) {
    const double station = value - scopes[scope].offset;
    const bool isBefore = station<scopes[scope].from - SAME, isBehind = station> scopes[scope].to + SAME;
    // Only the outer ends are open, before the first scope and behind the last. With scopes 0 to
    // 500 and 1000 onwards, chainage 700 lies between them and gets no distance even while the
    // line is extended.
    const bool isOpen =
        beyond && m_useExtensions && ((isBefore && scope == 0) || (isBehind && scope + 1 == scopes.size()));
    if ((isBefore || isBehind) && !isOpen) return false;
    out = stations.GetDistance(station);
    return true;
  };
  const int own = chainage.GetScopeId();
  if (own >= 0 && size_t(own) < scopes.size() && take(size_t(own), false)) return true;
  for (size_t i = 0; i < scopes.size(); ++i) {
    if (take(i, false)) return true;
  }
  return (own >= 0 && size_t(own) < scopes.size() && take(size_t(own), true)) || take(0, true) ||
         take(scopes.size() - 1, true);
}

bool StringlineC::GetChainageInfo(ChainageInfoC& info) const {
  info = ChainageInfoC();
  if (!m_hasChainage || (GetAxis().IsEmpty() && !m_profileCurve)) return false;
  for (const auto& scope : GetStations().GetScopes()) {
    info.m_ranges.emplace_back(scope.from + scope.offset, scope.to + scope.offset);
  }
  // Start and end follow the line and need not be the least and greatest chainage. Start 100, an
  // equation with back 500 and ahead 0, and a last station of 900 give the ranges 100 to 500 and 0
  // to 400: start 100, end 400, but minimum 0 and maximum 500.
  info.m_start = info.m_ranges.front().first;
  info.m_end = info.m_ranges.back().second;
  return true;
}

// Collects each scope whose chainages include the value, which can be several after an equation
// that steps back. False means that there is nothing to choose from, as with a single scope; true
// can still come with an empty collection.
bool StringlineC::GetScopes(const ChainageC& chainage, CollectionC<Ptr<ScopeC>>& out) const {
  out.Clear();
  if (!m_hasChainage || !chainage.IsValid()) return false;
  const auto& scopes = GetStations().GetScopes();
  if (scopes.size() < 2) return false;
  const double value = chainage.GetValue().GetDbl();
  for (size_t i = 0; i < scopes.size(); ++i) {
    const double start = scopes[i].from + scopes[i].offset, end = scopes[i].to + scopes[i].offset;
    if (value < start - SAME || value > end + SAME) continue;
    auto scope = MakePtr<ScopeC>();
    scope->m_id = int(i);
    scope->m_start = start, scope->m_end = end;
    scope->m_back = scopes[i].back;
    out.Add(scope);
  }
  return true;
}

bool StringlineC::Convert(MoveKindT from, const DoubleC& value, MoveKindT to, DoubleC& out) const {
  out.SetInvalid();
  if (!m_hasChainage || !value.IsValid()) return false;
  // The two kinds differ by the station at distance 0. With start 1000, internal station 1050 is
  // distance 50; the reach is tested on that distance, before the start is added again for the
  // output.
  const double start = GetStations().GetStation(0), distance = value.GetDbl() - (from == MVK_StaInternal ? start : 0);
  if (!IsReached(distance, GetStations().GetLength(), m_useExtensions)) return false;
  out = distance + (to == MVK_StaInternal ? start : 0);
  return true;
}

DoubleC StringlineC::GetChainageShift() const { return m_shift; }
void StringlineC::SetChainageShift(const DoubleC& shift) {
  m_shift = shift.IsValid() ? shift : DoubleC(0.0);
  // The shift is worked into the nodes and scopes of StationsC, so they have to be built anew.
  m_stations.reset();
}
bool StringlineC::StoreChainageShift() {
  if (m_feature.IsNull()) return false;
  ODM::DbTransactionC transaction(m_feature->GetDatabase());
  transaction.Begin();
  StringlineDataAccessorC data;
  if (!data.Attach(m_feature)) return false;
  data.SetChainageShift(m_shift.GetDbl());
  transaction.Commit();
  return true;
}

DoubleC StringlineC::GetNextStation(double distance, double reference, double increment) const {
  if (!std::isfinite(distance) || !std::isfinite(reference) || !std::isfinite(increment) || increment == 0) return {};
  const StationsC& stations = GetStations();
  const double from = stations.GetStation(reference);
  // Steps count from the reference on internal stations. Reference 0, increment 20 and station 45
  // give 2.25 steps, so the next is 60; increment -20 gives -2.25, floor -3, and so 40. The
  // tolerance makes a position up to JOINT short of a step count as on it, which keeps rounding
  // from returning the same station again.
  const double steps = (stations.GetStation(distance) - from) / increment, tolerance = JOINT / std::abs(increment);
  return stations.GetDistance(from + (std::floor(steps + tolerance) + 1) * increment);
}

// --- what it tells

bool ChainageInfoC::IsValid() const { return !m_ranges.empty(); }
DoubleC ChainageInfoC::GetStart() const { return m_start; }
DoubleC ChainageInfoC::GetEnd() const { return m_end; }
DoubleC ChainageInfoC::GetMin() const {
  DoubleC least;
  for (const auto& [from, to] : m_ranges) {
    if (!(least <= from)) least = from;
  }
  return least;
}
DoubleC ChainageInfoC::GetMax() const {
  DoubleC most;
  for (const auto& [from, to] : m_ranges) {
    if (!(most >= to)) most = to;
  }
  return most;
}
size_t ChainageInfoC::GetRangeCount() const { return m_ranges.size(); }
bool ChainageInfoC::GetRange(size_t i, DoubleC& from, DoubleC& to) const {
  from = i < m_ranges.size() ? DoubleC(m_ranges[i].first) : DoubleC();
  to = i < m_ranges.size() ? DoubleC(m_ranges[i].second) : DoubleC();
  return i < m_ranges.size();
}

// --- in the job: "RCC1", start, number of part starts and of equations, then both. Little-endian

bool StoreChainageData(const ODM::DbFeatureRefC& line, const ChainageDataS& data) {
  if (line.IsNull()) return false;
  std::vector<std::byte> bytes;
  const auto put = [&bytes](const void* from, size_t size) {
    const auto* first = static_cast<const std::byte*>(from);
    bytes.insert(bytes.end(), first, first + size);
  };
  const double start = data.start.GetDbl();
  const uint32_t counts[2] = {uint32_t(data.partStarts.size()), uint32_t(data.equations.size())};
  put(CHAINAGE_MARK, sizeof CHAINAGE_MARK), put(&start, sizeof start), put(counts, sizeof counts);
  put(data.partStarts.data(), data.partStarts.size() * sizeof(double));
  // Both values take 4 bytes, so an equation is as long as a part start. Two part starts and one
  // equation give 20 + 16 + 8 = 44 bytes.
  for (const auto& equation : data.equations) put(&equation.ahead, 4), put(&equation.back, 4);
  line->SetBlob(CHAINAGE_BLOB, bytes);
  return true;
}

bool LoadChainageData(const ODM::DbFeatureRefC& line, ChainageDataS& data) {
  data = {};
  if (line.IsNull()) return false;
  const auto bytes = line->GetBlob(CHAINAGE_BLOB);
  size_t at = 0;
  const auto get = [&](void* to, size_t size) {
    // The position never passes the size, so this subtraction cannot wrap around.
    if (size > bytes.size() - at) return false;
    if (size > 0) std::memcpy(to, bytes.data() + at, size);
    at += size;
    return true;
  };
  char mark[4];
  double start = 0;
  uint32_t counts[2];
  // The rest must have exactly the size that the counts announce, reckoned in 64 bits so that
  // large counts do not overflow. This comes before the resizing, so a damaged count cannot ask
  // for huge vectors, and the reads below need no check of their own.
  if (!get(mark, sizeof mark) || std::memcmp(mark, CHAINAGE_MARK, sizeof mark) != 0 || !get(&start, sizeof start) ||
      !get(counts, sizeof counts) || bytes.size() - at != (uint64_t(counts[0]) + counts[1]) * 8) {
    return false;
  }
  data.start = start;
  data.partStarts.resize(counts[0]);
  get(data.partStarts.data(), counts[0] * sizeof(double));
  data.equations.resize(counts[1]);
  for (auto& equation : data.equations) get(&equation.ahead, 4), get(&equation.back, 4);
  return true;
}
}
