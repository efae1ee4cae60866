#include "surface/Mesh.h"

namespace QTN {
namespace {
constexpr double JOINT = 1e-4, SAME = 1e-6;  // metres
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

void MeshC::SetCurtains(std::vector<bool> areCurtains) { m_areCurtains = std::move(areCurtains); }

std::shared_ptr<MeshC> MeshC::FromFaces(const std::vector<std::array<PointT, 3>>& faces, uint32_t& errors) {
  std::vector<PointT> vertices;
  std::vector<CornersT> triangles;
  std::unordered_multimap<uint64_t, uint32_t> places;  // by cells of twice the joining distance
  const auto cell = [](double value) { return int64_t(std::floor(value / (2 * JOINT))); };
  const auto key = [](int64_t x, int64_t y, int64_t z) {
    return uint64_t(x) * 0x9E3779B97F4A7C15u ^ uint64_t(y) * 0xC2B2AE3D27D4EB4Fu ^ uint64_t(z) * 0x165667B19E3779F9u;
  };
  const auto join = [&](const PointT& p) {
    const std::array low{cell(p.x - JOINT), cell(p.y - JOINT), cell(p.z - JOINT)};
    const std::array high{cell(p.x + JOINT), cell(p.y + JOINT), cell(p.z + JOINT)};
    for (int64_t x = low[0]; x <= high[0]; ++x) {
      for (int64_t y = low[1]; y <= high[1]; ++y) {
        for (int64_t z = low[2]; z <= high[2]; ++z) {
          const auto [from, to] = places.equal_range(key(x, y, z));
          for (auto it = from; it != to; ++it) {
            if (Length(vertices[it->second] - p) <= JOINT) return it->second;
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
    if (!(height > SAME)) {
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

// Neighbours get the same sense, those around an edge last: one wrong triangle there must not turn half a wall. Then
// each connected part is turned as a whole, the largest first.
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
  constexpr double sharp = 0.7;  // cosine
  struct PartS {
    std::vector<uint32_t> triangles;
    bool isClosed = true;
  };
  std::vector<PartS> parts;
  std::vector<bool> isDone(m_triangles.size());
  bool isAsDrawn = true;
  for (uint32_t first = 0; first < m_triangles.size(); ++first) {
    if (isDone[first]) continue;
    PartS& part = parts.emplace_back();
    std::deque<std::array<uint32_t, 3>> ways;  // to a neighbour, across the side between these corners
    const auto add = [&](uint32_t t) {
      isDone[t] = true;
      part.triangles.push_back(t);
      for (size_t i = 0; i < 3; ++i) {
        const uint32_t from = m_triangles[t][i], to = m_triangles[t][(i + 1) % 3];
        const auto& both = sides[MakeSide(from, to)];
        const uint32_t other = both[0] == t + 1 ? both[1] : both[0];
        if (other == 0 || crowded.contains(MakeSide(from, to))) {
          part.isClosed = false;
          continue;
        }
        if (isDone[other - 1]) continue;
        const bool isSharp = std::abs(Dot(GetNormal(t), GetNormal(other - 1))) < sharp;
        ways.insert(isSharp ? ways.end() : ways.begin(), {other - 1, from, to});
      }
    };
    for (add(first); !ways.empty();) {
      const auto [next, from, to] = ways.front();
      ways.pop_front();
      if (isDone[next]) continue;
      if (runs(next, from, to)) std::swap(m_triangles[next][1], m_triangles[next][2]), isAsDrawn = false;
      add(next);
    }
  }
  std::ranges::stable_sort(parts, std::greater(), [](const PartS& part) { return part.triangles.size(); });

  // Solids that touch each other, as the layers of a wall do, fall apart where their sides meet. As they were drawn
  // they still enclose a volume: it is the same along each axis.
  PointT whole, solid;
  double surface = 0;
  for (const auto& [part, isClosed] : parts) {
    if (isClosed || !isAsDrawn) continue;
    for (const uint32_t t : part) {
      const PointT a = GetCorner(t, 0) - m_vertices[0], b = GetCorner(t, 1) - m_vertices[0],
                   c = GetCorner(t, 2) - m_vertices[0], normal = Cross(b - a, c - a), at = a + b + c;
      whole = whole + normal, surface += Length(normal);
      solid = solid + PointT{at.x * normal.x, at.y * normal.y, at.z * normal.z};
    }
  }
  const bool areSolids =
      Length(whole) < 1e-6 * surface && std::hypot(solid.x - solid.y, solid.x - solid.z) < 1e-3 * std::abs(solid.x);

  m_areInBodies.resize(m_triangles.size());
  std::vector<PointT> normals(m_vertices.size());  // of the open parts that are turned already
  for (const auto& [part, isClosed] : parts) {
    const PointT origin = GetCorner(part[0], 0);
    PointT sum, beside, middle;
    double area = 0, volume = 0, highest = -HUGE_VAL, topFaces = 1;
    for (const uint32_t t : part) {
      const PointT a = GetCorner(t, 0) - origin, b = GetCorner(t, 1) - origin, c = GetCorner(t, 2) - origin;
      const PointT normal = Cross(b - a, c - a);
      sum = sum + normal, area += Length(normal), volume += Dot(a, Cross(b, c));
      middle = middle + Length(normal) / 3 * (a + b + c);
      for (const uint32_t corner : m_triangles[t]) beside = beside + normals[corner];
      const double level = a.z + b.z + c.z;
      if (std::abs(normal.z) < 0.1 * Length(normal) || level <= highest) continue;
      highest = level, topFaces = normal.z;
    }
    constexpr double steep = 0.08715574274765817;  // sine of 5 degrees
    double side = sum.z;
    if (isClosed)
      side = volume;
    else if (areSolids)
      side = solid.x;
    else if (std::abs(Dot(sum, beside)) > 0.5 * Length(sum) * Length(beside))
      side = Dot(sum, beside);  // hangs on by a corner, as triangles at the border of a scan do
    else if (Length(sum) < 0.2 * area)
      side = isAsDrawn ? topFaces : volume - Dot(middle, sum) / area;  // a tube
    else if (std::abs(sum.z) < steep * Length(sum))
      side = std::abs(sum.x) > steep * Length(sum) ? sum.x : sum.y;  // a wall looks east, else north
    for (const uint32_t t : part) {
      if (side < 0) std::swap(m_triangles[t][1], m_triangles[t][2]);
      m_areInBodies[t] = isClosed || areSolids;
      const PointT normal = isClosed ? PointT() : GetNormal(t);
      for (const uint32_t corner : m_triangles[t]) normals[corner] = normals[corner] + normal;
    }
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

double MeshC::GetFoot(uint32_t t, const PointT& p, double best, PointT& foot) const {
  if (IsCurtain(t)) return HUGE_VAL;
  const PointT a = GetCorner(t, 0), b = GetCorner(t, 1), c = GetCorner(t, 2);
  const PointT normal = Cross(b - a, c - a);
  const double height = Dot(p - a, normal), area = Dot(normal, normal);
  if (height * height > best * area * (1 + 1e-9)) return HUGE_VAL;
  const PointT onPlane = p - height / area * normal;
  const auto isInside = [&](const PointT& from, const PointT& to) {
    return Dot(Cross(to - from, onPlane - from), normal) >= 0;
  };
  if (isInside(a, b) && isInside(b, c) && isInside(c, a)) {
    foot = onPlane;
    return Dot(p - foot, p - foot);
  }
  double nearest = HUGE_VAL;
  const auto look = [&](const PointT& from, const PointT& to) {
    const PointT side = to - from;
    const PointT place = from + std::clamp(Dot(p - from, side) / Dot(side, side), 0.0, 1.0) * side;
    const double distance = Dot(p - place, p - place);
    if (distance < nearest) nearest = distance, foot = place;
  };
  look(a, b), look(b, c), look(c, a);
  return nearest;
}

void MeshC::FindNearest(const PointT& p, PointT& foot, uint32_t& triangle) const {
  double best = HUGE_VAL;
  if (triangle < m_triangles.size())
    best = GetFoot(triangle, p, best, foot);
  else
    triangle = 0;
  const auto look = [&](uint32_t t) {
    PointT place;
    const double distance = GetFoot(t, p, best, place);
    if (distance < best || (distance == best && t < triangle)) best = distance, foot = place, triangle = t;
    return best;
  };
  if (m_search) return m_search->VisitNearest(p, best, look);
  for (uint32_t t = 0; t < m_triangles.size(); ++t) look(t);
}

std::span<const uint32_t> MeshC::GetAround(uint32_t vertex) const {
  return std::span(m_around).subspan(m_starts[vertex], m_starts[vertex + 1] - m_starts[vertex]);
}

// Points in a row at the border of a scan span slivers, which its noise stands on edge. The surface around them tells
// its sides.
PointT MeshC::GetSide(uint32_t t) const {
  constexpr double inRow = 3;
  const auto getArea = [this](uint32_t i) {
    return Cross(GetCorner(i, 1) - GetCorner(i, 0), GetCorner(i, 2) - GetCorner(i, 0));
  };
  const auto [shortest, longest] =
      std::minmax({Length(GetCorner(t, 1) - GetCorner(t, 0)), Length(GetCorner(t, 2) - GetCorner(t, 1)),
                   Length(GetCorner(t, 0) - GetCorner(t, 2))});
  const PointT area = getArea(t);
  if (m_areInBodies[t] || shortest * longest < inRow * Length(area)) return Unit(area);
  PointT sum;
  for (const uint32_t corner : m_triangles[t]) {
    for (const uint32_t other : GetAround(corner)) sum = sum + getArea(other);
  }
  return Unit(sum);
}

PointT MeshC::GetNormalAt(uint32_t triangle, const PointT& foot) const {
  const CornersT& corners = m_triangles[triangle];
  for (const uint32_t corner : corners) {
    if (Length(m_vertices[corner] - foot) > SAME) continue;
    PointT sum;
    for (const uint32_t t : GetAround(corner)) {
      if (IsCurtain(t)) continue;
      const auto& c = m_triangles[t];
      const size_t at = size_t(std::find(c.begin(), c.end(), corner) - c.begin());
      const PointT u = Unit(m_vertices[c[(at + 1) % 3]] - m_vertices[corner]),
                   v = Unit(m_vertices[c[(at + 2) % 3]] - m_vertices[corner]);
      sum = sum + std::acos(std::clamp(Dot(u, v), -1.0, 1.0)) * GetSide(t);
    }
    return Unit(sum);
  }
  for (size_t i = 0; i < 3; ++i) {
    const uint32_t from = corners[i], to = corners[(i + 1) % 3];
    const PointT side = Unit(m_vertices[to] - m_vertices[from]);
    if (Length(Cross(side, foot - m_vertices[from])) > SAME) continue;
    PointT sum;
    for (const uint32_t t : GetAround(from)) {
      if (IsCurtain(t)) continue;
      if (std::find(m_triangles[t].begin(), m_triangles[t].end(), to) != m_triangles[t].end()) sum = sum + GetSide(t);
    }
    return Unit(sum);
  }
  return GetSide(triangle);
}

namespace {
// Where a cut passes through a mesh: a vertex on the plane, as the side from it to itself, or a side.
struct SegmentS {
  EdgeT from, to;
  auto operator<=>(const SegmentS&) const = default;
};

// Joins segments end to end. Open ways first, from their beginnings.
std::vector<std::vector<EdgeT>> JoinSegments(std::vector<SegmentS> segments) {
  std::sort(segments.begin(), segments.end());
  std::vector<EdgeT> ends;
  for (const SegmentS& segment : segments) ends.push_back(segment.to);
  std::sort(ends.begin(), ends.end());
  std::vector<bool> isUsed(segments.size());
  const auto findFirst = [&](EdgeT at) {
    return size_t(std::lower_bound(segments.begin(), segments.end(), SegmentS{at, 0}) - segments.begin());
  };
  std::vector<std::vector<EdgeT>> ways;
  const auto walk = [&](EdgeT at) {
    std::vector<EdgeT> way{at};
    for (;;) {
      size_t next = findFirst(at);
      while (next < segments.size() && segments[next].from == at && isUsed[next]) ++next;
      if (next == segments.size() || segments[next].from != at) break;
      isUsed[next] = true;
      way.push_back(at = segments[next].to);
    }
    if (way.size() > 1) ways.push_back(std::move(way));
  };
  for (size_t i = 0; i < segments.size();) {
    const EdgeT at = segments[i].from;
    size_t end = i;
    while (end < segments.size() && segments[end].from == at) ++end;
    const auto [in, out] = std::equal_range(ends.begin(), ends.end(), at);
    for (auto more = std::ptrdiff_t(end - i) - (out - in); more > 0; --more) walk(at);
    i = end;
  }
  for (size_t i = 0; i < segments.size(); ++i) {
    if (!isUsed[i]) walk(segments[i].from);
  }
  return ways;
}
}

MeshC::ChainsT MeshC::Cut(const PointT& onPlane, const PointT& normal) const {
  std::vector<uint32_t> met;
  if (m_search) {
    m_search->VisitPlane(onPlane, normal, SAME, [&](uint32_t t) { met.push_back(t); });
    std::sort(met.begin(), met.end());
  } else {
    met.resize(m_triangles.size());
    std::iota(met.begin(), met.end(), 0);
  }
  const auto getHeight = [&](uint32_t vertex) {
    const double height = Dot(m_vertices[vertex] - onPlane, normal);
    return std::abs(height) < SAME ? 0 : height;
  };

  std::vector<SegmentS> segments;
  std::unordered_map<EdgeT, std::pair<int, SegmentS>> flatSides;  // of triangles in the plane: how many share it
  std::unordered_map<EdgeT, SegmentS> sidesOnPlane;               // of the others; each counts once
  for (const uint32_t t : met) {
    const CornersT& c = m_triangles[t];
    const std::array heights{getHeight(c[0]), getHeight(c[1]), getHeight(c[2])};
    const auto onIt = std::count(heights.begin(), heights.end(), 0.0);
    if (onIt == 3 && IsCurtain(t)) continue;
    const bool isBackward = onIt == 3 && Dot(GetNormal(t), normal) > 0;
    std::optional<EdgeT> rise, fall;  // where its outline comes up through the plane, and where it goes down
    for (size_t i = 0; i < 3; ++i) {
      const size_t next = (i + 1) % 3, other = (i + 2) % 3;
      const EdgeT from = MakeEdge(c[i], c[i]), to = MakeEdge(c[next], c[next]), side = MakeSide(c[i], c[next]);
      if (onIt == 3) {
        auto& flat = flatSides[side];
        ++flat.first;
        flat.second = isBackward ? SegmentS{to, from} : SegmentS{from, to};
      } else if (onIt == 2) {
        if (heights[other] != 0)
          sidesOnPlane.emplace(side, heights[other] > 0 ? SegmentS{to, from} : SegmentS{from, to});
      } else if (heights[i] == 0) {
        if (heights[next] > 0 && heights[other] < 0) rise = from;
        if (heights[next] < 0 && heights[other] > 0) fall = from;
      } else if (heights[i] * heights[next] < 0) {
        (heights[i] < 0 ? rise : fall) = side;
      }
    }
    if (rise && fall) segments.push_back({*rise, *fall});
  }
  for (const auto& [side, flat] : flatSides) {
    if (flat.first == 1)
      segments.push_back(flat.second);
    else
      sidesOnPlane.erase(side);
  }
  for (const auto& [side, segment] : sidesOnPlane) {
    if (!flatSides.contains(side)) segments.push_back(segment);
  }

  const auto place = [&](EdgeT crossing) {
    const auto a = uint32_t(crossing >> 32), b = uint32_t(crossing);
    if (a == b) return m_vertices[a];
    const double height = getHeight(a);
    return m_vertices[a] + height / (height - getHeight(b)) * (m_vertices[b] - m_vertices[a]);
  };
  ChainsT chains;
  for (const auto& way : JoinSegments(std::move(segments))) {
    auto& chain = chains.emplace_back();
    for (const EdgeT crossing : way) chain.push_back(place(crossing));
  }
  return chains;
}
}
