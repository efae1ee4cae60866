#pragma once
#include "primitives/SAU_PrimitiveI.h"

namespace SAU {
// The way from one point to another, along which sections are made. Nothing is compared with it.
class Axis : public PrimitiveI {
 public:
  bool Compute() override;
  void Project(ProjectionData&, const Point&) const override {}
  QTN::BoxS GetBox() const override;
  void WriteXml(IO::XmlStreamWriterC&) const override {}
  bool GetAxis(Point& from, Point& to) const override;
};
}
