#pragma once
#include "GVM_Api.h"
#include "geometry/Line.h"
#include "records/Position.h"

namespace GVM {
enum GridFormatT { GF_Rectangular = 0, GF_Triangular = 1 };

// A planting grid along a reference line that has no end on either side. Grid line 0 is the reference line, positive
// ones lie to its right; point 0 of line 0 is its first point. In a triangular grid every odd line is shifted forward
// by half a side. Lengths are metres, chainage and offset are counted in plan.
class GVM_API GridCalculatorC {
 public:
  enum CalcErrT { CALC_Ok = 0, CALC_Empty = 1, CALC_NotConverted = 2, CALC_NotFound = 3 };
  static constexpr int MAX_INDEX = 1000000;  // of lines and points, to both sides

  bool SetReferenceLineGeometry(const GMP::LineC&);  // false: empty, the former line stays
  void SetGridFormat(GridFormatT format) { m_format = format; }
  void SetGridTriangle(double side) { m_side = side; }
  void SetGridRectangle(double length, double width) { m_length = length, m_width = width; }
  void SetHeightByUser(bool byUser) { m_heightByUser = byUser; }  // instead of the height along the reference line
  void SetUserHeight(double height) { m_userHeight = height; }    // NaN: none

  // The current grid point. Indexes beyond the limit end there.
  int GetLineIndex() const { return m_line; }
  int GetPointIndex() const { return m_point; }
  void SetLineIndex(int);
  void SetPointIndex(int);
  void SelectNextLine() { SetLineIndex(m_line + 1); }
  void SelectPrevLine() { SetLineIndex(m_line - 1); }
  void SelectNextPoint() { SetPointIndex(m_point + 1); }
  void SelectPrevPoint() { SetPointIndex(m_point - 1); }
  CalcErrT SelectNearestDesignPoint(const SDI::PositionC& measured);  // on an error the grid point stays

  double GetDistAlongLine(int pointIndex, int lineIndex) const;
  double GetOffsetFromLine(int lineIndex) const;
  bool CaculatePointInGrid(int pointIndex, int lineIndex, GMP::Point3DC&) const;  // false without a reference line
  bool GetStakeDesignPosition(SDI::PositionC&) const;                             // of the current grid point
  bool ProjectPositionToReferenceLine(const SDI::PositionC&, double& chainage, double& offset) const;
  bool ProjectPointToReferenceLine(const GMP::Point3DC&, double& chainage, double& offset) const;

  struct BlockS {
    int firstPoint, firstLine, lastPoint, lastLine;
  };
  BlockS GetQuadCorners(int pointCount,
                        int lineCount) const;  // the block of so many cells around the current grid point

 private:
  double GetRowSpacing() const;
  double ComputeHeight(double chainage) const;

  GMP::LineC m_refLine;
  GridFormatT m_format = GF_Rectangular;
  double m_side = 10, m_length = 10, m_width = 10, m_userHeight = GMP::NaN();
  int m_line = 0, m_point = 0;
  bool m_heightByUser = false;
};
}
