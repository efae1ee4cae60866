#include "Site.h"
#include "base/Zeta.h"
#include "export/app/EXP_BaseModel.h"
#include "export/content/EXP_CommonFunctions.h"
#include "gui/Config.h"

namespace {
using namespace EXP;

double DistanceToChords(const std::vector<VertexT>& chords, double x, double y) {
  double nearest = 1e9;
  for (size_t i = 1; i < chords.size(); ++i) {
    const double dx = chords[i].x - chords[i - 1].x, dy = chords[i].y - chords[i - 1].y;
    const double t =
        std::clamp(((x - chords[i - 1].x) * dx + (y - chords[i - 1].y) * dy) / (dx * dx + dy * dy), 0., 1.);
    nearest = std::min(nearest, std::hypot(chords[i - 1].x + t * dx - x, chords[i - 1].y + t * dy - y));
  }
  return nearest;
}

std::vector<VertexT> Build(std::initializer_list<const GMP::SegmentC*> segments, bool bulges = false) {
  GMP::Polyline3DC curve;
  for (const GMP::SegmentC* segment : segments) EXPECT_GE(curve.AddSegment(*segment), 0);
  VertexListC list;
  EXPECT_TRUE(list.Build(nullptr, curve, bulges));
  return list.Get();
}

TEST(Vertices, OfArcsStayWithinTheTolerance) {
  GMP::CircularArcC arc;
  ASSERT_GE(arc.Create({10, 0, 1}, {0, 10, 2}, GMP::Point3DC(0, 0), false), 0);
  EXPECT_EQ(Build({&arc}).size(), 26u);
  EXPECT_NEAR(Build({&arc}, true).front().bulge, std::tan(ZETA::PI / 8), 1e-9);
  for (const double radius : {0.5, 7.0, 300.0, 20000.0}) {
    for (const double angle : {0.01, 1.0, 4.0, 6.2}) {
      const GMP::Point3DC from(radius, 0, 10), to(radius * std::cos(angle), radius * std::sin(angle), 20);
      ASSERT_GE(arc.Create(from, to, GMP::Point3DC(0, 0), false), 0);
      const auto vertices = Build({&arc});
      EXPECT_EQ(vertices.back().z, 20);
      for (double a = 0; a < angle; a += angle / 97) {
        EXPECT_LT(DistanceToChords(vertices, radius * std::cos(a), radius * std::sin(a)), 0.0051) << radius << ' ' << a;
      }
    }
  }
  ASSERT_GE(arc.CreateCircle({5, 5, 1}, 0.009), 0);  // smaller than the tolerance allows to divide
  EXPECT_EQ(Build({&arc}).size(), 2u);
  ASSERT_GE(arc.CreateCircle({5, 5, 1}, 3), 0);
  const auto halves = Build({&arc}, true);
  ASSERT_EQ(halves.size(), 3u);
  EXPECT_NEAR(halves[0].bulge, -1, 1e-9);
  EXPECT_NEAR(halves[1].bulge, -1, 1e-9);
}

TEST(Vertices, OfAnAxisLieOnItsProfile) {
  GMP::Polyline3DC axis;  // two pieces of 60 m, over a crest that bends from 40 to 80
  axis.AddSegment(GMP::LineC({0, 0}, {60, 0}));
  axis.AddSegment(GMP::LineC({60, 10}, {120, 10}));
  GMP::Parabola2C crest;
  ASSERT_EQ(crest.Create({40, 404}, {80, 404}, 40 / -0.2), 0);
  axis.GetProfile()->AddSegment(GMP::LineC({0, 400}, {40, 404}));
  axis.GetProfile()->AddSegment(crest);
  axis.GetProfile()->AddSegment(GMP::LineC({80, 404}, {120, 400}));
  const auto parts = GetParts(axis, false);
  ASSERT_EQ(parts.size(), 2u);
  for (size_t i = 0; i < 2; ++i) {
    VertexListC list;
    ASSERT_TRUE(list.Build(nullptr, *parts[i]));
    EXPECT_GT(list.Get().size(), 4u);
    EXPECT_EQ(list.Get().front().x, i == 0 ? 0 : 60);
    EXPECT_EQ(list.Get().back().x, i == 0 ? 60 : 120);
    for (const auto& v : list.Get())
      EXPECT_NEAR(v.z, std::abs(v.x - 60) > 20 ? 406 - std::abs(v.x - 60) / 10 : 405 - std::pow(v.x - 60, 2) / 400,
                  1e-6);
  }
  EXPECT_EQ(GetParts(axis, false, false)[0]->GetSegmentCount(), 1);
}

TEST(Vertices, OfClosedFiguresAndSplines) {
  const GMP::Point3DC a(0, 0, 1), b(10, 0, 1), c(10, 10, 1);
  const GMP::LineC ab(a, b), bc(b, c), ca(c, a);
  EXPECT_EQ(Build({&ab, &bc}).size(), 3u);
  EXPECT_EQ(Build({&ab, &bc, &ca}).size(), 4u);
  GMP::Area2DC area;
  area.AddSegment(ab);
  area.AddSegment(bc);
  VertexListC list;
  ASSERT_TRUE(list.Build(nullptr, area));
  EXPECT_EQ(list.Get().size(), 4u);

  GMP::MultipointCurveC spline;
  spline.SetFromPoint(a);
  spline.SetToPoint(c);
  EXPECT_EQ(Build({&spline}).size(), 2u);
  spline.AddPoints(1, &b);
  const auto vertices = Build({&spline});
  EXPECT_GT(vertices.size(), 10u);
  EXPECT_LT(DistanceToChords(vertices, 10, 0), 1e-9);
  EXPECT_EQ(vertices.back().y, 10);
}

// Shapes that were stored as latitude and longitude stand where their points are.
TEST(Vertices, StandInTheGridOfTheJob) {
  SiteC site;
  GMP::Point3DC a(0.15, 0.82, 0), b(0.16, 0.82, 0);
  a.SetID(int(site.AddPoint(L"1", {100, 200, 50}).GetUniqueId()));
  b.SetID(int(site.AddPoint(L"2", {110, 210, 50}).GetUniqueId()));
  GMP::LineC line(a, b);
  line.SetSpatialReference(new GMP::GeographicCoordinateSystemC);
  GMP::Polyline3DC curve;
  curve.AddSegment(line);
  VertexListC list;
  ASSERT_TRUE(list.Build(site.job, curve));
  ASSERT_EQ(list.Get().size(), 2u);
  EXPECT_EQ(list.Get()[0].x, 200);
  EXPECT_EQ(list.Get()[1].y, 110);
}

class ConfigC : public BaseConfigModelC {
 public:
  ConfigC() : BaseConfigModelC(0, 1, 1) {}
};

TEST(Units, PackedDegreesCarryOver) {
  SiteC site;
  const Ptr<ConfigC> config = new ConfigC;
  for (int minute = 0; minute < 360 * 60; ++minute) {
    const double packed = config->ConvertAngUnit(minute / 60.0 * ZETA::PI / 180, UA_DegMinSec);
    EXPECT_NEAR(packed, minute / 60 + minute % 60 / 100.0, 1e-11);
  }
  EXPECT_NEAR(config->ConvertAngUnit(-1.5 * ZETA::PI / 180, UA_DegMinSec), -1.3, 1e-12);
  EXPECT_NEAR(config->ConvertAngUnit(ZETA::PI), 200, 1e-12);
}

TEST(Units, LengthsAsTheUserReadsThem) {
  SiteC site;
  GUI::ConfigC& user = *GUI::ConfigC::Instance();
  for (const auto& [unit, perMetre] : {std::pair(0, 1.0), {1, 1 / 0.3048}, {2, 1 / 0.3048}, {21, 1000.0}}) {
    user.SetDistanceUnit(unit);
    EXPECT_NEAR(ToDisplayLength(1), perMetre, 1e-9) << unit;
  }
}
}
