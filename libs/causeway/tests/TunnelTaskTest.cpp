#include "CausewayTest.h"
#include "app/Helpers.h"
#include "base/Archive.h"
#include "causeway/design/CW_RoadLayer.h"
#include "causeway/method/CW_LayerMethod.h"
#include "causeway/task/CWT_TunnelObjectWizardModel.h"

namespace CWT {
class TunnelTaskTest : public CW::CausewayTest {};

// The values of a tunnel go with its task; those of another kind of set-out don't
TEST_F(TunnelTaskTest, TaskAndSettings) {
  CW::ContextC context;
  const CW::ContextScopeC scope(context);
  CW::ConfigContainerC::Instance()->AddConfig(std::make_unique<CW::BusinessConfigC>(
      ODM::DbApplicationC::AT_Tunneling, std::make_unique<CW::RoadLoaderC>(),
      std::make_unique<CW::LayerSetoutMethodC>(std::make_unique<CW::InfoPageConfigC>(CW::SO_CheckProfile, 0)),
      std::array{CW::MODEL_TunnelConfiguration, CW::MODEL_TunnelObjectWizard}));
  const auto settings = MakePtr<TunnelConfigModelC>();
  const auto task = MakePtr<TunnelObjectWizardModelC>();
  CW::ModelManagerC::Instance()->AddModel(CW::MODEL_TunnelConfiguration, settings);
  CW::ModelManagerC::Instance()->AddModel(CW::MODEL_TunnelObjectWizard, task);
  job = ABL::AblTestC::NewJob("Tube", ABL::AppSystemInfoC::JM_TunnelJob);
  Fill(
      "job tunnel\nline CL at 0 0 azimuth 0 station 900\nstraight 300\nlayer Tube centreline CL lines (CL)\n"
      "section 1000 of Tube 0 0 line 4 0 line 4 5 line 0 0\nsection 1100 of Tube 0 0 line 4 0 line 4 5 line 0 0\n");
  ASSERT_TRUE(task->GetLayerFromDb());
  EXPECT_TRUE(task->HasSelectedLayerProfiles());

  task->SetApplyShiftTunnel(true), task->SetShiftTunnelMethod(TSHIFT_Linear), task->SetShiftEndTunnel(0.3);
  task->SetChainageEndTunnel(RCL::ChainageC(1050.5));
  task->SetApplyReflectorRadius(true), task->SetReflectorRadius(0.04), task->SetJumboLength(7.0);
  ASSERT_TRUE(task->StoreTask(false));
  const uint32_t id = task->GetCurrentTaskId();
  task->Init(CW::ObjectWizardModelC::WD_All);
  EXPECT_EQ(task->GetShiftTunnelMethod(), TSHIFT_Constant);
  ASSERT_TRUE(task->GetLayerFromDb() && task->LoadTask(id));
  EXPECT_TRUE(task->IsApplyShiftTunnel());
  EXPECT_EQ(task->GetShiftTunnelMethod(), TSHIFT_Linear);
  EXPECT_EQ(task->GetShiftEndTunnel(), 0.3);
  EXPECT_EQ(task->GetChainageEndTunnel(), RCL::ChainageC(1050.5));
  EXPECT_EQ(task->GetReflectorRadius(), RCL::DoubleC(0.04));
  EXPECT_EQ(task->GetJumboLength(), RCL::DoubleC(2.0));  // of staking a face

  ASSERT_TRUE(ABL::WriteToJob(job, [&] {  // as it is after staking a face
    job->Get<ODM::DbGenericResultC>(id)->RemoveField("_ApplyReflRadius");
    return true;
  }));
  ASSERT_TRUE(task->LoadTask(id));
  EXPECT_FALSE(task->IsApplyReflectorRadius());

  CW::SetoutMethodContainerC& methods =
      *CW::ConfigContainerC::Instance()->GetActiveConfig()->GetSetoutMethodContainer();
  methods.AddSetoutMethod(
      std::make_unique<CW::LayerSetoutMethodC>(std::make_unique<CW::InfoPageConfigC>(CW::SO_Scan, 0)));
  methods.SetActiveSetoutMethod(CW::SO_Scan);
  task->SetScanTask(2), task->SetScanMode(3);  // of the task before
  ASSERT_TRUE(task->LoadTask(id));
  EXPECT_EQ(task->GetScanTask(), 0);
  EXPECT_EQ(task->GetScanMode(), 1);
  EXPECT_EQ(task->GetScanInterval(), RCL::DoubleC(0.5));
  methods.SetActiveSetoutMethod(CW::SO_CheckProfile);

  task->SetScanUnderBreakLimit({}), task->SetScanInterval(0.7);
  task->SetFurtherValueA(2.5), task->SetFurtherValueB(3), task->SetFurtherFlagF(true);  // of another program
  ASSERT_TRUE(task->SetDefaultValuesToConfigSet());
  task->SetScanInterval(0.1), task->SetScanUnderBreakLimit(0.2);
  task->SetFurtherValueA({}), task->SetFurtherValueB(0), task->SetFurtherFlagF(false);
  ASSERT_TRUE(task->GetDefaultValuesFromConfigSet());
  EXPECT_EQ(task->GetScanInterval(), RCL::DoubleC(0.7));
  EXPECT_FALSE(task->GetScanUnderBreakLimit().IsValid());
  EXPECT_EQ(task->GetFurtherValueA(), RCL::DoubleC(2.5));
  EXPECT_EQ(task->GetFurtherValueB(), 3);
  EXPECT_TRUE(task->IsFurtherFlagF());

  // Values of the road, the number of the block, values of the tunnel
  CPI::ConfigSetArchiveC archive(10130, 10130);
  archive.SetVersionNumber(5);
  const auto write = [&](const auto&... values) { (archive.Write(values), ...); };
  write(short(0), short(8), L"", L"", short(1), true, false, short(1), 0.5, 30.0, true, short(1), short(0), true,
        short(1), true, short(3), 0.02, 0.02, 0.02, 0.02, -0.02, false, L"", false, true, short(2), 0.02, 0.005, 0.02,
        0.02, short(0), short(4), false, L"", L"", true, 1.0, false, false, 30.0, false, false, false);
  write(uint32_t(5), short(1), short(1), 0.05, short(1), short(0), 0.5, 0.0, short(1), short(0), -0.04, true, 2.5);
  archive.Store();
  ASSERT_TRUE(settings->LoadConfigData());
  double corridor = 0, lower = 0, length = 0;
  settings->GetItemVal(TunnelConfigModelC::MI_dWorkingCorridor, corridor);
  settings->GetItemVal(TunnelConfigModelC::MI_dQualityProfileLowerLimit, lower);
  settings->GetItemVal(TunnelConfigModelC::MI_PendularLength, length);
  EXPECT_EQ(corridor, 30);
  EXPECT_EQ(lower, -0.04);
  EXPECT_EQ(length, 2.5);
  EXPECT_TRUE(task->IsApplyPendularShift());
}
}
