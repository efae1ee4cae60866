#pragma once
#include <gtest/gtest.h>

#include "resection/WZD_Resection.h"

namespace WZD {
struct PlaceS {
  double east, north, height;
};

// A station that is known to the test, and what an instrument on it reads when its circle is off by `turn`.
struct SiteS {
  PlaceS station{1000, 2000, 50};
  double turn = 1.2, instrumentHeight = 1.6;

  std::shared_ptr<ResectionTarget> Sight(const wchar_t* name, PlaceS p, PlaceS given) const {
    using M = SDI::TPSMeasDataC;
    const double east = p.east - station.east, north = p.north - station.north;
    double hz = std::atan2(east, north) - turn;
    if (hz < 0) hz += 2 * ZETA::PI;
    if (hz < 0) hz += 2 * ZETA::PI;
    M m;
    m.SetHzAngle(hz);
    m.SetHorizontalDist(std::hypot(east, north));
    m.SetHeightDiff(p.height - station.height);
    m.SetValidFlags(M::V_HzAngle | M::V_HzDist | M::V_HeightDiff);
    auto target = ResectionTarget::Create();
    target->SetName(name);
    target->SetObservation(m, {});
    target->SetControlPoint(SDI::PositionC::InGrid(given.north, given.east, given.height));
    return target;
  }
  std::shared_ptr<ResectionTarget> Sight(const wchar_t* name, PlaceS p) const { return Sight(name, p, p); }

  SDI::TPSSetupDataC SetupOld() const {
    SDI::TPSSetupDataC setup;
    setup.SetInstrumentHeight(float(instrumentHeight));
    setup.SetSetupStatus(SDI::TPSSetupDataC::ISS_Active);
    setup.SetStationPosition(SDI::PositionC::InGrid(0, 0, 0));
    return setup;
  }
  void Prepare(Resection& resection) const {
    resection.SetSetupOld(SetupOld());
    resection.SetTpsCorrection({});
  }
};

inline void ExpectAt(const SDI::PositionC& station, PlaceS expected, double tolerance = 1e-4) {
  EXPECT_NEAR(station.GetOrd2(), expected.east, tolerance);
  EXPECT_NEAR(station.GetOrd1(), expected.north, tolerance);
  EXPECT_NEAR(station.GetOrd3(), expected.height, tolerance);
}
}
