#include "coordinates/Transform.h"

#include <Eigen/Dense>

namespace CVT {
namespace {
enum KindT { Helmert3D = 1, Helmert2D = 2, Affine2D = 3, Height1D = 4, Hybrid = 5, Collocation = 6 };

// Rotation by small or large angles in the position-vector sense: Rz * Ry * Rx, each counter-clockwise seen from the
// axis' tip.
Eigen::Matrix3d Rotation(double x, double y, double z) {
  using Eigen::AngleAxisd, Eigen::Vector3d;
  return (AngleAxisd(z, Vector3d::UnitZ()) * AngleAxisd(y, Vector3d::UnitY()) * AngleAxisd(x, Vector3d::UnitX()))
      .toRotationMatrix();
}
}

void CheckTransformation(const TransformationC& t) {
  constexpr size_t values[] = {0, 12, 7, 8, 5, 0};
  const std::string name = StringC(t.name).ToUtf8();
  if (t.kind < Helmert3D || t.kind > Hybrid) throw ErrorC(50, "Transformation " + name + " can't be computed");
  const bool finite = std::all_of(t.values.begin(), t.values.end(), [](double v) { return std::isfinite(v); });
  if (t.values.size() < values[t.kind] || !finite || (t.kind == Hybrid && (t.parts.empty() || t.parts.size() > 2)))
    throw ErrorC(11, "Transformation " + name + " is incomplete");
  if ((t.kind == Helmert3D && t.values[11] == 0) || (t.kind == Helmert2D && t.values[6] == 0))
    throw ErrorC(11, "Transformation " + name + " has the scale 0");
  if (t.kind == Affine2D && t.values[1] * t.values[5] == t.values[2] * t.values[4])
    throw ErrorC(11, "Transformation " + name + " has no inverse");
  for (const TransformationC& part : t.parts) CheckTransformation(part);
}

// Bursa-Wolf: X' = T + m R X. Molodensky-Badekas turns about the stored origin.
CartesianT TurnDatum(const TransformationC& t, const CartesianT& p, bool forward) {
  if (t.kind != Helmert3D) return p;
  constexpr int molodensky = 2;
  const double* v = t.values.data();
  const Eigen::Matrix3d rotation = Rotation(v[2], v[3], v[4]);
  const Eigen::Vector3d origin = v[0] == molodensky ? Eigen::Vector3d(v[5], v[6], v[7]) : Eigen::Vector3d(0, 0, 0),
                        shift(v[8], v[9], v[10]), in(p.x, p.y, p.z);
  const double scale = v[11];
  const Eigen::Vector3d out = forward ? Eigen::Vector3d(origin + shift + scale * (rotation * (in - origin)))
                                      : Eigen::Vector3d(origin + rotation.transpose() * (in - shift - origin) / scale);
  return {out.x(), out.y(), out.z()};
}

GridT MovePlan(const TransformationC& t, const GridT& p, bool forward) {
  const double* v = t.values.data();
  if (t.kind == Hybrid) return MovePlan(t.parts.front(), p, forward);  // a single part does what its kind can do
  if (t.kind == Helmert2D) {                                           // p' = p0 + shift + m R (p - p0)
    const double c = std::cos(v[1]), s = std::sin(v[1]), m = v[6];
    if (forward) {
      const double x = p.east - v[2], y = p.north - v[3];
      return {v[3] + v[5] + m * (s * x + c * y), v[2] + v[4] + m * (c * x - s * y)};
    }
    const double x = (p.east - v[2] - v[4]) / m, y = (p.north - v[3] - v[5]) / m;
    return {v[3] + c * y - s * x, v[2] + c * x + s * y};
  }
  if (t.kind == Affine2D) {  // x' = A0 + A1 (x - X0) + A2 (y - Y0), y' likewise with B
    if (forward) {
      const double x = p.east - v[6], y = p.north - v[7];
      return {v[3] + v[4] * x + v[5] * y, v[0] + v[1] * x + v[2] * y};
    }
    const double x = p.east - v[0], y = p.north - v[3], det = v[1] * v[5] - v[2] * v[4];
    return {v[7] + (v[1] * y - v[4] * x) / det, v[6] + (v[5] * x - v[2] * y) / det};
  }
  return p;
}

bool ChangesHeight(const TransformationC& t) {
  return t.kind == Height1D || (t.kind == Hybrid && ChangesHeight(t.parts.back()));
}
double LiftHeight(const TransformationC& t, const GridT& before,
                  double height) {  // h' = h + A + B (x - X0) + C (y - Y0)
  if (t.kind == Hybrid) return LiftHeight(t.parts.back(), before, height);
  if (t.kind != Height1D) return height;
  const double* v = t.values.data();
  return height + v[0] + v[1] * (before.east - v[3]) + v[2] * (before.north - v[4]);
}
}
