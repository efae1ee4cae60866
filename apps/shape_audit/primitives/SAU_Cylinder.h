#pragma once
#include "primitives/SAU_PrimitiveI.h"

namespace SAU {
// Solids around an axis that two points define. Deviations are measured from the mantle, straight away from the axis;
// beyond the ends from the discs there.
class RoundSolid : public PrimitiveI {
 public:
  bool Compute() override;
  void Project(ProjectionData&, const Point&) const override;
  unsigned GetScalars() const override;
  QTN::BoxS GetBox() const override;
  bool HasSections() const override;
  std::shared_ptr<ReferenceI> GetSection(const Point& origin, const Point& normal, double size) const override;
  bool GetAxis(Point& from, Point& to) const override;
  double GetRadius(const ProjectionData&) const override;
  virtual double GetRadiusAt(double alongAxis) const = 0;  // from its first point
  virtual double GetInnerRadius() const;                   // base 0: solid
  Point GetPlaceOnAxis(double alongAxis) const;

 protected:
  void WriteAxis(IO::XmlStreamWriterC&) const;
  Point m_direction;
  double m_length = 0;
};

class Cylinder : public RoundSolid {
 public:
  void SetLength(size_t, double radius) override;
  bool Compute() override;
  double GetRadiusAt(double) const override;
  void WriteXml(IO::XmlStreamWriterC&) const override;

 protected:
  double m_radius = 0;
};

// A pipe: deviations are positive outside and in its bore, negative in the wall.
class HollowCylinder : public Cylinder {
 public:
  explicit HollowCylinder(double innerRadius);
  bool Compute() override;
  double GetInnerRadius() const override;
  void WriteXml(IO::XmlStreamWriterC&) const override;

 private:
  double m_innerRadius;
};

class Cone : public RoundSolid {
 public:
  void SetLength(size_t end, double radius) override;
  bool Compute() override;
  double GetRadiusAt(double) const override;
  void WriteXml(IO::XmlStreamWriterC&) const override;

 private:
  std::array<double, 2> m_radii{};
};
}
