#include "resection/WZD_Matching.h"

namespace WZD {
namespace {
constexpr double LEVEL = 0.01;    // height differences up to here say nothing
constexpr double AS_GOOD = 0.01;  // differences that measuring cannot tell apart

struct FitS {  // a control segment that fits a prism segment
  uint32_t from, to;
  double cost, error;
};

struct BestFitsS {  // the best one and all that are as good
  double cost = std::numeric_limits<double>::infinity();
  std::vector<FitS> fits;
  void Take(const FitS& fit) {
    if (fit.cost > cost + AS_GOOD) return;
    cost = std::min(cost, fit.cost);
    fits.push_back(fit);
  }
  void Close() {
    std::erase_if(fits, [this](const FitS& fit) { return fit.cost > cost + AS_GOOD; });
  }
};

struct SegmentS {  // between two prisms
  size_t from, to;
  double length, height;
  BestFitsS best, withoutHeights;
  std::vector<std::pair<uint32_t, uint32_t>> links;  // ends of the fitting control segments, in both directions, sorted

  bool Links(uint32_t a, uint32_t b) const { return std::binary_search(links.begin(), links.end(), std::pair(a, b)); }
};

struct VotesS {
  int count = 0;
  double error = std::numeric_limits<double>::infinity();
};

double Area(const PointC& a, const PointC& b, const PointC& c) {
  return (b.x - a.x) * (c.y - a.y) - (b.y - a.y) * (c.x - a.x);
}

class MatcherC {
 public:
  MatcherC(const MatchingS& rules, const std::vector<PointC>& sources, const std::vector<PointC>& targets)
      : m_rules(rules), m_sources(sources), m_targets(targets) {}

  void MakeSegments();
  bool FindFits();
  void Vote();
  std::vector<MatchC> Choose() const;

 private:
  struct LengthsS;
  double Length(const PointC& a, const PointC& b) const {
    return m_rules.spatial ? std::hypot(b.x - a.x, b.y - a.y, b.z - a.z) : std::hypot(b.x - a.x, b.y - a.y);
  }
  void Compare(SegmentS&, uint32_t from, uint32_t to, double length) const;
  bool Closes(const SegmentS&, uint32_t from, uint32_t to) const;
  bool IsMirrored(const SegmentS&, size_t third, uint32_t from, uint32_t to, uint32_t thirdTarget) const;
  const SegmentS* Between(size_t a, size_t b) const;

  const MatchingS& m_rules;
  const std::vector<PointC>&m_sources, &m_targets;
  std::vector<SegmentS> m_segments;
  std::map<std::pair<size_t, size_t>, size_t> m_index;  // of the segment between two prisms
  std::map<std::pair<size_t, uint32_t>, VotesS> m_votes;
};

void MatcherC::MakeSegments() {
  const double shortest = m_rules.spatial ? 0.5 : 0.01, longest = m_rules.spatial ? 60 : 20000;
  for (size_t a = 0; a < m_sources.size(); ++a)
    for (size_t b = a + 1; b < m_sources.size(); ++b) {
      const double length = Length(m_sources[a], m_sources[b]);
      if (!(length > shortest && length < longest)) continue;
      m_index[{a, b}] = m_segments.size();
      m_segments.push_back({a, b, length, m_sources[b].z - m_sources[a].z});
    }
}

const SegmentS* MatcherC::Between(size_t a, size_t b) const {
  const auto found = m_index.find(std::minmax(a, b));
  return found == m_index.end() ? nullptr : &m_segments[found->second];
}

// The fitting prism segments for each square of a length, in bins. The last bin stands for all that is too long.
struct MatcherC::LengthsS {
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

// Looks only at pairs of targets that are no farther apart than the prisms, many at a time, and goes into them only
// when the length fits.
bool MatcherC::FindFits() {
  if (m_segments.empty()) return true;
  const LengthsS lengths(m_segments, m_rules.plan);
  constexpr size_t block = 64;  // a fixed number, so that the compiler takes several at once

  std::vector<uint32_t> order;
  for (size_t i = 0; i < m_targets.size(); ++i)
    if (std::isfinite(m_targets[i].x) && std::isfinite(m_targets[i].y)) order.push_back(uint32_t(i));
  std::sort(order.begin(), order.end(), [this](uint32_t a, uint32_t b) { return m_targets[a].x < m_targets[b].x; });
  std::vector<double> x(order.size() + block, std::numeric_limits<double>::max()), y(x.size()), z(x.size());
  for (size_t i = 0; i < order.size(); ++i) {
    x[i] = m_targets[order[i]].x;
    y[i] = m_targets[order[i]].y;
    if (m_rules.spatial) z[i] = m_targets[order[i]].z;
  }

  const double perBin = 1 / lengths.bin, tooLong = double(LengthsS::BINS);
  std::array<int32_t, block> bins;
  for (size_t i = 0; i < order.size(); ++i) {
    for (size_t first = i + 1; first < order.size() && x[first] - x[i] <= lengths.reach; first += block) {
      for (size_t k = 0; k < block; ++k) {
        const double dx = x[first + k] - x[i], dy = y[first + k] - y[i], dz = z[first + k] - z[i];
        bins[k] = int32_t(std::min(tooLong, (dx * dx + dy * dy + dz * dz) * perBin));  // without a height: too long
      }
      for (size_t k = 0; k < block; ++k) {
        if (!lengths.isUsed[size_t(bins[k])]) continue;
        const uint32_t a = order[i], b = order[first + k];
        const double length = Length(m_targets[a], m_targets[b]);
        for (uint32_t segment : lengths.segments[size_t(bins[k])]) Compare(m_segments[segment], a, b, length);
      }
    }
    if (m_rules.onTarget && !m_rules.onTarget()) return false;
  }
  return true;
}

void MatcherC::Compare(SegmentS& segment, uint32_t from, uint32_t to, double length) const {
  const double difference = std::abs(length - segment.length);
  if (difference > m_rules.plan) return;
  FitS fit{from, to, difference, difference};
  if (!m_rules.spatial) {
    const double height = m_targets[to].z - m_targets[from].z;
    if (std::abs(height) > LEVEL && !std::isnan(segment.height)) {
      const double misfit = std::abs(std::abs(height) - std::abs(segment.height));
      if (misfit > m_rules.height) return;
      fit.cost = fit.error = difference + misfit;
    } else {
      fit.cost += m_rules.height;
    }
    if (std::isnan(m_targets[from].z) && std::isnan(m_targets[to].z)) segment.withoutHeights.Take(fit);
  }
  segment.best.Take(fit);
}

// Does a third prism agree that the first one is `from` and the second one `to`?
bool MatcherC::Closes(const SegmentS& segment, uint32_t from, uint32_t to) const {
  for (size_t third = 0; third < m_sources.size(); ++third) {
    const SegmentS* one = third == segment.from ? nullptr : Between(segment.from, third);
    const SegmentS* other = third == segment.to ? nullptr : Between(segment.to, third);
    if (!one || !other) continue;
    for (auto link = std::lower_bound(one->links.begin(), one->links.end(), std::pair(from, 0u));
         link != one->links.end() && link->first == from; ++link)
      if (link->second != to && other->Links(to, link->second) && !IsMirrored(segment, third, from, to, link->second))
        return true;
  }
  return false;
}

bool MatcherC::IsMirrored(const SegmentS& segment, size_t third, uint32_t from, uint32_t to,
                          uint32_t thirdTarget) const {
  if (m_rules.spatial) return false;
  const PointC &a = m_sources[segment.from], &b = m_sources[segment.to], &c = m_sources[third];
  const double area = Area(a, b, c), longest = std::max({segment.length, Length(a, c), Length(b, c)});
  if (std::abs(area) <= 2 * m_rules.plan * longest) return false;  // nearly on a line
  return area * Area(m_targets[from], m_targets[to], m_targets[thirdTarget]) < 0;
}

void MatcherC::Vote() {
  for (SegmentS& segment : m_segments) {
    segment.best.Close();
    segment.withoutHeights.Close();
    std::vector<FitS>& fits = segment.best.fits;
    if (segment.withoutHeights.cost > segment.best.cost + AS_GOOD)
      fits.insert(fits.end(), segment.withoutHeights.fits.begin(), segment.withoutHeights.fits.end());
    for (const FitS& fit : fits) segment.links.insert(segment.links.end(), {{fit.from, fit.to}, {fit.to, fit.from}});
    std::sort(segment.links.begin(), segment.links.end());
  }
  const auto vote = [this](size_t source, uint32_t target, double error) {
    VotesS& votes = m_votes[{source, target}];
    ++votes.count;
    votes.error = std::min(votes.error, error);
  };
  for (const SegmentS& segment : m_segments)
    for (const FitS& fit : segment.best.fits) {
      const double height = m_targets[fit.to].z - m_targets[fit.from].z;
      const bool tells =
          !m_rules.spatial && std::abs(height) > m_rules.height && std::abs(segment.height) > m_rules.height;
      const bool same = (height > 0) == (segment.height > 0);
      if (tells ? same : Closes(segment, fit.from, fit.to)) {
        vote(segment.from, fit.from, fit.error);
        vote(segment.to, fit.to, fit.error);
      }
      if (tells ? !same : Closes(segment, fit.to, fit.from)) {
        vote(segment.from, fit.to, fit.error);
        vote(segment.to, fit.from, fit.error);
      }
    }
}

std::vector<MatchC> MatcherC::Choose() const {
  struct PairS {
    MatchC match;
    int votes;
  };
  std::vector<PairS> pairs;
  for (const auto& [pair, votes] : m_votes) pairs.push_back({{pair.first, pair.second, votes.error}, votes.count});
  std::stable_sort(pairs.begin(), pairs.end(), [](const PairS& a, const PairS& b) {
    return a.votes != b.votes ? a.votes > b.votes : a.match.error < b.match.error;
  });

  std::vector<PairS> chosen;
  std::set<size_t> sources, targets;  // named by a pair before, chosen or not
  for (auto begin = pairs.begin(); begin != pairs.end();) {
    const auto end = std::find_if(begin, pairs.end(), [&](const PairS& p) {
      return p.votes != begin->votes || p.match.error > begin->match.error + AS_GOOD;
    });
    std::map<size_t, int> sourceUses, targetUses;  // among equals nobody wins
    for (auto p = begin; p != end; ++p) ++sourceUses[p->match.source], ++targetUses[p->match.target];
    for (auto p = begin; p != end; ++p)
      if (sourceUses[p->match.source] == 1 && targetUses[p->match.target] == 1 && !sources.count(p->match.source) &&
          !targets.count(p->match.target))
        chosen.push_back(*p);
    for (; begin != end; ++begin) sources.insert(begin->match.source), targets.insert(begin->match.target);
  }

  std::vector<MatchC> matches;
  for (const PairS& p : chosen)
    if (p.votes >= pairs.front().votes - 2 && (matches.size() < 2 || p.votes > 1)) matches.push_back(p.match);
  return matches;
}
}

std::optional<std::vector<MatchC>> MatchingS::Find(const std::vector<PointC>& sources,
                                                   const std::vector<PointC>& targets) const {
  MatcherC matcher(*this, sources, targets);
  matcher.MakeSegments();
  if (!matcher.FindFits()) return std::nullopt;
  matcher.Vote();
  return matcher.Choose();
}
}
