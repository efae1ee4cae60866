#pragma once
#include "calculation/SAU_Statistics.h"

namespace SAU {
struct Rgb {
  uint8_t red = 0, green = 0, blue = 0;
  bool operator==(const Rgb&) const = default;
};
StringC ColorToHtml(Rgb);  // "#ff0000"
constexpr uint32_t ToArgb(Rgb c) { return 0xFF000000u | uint32_t(c.red) << 16 | uint32_t(c.green) << 8 | c.blue; }

// The colours of deviations: stops, with blended colours between them. Two stops of one value make a hard edge.
class ColorScale {
 public:
  struct Stop {
    Rgb color;
    double value = 0;  // metres
  };
  static constexpr size_t MAX_STOPS = 32;
  static constexpr int SYSTEM_SCALES = 6;
  static std::shared_ptr<ColorScale> CreateSystemColorScale(int id);  // 1 to 6

  const StringC& GetName() const { return m_name; }
  const std::vector<Stop>& GetStops() const { return m_stops; }
  // Sorted by value; equal ones keep their order. False, and nothing is changed: fewer than two stops or more than 32,
  // a value that is no number, or the same for all.
  bool SetStops(const StringC& name, std::vector<Stop>);

  Rgb GetColor(double value) const;             // beyond the ends that of the end
  double GetScalePosition(double value) const;  // 0 at the highest stop, 1 at the lowest
  std::vector<double> GetClasses() const;       // limits of the histogram: its different stops
  bool IsEqual(const ColorScale&) const;        // whatever the names

 private:
  StringC m_name;
  std::vector<Stop> m_stops;
};
}
