#include "surface/Mesher.h"

#include "surface/Delaunay.h"
#include "surface/Search.h"

namespace QTN {
namespace {
constexpr size_t FEW = 3000;        // points that somebody measured one by one
constexpr size_t FAR_APART = 700;   // so few may have their neighbours around a corner
constexpr size_t NO_PROFILE = 100;  // so few in rows are walls

double GetFactor(float factor) { return factor == 0 || !std::isfinite(factor) ? 1 : std::abs(double(factor)); }

using CellT = std::array<int64_t, 3>;
std::map<CellT, std::vector<uint32_t>> SortIntoCells(const std::vector<PointT>& points, double size) {
  std::map<CellT, std::vector<uint32_t>> cells;
  const auto at = [size](double value) { return int64_t(std::floor(value / size)); };
  for (uint32_t i = 0; i < points.size(); ++i) cells[{at(points[i].x), at(points[i].y), at(points[i].z)}].push_back(i);
  return cells;
}

struct GroupsC {  // of things that were joined
  std::vector<uint32_t> parent;
  explicit GroupsC(size_t count) : parent(count) { std::iota(parent.begin(), parent.end(), 0); }
  uint32_t Find(uint32_t i) {
    while (parent[i] != i) i = parent[i] = parent[parent[i]];
    return i;
  }
  void Join(uint32_t a, uint32_t b) { parent[std::max(Find(a), Find(b))] = std::min(Find(a), Find(b)); }
};

// A sum of squares.
double GetSpread(const std::vector<PointT>& points, const PointT& middle, const PointT& axis) {
  double spread = 0;
  for (const PointT& p : points) spread += std::pow(Dot(p - middle, axis), 2);
  return spread;
}

// The neighbours of a point whose cells touch its own, in order around it; -1 where the cell is open. Points beyond the
// reach would change nothing.
std::vector<int> FindStar(const std::vector<ZETA::Vector2T>& around, double& reach) {
  struct CornerS {
    double x, y;
    int side;  // the neighbour beyond the side that begins here
  };
  double farthest = 0;
  for (const auto& p : around) farthest = std::max(farthest, std::hypot(p.x, p.y));
  const double size = 4 * farthest;
  std::vector<CornerS> cell{{-size, -size, -1}, {size, -size, -1}, {size, size, -1}, {-size, size, -1}};
  for (size_t i = 0; i < around.size(); ++i) {
    const auto beyond = [&, half = (around[i].x * around[i].x + around[i].y * around[i].y) / 2](const CornerS& c) {
      return c.x * around[i].x + c.y * around[i].y - half;
    };
    std::vector<CornerS> clipped;
    for (size_t k = 0; k < cell.size(); ++k) {
      const CornerS &a = cell[k], &b = cell[(k + 1) % cell.size()];
      const double da = beyond(a), db = beyond(b);
      if (da <= 0) clipped.push_back(a);
      if ((da <= 0) == (db <= 0)) continue;
      const double t = da / (da - db);
      clipped.push_back({a.x + t * (b.x - a.x), a.y + t * (b.y - a.y), da <= 0 ? int(i) : a.side});
    }
    cell = std::move(clipped);
  }
  std::vector<int> star;
  reach = 0;
  for (const auto& corner : cell) {
    star.push_back(corner.side);
    reach = std::max(reach, 2 * std::hypot(corner.x, corner.y));
  }
  return star;
}

// The triangles around a point in its tangent plane. Points lie in rows in a scan, far from the station, and in
// profiles: it looks farther until nothing can stand between, as long as the surface has no edge there.
std::vector<MeshC::CornersT> LookAround(const std::vector<PointT>& points, const PointTreeC& tree, uint32_t point) {
  constexpr size_t most = 400;
  std::vector<uint32_t> nearest;
  std::vector<PointT> around;
  GMP::PlaneFitS plane;
  const auto fit = [&](size_t wide) {
    nearest = tree.FindNearest(points[point], wide + 1);
    around.clear();
    for (const uint32_t k : nearest) around.push_back(points[k]);
    GMP::FitPlane(around, plane);
  };
  const auto measure = [&](const PointT& axis) { return GetSpread(around, plane.middle, axis); };  // in squares
  fit(5);  // in a profile they lie in a row: only the next profiles tell how the surface lies there
  const bool isProfile = points.size() > NO_PROFILE && measure(plane.across) <= 0.1 * measure(plane.along);
  const bool mayTurn = points.size() <= FAR_APART && !isProfile;
  const auto isPiece = [&](size_t wide) {  // of a surface; what is thick leads around an edge
    fit(wide);
    return measure(plane.normal) <= (mayTurn ? 0.02 * measure(plane.across) : 0.25 * measure(plane.along));
  };
  size_t neighbours = points.size() <= FEW ? 24 : 48;
  if (mayTurn && !isPiece(24)) neighbours = isPiece(11) ? 11 : isPiece(8) ? 8 : 12;  // on one side of a corner
  std::vector<MeshC::CornersT> triangles;
  bool isWhole = false;
  for (size_t wide = neighbours; wide <= most && !isWhole; wide *= 2) {
    if (!isPiece(wide) && wide > neighbours) break;
    std::vector<ZETA::Vector2T> plan;
    for (size_t k = 1; k < around.size(); ++k)
      plan.push_back({Dot(around[k] - points[point], plane.along), Dot(around[k] - points[point], plane.across)});
    double reach = 0;
    const auto star = FindStar(plan, reach);
    isWhole = reach <= Length(around.back() - points[point]);
    if (wide > neighbours && !isWhole) continue;
    triangles.clear();
    for (size_t k = 0; k < star.size(); ++k) {
      const int a = star[k], b = star[(k + 1) % star.size()];
      if (a < 0 || b < 0 || a == b) continue;
      triangles.push_back({point, nearest[size_t(a) + 1], nearest[size_t(b) + 1]});
      std::sort(triangles.back().begin(), triangles.back().end());
    }
  }
  return triangles;
}
}

MesherC::MesherC(const Calculation3D::MeshingParametersT& meshing, const Calculation3D::FilterParametersT& filter,
                 Calculation3D::ProgressStateC* progress)
    : m_meshing(meshing), m_filter(filter), m_progress(progress) {}

void MesherC::Report(double part) {
  if (!m_progress || part < m_reported + 0.01) return;
  m_reported = part;
  m_progress->OnProgress(part);
  if (m_progress->IsCancelled()) throw CancelledS();
}

std::shared_ptr<MeshC> MesherC::Make(std::vector<PointT> points, bool keepAll) {
  constexpr double same = 1e-4;
  Report(0);
  std::erase_if(points, [](const PointT& p) { return !std::isfinite(p.x + p.y + p.z); });
  std::sort(points.begin(), points.end(),
            [](const PointT& a, const PointT& b) { return std::tie(a.x, a.y, a.z) < std::tie(b.x, b.y, b.z); });
  for (const auto& p : points) {
    if (m_points.empty() || Length(p - m_points.back()) >= same) m_points.push_back(p);
  }
  if (m_points.size() < 3) return nullptr;
  Report(0.05);
  DropOutliers();
  if (m_points.size() < 3) return nullptr;
  GMP::FitPlane(m_points, m_plane);
  const bool isBody = IsBody(m_plane);
  const bool isReduced =
      !keepAll && m_meshing.useBestPointsTolerance3D && m_points.size() > m_meshing.numberOfPointsToUseAll;
  if (isReduced) ReduceNoise();
  if (isReduced && !isBody) Simplify();
  Report(0.4);
  auto triangles = isBody ? CoverBody() : CoverField(m_points);
  DropLong(triangles, m_points);
  Report(0.9);
  if (triangles.empty()) return nullptr;

  std::vector<uint32_t> numbers(m_points.size(), 0);  // of the points that are used, from 1
  std::vector<PointT> vertices;
  for (auto& corners : triangles) {
    for (uint32_t& corner : corners) {
      if (numbers[corner] == 0) vertices.push_back(m_points[corner]), numbers[corner] = uint32_t(vertices.size());
      corner = numbers[corner] - 1;
    }
  }
  auto mesh = std::make_shared<MeshC>(std::move(vertices), std::move(triangles));
  if (!isBody) {
    std::vector<bool> areCurtains;
    const auto& corners = mesh->GetVertices();
    for (const auto& c : mesh->GetTriangles())
      areCurtains.push_back(IsCurtain(corners[c[0]], corners[c[1]], corners[c[2]]));
    if (std::ranges::find(areCurtains, false) == areCurtains.end()) return nullptr;
    mesh->SetCurtains(std::move(areCurtains));
  }
  Report(1);
  return mesh;
}

// Points belong together when they can be reached from one another in steps no longer than the linking distance.
void MesherC::DropOutliers() {
  constexpr size_t samples = 2000;
  const PointTreeC tree(m_points);
  const size_t step = std::max<size_t>(1, m_points.size() / samples);
  size_t count = 0;
  for (size_t i = 0; i < m_points.size(); i += step, ++count)
    m_spacing += Length(m_points[tree.FindNearest(m_points[i], 2)[1]] - m_points[i]);
  m_spacing /= double(count);
  m_link = std::min(std::max(std::abs(m_filter.meanDistanceFactor) * m_spacing, m_filter.minDistance),
                    m_filter.fallbackDistanceOutlier);
  if (!(m_link > 0) || m_filter.thresholdClusterFactor == 0) return;

  const double size = m_link / std::sqrt(3.0);  // the points of one cell are linked in any case
  const PointT origin = m_points.front();
  std::vector<PointT> shifted(m_points.size());
  std::transform(m_points.begin(), m_points.end(), shifted.begin(), [&](const PointT& p) { return p - origin; });
  const auto cells = SortIntoCells(shifted, size);
  GroupsC groups(m_points.size());
  for (const auto& [cell, inside] : cells) {
    for (const uint32_t i : inside) groups.Join(inside[0], i);
  }
  const auto areLinked = [&](const std::vector<uint32_t>& a, const std::vector<uint32_t>& b) {
    BoxS box;
    for (const uint32_t i : b) box.Add(shifted[i]);
    for (const uint32_t i : a) {
      if (GetSquaredDistance(box, shifted[i]) > m_link * m_link) continue;
      for (const uint32_t k : b) {
        if (Length(shifted[i] - shifted[k]) <= m_link) return true;
      }
    }
    return false;
  };
  for (int reach = 1; reach <= 12; ++reach) {  // near cells first: most farther ones are joined by then
    for (const auto& [cell, inside] : cells) {
      for (int64_t x = -2; x <= 2; ++x) {
        for (int64_t y = -2; y <= 2; ++y) {
          for (int64_t z = -2; z <= 2; ++z) {
            if (x * x + y * y + z * z != reach || std::tie(x, y, z) < std::tuple(0, 0, 0)) continue;
            const auto other = cells.find({cell[0] + x, cell[1] + y, cell[2] + z});
            if (other == cells.end() || groups.Find(inside[0]) == groups.Find(other->second[0])) continue;
            if (areLinked(inside, other->second)) groups.Join(inside[0], other->second[0]);
          }
        }
      }
    }
    Report(0.05 + 0.15 * reach / 12);
  }
  std::vector<uint32_t> sizes(m_points.size());
  for (uint32_t i = 0; i < m_points.size(); ++i) ++sizes[groups.Find(i)];
  const auto largest = uint32_t(std::max_element(sizes.begin(), sizes.end()) - sizes.begin());
  std::vector<PointT> kept;
  for (uint32_t i = 0; i < m_points.size(); ++i) {
    const uint32_t group = groups.Find(i);
    if (group == largest || sizes[group] >= m_filter.thresholdClusterFactor) kept.push_back(m_points[i]);
  }
  m_points = std::move(kept);
}

// Above one place of the plane a body has two sheets.
bool MesherC::IsBody(const GMP::PlaneFitS& plane) const {
  const double size = 4 * m_spacing * GetFactor(m_meshing.averageDistanceFactorMesh);
  std::map<std::pair<int64_t, int64_t>, std::vector<double>> cells;
  for (const auto& p : m_points) {
    const PointT d = p - plane.middle;
    const auto at = [&](const PointT& axis) { return int64_t(std::floor(Dot(d, axis) / size)); };
    cells[{at(plane.along), at(plane.across)}].push_back(Dot(d, plane.normal));
  }
  size_t doubled = 0;
  for (auto& [cell, heights] : cells) {
    std::sort(heights.begin(), heights.end());
    double gap = 0;
    for (size_t i = 1; i < heights.size(); ++i) gap = std::max(gap, heights[i] - heights[i - 1]);
    doubled += gap > 2 * size;
  }
  return double(doubled) > 0.02 * double(cells.size()) || HasSides(plane);
}

// Few points lie too far apart for sheets, and walls without a roof have none: the surface around many of the points
// stands upright on the plane. Few points are exact, in the noise of many only a wider piece shows how it stands. Near
// the instrument clods and grass do, too: open ground with some of those, or with a house on it, is a field.
bool MesherC::HasSides(const GMP::PlaneFitS& plane) const {
  constexpr size_t widest = 200;
  const bool areFew = m_points.size() <= FEW;
  const size_t step = 1 + m_points.size() / (FEW + 1), neighbours = areFew ? 9 : widest;
  const double leaning = areFew ? 0.5 : 0.2, share = areFew ? 0.2 : 0.05;
  if (m_points.size() < neighbours) return false;
  const PointTreeC tree(m_points);
  const auto isUpright = [&](const PointT& point) {
    for (size_t wide = neighbours; wide <= widest; wide *= 2) {
      std::vector<PointT> around;
      for (const uint32_t k : tree.FindNearest(point, wide)) around.push_back(m_points[k]);
      GMP::PlaneFitS surface;
      if (!GMP::FitPlane(around, surface) || std::abs(Dot(surface.normal, plane.normal)) >= leaning) return false;
      if (GetSpread(around, surface.middle, surface.across) > 0.15 * GetSpread(around, surface.middle, surface.along))
        return true;  // else in a row, or one with a bend: only a wider piece tells
    }
    return false;
  };
  size_t count = 0, upright = 0;
  for (size_t i = 0; i < m_points.size(); i += step, ++count) upright += isUpright(m_points[i]);
  return double(upright) > share * double(count);
}

// Of each small cell the point nearest to the plane through the points in and around it.
void MesherC::ReduceNoise() {
  const double size = 2 * m_spacing * GetFactor(m_meshing.averageDistanceFactorMesh);
  const PointT origin = m_points.front();
  const PointTreeC tree(m_points);
  std::vector<PointT> shifted(m_points.size()), kept;
  std::transform(m_points.begin(), m_points.end(), shifted.begin(), [&](const PointT& p) { return p - origin; });
  const auto cells = SortIntoCells(shifted, size);
  for (const auto& [cell, inside] : cells) {
    PointT middle;
    for (const uint32_t i : inside) middle = middle + 1.0 / double(inside.size()) * m_points[i];
    std::vector<PointT> around;
    for (const uint32_t i : tree.FindNearest(middle, std::max<size_t>(12, inside.size())))
      around.push_back(m_points[i]);
    GMP::PlaneFitS plane;
    GMP::FitPlane(around, plane);
    const auto off = [&](uint32_t i) { return std::abs(Dot(m_points[i] - plane.middle, plane.normal)); };
    kept.push_back(m_points[*std::min_element(inside.begin(), inside.end(),
                                              [&](uint32_t a, uint32_t b) { return off(a) < off(b); })]);
    Report(0.2 + 0.1 * double(kept.size()) / double(cells.size()));
  }
  m_points = std::move(kept);
}

MesherC::TrianglesT MesherC::CoverField(const std::vector<PointT>& points) const {
  std::vector<ZETA::Vector2T> plan;
  for (const auto& p : points)
    plan.push_back({Dot(p - m_plane.middle, m_plane.along), Dot(p - m_plane.middle, m_plane.across)});
  return QTN::Triangulate(plan);
}

// Points in a row at the border lie some centimetres beside it, each as high as the ground is there. A triangle between
// them stands upright and is no surface either, nor is one that is thin as a finger and leads past others. Elsewhere no
// three neighbours lie so nearly in a row.
bool MesherC::IsCurtain(const PointT& a, const PointT& b, const PointT& c) const {
  constexpr double thin = 0.01, narrow = 0.1, steep = 0.9, inRow = 25;
  std::array sides{Length(b - a), Length(c - b), Length(a - c)};
  std::sort(sides.begin(), sides.end());
  const PointT area = Cross(b - a, c - a);
  const double height = Length(area) / sides[2], width = std::abs(Dot(area, m_plane.normal)) / sides[2];
  return sides[0] > inRow * height && width < (width < steep * height ? narrow : thin);
}

// Points in a row at the border are hardly ever exactly in a row: that is no surface between them.
bool MesherC::IsBorderSliver(const PointT& a, const PointT& b, const PointT& c) {
  std::array sides{Length(b - a), Length(c - b), Length(a - c)};
  std::sort(sides.begin(), sides.end());
  const double height = Length(Cross(b - a, c - a)) / sides[2];
  return height < 3e-4 && sides[0] > 10 * height;
}

void MesherC::DropLong(TrianglesT& triangles, const std::vector<PointT>& points) const {
  const double longest = m_link * GetFactor(m_meshing.maxLengthOfTriangleFactorMesh);
  std::erase_if(triangles, [&](const auto& c) {
    const PointT &a = points[c[0]], &b = points[c[1]], &d = points[c[2]];
    return std::max({Length(a - b), Length(b - d), Length(d - a)}) > longest || IsBorderSliver(a, b, d);
  });
}

// Begins with a wide grid of the points and adds the worst one of each triangle until all lie near enough to the
// surface.
void MesherC::Simplify() {
  const double tolerance = std::abs(double(m_meshing.deviationErrorAbsoluteTolerance3D));
  if (tolerance == 0) return;
  const double size = std::min(16 * m_spacing, m_link * GetFactor(m_meshing.maxLengthOfTriangleFactorMesh) / 4);
  const PointT origin = m_points.front();
  std::vector<PointT> shifted(m_points.size());
  std::transform(m_points.begin(), m_points.end(), shifted.begin(), [&](const PointT& p) { return p - origin; });
  std::vector<bool> isUsed(m_points.size());
  for (const auto& [cell, inside] : SortIntoCells(shifted, size)) isUsed[inside.front()] = true;
  constexpr int mostRounds = 60;
  for (int round = 0; round < mostRounds; ++round) {
    std::vector<PointT> used;
    for (size_t i = 0; i < m_points.size(); ++i) {
      if (isUsed[i]) used.push_back(m_points[i]);
    }
    auto triangles = CoverField(used);
    DropLong(triangles, used);
    Report(0.3 + 0.1 * round / mostRounds);
    if (triangles.empty()) return;  // all points then
    MeshC mesh(used, std::move(triangles));
    mesh.PrepareSearch();
    std::map<uint32_t, std::pair<double, size_t>> worst;  // of each triangle
    for (size_t i = 0; i < m_points.size(); ++i) {
      if (isUsed[i]) continue;
      PointT foot;
      uint32_t triangle = 0;
      mesh.FindNearest(m_points[i], foot, triangle);
      const double off = Length(foot - m_points[i]);
      if (off > tolerance && off > worst[triangle].first) worst[triangle] = {off, i};
    }
    if (worst.empty()) {
      m_points = std::move(used);
      return;
    }
    for (const auto& [triangle, point] : worst) isUsed[point.second] = true;
  }
}

// Each point sees the triangles around it in its tangent plane. Those stand that all three corners see.
MesherC::TrianglesT MesherC::CoverBody() {
  std::vector<PointT> loose = m_points;  // regular grids would leave the choice of the diagonal open
  uint64_t random = 88172645463325252u;
  const auto shake = [&] {
    random ^= random << 13, random ^= random >> 7, random ^= random << 17;
    return (double(random >> 11) / double(1ull << 53) - 0.5) * 0.05 * m_spacing;
  };
  for (auto& p : loose) p = p + PointT{shake(), shake(), shake()};
  const PointTreeC tree(loose);
  TrianglesT seen, triangles;
  for (uint32_t i = 0; i < loose.size(); ++i) {
    const auto around = LookAround(loose, tree, i);
    seen.insert(seen.end(), around.begin(), around.end());
    Report(0.4 + 0.45 * i / double(loose.size()));
  }
  std::sort(seen.begin(), seen.end());
  for (size_t i = 2; i < seen.size(); ++i) {
    if (seen[i] == seen[i - 2]) triangles.push_back(seen[i]);
  }
  if (m_points.size() <= FEW) JoinAtCorners(seen, triangles);
  CloseGaps(triangles);
  return triangles;
}

// At the corner of a building its points see it from another side than their neighbours: there two of the three will
// do, else one, the shortest triangles first, where nothing stands yet and the surface doesn't fold back. Corners with
// triangles all around take no more: those would lie over the others, and the deviations there have any sign.
void MesherC::JoinAtCorners(const TrianglesT& seen, TrianglesT& triangles) const {
  using SideT = std::array<uint32_t, 3>;                                 // and the third corner
  std::map<std::pair<uint32_t, uint32_t>, std::vector<uint32_t>> sides;  // third corners of the triangles there
  const auto getSides = [](const MeshC::CornersT& c) {
    return std::array<SideT, 3>{{{c[0], c[1], c[2]}, {c[0], c[2], c[1]}, {c[1], c[2], c[0]}}};
  };
  std::vector<std::optional<int>> open(m_points.size());  // sides at a corner that lack a triangle
  const auto add = [&](const MeshC::CornersT& c) {
    for (const auto& [a, b, third] : getSides(c)) {
      auto& thirds = sides[{a, b}];
      thirds.push_back(third);
      for (const uint32_t end : {a, b}) open[end] = open[end].value_or(0) + (thirds.size() == 1) - (thirds.size() == 2);
    }
  };
  const auto folds = [this](const SideT& side, uint32_t other) {
    const PointT from = m_points[side[0]], way = m_points[side[1]] - from;
    const PointT a = Cross(way, m_points[side[2]] - from), b = Cross(way, m_points[other] - from);
    return Dot(a, b) > 0.5 * Length(a) * Length(b);
  };
  struct OtherS {
    size_t missing;  // corners that don't see it
    double length;
    MeshC::CornersT corners;
    auto operator<=>(const OtherS&) const = default;
  };
  const auto take = [&](const OtherS& other) {
    if (std::ranges::any_of(other.corners, [&](uint32_t corner) { return open[corner] == 0; })) return false;
    bool hangsOn = false;
    for (const SideT& side : getSides(other.corners)) {
      const auto found = sides.find({side[0], side[1]});
      if (found == sides.end()) continue;
      if (found->second.size() > 1 || folds(side, found->second[0])) return false;
      hangsOn = true;
    }
    if (hangsOn) triangles.push_back(other.corners), add(other.corners);
    return hangsOn;
  };
  for (const auto& c : triangles) add(c);
  std::vector<OtherS> others;
  for (size_t first = 0, next = 0; first < seen.size(); first = next) {
    while (next < seen.size() && seen[next] == seen[first]) ++next;
    const PointT &a = m_points[seen[first][0]], &b = m_points[seen[first][1]], &c = m_points[seen[first][2]];
    const double length = std::max({Length(a - b), Length(b - c), Length(c - a)});
    if (next - first < 3) others.push_back({3 - (next - first), length, seen[first]});
  }
  std::ranges::sort(others);
  while (std::erase_if(others, take) > 0) {
  }
}

// Where the corners disagreed a small hole is left. It is filled with the shortest ways across.
void MesherC::CloseGaps(TrianglesT& triangles) const {
  constexpr size_t mostSides = 16;
  const MeshC mesh(m_points, triangles);
  for (auto ring : mesh.GetOutlineCorners()) {
    if (ring.size() > mostSides) continue;
    while (ring.size() >= 3) {
      const auto across = [&](size_t i) {
        return Length(m_points[ring[(i + ring.size() - 1) % ring.size()]] - m_points[ring[(i + 1) % ring.size()]]);
      };
      size_t ear = 0;
      for (size_t i = 1; i < ring.size(); ++i) {
        if (across(i) < across(ear)) ear = i;
      }
      triangles.push_back({ring[(ear + ring.size() - 1) % ring.size()], ring[ear], ring[(ear + 1) % ring.size()]});
      ring.erase(ring.begin() + std::ptrdiff_t(ear));
    }
  }
}
}
