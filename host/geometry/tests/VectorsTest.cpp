#include <gtest/gtest.h>

#include "geometry/Vector.h"

namespace {
using namespace ZETA;

TEST(Vectors, MatrixPlaneAndCurve) {
  Matrix4C m;
  const double rows[3][4] = {{0, -2, 0, 5}, {2, 0, 0, 6}, {0, 0, 2, 7}};  // turned, doubled, moved
  for (int r = 0; r < 3; ++r) std::copy(rows[r], rows[r] + 4, m.m[r]);
  const Vector3T moved = m.Apply({1, 2, 3}), back = (m.Inverse() * m * m.Inverse()).Apply(moved);
  EXPECT_DOUBLE_EQ(moved.x, 1);
  EXPECT_DOUBLE_EQ(moved.y, 8);
  EXPECT_NEAR(back.y, 2, 1e-12);
  for (double& v : m.m[2]) v = 0;
  EXPECT_TRUE(std::isnan(m.Inverse().m[0][0]));

  Vector3T normal;
  double k;
  ASSERT_TRUE(PlaneThroughPoints({0, 0, 4}, {1, 0, 4}, {0, 1, 4}, normal, k));
  EXPECT_EQ(normal.z, 1);
  EXPECT_EQ(k, 4);
  EXPECT_FALSE(PlaneThroughPoints({0, 0, 0}, {1, 1, 1}, {3, 3, 3}, normal, k));
  EXPECT_EQ(normal.z, 0);

  std::vector<Vector3T> nodes, curve;  // on a circle: the curve stays close to it, and its chords close to the curve
  for (int i = 0; i <= 12; ++i) nodes.push_back({10 * std::cos(i * 0.25), 10 * std::sin(i * 0.25), double(i)});
  nodes.insert(nodes.begin() + 3, nodes[3]);
  ASSERT_TRUE(InterpolateCurve(nodes, 0.001, 1000, curve));
  EXPECT_GT(curve.size(), 40u);
  EXPECT_EQ(curve.back().x, nodes.back().x);
  for (size_t i = 8; i + 8 < curve.size(); ++i) {
    EXPECT_NEAR(std::hypot(curve[i].x, curve[i].y), 10, 0.01);
    EXPECT_GT(curve[i].z, curve[i - 1].z);
  }
  EXPECT_FALSE(InterpolateCurve(nodes, 0.001, 20, curve));
  EXPECT_TRUE(curve.empty());
  EXPECT_FALSE(InterpolateCurve({{0, 0, 0}, {1, 1, 1}}, 0.001, 20, curve));
}
}
