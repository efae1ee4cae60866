#pragma once
#include "layers/SAU_CausewayLayer.h"
#include "surfaces/SAU_Surface.h"

namespace SAU {
// A tunnel, or a part of it. Deviations come from the profile itself, positive outside.
class TunnelLayer : public CausewayLayer {
 public:
  // Null: the layer can't be loaded. Equal chainages: all of it.
  static std::shared_ptr<TunnelLayer> Create(uint32_t layerId, double fromChainage, double toChainage);
  void Apply(const AppConfigModel&) override;
  PrepareResultT Prepare(const MeshSettings&, GUIEx::ProgressI*) override;  // its surface, to be shown
  void ClearMesh() override;
  std::function<void()> KeepMesh() override;
  uint32_t GetTriangleCount() const override;
  const Mesh* GetMesh() const override { return m_surface.get(); }
  void Project(ProjectionData&, const Point&) const override;
  void WriteXml(IO::XmlStreamWriterC&) const override;
  static constexpr uint32_t MOST_TRIANGLES = 1000000;  // of the surface; more are PR_TooLong
  const std::pair<double, double>& GetRange() const { return m_range; }

 private:
  TunnelLayer(std::shared_ptr<CWT::TunnelBusinessC>, Ptr<RCL::LayerC>, std::pair<double, double> range);
  const CW::SetoutModelC* Calculate(const Point&) const override;
  Point GetOutward(const Point& onProfile) const;
  std::shared_ptr<CWT::TunnelBusinessC> m_tunnel;
  std::pair<double, double> m_range;  // in order
  // Chainages begin anew within that part: from where to where it lies along the centre line
  std::optional<std::pair<double, double>> m_across;
  std::shared_ptr<Mesh> m_surface;
  bool m_isPrepared = false;
};
}
