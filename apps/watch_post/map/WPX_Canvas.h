#pragma once
#include "map/MapCtrl.h"
#include "results/WPX_Calculators.h"

namespace WPX {
// Draws sets, segments and movements into a map, which must outlive it.
class Canvas {
 public:
  void Attach(GSV::GeospatialViewCtrlC&);  // a plan and a 3-D view of the measuring job
  void Clear();

  // ---- The set. Items can be tapped

  void AddSetPositions(const PositionSet&);
  int AddPosition(const PositionPtr&);
  int AddSegment(const SegmentPtr&, const char* colour);
  SegmentPtr FindSegment(int item) const;  // null: it is none
  void SelectPosition(const PositionPtr&);
  void SelectSegment(const SegmentPtr&);  // with its ends

  // ---- What was measured

  void AddMeasuredPoint(const GMPEx::Point&, GSV::SymbolT = GSV::SYM_MeasuredPoint, const StringC& name = {});
  void AddMeasureLine(const GMPEx::Point&, const GMPEx::Point&, const char* colour);
  // A length with two heads: they point to each other where it has become shorter, else apart.
  void AddChange(const GMPEx::Point&, const GMPEx::Point&, double change, const char* colour);

  // ---- The movement of one prism, red where it exceeds its tolerance

  void DrawPositionResults(const PositionResults&, double azimuth);  // NaN: none is switched on
  void RemovePositionItems();

 private:
  void AddLine(const GMPEx::Point&, const GMPEx::Point&, GSV::LineStyleT, GSV::ArrowHeadPosT, const char* colour);
  GSV::GeospatialViewCtrlC* m_map = nullptr;
  GSV::AppDataManagerI* m_items = nullptr;
  std::map<int, PositionPtr> m_positions;
  std::map<int, SegmentPtr> m_segments;
  std::vector<int> m_results;
};

constexpr const char* COLOUR_Pale = "#30d3d3d3";
// Of a length: black without a tolerance, else green or red.
const char* GetLengthColour(const ToleranceCollection&, double change);
}
