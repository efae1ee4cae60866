/*
 * Turns a geometry into one line of readable text: its type name, then its defining values in
 * brackets with three decimals. Describe picks the name from the type number and calls Inside for
 * the values. Inside tries one class after another and calls Describe again for the segments of a
 * path or polycurve and for a profile, so the text nests as the geometry does.
 */
#include "base/StringC.h"
#include "geometry/Line.h"
#include "geometry/Plane.h"

namespace GMP {
namespace {
// Values that would round to zero are printed as 0.000, so -0.0003 does not come out as -0.000.
std::string Number(double v) { return std::isnan(v) ? "nan" : StrFormatA("%.3f", std::abs(v) < 0.0005 ? 0.0 : v); }
std::string Text(const VertexC& v) { return Number(v.GetX()) + " " + Number(v.GetY()) + " " + Number(v.GetZ()); }
std::string Ends(const CurveC& c) { return Text(*c.GetFromPoint()) + ", " + Text(*c.GetToPoint()); }

// Needs a geometry that is not empty, since Ends follows point pointers that are null for an empty
// curve. The first matching class up to the terrain returns, so a class derived from another one
// here has to be tested before it.
std::string Inside(const GeometryBaseC& g) {
  if (const auto* v = dynamic_cast<const Point3DC*>(&g)) return Text(*v);
  if (const auto* arc = dynamic_cast<const CircularArcC*>(&g))
    return Ends(*arc) + ", centre " + Text(arc->GetCentrePoint()) + ", radius " + Number(arc->GetRadius());
  if (const auto* t = dynamic_cast<const TransitionCurveC*>(&g))
    return Ends(*t) + ", radii " + Number(t->GetStartRadius()) + " " + Number(t->GetEndRadius()) + ", length " +
           Number(t->GetLength()) + (t->IsClockwise() ? ", right" : ", left");
  if (const auto* p = dynamic_cast<const Parabola2C*>(&g)) return Ends(*p) + ", parameter " + Number(p->GetParameter());
  if (const auto* m = dynamic_cast<const MultipointCurveC*>(&g)) {
    std::string text = Text(*m->GetFromPoint());
    Point3DC inner;
    for (int i = 0; m->GetPoint(i, inner) == 0; ++i) text += ", " + Text(inner);
    return text + ", " + Text(*m->GetToPoint());
  }
  if (const auto* line = dynamic_cast<const LineC*>(&g)) return Ends(*line);
  if (const auto* plane = dynamic_cast<const PlaneC*>(&g)) {
    VectorC n;
    plane->QueryNormal(n);
    return Text(plane->GetOrigin()) + ", normal " + Number(n.x) + " " + Number(n.y) + " " + Number(n.z);
  }
  if (const auto* t = dynamic_cast<const TriangleC*>(&g))
    return Text(t->GetPoint(0)) + ", " + Text(t->GetPoint(1)) + ", " + Text(t->GetPoint(2));
  if (const auto* terrain = dynamic_cast<const TerrainModelC*>(&g))
    return std::to_string(terrain->GetTriangleCount()) + " triangles";

  std::string text;
  const auto list = [&](const auto& curve) {
    Ptr<SegmentC> segment;
    for (int i = 0; curve.GetSegment(i, segment) == 0; ++i) text += (text.empty() ? "" : ", ") + Describe(*segment);
  };
  // These tests do not return, so that a profile can still be added behind the segments.
  if (const auto* path = dynamic_cast<const PathC*>(&g)) list(*path);
  if (const auto* curve = dynamic_cast<const PolycurveC*>(&g)) list(*curve);
  const auto* line = dynamic_cast<const Polyline3DC*>(&g);
  if (line && !line->GetProfile()->IsEmpty()) text += ", profile " + Describe(*line->GetProfile());
  return text;
}

// Takes an int because the cases come from two classes, GeometryBaseC and TransitionCurveC.
const char* NameOf(int type) {
  switch (type) {
    case GeometryBaseC::GT_Point:
      return "POINT";
    case GeometryBaseC::GT_Path:
      return "PATH";
    case GeometryBaseC::GT_Plane:
      return "PLANE";
    case GeometryBaseC::GT_Polyline2D:
      return "POLYLINE2D";
    case GeometryBaseC::GT_Polyline3D:
      return "POLYLINE3D";
    case GeometryBaseC::GT_Area2D:
      return "AREA2D";
    case GeometryBaseC::GT_LineSegment:
      return "LINE";
    case GeometryBaseC::GT_CircularArc:
      return "ARC";
    case GeometryBaseC::GT_Clothoid:
      return "CLOTHOID";
    case TransitionCurveC::TCL_Cubic:
      return "CUBIC";
    case TransitionCurveC::TCL_Bloss:
      return "BLOSS";
    case GeometryBaseC::GT_Parabola2:
      return "PARABOLA";
    case GeometryBaseC::GT_MultipointCurve:
      return "MULTIPOINT";
    case GeometryBaseC::GT_TerrainModel:
      return "TERRAIN";
    case GeometryBaseC::GT_Triangle:
      return "TRIANGLE";
    default:
      return "SHAPE";
  }
}
}

std::string Describe(const GeometryBaseC& g) {
  // Inside is skipped for an empty geometry, so an empty arc gives "ARC ()".
  return std::string(NameOf(g.GetGeometryType())) + " (" + (g.IsEmpty() ? "" : Inside(g)) + ")";
}
}
