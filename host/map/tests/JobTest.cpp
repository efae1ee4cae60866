#include "Fixture.h"
#include "app/Points.h"
#include "geometry/Line.h"
#include "job/Features.h"
#include "job/JobText.h"

namespace GSV {
struct PrismC : TargetDataProviderC {
  explicit PrismC(double n = 0, double e = 0, double h = 0) : northing(n), easting(e), height(h) {}
  bool GetTargetPosition(SDI::PositionC& out) override {
    out = SDI::PositionC::InGrid(northing, easting, height);
    return true;
  }
  double northing, easting, height;
};
struct StationC : StationDataProviderC {
  explicit StationC(double n, double e, const wchar_t* name = L"") : northing(n), easting(e), id(name) {}
  bool GetStationPosition(SDI::PositionC& out) override {
    out = SDI::PositionC::InGrid(northing, easting, 50);
    return true;
  }
  bool GetStationId(StringC& out) override {
    out = id;
    return !id.IsEmpty();
  }
  double northing, easting;
  StringC id;
};

class MapJobTestC : public MapTestC {
 protected:
  MapJobTestC() {
    p1 = Store(*job, L"P1", 1000, 2000, 50).GetUniqueId();
    p2 = Store(*job, L"P2", 1000, 2100, 51, SDI::PositionC::CC_Control).GetUniqueId();
    map.AddView(GSV_Plan);
    map.SetViewingVolumeJob(ABL::JobHelperRefC(job.p));
  }
  std::vector<StringC> Labels(GeospatialViewTypeT view = GSV_Plan) {
    std::vector<StringC> out;
    for (const SceneItemS& item : map.GetScene().GetItems(view)) out.push_back(item.label);
    return out;
  }
  using LabelsT = std::vector<StringC>;
  static void Fill(ODM::DbDatabaseC& filled, const std::string& text) {
    std::istringstream in(text);
    ODM::FillJob(filled, in);
  }
  static std::string GetZone(const std::string& zone) {
    return "system UTM" + zone + " type=1\n  ellipsoid GRS80 a=6378137 f=0.0033528106811823\n" +
           "  projection UTM kind=2 values=0," + zone;
  }

  Ptr<ODM::DbDatabaseC> job = ODM::DbDatabaseC::OpenInMemory(L"map");
  uint32_t p1, p2;
};

TEST_F(MapJobTestC, FollowsTheJob) {
  const auto sight = [&] { Store(*job, L"P1", 1004, 2003, 50, SDI::PositionC::CC_Null); };  // of a set
  sight();
  EXPECT_EQ(Labels(), (LabelsT{L"P1", L"P2"}));
  const auto p3 = Store(*job, L"P3", 1010, 2050, 50);
  sight();
  EXPECT_EQ(Labels(), (LabelsT{L"P1", L"P2", L"P3"}));
  ODM::DbTransactionC writing(job.p);
  writing.Begin();
  job->Get<ODM::DbTechnicalPointC>(p1)->SetStatus(ODM::DbTechnicalPointC::TS_Deleted);
  writing.Commit();
  EXPECT_EQ(Labels(), (LabelsT{L"P2", L"P3"}));
  writing.Begin();
  ODM::DbTechnicalPointRefC(p3).Delete();
  writing.Commit();
  EXPECT_EQ(Labels(), LabelsT{L"P2"});
  job->Close();
  EXPECT_TRUE(Labels().empty());
}

TEST_F(MapJobTestC, FollowsPointsThatChangeWhileAnotherOneIsStored) {
  ODM::DbTransactionC writing(job.p);
  writing.Begin();
  GMP::Point3DC corner(2000, 1000, 50);
  corner.SetID(int(p1));
  const Ptr<GMP::Polyline3DC> wall = new GMP::Polyline3DC;
  wall->AddSegment(GMP::LineC(corner, GMP::Point3DC(2100, 1000, 51)));
  job->Create<ODM::DbFeatureC>()->SetGeometry(wall.p);
  writing.Commit();
  EXPECT_EQ(Labels(), (LabelsT{L"", L"P1", L"P2"}));
  writing.Begin();
  job->Get<ODM::DbTechnicalPointC>(p1)->SetPosition(SDI::PositionC::InGrid(1020, 2000, 50));
  job->Get<ODM::DbTechnicalPointC>(p2)->GetAbstractPoint()->SetPointId(L"P2_1");
  Store(*job, L"ST1", 1010, 2050, 50);
  writing.Commit();
  EXPECT_EQ(Labels(), (LabelsT{L"", L"P1", L"P2_1", L"ST1"}));
  const auto expectCorner = [&](double northing) {
    for (const int item : {0, 1}) EXPECT_EQ(map.GetScene().GetItems(GSV_Plan)[item].points[0].GetNorthing(), northing);
  };
  expectCorner(1020);
  writing.Begin();
  job->Get<ODM::DbTechnicalPointC>(p1)->SetPosition(SDI::PositionC::InGrid(1030, 2000, 50));
  for (int i = 0; i <= 1000; ++i) Store(*job, std::to_wstring(i).c_str(), 1010, 2050 + i, 50);  // nobody looked at them
  writing.Commit();
  expectCorner(1030);
}

TEST_F(MapJobTestC, StationsThatLieElsewhereDoNotShrinkTheSite) {
  const auto scale = [&] {
    map.ZoomAll();
    return map.GetScene().GetViewport(GSV_Plan).metresPerPixel;
  };
  const double site = scale();
  Store(*job, L"REF", 21000, 2000, 90, SDI::PositionC::CC_Reference);
  Store(*job, L"STN1", 0, 40, 51, SDI::PositionC::CC_Adjusted);  // of a levelling line
  EXPECT_EQ(scale(), site);
}

TEST_F(MapJobTestC, APointInTheGridOfTheStateDoesNotShrinkTheSite) {
  const auto station = std::make_shared<StationC>(1010, 2050);
  map.SetStationDataProvider(station);
  map.OnViewShown(true);
  const auto scale = [&] { return map.GetScene().GetViewport(GSV_Plan).metresPerPixel; };
  const double site = scale();
  Store(*job, L"TP 17", 5800000, 3500000, 90, SDI::PositionC::CC_Control);
  EXPECT_EQ(scale(), site);
  map.ZoomAll();
  EXPECT_EQ(scale(), site);
  station->northing = 9000000;
  map.ZoomAll();
  EXPECT_GT(scale(), 10000) << "nothing is near";
  map.SetStationDataProvider(nullptr);
  map.ZoomAll();
  EXPECT_EQ(scale(), site) << "around the point that was measured last";
}

TEST_F(MapJobTestC, ADesignOfAnotherSystemLiesWhereItIsStaked) {
  const auto design = ODM::DbDatabaseC::OpenInMemory(L"design");
  Store(*design, L"Peg", 1010, 2050, 50);
  Fill(*job, GetZone("32")), Fill(*design, GetZone("33"));
  map.SetViewingVolumeJob(ABL::JobHelperRefC(job.p));
  map.SetJobs({job.p, design.p});
  const SceneItemS peg = map.GetScene().GetItems(GSV_Plan).back();
  ASSERT_EQ(peg.label, L"Peg");
  EXPECT_EQ(peg.points[0].GetEasting(), 2050) << "coordinates of a design are used unchanged";
}

TEST_F(MapJobTestC, PointsOfSatellitesShowAsSoonAsTheirJobHasASystem) {
  const auto rover = ODM::DbDatabaseC::OpenInMemory(L"rover");
  Fill(*rover,
       "point G\n  position class=35 crs=2,1,1 north=0.85 east=0.15 height=95\n"
       "point H\n  position class=35 crs=2,1,1 north=0.85001 east=0.15 height=95");
  map.SetViewingVolumeJob(ABL::JobHelperRefC(rover.p));
  map.OnViewShown(true);
  EXPECT_EQ(Labels(), LabelsT());
  for (const char* zone : {"32", "33"}) {  // chosen above the map, and corrected
    map.OnViewShown(false);
    Fill(*rover, GetZone(zone));
    map.OnViewShown(true);
    EXPECT_EQ(Labels(), (LabelsT{L"G", L"H"})) << zone;
  }
}

TEST_F(MapJobTestC, ItFollowsNewPointsUntilTheUserMovesIt) {
  const auto fresh = ODM::DbDatabaseC::OpenInMemory(L"fresh");
  map.SetViewingVolumeJob(ABL::JobHelperRefC(fresh.p));
  map.OnViewShown(true);
  const auto middle = [&] { return map.GetScene().GetViewport(GSV_Plan).northing; };
  EXPECT_EQ(middle(), 0);
  Store(*fresh, L"A", 5000, 3000, 50);
  EXPECT_EQ(middle(), 5000);
  ASSERT_TRUE(RenderPng(map, host.Root() / "fresh.png", 800, 450));  // a text came below it
  Store(*fresh, L"B", 5040, 3000, 50);
  EXPECT_EQ(middle(), 5020);
  const auto typed = Store(*fresh, L"C", 9000, 3000, 50);
  EXPECT_EQ(middle(), 7000);
  ODM::DbTransactionC writing(fresh.p);
  writing.Begin();
  ODM::DbTechnicalPointRefC(typed)->SetStatus(ODM::DbTechnicalPointC::TS_Deleted);
  writing.Commit();
  EXPECT_EQ(middle(), 5020) << "nothing is left out there";
  const auto space = [&] { return map.GetScene().GetViewport(GSV_Orbital).metresPerPixel; };
  const double former = space();
  Store(*fresh, L"D", 11000, 3000, 50);
  EXPECT_EQ(middle(), 8000);
  EXPECT_GT(space(), former);
  Store(*fresh, L"D1", 11400, 3000, 50);
  EXPECT_EQ(middle(), 8200) << "clear of the edge, where the window has its keys";
  map.OnZoom(2, 400, 240);
  const double own = middle();
  Store(*fresh, L"E", 20000, 3000, 50);
  EXPECT_EQ(middle(), own) << "the user's own picture stays";
}

TEST_F(MapJobTestC, ANewJobsMapShowsThePrismBesideTheFirstPoint) {
  const auto prism = std::make_shared<PrismC>(5030, 3000, 50);
  const auto fresh = ODM::DbDatabaseC::OpenInMemory(L"fresh");
  Store(*fresh, L"A", 5000, 3000, 50);
  map.CreateAppDataManager({{GSV_Plan, true, true, true}});
  map.SetTargetDataProvider(prism);
  map.SetViewingVolumeJob(ABL::JobHelperRefC(fresh.p));
  map.OnViewShown(true);
  const auto middle = [&] { return map.GetScene().GetViewport(GSV_Plan).northing; };
  EXPECT_EQ(middle(), 5015);
  prism->northing = 5020;
  EXPECT_EQ(middle(), 5015) << "it keeps still, and one sees the prism come nearer";
  prism->northing = 5008;
  EXPECT_EQ(middle(), 5004);
  std::set<double> middles;
  for (prism->northing = 5030; prism->northing < 5060; ++prism->northing) middles.insert(middle());
  EXPECT_LT(middles.size(), 10) << "not another picture with each step that he walks away";
  prism->northing = 5030;
  Store(*fresh, L"B", 5010, 3000, 50);
  EXPECT_EQ(middle(), 5005) << "the site itself, from the second point on";
  map.ZoomAll();
  EXPECT_EQ(middle(), 5015) << "who asks for all wants to see where he stands, too";
  map.GetViewAppDataManager(GSV_Plan)->AddPoint({5040, 3000, 50}, SYM_StakeTarget, {}, ADF_NotInExtents);
  EXPECT_EQ(middle(), 5015);
  map.ZoomAll();
  EXPECT_EQ(middle(), 5020) << "and where he has to go";
}

TEST_F(MapJobTestC, TheFirstTapOnPlusZoomsInANewJobToo) {
  const auto fresh = ODM::DbDatabaseC::OpenInMemory(L"fresh");
  Store(*fresh, L"A", 5000, 3000, 50);
  map.SetViewingVolumeJob(ABL::JobHelperRefC(fresh.p));
  map.OnViewShown(true);
  const auto scale = [&] { return map.GetScene().GetViewport(GSV_Plan).metresPerPixel; };
  const double before = scale();
  map.OnZoom(2, 400, 240);
  EXPECT_EQ(scale(), before / 2);
}

TEST_F(MapJobTestC, APictureOfAnotherSizeShowsWhatWasZoomedTo) {
  map.GetViewAppDataManager(GSV_Plan)->AddPoint({1000, 2050, 0}, SYM_Flag, L"own", ADF_None);
  map.ZoomToAppData();
  ASSERT_TRUE(RenderPng(map, host.Root() / "zoomed.png", 500, 250));
  EXPECT_DOUBLE_EQ(map.GetScene().GetViewport(GSV_Plan).metresPerPixel, 5.0 / 250) << "the one point, not the site";
}

TEST_F(MapJobTestC, AMovementOfMillimetresFillsThePicture) {
  AppDataManagerI* data = map.GetViewAppDataManager(GSV_Plan);
  data->AddArrow({{1000, 2050, 0}, {1000, 2050.012, 0}}, LS_Solid, AHP_End, "red");
  map.ZoomToAppData();
  const auto scale = [&] { return map.GetScene().GetViewport(GSV_Plan).metresPerPixel; };
  EXPECT_LT(scale(), 0.012 / 100);
  map.SetVisibleTypes({});
  map.ZoomAll();
  EXPECT_LT(scale(), 0.012 / 100) << "all there is";
}

// A point found by a second sight, a prism beside the road.
TEST_F(MapJobTestC, WhatAnAppAddsStaysInThePictureUntilTheUserMovesIt) {
  const auto prism = std::make_shared<PrismC>();
  map.SetTargetDataProvider(prism);
  map.AddView(GSV_CrossSection);
  AppDataManagerI* plan = map.GetViewAppDataManager(GSV_Plan);
  AppDataManagerI* section = map.CreateAppDataManager({{GSV_CrossSection, false, true, false}});
  section->AddLine({{0, -4, 0}, {0, 4, 0}}, LS_Solid, "red", ADF_None);
  map.OnViewShown(true);
  const auto isShown = [&](double easting) {  // clear of the keys at the edge
    const ViewportS port = map.GetScene().GetViewport(map.GetViewType());
    return std::abs(easting - port.easting) < 338 * port.metresPerPixel;
  };
  EXPECT_TRUE(isShown(2050));
  plan->AddPoint({1000, 2500, 0}, SYM_ComputedPoint, L"found", ADF_None);
  EXPECT_TRUE(isShown(2500));
  map.OnZoom(1.5, 400, 240);
  plan->AddPoint({1000, 3000, 0}, SYM_ComputedPoint, L"next", ADF_None);
  EXPECT_FALSE(isShown(3000)) << "the user's own picture stays";

  map.SetViewType(GSV_CrossSection);
  const auto scale = [&] { return map.GetScene().GetViewport(GSV_CrossSection).metresPerPixel; };
  const double road = scale();
  prism->easting = 20;
  EXPECT_TRUE(isShown(20) && isShown(-4));
  std::set<double> scales;
  for (prism->easting = 5; prism->easting < 15; prism->easting += 0.5) scales.insert(scale());
  EXPECT_LE(scales.size(), 5u) << "a picture that changes with each position";
  prism->easting = 3;
  EXPECT_EQ(scale(), road);
  map.OnZoom(1.5, 400, 240);
  prism->easting = 20;
  EXPECT_EQ(scale(), road / 1.5);
}

struct TextsC : PainterI {
  void Line(const std::vector<PixelS>&, LineStyleT, int, uint32_t) override {}
  void Polygon(const std::vector<PixelS>&, uint32_t) override {}
  void Image(PixelS, const StringC&) override {}
  void Text(PixelS at, const StringC& text, uint32_t) override { texts.emplace_back(at, text); }
  void ExpectApart() const {
    for (size_t i = 0; i < texts.size(); ++i) {
      const auto& [a, text] = texts[i];
      for (size_t k = 0; k < i; ++k) {
        const PixelS& b = texts[k].first;
        const double width = 13.0 * double((a.x < b.x ? text : texts[k].second).GetLength()) + 4;  // 6 and 7 aren't 67
        EXPECT_TRUE(std::abs(a.y - b.y) >= 17 || std::abs(a.x - b.x) >= width)
            << text.ToUtf8() << " on " << texts[k].second.ToUtf8();
      }
    }
  }
  std::vector<std::pair<PixelS, StringC>> texts;
};

// Who looks for the next one sees which are staked.
TEST_F(MapJobTestC, APegShowsOnItsDesignPoint) {
  for (const auto& [design, peg, north] : {std::tuple(L"D1", L"1", 980), {L"D2", L"2", 1000}, {L"D3", L"3", 1020}}) {
    Store(*job, design, north, 2050, 0, SDI::PositionC::CC_Control);
    Store(*job, peg, north + 0.004, 2050.003, 0);
  }
  TextsC painter;
  Paint(map, painter, 800, 480);
  for (const wchar_t* id : {L"D1", L"1", L"D2", L"2", L"D3", L"3"})
    EXPECT_EQ(std::ranges::count(painter.texts, StringC(id), &std::pair<PixelS, StringC>::second), 1)
        << StringC(id).ToUtf8();
}

TEST_F(MapJobTestC, AStakedPointHasATickAlsoWithoutItsPeg) {
  struct TicksC : TextsC {
    void Line(const std::vector<PixelS>&, LineStyleT, int, uint32_t argb) override { count += argb == 0xFF007000; }
    int count = 0;
  };
  const auto count = [this] {
    TicksC painter;
    Paint(map, painter, 800, 480);
    return painter.count;
  };
  ASSERT_EQ(count(), 0);
  ODM::DbTransactionC writing(job.p);
  writing.Begin();
  job->Get<ODM::DbTechnicalPointC>(p2)->SetStatus(ODM::DbTechnicalPointC::TS_Staked);
  writing.Commit();
  EXPECT_EQ(count(), 1);
  map.SetViewingVolumeJob(ABL::JobHelperRefC(ODM::DbDatabaseC::OpenInMemory(L"other").p));
  map.SetViewingVolumeJob(ABL::JobHelperRefC(job.p));
  EXPECT_EQ(count(), 1);
}

TEST_F(MapJobTestC, LabelsOfNeighboursStandSideBySide) {
  TextsC painter;
  AppDataManagerI* data = map.GetViewAppDataManager(GSV_Plan);
  data->SetDeclutter(false);
  for (int i = 0; i < 6; ++i)
    data->AddPoint({1000.0 + 12 * (i / 3), 2050.0 + 6 * (i % 3), 0}, SYM_Flag, StringC(std::to_wstring(i)), ADF_None);
  Paint(map, painter, 800, 480);
  int piles = 0;
  for (const auto& [at, text] : painter.texts) {
    piles += text.GetLength() == 1;
    EXPECT_LE(at.x + 11.0 * double(text.GetLength()), 800 - 56) << text.ToUtf8() << " beneath the keys";
  }
  painter.ExpectApart();
  EXPECT_EQ(piles, 6);
  const ViewportS port = map.GetScene().GetViewport(GSV_Plan);
  EXPECT_LE(400 + (2100 - port.easting) / port.metresPerPixel, 800 - 56 - 12)
      << "P2 itself lies clear of the keys, too";
}

// At the right edge it stands on the left.
TEST_F(MapJobTestC, AnIdOfWideLettersDoesNotCoverItsPoint) {
  struct WideLettersC : TextsC {
    double GetWidth(const StringC& text) override { return 22.0 * text.GetLength(); }
  } painter;
  Paint(map, painter, 800, 480);
  const ViewportS port = map.GetScene().GetViewport(GSV_Plan);
  const auto id = std::ranges::find(painter.texts, StringC(L"P2"), &std::pair<PixelS, StringC>::second);
  ASSERT_NE(id, painter.texts.end());
  EXPECT_LE(id->first.x + 44, 400 + (2100 - port.easting) / port.metresPerPixel - 8);
}

// Both edges of a kerb: an id half-way between two points could be either one's.
TEST_F(MapJobTestC, IdsStandNearestToTheirOwnPoint) {
  map.ZoomAll();
  const ViewportS port = map.GetScene().GetViewport(GSV_Plan);
  std::map<StringC, PixelS> points;
  for (int i = 0; i < 26; ++i) {
    const PixelS at{110.0 + 46 * (i / 2), 250.0 + 36 * (i % 2) - 5 * (i / 2)};
    const StringC id(std::to_wstring(100 + i));
    map.GetViewAppDataManager(GSV_Plan)->AddPoint(
        {port.northing + (240 - at.y) * port.metresPerPixel, port.easting + (at.x - 400) * port.metresPerPixel, 0},
        SYM_Flag, id, ADF_None);
    points[id] = at;
  }
  TextsC painter;
  Paint(map, painter, 800, 480);
  int ids = 0;
  for (const auto& [at, text] : painter.texts) {
    if (!points.contains(text)) continue;
    ++ids;
    for (const auto& [id, p] : points) {  // from three digits to the middle of a symbol; its own is 11 to 13 away
      const double dx = std::max({at.x - p.x, 0.0, p.x - at.x - 37}), dy = std::max(0.0, std::abs(p.y - at.y) - 7);
      EXPECT_GE(std::hypot(dx, dy), 10) << text.ToUtf8() << " stands at " << id.ToUtf8();
    }
  }
  EXPECT_GT(ids, 20);
}

// A fence turns: between two of its posts an id reads as that of either, and there is room beside them.
TEST_F(MapJobTestC, IdsStandWhereNobodyTakesThemForTheNeighbours) {
  map.ZoomAll();
  const ViewportS port = map.GetScene().GetViewport(GSV_Plan);
  const std::array<PixelS, 4> points{{{264, 250}, {300, 250}, {323, 232}, {346, 232}}};
  for (size_t i = 0; i < points.size(); ++i) {
    map.GetViewAppDataManager(GSV_Plan)->AddPoint({port.northing + (240 - points[i].y) * port.metresPerPixel,
                                                   port.easting + (points[i].x - 400) * port.metresPerPixel, 0},
                                                  SYM_Flag, StringC(std::to_wstring(23 + i)), ADF_None);
  }
  TextsC painter;
  Paint(map, painter, 800, 480);
  size_t ids = 0;
  for (const auto& [at, text] : painter.texts) {
    size_t own = 0;
    while (own < points.size() && text != StringC(std::to_wstring(23 + own))) ++own;
    if (own == points.size()) continue;
    ++ids;
    const double width = painter.GetWidth(text);
    for (size_t i = 0; i < points.size(); ++i) {
      const double dx = std::max({at.x - points[i].x, 0.0, points[i].x - at.x - width});
      const double dy = std::max(0.0, std::abs(points[i].y - at.y) - 9);
      if (i != own) EXPECT_GE(std::hypot(dx, dy), 14) << text.ToUtf8() << " stands at " << 23 + i;
    }
  }
  EXPECT_EQ(ids, points.size());
}

// Its posts are as close together as their ids: below one post and above the next, or to the left and to the right.
TEST_F(MapJobTestC, IdsOfAFenceStandNearestToTheirOwnPostInEachDirection) {
  map.ZoomAll();
  const ViewportS port = map.GetScene().GetViewport(GSV_Plan);
  AppDataManagerI* data = map.GetViewAppDataManager(GSV_Plan);
  size_t ids = 0;
  for (int degrees = 0; degrees < 180; degrees += 10) {
    data->RemoveAll();
    std::map<StringC, PixelS> posts;
    for (int i = 10; i < 20; ++i) {
      const double along = (24 + degrees % 20 * 0.4) * (i - 15), a = degrees * std::numbers::pi / 180;
      const PixelS at{300 + along * std::cos(a), 200 + along * std::sin(a)};
      const StringC id(std::to_wstring(i));
      data->AddPoint(
          {port.northing + (240 - at.y) * port.metresPerPixel, port.easting + (at.x - 400) * port.metresPerPixel, 0},
          SYM_Flag, id, ADF_None);
      posts[id] = at;
    }
    TextsC painter;
    Paint(map, painter, 800, 480);
    painter.ExpectApart();
    for (const auto& [at, text] : painter.texts) {
      if (!posts.contains(text)) continue;
      ++ids;
      for (const auto& [id, p] : posts) {
        const double dx = std::max({at.x - p.x, 0.0, p.x - at.x - painter.GetWidth(text)});
        const double dy = std::max(0.0, std::abs(p.y - at.y) - 7);
        EXPECT_GE(std::hypot(dx, dy), 9) << degrees << ": " << text.ToUtf8() << " stands at " << id.ToUtf8();
      }
    }
  }
  EXPECT_GT(ids, 140u);
}

// A row of pegs was tapped, one after the other. The newest one has its id in any case.
TEST_F(MapJobTestC, LabelsOfPickedNeighboursCanBeRead) {
  map.GetSelection()->SetMultiSelectionMode(true);
  for (int i = 0; i < 15; ++i) {
    const StringC id = L"PEG-NORTH-" + StringC(std::to_wstring(100 + i));
    map.GetSelection()->SelectAppData(
        map.GetViewAppDataManager(GSV_Plan)->AddPoint({1000.0, 2040.0 + 2 * i, 0}, SYM_Flag, id, ADF_Selectable));
    TextsC painter;
    Paint(map, painter, 800, 480);
    painter.ExpectApart();
    EXPECT_TRUE(std::ranges::any_of(painter.texts, [&](const auto& text) { return text.second == id; })) << i;
  }
}

// Between many others, and on top of one of them: whoever looks at the map wants to see that his point is there.
TEST_F(MapJobTestC, ThePointThatWasMeasuredOrPickedLastIsNamed) {
  std::string crowd;
  for (int i = 0; i < 500; ++i)
    crowd += "point C" + std::to_string(i) + "\n  position class=35 north=" + std::to_string(990 + i / 20) +
             " east=" + std::to_string(2040 + i % 20) + "\n";
  Fill(*job, crowd);
  const auto expectNamed = [&](const StringC& id) {
    TextsC painter;
    Paint(map, painter, 800, 480);
    EXPECT_TRUE(std::ranges::any_of(painter.texts, [&](const auto& text) { return text.second == id; })) << id.ToUtf8();
    painter.ExpectApart();
  };
  for (const wchar_t* id : {L"NEW-1", L"NEW-2", L"NEW-3"}) {
    Store(*job, id, 1000, 2050, 50);
    map.SetReducedDisplay(id == StringC(L"NEW-3"));
    expectNamed(id);
  }
  map.GetSelection()->SelectPoint(job.p, job->FindTechnicalPoint(L"C333", SDI::PositionC::CCF_All).GetUniqueId());
  expectNamed(L"C333");
}

TEST_F(MapJobTestC, NothingLiesBeneathTheInfoText) {
  const StringC info = L"123+456.789 m";
  map.SetInfoText(info), map.ShowInfoText(true);
  AppDataManagerI* data = map.GetViewAppDataManager(GSV_Plan);
  for (int i = 0; i < 10; ++i) data->AddPoint({1000.0 + 4 * i, 2050, 0}, SYM_Flag, L"PEG", ADF_None);
  map.ZoomToAppData();
  TextsC painter;
  Paint(map, painter, 800, 338);
  const ViewportS port = map.GetScene().GetViewport(GSV_Plan);
  EXPECT_GT(169 - (1036 - port.northing) / port.metresPerPixel, 28 + 8) << "the topmost flag";
  painter.texts.clear();
  map.OnZoom(1.2, 400, 240);  // the upper ones reach the edge
  Paint(map, painter, 800, 480);
  EXPECT_GT(painter.texts.size(), 4u);
  for (const auto& [at, text] : painter.texts) EXPECT_TRUE(text == info || at.y - 9 >= 24) << at.y;
}

// "1001" with its first letters beyond the left edge would be read as another point.
TEST_F(MapJobTestC, AStationBesideThePictureIsNotNamed) {
  map.CreateAppDataManager({{GSV_Plan, true, false, true}});
  map.ZoomAll();
  const ViewportS port = map.GetScene().GetViewport(GSV_Plan);
  for (const int x : {20, -20, -40}) {
    map.SetStationDataProvider(
        std::make_shared<StationC>(1000, port.easting + (x - 400) * port.metresPerPixel, L"1001"));
    TextsC painter;
    Paint(map, painter, 800, 480);
    EXPECT_EQ(std::ranges::any_of(painter.texts, [](const auto& text) { return text.second == L"1001"; }), x > 0) << x;
  }
}

// It is carried to the point from any side.
TEST_F(MapJobTestC, IdsStandBesideThePrism) {
  map.CreateAppDataManager({{GSV_Plan, false, true, false}});
  map.ZoomAll();
  const ViewportS port = map.GetScene().GetViewport(GSV_Plan);
  const double x = 400 + (2000 - port.easting) / port.metresPerPixel, y = 240;  // of P1
  for (int degrees = 0; degrees < 360; degrees += 15) {
    const double east = 24 * std::sin(degrees * std::numbers::pi / 180);
    const double north = 24 * std::cos(degrees * std::numbers::pi / 180);
    map.SetTargetDataProvider(
        std::make_shared<PrismC>(1000 + north * port.metresPerPixel, 2000 + east * port.metresPerPixel));
    TextsC painter;
    Paint(map, painter, 800, 480);
    const auto id = std::ranges::find(painter.texts, StringC(L"P1"), &std::pair<PixelS, StringC>::second);
    ASSERT_NE(id, painter.texts.end()) << degrees;
    const PixelS prism{x + east - id->first.x, y - north - id->first.y};  // seen from the id
    EXPECT_FALSE(prism.x > -5 && prism.x < 26 + 5 && std::abs(prism.y) < 9 + 5) << degrees;
  }
}

// Who stakes a point out in a crowd looks for his prism, too.
TEST_F(MapJobTestC, NoIdCoversThePrism) {
  const auto prism = std::make_shared<PrismC>();
  map.CreateAppDataManager({{GSV_Plan, false, true, false}});
  map.ZoomAll();
  map.SetTargetDataProvider(prism);
  const double pixel = map.GetScene().GetViewport(GSV_Plan).metresPerPixel;
  for (int i = 0; i < 63; ++i)
    Store(*job, std::to_wstring(i).c_str(), 1000 + (i / 9 - 3) * 12 * pixel, 2050 + (i % 9 - 4) * 12 * pixel, 50);
  map.GetSelection()->SelectPoint(job.p, job->FindTechnicalPoint(L"31", SDI::PositionC::CCF_All).GetUniqueId());
  prism->northing = 1000, prism->easting = 2050 + 25 * pixel;
  TextsC painter;
  Paint(map, painter, 800, 480);
  const auto id = std::ranges::find(painter.texts, StringC(L"31"), &std::pair<PixelS, StringC>::second);
  ASSERT_NE(id, painter.texts.end());
  EXPECT_FALSE(std::abs(id->first.y - 240) < 9 && id->first.x < 425 && id->first.x + 26 > 425);
}

// A pile that leans to the east has its arrow where its id would stand.
TEST_F(MapJobTestC, IdsStandBesideTheHeadsOfArrows) {
  map.CreateAppDataManager({{GSV_Plan, false, false, true}});
  AppDataManagerI* data = map.GetViewAppDataManager(GSV_Plan);
  map.ZoomAll();
  const ViewportS port = map.GetScene().GetViewport(GSV_Plan);
  const double x = 400 + (2000 - port.easting) / port.metresPerPixel, y = 240;  // of P1
  for (int degrees = 0; degrees < 360; degrees += 15) {
    const double east = std::sin(degrees * std::numbers::pi / 180), north = std::cos(degrees * std::numbers::pi / 180);
    const double length = 30 * port.metresPerPixel;
    data->RemoveAll();
    data->AddArrow({{1000, 2000, 0}, {1000 + north * length, 2000 + east * length, 0}}, LS_Solid, AHP_End, "black");
    TextsC painter;
    Paint(map, painter, 800, 480);
    const auto id = std::ranges::find(painter.texts, StringC(L"P1"), &std::pair<PixelS, StringC>::second);
    ASSERT_NE(id, painter.texts.end()) << degrees;
    const PixelS head{x + 23 * east - id->first.x, y - 23 * north - id->first.y};  // seen from the id
    EXPECT_FALSE(head.x > -5 && head.x < 26 + 5 && std::abs(head.y) < 9 + 5) << degrees;
  }
}

// A movement may be shorter than the head that shows it. The way to a peg has the reflector at its other end.
TEST_F(MapJobTestC, TheHeadOfAShortWayStaysBetweenItsEnds) {
  struct HeadC : TextsC {
    void Polygon(const std::vector<PixelS>& corners, uint32_t argb) override {
      if (argb == 0xFFFF0000 && corners.size() == 3) length = std::abs(corners[1].x - corners[0].x);
    }
    double length = 0;
  };
  AppDataManagerI* data = map.GetViewAppDataManager(GSV_Plan);
  map.ZoomAll();
  const double size = map.GetScene().GetViewport(GSV_Plan).metresPerPixel;
  const CoordPntVecT way({1000, 2050, 0}, {1000, 2050 + 6 * size, 0});
  for (const auto& [flags, length] : {std::pair(ADF_HeadWithin, 6), {ADF_None, 14}}) {
    const int arrow = data->AddArrow(way, LS_Solid, AHP_End, "red", flags);
    HeadC painter;
    Paint(map, painter, 800, 480);
    EXPECT_NEAR(painter.length, length, 0.1);
    data->RemoveAppData(arrow);
  }
}

// Its first digit would be lost in the arrow, which has the same colour.
TEST_F(MapJobTestC, TheDistanceStandsBesideTheArrowToTheTarget) {
  struct GuidanceC : TextsC {
    void Line(const std::vector<PixelS>& line, LineStyleT, int width, uint32_t) override {
      if (width == 6) arrow = line;
    }
    void Polygon(const std::vector<PixelS>& corners, uint32_t) override {
      if (!arrow.empty() && head.empty()) head = corners;
    }
    void LargeText(PixelS at, const StringC&, uint32_t) override {
      if (distance.x == 0) distance = at;  // those of the guidance follow
    }
    std::vector<PixelS> arrow, head;
    PixelS distance{0, 0};
  };
  map.AddView(GSV_Navigation);
  while (map.GetViewType() != GSV_Navigation) map.OnSHF2Pressed();
  MAT::StakeCalculatorC& calculator = *map.GetNavigationViewManager()->GetStakeCalculator();
  calculator.SetTarget({2050, 1000, 50}, true);
  for (int degrees = 0; degrees < 360; degrees += 15) {
    const double direction = degrees * std::numbers::pi / 180;
    calculator.SetCurrent({2050 + 16.4 * std::sin(direction), 1000 + 16.4 * std::cos(direction), 50}, true);
    calculator.Update();
    GuidanceC painter;
    Paint(map, painter, 800, 340);
    ASSERT_EQ(painter.arrow.size(), 2u);
    for (int i = 0; i <= 20; ++i) {
      const auto& [from, to] = std::pair(painter.arrow[0], painter.arrow[1]);
      const double x = from.x + (to.x - from.x) * i / 20, y = from.y + (to.y - from.y) * i / 20;
      const bool isInText =
          x > painter.distance.x - 4 && x < painter.distance.x + 160 && std::abs(y - painter.distance.y) < 16;
      EXPECT_FALSE(isInText) << degrees;
    }
  }
  calculator.SetCurrent({2050.1, 1000, 50}, true);
  calculator.Update();
  GuidanceC painter;
  Paint(map, painter, 800, 340);
  ASSERT_EQ(painter.head.size(), 3u);
  for (const PixelS& corner : painter.head) EXPECT_LE(corner.x, painter.arrow[0].x + 1) << "on the far side";
}

// Who has just stored a peg looks here for the next one, before there is any distance to it.
TEST_F(MapJobTestC, TheGuidanceNamesItsTargetFromTheBeginning) {
  struct GuidanceC : TextsC {
    void Line(const std::vector<PixelS>& line, LineStyleT, int width, uint32_t) override {
      circles += width == 3 && line.size() > 8;
    }
    int circles = 0;
  };
  map.AddView(GSV_Navigation);
  while (map.GetViewType() != GSV_Navigation) map.OnSHF2Pressed();
  MAT::StakeCalculatorC& calculator = *map.GetNavigationViewManager()->GetStakeCalculator();
  StringC name = L"P1";
  calculator.SetTargetName([&] { return name; });
  calculator.SetOrientationMode(MAT::StakeCalculatorC::OM_Point);
  calculator.SetOrientationPoint({2060, 1000, 50}, L"east");
  const auto expect = [&](const std::vector<StringC>& texts) {
    calculator.Update();
    GuidanceC painter;
    Paint(map, painter, 800, 338);
    std::vector<StringC> shown;
    for (const auto& [at, text] : painter.texts) shown.push_back(text);
    EXPECT_EQ(shown, texts);
    EXPECT_EQ(painter.circles, 1);
    EXPECT_NEAR(map.GetScene().GetViewport(GSV_Navigation).azimuth, std::numbers::pi / 2, 1e-9);
    painter.ExpectApart();
  };
  calculator.SetTarget({2050, 1000, 50}, true);
  expect({L"east", L"P1"});
  calculator.SetCurrent({2049, 1000, 50}, true);
  expect({L"east", L"1.000 m", L"1.000 m", L"0.000 m", L"0.000 m", L"P1"});
  name = L"KERB-WEST-100012";  // as long as ids may be
  calculator.SetTarget({2051, 1000, 50}, true);
  calculator.SetCurrent({}, false);
  expect({L"east", name});
}

TEST_F(MapJobTestC, ShowsWhatIsAskedFor) {
  AppDataManagerI* data = map.GetViewAppDataManager(GSV_Plan);
  data->AddPoint({1000, 2050, 0}, SYM_Flag, L"own", ADF_None);
  map.SetVisibleTypes({});
  EXPECT_EQ(Labels(), LabelsT{L"own"});  // whatever the set says
  map.ResetTypes();
  map.SetActiveObjects({{job.p, OT_Point, p2}, {job.p, OT_Point, 4711}});
  EXPECT_EQ(Labels(), (LabelsT{L"P2", L"own"}));
  map.SetActiveObjects({});
  EXPECT_EQ(Labels(), LabelsT{L"own"});
  map.ResetActiveObjects();
  map.HideObjects({{job.p, OT_Point, p2}});
  EXPECT_EQ(Labels(), (LabelsT{L"P1", L"own"}));
  map.GetSelection()->SelectPoint(job.p, p2);
  EXPECT_EQ(map.GetSelection()->GetItemCount(), 1);  // hidden, still selected
  EXPECT_EQ(map.GetSelection()->GetItemCount(true), 0);
  map.GetSelection()->SelectPoint(job.p, 4711);
  EXPECT_TRUE(map.GetSelection()->IsSelected({job.p, OT_Point, p2}));  // the unknown one is ignored
  map.ClearHiddenObjects();
  map.SetPointClasses(1);
  EXPECT_EQ(Labels(), (LabelsT{L"P2", L"own"}));
}

TEST_F(MapJobTestC, HonoursTheFilterOfTheJob) {
  ODM::DbTransactionC writing(job.p);
  writing.Begin();
  ABL::DMPointFilterAccessorC record(&*ABL::DMPointFilterAccessorC::GetJobRecord(job.p));
  ABL::DMPointFilterSettingC controlPoints;
  controlPoints.SetClassMask(SDI::PositionC::CCF_Control);
  record.SetSetting(controlPoints);
  record.SetOn(true);
  writing.Commit();
  job->GetSubject().Notify(3, 2);
  EXPECT_EQ(Labels(), LabelsT{L"P2"});
  Store(*job, L"P3", 1010, 2050, 50);
  EXPECT_EQ(Labels(), LabelsT{L"P2"});
  map.SetUseJobPointFilter(false);
  EXPECT_EQ(Labels(), (LabelsT{L"P1", L"P2", L"P3"}));
}

TEST_F(MapJobTestC, TapReachesActiveObjectsOnly) {
  map.OnViewShown(true);
  map.SetActiveTypes({OT_Line});
  TapAt({1000, 2000, 0});
  EXPECT_EQ(map.GetSelection()->GetItemCount(), 0);
  map.ResetTypes();
  TapAt({1000, 2000, 0});
  EXPECT_TRUE(map.GetSelection()->IsSelected({job.p, OT_Point, p1}));
}

TEST_F(MapJobTestC, TapChoosesWhatCountsFirst) {
  map.OnViewShown(true);
  Store(*job, L"P1", 1000, 2000.02, 50);
  const auto mean = Store(*job, L"P1", 1000, 2000.01, 50, SDI::PositionC::CC_Averaged);
  TapAt({1000, 2000, 0});
  EXPECT_EQ(map.GetSelection()->GetItem(0).GetUniqueId(), mean.GetUniqueId());
  TapAt({1000, 2000, 0}, true);
  EXPECT_EQ(map.GetPressedItems().front().GetUniqueId(), mean.GetUniqueId()) << "for the menu, too";
  TapAt({1000, 2000, 0});
  EXPECT_NE(map.GetSelection()->GetItem(0).GetUniqueId(), mean.GetUniqueId());
  Store(*job, L"P2", 1000, 2100.02, 51);  // a check of the control point
  TapAt({1000, 2100.02, 0});
  EXPECT_TRUE(map.GetSelection()->IsSelected({job.p, OT_Point, p2}));
  Ptr<ODM::DbDatabaseC> other = ODM::DbDatabaseC::OpenInMemory(L"other");
  Store(*other, L"staked", 1000.01, 2100.02, 51);
  map.SetJobs({job.p, other.p});
  TapAt({1000, 2000, 0});
  TapAt({1000.01, 2100.02, 0});
  EXPECT_TRUE(map.GetSelection()->IsSelected({job.p, OT_Point, p2})) << "of the first job";
}

TEST_F(MapJobTestC, ATapInSpaceTakesWhatItHitsNotWhatStandsInFront) {
  map.AddView(GSV_Orbital, true);
  map.OnViewShown(true);
  const ViewportS port = map.GetScene().GetViewport(GSV_Orbital);
  const auto beside = Store(*job, L"P3", 1000 - 10 * port.metresPerPixel, 2000 + 10 * port.metresPerPixel, 50);
  const double up = (1000 - port.northing) * std::sin(port.elevation);  // P1 lies on the ground
  map.OnTap(int(std::lround(400 + (2000 - port.easting) / port.metresPerPixel)),
            int(std::lround(240 - up / port.metresPerPixel)), false);
  EXPECT_TRUE(map.GetSelection()->IsSelected({job.p, OT_Point, p1}));
  EXPECT_FALSE(map.GetSelection()->IsSelected({job.p, OT_Point, beside.GetUniqueId()}));
}

TEST_F(MapJobTestC, LinesAndAreasOfTheJob) {
  ODM::DbTransactionC writing(job.p);
  writing.Begin();
  const auto add = [&](const wchar_t* name, int kind, std::initializer_list<GMP::Point3DC> corners) {
    Ptr<GMP::Polyline3DC> shape = new GMP::Polyline3DC;
    for (auto p = corners.begin(); p + 1 != corners.end(); ++p) shape->AddSegment(GMP::LineC(*p, *(p + 1)));
    const auto feature = job->Create<ODM::DbFeatureC>();
    feature->SetName(name);
    feature->SetFeatureKind(kind);
    feature->SetGeometry(Ptr<GMP::GeometryBaseC>(shape.p));
    return feature.GetUniqueId();
  };
  const uint32_t line = add(L"kerb", ODM::DbFeatureC::FK_Line3D, {{2000, 1050, 0}, {2100, 1050, 0}});
  const uint32_t area = add(L"lawn", ODM::DbFeatureC::FK_Area3D,  // as measured: without a last side
                            {{2010, 1010, 0}, {2090, 1010, 0}, {2090, 1040, 0}, {2010, 1040, 0}});
  writing.Commit();
  map.OnViewShown(true);
  TapAt({1050, 2050, 0});
  EXPECT_TRUE(map.GetSelection()->IsSelected({job.p, OT_Line, line}));
  TapAt({1025, 2050, 0});  // inside
  EXPECT_TRUE(map.GetSelection()->IsSelected({job.p, OT_Area, area}));
  map.GetSelection()->Clear();
  TapAt({1025, 2009, 0});  // beside the last side
  EXPECT_TRUE(map.GetSelection()->IsSelected({job.p, OT_Area, area}));

  // Points are stored while one line moves, another one begins and the area goes.
  const auto isTapped = [&](double north, uint32_t id) {
    map.GetSelection()->Clear();
    TapAt({north, 2050, 0});
    return map.GetSelection()->IsSelected({job.p, OT_Line, id});
  };
  writing.Begin();
  Store(*job, L"P3", 1090, 2010, 50);
  const Ptr<GMP::Polyline3DC> moved = new GMP::Polyline3DC;
  moved->AddSegment(GMP::LineC(GMP::Point3DC{2000, 1030, 0}, GMP::Point3DC{2100, 1030, 0}));
  job->Get<ODM::DbFeatureC>(line)->SetGeometry(Ptr<GMP::GeometryBaseC>(moved.p));
  const uint32_t other = add(L"hedge", ODM::DbFeatureC::FK_Line3D, {{2000, 1015, 0}, {2100, 1015, 0}});
  job->Get<ODM::DbFeatureC>(area).Delete();
  writing.Commit();
  EXPECT_TRUE(isTapped(1030, line));
  EXPECT_TRUE(isTapped(1015, other));
  EXPECT_FALSE(isTapped(1050, line));
  TapAt({1022, 2050, 0});  // where the area was
  EXPECT_EQ(map.GetSelection()->GetItemCount(), 0);
}
}
