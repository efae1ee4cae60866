#include "model/PLS_DesignPile.h"

namespace PLS {
namespace {
constexpr double TOGETHER = 0.0001, STANDARD_LENGTH = 10, UPRIGHT_ARROW = 100;
}

bool DesignPileC::IsValid() const { return !Name.IsEmpty() && PointId != ODM::NULL_ID; }
bool DesignPileC::IsSameDesign(const DesignPileC& other) const {
  const auto isSame = [](double a, double b) { return a == b || (std::isnan(a) && std::isnan(b)); };
  const auto getNumbers = [](const DesignPileC& p) {
    return std::array{p.X, p.Y, p.Z, p.Direction, p.ZenithAngle, p.Length};
  };
  return PointId == other.PointId && Name == other.Name &&
         std::ranges::equal(getNumbers(*this), getNumbers(other), isSame);
}
bool DesignPileC::Has3DPosition() const { return !std::isnan(X) && !std::isnan(Y) && !std::isnan(Z); }

double DesignPileC::GetDrawnLength() const { return Length > 0 ? Length : STANDARD_LENGTH; }
bool DesignPileC::IsVertical() const { return std::abs(std::sin(ZenithAngle) * GetDrawnLength()) < TOGETHER; }
bool DesignPileC::IsHorizontal() const { return std::abs(std::cos(ZenithAngle) * GetDrawnLength()) < TOGETHER; }

GMP::Point3DC DesignPileC::GetBottom() const { return {X, Y, Z}; }
GMP::Point3DC DesignPileC::GetPointAlong(double slopeDistance) const {
  const double plan = slopeDistance * std::sin(ZenithAngle);
  return {X + plan * std::sin(Direction), Y + plan * std::cos(Direction), Z + slopeDistance * std::cos(ZenithAngle)};
}

GMP::LineC DesignPileC::GetPileLine() const {
  if (!Has3DPosition()) return {};
  return {GetBottom(), GetPointAlong(GetDrawnLength())};
}
GMP::LineC DesignPileC::GetPlanArrow(double length) const {
  if (!Has3DPosition()) return {};
  return {GetBottom(), {X + length * std::sin(Direction), Y + length * std::cos(Direction), Z}};
}
GMP::LineC DesignPileC::GetStakeAlignmentLine() const {
  return IsVertical() ? GetPlanArrow(UPRIGHT_ARROW) : GetPileLine();
}

bool DesignPileC::GetAxisPointAt(double height, GMP::Point3DC& point) const {
  point.SetEmpty();
  if (!Has3DPosition() || (!IsVertical() && (std::isnan(height) || IsHorizontal()))) return false;
  point = IsVertical() ? GMP::Point3DC(X, Y, height) : GetPointAlong((height - Z) / std::cos(ZenithAngle));
  return true;
}

double SlopeS::GetDistance(const GMP::VertexC& at) const {
  const double up = east == 0 && north == 0 ? 0 : at.GetZ() - z;  // it may have no height
  return std::hypot(at.GetX() - x - up * east, at.GetY() - y - up * north);
}

std::optional<SlopeS> DesignPileC::GetSlope() const {
  if (!Has3DPosition() || (IsHorizontal() && !IsVertical())) return {};
  const double slope = IsVertical() ? 0 : std::tan(ZenithAngle);
  return SlopeS{X, Y, Z, slope * std::sin(Direction), slope * std::cos(Direction)};
}

double DesignPileC::GetDistanceToAxis(const GMP::VertexC& at) const {
  if (const auto slope = GetSlope()) return slope->GetDistance(at);
  if (!Has3DPosition()) return GMP::NaN();
  const double east = at.GetX() - X, north = at.GetY() - Y;
  const double alongEast = std::sin(Direction), alongNorth = std::cos(Direction);
  const double end = GetDrawnLength() * std::sin(ZenithAngle);
  const double plan = std::clamp(east * alongEast + north * alongNorth, std::min(0., end), std::max(0., end));
  return std::hypot(east - plan * alongEast, north - plan * alongNorth);
}
}
