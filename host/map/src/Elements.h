#pragma once
#include "AppData.h"
#include "View.h"

namespace GSV {
constexpr double TOGETHER = 3;  // pixels: what lies so near to each other is one place for a finger

// What lies in one item of many elements.
struct ElementHitS {
  int index = -1;
  double depth = 0, distance = std::numeric_limits<double>::infinity();
};
// The element under a place of the picture, within `reach` pixels. Of several that lie together: the one nearest to the
// eye.
ElementHitS FindElement(const DrawItemS&, const ViewC&, PixelS at, double reach);

// The elements that a picture has room for, with their corners: of small ones in the same few pixels only the one
// nearest to the eye.
void VisitElements(const DrawItemS&, const ViewC&,
                   const std::function<void(size_t index, std::span<const PixelS> corners)>&);
}
