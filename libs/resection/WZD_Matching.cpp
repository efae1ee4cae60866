// Two prisms and two known points that lie as far apart place one frame in the other, and every further prism then
// either meets a known point or doesn't. The placement in which most prisms do is the answer, unless another one is as
// good.
#include "resection/WZD_Matching.h"

namespace WZD {
namespace {
constexpr double LEVEL = 0.01;        // height differences up to here say nothing
constexpr double AS_GOOD = 0.01;      // misfits that measuring cannot tell apart
constexpr double REACH = 0.1;         // how far a known point may lie from where its prism is seen. Length tolerance
                                      // beyond it is room for an unknown scale
constexpr double MOST_SCALE = 0.001;  // off 1
constexpr uint32_t NOBODY = std::numeric_limits<uint32_t>::max();

double PlanDistance(const PointC& a, const PointC& b) { return std::hypot(b.x - a.x, b.y - a.y); }

struct SegmentS {  // between two prisms
  size_t from, to;
  double length;
};

struct PlacementS {              // which known point each prism is, if the frames lie like this
  std::vector<uint32_t> target;  // by prism
  int count = 0;
  double misfit = 0;  // mean, of length and height
};

// The prism segments that fit, for each square of a length, in bins. The last bin stands for all that is too long.
struct LengthsS {
  static constexpr size_t BINS = 1 << 15;
  double reach = 0, bin = 0;
  std::vector<std::vector<uint32_t>> segments{BINS + 1};
  std::array<char, BINS + 1> isUsed{};

  LengthsS(const std::vector<SegmentS>& all, double tolerance) {
    for (const SegmentS& segment : all) reach = std::max(reach, segment.length + tolerance);
    bin = reach * reach / (BINS - 1);
    for (size_t i = 0; i < all.size(); ++i) {
      const double shortest = std::max(0.0, all[i].length - tolerance), longest = all[i].length + tolerance;
      for (size_t k = size_t(shortest * shortest / bin); k <= size_t(longest * longest / bin); ++k) {
        segments[k].push_back(uint32_t(i));
        isUsed[k] = true;
      }
    }
  }
};

class MatcherC {
 public:
  MatcherC(const MatchingS&, const std::vector<PointC>& sources, const std::vector<PointC>& targets);
  bool Search();  // false: cancelled
  std::vector<MatchC> GetMatches() const;

 private:
  double Length(const PointC& a, const PointC& b) const {
    return m_rules.spatial ? std::hypot(b.x - a.x, b.y - a.y, b.z - a.z) : PlanDistance(a, b);
  }
  bool IsUsable(const PointC& p) const { return !std::isnan(Length(p, p)); }  // it has all that is compared
  std::vector<size_t> SpreadOut() const;
  bool Try(const std::vector<SegmentS>&);
  void Compare(const SegmentS&, uint32_t from, uint32_t to);
  void Place(const SegmentS&, uint32_t from, uint32_t to, double misfit);
  struct FrameS;
  uint32_t FindInPlan(const FrameS&, const PointC&, double& misfit) const;
  uint32_t FindByDistances(const PlacementS&, size_t source, double& misfit) const;
  void Keep(PlacementS);
  bool IsAsGood(const PlacementS& p) const { return p.misfit <= m_best + AS_GOOD + (p.count > 2 ? 0 : m_room); }

  const MatchingS& m_rules;
  const double m_reach = std::min(m_rules.plan, REACH), m_room = m_rules.plan - m_reach;
  const std::vector<PointC>&m_sources, &m_targets;
  std::vector<uint32_t> m_order;         // of the targets, by easting
  std::vector<double> m_x, m_y, m_z;     // in that order, with room for a block more
  std::vector<PlacementS> m_placements;  // those that name most prisms
  double m_best = 0;                     // misfit among them
};

constexpr size_t BLOCK = 64;  // targets looked at together: a fixed number, so that the compiler takes several at once

MatcherC::MatcherC(const MatchingS& rules, const std::vector<PointC>& sources, const std::vector<PointC>& targets)
    : m_rules(rules), m_sources(sources), m_targets(targets) {
  for (size_t i = 0; i < targets.size(); ++i)
    if (IsUsable(targets[i])) m_order.push_back(uint32_t(i));
  std::sort(m_order.begin(), m_order.end(), [&](uint32_t a, uint32_t b) { return targets[a].x < targets[b].x; });
  m_x.assign(m_order.size() + BLOCK, std::numeric_limits<double>::max());
  m_y.resize(m_x.size());
  m_z.resize(m_x.size());
  for (size_t i = 0; i < m_order.size(); ++i) {
    m_x[i] = targets[m_order[i]].x;
    m_y[i] = targets[m_order[i]].y;
    if (rules.spatial) m_z[i] = targets[m_order[i]].z;
  }
}

// Prisms in an order in which each lies far from those before: long segments place the others best.
std::vector<size_t> MatcherC::SpreadOut() const {
  std::vector<size_t> left, order;
  for (size_t i = 0; i < m_sources.size(); ++i)
    if (IsUsable(m_sources[i])) left.push_back(i);
  while (!left.empty()) {
    const std::vector<size_t> before = order.empty() ? std::vector<size_t>{left.front()} : order;
    std::vector<double> gaps;
    for (size_t i : left) {
      double gap = std::numeric_limits<double>::infinity();
      for (size_t other : before) gap = std::min(gap, Length(m_sources[i], m_sources[other]));
      gaps.push_back(gap);
    }
    const auto farthest = left.begin() + (std::max_element(gaps.begin(), gaps.end()) - gaps.begin());
    order.push_back(*farthest);
    left.erase(farthest);
  }
  return order;
}

// Every segment of some prisms is tried. A placement that names all but m prisms has two among any m + 2 of them.
bool MatcherC::Search() {
  const double shortest = m_rules.spatial ? 0.5 : 0.01, longest = m_rules.spatial ? 60 : 20000;
  const std::vector<size_t> order = SpreadOut();
  for (size_t tried = 1; tried < order.size(); ++tried) {
    std::vector<SegmentS> segments;
    for (size_t i = 0; i < tried; ++i) {
      const double length = Length(m_sources[order[i]], m_sources[order[tried]]);
      if (length > shortest && length < longest) segments.push_back({order[i], order[tried], length});
    }
    if (!Try(segments)) return false;
    const size_t named = m_placements.empty() ? 0 : size_t(m_placements.front().count);
    if (named + tried > order.size()) break;
  }
  return true;
}

// Looks only at pairs of targets that are no farther apart than the prisms, many at a time, and goes into them only
// when the length fits.
bool MatcherC::Try(const std::vector<SegmentS>& segments) {
  if (segments.empty()) return true;
  const LengthsS lengths(segments, m_rules.plan);
  const double perBin = 1 / lengths.bin, tooLong = double(LengthsS::BINS);
  std::array<int32_t, BLOCK> bins;
  for (size_t i = 0; i < m_order.size(); ++i) {
    for (size_t first = i + 1; first < m_order.size() && m_x[first] - m_x[i] <= lengths.reach; first += BLOCK) {
      for (size_t k = 0; k < BLOCK; ++k) {
        const double x = m_x[first + k] - m_x[i], y = m_y[first + k] - m_y[i], z = m_z[first + k] - m_z[i];
        bins[k] = int32_t(std::min(tooLong, (x * x + y * y + z * z) * perBin));
      }
      for (size_t k = 0; k < BLOCK; ++k)
        if (lengths.isUsed[size_t(bins[k])])
          for (uint32_t segment : lengths.segments[size_t(bins[k])])
            Compare(segments[segment], m_order[i], m_order[first + k]);
    }
    if (m_rules.onTarget && !m_rules.onTarget()) return false;
  }
  return true;
}

void MatcherC::Compare(const SegmentS& segment, uint32_t from, uint32_t to) {
  double misfit = std::abs(Length(m_targets[from], m_targets[to]) - segment.length);
  if (misfit > m_rules.plan) return;
  bool forward = true, backward = true;
  if (!m_rules.spatial) {
    const double seen = m_sources[segment.to].z - m_sources[segment.from].z,
                 known = m_targets[to].z - m_targets[from].z;
    const bool tells = std::abs(known) > LEVEL && !std::isnan(seen);
    const double apart = std::abs(std::abs(known) - std::abs(seen)),  // NaN: a height is missing
        height = tells ? apart : std::min(m_rules.height, apart);
    if (height > m_rules.height) return;
    misfit += height;
    if (std::abs(known) > m_rules.height && std::abs(seen) > m_rules.height) {  // which end is higher is certain
      forward = (known > 0) == (seen > 0);
      backward = !forward;
    }
  }
  if (forward) Place(segment, from, to, misfit);
  if (backward) Place(segment, to, from, misfit);
}

struct MatcherC::FrameS {  // from the prisms' frame into that of the known points
  PointC centre, to;
  double cosine, sine, height, level;
  FrameS(const PointC& a, const PointC& b, const PointC& p, const PointC& q)
      : centre{(a.x + b.x) / 2, (a.y + b.y) / 2, 0}, to{(p.x + q.x) / 2, (p.y + q.y) / 2, 0} {
    const double sx = b.x - a.x, sy = b.y - a.y, tx = q.x - p.x, ty = q.y - p.y, s = std::hypot(sx, sy),
                 t = std::hypot(tx, ty);
    const double scale = std::clamp(t / s, 1 - MOST_SCALE, 1 + MOST_SCALE) / (s * t);
    cosine = (sx * tx + sy * ty) * scale;
    sine = (sx * ty - sy * tx) * scale;
    height = std::isnan(p.z - a.z) ? q.z - b.z : p.z - a.z;
    level = std::hypot(p.z, q.z) <= LEVEL ? 0 : std::numeric_limits<double>::quiet_NaN();  // 0 stands for none
  }
  PointC operator()(const PointC& p) const {
    const double x = p.x - centre.x, y = p.y - centre.y;
    return {to.x + cosine * x - sine * y, to.y + sine * x + cosine * y, p.z + height};
  }
};

uint32_t MatcherC::FindInPlan(const FrameS& frame, const PointC& source, double& misfit) const {
  const PointC seen = frame(source);
  uint32_t found = NOBODY;
  const auto end = m_x.begin() + long(m_order.size());
  for (auto x = std::lower_bound(m_x.begin(), end, seen.x - m_reach); x != end && *x <= seen.x + m_reach; ++x) {
    const uint32_t target = m_order[size_t(x - m_x.begin())];
    const double plan = PlanDistance(m_targets[target], seen), known = m_targets[target].z;
    double height = std::abs(known - seen.z);
    if (std::abs(known - frame.level) <= LEVEL) height = std::min(height, m_rules.height);
    if (plan > m_reach || height > m_rules.height) continue;
    const double miss = plan + (std::isnan(height) ? 0 : height);
    if (found != NOBODY && miss >= misfit) continue;
    found = target;
    misfit = miss;
  }
  return found;
}

uint32_t MatcherC::FindByDistances(const PlacementS& placement, size_t source, double& misfit) const {
  uint32_t found = NOBODY;
  double least = m_reach;
  for (uint32_t target : m_order) {
    double worst = 0;
    for (size_t i = 0; i < m_sources.size() && worst <= least; ++i)
      if (placement.target[i] != NOBODY)
        worst = std::max(worst, std::abs(Length(m_targets[target], m_targets[placement.target[i]]) -
                                         Length(m_sources[source], m_sources[i])));
    if (!(worst <= least)) continue;
    found = target;
    least = misfit = worst;
  }
  return found;
}

void MatcherC::Place(const SegmentS& segment, uint32_t from, uint32_t to, double misfit) {
  PlacementS placement{std::vector<uint32_t>(m_sources.size(), NOBODY), 2, misfit};
  placement.target[segment.from] = from;
  placement.target[segment.to] = to;
  const int most = m_placements.empty() ? 0 : m_placements.front().count;
  int left = int(m_sources.size()) - 2;
  const FrameS frame(m_sources[segment.from], m_sources[segment.to], m_targets[from], m_targets[to]);
  for (size_t i = 0; i < m_sources.size() && placement.count + left >= most; ++i) {
    if (i == segment.from || i == segment.to) continue;
    --left;
    double miss = 0;
    const uint32_t target =
        m_rules.spatial ? FindByDistances(placement, i, miss) : FindInPlan(frame, m_sources[i], miss);
    if (target == NOBODY || std::count(placement.target.begin(), placement.target.end(), target)) continue;
    placement.target[i] = target;
    placement.misfit += miss;
    ++placement.count;
  }
  if (placement.count < most) return;
  // an unknown scale is no misfit as soon as a third prism agrees with it
  if (placement.count > 2) placement.misfit -= std::min(misfit, m_room);
  placement.misfit /= placement.count - 1;
  Keep(std::move(placement));
}

void MatcherC::Keep(PlacementS placement) {
  if (m_placements.empty() || placement.count > m_placements.front().count) {
    m_placements.clear();
    m_best = placement.misfit;
  }
  m_best = std::min(m_best, placement.misfit);
  if (IsAsGood(placement)) m_placements.push_back(std::move(placement));
}

// What all placements that are as good agree on. Two points fix a frame, so less than two is nothing.
std::vector<MatchC> MatcherC::GetMatches() const {
  std::vector<uint32_t> agreed;
  for (const PlacementS& placement : m_placements) {
    if (!IsAsGood(placement)) continue;  // a better one came later
    if (agreed.empty()) agreed = placement.target;
    for (size_t i = 0; i < agreed.size(); ++i)
      if (agreed[i] != placement.target[i]) agreed[i] = NOBODY;
  }
  std::vector<MatchC> matches;
  for (size_t i = 0; i < agreed.size(); ++i)
    if (agreed[i] != NOBODY) matches.push_back({i, agreed[i], std::numeric_limits<double>::infinity()});
  if (matches.size() < 2) return {};
  for (MatchC& a : matches)
    for (const MatchC& b : matches)
      if (a.source != b.source)
        a.error = std::min(a.error, std::abs(Length(m_sources[a.source], m_sources[b.source]) -
                                             Length(m_targets[a.target], m_targets[b.target])));
  std::stable_sort(matches.begin(), matches.end(), [](const MatchC& a, const MatchC& b) { return a.error < b.error; });
  return matches;
}
}

std::optional<std::vector<MatchC>> MatchingS::Find(const std::vector<PointC>& sources,
                                                   const std::vector<PointC>& targets) const {
  MatcherC matcher(*this, sources, targets);
  if (!matcher.Search()) return std::nullopt;
  return matcher.GetMatches();
}
}
