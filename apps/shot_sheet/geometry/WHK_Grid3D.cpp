#include "geometry/WHK_Grid3D.h"

namespace WHK {
namespace {
constexpr double LAST_NUMBER = 999999;   // a grid has no end
constexpr double SMALLEST_SINE = 0.001;  // of the angle between the axes
}

bool Grid3D::SetGrid(int kind, const LayoutRowT& row, const FileUnitsS& units) {
  std::array<double, LAYOUT_FIELDS> values;
  for (int i = 0; i < LAYOUT_FIELDS; ++i)
    if (row.GetNumber(i, values[i]) != LayoutRowT::FT_Ok) return false;
  const auto [line, point, east, north, inLine, pointInterval, crossLine, lineInterval, scale] = values;
  const GridBlockC block{std::trunc(line),
                         std::trunc(point),
                         ToMetres(lineInterval, units.distance),
                         ToMetres(pointInterval, units.distance),
                         scale > 0 ? scale : 1,
                         ToRadians(inLine, units.angle),
                         ToRadians(crossLine, units.angle),
                         {ToMetres(east, units.distance), ToMetres(north, units.distance)}};
  const bool spansGrid = std::abs(std::sin(block.crossLine - block.inLine)) > SMALLEST_SINE;
  if (!spansGrid || !(block.lineInterval > 0) || !(block.pointInterval > 0)) return false;
  m_blocks[kind == GK_Source] = block;
  return true;
}

const Grid3D::GridBlockC* Grid3D::Find(int kind) const {
  if (kind != GK_Receiver && kind != GK_Source) return nullptr;
  const auto& block = m_blocks[kind == GK_Source];
  return block ? &*block : nullptr;
}

// Into steps along both axes.
bool Grid3D::Resolve(const GridBlockC& block, double east, double north, double& along, double& across) {
  const double sine = std::sin(block.crossLine - block.inLine);
  along = (north * std::sin(block.crossLine) - east * std::cos(block.crossLine)) / sine;
  across = (east * std::cos(block.inLine) - north * std::sin(block.inLine)) / sine;
  return std::isfinite(along) && std::isfinite(across);
}

bool Grid3D::GetPosition(const StakeNumberS& number, double along, double across, GMP::Point3DC& place) const {
  const GridBlockC* block = Find(number.kind);
  if (!block || !std::isfinite(number.line) || !std::isfinite(number.point)) return false;
  const double inLine = (number.point - block->firstPoint) * block->pointInterval + along;
  const double crossLine = (number.line - block->firstLine) * block->lineInterval + across;
  place = MovePoint(MovePoint(block->origin, block->inLine, inLine, 0), block->crossLine, crossLine, 0);
  return true;
}

bool Grid3D::Project(const GMP::Point3DC& place, StakeNumberS& number, double& across) const {
  const GridBlockC* block = Find(number.kind);
  double along, aside;
  if (!block ||
      !Resolve(*block, place.GetX() - block->origin.GetX(), place.GetY() - block->origin.GetY(), along, aside))
    return false;
  number.point = block->firstPoint + along / block->pointInterval;
  number.line = block->firstLine + aside / block->lineInterval;
  across = GMP::NaN();
  return true;
}

bool Grid3D::GetWay(const StakeNumberS& number, const GMP::Point3DC& from, const GMP::Point3DC& to, double& along,
                    double& across) const {
  const GridBlockC* block = Find(number.kind);
  if (!block || !Resolve(*block, to.GetX() - from.GetX(), to.GetY() - from.GetY(), along, across)) return false;
  along /= block->scale;
  across /= block->scale;
  return true;
}

double Grid3D::GetScaleFactor(const StakeNumberS& number) const {
  const GridBlockC* block = Find(number.kind);
  return block ? block->scale : 1;
}

bool Grid3D::GetLimits(int kind, StakeNumberS& first, StakeNumberS& last) const {
  const GridBlockC* block = Find(kind);
  if (!block) return false;
  first = {kind, block->firstLine, block->firstPoint};
  last = {kind, LAST_NUMBER, LAST_NUMBER};
  return true;
}
}
