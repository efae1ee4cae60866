#pragma once
#include "base/Std.h"
#include "geometry/Types.h"

namespace GMP {
class SegmentC;

// A line in plan, with heights where its points have them. Distances along it are measured in plan, offsets to the
// right are positive, directions are mathematical.
class CurveC : public GeometryC {
 public:
  enum ProjectionT { eProjPlan = 1, eProjAlongCurve = 2 };  // same meaning here; callers pass 2 or eProjAlongCurve

  enum ExtensionT {
    eExtendNone = 0,
    eExtendBoth = 1 /* both ends */,
    eExtendBefore = 2,
    eExtendAfter = 3,
    eAtStart = 5,
    eAtEnd = 6 /* hints that extend nothing */
  };

  bool IsEmpty() const override;
  virtual double GetLength() const;  // plan; 0 when empty; NaN when an end is latitude and longitude
  // null when empty; valid as long as the curve is
  virtual const Point3DC* GetFromPoint() const;
  virtual const Point3DC* GetToPoint() const;
  // mathematical; NaN when empty
  virtual double GetStartDirection() const;
  virtual double GetEndDirection() const;
  // The point at a distance from the start and then an offset (right is positive) at right angles to the tangent there.
  // Its height lies between those of the ends, NaN when one of them has none. Fails further than 1e-4 m outside the
  // curve unless that end is extended.
  virtual HRESULT ComputePointAlongCurve(double distance, double offset, Point3DC& out, ProjectionT = eProjAlongCurve,
                                         ExtensionT = eExtendNone) const;
  // The reverse of it. The nearest foot wins; outside a corner the corner itself is the foot. Fails when the foot lies
  // outside the curve.
  virtual HRESULT ProjectPointToCurve(const Point3DC&, Point3DC& foot, double& along, double& offset,
                                      ProjectionT = eProjAlongCurve, ExtensionT = eExtendNone) const;
  // Crossings in plan, in order of the distance along this curve, whose heights they get. The extension applies to
  // both. None: failure, `out` is empty.
  virtual HRESULT Intersect(const CurveC& other, Point3DCollectionC& out, ExtensionT = eExtendNone) const;
  HRESULT GetClosestDistance(const Point3DC&, double&, DistanceModeT = eDefault) const override;
  HRESULT GetExtent(ExtentC&) const override;
  // points on the curve whose chords stay within the sagitta; start and end included
  HRESULT Densify(double sagitta, Point3DCollectionC& out, int maxPoints = 1000000) const;

 protected:
  using ChainT = std::vector<const SegmentC*>;
  virtual ChainT GetChain() const = 0;
  virtual double GetHeightAlong(double distance, const SegmentC&, double distanceOnSegment) const;
};

class LineC;
// endless lines; parallel (|sin| < 1e-9): failure
HRESULT IntersectLines(const LineC& a, double offsetA, const LineC& b, double offsetB, Point3DC&);
// 8 two points, 7 a tangent point (within 1e-4 m), 6 none. p1 comes first along the line; for circles it lies to the
// left of c1 -> c2.
MAT::ResultT IntersectLineCircle(const LineC&, double offset, const Point3DC& centre, double radius, Point3DC& p1,
                                 Point3DC& p2);
MAT::ResultT IntersectCircles(const Point3DC& c1, double r1, const Point3DC& c2, double r2, Point3DC& p1, Point3DC& p2);

struct PieceT;

class SegmentC : public CurveC {
 public:
  bool IsEmpty() const override;
  void SetEmpty() override;

  double GetLength() const override;
  const Point3DC* GetFromPoint() const override;
  const Point3DC* GetToPoint() const override;
  // profile segments: y at x. Fails outside, on an upright line and on transition curves
  virtual HRESULT GetHeightAtStation(double x, double& y, ExtensionT = eExtendNone) const;
  HRESULT Reverse();  // exchanges the ends; arcs change their sense

 protected:
  friend class CurveC;
  friend class PathC;
  friend class PolycurveC;
  friend class Polyline2DC;
  friend struct PieceT;

  // direction: mathematical, without jumps along the segment
  struct PlaceT {
    double x, y, direction;
  };

  // distances that count, measured from the start of the segment
  struct RangeT {
    double from, to;
  };

  ChainT GetChain() const override { return {this}; }

  virtual double GetPlanLength() const = 0;
  virtual PlaceT PlaceAt(double distance) const = 0;  // outside the segment on its extension
  virtual double GetHeightAt(double distance) const;
  virtual bool FindFoot(double x, double y, RangeT, double& along, double& offset) const;  // the nearest one
  // what crossings are computed with
  virtual void AppendPieces(std::vector<PieceT>&, double start, bool before, bool after) const;

  virtual double CountChords(double /*sagitta*/) const { return 1; }  // that stay so close to it

  // inner distances at which that many meet
  virtual void AppendJoints(int chords, std::vector<double>& distances) const;
  virtual void AddTo(ExtentC&) const;
  virtual double GetDistance3D(const VertexC&) const;    // NaN without heights
  virtual int CountCrossings(double x, double y) const;  // of the ray from there towards +X
  virtual double GetAreaBesideChord() const;             // between chord and curve, positive when the curve turns left
  virtual HRESULT Turn() = 0;                            // exchanges the ends
  // distances at which the direction is a multiple of step
  std::vector<double> FindDirections(double step) const;

  double GetUnitOutside(double end) const;  // metres in plan for one of distance, on the extension of that end
  bool IsGeographic() const;
  HRESULT SetEnds(const Point3DC& from, const Point3DC& to);  // takes over the spatial reference of `from`
  bool MapEnds(const std::function<bool(Point3DC&)>&, Point3DC& from, Point3DC& to) const;
  Point3DC m_from, m_to;
};

// type 8
class LineC : public SegmentC {
 public:
  VIREO_SHAPE
  // what Create refuses stays empty
  LineC();
  LineC(const Point3DC& from, const Point3DC& to);
  // coinciding in plan: allowed when both have heights that differ (length 0, direction NaN)
  HRESULT Create(const Point3DC& from, const Point3DC& to);
  HRESULT Create(const Point3DC& from, double direction, double length = 1.0);  // starts at the point
  double GetDirection() const;
  HRESULT GetHeightAtStation(double x, double& y, ExtensionT = eExtendNone) const override;
  HRESULT MapPoints(const std::function<bool(Point3DC&)>&) override;

 protected:
  double GetPlanLength() const override;
  PlaceT PlaceAt(double) const override;
  bool FindFoot(double, double, RangeT, double&, double&) const override;
  void AppendPieces(std::vector<PieceT>&, double, bool, bool) const override;
  void AddTo(ExtentC&) const override;
  double GetDistance3D(const VertexC&) const override;
  int CountCrossings(double, double) const override;

  double GetAreaBesideChord() const override { return 0; }

  HRESULT Turn() override;
  void WriteData(ByteWriterC&) const override;
  bool ReadData(ByteReaderC&) override;
};

// type 9
class CircularArcC : public SegmentC {
 public:
  VIREO_SHAPE
  enum DefinitionT {
    AD_None = 0,
    AD_Centre = 1,
    AD_Radius = 2,
    AD_ThreePoints = 4,
    AD_PointAndRadius = 5,
    AD_Fitted = 6
  };

  // the minor arc; sign of radius ignored
  HRESULT Create(const Point3DC& from, const Point3DC& to, double radius, bool clockwise);
  // equal ends: a full circle
  HRESULT Create(const Point3DC& from, const Point3DC& to, const Point3DC& centre, bool clockwise,
                 double tolerance = 0.001);
  HRESULT Create(const Point3DC& from, const Point3DC& middle, const Point3DC& to);  // sense from the points
  // of the arcs with that radius the one that passes nearest to the middle point
  HRESULT Create(const Point3DC& from, const Point3DC& middle, const Point3DC& to, double radius,
                 DefinitionT = AD_PointAndRadius);
  // starts and ends at centre + (0, radius)
  HRESULT CreateCircle(const Point3DC& centre, double radius, bool clockwise = true);
  double GetRadius() const;                // signed: positive clockwise; NaN when empty
  const Point3DC& GetCentrePoint() const;  // height NaN
  bool IsClockwise() const;
  double GetCentralAngle() const;  // 0 to 2 pi, positive
  // null unless 4, 5 or 6
  DefinitionT GetDefinition() const;
  const Point3DC* GetMiddlePoint() const;
  void SetEmpty() override;
  HRESULT GetHeightAtStation(double x, double& y, ExtensionT = eExtendNone) const override;
  HRESULT MapPoints(const std::function<bool(Point3DC&)>&) override;

 protected:
  double GetPlanLength() const override;
  PlaceT PlaceAt(double) const override;
  bool FindFoot(double, double, RangeT, double&, double&) const override;
  void AppendPieces(std::vector<PieceT>&, double, bool, bool) const override;
  double CountChords(double) const override;
  double GetAreaBesideChord() const override;
  HRESULT Turn() override;
  void WriteData(ByteWriterC&) const override;
  bool ReadData(ByteReaderC&) override;

 private:
  HRESULT Fix(DefinitionT, const Point3DC& from, const Point3DC& to, double centreX, double centreY, double radius,
              bool clockwise, bool circle = false);
  Point3DC m_centre, m_middle;
  // radius positive; angle from the centre to the start
  double m_radius = 0, m_startAngle = 0, m_centralAngle = 0;
  bool m_clockwise = true;
  DefinitionT m_definition = AD_None;
};

// types 10, 12, 19
class TransitionCurveC : public SegmentC {
 public:
  VIREO_SHAPE
  enum KindT {
    TCK_Entry = 1 /* straight to arc */,
    TCK_Exit = 2 /* arc to straight */,
    TCK_Narrowing = 3,
    TCK_Widening = 4 /* arc to arc */
  };

  // curvature over the length; also the geometry type
  enum LawT { TCL_Clothoid = 10, TCL_Cubic = 12 /* cubic parabola */, TCL_Bloss = 19 };

  // Radii: NaN, 0 or infinite is straight; signs are ignored. Fails when the chord of such a curve differs from the
  // given one by more than the tolerance.
  HRESULT Create(const Point3DC& from, const Point3DC& to, double radiusStart, double radiusEnd, double length,
                 bool clockwise, double tolerance = 0.005, LawT = TCL_Clothoid);
  KindT GetTransitionKind() const;
  // positive; NaN: straight
  double GetStartRadius() const;
  double GetEndRadius() const;
  bool IsClockwise() const;
  const Point3DC& GetTangentPoint() const;  // where the end tangents meet
  HRESULT MapPoints(const std::function<bool(Point3DC&)>&) override;
  void SetEmpty() override;

 protected:
  double GetPlanLength() const override;
  PlaceT PlaceAt(double) const override;
  double CountChords(double) const override;
  HRESULT Turn() override;
  void WriteData(ByteWriterC&) const override;
  bool ReadData(ByteReaderC&) override;

  int GetStoredType() const override { return GT_Clothoid; }  // the law stands in the data

 private:
  double GetTurnAt(double distance) const;     // angle turned since the start, positive
  PlaceT PlaceInFrame(double distance) const;  // from (0, 0) along +X, turning left
  PlaceT Advance(const PlaceT&, double from, double to) const;
  double m_radiusStart = NaN(), m_radiusEnd = NaN(), m_length = 0, m_tolerance = 0;
  double m_direction = 0, m_scale = 1;  // of the frame: takes up the difference between the two chords
  static constexpr int LAST_NODE = 8;
  // places in the frame at equal distances, so that each other one takes a short integral alone
  std::array<PlaceT, LAST_NODE + 1> m_nodes{};
  bool m_clockwise = true;
  LawT m_law = TCL_Clothoid;
  Point3DC m_tangentPoint;
};

// vertical curve y(x), type 11. Its length and distances are measured along x
class Parabola2C : public SegmentC {
 public:
  VIREO_SHAPE
  // parameter = dx / (end slope - start slope), signed
  HRESULT Create(const Point3DC& from, const Point3DC& to, double parameter);
  double GetParameter() const;
  double GetStartSlope() const;
  double GetEndSlope() const;
  const Point3DC& GetVertexPoint() const;  // where the end tangents meet
  HRESULT GetHeightAtStation(double x, double& y, ExtensionT = eExtendNone) const override;
  HRESULT MapPoints(const std::function<bool(Point3DC&)>&) override;
  void SetEmpty() override;

 protected:
  double GetPlanLength() const override;
  PlaceT PlaceAt(double) const override;
  double CountChords(double) const override;
  HRESULT Turn() override;
  void WriteData(ByteWriterC&) const override;
  bool ReadData(ByteReaderC&) override;

 private:
  double m_parameter = NaN(), m_startSlope = NaN();
  Point3DC m_vertex;
};

// type 13: start, inner points, end. It is its chords
class MultipointCurveC : public SegmentC {
 public:
  VIREO_SHAPE
  void SetFromPoint(const Point3DC&);
  void SetToPoint(const Point3DC&);
  // inner points only
  HRESULT AddPoints(int n, const Point3DC*);
  int GetPointCount() const;
  HRESULT GetPoint(int i, Point3DC&) const;
  HRESULT GetHeightAtStation(double x, double& y, ExtensionT = eExtendNone) const override;
  HRESULT MapPoints(const std::function<bool(Point3DC&)>&) override;
  void SetEmpty() override;

 protected:
  double GetPlanLength() const override;
  PlaceT PlaceAt(double) const override;
  double GetHeightAt(double) const override;
  bool FindFoot(double, double, RangeT, double&, double&) const override;
  void AppendPieces(std::vector<PieceT>&, double, bool, bool) const override;

  double CountChords(double) const override { return double(NodeCount() - 1); }

  void AppendJoints(int, std::vector<double>&) const override;
  void AddTo(ExtentC&) const override;
  double GetDistance3D(const VertexC&) const override;
  int CountCrossings(double, double) const override;
  double GetAreaBesideChord() const override;
  HRESULT Turn() override;
  void WriteData(ByteWriterC&) const override;
  bool ReadData(ByteReaderC&) override;

 private:
  const Point3DC& Node(size_t i) const;

  size_t NodeCount() const { return m_inner.size() + 2; }

  size_t FindChord(double& distance) const;  // leaves the distance from the start of that chord
  std::vector<Point3DC> m_inner;
};

template <class T>
struct OwnPtrT : Ptr<T> {  // holds a shape by value: a copy has a clone
  OwnPtrT() = default;

  OwnPtrT(Ptr<T> p) : Ptr<T>(std::move(p)) {}

  OwnPtrT(const OwnPtrT& o) : Ptr<T>(o.p ? PtrCast<T>(o.p->Clone()) : Ptr<T>()) {}

  OwnPtrT(OwnPtrT&&) noexcept = default;

  OwnPtrT& operator=(OwnPtrT o) noexcept {
    std::swap(this->p, o.p);
    return *this;
  }
};

class Polyline3DC;

// type 2: connected segments
class PathC : public CurveC {
 public:
  VIREO_SHAPE void SetEmpty() override;
  // appends a copy; fails for an empty one and for one that starts further than 1e-4 m from the end
  HRESULT AddSegment(const SegmentC&);
  int GetSegmentCount() const;
  // the object itself, not a copy
  HRESULT GetSegment(int, Ptr<SegmentC>&) const;
  HRESULT MapPoints(const std::function<bool(Point3DC&)>&) override;

 protected:
  friend class PolycurveC;
  ChainT GetChain() const override;
  void WriteData(ByteWriterC&) const override;
  bool ReadData(ByteReaderC&) override;

 private:
  std::vector<OwnPtrT<SegmentC>> m_segments;
};

// one or more paths
class PolycurveC : public CurveC {
 public:
  VIREO_SHAPE void SetEmpty() override;
  int GetSegmentCount() const;  // over all paths
  // the object itself, not a copy; failure and null for a bad index
  HRESULT GetSegment(int i, Ptr<SegmentC>& out) const;
  // appends a clone to the last path; one that doesn't start at its end begins a new path
  HRESULT AddSegment(const SegmentC&);
  // a path falls apart where it is no longer connected
  HRESULT InsertSegment(int i, const SegmentC&);
  HRESULT RemoveSegment(int i);
  int GetPathCount() const;

  HRESULT GetPath(int, Ptr<PathC>&) const;
  HRESULT SetPath(int, const PathC&);

  HRESULT AddPath(const PathC&);
  bool IsClosed() const;  // first start and last end: the same id, or within 1e-4
  // whether a place in plan lies inside; an open line counts as closed by a straight
  bool Contains(const VertexC&) const;
  HRESULT MapPoints(const std::function<bool(Point3DC&)>&) override;

 protected:
  ChainT GetChain() const override;
  void WriteData(ByteWriterC&) const override;
  bool ReadData(ByteReaderC&) override;
  std::vector<ChainT> GetRings() const;  // a closed path is a ring of its own, open ones are joined to one

 private:
  bool FindPath(int segment, size_t& path, size_t& index) const;
  void SplitPath(size_t path, std::vector<OwnPtrT<SegmentC>> segments);
  std::vector<OwnPtrT<PathC>> m_paths;
};

// type 4
class Polyline2DC : public PolycurveC {
 public:
  // its segments, without the profile
  VIREO_SHAPE Polyline2DC();
  explicit Polyline2DC(const Polyline3DC&);
  // of the closed figure with the segments of its arcs, in square metres, never negative
  double GetArea() const;
};

// type 5
class Polyline3DC : public PolycurveC {
 public:
  VIREO_SHAPE Polyline3DC();
  Polyline3DC(const Polyline3DC&) = default;
  Polyline3DC& operator=(const Polyline3DC&) = default;
  void SetEmpty() override;
  // x = distance from the start, y = height; never null, may be empty
  Polyline2DC* GetProfile();
  const Polyline2DC* GetProfile() const;
  // a profile follows a shift in height; with one, other rotations than about the vertical fail
  HRESULT Transform(const TransformationC&) override;

 protected:
  double GetHeightAlong(double, const SegmentC&, double) const override;
  void WriteData(ByteWriterC&) const override;
  bool ReadData(ByteReaderC&) override;

 private:
  OwnPtrT<Polyline2DC> m_profile;
};

// type 6
class Area2DC : public Polyline2DC {
 public:
  VIREO_SHAPE
};
}
