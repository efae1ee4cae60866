#pragma once
#include "design/Import.h"
#include "design/Stringline.h"
#include "geometry/Mat.h"
#include "geometry/Plane.h"

namespace RCL {
struct PlanS {  // what a file holds, before any of it is stored
  struct LineS {
    StringC name;
    Ptr<GMP::Polyline3DC> line;
    ChainageDataS chainage;
  };
  struct ProfileS {  // of a tunnel, seen along the axis: offsets to the right, heights above the axis
    StringC name;
    GMP::PolycurveC curve;
    double chainage;
  };
  struct LayerS {
    StringC name;
    std::vector<size_t> lines;
    std::optional<size_t> centreline;
    std::vector<ProfileS> profiles = {};
  };
  std::vector<LineS> lines;
  std::vector<LayerS> layers;
  std::vector<std::pair<StringC, Ptr<GMP::TerrainModelC>>> terrains;
  std::vector<std::string> warnings;
};
struct BadFileS {  // thrown by all readers: the file can't be taken
  std::string reason;
};
// Of a tunnel cross sections are profiles: closed ones, and open vaults, which are lines, too.
PlanS ReadLandXml(const std::filesystem::path&, bool isTunnel = false);
PlanS ReadRlx(const std::filesystem::path&);  // a folder of them, or one alignment
PlanS ReadDxf(const std::filesystem::path&);

constexpr double SHORTEST = 1e-3;  // metres: what is below is joined to its neighbour

// A profile of tangent points, each with the length of its curve and, of an arc, the radius; 0: a corner
struct TangentPointS {
  double distance, height, length = 0, radius = 0;
  double shareBefore = 0.5;  // of a parabola's length
};
bool MakeProfile(const std::vector<TangentPointS>&,
                 GMP::Polyline2DC&);  // false: curves that overlap, or points out of order
}
