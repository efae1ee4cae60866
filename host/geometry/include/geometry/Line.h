#pragma once
#include "base/Std.h"
#include "geometry/Types.h"

namespace GMP {
class CurveC : public GeometryC {
 public:
  enum ProjectionT { eProjPlan=1, eProjAlongCurve=2 };        // same meaning here; callers pass 2 or eProjAlongCurve
  enum ExtensionT  { eExtendNone=0, eExtendBoth=1 /* both ends */, eExtendBefore=2, eExtendAfter=3, eAtStart=5, eAtEnd=6 };
  virtual double GetLength() const = 0;        // plan; 0 when empty
  virtual const Point3DC* GetFromPoint() const = 0;  virtual const Point3DC* GetToPoint() const = 0;   // inside the object; null when empty
  virtual double GetStartDirection() const = 0;  virtual double GetEndDirection() const = 0;           // mathematical; NaN when empty
  virtual HRESULT ComputePointAlongCurve(double distance, double offset, Point3DC& out, ProjectionT = eProjAlongCurve, ExtensionT = eExtendNone) const = 0;
  virtual HRESULT ProjectPointToCurve(const Point3DC&, Point3DC& foot, double& along, double& offset, ProjectionT = eProjAlongCurve, ExtensionT = eExtendNone) const = 0;
  virtual HRESULT Intersect(const CurveC& other, Point3DCollectionC& out, ExtensionT = eExtendNone) const = 0;
  HRESULT Densify(double sagitta, Point3DCollectionC& out, int maxPoints = 1000000) const;   // start and end included; for the map and the exporters
};
#define VIREO_CURVE VIREO_SHAPE  bool IsEmpty() const override;  void SetEmpty() override;  double GetLength() const override; \
  const Point3DC* GetFromPoint() const override;  const Point3DC* GetToPoint() const override;  double GetStartDirection() const override;  double GetEndDirection() const override; \
  HRESULT ComputePointAlongCurve(double, double, Point3DC&, ProjectionT = eProjAlongCurve, ExtensionT = eExtendNone) const override; \
  HRESULT ProjectPointToCurve(const Point3DC&, Point3DC&, double&, double&, ProjectionT = eProjAlongCurve, ExtensionT = eExtendNone) const override; \
  HRESULT Intersect(const CurveC&, Point3DCollectionC&, ExtensionT = eExtendNone) const override;
}

namespace GMP {
class LineC;
HRESULT IntersectLines(const LineC& a, double offsetA, const LineC& b, double offsetB, Point3DC&);     // endless lines; parallel (|sin| < 1e-9): failure
MAT::ResultT IntersectLineCircle(const LineC&, double offset, const Point3DC& centre, double radius, Point3DC& p1, Point3DC& p2);
MAT::ResultT IntersectCircles(const Point3DC& c1, double r1, const Point3DC& c2, double r2, Point3DC& p1, Point3DC& p2);
}

namespace GMP {
class SegmentC : public CurveC {
 public:
  virtual HRESULT GetHeightAtStation(double x, double& y, ExtensionT = eExtendNone) const;   // profile segments: y at x
  HRESULT Reverse();                           // exchanges the ends; arcs change their sense
};

class LineC : public SegmentC {                // type 8
 public: VIREO_CURVE
  LineC();  LineC(const Point3DC& from, const Point3DC& to);       // what Create refuses stays empty
  HRESULT Create(const Point3DC& from, const Point3DC& to);
  HRESULT Create(const Point3DC& from, double direction, double length = 1.0);
  double  GetDirection() const;
};
}

namespace GMP {
class CircularArcC : public SegmentC {         // type 9
 public: VIREO_CURVE
  enum DefinitionT { AD_None=0, AD_Centre=1, AD_Radius=2, AD_ThreePoints=4, AD_PointAndRadius=5, AD_Fitted=6 };
  HRESULT Create(const Point3DC& from, const Point3DC& to, double radius, bool clockwise);           // the minor arc; sign of radius ignored
  HRESULT Create(const Point3DC& from, const Point3DC& to, const Point3DC& centre, bool clockwise, double tolerance = 0.001);
  HRESULT Create(const Point3DC& from, const Point3DC& middle, const Point3DC& to);                  // sense from the points
  HRESULT CreateCircle(const Point3DC& centre, double radius, bool clockwise = true);                // starts and ends at centre + (0, radius)
  double GetRadius() const;                    // signed: positive clockwise
  const Point3DC& GetCentrePoint() const;      // height NaN
  bool   IsClockwise() const;  double GetCentralAngle() const;   // 0..2pi, positive
  DefinitionT GetDefinition() const;  const Point3DC* GetMiddlePoint() const;    // null unless 4 or 5
};
}

namespace GMP {
class TransitionCurveC : public SegmentC {     // types 10, 12, 19
 public: VIREO_CURVE
  enum KindT { TCK_Entry=1 /* straight to arc */, TCK_Exit=2 /* arc to straight */, TCK_Narrowing=3, TCK_Widening=4 /* arc to arc */ };
  enum LawT { TCL_Clothoid=10, TCL_Cubic=12 /* cubic parabola */, TCL_Bloss=19 };        // curvature over the length; also the geometry type
  HRESULT Create(const Point3DC& from, const Point3DC& to, double radiusStart, double radiusEnd, double length, bool clockwise,
                 double tolerance = 0.005, LawT = TCL_Clothoid);
  KindT  GetTransitionKind() const;  double GetStartRadius() const, GetEndRadius() const;   // positive; NaN: straight
  bool   IsClockwise() const;  const Point3DC& GetTangentPoint() const;   // where the end tangents meet
};
class Parabola2C : public SegmentC {           // vertical curve y(x), type 11
 public: VIREO_CURVE
  HRESULT Create(const Point3DC& from, const Point3DC& to, double parameter);    // parameter = dx / (end slope - start slope), signed
  double GetParameter() const, GetStartSlope() const, GetEndSlope() const;  const Point3DC& GetVertexPoint() const;   // where the end tangents meet
};
class MultipointCurveC : public SegmentC {     // type 13: start, inner points, end
 public: VIREO_CURVE
  void SetFromPoint(const Point3DC&), SetToPoint(const Point3DC&);
  HRESULT AddPoints(int n, const Point3DC*);  int GetPointCount() const;  HRESULT GetPoint(int i, Point3DC&) const;   // inner points only
};
}

namespace GMP {
class Polyline3DC;
class PathC : public CurveC  { public: VIREO_CURVE HRESULT AddSegment(const SegmentC&); int GetSegmentCount() const; HRESULT GetSegment(int, Ptr<SegmentC>&) const; };   // type 2: connected segments
class PolycurveC : public CurveC {             // one or more paths
 public: VIREO_CURVE
  int     GetSegmentCount() const;             // over all paths
  HRESULT GetSegment(int i, Ptr<SegmentC>& out) const;   // the object itself, not a copy; failure and null for a bad index
  HRESULT AddSegment(const SegmentC&);         // appends a clone to the last path
  HRESULT InsertSegment(int i, const SegmentC&);  HRESULT RemoveSegment(int i);
  int     GetPathCount() const;  HRESULT GetPath(int, Ptr<PathC>&) const;  HRESULT AddPath(const PathC&);  HRESULT SetPath(int, const PathC&);
  bool    IsClosed() const;                    // first start and last end: the same id, or within 1e-4
  bool    Contains(const VertexC&) const;      // plan; crossings counted half-open, so that a vertex on the ray counts once. Open: closed by a straight line.
                                               // ShotLayout's zones, tunnel profiles, sections of ShapeAudit
};
class Polyline2DC : public PolycurveC { public: VIREO_SHAPE Polyline2DC(); explicit Polyline2DC(const Polyline3DC&); double GetArea() const; };   // type 4
class Polyline3DC : public PolycurveC { public: VIREO_SHAPE Polyline2DC* GetProfile(); const Polyline2DC* GetProfile() const; };                  // type 5
class Area2DC     : public Polyline2DC { public: VIREO_SHAPE };    // type 6
}
