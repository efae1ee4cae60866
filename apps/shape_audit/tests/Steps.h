#pragma once
#include "gui/Script.h"
#include "primitives/SAU_Axis.h"

namespace SAU {
// The app with a job that has one point, A.
inline void StartWithPoint(GUI::ScriptC& s, const std::string& place) {
  for (const std::string& line : {std::string("point A"), "  position class=35 " + place})
    s.Do("file Local/Data/p.txt " + line);
  s.Do("fill Local/Data/p.txt");
  s.Do("start 15035");
}
// From the points page to the results, with all points of the job.
inline void CompareJobPoints(GUI::ScriptC& s) {
  for (const char* line : {"tick \"Points of the job\"", "f1", "f5", "f1", "f1", "f1"}) s.Do(line);
}
// For sections.
inline std::shared_ptr<Axis> MakeStraight(const Point& from, const Point& to) {
  auto axis = std::make_shared<Axis>();
  axis->AddPoint(from, {}), axis->AddPoint(to, {});
  return axis;
}
}
