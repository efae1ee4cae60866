#pragma once
#include "primitives/SAU_PrimitiveI.h"

namespace SAU {
// Endless planes. Deviations are distances at right angles.
class PlaneBase : public PrimitiveI {
 public:
  void Project(ProjectionData&, const Point&) const override;
  QTN::BoxS GetBox() const override;
  void WriteXml(IO::XmlStreamWriterC&) const override;
  const Point& GetNormal() const { return m_normal; }  // to the positive side

 protected:
  virtual const char* GetElement() const = 0;
  Point m_onPlane, m_normal;
};

// At the height of one point, positive above.
class PlaneHz : public PlaneBase {
 public:
  bool IsEnough(const Point& place) const override { return std::isfinite(place.z); }
  bool Compute() override;

 private:
  const char* GetElement() const override { return "PlaneHz"; }
};

// Upright, through two points, positive to the right of the way from the first to the second. Their heights do not
// matter.
class PlaneVt : public PlaneBase {
 public:
  bool IsEnough(const Point& place) const override { return std::isfinite(place.x + place.y); }
  bool Compute() override;

 private:
  const char* GetElement() const override { return "PlaneVt"; }
};

// Through three points, positive on the side from which they run counter-clockwise.
class Plane : public PlaneBase {
 public:
  bool Compute() override;

 private:
  const char* GetElement() const override { return "Plane"; }
};

// The plane of a triangle, with the distances of the foot from its sides.
class Triangle : public Plane {
 public:
  bool Compute() override;
  void Project(ProjectionData&, const Point&) const override;
  unsigned GetScalars() const override;
  const Point& GetCorner(size_t i) const { return m_points[i].place; }
  Point GetFootOnSide(const Point&, size_t side) const;  // side 0 lies between corners 0 and 1; beyond its ends too

 private:
  const char* GetElement() const override { return "Triangle"; }
};
}
