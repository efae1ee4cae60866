#pragma once
#include "base/Std.h"
#include "measure/Sensor.h"

namespace TBLEx {
// around work that changes the instrument for a while
class MeasConfigGuardC {
 public:
  enum WhatT : unsigned { ReflectorHeight = 1, Reflector = 2, Edm = 4, Atr = 8, Corrections = 16, All = 31 };

  bool Keep(unsigned what = All);  // false: no instrument. A second Keep leaves the first copy
  // once; only the values named, so that what the user changed meanwhile stays. True when nothing was kept
  bool Restore();
  // restores
  MeasConfigGuardC() = default;
  ~MeasConfigGuardC();
  MeasConfigGuardC(const MeasConfigGuardC&) = delete;
  MeasConfigGuardC& operator=(const MeasConfigGuardC&) = delete;

 private:
  unsigned m_what = 0;
  TPI::MeasConfigC m_config;
  TPI::CorrectionsC m_corrections;
};
}
