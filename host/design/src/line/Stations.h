#pragma once
#include "line/Axis.h"

namespace RCL {
// Distances of a line and its chainages. Internal stations grow without a break from start and shift; equations open
// scopes over them.
class StationsC {
 public:
  struct ScopeS {
    double from, to;           // internal stations
    double offset;             // chainage minus internal station
    double back = GMP::NaN();  // of the equation that opens it
  };
  StationsC(const AxisC&, const ChainageDataS*, double shift, const DoubleC& chord);
  double GetStation(double distance) const;
  double GetDistance(double station) const;
  double GetLength() const { return m_nodes.back().first; }
  const std::vector<ScopeS>& GetScopes() const { return m_scopes; }
  size_t FindScope(double station) const;  // a boundary belongs to the scope that it opens

 private:
  std::vector<std::pair<double, double>> m_nodes;  // distance, internal station
  std::vector<ScopeS> m_scopes;
};
}
