#pragma once
#include "calculation/SAU_ReferenceI.h"

namespace SAU {
// A point that defines something, with the name that it has in its job.
struct NamedPoint {
  Point place;
  StringC name;
  ODM::KeptPointC source;
};

// What the user builds of points and lengths: first the points in their order, then the lengths, then Compute.
class PrimitiveI : public ReferenceI {
 public:
  void AddPoint(const Point&, const StringC& name, const ODM::KeptPointC& = {});
  virtual void SetLength(size_t index, double);     // base: it has none
  virtual bool IsEnough(const Point& place) const;  // to define it; what a point lacks is NaN. Base: all is needed
  virtual bool Compute() = 0;                       // false: points are missing, or they make none
  bool FollowPoints() override;
  const std::vector<NamedPoint>& GetDefiningPoints() const { return m_points; }

 protected:
  static void WritePoint(IO::XmlStreamWriterC&, const char* element, const NamedPoint&, bool alwaysNamed);
  std::vector<NamedPoint> m_points;
};
}
