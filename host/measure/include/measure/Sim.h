#pragma once
#include "base/Std.h"
#include "gui/Script.h"

namespace ODM {
class DbDatabaseC;
}

namespace SIM {
// grid, metres
struct PlaceC {
  double easting = 0, northing = 0, height = 0;
};

struct PrismC {
  std::string name;
  PlaceC centre;
  int type = 2;
  double constant = 0;  // its TRUE one, metres
  bool visible = true;
};

struct TriangleC {
  std::array<PlaceC, 3> corners;
  uint32_t colour = 0xA09080;  // 0xRRGGBB
};

// where the total station really stands, in what air
struct StationC {
  PlaceC ground;
  double instrumentHeight = 0;
  double zero = 0;  // grid bearing of the circle's zero; radians
  double tiltLength = 0, tiltCross = 0;
  double airPpm = 0, refraction = 0.13;
};

struct RoverC {
  PlaceC ground;
  double pole = 2;  // antenna above the ground
};

// the station whose corrections the rover gets
struct ReferenceC {
  int id = 1;
  std::optional<PlaceC> ground;  // none: some kilometres from the rover
  double antennaHeight = 1.5;
};

// direction at its start; it bends with the scene's refraction
struct RayC {
  PlaceC from;
  double azimuth = 0, zenith = 0;
};

// meets a prism that lies within radius + spread * distance of the ray
struct EdmBeamC {
  double prismRadius = 0.03, spread = 0.0004;
};

struct HitC {
  double distance = 0;  // slope distance, metres
  std::string prism;    // empty: a surface
  double facing = 1;    // cosine between ray and surface normal
  uint32_t colour = 0;
  bool ground = false;
};

class WorldC {
 public:
  static WorldC& Instance();
  void Reset();  // empty scene, default instruments, seed 1
  // a word of the simulation; false: answer says what is wrong
  bool Command(const std::string& line, std::string& answer);
  void AddPrism(const PrismC&);
  void AddSurface(const TriangleC&);
  void SetStation(const StationC&);
  RoverC GetRover() const;
  std::vector<PrismC> GetPrisms() const;                         // by name, where they are now
  std::optional<HitC> Look(const RayC&, const EdmBeamC&) const;  // what a beam meets first
};

// for tests
class ScriptSimC {
 public:
  explicit ScriptSimC(GUI::ScriptC&);
  std::string operator()(const std::string& line);
  void Idle(std::chrono::seconds);

 private:
  GUI::ScriptC* m_script = nullptr;
};

// Where most tests of measuring begin: a new job, and a total station set up in it. It stands on ST1 at 1000 east, 2000
// north, 50 high, 1.6 m above the ground; the zero of its circle lies somewhere. It measures at once and without noise.
// In a script: site NAME.
class SiteC {
 public:
  // words: further ones of the simulation, "prism P1 1000 2050 51.6"
  explicit SiteC(const char* jobName, std::initializer_list<const char*> words = {});

  GUI::ScriptC s;
  ScriptSimC sim{s};
  ODM::DbDatabaseC* job;
};
}
