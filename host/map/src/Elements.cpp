#include "Elements.h"

namespace GSV {
namespace {
constexpr double FAR = std::numeric_limits<double>::infinity();

// An element in the picture; false when it doesn't show.
class ProjectorC {
 public:
  ProjectorC(const DrawItemS& item, const ViewC& view)
      : m_item(item), m_view(view), m_count(static_cast<size_t>(item.corners)) {}

  size_t GetCount() const { return m_item.points.size() / m_count; }
  bool Go(size_t index) {
    left = top = FAR, right = bottom = -FAR;
    for (size_t i = 0; i < m_count; ++i) {
      const auto pixel = m_view.ToPixel(m_item.points[index * m_count + i]);
      if (!pixel) return false;
      m_corners[i] = *pixel;
      left = std::min(left, pixel->x), right = std::max(right, pixel->x);
      top = std::min(top, pixel->y), bottom = std::max(bottom, pixel->y);
    }
    return right >= 0 && bottom >= 0 && left < m_view.GetWidth() && top < m_view.GetHeight();
  }
  std::span<const PixelS> GetCorners() const { return {m_corners.data(), m_count}; }
  double GetDepth(size_t index) const {
    const CoordPntC& corner = m_item.points[index * m_count];
    if (m_view.GetType() == GSV_Plan) return corner.HasHeight() ? -corner.GetHeight() : FAR;  // seen from above
    return m_view.GetDepth(corner);
  }

  double left = 0, top = 0, right = 0, bottom = 0;

 private:
  const DrawItemS& m_item;
  const ViewC& m_view;
  const size_t m_count;
  std::array<PixelS, 3> m_corners{};
};

double DistanceTo(std::span<const PixelS> corners, PixelS at) {
  if (corners.size() == 3 && IsInside(at, corners)) return 0;
  double nearest = FAR;
  for (size_t i = 0; i < corners.size(); ++i)
    nearest = std::min(nearest, DistanceToSegment(at, corners[i], corners[(i + 1) % corners.size()]));
  return nearest;
}
}

ElementHitS FindElement(const DrawItemS& item, const ViewC& view, PixelS at, double reach) {
  ProjectorC element(item, view);
  ElementHitS found;
  for (size_t i = 0; i < element.GetCount(); ++i) {
    if (!element.Go(i) || at.x < element.left - reach || at.x > element.right + reach || at.y < element.top - reach ||
        at.y > element.bottom + reach)
      continue;
    const double distance = DistanceTo(element.GetCorners(), at), depth = element.GetDepth(i);
    if (distance > reach) continue;
    const auto rank = [](double d) { return std::floor(d / TOGETHER); };
    if (found.index < 0 || std::pair(rank(distance), depth) < std::pair(rank(found.distance), found.depth))
      found = {static_cast<int>(i), depth, distance};
  }
  return found;
}

void VisitElements(const DrawItemS& item, const ViewC& view,
                   const std::function<void(size_t, std::span<const PixelS>)>& visit) {
  constexpr int CELL = 4;
  constexpr size_t NONE = std::numeric_limits<size_t>::max();
  struct NearestS {
    size_t index = NONE;
    double depth = 0;
  };
  const int columns = view.GetWidth() / CELL + 1, rows = view.GetHeight() / CELL + 1;
  std::vector<NearestS> cells(static_cast<size_t>(columns * rows));
  ProjectorC element(item, view);
  for (size_t i = 0; i < element.GetCount(); ++i) {
    if (!element.Go(i)) continue;
    if (element.right - element.left > CELL || element.bottom - element.top > CELL) {
      visit(i, element.GetCorners());
      continue;
    }
    const int column = static_cast<int>(std::max(0.0, element.left)) / CELL;
    const int row = static_cast<int>(std::max(0.0, element.top)) / CELL;
    NearestS& cell = cells[static_cast<size_t>(row * columns + column)];
    const double depth = element.GetDepth(i);
    if (cell.index == NONE || depth < cell.depth) cell = {i, depth};
  }
  for (const NearestS& cell : cells) {
    if (cell.index != NONE && element.Go(cell.index)) visit(cell.index, element.GetCorners());
  }
}
}
