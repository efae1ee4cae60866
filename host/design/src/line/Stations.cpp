/*
 * Maps distances to internal stations through a table of nodes at the element ends, and divides
 * the stations into scopes at the chainage equations. The constructor fills both once; the lookups
 * only read them.
 */
#include "line/Stations.h"

namespace RCL {
StationsC::StationsC(const AxisC& axis, const ChainageDataS* data, double shift, const DoubleC& chord) {
  const double start = (data && data->start.IsValid() ? data->start.GetDbl() : 0) + shift;
  m_nodes.push_back({0, start});
  const auto& elements = axis.GetElements(ALN_Horizontal);
  for (size_t i = 0; i < elements.size(); ++i) {
    const double radius = axis.GetArcRadius(i), length = elements[i].end - elements[i].start;
    double factor = 1;
    // Arcs can be measured along chords: radius 100 and chord 20 give 20 / 20.0335 = 0.99833, so
    // 50 m of arc count as about 49.916. A NaN radius fails the test and keeps factor 1.
    if (chord > 0.0 && chord < 2 * radius)
      factor = chord.GetDbl() / (2 * radius * std::asin(chord.GetDbl() / 2 / radius));
    m_nodes.push_back({elements[i].end, m_nodes.back().second + factor * length});
  }
  const double end = m_nodes.back().second;
  m_scopes.push_back({start, end, 0});
  if (!data) return;
  for (const auto& equation : data->equations) {
    const double ahead = equation.ahead / 1e4 + shift, back = equation.back / 1e4 + shift;
    // The back value is a chainage of the scope before, whose offset leads to the station.
    // Equations must therefore come in order along the line.
    const double station = back - m_scopes.back().offset;
    if (!(station > m_scopes.back().from) || !(station < end)) continue;  // not on this line
    m_scopes.back().to = station;
    m_scopes.push_back({station, end, ahead - station, back});
  }
}

double StationsC::GetStation(double distance) const {
  if (distance <= 0) return m_nodes.front().second + distance;
  // The first node strictly beyond the distance is taken, so elements of length 0 cannot cause a
  // division by zero. The first node is excluded above, so next[-1] exists.
  auto next = std::upper_bound(m_nodes.begin(), m_nodes.end(), distance,
                               [](double at, const auto& node) { return at < node.first; });
  if (next == m_nodes.end()) return m_nodes.back().second + distance - m_nodes.back().first;
  const auto &a = next[-1], &b = *next;
  return a.second + (distance - a.first) * (b.second - a.second) / (b.first - a.first);
}

double StationsC::GetDistance(double station) const {
  if (station <= m_nodes.front().second) return station - m_nodes.front().second;
  auto next = std::upper_bound(m_nodes.begin(), m_nodes.end(), station,
                               [](double at, const auto& node) { return at < node.second; });
  if (next == m_nodes.end()) return m_nodes.back().first + station - m_nodes.back().second;
  const auto &a = next[-1], &b = *next;
  return a.first + (station - a.second) * (b.first - a.first) / (b.second - a.second);
}

// A station up to 1e-6 short of a boundary already belongs to the scope behind it.
size_t StationsC::FindScope(double station) const {
  size_t scope = 0;
  while (scope + 1 < m_scopes.size() && m_scopes[scope + 1].from <= station + 1e-6) ++scope;
  return scope;
}
}
