#include "CausewayTest.h"
#include "app/Jobs.h"
#include "base/Archive.h"
#include "causeway/config/CW_InfoPageConfig.h"
#include "causeway/config/CW_PanelInfo.h"
#include "causeway/design/CW_RoadLayer.h"
#include "causeway/lines/CW_InputLines.h"
#include "causeway/map/CW_MeasMapHandler.h"
#include "causeway/method/CW_LayerMethod.h"
#include "causeway/setout/CW_GeneralRoutines.h"
#include "causeway/setout/CW_PointLineCalc.h"
#include "causeway/setout/CW_Records.h"
#include "causeway/task/CW_ObjectWizardModel.h"
#include "causeway/task/CW_RoadTask.h"
#include "gui/Unattended.h"
#include "map/Scene.h"

namespace CW {
namespace {
constexpr const char* DESIGN =
    "job road\nline CL at 0 0 azimuth 0 station 100\nstraight 112.3\narc 87.7 radius 500\nprofile 0 10 150 10 200 12\n"
    "parallel L of CL -4 -0.1\nparallel R of CL 4 -0.1\nlayer Top centreline CL lines L CL R\n"
    "layer Base centreline CL lines L CL\n";
}

// The library as the screens use it: a staking method in the standard context
class StakingTest : public CausewayTest {
 protected:
  struct StakeInfoC : InfoPageConfigC {
    explicit StakeInfoC(SetoutTypeT type) : InfoPageConfigC(type, 0) {}
  };

  explicit StakingTest(SetoutTypeT type = SO_Layer)
      : StakingTest(std::make_unique<LayerSetoutMethodC>(std::make_unique<StakeInfoC>(type))) {}
  explicit StakingTest(std::unique_ptr<SetoutMethodI> used) {
    ConfigContainerC::Instance()->AddConfig(
        std::make_unique<BusinessConfigC>(ODM::DbApplicationC::AT_Causeway, std::make_unique<RoadLoaderC>(),
                                          std::move(used), std::array{MODEL_RoadConfig, MODEL_ObjectWizard}));
    settings = MakePtr<RoadConfigModelC>();
    task = MakePtr<ObjectWizardModelC>();
    ModelManagerC::Instance()->AddModel(MODEL_RoadConfig, settings);
    ModelManagerC::Instance()->AddModel(MODEL_ObjectWizard, task);
    ModelManagerC::Instance()->AddModel(MODEL_Road, MakePtr<BusinessRoadModelC>());
    method = ConfigContainerC::Instance()->GetActiveSetoutMethod();
    method->IgnoreMessages(true);
    model = method->GetSetoutModel();
  }
  ~StakingTest() override {
    ModelManagerC::Cleanup();
    ConfigContainerC::Cleanup();
  }
  void Load() {
    Fill(DESIGN);
    ASSERT_TRUE(task->GetLayerFromDb());
  }
  void Measure(double x, double y, double z) {
    model->SetPt3D(MVI_MeasPoint, GMP::Point3DC(x, y, z));
    method->CalculateAll();
  }

  Ptr<RoadConfigModelC> settings;
  Ptr<ObjectWizardModelC> task;
  SetoutMethodI* method;
  SetoutModelC* model;
};

TEST_F(StakingTest, DefinedHeightIsOneSum) {
  Load();
  model->SetChainage(MVI_DefSta, RCL::ChainageC(120.0));
  model->SetBool(MVI_ApplyDefOff, true), model->SetBool(MVI_UseDefHos, true);
  model->SetDouble(MVI_DefHosStkRef, 2.0), model->SetDouble(MVI_DefVosStkRef, 0.5);
  task->SetApplyShiftVert(true);
  task->SetChainageBeginVert(RCL::ChainageC(100.0)), task->SetChainageEndVert(RCL::ChainageC(200.0));
  task->SetShiftBeginVert(0.2);
  ASSERT_EQ(method->CalcDesignPoint(true), CW_OK);
  EXPECT_NEAR(model->GetDouble(MVI_DefEst).GetDbl(), 2, 1e-9);
  EXPECT_NEAR(model->GetDouble(MVI_DefNor).GetDbl(), 20, 1e-9);
  EXPECT_NEAR(model->GetDouble(MVI_DefHgt).GetDbl(), 10 - 0.05 + 0.2 + 0.5, 1e-9);

  Measure(1, 19, 10);
  EXPECT_NEAR(model->GetDouble(MVI_DelSta).GetDbl(), 1, 1e-9);
  EXPECT_NEAR(model->GetDouble(MVI_DelHosPntStk).GetDbl(), 1, 1e-9);
  EXPECT_NEAR(model->GetDouble(MVI_DelVosPntStk).GetDbl(), 0.65, 1e-9);
  EXPECT_NEAR(model->GetDouble(MVI_ActDstDefPnt).GetDbl(), std::numbers::sqrt2, 1e-9);
  EXPECT_NEAR(model->GetDouble(MVI_ShownAlong).GetDbl(), 1, 1e-9);  // along the alignment
  EXPECT_NEAR(model->GetDouble(MVI_ShownAcross).GetDbl(), 1, 1e-9);

  settings->SetItemVal(RoadConfigModelC::MI_bUseManualHeight, true);
  model->SetDouble(MVI_ManHgt, 20.0);
  Measure(1, 19, 10);
  EXPECT_NEAR(model->GetDouble(MVI_DelVosPntStk).GetDbl(), 10.7, 1e-9);
}

TEST_F(StakingTest, StepsFromStationToStation) {
  Load();
  const auto layer = PtrCast<RoadLayerC>(task->GetSelectedLayer());
  const auto step = [&](double from, double increment) {
    RCL::ChainageC chainage(from);
    return layer->IncrementStation(chainage, increment) ? chainage.GetValue().GetDbl() : 0.0;
  };
  EXPECT_NEAR(step(105, 20), 125, 1e-9);  // after a single point, before a chainage was typed
  model->SetChainage(MVI_DefStaBase, RCL::ChainageC(100.0));
  EXPECT_NEAR(step(105, 20), 120, 1e-9);
  EXPECT_NEAR(step(105, -20), 100, 1e-9);
  EXPECT_NEAR(step(105, 0), 105, 1e-9);
  EXPECT_EQ(step(300, 20), 0);
  EXPECT_EQ(step(100, -20), 0);
}

// Each tangent point before the next station is offered, in the direction of travel
TEST_F(StakingTest, StopsAtTangentPoints) {
  Load();  // 112.3 m along the alignment, 150 m along the profile
  const auto layer = PtrCast<RoadLayerC>(task->GetSelectedLayer());
  settings->SetItemVal(RoadConfigModelC::MI_bShowTangentPoint, true);
  model->SetChainage(MVI_DefStaBase, RCL::ChainageC(100.0));
  const auto step = [&](double from, double increment) {
    RCL::ChainageC chainage(from);
    script.Invoke([&] { layer->IncrementStation(chainage, increment); });
    return chainage.GetValue().GetDbl();
  };
  script.AnswerAlways(6609, GUI::MessageDialogC::MBR_Yes);
  EXPECT_NEAR(step(200, 20), 212.3, 1e-9);
  EXPECT_NEAR(step(200, 60), 212.3, 1e-9);
  EXPECT_NEAR(step(212.3, 60), 220, 1e-9);
  EXPECT_NEAR(step(260, -60), 250, 1e-9);
  script.AnswerAlways(6609, GUI::MessageDialogC::MBR_No);
  const size_t asked = script.Messages().size();
  EXPECT_NEAR(step(200, 100), 300, 1e-9);
  EXPECT_EQ(script.Messages().size(), asked + 2);
}

TEST_F(StakingTest, AsksOnceBeyondTheEndOfTheCentreline) {
  Load();
  method->IgnoreMessages(false);
  const auto measure = [&] { script.Invoke([&] { Measure(1, -5, 10); }); };
  script.AnswerAlways(6601, 3);  // no
  measure(), measure();
  EXPECT_EQ(script.Messages().size(), 1u);
  EXPECT_FALSE(model->GetDouble(MVI_ActHosPntCtl).IsValid());
  EXPECT_FALSE(model->GetChainage(MVI_ActSta).IsValid());

  task->ReloadLayer();           // other lines: the question comes again
  script.AnswerAlways(6601, 1);  // plan and heights
  measure(), measure();
  EXPECT_EQ(script.Messages().size(), 2u);
  EXPECT_NEAR(model->GetDouble(MVI_ActHosPntCtl).GetDbl(), 1, 1e-9);

  task->ReloadLayer();
  script.AnswerAlways(6601, 3);
  measure();
  EXPECT_FALSE(model->GetDouble(MVI_ActHosPntCtl).IsValid()) << "the yes was for the former lines";
}

// With a line more, and its layers in another order
TEST_F(StakingTest, ARoadThatComesAgain) {
  Load();
  ASSERT_TRUE(task->SetSelectedLayer(1));
  const uint32_t left = task->GetSelectedLayer()->GetStringline(1)->GetUniqueId();
  ASSERT_TRUE(task->SetSelectedLine({left, SRC_RoadJob, nullptr}, ObjectWizardModelC::LINE_Mid));
  job = ABL::AblTestC::NewJob("Road again", ABL::AppSystemInfoC::JM_RoadJob);
  Fill(
      "job road\nline CL at 0 0 azimuth 0 station 100\nstraight 200\nprofile 0 10 200 10\n"
      "parallel N of CL -9 -0.1\nparallel L of CL -4 -0.1\nlayer Base centreline CL lines N L CL\n"
      "layer Top centreline CL lines N CL\n");
  ASSERT_TRUE(task->GetLayerFromDb());
  EXPECT_EQ(task->GetSelectedLayer()->GetName(), StringC(L"Base"));
  EXPECT_EQ(task->GetSelectedLine(ObjectWizardModelC::LINE_Mid)->GetName(), StringC(L"L"));

  job = ABL::AblTestC::NewJob("Another road", ABL::AppSystemInfoC::JM_RoadJob);
  Fill("job road\nline CL at 0 0 azimuth 0 station 100\nstraight 200\nlayer Top centreline CL lines (CL)\n");
  ASSERT_TRUE(task->GetLayerFromDb());
  EXPECT_FALSE(task->GetSelectedLayer()) << "it has none of that name";
}

TEST_F(StakingTest, LimitsBeforeStoring) {
  StringC first, second, third;
  const auto check = [&](double plan, double toStake) {
    first.Empty(), second.Empty();
    model->SetDouble(MVI_ActDstDefPnt, plan), model->SetDouble(MVI_ToTargetHeight, toStake);
    EXPECT_TRUE(model->CheckTolerance(first, second, third));
  };
  check(0.02, 0.02);
  EXPECT_TRUE(first.IsEmpty() && second.IsEmpty());
  check(0.021, -0.03);  // the point lies above the design
  EXPECT_EQ(first, StringC(L"Distance to design point: 0.021 m"));
  EXPECT_EQ(second, StringC(L"Above the design: 0.030 m"));
  script.AnswerAlways(6617, GUI::MessageDialogC::MBR_Cancel);
  bool isStopped = false;
  script.Invoke([&] { isStopped = model->IsOutOfTolerance(); });
  EXPECT_TRUE(isStopped);
  {
    const GUI::UnattendedC nobody(0);
    EXPECT_TRUE(model->IsOutOfTolerance()) << "no answer is no consent";
  }
  settings->SetItemVal(RoadConfigModelC::MI_bQualityCheck, false);
  EXPECT_FALSE(model->IsOutOfTolerance());
}

TEST_F(StakingTest, ATaskComesBackWhole) {
  Load();
  ASSERT_TRUE(task->SetSelectedLayer(1));
  const uint32_t left = task->GetSelectedLayer()->GetStringline(0)->GetUniqueId();
  task->SetTaskName(task->GetDefaultTaskName());
  task->SetTaskCreator(L"Surveyor");
  task->SetShiftHoriz(SHIFT_ReverseArcs), task->SetApplyShiftHoriz(true), task->SetShiftEndHoriz(1.25);
  task->SetChainageBeginHoriz(RCL::ChainageC(110.5, 0)), task->SetSlopeMethod(-1);
  task->SetPlotChainage(RCL::ChainageC(123.4));
  ASSERT_TRUE(task->SetSelectedLine({left, SRC_RoadJob, nullptr}, ObjectWizardModelC::LINE_Mid));
  const ElementIdentityC selected = task->GetSelectedLineId(ObjectWizardModelC::LINE_Mid);
  ODM::DbDatabaseC* const other = ABL::AblTestC::NewJob("Data", ABL::AppSystemInfoC::JM_DataJob);
  std::istringstream sameNumbers(DESIGN);
  ASSERT_TRUE(RCL::FillDesign(*other, sameNumbers));
  const ElementIdentityC kerb(left, SRC_DataJob, other);
  ASSERT_TRUE(PtrCast<RoadLayerC>(task->GetSelectedLayer())->LoadStringlineFromJob(kerb));
  ASSERT_TRUE(task->SetSelectedLine(kerb, ObjectWizardModelC::LINE_2nd));
  EXPECT_TRUE(selected.IsValid(SRC_RoadJob) && !selected.IsValid(SRC_MeasJob));
  model->SetChainage(MVI_DefSta, RCL::ChainageC(130.0)), model->SetDouble(MVI_DefStaInc, 20.0);
  ASSERT_TRUE(task->StoreTask(false));
  const uint32_t id = task->GetCurrentTaskId();

  task->Init(ObjectWizardModelC::WD_All);
  ASSERT_TRUE(task->GetLayerFromDb());
  ASSERT_TRUE(task->LoadAllTasks(true));
  ASSERT_EQ(task->GetTaskCount(), 1);
  EXPECT_EQ(task->GetTask(0, SORT_Name)->Id, id);
  EXPECT_FALSE(task->LoadTask(id + 1000));
  EXPECT_EQ(task->GetCurrentTaskId(), 0u);
  ASSERT_TRUE(task->LoadTask(id));
  EXPECT_EQ(task->GetTaskCreator(), StringC(L"Surveyor"));
  EXPECT_EQ(task->GetSelectedLayerIndex(), 1u);
  EXPECT_EQ(task->GetSelectedLineId(ObjectWizardModelC::LINE_Mid).GetUniqueId(), left);
  EXPECT_FALSE(task->GetSelectedLine(ObjectWizardModelC::LINE_2nd)) << "that was a line of another job";
  EXPECT_EQ(task->GetShiftHoriz(), SHIFT_ReverseArcs);
  EXPECT_EQ(task->GetShiftEndHoriz(), 1.25);
  EXPECT_EQ(task->GetChainageBeginHoriz(), RCL::ChainageC(110.5, 0));
  EXPECT_FALSE(task->GetChainageEndHoriz().IsValid());
  EXPECT_EQ(task->GetSlopeMethod(), -1);
  EXPECT_EQ(task->GetPlotChainage(), RCL::ChainageC(123.4));
  EXPECT_EQ(model->GetChainage(MVI_DefSta), RCL::ChainageC(130.0));
  EXPECT_EQ(model->GetDouble(MVI_DefStaInc), RCL::DoubleC(20.0));
  EXPECT_TRUE(task->DeleteTask(id));
  EXPECT_EQ(task->GetTaskCount(), 0);

  ASSERT_TRUE(task->StoreTask(false));
  ABL::AblTestC::NewJob("Next road", ABL::AppSystemInfoC::JM_RoadJob);
  model->SetChainage(MVI_DefSta, RCL::ChainageC(140.0));
  EXPECT_TRUE(task->StoreSetoutData());
  const auto record = job->Get<ODM::DbGenericResultC>(task->GetCurrentTaskId());
  EXPECT_EQ(DbRoadTaskAccessorC(&*record).GetDefSta(), RCL::ChainageC(140.0)) << "in the job that it is from";
  EXPECT_TRUE(!task->LoadAllTasks(false) || task->GetTaskCount() == 0);
}

// A hinge on the ground comes back with its ground; without that job it has a height of its own
class SlopeTaskTest : public StakingTest {
 protected:
  SlopeTaskTest() : StakingTest(SO_ManualSlope) {}
};
TEST_F(SlopeTaskTest, AHingeOnATerrain) {
  using JobsT = ABL::AppSystemInfoC;
  Load();
  const auto ground = ABL::AblTestC::NewJob("Ground", JobsT::JM_DtmJob);
  std::istringstream terrains(
      "job dtm\nface A  0 0 1  9 0 1  0 9 1\nface B  0 0 2  9 0 2  0 9 2\nface C  0 0 3  9 0 3  0 9 3\n");
  ASSERT_TRUE(RCL::FillDesign(*ground, terrains));
  ASSERT_TRUE(task->GetDTMFromDb() && task->SetSelectedDTM(1));
  model->SetLong(MVI_ManHngType, 3), model->SetDouble(MVI_ManHngHgtDif, 0.4);
  ASSERT_TRUE(task->StoreTask(false));
  const uint32_t id = task->GetCurrentTaskId();
  task->SetSelectedDTM(0), model->SetLong(MVI_ManHngType, 1);
  ASSERT_TRUE(task->LoadTask(id));
  EXPECT_EQ(model->GetLong(MVI_ManHngType), 3);
  EXPECT_EQ(model->GetDouble(MVI_ManHngHgtDif), RCL::DoubleC(0.4));
  EXPECT_EQ(task->GetSelectedDTMIndex(), 1u);
  {
    ODM::DbTransactionC transaction(ground);
    transaction.Begin();
    ground->Get<ODM::DbFeatureC>(task->GetDTM(0)->GetUniqueId()).Delete();
    transaction.Commit();
  }
  ASSERT_TRUE(task->GetDTMFromDb());
  EXPECT_EQ(task->GetSelectedDTM()->GetDtmName(), StringC("B"));
  ABL::JobComboBoxC::ReleaseRole(JobsT::JM_DtmJob);
  ASSERT_TRUE(task->LoadTask(id));
  EXPECT_EQ(model->GetLong(MVI_ManHngType), 0);
}

// The map shows the terrain that is checked; there is no section of it
class TerrainCheckTest : public StakingTest {
 protected:
  struct TerrainMethodC : LayerSetoutMethodC {
    TerrainMethodC() : LayerSetoutMethodC(std::make_unique<StakeInfoC>(SO_CheckDtm)) {}
    void CalcMethodResults() override {}
  };
  TerrainCheckTest() : StakingTest(std::make_unique<TerrainMethodC>()) {}
};
TEST_F(TerrainCheckTest, MapOfATerrain) {
  const auto ground = ABL::AblTestC::NewJob("Ground", ABL::AppSystemInfoC::JM_DtmJob);
  std::istringstream terrain("job dtm\nface A  0 0 1  9 0 1  0 9 1\n");
  ASSERT_TRUE(RCL::FillDesign(*ground, terrain));
  GSV::GeospatialViewCtrlC map;
  MeasMapHandlerC handler(map, task->GetSetoutDataJob());
  handler.UpdateMap();
  const auto items = map.GetScene().GetItems(GSV::GSV_Plan);
  EXPECT_TRUE(std::ranges::any_of(items, [&](const auto& item) { return item.job == ground; }));
  EXPECT_FALSE(map.HasView(GSV::GSV_CrossSection));
}
// No road is needed for it: what is typed counts at once
TEST_F(TerrainCheckTest, AnOffset) {
  int computed = 0;
  OBS::ObserverC results([&](int event, int) { computed += event == EV_Calculated; });
  results.Attach(model->GetSubject());
  model->SetPt3D(MVI_MeasPoint, GMP::Point3DC(2, 2, 1.5));
  RoadCheckBoxC applies(MVI_ApplyDefOff, L"");
  applies.SetChecked(true);
  applies.GetSubject().Notify(GUI::CE_Toggled);
  EXPECT_EQ(computed, 1);
}

// Of a role only the bit of the centreline changes: R stays what it is for the layer
TEST_F(StakingTest, AnotherLineBecomesTheCentreline) {
  Load();
  const uint32_t right = task->GetSelectedLayer()->GetStringline(2)->GetUniqueId();
  const uint32_t middle = task->GetSelectedLayer()->GetCentrelineId();
  const auto getRole = [&](uint32_t line) {
    ODM::DbLayerMemberIteratorC members;
    job->Get<ODM::DbFeatureC>(line)->GetLayerMemberships().Select(members);
    members.First();
    return members.GetCurrent()->GetRole();
  };
  {
    ODM::DbTransactionC transaction(job);
    transaction.Begin();
    ODM::DbLayerMemberIteratorC members;
    job->Get<ODM::DbFeatureC>(right)->GetLayerMemberships().Select(members);
    members.First();
    members.GetCurrent()->SetRole(ODM::DbLayerMemberC::LR_LeftOut);
    transaction.Commit();
  }
  ASSERT_TRUE(task->SetSelectedLine({right, SRC_RoadJob, nullptr}, ObjectWizardModelC::LINE_Centre));
  EXPECT_EQ(getRole(right), ODM::DbLayerMemberC::LR_LeftOut | ODM::DbLayerMemberC::LR_Centreline);
  EXPECT_EQ(getRole(middle), 0);
}

// A line on its own carries its chainages, also after the layers were read again
class LocalLineTest : public StakingTest {
 protected:
  LocalLineTest() : StakingTest(SO_LocalLine) {}
};
TEST_F(LocalLineTest, KeepsItsChainages) {
  Load();
  const auto getLayer = [&] { return PtrCast<RoadLayerC>(task->GetSelectedLayer()); };
  const uint32_t right = getLayer()->GetStringline(2)->GetUniqueId();
  getLayer()->SetChainageStringlineId({right, SRC_RoadJob, nullptr}), getLayer()->SetCentrelineId(right);
  task->ReloadLayer();
  EXPECT_EQ(getLayer()->GetChainageStringline()->GetUniqueId(), right);
  EXPECT_EQ(getLayer()->GetCentrelineId(), right);
}

TEST_F(StakingTest, Shifts) {
  Load();
  task->SetApplyShiftHoriz(true);
  task->SetShiftEndHoriz(1);
  const auto shift = [&](ShiftT shape, double at, double from = 120, double to = 220) {
    RCL::DoubleC value;
    task->SetShiftHoriz(shape);
    const bool isComputed = CalcLineShift(RCL::ChainageC(at), RCL::ChainageC(from), RCL::ChainageC(to), value, true);
    EXPECT_EQ(isComputed, value.IsValid());
    return value.GetDbl();
  };
  EXPECT_NEAR(shift(SHIFT_Linear, 145), 0.25, 1e-9);
  EXPECT_NEAR(shift(SHIFT_Cubic, 140), 0.104, 1e-9);
  EXPECT_NEAR(shift(SHIFT_ReverseArcs, 170), 0.5, 1e-9);
  EXPECT_NEAR(shift(SHIFT_ReverseArcs, 220), 1, 1e-9);
  EXPECT_TRUE(std::isnan(shift(SHIFT_Linear, 230)));
  task->SetBeforeAfterHoriz(OUT_Holds);
  EXPECT_NEAR(shift(SHIFT_Linear, 230), 1, 1e-9);
  task->SetShiftEndHoriz(0);
  EXPECT_EQ(shift(SHIFT_ReverseArcs, 170), 0);
  EXPECT_EQ(shift(SHIFT_Linear, 120, 120, 120), 0);
}

// What was computed is in the record, and nothing else
TEST_F(StakingTest, RecordOfAPoint) {
  Load();
  Measure(2, 50, 10);
  ODM::DbPointResultRefC point;
  ODM::DbTransactionC transaction(job);
  transaction.Begin();
  point = job->Create<ODM::DbPointResultC>();
  ASSERT_TRUE(model->StorePointResult(point));
  transaction.Commit();
  auto* record = point->GetGenericResult("CWLayerPoints");
  ASSERT_TRUE(record);
  const ODM::DbGenericResultAccessorC fields(record);
  EXPECT_NEAR(fields.GetNumber("_CurrentChainage"), 150, 1e-9);
  EXPECT_NEAR(fields.GetNumber("_LayerHeightDiff"), 0.05, 1e-9);
  EXPECT_EQ(fields.GetText("_RStrlineName"), StringC(L"R"));
  for (const char* missing : {"_DefinedChainage", "_CLineRadius", "_DesignPtEasting", "_StakeDiff3D", "_ChainageInc"})
    EXPECT_TRUE(std::isnan(fields.GetNumber(missing))) << missing;
  EXPECT_EQ(ACS::DbPointsAccessorC().GetRoadScaleFactor(), 1);
  EXPECT_EQ(PanelInfoC().GetTitle(16), StringC(L"Configuration"));
}

// All of a stored version, or nothing
TEST_F(StakingTest, SettingsFromAnArchive) {
  const auto store = [](double corridor, int scale) {
    CPI::ConfigSetArchiveC archive(10040, 9);
    archive.SetVersionNumber(1);
    const auto write = [&](const auto&... values) { (archive.Write(values), ...); };
    write(short(0), short(8), L"P1", L"", short(1), true, false, short(1), 0.5, corridor, true, short(1), short(0),
          true, short(1), true, short(3), 0.02, 0.02, 0.02, 0.02, -0.02, false, L"", false, true, short(2), 0.02, 0.005,
          0.02, 0.02, short(0), short(4), false, L"", L"", true);
    if (scale > 0) write(double(scale), false);
    archive.Store();
  };
  double corridor = 0, factor = 0;
  store(55, 1);
  EXPECT_TRUE(settings->LoadConfigData());
  settings->GetItemVal(RoadConfigModelC::MI_dWorkingCorridor, corridor);
  EXPECT_EQ(corridor, 55);
  store(66, 0);  // it ends before the scale
  EXPECT_FALSE(settings->LoadConfigData());
  settings->GetItemVal(RoadConfigModelC::MI_dWorkingCorridor, corridor);
  settings->GetItemVal(RoadConfigModelC::MI_dScaleFactor, factor);
  EXPECT_EQ(corridor, 200);
  EXPECT_EQ(factor, 1);
}

TEST(PointLineCalc, PointAndLineInASection) {
  const PointLineCalcC down(0.0, 0.0, 10.0, -2.0, 4.0, 1.0);
  EXPECT_NEAR(down.GetDerivedValue10().GetDbl(), 1.7681918866447772, 1e-12);
  EXPECT_NEAR(down.GetDerivedValue11().GetDbl(), -0.8, 1e-12);
  EXPECT_NEAR(down.GetDerivedValue13().GetDbl(), -1.8, 1e-12);
  EXPECT_NEAR(down.GetDerivedValue14().GetDbl(), -9, 1e-12);
  EXPECT_NEAR(down.GetDerivedValue15().GetDbl(), 1.8 / std::sqrt(1.04), 1e-12);
  const PointLineCalcC level(0.0, 3.0, 10.0, 3.0, 4.0, 1.0);
  EXPECT_NEAR(level.GetDerivedValue10().GetDbl(), std::numbers::pi / 2, 1e-12);
  EXPECT_FALSE(level.GetDerivedValue14().IsValid());
}
}
