#include "stakeout/GVM_GridMapHelper.h"

namespace GVM {
namespace {
constexpr int CELLS = 10;
}

void DrawLine(GSV::AppDataManagerI& drawing, const GMP::LineC& line, std::vector<int>& items) {
  if (line.IsEmpty()) return;
  for (const GMP::Point3DC* end : {line.GetFromPoint(), line.GetToPoint()})
    items.push_back(drawing.AddPoint(*end, GSV::SYM_Flag, {}, GSV::ADF_None));
  const GSV::CoordPntVecT ends(*line.GetFromPoint(), *line.GetToPoint());
  items.push_back(drawing.AddLine(ends, GSV::LS_Solid, "black", GSV::ADF_OnTop));
}

GSV::AppDataManagerI& GridMapHelperC::Clear(std::vector<int>& items) {
  GSV::AppDataManagerI& drawing = *m_map.GetViewAppDataManager(GSV::GSV_Plan);
  for (const int item : std::exchange(items, {})) drawing.RemoveAppData(item);
  return drawing;
}

void GridMapHelperC::DrawReferenceLine(GroveMarkModelC& model) {
  m_map.BeginUpdate();
  GSV::AppDataManagerI& drawing = Clear(m_refLine);
  const GroveMarkModelDataC& data = *model.GetData();
  DrawLine(drawing, data.m_oRefLine.GetGeometry(), m_refLine);
  if (data.applyShifts && !data.shiftedRefLine.IsEmpty()) {
    const GSV::CoordPntVecT ends(*data.shiftedRefLine.GetFromPoint(), *data.shiftedRefLine.GetToPoint());
    m_refLine.push_back(drawing.AddLine(ends, GSV::LS_Solid, "black", GSV::ADF_OnTop));
  }
  m_map.EndUpdate();
}

void GridMapHelperC::DrawGridLines(GroveMarkModelC& model) {
  m_map.BeginUpdate();
  GSV::AppDataManagerI& drawing = Clear(m_grid);
  const GridCalculatorC& calculator = *model.GetGridCalculator();
  const GridCalculatorC::BlockS block = calculator.GetQuadCorners(CELLS, CELLS);
  using PlacesT = std::vector<std::pair<int, int>>;  // point and line
  const auto draw = [&](const PlacesT& places, GSV::LineStyleT style) {
    std::vector<GSV::CoordPntC> points;
    for (const auto& [i, j] : places) {
      GMP::Point3DC point;
      if (calculator.CaculatePointInGrid(i, j, point)) points.emplace_back(point);
    }
    if (points.size() < 2) return;
    m_grid.push_back(
        drawing.AddLine(GSV::CoordPntVecT(points.begin(), points.end()), style, "grey", GSV::ADF_NotInExtents));
  };
  const auto across = [&](int point, int stepOnOddLines) {
    PlacesT places;
    for (int j = block.firstLine; j <= block.lastLine; ++j)
      places.emplace_back(j % 2 != 0 ? point + stepOnOddLines : point, j);
    draw(places, GSV::LS_Dash);
  };

  for (int j = block.firstLine; j <= block.lastLine; ++j)
    draw({{block.firstPoint, j}, {block.lastPoint, j}}, GSV::LS_Solid);
  for (int i = block.firstPoint; i <= block.lastPoint; ++i) across(i, 0);
  if (model.GetData()->gridFormat == GF_Triangular) {
    for (int i = block.firstPoint + 1; i <= block.lastPoint; ++i) across(i, -1);  // the other sides of the triangles
  }
  m_map.EndUpdate();
}
}
