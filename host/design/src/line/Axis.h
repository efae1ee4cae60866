#pragma once
#include "design/Stringline.h"

namespace RCL {
constexpr double JOINT = 1e-4;          // metres, for ends and joints
constexpr double SAME_DISTANCE = 5e-7;  // callers step 1e-6 past an element to reach the next

// The elements of an alignment and its profile, in order of the distance. Gaps are elements too.
class AxisC {
 public:
  struct ElementS {
    int type;
    double start, end;
    unsigned part;  // from 1; a gap belongs to the part before it
    double arcRadius = GMP::NaN();
    bool IsGap() const { return type == ET_Undefined; }
  };
  struct PlanS {
    ExtStatusT status = EXT_Invalid;
    double x = GMP::NaN(), y = GMP::NaN(), z = GMP::NaN();  // height of the segment ends
    double direction = GMP::NaN(), curvature = 0, slope = GMP::NaN();
    int type = ET_Undefined;
  };
  struct HeightS {
    ExtStatusT status = EXT_Invalid;
    double z = GMP::NaN(), slope = GMP::NaN(), radius = GMP::NaN();
    int type = ET_Undefined;
  };
  struct FootS {
    double distance, offset;
  };

  // partStarts: distances between the parts as their chainages tell; NaN or missing: the plan length of the gap
  AxisC(const Ptr<GMP::Polyline3DC>&, const std::vector<double>& partStarts);
  bool Fits(const GMP::Polyline3DC&) const;  // false: it has other elements by now

  static const AxisC& Of(const StringlineC& line) { return line.GetAxis(); }
  // Distances between which neither the line nor its profile has a corner or an element's end; gaps are left out.
  std::vector<std::pair<double, double>> GetSmoothStretches() const;

  bool IsEmpty() const { return m_pieces.empty(); }
  double GetLength() const { return m_pieces.empty() ? 0 : m_pieces.back().end; }
  bool HasProfile() const { return !m_profile.empty(); }
  const std::vector<ElementS>& GetElements(AlignmentT alignment) const {
    return alignment == ALN_Vertical && HasProfile() ? m_profile : m_plan;
  }
  size_t FindElement(AlignmentT, double distance) const;  // the following one at a boundary
  bool GetProfileEnds(size_t element, GMP::Point3DC& from, GMP::Point3DC& to) const;

  PlanS GetPlan(double distance, bool extend) const;
  HeightS GetHeight(double distance, const PlanS&, bool extend) const;
  std::vector<FootS> Project(double x, double y, bool extend) const;
  std::vector<FootS> Cut(double x, double y, double direction,
                         bool extend) const;  // with an endless line; offsets count along it
  double GetArcRadius(size_t element) const { return m_plan[element].arcRadius; }  // NaN unless it is an arc

 private:
  struct PieceS {  // a segment, one chord of a multipoint curve or the way across a gap
    size_t element;
    double start, end;
    Ptr<GMP::SegmentC> segment;
    double fromX, fromY, fromZ, toX, toY, toZ, fromDirection, toDirection;
    ZETA::Vector2T fromWay, toWay;  // the same directions as vectors
    bool isStraight, turnsBack;     // turnsBack: an arc of half a circle or more
    double midX, midY, reach;       // the piece lies within this distance of its middle
  };
  void AddElement(const Ptr<GMP::SegmentC>&, int type, unsigned part, double start, double length);
  void AddPiece(const Ptr<GMP::SegmentC>&, double start, double length);
  void AddProfile(const GMP::Polyline2DC&);
  const PieceS& FindPiece(double distance) const;
  bool IsGap(const PieceS& piece) const { return m_plan[piece.element].IsGap(); }

  Ptr<GMP::Polyline3DC> m_polyline;  // holds the segments
  int m_segmentCount = 0, m_profileCount = 0;
  std::vector<ElementS> m_plan, m_profile;
  std::vector<PieceS> m_pieces;
  std::vector<Ptr<GMP::SegmentC>> m_profileSegments;  // entry for entry with m_profile; null in gaps
};

int GetElementTypeOf(const GMP::SegmentC&);
}
