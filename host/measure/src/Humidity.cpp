#include "measure/Humidity.h"

#include "base/Std.h"

namespace TPI {
namespace {
double ComputeHumidity(const SDI::TPSCorrectionDataC& air, double wet) {
  const auto saturation = [](double celsius) { return 6.1078 * std::exp(17.27 * celsius / (237.3 + celsius)); };
  const double dry = air.GetDryTemperature();
  const double pressure = saturation(wet) - 0.000662 * air.GetPressure() * (dry - wet);
  return std::clamp(100 * pressure / saturation(dry), 0.0, 100.0);
}
}

double GetHumidity(const SDI::TPSCorrectionDataC& air) {
  return air.GetWetTemperature() == 0 ? 0 : ComputeHumidity(air, air.GetWetTemperature());
}

void SetHumidity(SDI::TPSCorrectionDataC& air, double percent) {
  constexpr double mostBelow = 60, same = 1e-6, nearZero = 1e-9;  // 0 means that there is no wet thermometer
  if (std::abs(GetHumidity(air) - percent) < same) return;
  double high = air.GetDryTemperature(), low = high - mostBelow;
  for (int i = 0; i < 60; ++i) {
    const double middle = (low + high) / 2;
    (ComputeHumidity(air, middle) < percent ? low : high) = middle;
  }
  air.SetWetTemperature(percent <= 0 ? 0 : high == 0 ? nearZero : high);
}
}
