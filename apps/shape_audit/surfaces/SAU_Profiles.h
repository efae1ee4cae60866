#pragma once
#include "calculation/SAU_ReferenceI.h"
#include "design/Surface.h"

namespace SAU {
// The outline of a cut: chains of straights in one plane, open or closed. Seen along the plane's normal, distances are
// positive on their right.
class Profiles : public ReferenceI {
 public:
  using ChainsT = std::vector<std::vector<Point>>;
  Profiles(ChainsT, const Point& normal);
  // Without the parts that are farther than size from the origin. Null: nothing is left.
  static std::shared_ptr<Profiles> Create(ChainsT, const Point& normal, const Point& origin, double size);
  void SetCutSurface(std::shared_ptr<const QTN::Calculation3D::Surface> surface) { m_surface = std::move(surface); }
  void Project(ProjectionData&, const Point&) const override;
  QTN::BoxS GetBox() const override;
  void WriteXml(IO::XmlStreamWriterC&) const override;
  const ChainsT& GetChains() const { return m_chains; }

 private:
  struct PlaceS {
    uint32_t chain, segment;
  };
  Point GetSide(const Point& from, const Point& to) const;
  Point GetOutward(const PlaceS&, const Point& foot) const;
  ChainsT m_chains;
  Point m_normal;
  std::vector<PlaceS> m_segments;
  QTN::BoxS m_box;
  std::optional<QTN::BoxIndexC> m_index;
  std::shared_ptr<const QTN::Calculation3D::Surface> m_surface;  // null: not cut from a mesh
};
}
