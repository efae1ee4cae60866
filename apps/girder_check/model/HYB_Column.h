#pragma once
#include "job/KeptPoint.h"
#include "model/HYB_Geometry.h"

namespace HYB {
// The applications to which measured corners and flanges belong.
constexpr const wchar_t *RECORD_CORNERS = L"GirderChkColCalcCenterCorners",
                        *RECORD_FLANGES = L"GirderChkColCalcCenterFlanges";

// One steel column, from its measured corners or flanges, or from one point.
class Column {
 public:
  // How the centre is found. MT_Design: the point of the design; MT_Single: one measured point.
  enum MeasureType { MT_None = 0, MT_Flanges = 1, MT_Corners = 2, MT_Design = 3, MT_Single = 4 };
  // Which corners there are. Two of one side and two of a diagonal differ by the design point beside them.
  enum MeasureSubType {
    MST_None = 0,
    MST_FourCorners,
    MST_ThreeCorners,
    MST_DiagonalCorners,
    MST_SideCorners,
    MST_OneCorner
  };
  // Mean, its standard deviation and that of a single value; -1: not computed.
  struct MeanValue {
    double Mean = -1, StdDev = -1, StdDevOfAny = -1;
  };
  using PointsT = std::vector<ODM::DbTechnicalPointRefC>;
  static constexpr size_t MOST_CORNERS = 4, MOST_FLANGES = 2;

  StringC Name;
  MeasureType Type = MT_None;
  PointsT Corners, Flanges;
  ODM::DbTechnicalPointRefC CenterDesign, CenterMeasured;
  ODM::KeptPointC Kept;      // its own point, from when it is chosen on
  bool IsCorrected = false;  // one of its points is gone, or measured anew, since its centre was stored

  bool IsEmpty() const { return Name.IsEmpty(); }
  ODM::DbTechnicalPointRefC GetTechPoint() const;  // design centre for MT_Design, else the measured one
  PointsT* GetMeasuredPoints();                    // corners or flanges by type, else null
  const PointsT* GetMeasuredPoints() const;
  size_t GetPointCount() const;
  bool IsComplete() const;  // it has all corners, or both flanges

  // From the points as they are in the job now. next: a shot that is not stored yet. False: no centre.
  bool Calculate(const Point* next = nullptr);
  void TakeStoredName();  // its centre may have another id by now
  // The centre as it is stored; the points still give the shape.
  void TakeStoredCenter();
  MeasureSubType GetSubType() const { return m_subType; }
  const Point& GetCenter() const { return m_center; }  // undefined: none
  Point GetCenterDesignPt() const;
  const std::vector<Point>& GetCornersCalculated() const { return m_corners; }  // four in order around, or none
  const Line& GetAxisA() const { return m_axisA; }
  const Line& GetAxisB() const { return m_axisB; }
  const MeanValue& GetCenterStatisticX() const { return m_statisticX; }
  const MeanValue& GetCenterStatisticY() const { return m_statisticY; }
  const MeanValue& GetCenterStatisticHt() const { return m_statisticHt; }
  SDI::QualityC GetQuality() const;  // of the measured points together

 private:
  void Clear();
  bool CalculateFlanges(const std::vector<Point>&);
  bool CalculateCorners(std::vector<Point>);
  void TakeCorners(const std::vector<Point>&);
  MeasureSubType m_subType = MST_None;
  Point m_center;
  std::vector<Point> m_corners;
  Line m_axisA, m_axisB;
  MeanValue m_statisticX, m_statisticY, m_statisticHt;
};
using ColumnPtrT = std::shared_ptr<Column>;
using ColumnsT = std::vector<ColumnPtrT>;

// Where a point of a job stands in the grid. Undefined: nowhere, or it is gone.
Point ReadPoint(const ODM::DbTechnicalPointRefC&);
}
