#pragma once
#include "base/Std.h"
#include "gui/Script.h"

namespace SIM {
struct HitC { double distance = 0;  std::string prism; };   // metres along the beam; empty for a surface
class WorldC {
public:
  static WorldC& Instance();
  void Reset();                               // empty scene, default instruments, seed 1
  bool Command(const std::string& line, std::string& answer);   // a word of the simulation; false: answer says what is wrong
  void AddPrism(const struct PrismC&); void AddSurface(const struct TriangleC&); void SetStation(const struct StationC&); void SetRover(const struct RoverC&);
  std::optional<HitC> Look(const struct RayC&, const struct EdmBeamC&) const; // what a beam meets first
};
class ScriptSimC { public: explicit ScriptSimC(GUI::ScriptC&);  std::string operator()(const std::string& line);  void Idle(std::chrono::seconds); };   // for tests
}
