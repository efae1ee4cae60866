#include "surface/Mesh.h"

namespace QTN {
namespace {
constexpr double c_joint = 1e-4, c_same = 1e-6;  // metres
using EdgeT = uint64_t;
EdgeT MakeEdge(uint32_t from, uint32_t to) { return uint64_t(from) << 32 | to; }
EdgeT MakeSide(uint32_t a, uint32_t b) { return MakeEdge(std::min(a, b), std::max(a, b)); }  // without a direction
}

MeshC::MeshC(std::vector<PointT> vertices, std::vector<CornersT> triangles)
    : m_vertices(std::move(vertices)), m_triangles(std::move(triangles)), m_starts(m_vertices.size() + 1) {
  Orient();
  for (const auto& corners : m_triangles) {
    for (const uint32_t corner : corners) ++m_starts[corner + 1];
  }
  std::partial_sum(m_starts.begin(), m_starts.end(), m_starts.begin());
  m_around.resize(m_triangles.size() * 3);
  auto next = m_starts;
  for (uint32_t t = 0; t < m_triangles.size(); ++t) {
    for (const uint32_t corner : m_triangles[t]) m_around[next[corner]++] = t;
  }
}

std::shared_ptr<MeshC> MeshC::FromFaces(const std::vector<std::array<PointT, 3>>& faces, uint32_t& errors) {
  std::vector<PointT> vertices;
  std::vector<CornersT> triangles;
  std::unordered_multimap<uint64_t, uint32_t> places;  // by cells of twice the joining distance
  const auto cell = [](double value) { return int64_t(std::floor(value / (2 * c_joint))); };
  const auto key = [](int64_t x, int64_t y, int64_t z) {
    return uint64_t(x) * 0x9E3779B97F4A7C15u ^ uint64_t(y) * 0xC2B2AE3D27D4EB4Fu ^ uint64_t(z) * 0x165667B19E3779F9u;
  };
  const auto join = [&](const PointT& p) {
    const std::array low{cell(p.x - c_joint), cell(p.y - c_joint), cell(p.z - c_joint)};
    const std::array high{cell(p.x + c_joint), cell(p.y + c_joint), cell(p.z + c_joint)};
    for (int64_t x = low[0]; x <= high[0]; ++x) {
      for (int64_t y = low[1]; y <= high[1]; ++y) {
        for (int64_t z = low[2]; z <= high[2]; ++z) {
          const auto [from, to] = places.equal_range(key(x, y, z));
          for (auto it = from; it != to; ++it) {
            if (Length(vertices[it->second] - p) <= c_joint) return it->second;
          }
        }
      }
    }
    vertices.push_back(p);
    places.emplace(key(cell(p.x), cell(p.y), cell(p.z)), uint32_t(vertices.size() - 1));
    return uint32_t(vertices.size() - 1);
  };
  errors = 0;
  for (const auto& face : faces) {
    const double longest = std::max({Length(face[1] - face[0]), Length(face[2] - face[1]), Length(face[0] - face[2])});
    const double height = Length(Cross(face[1] - face[0], face[2] - face[0])) / longest;
    if (!(height > c_same)) {
      ++errors;
      continue;
    }
    const CornersT corners{join(face[0]), join(face[1]), join(face[2])};
    if (corners[0] == corners[1] || corners[1] == corners[2] || corners[2] == corners[0])
      ++errors;
    else
      triangles.push_back(corners);
  }
  return std::make_shared<MeshC>(std::move(vertices), std::move(triangles));
}

PointT MeshC::GetNormal(uint32_t t) const {
  return Unit(Cross(GetCorner(t, 1) - GetCorner(t, 0), GetCorner(t, 2) - GetCorner(t, 0)));
}

// Neighbours get the same sense; then each connected part is turned as a whole.
void MeshC::Orient() {
  std::unordered_map<EdgeT, std::array<uint32_t, 2>>
      sides;  // triangles of a side, counted from 1; more than two: no neighbours
  std::unordered_set<EdgeT> crowded;
  for (uint32_t t = 0; t < m_triangles.size(); ++t) {
    for (size_t i = 0; i < 3; ++i) {
      auto& both = sides[MakeSide(m_triangles[t][i], m_triangles[t][(i + 1) % 3])];
      if (both[0] == 0)
        both[0] = t + 1;
      else if (both[1] == 0)
        both[1] = t + 1;
      else
        crowded.insert(MakeSide(m_triangles[t][i], m_triangles[t][(i + 1) % 3]));
    }
  }
  const auto runs = [this](uint32_t t, uint32_t from, uint32_t to) {
    const auto& c = m_triangles[t];
    return (c[0] == from && c[1] == to) || (c[1] == from && c[2] == to) || (c[2] == from && c[0] == to);
  };
  std::vector<bool> isDone(m_triangles.size());
  for (uint32_t first = 0; first < m_triangles.size(); ++first) {
    if (isDone[first]) continue;
    std::vector<uint32_t> part{first};
    isDone[first] = true;
    bool isClosed = true;
    for (size_t at = 0; at < part.size(); ++at) {
      const CornersT corners = m_triangles[part[at]];
      for (size_t i = 0; i < 3; ++i) {
        const uint32_t from = corners[i], to = corners[(i + 1) % 3];
        const auto& both = sides[MakeSide(from, to)];
        const uint32_t other = both[0] == part[at] + 1 ? both[1] : both[0];
        if (other == 0 || crowded.contains(MakeSide(from, to))) {
          isClosed = false;
          continue;
        }
        if (isDone[other - 1]) continue;
        if (runs(other - 1, from, to)) std::swap(m_triangles[other - 1][1], m_triangles[other - 1][2]);
        isDone[other - 1] = true;
        part.push_back(other - 1);
      }
    }
    const PointT origin = GetCorner(first, 0);
    PointT sum;
    double area = 0, volume = 0, highest = -HUGE_VAL, topFaces = 1;
    for (const uint32_t t : part) {
      const PointT a = GetCorner(t, 0) - origin, b = GetCorner(t, 1) - origin, c = GetCorner(t, 2) - origin;
      const PointT normal = Cross(b - a, c - a);
      sum = sum + normal, area += Length(normal), volume += Dot(a, Cross(b, c));
      const double level = a.z + b.z + c.z;
      if (std::abs(normal.z) < 0.1 * Length(normal) || level <= highest) continue;
      highest = level, topFaces = normal.z;
    }
    constexpr double steep = 0.08715574274765817;  // sine of 5 degrees
    double side = sum.z;
    if (isClosed)
      side = volume;
    else if (Length(sum) < 0.2 * area)
      side = topFaces;  // a tube
    else if (std::abs(sum.z) < steep * Length(sum))
      side = std::abs(sum.x) > 1e-6 * Length(sum) ? sum.x : sum.y;
    if (side >= 0) continue;
    for (const uint32_t t : part) std::swap(m_triangles[t][1], m_triangles[t][2]);
  }
}

std::vector<std::vector<uint32_t>> MeshC::GetOutlineCorners() const {
  std::unordered_set<EdgeT> edges;
  for (const auto& c : m_triangles) {
    for (size_t i = 0; i < 3; ++i) edges.insert(MakeEdge(c[i], c[(i + 1) % 3]));
  }
  std::map<uint32_t, std::vector<uint32_t>>
      next;  // along the outline; the order of the rings must not depend on hashing
  for (const auto& c : m_triangles) {
    for (size_t i = 0; i < 3; ++i) {
      if (!edges.contains(MakeEdge(c[(i + 1) % 3], c[i]))) next[c[i]].push_back(c[(i + 1) % 3]);
    }
  }
  std::vector<std::vector<uint32_t>> rings;
  for (auto& [start, ends] : next) {
    while (!ends.empty()) {
      std::vector<uint32_t> path{start};
      std::unordered_map<uint32_t, size_t> places{{start, 0}};
      while (!next[path.back()].empty()) {
        const uint32_t to = next[path.back()].back();
        next[path.back()].pop_back();
        const auto [place, isNew] = places.emplace(to, path.size());
        if (isNew) {
          path.push_back(to);
          continue;
        }
        const auto first =
            path.begin() + std::ptrdiff_t(place->second);  // a ring is complete, the way before it goes on
        rings.emplace_back(first, path.end());
        for (auto it = first + 1; it != path.end(); ++it) places.erase(*it);
        path.erase(first + 1, path.end());
      }
    }
  }
  return rings;
}

MeshC::ChainsT MeshC::GetOutline() const {
  ChainsT rings;
  for (const auto& corners : GetOutlineCorners()) {
    auto& ring = rings.emplace_back();
    for (const uint32_t corner : corners) ring.push_back(m_vertices[corner]);
    ring.push_back(ring.front());
  }
  return rings;
}

void MeshC::PrepareSearch() {
  std::vector<BoxS> boxes(m_triangles.size());
  for (uint32_t t = 0; t < boxes.size(); ++t) {
    for (int i = 0; i < 3; ++i) boxes[t].Add(GetCorner(t, i));
  }
  m_search = std::make_unique<BoxTreeC>(boxes);
}

PointT MeshC::GetFoot(uint32_t t, const PointT& p) const {
  const PointT a = GetCorner(t, 0), b = GetCorner(t, 1), c = GetCorner(t, 2);
  const PointT normal = GetNormal(t);
  const PointT foot = p - Dot(p - a, normal) * normal;
  const auto isInside = [&](const PointT& from, const PointT& to) {
    return Dot(Cross(to - from, foot - from), normal) >= 0;
  };
  if (isInside(a, b) && isInside(b, c) && isInside(c, a)) return foot;
  const auto onSide = [&](const PointT& from, const PointT& to) {
    const PointT side = to - from;
    return from + std::clamp(Dot(p - from, side) / Dot(side, side), 0.0, 1.0) * side;
  };
  const std::array feet{onSide(a, b), onSide(b, c), onSide(c, a)};
  return *std::min_element(feet.begin(), feet.end(),
                           [&](const PointT& u, const PointT& v) { return Length(u - p) < Length(v - p); });
}

void MeshC::FindNearest(const PointT& p, PointT& foot, uint32_t& triangle) const {
  double best = HUGE_VAL;
  const auto look = [&](uint32_t t) {
    const PointT place = GetFoot(t, p), way = place - p;
    const double distance = Dot(way, way);
    if (distance < best || (distance == best && t < triangle)) best = distance, foot = place, triangle = t;
    return best;
  };
  if (m_search) return m_search->Visit(p, look);
  for (uint32_t t = 0; t < m_triangles.size(); ++t) look(t);
}

PointT MeshC::GetNormalAt(uint32_t triangle, const PointT& foot) const {
  const CornersT& corners = m_triangles[triangle];
  const auto around = [this](uint32_t vertex) {
    return std::span(m_around).subspan(m_starts[vertex], m_starts[vertex + 1] - m_starts[vertex]);
  };
  for (const uint32_t corner : corners) {
    if (Length(m_vertices[corner] - foot) > c_same) continue;
    PointT sum;
    for (const uint32_t t : around(corner)) {
      const auto& c = m_triangles[t];
      const size_t at = size_t(std::find(c.begin(), c.end(), corner) - c.begin());
      const PointT u = Unit(m_vertices[c[(at + 1) % 3]] - m_vertices[corner]),
                   v = Unit(m_vertices[c[(at + 2) % 3]] - m_vertices[corner]);
      sum = sum + std::acos(std::clamp(Dot(u, v), -1.0, 1.0)) * GetNormal(t);
    }
    return Unit(sum);
  }
  for (size_t i = 0; i < 3; ++i) {
    const uint32_t from = corners[i], to = corners[(i + 1) % 3];
    const PointT side = Unit(m_vertices[to] - m_vertices[from]);
    if (Length(Cross(side, foot - m_vertices[from])) > c_same) continue;
    PointT sum;
    for (const uint32_t t : around(from)) {
      if (std::find(m_triangles[t].begin(), m_triangles[t].end(), to) != m_triangles[t].end()) sum = sum + GetNormal(t);
    }
    return Unit(sum);
  }
  return GetNormal(triangle);
}

// Each crossing is a vertex on the plane or a side that passes through it; triangles join two of them.
MeshC::ChainsT MeshC::Cut(const PointT& onPlane, const PointT& normal) const {
  std::vector<double> height(m_vertices.size());
  for (size_t v = 0; v < height.size(); ++v) {
    height[v] = Dot(m_vertices[v] - onPlane, normal);
    if (std::abs(height[v]) < c_same) height[v] = 0;
  }
  std::map<EdgeT, std::vector<EdgeT>> next;  // a vertex as the side from it to itself
  const auto join = [&](EdgeT a, EdgeT b) {
    auto& ways = next[a];
    if (a == b || std::find(ways.begin(), ways.end(), b) != ways.end()) return;
    ways.push_back(b);
    next[b].push_back(a);
  };
  std::unordered_map<EdgeT, int> flatSides;  // how many triangles in the plane a side has
  const auto isFlat = [&](const CornersT& c) { return height[c[0]] == 0 && height[c[1]] == 0 && height[c[2]] == 0; };
  for (const auto& c : m_triangles) {
    for (size_t i = 0; isFlat(c) && i < 3; ++i) ++flatSides[MakeSide(c[i], c[(i + 1) % 3])];
  }
  for (const auto& c : m_triangles) {
    std::vector<EdgeT> crossings;
    for (size_t i = 0; i < 3; ++i) {
      const uint32_t from = c[i], to = c[(i + 1) % 3];
      if (height[from] == 0 && height[to] == 0) {
        const auto flat = flatSides.find(MakeSide(from, to));
        if (flat == flatSides.end() || flat->second == 1) join(MakeEdge(from, from), MakeEdge(to, to));
      }
      if (height[from] == 0)
        crossings.push_back(MakeEdge(from, from));
      else if (height[from] * height[to] < 0)
        crossings.push_back(MakeSide(from, to));
    }
    const bool isSideOnPlane = (height[c[0]] == 0) + (height[c[1]] == 0) + (height[c[2]] == 0) >= 2;
    if (crossings.size() == 2 && !isSideOnPlane) join(crossings[0], crossings[1]);
  }
  const auto place = [&](EdgeT crossing) {
    const auto a = uint32_t(crossing >> 32), b = uint32_t(crossing);
    if (a == b) return m_vertices[a];
    return m_vertices[a] + height[a] / (height[a] - height[b]) * (m_vertices[b] - m_vertices[a]);
  };
  ChainsT chains;
  const auto walk = [&](EdgeT at) {
    std::vector<PointT> chain{place(at)};
    while (!next[at].empty()) {
      const EdgeT to = next[at].front();
      next[at].erase(next[at].begin());
      std::erase(next[to], at);
      chain.push_back(place(to));
      at = to;
    }
    return chain;
  };
  const auto isLower = [](const PointT& a, const PointT& b) {
    return std::tie(a.z, a.x, a.y) < std::tie(b.z, b.x, b.y);
  };
  for (const bool open : {true, false}) {
    for (auto& [crossing, ways] : next) {
      while (!ways.empty() && (!open || ways.size() % 2 == 1)) {
        auto chain = walk(crossing);
        if (open && isLower(chain.back(), chain.front())) std::reverse(chain.begin(), chain.end());
        chains.push_back(std::move(chain));
      }
    }
  }
  return chains;
}
}
