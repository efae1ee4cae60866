#pragma once
#include "base/Std.h"
#include "causeway/business/CW_Business.h"
#include "causeway/tunnel/CWT_TunnelSetout.h"
#include "geometry/Plane.h"

namespace CWT {
// The surface of a tunnel as triangles. Bands run between sections across the axis. There are as many sections, and
// parts of each element, as it takes to stay within the accuracy everywhere.
class SurfaceC {
 public:
  SurfaceC(const TunnelSetoutMethodI&, const TunnelLayerC&, double accuracy);
  // Distances along the axis. False: stopped
  bool Build(double from, double to, DtmCreatorProgressI*);
  const Ptr<GMP::TerrainModelC>& GetTerrain() const { return m_terrain; }
  double GetBegin() const { return m_begin; }  // where the first profile stands in it
  bool HasGaps() const { return m_hasGaps; }

 private:
  struct StationS {
    double distance;
    bool isStep;  // a shift or another profile can begin there at once
  };
  struct SectionS {
    double distance = 0;
    std::vector<Ptr<GMP::SegmentC>> elements;
    ProfileFrameC frame;
    GMP::Point3DC At(size_t element, double part) const;
  };
  using CutT = std::optional<SectionS>;

  std::vector<StationS> GetStations(double from, double to) const;
  CutT Cut(double distance) const;
  double GetBend(const SectionS&, const SectionS&) const;  // between them, from the straight way
  double GetTwist(const SectionS&, const SectionS&, size_t element, int parts) const;
  int CountParts(const SectionS&, size_t element) const;
  void ShareAccuracy(const std::vector<std::pair<CutT, CutT>>&);
  void FillBand(const SectionS&, const SectionS&);
  void AddStrip(const SectionS&, const SectionS&, size_t element, int parts);
  void Report(double distance);

  const TunnelSetoutMethodI& m_method;
  const TunnelLayerC& m_layer;
  Ptr<RCL::StringlineC> m_axis;
  double m_accuracy, m_share;
  std::vector<int> m_parts;  // of each element, the same in all bands that meet
  Ptr<GMP::TerrainModelC> m_terrain;
  DtmCreatorProgressI* m_progress = nullptr;
  double m_begin = 0, m_end = 0, m_reported = 0;
  bool m_hasGaps = false, m_isStopped = false;
};
}
