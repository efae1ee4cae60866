#pragma once
#include "brannlib/math/ZETAEx_Vector.h"
#include "calculation/SAU_ReferenceI.h"
#include "design/Ifc.h"

namespace SAU {
// A closed outline in the plane of a profile, counter-clockwise. Its corners can be rounded.
class ProfileOutline {
 public:
  // Roundings below a millimetre are left out. Nothing: fewer than three corners, no area, or a rounding that doesn't
  // fit between its neighbours.
  static std::optional<ProfileOutline> Create(const std::vector<ABL::ProfileCornerS>&);
  struct PlaceS {
    double distance;            // negative inside
    ZETA::Vector2T at, normal;  // nearest place; its unit vector outward
  };
  PlaceS FindNearest(const ZETA::Vector2T&) const;
  std::vector<ZETA::Vector2T> GetChords() const;  // no farther than 0.1 mm from it; the first point again at the end
  void WriteXml(IO::XmlStreamWriterC&, const char* element) const;

 private:
  struct SegmentS {
    ZETA::Vector2T from, to, centre;
    double radius;  // 0: straight; positive: the centre lies to the right
  };
  explicit ProfileOutline(std::vector<SegmentS>);
  std::vector<SegmentS> m_segments;
  std::shared_ptr<const ZETAEx::PolylineTempl<double>> m_line;
};

// Where a profile stands, and how far it is extruded.
struct Extrusion {
  ZETA::Matrix4C toWorld;     // from the plane of the profile
  Point location, direction;  // unit length
  double length = 0;
  bool IsValid() const;
};

// What solid and hollow profiles have in common.
class ExtrudedProfile : public ReferenceI {
 public:
  unsigned GetScalars() const override;
  QTN::BoxS GetBox() const override;
  bool HasSections() const override;
  // At right angles to the axis only.
  std::shared_ptr<ReferenceI> GetSection(const Point& origin, const Point& normal, double size) const override;
  bool GetAxis(Point& from, Point& to) const override;
  // Solid to the left of each, seen against the direction in which x turns to y.
  virtual std::vector<std::vector<Point>> GetOutlines(double alongAxis) const = 0;

 protected:
  explicit ExtrudedProfile(const Extrusion&);
  struct PlaceS {
    double along;         // the axis, also beyond its ends
    Point inBase;         // the point, brought back to the base plane
    ZETA::Vector2T flat;  // the same in the plane of the profile
  };
  PlaceS Locate(const Point&) const;
  Point ToBase(const ZETA::Vector2T&) const;
  Point Turn(const ZETA::Vector2T&) const;
  std::vector<Point> Lift(const ProfileOutline&, double along) const;
  // Beyond the ends the nearest place of the end that is nearer.
  bool ProjectOnEnd(ProjectionData&, const Point&, const PlaceS&, bool isInside, const ZETA::Vector2T& wall) const;
  void Set(ProjectionData&, double distance, const Point& foot, const Point& normal, double along) const;
  Extrusion m_axis;

 private:
  ZETA::Matrix4C m_toLocal;
};

// A body with one outline. Inside it the ends count as its walls do.
class IfcProfile : public ExtrudedProfile {
 public:
  IfcProfile(ProfileOutline, const Extrusion&);
  void Project(ProjectionData&, const Point&) const override;
  void WriteXml(IO::XmlStreamWriterC&) const override;
  std::vector<std::vector<Point>> GetOutlines(double) const override;

 private:
  ProfileOutline m_outline;
};

// Solid between two outlines. Between its ends the walls alone count.
class IfcHollowProfile : public ExtrudedProfile {
 public:
  IfcHollowProfile(ProfileOutline inner, ProfileOutline outer, const Extrusion&);
  void Project(ProjectionData&, const Point&) const override;
  void WriteXml(IO::XmlStreamWriterC&) const override;
  std::vector<std::vector<Point>> GetOutlines(double) const override;

 private:
  ProfileOutline m_inner, m_outer;
};
}
