#include "model/GVM_GridCalculator.h"

#include "app/Helpers.h"
#include "geometry/Cvt.h"
#include "geometry/Mat.h"

namespace GVM {
namespace {
constexpr auto ALONG = GMP::CurveC::eProjAlongCurve;
constexpr auto ENDLESS = GMP::CurveC::eExtendBoth;
constexpr double HIGHEST = 50000;  // a steep short line must not send the crew to the stars

bool IsOdd(int index) { return index % 2 != 0; }

bool ToPoint(const SDI::PositionC& position, GMP::Point3DC& point) {
  SDI::PositionC local;
  return CVT::TryToLocalGrid(position, local) && ABL::DBCommonFunctionsC::MapPosition2GeoPoint(local, point) &&
         point.HasPlan();
}

// The cell before the place; on the far side one more, so that the place lies between it and the next one.
double FindCell(double place, double spacing) { return std::trunc(place / spacing) - (place < 0 ? 1 : 0); }

int FindBlock(int index, int size) { return (index / size - (index < 0 ? 1 : 0)) * size; }
}

bool GridCalculatorC::SetReferenceLineGeometry(const GMP::LineC& line) {
  if (line.IsEmpty()) return false;
  m_refLine = line;
  return true;
}

void GridCalculatorC::SetLineIndex(int index) { m_line = std::clamp(index, -MAX_INDEX, MAX_INDEX); }
void GridCalculatorC::SetPointIndex(int index) { m_point = std::clamp(index, -MAX_INDEX, MAX_INDEX); }

double GridCalculatorC::GetRowSpacing() const {
  return m_format == GF_Triangular ? m_side * std::numbers::sqrt3 / 2 : m_width;
}
double GridCalculatorC::GetOffsetFromLine(int lineIndex) const { return lineIndex * GetRowSpacing(); }
double GridCalculatorC::GetDistAlongLine(int pointIndex, int lineIndex) const {
  if (m_format != GF_Triangular) return pointIndex * m_length;
  return (pointIndex + (IsOdd(lineIndex) ? 0.5 : 0)) * m_side;
}

double GridCalculatorC::ComputeHeight(double chainage) const {
  if (m_heightByUser) return m_userHeight;
  const double start = m_refLine.GetFromPoint()->GetZ(), end = m_refLine.GetToPoint()->GetZ();
  const double height = start + chainage * ((end - start) / m_refLine.GetLength());
  return std::abs(height) > HIGHEST ? start : height;
}

bool GridCalculatorC::CaculatePointInGrid(int pointIndex, int lineIndex, GMP::Point3DC& point) const {
  point.SetEmpty();
  if (m_refLine.IsEmpty()) return false;
  const double chainage = GetDistAlongLine(pointIndex, lineIndex);
  if (m_refLine.ComputePointAlongCurve(chainage, GetOffsetFromLine(lineIndex), point, ALONG, ENDLESS) < 0) return false;
  point.SetZ(ComputeHeight(chainage));
  return true;
}

bool GridCalculatorC::GetStakeDesignPosition(SDI::PositionC& position) const {
  GMP::Point3DC point;
  if (!CaculatePointInGrid(m_point, m_line, point)) return false;
  position = GMP::ToPosition(point);
  if (GMP::IsNAN(point.GetZ())) position.GetCRS().SetHeightKind(SDI::CrsC::HK_Undefined);
  return true;
}

bool GridCalculatorC::ProjectPointToReferenceLine(const GMP::Point3DC& point, double& chainage, double& offset) const {
  if (m_refLine.IsEmpty()) return false;
  chainage = offset = GMP::NaN();
  GMP::Point3DC foot;
  return m_refLine.ProjectPointToCurve(point, foot, chainage, offset, ALONG, ENDLESS) >= 0;
}
bool GridCalculatorC::ProjectPositionToReferenceLine(const SDI::PositionC& position, double& chainage,
                                                     double& offset) const {
  GMP::Point3DC point;
  return ToPoint(position, point) && ProjectPointToReferenceLine(point, chainage, offset);
}

GridCalculatorC::CalcErrT GridCalculatorC::SelectNearestDesignPoint(const SDI::PositionC& measured) {
  if (measured.GetNumOfDimensions() < 2) return CALC_Empty;
  GMP::Point3DC here;
  if (!ToPoint(measured, here)) return CALC_NotConverted;
  double chainage = 0, offset = 0;
  if (!ProjectPointToReferenceLine(here, chainage, offset)) return CALC_NotFound;

  const double point = FindCell(chainage, m_format == GF_Triangular ? m_side : m_length);
  const double line = FindCell(offset, GetRowSpacing());
  const bool isNear = std::abs(point) < MAX_INDEX && std::abs(line) < MAX_INDEX;  // false for NaN, too
  if (!isNear) return CALC_NotFound;

  double closest = std::numeric_limits<double>::infinity();
  std::pair<int, int> best;
  for (const int i : {int(point), int(point) + 1}) {
    for (const int j : {int(line), int(line) + 1}) {
      GMP::Point3DC tree;
      if (!CaculatePointInGrid(i, j, tree)) continue;
      const double distance = MAT::GetPlanDistance(tree, here);
      if (distance < closest) closest = distance, best = {i, j};
    }
  }
  if (std::isinf(closest)) return CALC_NotFound;
  std::tie(m_point, m_line) = best;
  return CALC_Ok;
}

GridCalculatorC::BlockS GridCalculatorC::GetQuadCorners(int pointCount, int lineCount) const {
  const int point = FindBlock(m_point, pointCount), line = FindBlock(m_line, lineCount);
  return {point, line, point + pointCount, line + lineCount};
}
}
