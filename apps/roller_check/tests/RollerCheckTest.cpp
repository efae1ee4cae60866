#include <gtest/gtest.h>

#include "job/Filters.h"
#include "job/Measurement.h"
#include "map/RLK_Map.h"
#include "map/ScriptMap.h"
#include "measure/Sim.h"
#include "model/RLK_Records.h"

namespace {
using namespace RLK;

LayerC MakeLayer(std::initializer_list<double> heights) {  // one place, a measurement for each level
  LayerC layer{.name = L"fill"};
  layer.families.push_back({});
  layer.families[0].uniqueId = 1;
  int level = 0;
  for (const double height : heights)
    layer.families[0].AddPoint({.m_nLevelIndex = level++, .m_oPosition = {100, 200, height}});
  layer.levels.resize(heights.size() + 1);
  return layer;
}

TEST(RollerCheck, ComputesTheSettlement) {
  GUI::ScriptC script;
  const LayerC second = MakeLayer({10.05}), third = MakeLayer({10, 9.95}), still = MakeLayer({10, 10});
  SettlementC s = SetoutMethodC::Compute(1, &second.families[0], {100, 200, 10}, true);
  EXPECT_NEAR(s.heightDiff, 0.05, 1e-9);
  EXPECT_EQ(s.ratio, 100);
  s = SetoutMethodC::Compute(2, &third.families[0], {100, 200, 9.94}, true);
  EXPECT_NEAR(s.heightDiff, 0.01, 1e-9);
  EXPECT_NEAR(s.ratio, 100.0 / 6, 1e-6);
  EXPECT_EQ(SetoutMethodC::Compute(2, &still.families[0], {100, 200, 10.0005}, true).ratio, 0);
  EXPECT_TRUE(GMP::IsNAN(SetoutMethodC::Compute(2, &third.families[0], {100, 200}, true).ratio));

  EXPECT_EQ(GetShownRatio({0.05, 100}), 100);
  EXPECT_TRUE(GMP::IsNAN(GetShownRatio({0, 100})));  // of nothing
  EXPECT_EQ(GetShownRatio({0, 0}), 0);

  const Ptr<ConfigModelC> config = new ConfigModelC;
  const SetoutMethodC setout(*config);
  for (const auto& [ratio, again] : {std::pair(10.0, false), {10.0001, true}, {-1.5, true}, {-0.5, false}})
    EXPECT_EQ(setout.IsLevelOutOfTolerance({{0, ratio}}), again) << ratio;
  LayerC layer = second;
  EXPECT_TRUE(setout.FindNearestPointFamily(layer, {100.99, 200, 0}));
  EXPECT_FALSE(setout.FindNearestPointFamily(layer, {101, 200, 0}));  // on the limit
}

struct SiteC : SIM::SiteC {
  SiteC() : SIM::SiteC("fill", {"prism P1 1000 2020 50.100", "prism P2 1010 2020 50.200"}) {}
  void Lower(const char* p1, const char* p2) {
    sim(std::string("move P1 1000.1 2020 ") + p1);
    sim(std::string("move P2 1010 2020.1 ") + p2);
  }
  void Measure(const char* prism) {
    sim(std::string("aim ") + prism);
    s.F(1);
  }
  void MeasureFirstPass() {
    s.Start(15039);
    s.F(1);  // a new layer
    s.F(1);  // of the proposed name
    Measure("P1");
    Measure("P2");
  }
  // The roller has been there.
  void BeginSecondPass() {
    s.F(5);
    s.Answer(4);
    Lower("50.050", "50.150");
  }
  std::vector<LayerC> Load() const { return LoadLayers(*job); }
};

TEST(RollerCheck, MeasuresPassesUntilTheLayerIsCompacted) {
  SiteC site;
  site.MeasureFirstPass();
  ASSERT_EQ(site.Load().size(), 1u);  // there from the first point on
  EXPECT_EQ(site.Load()[0].families.size(), 2u);
  site.BeginSecondPass();
  site.Measure("P2");  // any order
  site.Measure("P1");
  site.s.Answer(2);  // one more pass
  site.Lower("50.048", "50.148");
  site.Measure("P1");
  site.Measure("P1");
  site.s.Answer(4);  // again: replaced
  site.Measure("P2");
  site.s.Answer(2);  // compacted
  site.s.F(1);
  site.s.Back();
  site.s.Finish();

  const auto layers = site.Load();
  ASSERT_EQ(layers.size(), 1u);
  ASSERT_EQ(layers[0].levels.size(), 3u);
  EXPECT_NEAR(layers[0].levels[1].mean.heightDiff, 0.05, 2e-4);
  EXPECT_NEAR(layers[0].levels[2].mean.heightDiff, 0.002, 2e-4);
  EXPECT_NEAR(layers[0].levels[2].mean.ratio, 100 * 0.002 / 0.052, 0.5);
  for (const PointFamilyC& family : layers[0].families) EXPECT_EQ(family.points.size(), 3u);
  EXPECT_EQ(ODM::DbTPSMeasurementExtentC(*site.job).Count(), 7u);
}

TEST(RollerCheck, APassThatMovedNothingHasNoShare) {
  SiteC site;
  site.MeasureFirstPass();
  site.s.F(5);
  site.s.Answer(4);
  site.Measure("P1");
  site.Measure("P2");
  EXPECT_NE(site.s.Messages().back().text.Find(L"did not settle"), -1) << site.s.Dump();
  site.s.Answer(2);
  site.s.Back();
  site.s.Back();
  site.s.Finish();

  // Each result names the measurement of its point.
  ODM::DbGenericResultNameFilterC named("CompactionPoint", 2);
  const ODM::DbGenericResultFilterListC filters{&named};
  int count = 0;
  for (const auto& record : ODM::DbGenericResultExtentC(*site.job).Select(&filters)) {
    ODM::DbVariantC measurement;
    ASSERT_TRUE(record->GetField("#MeasReference", measurement));
    const auto sight = site.job->Get<ODM::DbTPSMeasurementC>(uint32_t(measurement.GetULong()));
    EXPECT_TRUE(sight.IsValid() && sight->GetResultTechPoint() == record->GetTechnicalPoint());
    ++count;
  }
  EXPECT_EQ(count, 4);
}

TEST(RollerCheck, GoesOnWithAStoredLayer) {
  SiteC site;
  site.MeasureFirstPass();
  site.s.Back();
  site.s.Back();
  site.s.Start(15039);
  site.s.Do("tick 2");
  site.s.F(1);
  site.s.F(1);
  site.BeginSecondPass();
  site.sim("move P1 1005 2050 50");
  site.Measure("P1");  // where no point lies
  site.s.Answer(2);
  site.Measure("P2");
  site.s.Back();
  site.s.Back();
  site.s.Finish();
  EXPECT_EQ(site.Load()[0].CountPointFamiliesAtLevel(1), 1u);
}

TEST(RollerCheck, ACorrectedHeightCountsInTheStoredMeanOfItsPass) {
  SiteC site;
  site.MeasureFirstPass();
  site.BeginSecondPass();
  site.Measure("P1");
  site.Measure("P2");
  site.s.Answer(2);  // the next pass begins
  for (const char* line : {"command 600", "row \"2\"", "f3", "type \"Reflector height\" \"0.01\"", "f1", "back"})
    site.s.Do(line);
  site.Measure("P1");
  site.s.Back();
  site.s.Back();
  site.s.Finish();
  int count = 0;
  for (const auto& record : ODM::DbApplicationExtentC(*site.job).Select()) {
    if (record->GetName() != L"RollerCheckResults") continue;
    ApplicationResultsAccessorC fields;
    ODM::DbVariantC mean;
    ASSERT_TRUE(fields.AttachResults(record, false) && fields.ReadValue("LevelHDiff_1", mean));
    EXPECT_NEAR(mean.GetReal(), 0.055, 2e-4);
    ++count;
  }
  EXPECT_EQ(count, 1);
}

TEST(RollerCheck, ALineJoinsThePointsOfItsPass) {
  SiteC site;
  for (const char* line : {"file Local/Codes/QuickCodes.txt 11 EDGE", "file codes.txt code EDGE kind=4",
                           "fill codes.txt", "sim prism P3 1010 2030 50.200", "sim move P2 1010.8 2020 50.200"})
    site.s.Do(line);
  site.s.Start(15039);
  site.s.F(1);
  site.s.F(1);
  site.s.Do("key 1");
  site.s.Do("key 1");
  site.Measure("P1");
  site.Measure("P2");
  site.sim("move P2 1010 2020 50.200");
  site.Measure("P2");  // it was off: replaced
  site.s.Answer(4);
  site.Measure("P3");
  site.BeginSecondPass();
  site.Measure("P1");
  site.s.Back();
  site.s.F(1);
  site.s.F(1);
  site.Measure("P3");  // of another layer
  site.s.Back();
  site.s.Back();
  site.s.Finish();
  const auto edge = site.job->FindFeature(L"EDGE 1", 1u << ODM::DbFeatureC::FK_Line3D);
  ASSERT_TRUE(edge.IsValid());
  EXPECT_NEAR(dynamic_cast<const GMP::CurveC&>(*edge->GetGeometry()).GetLength(), 20, 0.01);
}

TEST(RollerCheck, DeletesThePointThatWasPressed) {
  SiteC site;
  site.MeasureFirstPass();
  site.BeginSecondPass();
  site.Measure("P2");
  site.s.Tab(3);
  GSV::ScriptMapC map(site.s);
  EXPECT_TRUE(site.job->FindTechnicalPoint(L"2", SDI::PositionC::CCF_Averaged).IsNull()) << "the passes differ";
  map.TapAt(1000, 2020);  // selected, but the menu belongs to another one
  map.Menu(L"2");
  map.Choose(770);
  site.s.Answer(4);
  auto layers = site.Load();
  EXPECT_EQ(layers[0].CountPointFamiliesAtLevel(1), 0u);
  EXPECT_EQ(layers[0].CountPointFamiliesAtLevel(0), 2u);
  const auto offered = map.Menu(L"1");  // of this pass there is no point
  EXPECT_EQ(std::count(offered.begin(), offered.end(), 770), 0);
  site.s.Back();
  site.s.Back();
  site.s.Finish();
}

TEST(RollerCheck, ANewLayerIsTheOneThatIsMeasured) {
  SiteC site;
  site.s.Start(15039);
  for (const char* name : {"one", "two"}) {
    site.s.F(1);
    site.s.Do(std::string("type 1 \"") + name + '"');
    site.s.F(1);
    site.s.Back();
  }
  site.s.Do("tick 2");
  site.s.F(1);
  site.s.Do("row \"one\"");
  site.s.F(2);
  site.s.Do("type 1 \"\"");
  site.s.F(1);  // without a name nothing begins
  site.s.Do("type 1 \"three\"");
  site.s.F(1);
  site.s.F(1);
  site.Measure("P1");
  site.s.Back();
  site.s.Back();
  site.s.Finish();
  for (const LayerC& layer : site.Load()) EXPECT_EQ(layer.families.size(), layer.name == L"three" ? 1u : 0u);
}

TEST(RollerCheck, WalksThePointsByItself) {
  SiteC site;
  site.MeasureFirstPass();
  site.s.F(5);
  site.s.Answer(4);
  site.sim("hide P1");
  site.sim("hide P2");
  site.sim("ground 50.05");
  const auto walk = [&] { site.s.ShF(6), site.s.Menu(6); };
  site.sim("tilt 3 0");
  walk();
  site.s.Answer(0, 2);  // once, not for each point
  site.sim("tilt 0 0");
  walk();
  site.s.Answer(0, 5);  // "Cancel", when asked whether the station still holds
  walk();
  site.s.Answer(0, 3);
  site.s.Answer(2);  // both are measured: one more pass
  site.sim("wall 1004 2010 1006 2010 40 60");
  walk();
  site.s.Answer(0, 2);
  site.s.Do("see 7 \"\"");  // what the wall gave is no settlement
  site.s.Back();
  site.s.Back();
  site.s.Finish();
  const auto layers = site.Load();
  EXPECT_EQ(layers[0].CountPointFamiliesAtLevel(1), 2u);
  EXPECT_NEAR(layers[0].levels[1].mean.heightDiff, 0.1, 2e-3);
}
}
