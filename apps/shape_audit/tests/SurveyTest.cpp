#include "brannlib/tests/SurveySite.h"
#include "geometry/Cvt.h"
#include "primitives/SAU_Planes.h"
#include "results/SAU_SurveyController.h"

namespace {
using namespace SAU;

// Points are compared with a floor. P1 is 52 m high, the ground below the rover 450 m.
class Survey : public SurveySite {
 protected:
  void SetFloor(double height) {
    const auto floor = std::make_shared<PlaneHz>();
    floor->AddPoint({0, 0, height}, L"F");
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
  SetFloor(50);
  Start(std::make_unique<SurveyTpsController>(*model));
  s.F(1);
  ExpectDeviation(2);
}

TEST_F(Survey, ReceiverStoresItToo) {
  constexpr double degree = std::numbers::pi / 180;
  const CVT::CoordSystemDefC grid{.name = L"Site",
                                  .kind = CVT::CoordSystemDefC::CST_Classic,
                                  .ellipsoid = CVT::EllipsoidC{L"WGS84"},
                                  .projection = CVT::ProjectionC{L"TM", 1, {0, 0, 9 * degree, 47 * degree, 0, 1}}};
  s.Invoke([&] { CVT::SetActiveDefinition(std::make_shared<CVT::CoordSystemDefC>(grid)); });
  sim("system gnss");
  SetFloor(450.3);
  Start(std::make_unique<SurveyGpsController>(*model));
  s.Advance(2);
  s.F(1);
  s.Advance(3);
  s.F(1);
  s.F(1);
  ExpectDeviation(-0.3);
}
}
