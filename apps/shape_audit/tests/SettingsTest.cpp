#include <gtest/gtest.h>

#include "Steps.h"
#include "app/AblTest.h"
#include "base/Log.h"
#include "calculation/SAU_CalculationCommand.h"
#include "sections/SAU_SectionsCommand.h"

namespace {
using namespace SAU;
using ConfigT = AppConfigModel;

std::vector<Point> MakeGrid(double height) {
  std::vector<Point> points;
  for (int x = 0; x <= 30; ++x) {
    for (int y = 0; y <= 30; ++y) points.push_back({double(x), double(y), height + 0.01 * (x % 2)});
  }
  return points;
}

// A floor lies 30 cm above the former one, which was measured as points.
class Settings : public testing::Test {
 protected:
  void SetUp() override {
    ABL::AblTestC::NewJob("settings");
    s.AnswerAlways(8003, GUI::MessageDialogC::MBR_Yes);
    s.Invoke([this] {
      model = Ptr<AppModel>(new AppModel);
      config().SetItemVal(ConfigT::MI_FilterMinDistanceBetweenPoints, 5.0);
      model->SetReference(std::make_shared<Surface>(MakeGrid(5)), L"Former floor", RS_JobPoints);
      VectorPointCloud cloud;
      for (const Point& point : MakeGrid(5.3)) cloud.AddPoint(point);
      model->SetComparedCloud(std::move(cloud), L"", PCS_File);
      ASSERT_TRUE(CalculationCommand(*model).Execute());
    });
  }
  ConfigT& config() { return *model->GetConfigModel(); }
  template <class T>
  void Change(ConfigT::ItemT item, T value) {
    T former{};
    ASSERT_TRUE(config().GetItemVal(item, former));
    config().SetItemVal(item, value);
    config().AddChangedItems({{item, double(former)}});
  }
  // Of all points; 0: some have another one
  double GetDeviation(std::span<const double> deviations) {
    const auto isNear = [](double mean) {
      return [mean](double deviation) { return std::abs(deviation - mean) < 0.011; };
    };
    for (const double mean : {-0.3, 0.3}) {
      if (!deviations.empty() && std::all_of(deviations.begin(), deviations.end(), isNear(mean))) return mean;
    }
    return 0;
  }
  double GetDeviation() { return GetDeviation(model->GetComparedCloud().GetScalars(ProjectionData::S_Distance)); }
  GUI::ScriptC s;
  Ptr<AppModel> model;
};

TEST_F(Settings, CalculationLogsItsMemory) {
  const auto lines = LOG::Tail("SAU_ShapeAudit", 100);
  EXPECT_TRUE(std::ranges::any_of(lines, [](const auto& line) { return line.find("Consumed memory") != line.npos; }));
}

TEST_F(Settings, CountForTheSectionsAtOnce) {
  s.Invoke([this] {
    const Ptr<SectionsModel> sections(new SectionsModel);
    sections->TakeAxis(MakeStraight({0.5, 15, 5}, {30, 15, 5}));
    sections->SetItemVal(MI_SecEndDist, 20.0);
    SectionsCommand command(*model, *sections);
    ASSERT_TRUE(command.Execute());
    ASSERT_EQ(sections->Sections.size(), 3u);
    const size_t count = sections->Sections[0]->cloud.GetPointCount();
    EXPECT_FALSE(command.AreSectionsOld());

    Change(ConfigT::MI_InvertProjectionSign, true);
    Change(ConfigT::MI_CalcMaxDist, 0.0);  // all points lie below now
    ApplySettings(*model, true);
    EXPECT_TRUE(command.AreSectionsOld());
    ASSERT_TRUE(command.Execute());
    ASSERT_EQ(sections->Sections.size(), 3u);
    for (const auto& section : sections->Sections) {
      EXPECT_EQ(section->cloud.GetPointCount(), count);
      EXPECT_EQ(GetDeviation(section->cloud.GetScalars(ProjectionData::S_Distance)), -0.3);
    }
  });
}

TEST_F(Settings, ComeBackWhenTheCalculationIsCancelled) {
  ASSERT_EQ(GetDeviation(), 0.3);
  s.CancelAt(50);
  s.Invoke([this] {
    Change(ConfigT::MI_InvertProjectionSign, true);
    Change(ConfigT::MI_CalcMaxDist, 0.4);
    ApplySettings(*model, true);
  });
  EXPECT_EQ(GetDeviation(), 0.3);
  EXPECT_FALSE(config().GetFlag(ConfigT::MI_InvertProjectionSign));
  EXPECT_EQ(config().GetReal(ConfigT::MI_CalcMaxDist), 0.4) << "it needs no calculation";
  s.Invoke([this] {
    config().Load();
    EXPECT_FALSE(config().GetFlag(ConfigT::MI_InvertProjectionSign)) << "nor does the next start find it";
    Change(ConfigT::MI_InvertProjectionSign, true);
    ApplySettings(*model, true);
  });
  EXPECT_EQ(GetDeviation(), -0.3);
}

TEST_F(Settings, FormerMeshComesBackWithItsDeviations) {
  s.Invoke([this] {
    const auto reference = model->GetReference();
    const auto surface = reference->GetMesh()->GetSurface();
    const MeshSettings settings = config().GetMeshSettings();
    FormerReference former(*model);
    Change(ConfigT::MI_MeshDeviationError, 0.001);
    ApplySettings(*model, true);
    EXPECT_NE(reference->GetMesh()->GetSurface(), surface);
    EXPECT_TRUE(reference->IsMeshOld(settings));
    former.Restore();
    EXPECT_EQ(reference->GetMesh()->GetSurface(), surface);
    EXPECT_FALSE(reference->IsMeshOld(settings));
    EXPECT_EQ(GetDeviation(), 0.3);
  });
  EXPECT_EQ(s.Infos().size(), 2u) << "triangles of the first surface and of the second";
}
}
