#pragma once
#include "files/Names.h"
#include "files/Plan.h"

namespace RCL {
struct SectionS {  // across a road, in metres
  struct PointS {
    std::string code;
    bool hasPlace;  // an offset and a height
    double offset, height;
  };
  struct SurfaceS {
    StringC name;
    bool isClosed;  // around the body of a course, or a tunnel
    std::vector<PointS> points;
  };
  double station;
  std::vector<SurfaceS> surfaces;
  std::string fault;  // told if the section is used
};

// Surfaces of a road: points of one code become a line that keeps its offset and height between the sections.
class RoadSurfacesC {
 public:
  RoadSurfacesC(PlanS& plan, const RoadNamesS& names, bool isTunnel)
      : m_plan(plan), m_names(names), m_isTunnel(isTunnel) {}
  void Add(const std::vector<SectionS>&, size_t centreline, const StringC& road);

 private:
  PlanS& m_plan;
  const RoadNamesS& m_names;
  bool m_isTunnel;
  size_t m_steps = 0;  // of all lines
};
}
