#include "Symbols.h"

namespace GSV {
namespace {
constexpr uint32_t BLACK = 0xFF000000, WHITE = 0xFFFFFFFF, RED = 0xFFC00000, BLUE = 0xFF0040C0, GREEN = 0xFF007000,
                   ORANGE = 0xFFE06000, GREY = 0xFF606060;
constexpr double UP = -std::numbers::pi / 2, FLAT = UP + std::numbers::pi / 4;

struct PartS {  // a regular polygon, filled or as an outline; two corners make a line through the middle
  int corners;
  double radius, start;
  uint32_t argb;
  bool filled;
};
const std::map<SymbolT, std::vector<PartS>> SHAPES = {
    {SYM_Station, {{3, 10, UP, RED, true}, {3, 10, UP, BLACK, false}, {8, 2, 0, WHITE, true}}},
    {SYM_Reflector, {{16, 7, 0, WHITE, true}, {16, 7, 0, RED, false}, {2, 7, 0, RED, false}, {2, 7, UP, RED, false}}},
    {SYM_StakeTarget, {{16, 8, 0, WHITE, true}, {16, 8, 0, BLACK, false}, {16, 3, 0, RED, true}}},
    {SYM_StakeTargetCamera, {{16, 8, 0, ORANGE, false}, {16, 3, 0, ORANGE, true}}},
    {SYM_KnownPoint, {{3, 9, UP, BLUE, true}, {3, 9, UP, BLACK, false}}},
    {SYM_ComputedPoint, {{4, 8, FLAT, WHITE, true}, {4, 8, FLAT, BLUE, false}, {8, 2, 0, BLUE, true}}},
    {SYM_AveragedPoint, {{16, 7, 0, WHITE, true}, {16, 7, 0, GREEN, false}, {16, 3, 0, GREEN, true}}},
    {SYM_MeasuredPoint, {{2, 7, FLAT, BLACK, false}, {2, 7, -FLAT, BLACK, false}}},
    {SYM_EstimatedPoint, {{4, 7, UP, WHITE, true}, {4, 7, UP, GREY, false}}},
    {SYM_NodeFull, {{4, 7, FLAT, BLACK, true}}},
    {SYM_NodeFixed, {{4, 7, FLAT, BLUE, true}, {4, 7, FLAT, BLACK, false}}},
    {SYM_NodeCentre, {{16, 5, 0, BLACK, true}}},
    {SYM_NodeSelected, {{4, 9, FLAT, ORANGE, true}, {4, 9, FLAT, BLACK, false}}},
    {SYM_NodeWorking, {{4, 8, UP, GREEN, true}, {4, 8, UP, BLACK, false}}},
    {SYM_Target, {{16, 7, 0, RED, false}, {2, 9, 0, RED, false}, {2, 9, UP, RED, false}}},
    {SYM_NodeOpen, {{4, 7, FLAT, WHITE, true}, {4, 7, FLAT, BLACK, false}}},
    {SYM_NodeCentreOpen, {{16, 5, 0, WHITE, true}, {16, 5, 0, BLACK, false}}},
};

std::vector<PixelS> Ring(PixelS c, int corners, double radius, double start) {
  std::vector<PixelS> out;
  for (int i = 0; i < corners; ++i) {
    const double angle = start + 2 * std::numbers::pi * i / corners;
    out.push_back({c.x + radius * std::cos(angle), c.y + radius * std::sin(angle)});
  }
  return out;
}
void Outline(PainterI& painter, std::vector<PixelS> ring, int width, uint32_t argb) {
  if (ring.size() > 2) ring.push_back(ring.front());
  painter.Line(ring, LS_Solid, width, argb);
}
}

uint32_t Pale(uint32_t argb) {  // two thirds of the way to white
  const auto channel = [&](int shift) { return (0xFF - (0xFF - (argb >> shift & 0xFF)) / 3) << shift; };
  return (argb & 0xFF000000) | channel(16) | channel(8) | channel(0);
}

void DrawDisc(PainterI& painter, PixelS centre, double radius, uint32_t argb) {
  painter.Polygon(Ring(centre, radius > 12 ? 48 : 16, radius, 0), argb);
}
void DrawRing(PainterI& painter, PixelS centre, double radius, int width, uint32_t argb) {
  Outline(painter, Ring(centre, radius > 12 ? 72 : 16, radius, 0), width, argb);
}

void DrawSymbol(PainterI& painter, PixelS at, SymbolT symbol, bool pale) {
  const auto colour = [&](uint32_t argb) { return pale ? Pale(argb) : argb; };
  if (symbol == SYM_Flag) {
    painter.Line({at, {at.x, at.y - 15}}, LS_Solid, 2, colour(BLACK));
    painter.Polygon({{at.x, at.y - 15}, {at.x + 10, at.y - 11}, {at.x, at.y - 7}}, colour(RED));
    return;
  }
  const auto shape = SHAPES.find(symbol);
  if (shape == SHAPES.end()) return;
  for (const PartS& part : shape->second) {
    const std::vector<PixelS> ring = Ring(at, part.corners, part.radius, part.start);
    if (part.filled) {
      painter.Polygon(ring, colour(part.argb));
    } else {
      Outline(painter, ring, 2, colour(part.argb));
    }
  }
}
}
