#pragma once
#include <gtest/gtest.h>

#include "measure/Sim.h"
#include "results/WPX_Measurements.h"
#include "sets/WPX_PositionSetModel.h"

// Three prisms on a slope, for tests.
using namespace WPX;

inline PositionPtr MakePosition(const wchar_t* name, double east, double north, double height) {
  auto position = std::make_shared<Position>();
  position->Name = name;
  position->Design = position->Last = {east, north, height};
  return position;
}

inline void AddThree(MonitoringSet& set) {
  set.Name = L"Dam";
  set.Positions.push_back(MakePosition(L"P1", 1020, 2040, 55));
  set.Positions.push_back(MakePosition(L"P2", 1000, 2050, 56));
  set.Positions.push_back(MakePosition(L"P3", 980, 2040, 57));
}

// The job and the instrument, with the set "Dam".
struct RunC : SIM::SiteC {
  RunC() : SIM::SiteC("dam", {"prism P1 1020 2040 55", "prism P2 1000 2050 56", "prism P3 980 2040 57"}) {
    model.CreateNew();
    AddThree(*model.GetMonitoringSet());
    EXPECT_TRUE(model.Save());
  }
  void Do(std::initializer_list<const char*> words) {
    for (const char* word : words) s.Do(word);
  }
  std::vector<Cycle> ReadCycles() {
    const MonitoringSet& set = *model.GetMonitoringSet();
    EXPECT_TRUE(reader.Load(set, set.TolRefTime, {0, std::numeric_limits<double>::max()}));
    return reader.GetCycles();
  }
  const std::vector<Measurement>& GetMeasurements(size_t prism) const {  // of the cycles that were read
    return reader.GetMeasurements(*model.GetSet()->Positions[prism]);
  }
  MonitoringModel model;
  MeasurementsReader reader;
};
