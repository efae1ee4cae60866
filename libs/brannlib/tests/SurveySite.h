#pragma once
#include <gtest/gtest.h>

#include "app/AblTest.h"
#include "gui/Application.h"
#include "job/Filters.h"
#include "job/Points.h"
#include "measure/Sim.h"

// A job and a simulated site: a station at 1000 2000 50 that knows where it is, two prisms, a rover.
class SurveySite : public testing::Test, protected SIM::SiteC {
 protected:
  SurveySite()
      : SiteC("site", {"prism P1 1030 2040 52", "prism P2 1000 2050 51", "rover 1000 2000 450 pole=2.000", "aim P1"}) {}
  template <class ControllerT>
  ControllerT* Start(std::unique_ptr<ControllerT> controller) {
    ControllerT* const started = controller.get();
    auto app = std::make_unique<GUI::SingleControllerAppC>();
    EXPECT_TRUE(app->SetController(std::move(controller)));
    s.Start(std::move(app), 20000);
    return started;
  }
  std::vector<ODM::DbTechnicalPointRefC> Stored(int cls = SDI::PositionC::CC_Measured) const {
    std::vector<ODM::DbTechnicalPointRefC> found;
    for (const auto& record : ODM::DbTechnicalPointExtentC(*job).Select())
      if (record->GetCoordinateClass() == cls) found.push_back(record);
    return found;
  }
  static void ExpectAt(const SDI::PositionC& position, double east, double north, double height) {
    EXPECT_NEAR(position.GetOrd2(), east, 0.002);
    EXPECT_NEAR(position.GetOrd1(), north, 0.002);
    EXPECT_NEAR(position.GetOrd3(), height, 0.002);
  }
};
