#include "Site.h"

namespace WZD {
namespace {
const PlaceS A{1040, 2030, 52}, B{980, 2060, 49}, C{950, 1980, 51}, D{1030, 1960, 53};

struct ResectionTest : testing::Test {
  ResectionTest() { site.Prepare(resection); }
  void Add(std::initializer_list<std::shared_ptr<ResectionTarget>> targets) {
    for (const auto& target : targets) resection.Targets()->Add(target);
  }
  const ResectionResults& Results() { return *resection.Results(); }
  const SDI::PositionC& Station() { return resection.GetSetupComputed().GetStationPosition(); }

  SiteS site;
  Resection resection;
};
}

TEST_F(ResectionTest, FindsTheStationByBothMethods) {
  Add({site.Sight(L"A", A), site.Sight(L"B", B), site.Sight(L"C", C)});
  for (bool helmert : {false, true}) {
    SCOPED_TRACE(helmert);
    resection.Calculate(helmert);
    ExpectAt(Station(), site.station);
    EXPECT_NEAR(resection.GetOrientationCorrection(), site.turn, 1e-6);
    EXPECT_EQ(Station().GetNumOfDimensions(), 3);
    EXPECT_EQ(Station().GetCoordinateClass(), SDI::PositionC::CC_Reference);
    EXPECT_EQ(Station().GetCoordinateSourcePos(), helmert ? 96 : 91);
    EXPECT_EQ(resection.GetSetupComputed().GetSetupMethod(), helmert ? 4 : 3);
    EXPECT_FALSE(resection.SelectSecondSolution());
    resection.Calculate();
    EXPECT_EQ(Results().IsHelmert(), helmert);
  }
}

TEST_F(ResectionTest, ComputesOnlyTheWantedComponents) {
  Add({site.Sight(L"A", A), site.Sight(L"B", B)});
  using R = Resection;
  struct CaseS {
    unsigned components;
    bool position, height, turns;
  };
  for (const CaseS& c : {CaseS{R::C_Position | R::C_Orientation, true, false, true},
                         {R::C_Position | R::C_Height, true, true, false},
                         {R::C_Height, false, true, false}}) {
    SCOPED_TRACE(c.components);
    resection.SetComponents(c.components);
    resection.Calculate(false);
    EXPECT_EQ(Results().IsPositionValid(), c.position);
    EXPECT_EQ(Results().IsHeightValid(), c.height);
    EXPECT_NEAR(resection.GetOrientationCorrection(), c.turns ? site.turn : 0, 1e-6);
    EXPECT_EQ(Station().GetNumOfDimensions(), (c.position ? 2 : 0) + (c.height ? 1 : 0));
  }

  SDI::TPSSetupDataC old = site.SetupOld();  // the orientation alone: one direction from the station in force
  old.GetStationPosition().SetCoordinates({site.station.north, site.station.east, site.station.height});
  resection.SetSetupOld(old);
  resection.SetComponents(R::C_Orientation);
  resection.Targets()->Get(1)->SetUsage(U_None);
  resection.Calculate(false);
  EXPECT_EQ(Results().GetPositionStatus(), ResectionResults::RS_Ok);
  EXPECT_FALSE(Results().IsPositionValid());
  EXPECT_NEAR(resection.GetOrientationCorrection(), site.turn, 1e-6);
}

// A wrong control point among twelve is named by its target, whatever other targets leave out.
TEST_F(ResectionTest, ResidualsBelongToTheirTargets) {
  for (int i = 0; i < 12; ++i) {
    const double angle = i * ZETA::PI / 6, distance = 40 + 3 * i;
    const PlaceS place{1000 + distance * std::sin(angle), 2000 + distance * std::cos(angle), 50 + i * 0.3};
    PlaceS given = place;
    if (i == 11) given.east += 0.08, given.height += 0.06;
    Add({site.Sight(L"P", place, given)});
  }
  resection.Targets()->Get(0)->SetUsage(U_None);
  resection.Targets()->Get(2)->SetUsage(U_Height);
  resection.Targets()->Get(3)->SetUsage(U_HzOnly);
  resection.Targets()->Get(4)->SetUsage(U_DistOnly);
  resection.Calculate(false);
  EXPECT_EQ(Results().GetPositionObservationCount(), 10);
  EXPECT_EQ(Results().GetHeightObservationCount(), 9);
  for (size_t i = 0; i < 12; ++i) {
    SCOPED_TRACE(i);
    const auto& r = Results().GetResiduals(i);
    EXPECT_EQ(r.outlier, i == 11);
    EXPECT_EQ(r.heightOutlier, i == 11);
    EXPECT_EQ(std::isnan(r.direction), i == 0 || i == 2 || i == 4);
    EXPECT_EQ(std::isnan(r.distance), i == 0 || i == 2 || i == 3);
    EXPECT_EQ(std::isnan(r.height), i == 0 || i == 3 || i == 4);
    EXPECT_EQ(std::isnan(r.east), i == 0 || (i >= 2 && i <= 4));
  }
  const auto& moved = Results().GetResiduals(11);  // seen west of its given place and below it, all told the same way
  const double azimuth = 11 * ZETA::PI / 6, aside = moved.direction * (40 + 3 * 11);
  EXPECT_NEAR(moved.east, -0.08, 0.03);
  EXPECT_NEAR(moved.height, -0.06, 0.03);
  EXPECT_NEAR(moved.distance * std::sin(azimuth) + aside * std::cos(azimuth), moved.east, 0.001);
  EXPECT_TRUE(Results().HasOrientationWarnings() && Results().HasPositionWarnings() && Results().HasHeightWarnings());
  EXPECT_TRUE(std::isnan(Results().GetResiduals(12).east));
  resection.Calculate(true);
  EXPECT_TRUE(std::isnan(Results().GetResiduals(3).direction)) << "a Helmert transformation does without it";
  EXPECT_EQ(Results().GetPositionObservationCount(), 8);
}

// Of two whole targets nobody knows which one lies off, whatever single directions there are.
TEST_F(ResectionTest, RobustWeightsNeedThreeWholeTargets) {
  const auto c = site.Sight(L"C", C, {C.east + 0.05, C.north, C.height}), d = site.Sight(L"D", D);
  Add({site.Sight(L"A", A), c, site.Sight(L"B", B), d});
  for (const auto& [usage, isDamped] : {std::pair{U_HzOnly, false}, {U_Both, true}}) {
    resection.Targets()->Get(2)->SetUsage(usage);
    d->SetUsage(U_HzOnly);
    resection.SetRobustWeighting(false);
    resection.Calculate(false);
    const double before = Station().GetOrd2();
    resection.SetRobustWeighting(true);
    resection.Calculate(false);
    EXPECT_EQ(std::abs(Station().GetOrd2() - before) > 1e-4, isDamped);
  }
}

TEST_F(ResectionTest, TheChosenSolutionStaysChosen) {
  const auto b = site.Sight(L"B", {1030, 2050, 49});  // nearer to A than the station is: the triangle closes twice
  Add({site.Sight(L"A", A), b});
  b->SetUsage(U_HzOnly);
  resection.Calculate(false);
  ASSERT_TRUE(Results().FoundTwoSolutions());
  EXPECT_FALSE(resection.IsSecondSolutionSelected());
  ASSERT_TRUE(resection.SelectSecondSolution());
  const SDI::PositionC second = Station();
  EXPECT_EQ(second, *Results().Station2());
  EXPECT_EQ(second.GetNumOfDimensions(), 3);

  b->SetUsage(U_None);
  resection.Calculate();
  EXPECT_EQ(Results().GetPositionStatus(), ResectionResults::RS_NotComputable);
  EXPECT_FALSE(resection.SelectFirstSolution());
  b->SetUsage(U_HzOnly);
  resection.Calculate();
  EXPECT_TRUE(resection.IsSecondSolutionSelected());
  ExpectAt(Station(), {second.GetOrd2(), second.GetOrd1(), second.GetOrd3()});
  EXPECT_TRUE(resection.SelectFirstSolution());
  EXPECT_EQ(Station(), *Results().Station1());
}

TEST_F(ResectionTest, InstrumentHeightAndScale) {
  Add({site.Sight(L"A", A), site.Sight(L"B", B), site.Sight(L"C", C), site.Sight(L"D", D)});
  for (double height : {1.75, 1.2, 1.2, 1.9}) resection.SetInstrumentHeight(height);
  resection.Calculate(false);
  EXPECT_NEAR(Station().GetOrd3(), site.station.height - 0.3, 1e-4);  // a higher instrument over a lower mark
  resection.SetInstrumentHeight(site.instrumentHeight);
  resection.SetCalculateScale(true);
  resection.Targets()->ScaleDistances(1 / 1.00005);
  resection.Calculate(false);
  ExpectAt(Station(), site.station);
  EXPECT_NEAR(Results().GetScale(), 1.00005, 1e-8);
  EXPECT_TRUE(Results().IsScaleValid());
}

TEST_F(ResectionTest, OffersWhatControlPointAndMeasurementHave) {
  const auto full = site.Sight(L"A", A), flat = site.Sight(L"A", {1040, 2030, std::nan("")});
  EXPECT_EQ(full->GetPossibleUsages(ResectionTarget::PT_Lone),
            (std::vector<unsigned>{U_Both, U_Position, U_Height, U_None}));
  EXPECT_EQ(flat->GetPossibleUsages(ResectionTarget::PT_All),
            (std::vector<unsigned>{U_Position, U_DistOnly, U_HzOnly, U_None}));
  SDI::TPSMeasDataC pointing = full->GetMeasurement();
  pointing.SetValidFlags(SDI::TPSMeasDataC::V_HzAngle);
  full->SetObservation(pointing, {});
  EXPECT_EQ(full->GetPossibleUsages(ResectionTarget::PT_Lone), (std::vector<unsigned>{U_HzOnly, U_None}));
  EXPECT_EQ(full->GetPossibleUsages(ResectionTarget::PT_None), std::vector<unsigned>{U_None});
}

TEST_F(ResectionTest, TargetsAreToldApartByObject) {
  const auto first = site.Sight(L"1", A), second = site.Sight(L"1", B);
  Add({first, second});
  EXPECT_EQ(resection.Targets()->Find(L"1"), first);
  EXPECT_TRUE(resection.Targets()->Remove(second.get()));
  EXPECT_FALSE(resection.Targets()->Remove(second.get()));
  EXPECT_EQ(resection.Targets()->Count(), 1u);
  EXPECT_EQ(resection.Targets()->CreateIterator()->GetElementStr(), L"1");
  EXPECT_EQ(resection.Targets()->Find(L"2"), nullptr);
}
}
