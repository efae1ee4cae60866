#pragma once
#include "base/Std.h"
#include "design/Values.h"
#include "geometry/Line.h"
#include "job/Database.h"
#include "job/Features.h"

namespace RCL {
class ScopeC;
class ChainageInfoC;

// A place on a stringline, seen in two ways. RS_Plan is the foot in plan, with the plan offset. RS_Perpendicular is the
// foot at right angles to the inclined line; its offset is the distance from the profile, positive above.
class Result3DC : public GMP::RefCountC {
 public:
  enum SetT { RS_Plan = 0, RS_Perpendicular = 1 };

  // on the line, with the line's height there (NaN: none)
  const GMP::Point3DC& GetPoint(SetT = RS_Plan) const;
  DoubleC GetDistance(SetT = RS_Plan) const;  // along the line
  DoubleC GetDistance2D() const;              // GetDistance(RS_Plan)
  DoubleC GetOffset(SetT = RS_Plan) const;
  ExtStatusT GetExtStatus(AlignmentT, SetT = RS_Plan) const;
  DoubleC GetDirection(AlignmentT, SetT = RS_Plan) const;  // mathematical
  DoubleC GetRadius(AlignmentT, SetT = RS_Plan) const;     // signed as in GMP; undefined on a straight, never 0
  int GetElementType(AlignmentT, SetT = RS_Plan) const;
  // the two plan-set directions in survey sense
  DoubleC GetAzimuth() const;
  DoubleC GetZenithAngle() const;
  // values undefined, coordinates NaN, status kept
  void ClearHorizontal(SetT);
  void ClearVertical(SetT);

 protected:
  friend class StringlineC;
  friend class SectionNodeC;

  struct AlignmentS {
    ExtStatusT status = EXT_Invalid;
    DoubleC direction, radius;
    int type = ET_None;
  };

  struct PlaceS {
    GMP::Point3DC point;
    DoubleC distance, offset;
    std::array<AlignmentS, 2> alignments;
  };

  std::array<PlaceS, 2> m_sets;
};

// The foot of a point.
class Project3DResultC : public Result3DC {};

// Where a cutting line meets it. The offset is the distance along the cutting line from its start.
class Intersect3DResultC : public Result3DC {};

// A place by distance, offset and height. Direction and radius are those of the line itself.
class Compute3DResultC : public Result3DC {};

// The elements that a result lies on. At a boundary the following one answers, at the end the last one. Gaps are
// elements too, of type ET_Undefined.
class Polyline3DInfoI : public GMP::RefCountC {
 public:
  enum LevelT { LV_Element = 1, LV_Part = 2 /* stretch between two gaps */, LV_Alignment = 3 };

  virtual ExtStatusT GetExtStatus(AlignmentT) const = 0;
  virtual DoubleC GetDistance() const = 0;                   // the place it was made for
  virtual unsigned GetNumber(AlignmentT, LevelT) const = 0;  // from 1, over the whole alignment
  virtual int GetElementType(AlignmentT) const = 0;
  virtual DoubleC GetStart(AlignmentT, LevelT = LV_Element) const = 0;  // distances
  virtual DoubleC GetLength(AlignmentT, LevelT = LV_Element) const = 0;
  // element of its part, or of the whole alignment
  virtual bool IsFirst(AlignmentT, LevelT) const = 0;
  virtual bool IsLast(AlignmentT, LevelT) const = 0;
  // ends of the vertical element as (distance, height)
  virtual bool GetProfilePoints(GMP::Point3DC& from, GMP::Point3DC& to) const = 0;
};

// A line of a design, with its chainage: places on it from points, cuts and distances.
//
// Extensions run straight along the end tangent, also after an arc. They are on for a line made from a polyline, off
// for the lines of a layer. Status: EXT_None on the line, EXT_Before and EXT_Behind beyond an end, EXT_InGap between
// two parts. A line without heights has the vertical status EXT_Invalid.
class StringlineC : public GMP::RefCountC {
 public:
  // a line without a job
  StringlineC();
  explicit StringlineC(const Ptr<GMP::Polyline3DC>&);
  StringlineC(const StringlineC&);
  StringlineC& operator=(const StringlineC&);
  virtual ~StringlineC();
  // --- identity and parts
  uint32_t GetUniqueId() const;  // of the line feature; 0 without a job
  const StringC& GetName() const;
  ODM::DbDatabaseC* GetDatabase() const;
  Ptr<GMP::Polyline3DC> GetPolyline() const;     // the object itself: callers set its height kind
  Ptr<GMP::PolycurveC> GetProfileCurve() const;  // a copy; tunnel profile lines only, else null
  bool HasProfile() const;
  DoubleC GetLength(AlignmentT = ALN_Horizontal) const;
  DoubleC GetEndDistance(AlignmentT) const;

  // false: the user left the line out of its layer
  bool IsIncluded() const;
  void SetIncluded(bool);

  bool IsInLayerSurface() const;  // part of the surface, and included
  // ---- Places. The number of results is returned; infos and results belong together entry for entry

  // All feet in plan, in order of distance; outside a corner the corner is one. SelectNearest picks the one that most
  // callers want. With extensions there is always one
  size_t Project3D(const GMP::Point3DC&, CollectionC<Ptr<Polyline3DInfoI>>&, CollectionC<Ptr<Project3DResultC>>&) const;
  // The cutting line counts as endless
  size_t Intersect3D(const GMP::LineC&, CollectionC<Ptr<Polyline3DInfoI>>&,
                     CollectionC<Ptr<Intersect3DResultC>>&) const;
  // Beyond an end, without extensions, the result has the status but no coordinates. False, both pointers null: for an
  // undefined distance or an empty line
  bool Compute3D(const DoubleC& distance, const DoubleC& offset, const DoubleC& height, Ptr<Polyline3DInfoI>&,
                 Ptr<Compute3DResultC>&) const;
  // hook. Derived classes drop their caches first
  virtual void UseExtensions(bool);
  bool AreExtensionsUsed() const;
  // ---- Chainage: start + shift + distance, until an equation goes on with another value

  // false beyond an end without extensions
  bool GetChainage(ChainageC& out, const DoubleC& distance) const;
  // in the chainage's own scope when the value lies there, else in the first scope that holds it
  bool GetDistance(const ChainageC&, DoubleC& out) const;
  bool GetChainageInfo(ChainageInfoC&) const;                         // false for a line without chainage
  bool GetScopes(const ChainageC&, CollectionC<Ptr<ScopeC>>&) const;  // false without equations
  bool Convert(MoveKindT from, const DoubleC&, MoveKindT to, DoubleC& out) const;

  DoubleC GetChainageShift() const;
  void SetChainageShift(const DoubleC&);

  virtual bool StoreChainageShift();  // hook; writes it into the job, throws ODM::DbErrorC
  // horizontal element boundaries strictly around it
  void GetTangentPoints(const DoubleC& distance, DoubleC& previous, DoubleC& next) const;
  // The next multiple of the increment in chainages, from `reference` on: after 105, 0 and 20 comes 120, with -20 100
  DoubleC GetNextStation(double distance, double reference, double increment) const;

 private:
  friend class LoaderC;
  friend class AxisC;
  const class AxisC& GetAxis() const;  // the elements; made anew when the polyline has got others
  const class StationsC& GetStations() const;
  Result3DC::PlaceS GetPlace(double distance) const;
  void FillPerpendicular(Result3DC&, const GMP::Point3DC&) const;
  ODM::DbFeatureRefC m_feature;
  uint32_t m_id = 0;
  StringC m_name;
  Ptr<GMP::Polyline3DC> m_polyline;
  Ptr<GMP::PolycurveC> m_profileCurve;
  bool m_isIncluded = true, m_isReference = false, m_useExtensions = false, m_hasChainage = true;
  std::shared_ptr<const struct ChainageDataS> m_chainage;  // null: counted from 0
  DoubleC m_shift = 0.0, m_chord;
  mutable std::shared_ptr<const AxisC> m_axis;
  mutable std::shared_ptr<const StationsC> m_stations;
};

// A range of chainages without a jump. The start opens scope 0, each equation a further one.
class ScopeC : public GMP::RefCountC {
 public:
  int GetId() const { return m_id; }

  DoubleC GetStart() const { return m_start; }

  DoubleC GetEnd() const { return m_end; }

  // of its equation; undefined for scope 0
  DoubleC GetBack() const { return m_back; }

 private:
  friend class StringlineC;
  int m_id = 0;
  DoubleC m_start, m_end, m_back;
};

// Which chainages a line has.
class ChainageInfoC {
 public:
  bool IsValid() const;
  // of the first and last place
  DoubleC GetStart() const;
  DoubleC GetEnd() const;
  // over all scopes
  DoubleC GetMin() const;
  DoubleC GetMax() const;
  // one for each scope
  size_t GetRangeCount() const;
  bool GetRange(size_t, DoubleC& from, DoubleC& to) const;

 private:
  friend class StringlineC;
  DoubleC m_start, m_end;
  std::vector<std::pair<double, double>> m_ranges;
};

// At the chainage `back` the count goes on with `ahead`; both in 1/10000 m.
struct EquationS {
  int32_t ahead, back;
};

// What a job keeps of the chainage of a line.
struct ChainageDataS {
  DoubleC start;
  std::vector<double> partStarts;
  std::vector<EquationS> equations;
};

bool LoadChainageData(const ODM::DbFeatureRefC&, ChainageDataS&);
bool StoreChainageData(const ODM::DbFeatureRefC&, const ChainageDataS&);
}
