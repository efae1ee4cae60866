#pragma once
#include "base/Obs.h"
#include "base/Std.h"
#include "gtk/reference/GTK_ReferenceGeometry.h"

namespace GTK {
// Leads a user along a reference line, from one point worth staking to the next, and measures positions against it.
//
// The list holds, in the order of chainage and each place once:
// - start and end (BOP, EOP); where an area closes in a corner BOP_BPF with APF, and APB with EOP_BPB
// - a tangential joint (BeginOfCurve, EndOfCurve; one corner point between two straights)
// - a corner without an offset: one point (APF; between two straights APB, unless the forward tangent is on)
// - a corner with an offset: three points, all at the place of the joint. APB, the parallel point at the end of the
//   element behind; the base point where the parallels meet; APF. The base point is BPF with a chainage counted on the
//   element ahead or BPB with one counted behind, as the forward tangent says
// - of an arc its centre (RP), and its middle (MidOfCurve) when the offset allows it
// - joints, high and low points of the profile: the plan point there, with its vertical type
// - multiples of the interval, counted from chainage 0; on arcs up to the small radius those of the other interval. At
//   most 50 before and 50 behind the place, on the extensions too
//
// North from (10, 20) to (10, 80), then east, with offset 3 and the forward tangent: at chainage 60 stand APB (13, 80),
// BPF (13, 77) with chainage 63, and APF (10, 77).
class GtkDesignPointsManagerC {
 public:
  // Stands at the start. The filters keep the kinds whose bits they have, 0 keeps none. An interval of 0 gives no
  // points. The reference is counted.
  GtkDesignPointsManagerC(GtkReferenceGeometryC*, double offset, double chainageIncrement, unsigned typeFilter,
                          unsigned verticalTypeFilter, bool useCurveIncrement, double curveSmallRadius,
                          double curveIncrement, bool useForwardTangent);
  // These keep the present place. Equal values do nothing.
  void UpdateOffset(double);
  void UpdatePointTypeFilters(unsigned, unsigned);
  void UpdateIncrement(double, bool, double, double);
  void SetUseForwardTangent(bool);
  bool GetUseForwardTangent() const;
  const GtkDesignPointC& GetCurrentPoint() const;
  // They follow the list; the last point answers itself. From a free point they go to the next listed one. makeCurrent
  // false: only looks.
  const GtkDesignPointC& GetNextPoint(bool makeCurrent);
  const GtkDesignPointC& GetPreviousPoint(bool);
  const GtkDesignPointC& GetBeginPoint(bool);
  const GtkDesignPointC& GetEndPoint(bool);
  // The listed point there, also by its rounded chainage, else a free point computed for it. Tells the user why when
  // there is none.
  void SetCurrentChainage(double);
  // The same while the user walks: no message twice for the same error, the list is not computed again. At a corner
  // with an offset the base point is taken; an area never goes before its start.
  void SetDynamicStakingChainage(double);
  double GetOffset() const;          // of the current point: centres and base points have their own
  double GetSpecificOffset() const;  // that own one
  // Measures against the element of the CURRENT point, so that the numbers stay steady around a corner:
  // - on a straight, BOP, EOP: the straight, also beyond an end that is no tangential joint; the type then says
  //   OnStraightExtension
  // - on an arc: the arc; beyond it the nearer of its two end tangents, unless the neighbour continues it
  // - corner and base points: endless, the element behind for APB, BPB and EOP_BPB, the one ahead for the others; of an
  //   arc the tangent at the joint
  // - RP: the tangent at the start of the arc. Extension: that extension
  // - no foot there, or any other point: the whole line
  HRESULT ProjectPointToCurve(const GMP::Point3DC&, GMP::Point3DC& foot, double& chainage, double& offset,
                              double tolerance);
  const GtkDesignPointC& GetBasePoint() const;    // of the last projection
  bool GetBasePointExtension(GMP::LineC&) const;  // the line to draw beyond the element; false: none
  bool GetDesignPointExtension(GMP::LineC&) const;
  Ptr<GMP::SpatialReferenceC> GetSpatialReference() const;
  // (5103, 0) a point was made current; (5102, 0) a projection changed its type.
  OBS::SubjectC* GetNewCurrentPointSubject();

 private:
  friend class GtkBasePointCalculatorC;

  struct ListedS {
    GtkDesignPointC point;
    double place = 0;  // where it stands in the list
    double ownOffset = 0;
  };

  struct AimS {
    Ptr<GMP::SegmentC> segment;
    int index = 0;
    double start = 0;
    GMP::CurveC::ExtensionT extension = GMP::CurveC::eExtendNone;
    TYPE_DesignPointT type = DPT_Undefined;
    bool isTangent = false;  // of an arc; starts at the joint
  };

  void ComputeKeyPoints();
  void AddVerticalPoints();
  void ComputeIncrements(double around);
  void Merge();
  void AddJoint(size_t joint, std::vector<ListedS>&);
  void AddArcPoints(size_t element, std::vector<ListedS>&);
  bool AddCorner(const GtkDesignPointC& joint, size_t behind, size_t ahead, std::vector<ListedS>&);
  bool AddIncrement(double chainage);
  double GetIncrement(int element) const;
  void Renew(bool keyPointsToo);  // keeps the place
  const ListedS& At(size_t listed) const;
  std::optional<size_t> FindListed(double chainage) const;
  size_t CountBefore(double place) const;
  std::optional<size_t> FindAgain(const ListedS&) const;  // there may be several at one place
  void Select(double chainage);
  void SelectFree(double chainage);
  void MakeCurrent(const ListedS&);
  void TellError();
  const GtkDesignPointC& Step(int way, bool makeCurrent);
  const GtkDesignPointC& GoTo(unsigned types, bool fromEnd, bool makeCurrent);
  bool IsTangential(int behind, int ahead) const;
  std::vector<AimS> GetAims() const;  // what a position is measured against, for the current point
  bool Project(const AimS&, const GMP::Point3DC&, GMP::Point3DC& foot, double& chainage, double& offset);
  Ptr<GtkReferenceGeometryC> m_reference;
  double m_offset, m_increment, m_curveSmallRadius, m_curveIncrement;
  unsigned m_typeFilter, m_verticalTypeFilter;
  bool m_useCurveIncrement, m_useForwardTangent;
  std::vector<ListedS> m_keyPoints,  // each in the order of the places; those of the profile are among the key points
      m_increments;
  std::vector<int> m_list;       // both merged: n a key point, -1 - n an increment
  double m_low = 0, m_high = 0;  // as far as the increments reach
  ListedS m_current;
  size_t m_index = 0;
  bool m_isFree = true;  // the current point is none of the list
  TYPE_DesignPointErrorT m_toldError = DPE_None;
  GtkDesignPointC m_basePoint;
  GMP::LineC m_baseExtension;
  OBS::SubjectC m_subject;
};

// The same measuring for a design point that was remembered. Copies are independent.
class GtkBasePointCalculatorC {
 public:
  explicit GtkBasePointCalculatorC(GtkReferenceGeometryC*);
  // False: no element of the line fits the point.
  bool SetDesignPoint(const GMP::Point3DC&, TYPE_DesignPointT, double chainage, double offset);
  HRESULT ProjectPointToCurve(const GMP::Point3DC&, GMP::Point3DC& foot, double& chainage, double& offset,
                              double tolerance);
  GtkDesignPointC GetBasePoint() const;
  bool GetBasePointExtension(GMP::LineC&) const;

 private:
  GtkDesignPointsManagerC m_manager;
};
}
