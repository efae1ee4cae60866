#include "files/Sections.h"

#include <complex>

#include "design/Layer.h"
#include "files/LandXmlFile.h"
#include "line/Axis.h"

namespace RCL {
constexpr double UPRIGHT = 1e-5;  // points of a section that lie above each other, as exactly as offsets are written
constexpr size_t MOST_STEPS = 1000000;  // chords between cross sections: 300 MB

namespace {
using CodedPointsT = std::vector<SectionS::PointS>;
// Of the ring around a course its top stays; the answer is its underside
CodedPointsT SplitBody(CodedPointsT& ring) {
  if (ring.size() < 3 || !std::ranges::all_of(ring, &SectionS::PointS::hasPlace)) return {};
  if (ring.front().offset == ring.back().offset && ring.front().height == ring.back().height) ring.pop_back();
  double area = 0;  // above zero: the top runs from left to right
  for (size_t i = 0; i < ring.size(); ++i) {
    const auto &a = ring[i], &b = ring[(i + 1) % ring.size()];
    area += (b.offset - a.offset) * (a.height + b.height);
  }
  if (area < 0) std::reverse(ring.begin(), ring.end());
  const auto isAside = [](int side) {
    return [side](const auto& a, const auto& b) {
      return std::abs(a.offset - b.offset) < UPRIGHT ? a.height > b.height : side * a.offset > side * b.offset;
    };
  };
  std::rotate(ring.begin(), std::min_element(ring.begin(), ring.end(), isAside(-1)), ring.end());
  const auto right = std::min_element(ring.begin(), ring.end(), isAside(1));
  CodedPointsT underside(right + 1, ring.end());
  if (underside.empty() || underside.front().offset < right->offset - UPRIGHT)
    underside.insert(underside.begin(), *right);
  if (underside.back().offset > ring.front().offset + UPRIGHT) underside.push_back(ring.front());
  ring.erase(right + 1, ring.end());
  return underside;
}

using CornersT = std::vector<GMP::Point3DC>;  // offsets and heights
struct TunnelProfileS {
  CornersT corners;
  bool isClosed;
};
TunnelProfileS ReadTunnelProfile(const SectionS::SurfaceS& surface, double level) {
  TunnelProfileS profile{{}, surface.isClosed};
  CornersT& corners = profile.corners;
  for (const auto& point : surface.points) {
    if (!point.hasPlace) continue;
    const GMP::Point3DC place(point.offset, point.height - level);
    if (corners.empty() || MAT::GetPlanDistance(corners.back(), place) >= SHORTEST) corners.push_back(place);
  }
  if (corners.size() > 1 && MAT::GetPlanDistance(corners.front(), corners.back()) < ROUNDING)
    corners.pop_back(), profile.isClosed = true;
  double area = 0;  // above zero: anticlockwise. Inside and outside are told by the way of the first profile
  for (size_t i = 0; i < corners.size(); ++i) {
    const auto &a = corners[i], &b = corners[(i + 1) % corners.size()];
    area += a.GetX() * b.GetY() - b.GetX() * a.GetY();
  }
  if (area > 0) std::reverse(corners.begin() + profile.isClosed, corners.end());
  return profile;
}
// A roadway in a tunnel has just its lines
bool IsFlat(const CornersT& corners) {
  if (corners.empty()) return true;
  const auto [left, right] = std::ranges::minmax(corners, {}, [](const auto& corner) { return corner.GetX(); });
  const auto [low, high] = std::ranges::minmax(corners, {}, [](const auto& corner) { return corner.GetY(); });
  return high.GetY() - low.GetY() < 0.2 * (right.GetX() - left.GetX());
}
// Between two profiles a tunnel leads from each corner to the one with the same number. Some programs begin each
// profile elsewhere.
void GoOnAround(const CornersT& last, TunnelProfileS& profile) {
  CornersT& corners = profile.corners;
  const size_t count = corners.size();
  if (count != last.size() || !profile.isClosed) return;
  const auto getGap = [&](size_t first, double most) {
    double gap = 0;
    for (size_t i = 0; i < count && gap < most; ++i) gap += MAT::GetPlanDistance(last[i], corners[(first + i) % count]);
    return gap;
  };
  size_t best = 0;
  double most = getGap(0, HUGE_VAL) / 2;  // one that grows or tilts stays as it is
  for (size_t first = 1; first < count; ++first)
    if (const double gap = getGap(first, most); gap < most) best = first, most = gap;
  std::rotate(corners.begin(), corners.begin() + long(best), corners.end());
}
GMP::PolycurveC MakeCurve(const TunnelProfileS& profile) {
  GMP::PolycurveC curve;
  const CornersT& corners = profile.corners;
  const size_t count = corners.size() - (profile.isClosed ? 0 : 1);
  for (size_t i = 0; i < count; ++i) curve.AddSegment(GMP::LineC(corners[i], corners[(i + 1) % corners.size()]));
  return curve;
}

class TunnelsC {
 public:
  // False: the surface has lines. An open vault may be a cutting before the portal: it has both
  bool Add(const SectionS& section, const SectionS::SurfaceS& surface, const StringC& course, double level,
           double chainage) {
    const auto countNamesakes = [&surface](std::span<const SectionS::SurfaceS> surfaces) {
      return std::ranges::count(surfaces, surface.name, &SectionS::SurfaceS::name);
    };
    auto profile = ReadTunnelProfile(surface, level);
    const bool isVault = countNamesakes(section.surfaces) == 1 && !IsFlat(profile.corners);
    if (profile.corners.size() < 3 || !(profile.isClosed || isVault)) return false;
    const auto before = countNamesakes({section.surfaces.data(), &surface});  // 1: the outside of a lining
    const StringC key = before > 0 ? course + StringC::Formatted(L" %d", before + 1) : course;
    CornersT& last = m_last[key];
    GoOnAround(last, profile);
    profiles[key].push_back({surface.name.IsEmpty() ? L"Profile" : surface.name, MakeCurve(profile), chainage});
    last = profile.corners;
    return profile.isClosed;
  }
  std::map<StringC, std::vector<PlanS::ProfileS>> profiles;  // by course

 private:
  std::map<StringC, CornersT> m_last;
};

struct StretchS {  // without a corner
  double from, to;
  double step;  // so long may a chord be; 0: as long as the stretch
};
std::vector<StretchS> GetStretches(const AxisC& axis) {
  constexpr double sagitta = 1e-3, shortest = 0.25;  // kerbs of a roundabout are narrow arcs
  std::vector<StretchS> stretches;
  for (const auto& [from, to] : axis.GetSmoothStretches()) {
    double curvature = 0;
    for (const double part : {0.001, 0.5, 0.999}) {
      const double distance = from + part * (to - from);
      const auto plan = axis.GetPlan(distance, false);
      const double radius = axis.GetHeight(distance, plan, false).radius;
      curvature = std::max({curvature, std::abs(plan.curvature), std::isnan(radius) ? 0 : std::abs(1 / radius)});
    }
    stretches.push_back({from, to, curvature > 1e-12 ? std::max(shortest, std::sqrt(8 * sagitta / curvature)) : 0});
  }
  return stretches;
}
// The ends of the chords from one section to the next. The start isn't among them.
std::vector<double> GetSteps(const std::vector<StretchS>& stretches, double from, double to) {
  std::vector<double> steps;
  double at = from;
  auto stretch = std::upper_bound(stretches.begin(), stretches.end(), from + SHORTEST,
                                  [](double distance, const StretchS& s) { return distance < s.to; });
  for (; stretch != stretches.end() && stretch->from < to - SHORTEST; ++stretch) {
    if (stretch->from > at + SHORTEST) steps.push_back(at = stretch->from);  // across a gap
    const double length = std::min(stretch->to, to) - at;
    const double wanted = stretch->step > 0 ? std::ceil(length / stretch->step) : 1;
    if (wanted > MOST_STEPS) throw BadFileS{"Cross sections lie too far apart"};
    const int count = std::max(1, int(wanted));
    for (int k = 1; k <= count; ++k) steps.push_back(at + k * length / count);
    at += length;
  }
  if (steps.empty() || to > at + SHORTEST) steps.push_back(to);
  steps.back() = to;
  return steps;
}

struct AxisS {
  explicit AxisS(const Ptr<GMP::Polyline3DC>& road) : line(road), stretches(GetStretches(AxisC::Of(line))) {}
  GMP::Point3DC GetPlace(double distance, double offset) const {
    Ptr<Polyline3DInfoI> info;
    Ptr<Compute3DResultC> place;
    line.Compute3D(distance, offset, 0.0, info, place);
    return place->GetPoint();
  }
  double GetLevel(double distance) const { return line.HasProfile() ? GetPlace(distance, 0).GetZ() : 0; }

  StringlineC line;
  std::vector<StretchS> stretches;
  std::vector<double> sections;  // their distances, in order
};

struct PointS {
  double distance, offset, rise;  // rise: above the profile, or above zero without one
};
using PointsT = std::vector<std::pair<std::string, PointS>>;  // of a section
class SurfaceC {  // its lines stand from left to right, those of a kerb as the sections lead over it
 public:
  struct LineS {
    std::string name;
    std::vector<PointS> points;
  };
  // A section's points, from left to right
  void Add(PointsT& section) {
    Name(section);
    auto next = lines.begin();
    for (auto& [name, point] : section) {
      auto [place, isNew] = m_places.try_emplace(name);
      if (isNew) place->second = lines.insert(next, {name, {}});
      place->second->points.push_back(point);
      next = std::next(place->second);
    }
  }
  std::list<LineS> lines;

 private:
  // Points get their side behind the code and are counted outwards, but go on from those of the last section: a kerb
  // past an island whose kerbs have its code, a crown now left, now right of the axis
  void Name(PointsT& section) {
    std::map<std::string, PointsT> codes;
    for (const auto& [code, point] : section) codes[code].push_back({{}, point});
    for (auto& [code, points] : codes) {
      GoOn(m_last[code], points);
      const auto right = std::ranges::find_if(points, [](const auto& p) { return p.second.offset >= 0; });
      std::set<std::string> taken;
      for (const auto& point : points) taken.insert(point.first);
      Count(code + " L", std::make_reverse_iterator(right), points.rend(), taken);
      const auto aside = std::find_if(right, points.end(), [](const auto& p) { return p.second.offset > 0; });
      Count(code, right, aside, taken);
      Count(code + " R", aside, points.end(), taken);
    }
    std::map<std::string, size_t> next;
    for (auto& point : section) {
      const std::string code = point.first;
      point.first = codes[code][next[code]++].first;
    }
    for (auto& [code, points] : codes) m_last[code] = std::move(points);
  }
  // As many of each side as can, none past another: those that keep their place, or their place beside a neighbour.
  // Where all move far, a single one begins or ends outside the others, while the kerbs of an island lie inside.
  static void GoOn(const PointsT& last, PointsT& now) {
    constexpr double most = 2;  // metres: so far a crown moves over the axis, while the kerb of a path changes sides
    const auto isNear = [](const auto& a, const auto& b) { return std::abs(a.second.offset - b.second.offset) < most; };
    const bool isCrown = now.size() <= 2 && std::ranges::equal(last, now, isNear);  // or both edges of a gutter
    const bool isSingle = std::abs(int(now.size()) - int(last.size())) == 1;
    const double outside = isSingle ? 0.002 : -0.002;  // between equals
    const double near = isSingle ? 0.05 : 0;           // the edge of a slip road goes on outside the nose that begins
    constexpr double far = 0.75, all = 1e6;            // metres: a longer move tells nothing; longer than all ways
    struct WayS {
      bool operator<(const WayS& other) const { return way < other.way; }
      double way = 0;
      std::complex<double> move;  // of the neighbour of the next pair: aside and up
      const WayS* before = nullptr;
      size_t from = 0, to = 0;
    };
    std::vector ways(last.size() + 1, std::vector<WayS>(now.size() + 1)), pairs = ways;  // of the first ones of both
    for (size_t i = 1; i <= last.size(); ++i)
      for (size_t j = 1; j <= now.size(); ++j) {
        const PointS &from = last[i - 1].second, &to = now[j - 1].second;
        const std::complex<double> move(to.offset - from.offset, to.rise - from.rise);
        const double own = outside * std::abs(from.offset + to.offset) + near * std::min(3.0, std::abs(move)) - all;
        if (isCrown || (from.offset < 0) == (to.offset < 0))
          for (const WayS* w : {&ways[i - 1][j - 1], &pairs[i - 1][j - 1]})
            pairs[i][j] =
                std::min(pairs[i][j], {w->way + own + std::min(far, std::abs(w->move - move)), move, w, i, j});
        ways[i][j] = std::min({ways[i - 1][j], ways[i][j - 1], pairs[i][j]});
        ways[i][j].move = 0;
      }
    for (const WayS* w = &ways.back().back(); w->before; w = w->before) now[w->to - 1].first = last[w->from - 1].first;
  }
  template <class T>
  static void Count(const std::string& name, T point, T end, std::set<std::string>& taken) {
    for (int number = 1; point != end; ++point)
      while (point->first.empty()) {
        const std::string counted = number > 1 ? name + std::to_string(number) : name;
        if (taken.insert(counted).second) point->first = counted;
        ++number;
      }
  }

  std::map<std::string, std::list<LineS>::iterator> m_places;
  std::map<std::string, PointsT> m_last;  // by code, with their names
};
// Sections are written from left to right, from right to left, or outwards from the axis.
void SortFromLeft(PointsT& section) {
  const auto isLeftOf = [](const auto& a, const auto& b) { return a.second.offset < b.second.offset; };
  for (size_t first = 0, last = 0; first < section.size(); first = last) {
    const double offset = section[first].second.offset;
    while (last < section.size() && std::abs(section[last].second.offset - offset) < UPRIGHT)
      section[last++].second.offset = offset;
    const bool goesLeft = first > 0 ? isLeftOf(section[first], section[first - 1])
                                    : last < section.size() && isLeftOf(section[last], section[first]);
    if (goesLeft) std::reverse(section.begin() + long(first), section.begin() + long(last));
  }
  std::stable_sort(section.begin(), section.end(), isLeftOf);
}

void WarnOnce(PlanS& plan, const std::string& text) {  // not for each of a thousand sections
  if (std::ranges::find(plan.warnings, text) == plan.warnings.end()) plan.warnings.push_back(text);
}

PointsT TakePoints(const CodedPointsT& coded, double distance, double level, PlanS& plan) {
  PointsT points;
  for (const auto& [code, hasPlace, offset, height] : coded) {
    if (!hasPlace) {
      WarnOnce(plan, "Points of cross sections without height are left out");
      continue;
    }
    const double beside = std::abs(offset) < UPRIGHT ? 0 : offset;
    points.push_back({code, {distance, beside, height - level}});
  }
  SortFromLeft(points);
  return points;
}

// The left and the right half of a section, or bodies of one course beside each other
void Merge(PointsT part, PointsT& section) {
  if (section.empty()) return section.swap(part);
  for (const auto& point : part) {
    const auto isSame = [&point](const auto& other) {
      return other.first == point.first && std::abs(other.second.offset - point.second.offset) < ROUNDING &&
             std::abs(other.second.rise - point.second.rise) < ROUNDING;
    };
    if (std::ranges::none_of(section, isSame)) section.push_back(point);
  }
  std::ranges::stable_sort(section, {}, [](const auto& point) { return point.second.offset; });
}

struct JoinedS {
  double distance;  // of its first point
  Ptr<GMP::Polyline3DC> line;
};
// A section without this code parts the line: nobody stakes one with a gap
std::vector<JoinedS> Join(const std::vector<PointS>& points, const AxisS& axis, size_t& allSteps) {
  const auto place = [&axis](const PointS& p) {
    const GMP::Point3DC result = axis.GetPlace(p.distance, p.offset);
    return GMP::Point3DC(result.GetX(), result.GetY(), axis.GetLevel(p.distance) + p.rise);
  };
  std::vector<JoinedS> lines;
  bool isParted = true;
  for (size_t i = 1; i < points.size(); ++i) {
    const auto &a = points[i - 1], &b = points[i];
    const auto between = std::upper_bound(axis.sections.begin(), axis.sections.end(), a.distance + SHORTEST);
    if (between == axis.sections.end() || *between < b.distance - SHORTEST) {
      isParted = true;
      continue;
    }
    if (std::exchange(isParted, false)) lines.push_back({a.distance, MakePtr<GMP::Polyline3DC>()});
    auto& line = lines.back().line;
    auto steps = GetSteps(axis.stretches, a.distance, b.distance);
    if ((allSteps += steps.size()) > MOST_STEPS) throw BadFileS{"Cross sections lie too far apart"};
    steps.pop_back();
    const GMP::Point3DC from = place(a), to = place(b);
    GMP::MultipointCurveC bend;  // one element: whoever stakes the line isn't led to each of its chords
    bend.SetFromPoint(from), bend.SetToPoint(to);
    for (const double distance : steps) {
      const double t = (distance - a.distance) / (b.distance - a.distance);
      const auto between = place({distance, std::lerp(a.offset, b.offset, t), std::lerp(a.rise, b.rise, t)});
      bend.AddPoints(1, &between);
    }
    if (steps.empty())
      line->AddSegment(GMP::LineC(from, to));
    else
      line->AddSegment(bend);
  }
  std::erase_if(lines, [](const JoinedS& joined) { return joined.line->IsEmpty(); });
  return lines;
}

// A road with what its cross sections make: lines by course, and tunnels
class RoadC {
 public:
  RoadC(PlanS& plan, size_t centreline)
      : m_plan(plan),
        m_centreline(centreline),
        m_name(plan.lines[centreline].name),
        m_start(plan.lines[centreline].chainage.start.GetDbl()),
        m_axis(plan.lines[centreline].line) {}

  void Take(const SectionS& section, bool isTunnel) {
    const double written = section.station - m_start;
    const double distance = std::clamp(written, 0.0, m_axis.line.GetLength().GetDbl());
    if (!(std::abs(written - distance) < 4 * ROUNDING))
      return WarnOnce(m_plan, "Cross sections beside their alignment are left out");
    if (!section.fault.empty()) throw BadFileS{section.fault};
    if (section.surfaces.empty()) return;  // of the ground alone
    m_axis.sections.push_back(distance);
    const double level = m_axis.GetLevel(distance);
    std::map<StringC, PointsT> found;
    const auto add = [&](const StringC& course, const CodedPointsT& points) {
      Merge(TakePoints(points, distance, level, m_plan), found[course]);
    };
    for (const SectionS::SurfaceS& surface : section.surfaces) {
      const StringC& course = surface.name.IsEmpty() ? m_name : surface.name;
      if (isTunnel && m_tunnels.Add(section, surface, course, level, m_start + distance)) continue;
      CodedPointsT points = surface.points;
      if (surface.isClosed) add(course + L" low", SplitBody(points));
      add(course, points);
    }
    for (auto& [course, points] : found)
      if (!points.empty()) m_surfaces[course].Add(points);
  }

  void AddTunnels(const RoadNamesS& roads, const StringC& road) {
    if (!m_tunnels.profiles.empty() && !m_axis.line.HasProfile())
      WarnOnce(m_plan, "The axis of a tunnel has no heights: nothing can be compared with the tunnel");
    CourseNamesC::LinesT none;
    for (const auto& [course, profiles] : m_tunnels.profiles) none[course];
    const CourseNamesC names(roads, road, none);
    const auto isHole = [](const PlanS::ProfileS& a, const PlanS::ProfileS& b) {
      return a.curve.GetSegmentCount() != b.curve.GetSegmentCount() && b.chainage - a.chainage > SHORTEST;
    };
    for (auto& [course, profiles] : m_tunnels.profiles) {
      if (profiles.size() == 1) {  // one for the whole tunnel
        profiles.push_back(profiles.front());
        profiles.front().chainage = m_start, profiles.back().chainage = m_start + m_axis.line.GetLength().GetDbl();
      }
      if (std::ranges::adjacent_find(profiles, isHole) != profiles.end())
        WarnOnce(m_plan, "Between tunnel profiles with different numbers of corners nothing can be compared");
      if (!m_surfaces.contains(course))
        m_plan.layers.push_back({names.GetLayer(course), {m_centreline}, m_centreline, std::move(profiles)});
    }
  }

  void AddSurfaces(const RoadNamesS& roads, const StringC& road, size_t& allSteps) {
    CourseNamesC::LinesT lines;
    for (const auto& [course, surface] : m_surfaces)
      for (const auto& line : surface.lines) lines[course].insert(StringC::FromUtf8(line.name));
    const CourseNamesC names(roads, road, lines);
    for (const auto& [course, surface] : m_surfaces) {
      PlanS::LayerS layer{names.GetLayer(course), {m_centreline}, m_centreline, std::move(m_tunnels.profiles[course])};
      for (const auto& [code, points] : surface.lines) {
        int stretch = 0;
        for (const auto& [distance, line] : Join(points, m_axis, allSteps)) {
          layer.lines.push_back(m_plan.lines.size());
          m_plan.lines.push_back(
              {names.GetLine(course, StringC::FromUtf8(code), ++stretch), line, {m_start + distance, {}, {}}});
        }
      }
      m_plan.layers.push_back(layer);
    }
  }

 private:
  PlanS& m_plan;
  const size_t m_centreline;
  const StringC m_name;
  const double m_start;
  AxisS m_axis;
  std::map<StringC, SurfaceC> m_surfaces;
  TunnelsC m_tunnels;
};
}

void RoadSurfacesC::Add(const std::vector<SectionS>& sections, size_t centreline, const StringC& name) {
  RoadC road(m_plan, centreline);
  for (const SectionS& section : sections) road.Take(section, m_isTunnel);
  road.AddTunnels(m_names, name);
  road.AddSurfaces(m_names, name, m_steps);
}
}
