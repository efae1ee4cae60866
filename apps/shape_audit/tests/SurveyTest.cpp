#include "brannlib/tests/SurveySite.h"
#include "primitives/SAU_Planes.h"
#include "results/SAU_SurveyController.h"

namespace {
using namespace SAU;

// Points are compared with a floor 50 m high; P1 stands 2 m above it, the rover 400 m.
class Survey : public SurveySite {
 protected:
  Survey() {
    const auto floor = std::make_shared<PlaneHz>();
    floor->AddPoint({0, 0, 50}, L"F");
    EXPECT_TRUE(floor->Compute());
    model->SetReference(floor, L"F", RS_PlaneHz);
  }
  void ExpectDeviation(double deviation) {
    ASSERT_EQ(Stored().size(), 1u) << s.Dump();
    const VectorPointCloud* cloud = model->GetSurveyCloud();
    ASSERT_TRUE(cloud && cloud->GetPointCount() == 1);
    EXPECT_EQ(cloud->GetId(0), Stored()[0]->GetUniqueId());
    EXPECT_NEAR(cloud->GetProjection(0)[ProjectionData::S_Distance], deviation, 0.002);
    s.Back();
    s.Finish();
  }
  Ptr<AppModel> model{new AppModel};
};

TEST_F(Survey, TotalStationStoresTheDeviationOfTheStoredPosition) {
  Start(std::make_unique<SurveyTpsController>(*model));
  s.F(1);
  ExpectDeviation(2);
}

TEST_F(Survey, ReceiverStoresItToo) {
  sim("system gnss");
  Start(std::make_unique<SurveyGpsController>(*model));
  s.Advance(2);
  s.F(1);
  s.Advance(3);
  s.F(1);
  s.F(1);
  ExpectDeviation(400);
}
}
