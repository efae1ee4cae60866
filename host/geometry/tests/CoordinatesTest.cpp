#include <gtest/gtest.h>

#include <fstream>
#include <thread>

#include "base/Log.h"
#include "base/TestHost.h"
#include "geometry/Cvt.h"
#include "geometry/Mat.h"

namespace {
using namespace CVT;
using SDI::CrsC, SDI::PositionC;
constexpr double RAD = std::numbers::pi / 180, SECOND = RAD / 3600;
const EllipsoidC BESSEL{L"Bessel 1841", 6377397.155, 1 / 299.1528128},
    CLARKE{L"Clarke 1866", 6378206.4, 1 / 294.9786982};

double Angle(int degrees, int minutes, double seconds) { return (degrees + minutes / 60.0 + seconds / 3600) * RAD; }
PositionC Wgs84(double lat, double lon, double height = SDI::NO_HEIGHT) {
  PositionC p;
  p.GetCRS() = CrsC(CrsC::CS_Geodetic, CrsC::GD_WGS84, height == SDI::NO_HEIGHT ? 0 : 1);
  p.SetCoordinates({lat, lon, height});
  return p;
}
CoordSystemDefC System(int projection, std::vector<double> values, std::optional<EllipsoidC> ellipsoid = {}) {
  CoordSystemDefC d;
  d.kind = CoordSystemDefC::CST_Classic;
  d.projection = {L"", projection, std::move(values)};
  d.ellipsoid = ellipsoid;
  return d;
}
int ErrorOf(const CoordSystemDefC& d, PositionC p) {
  ConverterC converter;
  converter.SetDefinition(d);
  try {
    converter.ToLocalGrid(p);
  } catch (const ErrorC& error) {
    return error.GetErrorCode();
  }
  return 0;
}

TEST(Converter, LeavesLocalPositionsAndNeedsASystemForOthers) {
  auto local = PositionC::InGrid(2000.1, 1000.2, 50.3);
  const PositionC before = local;
  ConverterC().ToLocalGrid(local);
  EXPECT_TRUE(local == before);
  EXPECT_EQ(ErrorOf({}, Wgs84(0.8, 0.2, 100)), 12);
  PositionC place = Wgs84(0, 90 * RAD, 100);
  ConverterC().ToWgs84Cartesian(place);
  EXPECT_NEAR(place.GetOrd2(), 6378237, 1e-6);
  PositionC out;
  EXPECT_FALSE(TryToLocalGrid(Wgs84(0.8, 0.2, 100), out));
  EXPECT_EQ(ErrorC::ToMessageNumber(12), 5511);
  EXPECT_EQ(ErrorC::ToMessageNumber(99), 5508);
  double azimuth, zenith, slope, horizontal, height;
  EXPECT_EQ(MAT::Inverse(azimuth, zenith, slope, horizontal, height, local, Wgs84(0.8, 0.2)), MAT::MAT_NoCoordSystem);
  ErrorC(61, "outside").Report();
  EXPECT_NE(LOG::Tail("CVT").back().find("CvtError: 61 - outside"), std::string::npos);
}

// Worked examples of the projection formulas as published with their parameters
TEST(Converter, ProjectsAsPublished) {
  struct CaseS {
    const char* name;
    CoordSystemDefC system;
    double lat, lon, east, north;
  };
  const double foot = 0.30480060960121924;
  const CaseS cases[] = {
      {"transverse Mercator",
       System(1, {400000, -100000, -2 * RAD, 49 * RAD, 0, 0.9996012717}, EllipsoidC{L"", 6377563.396, 1 / 299.32496}),
       50.5 * RAD, 0.5 * RAD, 577274.99, 69740.50},
      {"Lambert, one parallel", System(3, {250000, 150000, -77 * RAD, 18 * RAD, 1, 18 * RAD}, CLARKE),
       Angle(17, 55, 55.80), -Angle(76, 56, 37.26), 255966.58, 142493.51},
      {"Lambert, two parallels",
       System(8, {2000000 * foot, 0, -99 * RAD, Angle(27, 50, 0), Angle(28, 23, 0), Angle(30, 17, 0)}, CLARKE),
       28.5 * RAD, -96 * RAD, 2963503.91 * foot, 254759.80 * foot},
      {"Cassini",
       System(6, {430000, 325000, -Angle(61, 20, 0), Angle(10, 26, 30)},
              EllipsoidC{L"", 31706587.88, 1 / 294.2606763692654}),
       10 * RAD, -62 * RAD, 66644.94, 82536.22},
      {"polar stereographic", System(9, {2000000, 2000000, 0, 90 * RAD, 0.994}), 73 * RAD, 44 * RAD, 3320416.75,
       632668.43},
      {"Dutch", System(4, {6}, BESSEL), 53 * RAD, 6 * RAD, 196105.283, 557057.739},
      {"double stereographic",
       System(11, {155000, 463000, Angle(5, 23, 15.5), Angle(52, 9, 22.178), 0.9999079}, BESSEL), 53 * RAD, 6 * RAD,
       196105.283, 557057.739},
      {"rectified skew",
       System(10, {0, 0, 115 * RAD, 4 * RAD, Angle(53, 7, 48.3685), 0, 0.99984, 1},
              EllipsoidC{L"", 6377298.556, 1 / 300.8017}),
       Angle(5, 23, 14.1129), Angle(115, 48, 19.8196), 679245.73, 596562.78},
      {"Krovak", System(4, {12}, BESSEL), Angle(50, 12, 32.442), Angle(16, 50, 59.179), -568991.00, -1050538.63}};
  for (const CaseS& c : cases) {
    SCOPED_TRACE(c.name);
    ConverterC converter;
    converter.SetDefinition(c.system);
    PositionC p = Wgs84(c.lat, c.lon);
    p.GetCRS().SetDatumKind(CrsC::GD_Local);
    converter.ToLocalGrid(p);
    EXPECT_NEAR(p.GetOrd2(), c.east, 0.01);
    EXPECT_NEAR(p.GetOrd1(), c.north, 0.01);
    converter.ToLocalGeodetic(p);
    EXPECT_NEAR(p.GetOrd1(), c.lat, 1e-11);  // 0.1 mm
    EXPECT_NEAR(p.GetOrd2(), c.lon, 1e-11);
    EXPECT_EQ(p.GetNumOfDimensions(), 2);
  }
}

TEST(Converter, LeadsBackFromEveryOtherGrid) {
  const std::vector<double> oblique = {100, 200, 8 * RAD, 47 * RAD, 30 * RAD, 1, 0.9999, 0};
  struct CaseS {
    CoordSystemDefC system;
    double lat, lon;
  };
  const CaseS cases[] = {{System(2, {1, 60}), -41, 175},    {System(5, oblique), 47.5, 9},
                         {System(10, oblique), 47.5, 9},    {System(7, {0, 0, 110 * RAD}), -3, 120},
                         {System(4, {1}, BESSEL), 46.5, 9}, {System(4, {2}), -41.3, 174.75},
                         {System(4, {3}), 4, 102},          {System(4, {4}), 47, 19},
                         {System(4, {7}), 61, 26},          {System(4, {8}, BESSEL), 46.5, 9},
                         {System(4, {13}), 45, 26},         {System(4, {17}, BESSEL), 49, 17}};
  for (const CaseS& c : cases) {
    SCOPED_TRACE(Describe(c.system));
    ConverterC converter;
    converter.SetDefinition(c.system);
    PositionC p = Wgs84(c.lat * RAD, c.lon * RAD, 123);
    converter.ToLocalGrid(p);
    EXPECT_GT(std::hypot(p.GetOrd1(), p.GetOrd2()), 1000);
    converter.ToWgs84Geodetic(p);
    EXPECT_NEAR(p.GetOrd1(), c.lat * RAD, 1.5e-11);  // 0.1 mm
    EXPECT_NEAR(p.GetOrd2(), c.lon * RAD, 1.5e-11);
    EXPECT_NEAR(p.GetOrd3(), 123, 1e-4);
  }
}

TEST(Converter, ChangesTheDatumAndTheHeight) {
  CoordSystemDefC swiss = System(
      4, {1}, BESSEL);  // shifts of the national survey; the control point near Locarno, published to 0.01 seconds
  swiss.datum = {L"CH1903", 1, {1, 1, 0, 0, 0, 0, 0, 0, -674.374, -15.056, -405.346, 1}, {}};
  ConverterC converter;
  converter.SetDefinition(swiss);
  PositionC p = Wgs84(Angle(46, 2, 38.87), Angle(8, 43, 49.79), 650.60);
  SDI::QualityC quality;
  quality.SetCovariance({4e-4, 0, 0, 1e-4, 0, 9e-4}, 7);
  p.SetQuality(quality);
  converter.ToLocalGrid(p);
  EXPECT_NEAR(p.GetOrd1(), 100000, 0.3);
  EXPECT_NEAR(p.GetOrd2(), 700000, 0.3);
  EXPECT_NEAR(p.GetOrd3(), 600, 0.1);
  double cq;
  EXPECT_TRUE(p.GetQuality().GetCQ(2, cq));
  EXPECT_NEAR(cq, std::sqrt(5e-4), 1e-12);  // turned, not scaled
  converter.ToWgs84Cartesian(p);
  converter.ToWgs84Geodetic(p);
  EXPECT_NEAR(p.GetOrd1(), Angle(46, 2, 38.87), 1e-11);
  EXPECT_NEAR(p.GetOrd2(), Angle(8, 43, 49.79), 1e-11);
  EXPECT_NEAR(p.GetOrd3(), 650.60, 1e-4);
  EXPECT_NEAR(p.GetQuality().GetCovariance()[0], 4e-4, 1e-12);

  CoordSystemDefC german =
      System(1, {4500000, 0, 12 * RAD, 0, 0, 1}, BESSEL);  // all seven parameters; numbers of the tool cct
  german.datum = {L"DHDN",
                  1,
                  {1, 1, -0.202 * SECOND, -0.045 * SECOND, 2.455 * SECOND, 0, 0, 0, -598.1, -73.7, -418.2, 1 - 6.7e-6},
                  {}};
  converter.SetDefinition(german);
  p = Wgs84(48 * RAD, 11 * RAD, 500);
  converter.ToLocalGrid(p);
  EXPECT_NEAR(p.GetOrd2(), 4425482.81256, 1e-4);
  EXPECT_NEAR(p.GetOrd1(), 5318468.97327, 1e-4);
  EXPECT_NEAR(p.GetOrd3(), 447.47424, 1e-4);

  german.geoid = {L"EGM96", "egm96_15.gtx", 2, 0};
  converter.SetDefinition(german);
  p = Wgs84(48 * RAD, 11 * RAD, 500);
  converter.ToLocalGrid(p);
  EXPECT_NEAR(p.GetOrd3(), 500 - 45.95640, 1e-4);
  std::thread([&] {  // a worker has a context of its own
    PositionC same = Wgs84(48 * RAD, 11 * RAD, 500);
    converter.ToLocalGrid(same);
    EXPECT_TRUE(same == p);
  })
      .join();
  EXPECT_TRUE(converter.ToEllipsoidal(p));
  EXPECT_NEAR(p.GetOrd3(), 447.47424, 1e-4);
  EXPECT_TRUE(converter.ToOrthometric(p));
  converter.ToWgs84Geodetic(p);
  EXPECT_NEAR(p.GetOrd3(), 500, 1e-4);
  EXPECT_NEAR(p.GetOrd1(), 48 * RAD, 1e-11);
}

TEST(Converter, AGeoidOfADeviceIsFoundByItsNameAlone) {
  const BSS::TestHostC host;
  const auto folder = host.Root() / "Local" / "Geoid";
  std::filesystem::create_directories(folder);
  std::filesystem::copy_file(FindGridFile("egm96_15.gtx"), folder / "site.gtx");
  CoordSystemDefC system = System(2, {0, 32});
  system.geoid = {L"Site", "from/another/place/site.gtx", 2, 0};
  ConverterC converter;
  converter.SetDefinition(system);
  PositionC p = Wgs84(48 * RAD, 11 * RAD, 500);
  converter.ToLocalGrid(p);
  EXPECT_NEAR(p.GetOrd3(), 500 - 45.95640, 1e-4);
  EXPECT_EQ(FindGridFile("missing.gtx"), "");

  const auto onCard = host.Root() / "SD" / "Geoid" / "site.gtx", ofCard = onCard.parent_path() / "card.gtx";
  std::filesystem::create_directories(onCard.parent_path());
  for (const auto& file : {onCard, ofCard}) std::filesystem::copy_file(folder / "site.gtx", file);
  EXPECT_EQ(FindGridFile("card.gtx"), ofCard);
  EXPECT_EQ(FindGridFile("site.gtx"), folder / "site.gtx");
  EXPECT_EQ(FindGridFile(host.Root() / "SD" / "site.gtx"), onCard) << "that of the job's device comes first";
}

TEST(Converter, UsesShiftGridsAndNeverGoesOnWithoutThem) {
  const BSS::TestHostC host;
  CoordSystemDefC german = System(1, {4500000, 0, 12 * RAD, 0, 0, 1}, BESSEL);
  german.gridShift = {L"BETA2007", "BETA2007.gsb", 2, 0};
  ConverterC converter;
  converter.SetDefinition(german);
  PositionC p = Wgs84(48 * RAD, 11 * RAD);
  converter.ToLocalGrid(p);
  EXPECT_NEAR(p.GetOrd2(), 4425482.0264, 1e-3);  // of the tool cs2cs
  EXPECT_NEAR(p.GetOrd1(), 5318468.5550, 1e-3);
  converter.ToWgs84Geodetic(p);
  EXPECT_NEAR(p.GetOrd1(), 48 * RAD, 1e-11);

  EXPECT_EQ(ErrorOf(german, Wgs84(40 * RAD, 0)), 71);
  for (const char* file : {"missing.gsb", "@missing.gsb", "null", "", "BETA2007.gsb,null", "/etc/hostname"}) {
    german.gridShift->file = file;
    EXPECT_EQ(ErrorOf(german, Wgs84(48 * RAD, 11 * RAD)), 70) << file;
  }
  const auto geoids = host.Root() / "Local" / "Geoid", flat = geoids / "flat.gsb";  // its head leaves room for one row
  std::filesystem::create_directories(geoids);
  std::filesystem::copy_file(FindGridFile("BETA2007.gsb"), flat);
  for (const auto& [at, byte] : {std::pair(0x13F, '\x50'), {0x158, '\x3E'}, {0x159, '\0'}})
    std::fstream(flat, std::ios::in | std::ios::out | std::ios::binary).seekp(at).put(byte);
  german.gridShift->file = "flat.gsb";
  EXPECT_EQ(ErrorOf(german, Wgs84(48 * RAD, 11 * RAD)), 70);
  german.gridShift.reset();
  german.geoid = {L"", "missing.gtx", 2, 0};
  EXPECT_EQ(ErrorOf(german, Wgs84(48 * RAD, 11 * RAD, 5)), 60);
  const auto wide = geoids / "wide.gtx";  // its head announces 1.5 thousand million columns
  std::filesystem::copy_file(FindGridFile("egm96_15.gtx"), wide);
  std::fstream(wide, std::ios::in | std::ios::out | std::ios::binary).seekp(36).put('\x5c');
  german.geoid->file = "wide.gtx";
  EXPECT_EQ(ErrorOf(german, Wgs84(48 * RAD, 11 * RAD, 5)), 60);
  PositionC height;
  height.GetCRS() = CrsC(CrsC::CS_Vertical, CrsC::GD_WGS84, CrsC::HK_Ellipsoidal);
  height.SetCoordinates({0, 0, 100});
  EXPECT_EQ(ErrorOf(System(2, {0, 32}), height), 0);
  EXPECT_EQ(ErrorOf(System(2, {0, 32}, BESSEL), height), 12);  // needs a place
  EXPECT_EQ(ErrorOf(System(4, {9}), Wgs84(56 * RAD, 10 * RAD)), 40);
  EXPECT_EQ(ErrorOf(System(12, {}), Wgs84(56 * RAD, 10 * RAD)), 40);
  EXPECT_EQ(ErrorOf(System(1, {0, 0}), Wgs84(56 * RAD, 10 * RAD)), 11);
  EXPECT_EQ(ErrorOf(System(2, {0, 32}), Wgs84(0, 99 * RAD)), 21);
}

TEST(Converter, GroundSystemsAndLocalisations) {
  CoordSystemDefC d = System(2, {0, 32});
  ConverterC converter;
  converter.SetDefinition(d);
  PositionC grid = Wgs84(48 * RAD, 9 * RAD, 500);
  converter.ToLocalGrid(grid);
  EXPECT_NEAR(grid.GetOrd2(), 500000, 1e-6);
  EXPECT_NEAR(converter.GetPointScale(grid.GetOrd1(), grid.GetOrd2()), 0.9996, 1e-9);

  // first the factor on the grid coordinates, then the shifts; the height plane takes the place before it
  d.local = {L"", 5, {1}, {{L"", 2, {1, 0, 0, 0, 100, -200, 1.0005}, {}}, {L"", 4, {-2, 1e-5, 0, 500000, 0, 1}, {}}}};
  converter.SetDefinition(d);
  PositionC ground = Wgs84(48 * RAD, 9 * RAD, 500);
  converter.ToLocalGrid(ground);
  EXPECT_NEAR(ground.GetOrd2(), 500000 * 1.0005 + 100, 1e-5);
  EXPECT_NEAR(ground.GetOrd1(), grid.GetOrd1() * 1.0005 - 200, 1e-5);
  EXPECT_NEAR(ground.GetOrd3(), 498, 1e-5);
  converter.ToWgs84Geodetic(ground);
  EXPECT_NEAR(ground.GetOrd1(), 48 * RAD, 1e-11);
  EXPECT_NEAR(ground.GetOrd3(), 500, 1e-4);

  d.local = {L"", 3, {10, 1.1, 0.2, 20, -0.3, 0.9, 500000, 5300000}, {}};
  converter.SetDefinition(d);
  PositionC affine = Wgs84(48 * RAD, 9.1 * RAD);
  converter.ToLocalGrid(affine);
  converter.ToWgs84Geodetic(affine);
  EXPECT_NEAR(affine.GetOrd2(), 9.1 * RAD, 1e-11);
  d.local = {L"", 6, {}, {}};
  EXPECT_EQ(ErrorOf(d, Wgs84(48 * RAD, 9 * RAD)), 50);

  CoordSystemDefC oneStep;  // no projection: one at the origin of the transformation
  oneStep.kind = CoordSystemDefC::CST_OneStep;
  oneStep.local = {L"", 2, {1, 0, 9 * RAD, 48 * RAD, 1000, 2000, 1}, {}};
  converter.SetDefinition(oneStep);
  PositionC origin = Wgs84(48 * RAD, 9 * RAD);
  converter.ToLocalGrid(origin);
  EXPECT_NEAR(origin.GetOrd2(), 1000, 1e-6);
  EXPECT_NEAR(origin.GetOrd1(), 2000, 1e-6);
}

TEST(Converter, GroundDistancesAndConvergence) {
  SetActiveDefinition(std::make_shared<CoordSystemDefC>(System(2, {0, 32})));
  PositionC from = Wgs84(48 * RAD, 9 * RAD, 1000), to;
  ConverterC().ToLocalGrid(from);
  ASSERT_EQ(MAT::PolarPoint(to, from, 1000, std::numbers::pi / 2, true, 200, MAT::DK_Ground), MAT::MAT_3DSolution);
  const double radius = 6378137 * std::sqrt(1 - 0.00669438) / (1 - 0.00669438 * std::pow(std::sin(48 * RAD), 2));
  EXPECT_NEAR(to.GetOrd2() - from.GetOrd2(), 1000 * 0.9996 * radius / (radius + 1100), 1e-4);
  double azimuth, zenith, slope, horizontal, height, gamma;
  EXPECT_EQ(MAT::Inverse(azimuth, zenith, slope, horizontal, height, from, to, MAT::DK_Ground), MAT::MAT_3DSolution);
  EXPECT_NEAR(horizontal, 1000, 1e-6);
  PositionC east = Wgs84(48 * RAD, 11 * RAD);
  ASSERT_TRUE(MAT::MeridianConvergence(east, gamma));
  EXPECT_NEAR(gamma, 2 * RAD * std::sin(48 * RAD),
              2e-5);  // first term of the series; positive east of the central meridian
  SetActiveDefinition(nullptr);
  EXPECT_FALSE(MAT::MeridianConvergence(from, gamma));
}
}
