#pragma once
#include "calculation/SAU_ReferenceI.h"

namespace SAU {
// Nearest wall of something round: the outer one, and for a pipe the inner one too.
struct WallS {
  double distance = 0;  // from it; positive in the open, negative in the material
  double radius = 0;
};
WallS FindWall(double fromAxis, double outer, double inner /* 0: solid */);

// What a plane across a pipe or cone shows of it: a circle, or the two of a pipe.
class Circle3D : public ReferenceI {
 public:
  Circle3D(const Point& centre, const Point& normal, double radius, double innerRadius = 0);
  void Project(ProjectionData&, const Point&) const override;
  QTN::BoxS GetBox() const override;
  void WriteXml(IO::XmlStreamWriterC&) const override;  // as lines that leave it by 5 mm at most
  const Point& GetCentre() const { return m_centre; }
  const Point& GetNormal() const { return m_normal; }
  std::vector<double> GetRadii() const;  // inner first

 private:
  Point m_centre, m_normal;
  double m_radius, m_innerRadius;
};
}
