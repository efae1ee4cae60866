#include "DesignTest.h"

namespace RCL {
namespace {
// The section of a layer at a distance along its centreline
SectionC Cut(const LayerC& layer, double distance) {
  Ptr<Polyline3DInfoI> info;
  Ptr<Compute3DResultC> base;
  layer.GetCentreline()->Compute3D(distance, 0.0, 0.0, info, base);
  GMP::LineC cut;
  cut.Create(base->GetPoint(), base->GetDirection(ALN_Horizontal).GetDbl() - std::numbers::pi / 2, 1000);
  SectionC section;
  for (size_t i = 0; i < layer.GetStringlineCount(); ++i) {
    CollectionC<Ptr<Polyline3DInfoI>> infos;
    CollectionC<Ptr<Intersect3DResultC>> results;
    Ptr<Intersect3DResultC> nearest, result;
    layer.GetStringline(i)->Intersect3D(cut, infos, results);
    for (size_t k = 0; results.GetItem(k, result); ++k) {
      if (!nearest || result->GetOffset().Abs() < nearest->GetOffset().Abs()) nearest = result;
    }
    section.AddNode(MakePtr<SectionNodeC>(*layer.GetStringline(i), nearest));
  }
  section.SortByOffset();
  section.CreateEdges();
  return section;
}
}

TEST_F(DesignTest, SectionOfALoadedLayer) {
  Fill(ROAD);
  CollectionC<Ptr<LayerC>> layers;
  ASSERT_TRUE(LoaderC().LoadLayers(job.Get(), layers));
  ASSERT_EQ(layers.GetCount(), 1u);
  Ptr<LayerC> layer;
  layers.GetItem(0, layer);
  EXPECT_EQ(layer->GetStringlineCount(), 4u);
  EXPECT_EQ(layer->GetStringlineCount(LayerC::LS_WithoutCentreline), 3u);
  EXPECT_EQ(layer->GetStringline(0, LayerC::LS_WithoutCentreline)->GetName(), StringC(L"L1"));
  EXPECT_FALSE(layer->SetCentrelineId(4711));

  const SectionC section = Cut(*layer, 100);
  ASSERT_EQ(section.GetNodeCount(), 4u);
  EXPECT_EQ(section.GetEdgeCount(), 2u);  // R2 is a reference
  Ptr<SectionNodeC> left;
  section.GetNode(0, left);
  EXPECT_NEAR(left->GetSectionPt().GetX(), -3.5, 1e-6);
  EXPECT_NEAR(left->GetSectionPt().GetY(), 414 - 0.0875, 1e-6);
  EXPECT_NEAR(left->GetBasePt().GetZ(), 414 - 0.0875, 1e-6);
  Ptr<SectionEdgeC> edge;
  size_t index = 9;
  ASSERT_TRUE(section.FindEdge(2.0, 400.0, SectionC::SS_Vertical, edge, &index));
  EXPECT_EQ(index, 1u);
  ASSERT_TRUE(section.FindEdge(-8.0, DoubleC(), SectionC::SS_Vertical, edge, &index));  // outside: the outermost one
  EXPECT_EQ(index, 0u);

  job->Close();  // loaded layers outlive it
  EXPECT_EQ(Cut(*layer, 150).GetEdgeCount(), 2u);
  EXPECT_EQ(layer->GetCentreline()->GetDatabase(), nullptr);
}

TEST_F(DesignTest, EdgeOfAnOverhang) {
  SectionC section;
  const auto node = [&](double offset, double height) {
    auto made = MakePtr<SectionNodeC>(offset, height);
    section.AddNode(made);
    return made;
  };
  const auto a = node(0, 0), b = node(4, 0), c = node(4, 3), d = node(0, 3);
  for (const auto& [from, to] : {std::pair(a, b), std::pair(b, c), std::pair(c, d)})
    section.AddEdge(MakePtr<SectionEdgeC>(from, to));
  const auto find = [&](double offset, double height, SectionC::SearchT search) {
    Ptr<SectionEdgeC> edge;
    size_t index = 9;
    section.FindEdge(offset, height, search, edge, &index);
    return index;
  };
  EXPECT_EQ(find(1, 0.4, SectionC::SS_Vertical), 0u);
  EXPECT_EQ(find(1, 2.6, SectionC::SS_Vertical), 2u);
  EXPECT_EQ(find(3.8, 1.5, SectionC::SS_Perpendicular), 1u);
  EXPECT_EQ(find(6, 1.5, SectionC::SS_Perpendicular), 1u);
  c->SetIncluded(false);
  EXPECT_EQ(find(3.8, 1.5, SectionC::SS_Perpendicular), 0u);
  EXPECT_EQ(section.GetCurve()->GetSegmentCount(), 3);
}

TEST_F(DesignTest, TunnelProfileLines) {
  Fill(
      "job tunnel\nline CL at 0 0 azimuth 0 station 900\nstraight 300\nlayer Tube centreline CL lines (CL)\n"
      "section 1000 of Tube 0 0 line 4 0 arc 0 6 radius -5\nsection 1100 of Tube 0 0 line 4 0 arc 0 6 radius -5\n");
  const auto layer = LoadLayer(*job, L"Tube");
  ASSERT_TRUE(layer);
  const auto profile = layer->GetStringline(0, LayerC::LS_WithoutCentreline);
  ASSERT_TRUE(profile && profile->GetProfileCurve());
  EXPECT_EQ(profile->GetProfileCurve()->GetSegmentCount(), 2);
  ChainageInfoC info;
  ASSERT_TRUE(profile->GetChainageInfo(info));
  EXPECT_EQ(info.GetStart(), DoubleC(1000.0));
  EXPECT_EQ(info.GetEnd(), DoubleC(1000.0));
}

TEST_F(DesignTest, PointsDropOntoTheChosenTerrain) {
  Fill("job dtm\nface Low 0 0 10  10 0 10  0 10 10\nface Slope 0 0 100  10 0 100  0 10 90\n");
  Ptr<GMP::TerrainModelC> terrain;
  double height = 0;
  ASSERT_TRUE(LoadTerrainModel(*job, terrain));
  terrain->GetHeight(1, 1, height);
  EXPECT_EQ(height, 10);  // the first
  ASSERT_TRUE(SelectedLayerAccessorC(job.Get()).StoreSelectedLayerId(job->FindFeature(L"Slope", ~0u).GetUniqueId()));
  ASSERT_TRUE(LoadTerrainModel(*job, terrain));
  DtmC dtm(terrain);
  DropResultC drop;
  GMP::TriangleC triangle{{}, {}, {}};
  EXPECT_FALSE(dtm.GetCurrentTriangle(triangle));
  ASSERT_TRUE(dtm.Drop({2, 4, 500}, drop));
  EXPECT_NEAR(drop.GetHeight().GetDbl(), 96, 1e-9);
  EXPECT_NEAR(drop.GetFallDirection().GetDbl(), 0, 1e-9);  // north
  EXPECT_NEAR(drop.GetFallRatio().GetDbl(), 0.75 * PI, 1e-9);
  EXPECT_TRUE(dtm.GetCurrentTriangle(triangle));
  EXPECT_FALSE(dtm.Drop({20, 4, 500}, drop));
  EXPECT_FALSE(drop.IsValid() || drop.GetFallRatio().IsValid() || dtm.GetCurrentTriangle(triangle));
}
}
