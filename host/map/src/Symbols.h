#pragma once
#include "map/Scene.h"

namespace GSV {
// One vector drawing of 16 pixels for each symbol; `pale` for objects that cannot be tapped.
void DrawSymbol(PainterI&, PixelS at, SymbolT, bool pale);
void DrawDisc(PainterI&, PixelS centre, double radius, uint32_t argb);
void DrawRing(PainterI&, PixelS centre, double radius, int width, uint32_t argb);
uint32_t Pale(uint32_t argb);
}
