#include "asbuilt/PLS_Pile.h"

#include "brannlib/math/GMPEx_Circle.h"
#include "geometry/Plane.h"

namespace PLS {
namespace {
using GMP::VectorC;
constexpr double SAGITTA = 0.001;  // of the chords of a contour, metres
constexpr double PARALLEL = 1e-3;  // sine of the angle between two faces

VectorC ToVector(const GMP::VertexC& p) { return {p.GetX(), p.GetY(), p.GetZ()}; }
GMP::Point3DC ToPoint(const VectorC& v) { return {v.x, v.y, v.z}; }

// Points as places within a plane.
struct FrameC {
  GMP::PlaneFitS plane;
  VectorC ToPlane(const VectorC& p) const {
    const VectorC off = p - plane.middle;
    return {Dot(off, plane.across), Dot(off, plane.along), Dot(off, plane.normal)};
  }
  VectorC FromPlane(double x, double y) const { return plane.middle + x * plane.across + y * plane.along; }
};

bool MakeFrame(std::vector<MeasuredPointC>& points, FrameC& frame) {
  std::vector<VectorC> places;
  for (const MeasuredPointC& point : points) places.push_back(ToVector(point.Position));
  if (!GMP::FitPlane(places, frame.plane)) return false;
  for (size_t i = 0; i < points.size(); ++i) points[i].PlaneDistance = frame.ToPlane(places[i]).z;
  return true;
}
}

PileMethodT PileC::GetMethod() const { return m_method; }
void PileC::SetMethod(PileMethodT method) { m_method = method; }
void PileC::SetLengths(double sideA, double sideB) {
  m_lengthA = sideA;
  m_lengthB = sideB;
}
std::vector<MeasuredPointC>& PileC::GetPoints() { return m_points; }
const std::vector<MeasuredPointC>& PileC::GetPoints() const { return m_points; }
const GMP::Point3DC& PileC::GetCentrePt() const { return m_result.centre; }
double PileC::GetRadius() const { return m_result.radius; }
double PileC::GetRadiusSigma() const { return m_result.radiusSigma; }
const std::vector<GMP::Point3DC>& PileC::GetContour() const { return m_result.contour; }
bool PileC::GetCentreSigmas(std::array<double, 3>& sigmas) const {
  if (m_result.sigmas) sigmas = *m_result.sigmas;
  return m_result.sigmas.has_value();
}
double PileC::GetTilt(double zenithAngle, double direction) const {
  if (!m_result.normal) return GMP::NaN();
  const double plan = std::sin(zenithAngle);
  const VectorC axis{plan * std::sin(direction), plan * std::cos(direction), std::cos(zenithAngle)};
  return std::acos(std::min(1., std::abs(Dot(*m_result.normal, axis))));
}
void PileC::Clear() {
  m_points.clear();
  m_result = {};
}

namespace {
constexpr size_t NEEDED[] = {3, 2, 3, 4};  // points, by method
}
bool PileC::HasEnoughPoints() const { return m_points.size() >= NEEDED[m_method]; }
bool PileC::IsComplete() const { return m_method != PM_Circular && HasEnoughPoints(); }

PileC::CalcResultT PileC::Calculate() {
  m_result = {};
  for (MeasuredPointC& point : m_points) point.CircleResidual = point.PlaneDistance = GMP::NaN();
  if (!HasEnoughPoints()) return PCR_TooFewPoints;
  const bool isPlaced = std::all_of(m_points.begin(), m_points.end(), [](const MeasuredPointC& point) {
    return std::isfinite(Length(ToVector(point.Position)));
  });
  if (!isPlaced || (m_method != PM_Circular && m_points.size() != NEEDED[m_method])) return PCR_ConstructionFailed;
  switch (m_method) {
    case PM_Circular:
      return CalculateCircular();
    case PM_Square:
      return CalculateSquare();
    case PM_Rectangular:
      return CalculateRectangular();
    default:
      return CalculateNoCorners();
  }
}

void PileC::SetOutline(const std::vector<VectorC>& corners) {
  for (const VectorC& corner : corners) m_result.contour.push_back(ToPoint(corner));
  m_result.contour.push_back(m_result.contour.front());
}

PileC::CalcResultT PileC::CalculateCircular() {
  FrameC frame;
  if (!MakeFrame(m_points, frame)) return PCR_PlaneFailed;
  std::vector<VectorC> places;
  for (const MeasuredPointC& point : m_points) places.push_back(frame.ToPlane(ToVector(point.Position)));
  GMPEx::CircleFitT circle;
  if (!GMPEx::FitCircle(places, circle)) return PCR_CircleFailed;
  for (size_t i = 0; i < m_points.size(); ++i) m_points[i].CircleResidual = circle.Residuals[i];
  m_result.normal = frame.plane.normal;
  m_result.centre = ToPoint(frame.FromPlane(circle.X, circle.Y));
  m_result.radius = circle.Radius;
  if (std::isfinite(circle.SigmaRadius)) {
    const VectorC &x = frame.plane.across, &y = frame.plane.along;
    const auto sigma = [&](double alongX, double alongY) {
      return std::hypot(alongX * circle.SigmaX, alongY * circle.SigmaY);
    };
    m_result.radiusSigma = circle.SigmaRadius;
    m_result.sigmas = {sigma(x.x, y.x), sigma(x.y, y.y), sigma(x.z, y.z)};
  }
  const double step = 2 * std::acos(std::max(0., 1 - SAGITTA / circle.Radius));
  const int chords = int(std::ceil(2 * std::numbers::pi / step));
  std::vector<VectorC> outline;
  for (int i = 0; i < chords; ++i) {
    const double angle = 2 * std::numbers::pi * i / chords;
    outline.push_back(
        frame.FromPlane(circle.X + circle.Radius * std::cos(angle), circle.Y + circle.Radius * std::sin(angle)));
  }
  SetOutline(outline);
  return PCR_Ok;
}

// Two points have no plane: the other corners lie level beside the middle.
PileC::CalcResultT PileC::CalculateSquare() {
  const VectorC a = ToVector(m_points[0].Position), b = ToVector(m_points[1].Position), diagonal = b - a;
  if (std::hypot(diagonal.x, diagonal.y) < SAGITTA) return PCR_ConstructionFailed;
  const VectorC middle = a + 0.5 * diagonal, aside{-diagonal.y, diagonal.x, 0};
  m_result.centre = ToPoint(middle);
  SetOutline({a, middle + 0.5 * aside, b, middle - 0.5 * aside});
  return PCR_Ok;
}

// The longest side of the triangle is the diagonal. Its middle lies on the axis, also where the plane is askew.
PileC::CalcResultT PileC::CalculateRectangular() {
  FrameC frame;
  if (!MakeFrame(m_points, frame)) return PCR_PlaneFailed;
  const std::array<VectorC, 3> p = {ToVector(m_points[0].Position), ToVector(m_points[1].Position),
                                    ToVector(m_points[2].Position)};
  size_t square = 0;  // the corner between the two shorter sides
  double longest = 0;
  for (size_t i = 0; i < p.size(); ++i) {
    const double length = Length(p[(i + 2) % 3] - p[(i + 1) % 3]);
    if (length <= longest) continue;
    longest = length;
    square = i;
  }
  const VectorC &corner = p[square], &a = p[(square + 1) % 3], &b = p[(square + 2) % 3];
  const VectorC middle = 0.5 * (a + b);
  m_result.centre = ToPoint(middle);
  SetOutline({corner, a, a + b - corner, b});
  return PCR_Ok;
}

PileC::CalcResultT PileC::CalculateNoCorners() {
  FrameC frame;
  if (!MakeFrame(m_points, frame)) return PCR_PlaneFailed;
  std::array<VectorC, 4> p;
  for (size_t i = 0; i < p.size(); ++i) {
    p[i] = frame.ToPlane(ToVector(m_points[i].Position));
    p[i].z = 0;
  }
  const VectorC faceA = p[1] - p[0], faceB = p[3] - p[2], offset = p[2] - p[0];
  const double crossing = faceA.x * faceB.y - faceA.y * faceB.x;
  if (!(std::abs(crossing) > PARALLEL * Length(faceA) * Length(faceB)) || !(m_lengthA > 0) || !(m_lengthB > 0))
    return PCR_ConstructionFailed;
  const VectorC corner = p[0] + (offset.x * faceB.y - offset.y * faceB.x) / crossing * faceA;
  // From the corner along the face: towards the point that lies farther away.
  const auto side = [&](const VectorC& one, const VectorC& other, double length) {
    const VectorC toOne = one - corner, toOther = other - corner;
    const VectorC& farther = Length(toOther) > Length(toOne) ? toOther : toOne;
    return length / Length(farther) * farther;
  };
  const VectorC a = side(p[0], p[1], m_lengthA), b = side(p[2], p[3], m_lengthB);
  const auto place = [&](double alongA, double alongB) {
    const VectorC at = corner + alongA * a + alongB * b;
    return frame.FromPlane(at.x, at.y);
  };
  m_result.normal = frame.plane.normal;
  m_result.centre = ToPoint(place(0.5, 0.5));
  SetOutline({place(0, 0), place(1, 0), place(1, 1), place(0, 1)});
  return PCR_Ok;
}
}
