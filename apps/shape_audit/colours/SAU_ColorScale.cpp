#include "colours/SAU_ColorScale.h"

namespace SAU {
namespace {
constexpr double SAME = 1e-12;
constexpr Rgb BLACK{0, 0, 0}, BLUE{0, 0, 255}, GREEN{0, 255, 0}, YELLOW{255, 255, 0}, RED{255, 0, 0},
    WHITE{255, 255, 255}, GREY{224, 224, 224};

uint8_t Blend(uint8_t from, uint8_t to, double part) { return uint8_t(from + int((int(to) - int(from)) * part)); }
}

StringC ColorToHtml(Rgb c) { return StringC::Formatted(L"#%02x%02x%02x", c.red, c.green, c.blue); }

std::shared_ptr<ColorScale> ColorScale::CreateSystemColorScale(int id) {
  static const std::array<std::pair<const wchar_t*, std::vector<Stop>>, SYSTEM_SCALES> scales{{
      {L"_B>G>Y>R_", {{BLUE, -0.04}, {GREEN, -0.01}, {YELLOW, 0.01}, {RED, 0.04}}},
      {L"_B>W>R_", {{BLUE, -0.02}, {WHITE, 0}, {RED, 0.02}}},
      {L"_R>Y_", {{RED, -0.02}, {YELLOW, 0.02}}},
      {L"_R>W_", {{RED, -0.02}, {WHITE, 0.02}}},
      {L"_B>W_", {{BLACK, -0.02}, {GREY, 0.02}}},
      {L"_B_G_R", {{BLUE, -0.05}, {BLUE, -0.02}, {GREEN, -0.02}, {GREEN, 0.02}, {RED, 0.02}, {RED, 0.05}}},
  }};
  auto scale = std::make_shared<ColorScale>();
  const auto& [name, stops] = scales[size_t(std::clamp(id, 1, SYSTEM_SCALES)) - 1];
  QTN_ASSERT(id >= 1 && id <= SYSTEM_SCALES && scale->SetStops(name, stops));
  return scale;
}

bool ColorScale::SetStops(const StringC& name, std::vector<Stop> stops) {
  if (stops.size() < 2 || stops.size() > MAX_STOPS) return false;
  if (!std::all_of(stops.begin(), stops.end(), [](const Stop& stop) { return std::isfinite(stop.value); }))
    return false;
  std::stable_sort(stops.begin(), stops.end(), [](const Stop& a, const Stop& b) { return a.value < b.value; });
  if (stops.back().value - stops.front().value <= SAME) return false;
  m_name = name;
  m_stops = std::move(stops);
  return true;
}

Rgb ColorScale::GetColor(double value) const {
  if (m_stops.empty()) return BLACK;
  const auto upper = std::upper_bound(m_stops.begin(), m_stops.end(), value,
                                      [](double v, const Stop& stop) { return v < stop.value; });
  if (upper == m_stops.begin()) return m_stops.front().color;
  if (upper == m_stops.end()) return m_stops.back().color;
  const Stop& lower = *(upper - 1);
  const double part = (value - lower.value) / (upper->value - lower.value);
  return {Blend(lower.color.red, upper->color.red, part), Blend(lower.color.green, upper->color.green, part),
          Blend(lower.color.blue, upper->color.blue, part)};
}

double ColorScale::GetScalePosition(double value) const {
  if (m_stops.empty()) return 0;
  const double high = m_stops.back().value, low = m_stops.front().value;
  return std::clamp((high - value) / (high - low), 0.0, 1.0);
}

std::vector<double> ColorScale::GetClasses() const {
  constexpr double narrowest = 1e-5;
  std::vector<double> limits;
  for (const Stop& stop : m_stops) {
    if (limits.empty() || stop.value - limits.back() > narrowest) limits.push_back(stop.value);
  }
  return limits;
}

bool ColorScale::IsEqual(const ColorScale& other) const {
  return std::equal(
      m_stops.begin(), m_stops.end(), other.m_stops.begin(), other.m_stops.end(),
      [](const Stop& a, const Stop& b) { return a.color == b.color && std::abs(a.value - b.value) < SAME; });
}
}
