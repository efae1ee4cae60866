#pragma once
#include <charconv>
#include <deque>
#include <random>
#include <sstream>

#include "base/Clock.h"
#include "base/Cpi.h"
#include "geometry/Cvt.h"
#include "measure/Sensor.h"
#include "measure/Sim.h"

// What the simulated instruments look at, and how they are built. Only the words of the simulation and tests write it.
namespace SIM {
constexpr double EARTH_RADIUS = 6378137.0;
constexpr double GON = ZETA::PI / 200;

struct MoverS {  // a prism that may be on its way
  PrismC prism;
  PlaceC target;
  BSS::ClockTimeT start{}, arrival{};
};

struct SightS {
  double azimuth = 0, zenith = 0, distance = 0;  // as seen along the bent ray; radians, slope metres
};

struct SceneS {
  std::map<std::string, MoverS> prisms;
  std::vector<TriangleC> surfaces;
  std::optional<double> ground;
  StationC station;
  RoverC rover;
  ReferenceC reference;

  bool noise = true;
  unsigned seed = 1, shots = 0;
  double speed = 1;  // 0: what an instrument does is done in the next turn of the queue
  double collimation = 0, index = 0, tiltingAxis = 0;
  int failError = TPI::ME_Void, failCount = 0;

  bool hasTps = true, hasReceiver = true;
  uint32_t capabilities = TPI::CAP_Distance | TPI::CAP_Motors | TPI::CAP_Aiming | TPI::CAP_Lock |
                          TPI::CAP_LaserPointer | TPI::CAP_Search | TPI::CAP_PreciseMode | TPI::CAP_SearchAfterAiming |
                          TPI::CAP_Scanner | TPI::CAP_OwnHeight;
  int typeNumber = 60;
  std::optional<int> radioMs;  // a radio link to the total station: tracked distances are that long on their way
  std::set<unsigned> features{CPI::FEATURE_RunningGnssIds, CPI::FEATURE_FullStakeout, CPI::FEATURE_OverviewCamera,
                              CPI::FEATURE_TelescopeCamera};
  int solution = 4;  // of the receiver: 4 fixed, 3 float, 2 code, 0 none
  CVT::CoordSystemDefC system;

  std::optional<double> rangeletDistance, rangeletInclination, heading;
  std::deque<std::string> hooks;  // calls of the measuring bases, newest last
};
SceneS& Scene();

PlaceC WhereIs(const MoverS&);
PlaceC TiltingAxis(const StationC&);
SightS SightTo(const PlaceC& from, const PlaceC& target, double refraction);
PlaceC PointAlong(const RayC&, double distance, double refraction);  // the inverse of SightTo
double Turned(double angle);                                         // into [0, 2 pi)
double Between(double from, double to);                              // to - from in (-pi, pi]
double Separation(const SightS&, double azimuth, double zenith);     // angle between two sights

// Normal deviates that depend on the seed and the number of the shot alone.
class NoiseC {
 public:
  explicit NoiseC(unsigned shot);
  double operator()(double sigma);

 private:
  std::mt19937 m_engine;
  std::normal_distribution<double> m_normal;
};

template <class... A>
void NoteHook(const char* format, const A&... args) {
  auto& hooks = Scene().hooks;
  hooks.push_back(StrFormatA(format, args...));
  if (hooks.size() > 500) hooks.pop_front();
}
}
