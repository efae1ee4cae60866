#pragma once
#include "base/Std.h"
#include "base/StringC.h"
#include "geometry/Line.h"

namespace GTK {
// What a point on a reference line is. One bit a kind, so masks choose kinds. The numbers are stored in jobs.
enum TYPE_DesignPointT : unsigned {
  DPT_Undefined = 0,               // not classified
  DPT_Invalid = 0x1,               // no point
  DPT_Extension = 0x2,             // before the start or behind the end
  DPT_BOP = 0x4,                   // start
  DPT_EOP = 0x8,                   // end
  DPT_BeginOfCurve = 0x10,         // joint before an arc
  DPT_EndOfCurve = 0x20,           // joint from an arc to a straight
  DPT_RP = 0x40,                   // centre of an arc
  DPT_MidOfCurve = 0x80,           // its middle, on the parallel line
  DPT_VerticalAnglePoint = 0x100,  // joint of two straights in the profile
  DPT_AnglePoint = 0x200,          // the same in plan
  DPT_APB = 0x400,                 // corner, seen from the element behind
  DPT_APF = 0x800,                 // corner, seen from the one ahead
  DPT_OnStraight = 0x2000,         // inside an element, as the next
  DPT_OnCurve = 0x4000,
  DPT_BPF = 0x8000,   // corner of the parallel line, counted on the element ahead
  DPT_BPB = 0x10000,  // the same, counted on the element behind
  // As OnStraight, OnCurve, MidOfCurve, while the measured position lies beyond the element.
  DPT_OnStraightExtension = 0x20000,
  DPT_OnCurveTangent = 0x40000,
  DPT_MidOfCurveTangent = 0x2000000,
  // The offset is impossible on the arc here: the point stands on the element before it, or on the extension.
  DPT_EndOfPreviousSegment = 0x80000,
  DPT_BOPOnExtension = 0x100000,
  DPT_EOPOnExtension = 0x200000,
  DPT_PTF = 0x400000,        // end of an arc whose begin could not be placed on it
  DPT_BOP_BPF = 0x800000,    // corner where an area closes, at its start
  DPT_EOP_BPB = 0x1000000,   // the same at its end
  DPT_LowPoint = 0x4000000,  // these three in the profile
  DPT_HighPoint = 0x8000000,
  DPT_OnParabola = 0x10000000
};

enum TYPE_DesignPointErrorT {
  DPE_None = 0,
  DPE_Failed = 1,
  DPE_CurveOffsetRadius = 2,  // the offset reaches the centre
  DPE_NoIntersection = 4,     // the parallels do not meet
  DPE_NearlyCollinear = 8     // a nearly straight joint beside a very short element
};

// A point on a reference line, or beside it.
class GtkDesignPointC {
 public:
  double m_dChainage = 0;
  TYPE_DesignPointT m_eType = DPT_Invalid, m_eVerticalType = DPT_Undefined;
  TYPE_DesignPointErrorT m_eError = DPE_None;
  GMP::Point3DC m_oGmpPoint;
  Ptr<GMP::SegmentC> m_poSegment;
  int m_usSegmentIndex = 0;
  double m_dSegmentStartChainage = 0;
};

// How an element was made, when both of its ends are points of a job. The ids are theirs.
class SegmentAttributes {
 public:
  const GMP::Point3DC* GetMidPoint() const;  // null: none
  void SetMidPoint(const GMP::Point3DC&);
  bool IsBestFitArc() const;
  bool Is3ptArc() const;
  int GetFromPointUid() const;
  int GetToPointUid() const;
  int GetMidPointUid() const;
  double GetFromMidLength() const;

 private:
  friend class GtkReferenceGeometryC;
  friend class GtkReference2DC;
  static std::unique_ptr<SegmentAttributes> Read(const GMP::SegmentC&);  // null unless both ends are job points
  GMP::Point3DC m_midPoint;
  GMP::CircularArcC::DefinitionT m_definition = GMP::CircularArcC::AD_None;
  int m_from = 0, m_to = 0;
  double m_fromMidLength = 0;
};

// A line to stake out or to measure against: elements one behind the other, with chainages from its start. Offsets are
// positive to the right. GtkReference2DC is one in plan, GtkReference3DC has a profile. Copying makes an independent
// line.
class GtkReferenceGeometryC : public UTL::RefCounterC {
 public:
  virtual ~GtkReferenceGeometryC();
  int GetReferenceType() const;  // 4 line, 5 line with heights, 6 area, 7 area with heights
  int MarkAsArea();              // 4 becomes 6, 5 becomes 7; answers the former type
  StringC GetName() const;
  void SetName(const StringC&);
  double GetStartChainage() const;
  virtual void SetStartChainage(double);
  double GetLength() const;
  bool IsEmpty() const;
  bool IsClosedLine() const;                   // both ends are one job point or within 1e-4
  const GMP::Point3DC* GetStartPoint() const;  // null when empty, as the end
  const GMP::Point3DC* GetEndPoint() const;
  int GetSegmentCount() const;
  Ptr<GMP::SegmentC> GetSegment(int) const;  // null beyond the end
  double GetSegmentStart(int) const;         // chainage; beyond the last element that of the end
  // A joint belongs to the element ahead, the end to the last one.
  Ptr<GMP::SegmentC> GetSegmentAtChainage(double chainage, int* index = nullptr, double* segmentStart = nullptr) const;
  // The azimuth; in a profile the angle from the vertical.
  double GetSegmentDirection(const GMP::SegmentC&, bool atStart) const;
  SegmentAttributes* GetOriginalSegmentAttributes(unsigned) const;  // of a segment between job points, else null
  bool Is3DPoints() const;                                          // every vertex has a height and not all are 0
  bool IsBuiltFromTechPoints() const;
  Ptr<GMP::SpatialReferenceC> GetSpatialReference() const;
  double GetMinimumOffset() const;  // what the arcs allow, within -2000 and 2000
  double GetMaximumOffset() const;
  // The point at that chainage and offset. Not along a profile.
  HRESULT ComputeDesignPoint(double chainage, double offset, GMP::Point3DC&);
  const GtkDesignPointC& GetDesignPoint() const;
  // The nearest place on the line; distance counts from its start.
  HRESULT ComputeBasePoint(const GMP::Point3DC&, GMP::Point3DC& foot, double& distance, double& offset,
                           double tolerance = 0);
  const GtkDesignPointC& GetBasePoint() const;
  // Types 5 and 7 want a Polyline3DC and fill its profile too.
  virtual HRESULT FillPolyline(GMP::PolycurveC&) const;
  // 0 the same, 1 different, -1 the same as far as it goes but shorter.
  virtual int CompareWithPolyline(const GMP::PolycurveC&) const;

 protected:
  friend class GtkModelC;
  friend class GtkDesignPointsManagerC;
  friend class GtkBasePointCalculatorC;
  friend class GtkReference3DC;

  // An element with all that belongs to it.
  struct ElementS {
    Ptr<GMP::SegmentC> segment;
    double start = 0, length = 0;  // from the start of the line; in a profile along x
    std::unique_ptr<SegmentAttributes> attributes;
    double low[2] = {}, high[2] = {};  // corners of its box in plan
    bool isInBend = false;             // begins between chords of a bend, where nobody stakes a point
  };

  struct PlaceS {
    size_t index = 0;

    enum { None, Before, Start, Joint, Inside, End, Behind } where = None;
  };

  GtkReferenceGeometryC(int type, bool isProfile);
  GtkReferenceGeometryC(const GtkReferenceGeometryC&);
  GtkReferenceGeometryC& operator=(const GtkReferenceGeometryC&);
  // Fails for a gap, an area that is not closed and a line of no length. Then it is empty.
  virtual HRESULT Build(const GMP::PolycurveC&);
  HRESULT Append(const GMP::SegmentC&);                                 // whatever the gap
  void Append(Ptr<GMP::SegmentC>, std::unique_ptr<SegmentAttributes>);  // takes the object itself
  bool HasOnlyLinesAndArcs() const;
  bool IsArea() const;
  PlaceS Locate(double distance) const;
  TYPE_DesignPointT GetJointType(const GMP::SegmentC& behind, const GMP::SegmentC& ahead) const;
  TYPE_DesignPointT GetPointType(const PlaceS&) const;
  Ptr<GMP::SegmentC> GetExtension(bool atStart) const;  // one metre long, in the direction of the line
  // A profile counts more than the heights of the vertices.
  virtual void TakeHeight(double distance, GMP::Point3DC&) const;
  std::vector<ElementS> m_elements;
  int m_type;
  bool m_isProfile;

 private:
  struct FootS {
    double along = 0, offset = 0, distance = GMP::NaN();
    int vertex = -1;  // 0, 1: the nearest place is that end
  };

  FootS FindFoot(const ElementS&, const GMP::Point3DC&) const;
  HRESULT ComputeExtensionFoot(bool atStart, const GMP::Point3DC&, GMP::Point3DC& foot, double& distance,
                               double& offset);
  StringC m_name;
  double m_startChainage = 0;
  GtkDesignPointC m_designPoint, m_basePoint;
};

bool IsOffsetPossible(const GMP::SegmentC&, double offset);  // false: it reaches the centre of the arc

// A line in plan whose elements can be changed. A change that would break the line fails, and nothing has changed.
class GtkReference2DC : public GtkReferenceGeometryC {
 public:
  explicit GtkReference2DC(int type = GMP::GeometryBaseC::GT_Polyline2D);
  HRESULT AddSegment(const GMP::SegmentC&);
  // moveFollowing: what comes behind moves along; else the next element is fitted.
  HRESULT InsertSegment(const GMP::SegmentC&, int index, bool moveFollowing);
  HRESULT DeleteSegment(int index, bool moveFollowing);
  HRESULT UpdateSegment(int index, const GMP::SegmentC&, bool moveFollowing);
  HRESULT FillReversedPolyline(GMP::PolycurveC&) const;  // from its end to its start; of a line without profile
  // Makes it its own parallel; without profile only. 0, or 1 failed, 2 impossible on an arc, 4 an element would vanish
  // or turn round, 8 a nearly straight joint beside an element of under 1 cm.
  HRESULT CreateOffsetLine(double offset, double heightOffset = 0);

 private:
  friend class GtkReference3DC;
  GtkReference2DC(int type, bool isProfile);
  using PartS = std::pair<Ptr<GMP::SegmentC>, std::unique_ptr<SegmentAttributes>>;
  std::vector<PartS> CopyParts() const;  // the segments are shared until they are changed
  HRESULT Replace(std::vector<PartS>);   // fails, and changes nothing, when the line would fall apart
  bool MoveParts(std::vector<PartS>&, size_t from, const GMP::Point3DC& to, double direction) const;
  bool FitPart(std::vector<PartS>&, size_t index, const GMP::Point3DC& start, double direction) const;
};

// A line with a profile, which gives the heights.
class GtkReference3DC : public GtkReference2DC {
 public:
  explicit GtkReference3DC(int type = GMP::GeometryBaseC::GT_Polyline3D);
  GtkReference3DC(const GtkReference3DC&);
  GtkReference3DC& operator=(const GtkReference3DC&);
  void SetStartChainage(double) override;
  HRESULT FillPolyline(GMP::PolycurveC&) const override;
  int CompareWithPolyline(const GMP::PolycurveC&) const override;
  bool GetHeightAtChainage(double chainage, double& height, bool extrapolate = false) const;  // false: no height there
  TYPE_DesignPointT GetVerticalPointType(double chainage) const;  // DPT_Undefined outside the profile
  GtkReference2DC* GetVerticalAlignment() const;                  // its chainages are those of the line
  bool TakeHeightsOfVertices();  // as the profile. False, nothing changed, when one is missing

 protected:
  HRESULT Build(const GMP::PolycurveC&) override;
  void TakeHeight(double distance, GMP::Point3DC&) const override;

 private:
  double GetProfileStart() const;  // x of its first point
  Ptr<GtkReference2DC> m_profile;
};
}
