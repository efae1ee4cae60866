#include "DUX_Geometry.h"

namespace DUX {
namespace {
Ptr<GMP::SegmentC> GetSegment(const GMP::PolycurveC& curve, int i) {
  Ptr<GMP::SegmentC> segment;
  curve.GetSegment(i, segment);
  return segment;
}

bool IsCurved(const GMP::PolycurveC& curve, int i) {
  const Ptr<GMP::SegmentC> segment = GetSegment(curve, i);
  return segment && (segment->GetGeometryType() == GMP::GeometryC::GT_CircularArc ||
                     segment->GetGeometryType() == GMP::GeometryC::GT_MultipointCurve);
}

template <class ShapeT>
Ptr<GMP::PolycurveC> Rebuild(const GMP::PolycurveC& curve) {
  Ptr<ShapeT> shape = new ShapeT;
  shape->SetSpatialReference(curve.GetSpatialReference());
  const int count = curve.GetSegmentCount() - (HasClosingSide(curve) ? 1 : 0);
  for (int i = 0; i < count; ++i) QTN_ASSERT(shape->AddSegment(*GetSegment(curve, i)) >= 0);
  return shape;
}
}

bool HasClosingSide(const GMP::PolycurveC& curve) {
  const int last = curve.GetSegmentCount() - 1;
  return last > 0 && curve.IsClosed() && GetSegment(curve, last)->GetGeometryType() == GMP::GeometryC::GT_LineSegment;
}

bool CanBecomeLine(const GMP::PolycurveC& curve) {
  const int count = curve.GetSegmentCount();
  return count > 2 || (count == 2 && (IsCurved(curve, 0) || IsCurved(curve, 1)));
}
bool CanBecomeArea(const GMP::PolycurveC& curve) { return curve.GetSegmentCount() > 1 || IsCurved(curve, 0); }

Ptr<GMP::PolycurveC> MakeLine(const GMP::PolycurveC& curve) {
  return curve.GetGeometryType() == GMP::GeometryC::GT_Polyline3D ? Rebuild<GMP::Polyline3DC>(curve)
                                                                  : Rebuild<GMP::Polyline2DC>(curve);
}
Ptr<GMP::PolycurveC> MakeArea(const GMP::PolycurveC& curve) { return Rebuild<GMP::Area2DC>(curve); }
}
