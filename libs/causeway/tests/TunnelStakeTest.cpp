#include <fstream>

#include "TunnelTest.h"
#include "causeway/setout/CWT_TunnelData.h"
#include "causeway/tunnel/CWT_ShotDiagram.h"
#include "causeway/tunnel/CWT_TunnelCalc.h"
#include "design/Import.h"
#include "job/NewPoint.h"

namespace CWT {
namespace {
class StakeMethodC : public TunnelSetoutMethodI {
 public:
  StakeMethodC() : TunnelSetoutMethodI(std::make_unique<CW::InfoPageConfigC>(CW::SO_Profile, 0), nullptr) {
    SetModel(new StakeModelC);
    IgnoreMessages(true);
  }
  using TunnelSetoutMethodI::CalculateTunnelResults;
};
// A box of 8 by 6 m around the axis, from the lower left corner over the top: 28 m
constexpr char BOX[] =
    "job tunnel\nline CL at 0 0 azimuth 0 station 1000\nstraight 200\nprofile 0 50 200 50\n"
    "layer Tube centreline CL lines (CL)\n"
    "section 1000 of Tube -4 -1 line -4 5 line 4 5 line 4 -1 line -4 -1\n"
    "section 1200 of Tube -4 -1 line -4 5 line 4 5 line 4 -1 line -4 -1\n";
}

class TunnelStakeTest : public TunnelTest {};

TEST_F(TunnelStakeTest, DefinedPoints) {
  Fill(BOX);
  const TunnelStageT<StakeMethodC> stage;
  ASSERT_TRUE(stage.task->GetLayerFromDb());
  auto& model = static_cast<StakeModelC&>(*stage.method->GetSetoutModel());
  model.SetBool(CW::MVI_ApplyDefOff, true);
  model.SetChainage(CW::MVI_DefSta, RCL::ChainageC(1050));
  struct RowS {
    int definedBy, item;
    double value;
    int status;
    double east, height;
  };
  model.SetLong(SI_Element, 2), model.SetDouble(SI_ProfileOffset, 0.5);  // outside
  for (const RowS& row : {RowS{DB_DistanceAlong, SI_DistanceAlong, 8, TS_Ok, -2, 55.5},
                          {DB_Element, SI_ElementFraction, 0.75, TS_Ok, 2, 55.5},
                          {DB_DistanceFromTop, SI_DistanceFromTop, 6, TS_Ok, 4.5, 53},
                          {DB_DistanceFromTop, SI_DistanceFromTop, -14.5, TS_BeyondTop, 0, 0},
                          {DB_DistanceAlong, SI_DistanceAlong, 30, TS_BeyondProfile, 0, 0}}) {
    model.SetLong(SI_DefinedBy, row.definedBy), model.SetDouble(row.item, row.value);
    EXPECT_EQ(stage.method->CalcDesignPoint(false), row.status);
    if (row.status != TS_Ok) {  // the axis isn't staked instead
      EXPECT_FALSE(model.GetDouble(CW::MVI_DefEst).IsValid() || model.GetDouble(CW::MVI_DefHgt).IsValid());
      continue;
    }
    EXPECT_NEAR(model.GetDouble(CW::MVI_DefEst).GetDbl(), row.east, 1e-9);
    EXPECT_NEAR(model.GetDouble(CW::MVI_DefNor).GetDbl(), 50, 1e-9);
    EXPECT_NEAR(model.GetDouble(CW::MVI_DefHgt).GetDbl(), row.height, 1e-9);
  }

  // The method tells of such a place: the chainage isn't wrong
  EXPECT_EQ(stage.GetLayer().DefineStation(RCL::ChainageC(1060)), TS_BeyondProfile);

  // Where a measured point lies along the profile
  model.SetLong(SI_DefinedBy, DB_Offsets);
  EXPECT_NEAR(stage.Measure({4.2, 50, 53}), 0.2, 1e-9);
  EXPECT_EQ(model.GetLong(CW::MVI_ActElement), 3);
  EXPECT_NEAR(model.GetDouble(CW::MVI_ActDistAlongProfile).GetDbl(), 16, 1e-9);
  EXPECT_NEAR(model.GetDouble(CW::MVI_ActElementFraction).GetDbl(), 1.0 / 3, 1e-9);
  EXPECT_NEAR(model.GetDouble(CW::MVI_ActDistFromTop).GetDbl(), 6, 1e-9);
  TunnelCalcC::FootS foot;  // the right wall has moved outwards
  ASSERT_EQ(TunnelCalcC(*model.GetSection(), stage.GetLayer(), {}).ProjectShiftedPoint(0.3, 0.1, 4.5, 3, foot), TS_Ok);
  EXPECT_NEAR(foot.offset, 0.2, 1e-9);
  EXPECT_NEAR(foot.x, 4.3, 1e-9);
  EXPECT_NEAR(foot.y, 3, 1e-9);
  stage.method->ModifyPlot();
  EXPECT_EQ(model.GetSection()->GetAdditionalEdgeCount(), 1u);  // the way to the profile
}

// From the top of an open profile to its right foot and not, by a last digit too far, to the left one
TEST_F(TunnelStakeTest, FootOfAnOpenProfile) {
  constexpr char OPEN[] = " -3 1 line -3 3.99 line 3.5 5 line 3.5 0\n";
  Fill(
      "job tunnel\nline CL at 0 0 azimuth 0 station 1000\nstraight 200\nprofile 0 50 200 50\n"
      "layer Tube centreline CL lines (CL)\nsection 1000 of Tube" +
      std::string(OPEN) + "section 1200 of Tube" + OPEN);
  const TunnelStageT<StakeMethodC> stage;
  ASSERT_TRUE(stage.task->GetLayerFromDb());
  CW::CrossSectionC section, scaled;
  ASSERT_TRUE(static_cast<TunnelLayerC&>(*stage.task->GetSelectedLayer())
                  .CutLayerScaled(RCL::ChainageC(1050), section, scaled));
  const TunnelCalcC calc(section, stage.GetLayer(), {});
  double top = 0, before = 0, behind = 0, x = 0, y = 0;
  ASSERT_EQ(calc.GetTopPosition(top, before, behind), TS_Ok);
  ASSERT_EQ(calc.CalcPointByDistFromTop(behind, 0, x, y), TS_Ok);
  EXPECT_NEAR(x, 3.5, 1e-9);
  EXPECT_NEAR(y, 0, 1e-9);
}

// The axis alone can be staked, and nobody is told that there is no profile
TEST_F(TunnelStakeTest, WithoutProfiles) {
  Fill(std::string(BOX).substr(0, std::string_view(BOX).find("section")));
  const TunnelStageT<StakeMethodC> stage;
  ASSERT_TRUE(stage.task->GetLayerFromDb());
  EXPECT_TRUE(std::isnan(stage.Measure({1, 50, 53})));
  EXPECT_EQ(stage.method->CalculateTunnelResults(), TS_Ok);
  EXPECT_NEAR(stage.method->GetSetoutModel()->GetDouble(CW::MVI_ActHosPntCtl).GetDbl(), 1, 1e-9);
}

TEST_F(TunnelStakeTest, PointsOnTheFace) {
  Fill(BOX);
  const TunnelStageT<StakeMethodC> stage;
  ASSERT_TRUE(stage.task->GetLayerFromDb());
  auto& model = static_cast<StakeModelC&>(*stage.method->GetSetoutModel());
  ShotDiagramContainerC& diagram = model.GetShotDiagram();
  model.SetBool(CW::MVI_ApplyDefOff, true), model.SetBool(SI_UseDiagram, true);
  model.SetChainage(CW::MVI_DefSta, RCL::ChainageC(1050));
  const auto count = [&](int kind, double interval) {
    model.SetLong(SI_Diagram, kind), model.SetDouble(SI_Interval, interval);
    stage.method->CalcDesignPoint(false);
    return diagram.GetPointCount();
  };
  EXPECT_EQ(count(SD_WholeProfile, 7), 4u);  // closed: its beginning once
  EXPECT_EQ(count(SD_WholeProfile, 0), 0u);
  EXPECT_FALSE(model.GetDouble(CW::MVI_DefEst).IsValid() || model.GetDouble(CW::MVI_DefVosStkRef).IsValid());
  EXPECT_EQ(count(SD_WholeProfile, 1e-6), 0u);
  model.SetDouble(SI_AlongFrom, 0.0), model.SetDouble(SI_AlongTo, 10.0);
  EXPECT_EQ(count(SD_DistanceAlong, 4), 4u);  // 0, 4, 8 and the end
  model.SetDouble(SI_AlongTo, 40.0);
  EXPECT_EQ(count(SD_DistanceAlong, 7), 4u);  // not round it again
  model.SetDouble(SI_TopFrom, -5.0), model.SetDouble(SI_TopTo, 4.0);
  EXPECT_EQ(count(SD_DistanceFromTop, 2), 5u);
  model.SetLong(SI_ElementFrom, 4), model.SetLong(SI_ElementTo, 1);  // through the beginning: 4 m and 3 m
  model.SetDouble(SI_FractionFrom, 0.5), model.SetDouble(SI_FractionTo, 0.5);
  EXPECT_EQ(count(SD_Elements, 3.5), 3u);
  model.SetLong(SI_ElementFrom, 2), model.SetLong(SI_ElementTo, 2), model.SetDouble(SI_DiagramOffset, 0.5);
  model.SetDouble(SI_FractionFrom, 0.0), model.SetDouble(SI_FractionTo, 1.0);
  ASSERT_EQ(count(SD_Elements, 4), 3u);  // above the roof up to its end, not beside the wall behind it
  EXPECT_NEAR(diagram.GetPoint(2)->X.GetDbl(), 4, 1e-9);
  EXPECT_NEAR(diagram.GetPoint(2)->Y.GetDbl(), 5.5, 1e-9);
  model.SetDouble(SI_DiagramOffset, 0.0);
  model.SetBool(SI_AboveHeight, true), model.SetDouble(SI_Height, 2.0);
  ASSERT_EQ(count(SD_WholeProfile, 7), 3u);  // 14 m over the top
  EXPECT_NEAR(diagram.GetPoint(1)->X.GetDbl(), 0, 1e-9);

  // What is unchecked and what is current stays so, and the current point is the one that is staked
  diagram.SetSelected(2, false);
  EXPECT_TRUE(diagram.SelectPointById(1));
  ASSERT_EQ(stage.method->CalcDesignPoint(false), TS_Ok);
  EXPECT_FALSE(diagram.GetPoint(2)->IsSelected);
  EXPECT_NEAR(model.GetDouble(CW::MVI_DefHgt).GetDbl(), 55, 1e-9);
  EXPECT_NEAR(model.GetDouble(CW::MVI_DefEst).GetDbl(), 0, 1e-9);
}

// Whichever way the profile is drawn and however a point is defined: staking it leads to its own place on the slope
TEST_F(TunnelStakeTest, EachPointOnTheFaceLeadsBack) {
  for (const char* way : {"-4 -1 line -4 2 arc 4 2 radius 4 line 4 -1 line -4 -1",
                          "-4 -1 line 4 -1 line 4 2 arc -4 2 radius -4 line -4 -1"}) {
    New(std::string_view(way).starts_with("-4 -1 line 4") ? "Back" : "Clockwise");
    Fill(
        "job tunnel\nline CL at 0 0 azimuth 0 station 1000\nstraight 200\nprofile 0 50 200 60\n"
        "layer Tube centreline CL lines (CL)\nsection 1000 of Tube " +
        std::string(way) + "\nsection 1200 of Tube " + way + '\n');
    const TunnelStageT<StakeMethodC> stage;
    ASSERT_TRUE(stage.task->GetLayerFromDb());
    auto& model = static_cast<StakeModelC&>(*stage.method->GetSetoutModel());
    ShotDiagramContainerC& diagram = model.GetShotDiagram();
    model.SetBool(CW::MVI_ApplyDefOff, true), model.SetBool(SI_UseDiagram, true);
    model.SetDouble(SI_Interval, 1.7), model.SetDouble(SI_DiagramOffset, 0.3);
    model.SetDouble(SI_AlongTo, 20.0), model.SetDouble(SI_TopFrom, -5.0), model.SetDouble(SI_TopTo, 7.0);
    model.SetLong(SI_ElementTo, 3);
    for (int kind : {SD_DistanceAlong, SD_Elements, SD_DistanceFromTop, SD_WholeProfile}) {
      model.SetLong(SI_Diagram, kind);
      for (double chainage : {1050, 1080}) {  // half a metre up each ten
        model.SetChainage(CW::MVI_DefSta, RCL::ChainageC(chainage));
        ASSERT_EQ(stage.method->CalcDesignPoint(false), TS_Ok) << way << kind;
        EXPECT_GT(diagram.GetPointCount(), 6u) << way << kind;
        for (uint32_t id = 0; id < diagram.GetPointCount(); ++id) {
          ASSERT_TRUE(diagram.SelectPointById(id));
          ASSERT_EQ(stage.method->CalcDesignPoint(false), TS_Ok);
          const auto point = diagram.GetPoint(id);
          EXPECT_NEAR(model.GetDouble(CW::MVI_DefEst).GetDbl(), point->X.GetDbl(), 1e-6) << way << kind;
          EXPECT_NEAR(model.GetDouble(CW::MVI_DefHgt).GetDbl(), point->Height.GetDbl(), 1e-6) << way << kind;
          EXPECT_NEAR(point->Height.GetDbl(), 50 + (chainage - 1000) / 20 + point->Y.GetDbl(), 1e-9);
        }
      }
    }
  }
}

// Holes that were entered in a job, from the left over the top; what was measured there is none
TEST_F(TunnelStakeTest, PointsOfAJobOnTheFace) {
  Fill(BOX);
  ODM::DbDatabaseC& face = *ABL::AblTestC::NewJob("Face");
  ODM::DbTransactionC transaction(&face);
  transaction.Begin();
  const auto create = [&](const wchar_t* name, double x, double y, int coordinateClass) {
    SDI::PositionC place = SDI::PositionC::InGrid(y, x, 0);
    place.SetCoordinateClass(coordinateClass);
    ODM::CreateTechnicalPoint(face, name, place);
  };
  using enum SDI::PositionC::CoordinateClassT;
  create(L"Right", 2, 1, CC_Control), create(L"Left", -3, 1.5, CC_Control), create(L"Top", 0, 4, CC_Control);
  create(L"Measured", 1, 2, CC_Measured), create(L"Far", 1200, 2, CC_Control);
  transaction.Commit();

  const TunnelStageT<StakeMethodC> stage;
  ASSERT_TRUE(stage.task->GetLayerFromDb());
  auto& model = static_cast<StakeModelC&>(*stage.method->GetSetoutModel());
  model.SetBool(CW::MVI_ApplyDefOff, true), model.SetBool(SI_UseDiagram, true);
  ShotDiagramContainerC& diagram = model.GetShotDiagram();
  model.SetLong(SI_Diagram, SD_WholeProfile), model.SetChainage(CW::MVI_DefSta, RCL::ChainageC(1050));
  ASSERT_EQ(stage.method->CalcDesignPoint(false), TS_Ok);
  for (uint32_t i = 0; i < diagram.GetPointCount(); ++i) diagram.SetSelected(i, false);  // says nothing about the job
  model.SetLong(SI_Diagram, SD_WorkingJob);
  ASSERT_EQ(stage.method->CalcDesignPoint(false), TS_Ok);
  ASSERT_EQ(diagram.GetPointCount(), 3u);
  for (size_t i = 0; const wchar_t* name : {L"Left", L"Top", L"Right"}) {
    EXPECT_TRUE(diagram.GetPoint(i)->IsSelected);
    EXPECT_EQ(diagram.GetPoint(i++)->Name, StringC(name));
  }
  EXPECT_NEAR(model.GetDouble(CW::MVI_DefEst).GetDbl(), -3, 1e-9);
  EXPECT_NEAR(model.GetDouble(CW::MVI_DefHgt).GetDbl(), 51.5, 1e-9);
}

// Points on the wall beside the design, in their order around the tunnel
TEST_F(TunnelStakeTest, MeasuredProfiles) {
  Fill(BOX);
  const TunnelStageT<StakeMethodC> stage;
  ASSERT_TRUE(stage.task->GetLayerFromDb());
  ProfilesContainerC& profiles = static_cast<StakeModelC&>(*stage.method->GetSetoutModel()).GetProfiles();
  EXPECT_FALSE(profiles.UpdateCurrentProfile());
  int changes = 0;
  OBS::ObserverC observer([&](int event, int) { changes += event == CW::EV_ProfileChanged; });
  observer.Attach(profiles.GetSubject());
  for (int i = 0; i < 2; ++i) {  // surveyed again at the same chainage
    auto profile = MakePtr<ProfileInfoC>();
    profile->Chainage = RCL::ChainageC(1050), profile->ShfHor = 0.1;
    for (const auto& [x, y] : {std::pair(4.0, 2.0), {0.0, 5.2}, {-4.0, 2.0}, {0.0, -1.0}}) {
      auto point = MakePtr<MeasuredPointC>();
      point->Id = uint32_t(profile->Points.size()) + 1, point->X = x, point->Y = y;
      profile->Points.push_back(point);
    }
    profiles.AddProfile(profile);
    ASSERT_TRUE(profiles.SetCurrentProfile(size_t(i)) && profiles.UpdateCurrentProfile());
    EXPECT_TRUE(profiles.UpdateCurrentProfile());
  }
  EXPECT_EQ(changes, 2);
  std::map<uint32_t, double> offsets;
  for (const auto& point : profiles.GetCurrentProfile()->Points) offsets[point->Id] = point->ProfileOffset.GetDbl();
  EXPECT_NEAR(offsets[1], -0.1, 1e-9);
  EXPECT_NEAR(offsets[2], 0.2, 1e-9);
  EXPECT_NEAR(offsets[3], 0.1, 1e-9);
  EXPECT_EQ(profiles.GetCrossSectionMeasured()->GetEdgeCount(), 3u);
  Ptr<RCL::SectionNodeC> selected;
  EXPECT_TRUE(profiles.GetCrossSectionMeasured()->GetSelectedNode(selected));
  EXPECT_EQ(selected->GetId(), profiles.GetCurrentProfile()->Points.front()->Id);
  EXPECT_EQ(profiles.GetCrossSectionDefined()->GetAdditionalEdgeCount(), 4u);
}

// What the job keeps beside a tunnel comes into the task
TEST_F(TunnelStakeTest, TerrainOfAPart) {
  Fill(BOX);
  {
    ODM::DbTransactionC transaction(job);
    transaction.Begin();
    ODM::DbGenericResultAccessorC data;
    data.Attach(job->FindFeature(L"CL", 1u << ODM::DbFeatureC::FK_Line3D));
    data.StoreValue("_UseDtmFilter", ODM::DbVariantC(true));
    data.SetNumber("_DtmFilChainBeg", 30), data.SetNumber("_DtmFilChainEnd", 900);  // behind the end
    transaction.Commit();
  }
  const TunnelStageT<StakeMethodC> stage;
  ASSERT_TRUE(stage.task->GetLayerFromDb());
  EXPECT_TRUE(stage.task->IsUseDtmFilter());
  EXPECT_EQ(stage.task->GetDtmFilterChainageBegin(), RCL::ChainageC(1030));
  EXPECT_FALSE(stage.task->GetDtmFilterChainageEnd().IsValid());
}

// A stored point holds what was computed, and nothing else
TEST_F(TunnelStakeTest, StoredResults) {
  Fill(BOX);
  const TunnelStageT<InspectMethodC> stage;
  ASSERT_TRUE(stage.task->GetLayerFromDb());
  const Ptr<ODM::DbDatabaseC> target = ODM::DbDatabaseC::OpenInMemory(L"Measured");
  ODM::DbTransactionC transaction(target.Get());
  transaction.Begin();
  const auto store = [&](const GMP::Point3DC& point) {
    stage.Measure(point);
    auto result = target->Create<ODM::DbPointResultC>();
    EXPECT_TRUE(stage.method->GetSetoutModel()->StorePointResult(result));
    return result;
  };
  PointsAccessorC record;
  ODM::DbVariantC value;
  ASSERT_TRUE(record.Attach(store({4.2, 50, 53}), false));
  EXPECT_NEAR(record.GetDeltaTunnelSurf(), 0.2, 1e-9);
  for (const char* key : {"_ReflectorRad", "_ActRotAng", "_PendularLength", "_ActPendShfHor"})
    EXPECT_FALSE(record.ReadValue(key, value)) << key;
  ASSERT_TRUE(record.Attach(store({4.2, 300, 53}), false));  // beyond the end
  for (const char* key : {"_DeltaTunnelSurf", "_CurrentChainage", "_OffsetCLine", "_HeightDiffCLine"})
    EXPECT_FALSE(record.ReadValue(key, value)) << key;
  transaction.Commit();
}

// From a file of another program to the first checked point
TEST_F(TunnelStakeTest, ImportedTunnel) {
  const auto file = std::filesystem::temp_directory_path() / ("tube" + std::to_string(getpid()) + ".xml");
  std::ofstream(file)
      << "<?xml version='1.0'?><LandXML xmlns='http://www.landxml.org/schema/LandXML-1.2' version='1.2'><Units>"
         "<Metric linearUnit='meter'/></Units><Alignments><Alignment name='A1' length='100' staStart='500'><CoordGeom>"
         "<Line><Start>1000 2000</Start><End>1100 2000</End></Line></CoordGeom><Profile><ProfAlign name=''>"
         "<PVI>500 50</PVI><PVI>600 50</PVI></ProfAlign></Profile><CrossSects><CrossSect sta='550'>"
         "<DesignCrossSectSurf name='Tube' closedArea='true'><CrossSectPnt code='P'>-3 51</CrossSectPnt>"
         "<CrossSectPnt code='P'>-3 55</CrossSectPnt><CrossSectPnt code='P'>3 55</CrossSectPnt>"
         "<CrossSectPnt code='P'>3 51</CrossSectPnt></DesignCrossSectSurf></CrossSect></CrossSects></Alignment>"
         "</Alignments></LandXML>";
  {
    ODM::DbTransactionC transaction(job);
    transaction.Begin();
    job->GetJob()->SetKind(ODM::DbJobC::SK_Tunnel);
    transaction.Commit();
  }
  RCL::DesignImporterC::ReportS report;
  EXPECT_TRUE(RCL::DesignImporterC().Import(file, *job, report));
  std::filesystem::remove(file);
  TunnelBusinessC business;
  ASSERT_TRUE(Load(business));
  EXPECT_NEAR(Measure(business, {2003.1, 1020, 53}), 0.1, 1e-9);  // northing comes first in the file
}
}
