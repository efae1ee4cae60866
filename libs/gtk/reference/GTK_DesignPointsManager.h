#pragma once
#include "base/Obs.h"
#include "base/Std.h"
#include "gtk/reference/GTK_ReferenceGeometry.h"

namespace GTK {
class GtkDesignPointsManagerC {
 public:
  GtkDesignPointsManagerC(GtkReferenceGeometryC*, double offset, double chainageIncrement, unsigned typeFilter,
                          unsigned verticalTypeFilter,
                          // holds the reference by count; stands at its start
                          bool useCurveIncrement, double curveSmallRadius, double curveIncrement,
                          bool useForwardTangent);
  void UpdateOffset(double);
  void UpdatePointTypeFilters(unsigned, unsigned);
  void UpdateIncrement(double, bool, double, double);
  // each keeps the present place; equal values do nothing
  void SetUseForwardTangent(bool);
  bool GetUseForwardTangent() const;
  // false: only looks
  const GtkDesignPointC& GetCurrentPoint() const;
  const GtkDesignPointC& GetNextPoint(bool makeCurrent);
  const GtkDesignPointC& GetPreviousPoint(bool);
  const GtkDesignPointC& GetBeginPoint(bool);
  const GtkDesignPointC& GetEndPoint(bool);
  // the listed point there, else a free point computed for it; tells the user why when there is none
  void SetCurrentChainage(double);
  // the same while the user walks: no message twice for the same error, the list is not recomputed
  void SetDynamicStakingChainage(double);
  double GetOffset() const;          // of the current point: for RP, BPF, BPB its own, else the manager's
  double GetSpecificOffset() const;  // that own one
  HRESULT ProjectPointToCurve(const GMP::Point3DC&, GMP::Point3DC& foot, double& chainage, double& offset,
                              double tolerance);
  // of the last projection; the line to draw beyond the element
  const GtkDesignPointC& GetBasePoint() const;
  bool GetBasePointExtension(GMP::LineC&) const;
  bool GetDesignPointExtension(GMP::LineC&) const;
  Ptr<GMP::SpatialReferenceC> GetSpatialReference() const;
  // (5103, 0) a point was made current; (5102, 0) a projection changed its type
  OBS::SubjectC* GetNewCurrentPointSubject();

 private:
  friend class GtkBasePointCalculatorC;

  struct ListedS {
    GtkDesignPointC point;
    double place = 0; /* where it stands in the list */
    double ownOffset = 0;
  };

  struct AimS {
    Ptr<GMP::SegmentC> segment;
    int index = 0;
    double start = 0;
    GMP::CurveC::ExtensionT extension = GMP::CurveC::eExtendNone;
    TYPE_DesignPointT type = DPT_Undefined;
    bool isTangent = false; /* of an arc; starts at the joint */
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
  // each in the order of the places; those of the profile are among the key points
  std::vector<ListedS> m_keyPoints, m_increments;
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
}

namespace GTK {
// copies are independent
class GtkBasePointCalculatorC {
 public:
  explicit GtkBasePointCalculatorC(GtkReferenceGeometryC*);
  // false: no element of the line fits the point
  bool SetDesignPoint(const GMP::Point3DC&, TYPE_DesignPointT, double chainage, double offset);
  HRESULT ProjectPointToCurve(const GMP::Point3DC&, GMP::Point3DC& foot, double& chainage, double& offset,
                              double tolerance);
  GtkDesignPointC GetBasePoint() const;
  bool GetBasePointExtension(GMP::LineC&) const;

 private:
  GtkDesignPointsManagerC m_manager;
};
}
