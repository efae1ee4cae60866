// Centripetal Catmull-Rom curve through points.
#include "geometry/Vector.h"

namespace ZETA {
namespace {
Vector3T Mix(const Vector3T& a, const Vector3T& b, double t) {
  return {std::lerp(a.x, b.x, t), std::lerp(a.y, b.y, t), std::lerp(a.z, b.z, t)};
}
double PlanDistance(const Vector3T& a, const Vector3T& b) { return std::hypot(b.x - a.x, b.y - a.y); }

struct StretchT {  // from b to c; the neighbours shape it
  Vector3T a, b, c, d;
  double ta, tb, tc, td;
  StretchT(const Vector3T& a, const Vector3T& b, const Vector3T& c, const Vector3T& d) : a(a), b(b), c(c), d(d) {
    const auto knot = [](const Vector3T& p, const Vector3T& q) {
      return std::sqrt(std::max(PlanDistance(p, q), 1e-9));
    };
    ta = 0, tb = knot(a, b), tc = tb + knot(b, c), td = tc + knot(c, d);
  }
  Vector3T At(double part) const {  // mixes the lines through neighbouring points in twos until one point is left
    const double t = std::lerp(tb, tc, part);
    const Vector3T ab = Mix(a, b, (t - ta) / (tb - ta)), bc = Mix(b, c, (t - tb) / (tc - tb)),
                   cd = Mix(c, d, (t - tc) / (td - tc));
    return Mix(Mix(ab, bc, (t - ta) / (tc - ta)), Mix(bc, cd, (t - tb) / (td - tb)), part);
  }
};

double Sagitta(const Vector3T& p, const Vector3T& from, const Vector3T& to) {
  const double chord = PlanDistance(from, to);
  if (chord == 0) return PlanDistance(p, from);
  return std::abs((to.x - from.x) * (p.y - from.y) - (to.y - from.y) * (p.x - from.x)) / chord;
}

// Appends what lies behind `from` up to `to`; false when there would be too many.
bool Split(const StretchT& stretch, double from, double to, const Vector3T& first, const Vector3T& last, double sagitta,
           size_t most, std::vector<Vector3T>& out) {
  double off = 0;
  for (double part : {0.25, 0.5, 0.75})
    off = std::max(off, Sagitta(stretch.At(std::lerp(from, to, part)), first, last));  // a curve may cross its chord
  if (off > sagitta && to - from > 1e-6) {
    const double middle = (from + to) / 2;
    const Vector3T p = stretch.At(middle);
    return Split(stretch, from, middle, first, p, sagitta, most, out) &&
           Split(stretch, middle, to, p, last, sagitta, most, out);
  }
  if (out.size() >= most) return false;
  out.push_back(last);
  return true;
}
}

bool InterpolateCurve(const std::vector<Vector3T>& points, double sagitta, int maxPoints, std::vector<Vector3T>& out) {
  std::vector<Vector3T> nodes;
  for (const Vector3T& p : points)
    if (nodes.empty() || PlanDistance(nodes.back(), p) > 1e-9) nodes.push_back(p);
  out.clear();
  const size_t n = nodes.size();
  if (n < 3 || !(sagitta > 0) || maxPoints < 2) return false;
  const auto mirrored = [](const Vector3T& end, const Vector3T& next) {
    return Vector3T{2 * end.x - next.x, 2 * end.y - next.y, 2 * end.z - next.z};
  };
  out.push_back(nodes[0]);
  for (size_t i = 0; i + 1 < n; ++i) {
    const Vector3T before = i > 0 ? nodes[i - 1] : mirrored(nodes[0], nodes[1]),
                   after = i + 2 < n ? nodes[i + 2] : mirrored(nodes[n - 1], nodes[n - 2]);
    if (!Split({before, nodes[i], nodes[i + 1], after}, 0, 1, nodes[i], nodes[i + 1], sagitta, size_t(maxPoints), out))
      return out.clear(), false;
  }
  return true;
}
}
