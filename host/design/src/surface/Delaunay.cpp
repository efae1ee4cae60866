#include "surface/Delaunay.h"

#include <boost/polygon/voronoi.hpp>

namespace QTN {
std::vector<std::array<uint32_t, 3>> Triangulate(const std::vector<ZETA::Vector2T>& points) {
  constexpr double unit = 1e-4;  // whole numbers make the diagram's predicates exact
  double lowX = HUGE_VAL, highX = -HUGE_VAL, lowY = HUGE_VAL, highY = -HUGE_VAL;
  for (const auto& p : points) {
    lowX = std::min(lowX, p.x), highX = std::max(highX, p.x);
    lowY = std::min(lowY, p.y), highY = std::max(highY, p.y);
  }
  constexpr double widest = 2e5;
  std::vector<std::array<uint32_t, 3>> triangles;
  if (points.size() < 3 || !(highX - lowX < widest) || !(highY - lowY < widest)) return triangles;

  std::map<std::pair<int, int>, uint32_t> places;
  for (uint32_t i = 0; i < points.size(); ++i) {
    places.emplace(std::pair(int(std::lround((points[i].x - (lowX + highX) / 2) / unit)),
                             int(std::lround((points[i].y - (lowY + highY) / 2) / unit))),
                   i);
  }
  std::vector<boost::polygon::point_data<int>> sites;
  std::vector<uint32_t> indexes;
  for (const auto& [place, index] : places) sites.emplace_back(place.first, place.second), indexes.push_back(index);
  boost::polygon::voronoi_diagram<double> diagram;
  boost::polygon::construct_voronoi(sites.begin(), sites.end(), &diagram);
  for (const auto& vertex : diagram.vertices()) {  // the cells around it are the corners of an empty circle
    std::vector<uint32_t> corners;
    const auto* edge = vertex.incident_edge();
    do {
      corners.push_back(indexes[edge->cell()->source_index()]);
      edge = edge->rot_next();
    } while (edge != vertex.incident_edge());
    std::rotate(corners.begin(), std::min_element(corners.begin(), corners.end()), corners.end());
    for (size_t i = 2; i < corners.size(); ++i) triangles.push_back({corners[0], corners[i - 1], corners[i]});
  }
  std::sort(triangles.begin(), triangles.end());
  return triangles;
}
}
