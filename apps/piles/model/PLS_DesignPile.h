#pragma once
#include "geometry/Line.h"
#include "job/Points.h"

namespace PLS {
// An axis that is not level: its bottom, and how far it leads east and north for each metre of height.
struct SlopeS {
  double x, y, z, east, north;
  double GetDistance(const GMP::VertexC& at) const;  // in plan, at the point's height
};

constexpr double LONGEST_PILE = 100000, FARTHEST_LEAN = std::numbers::pi;  // what can be typed, or stand in a file

// The axis runs from the bottom upwards. Metres, radians.
class DesignPileC {
 public:
  StringC Name;
  double X = GMP::NaN(), Y = GMP::NaN(), Z = GMP::NaN();  // bottom: easting, northing, height
  double Direction = 0;                                   // azimuth of the axis, bottom to top
  double ZenithAngle = 0;                                 // 0 upright
  double Length = GMP::NaN();                             // along the axis; NaN: drawn and staked as 10 m
  uint32_t PointId = ODM::NULL_ID;                        // of its point in the design job
  bool IsStaked = false;

  bool IsValid() const;  // has a name and a point
  bool IsSameDesign(const DesignPileC&) const;
  bool Has3DPosition() const;
  bool IsVertical() const, IsHorizontal() const;  // ends within 0.1 mm in plan, in height
  GMP::Point3DC GetBottom() const;
  GMP::Point3DC GetPointAlong(double slopeDistance) const;  // on the axis, from the bottom
  GMP::LineC GetPileLine() const;                           // bottom to top; empty without a 3D position
  GMP::LineC GetPlanArrow(double length) const;             // level from the bottom, along Direction
  GMP::LineC GetStakeAlignmentLine() const;                 // the pile line; upright piles: 100 m level along Direction
  bool GetAxisPointAt(double height, GMP::Point3DC&) const;  // also beyond the ends; false for a horizontal pile
  // In plan, at the point's height; horizontal pile: to its plan line. NaN without a place; a leaning one needs the
  // height, too.
  double GetDistanceToAxis(const GMP::VertexC&) const;
  std::optional<SlopeS> GetSlope() const;  // none without a 3D position, and for a level pile

 private:
  double GetDrawnLength() const;
};

struct DesignPileSize {
  double LengthSideA = 0.3, LengthSideB = 0.3;
};
}
