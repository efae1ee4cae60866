#include "colours/SAU_StopEditor.h"

namespace SAU {
namespace {
constexpr double TOUCHING = 1e-5, STEP = 1e-6, LIMIT = 100;
constexpr Rgb BLACK{};
}

StopEditor::StopEditor(StopsT stops) : m_stops(std::move(stops)) { Arrange(); }

// Hard edges become steps too small to be seen, so that each stop has a value of its own.
void StopEditor::Arrange() {
  const auto sort = [this] {
    std::stable_sort(m_stops.begin(), m_stops.end(), [](const auto& a, const auto& b) { return a.value < b.value; });
  };
  sort();
  for (size_t i = m_stops.size(); i-- > 1;) {
    if (m_stops[i].value - m_stops[i - 1].value < STEP) m_stops[i].value += STEP;
  }
  sort();
}

bool StopEditor::IsPartner(size_t i) const {
  return i > 0 && i + 1 < m_stops.size() && m_stops[i].color == m_stops[i + 1].color &&
         m_stops[i].value - m_stops[i - 1].value < TOUCHING;
}
std::vector<size_t> StopEditor::GetShown() const {
  std::vector<size_t> shown;
  for (size_t i = m_stops.size(); i-- > 0;) {
    if (!IsPartner(i)) shown.push_back(i);
  }
  return shown;
}

std::pair<double, double> StopEditor::GetRange(size_t i) const {
  const size_t below = i > 0 && IsPartner(i - 1) ? i - 1 : i, above = IsPartner(i + 1) ? i + 2 : i + 1;
  return {below > 0 ? m_stops[below - 1].value : -LIMIT, above < m_stops.size() ? m_stops[above].value : LIMIT};
}
void StopEditor::SetValue(size_t i, double value) {
  if (IsPartner(i + 1)) m_stops[i + 1].value = value + STEP;
  m_stops[i].value = value;
  Arrange();
}
void StopEditor::SetColor(size_t i, Rgb color) {
  if (HasBandBelow(i)) m_stops[i - 1].color = color;
  m_stops[i].color = color;
}

bool StopEditor::HasBandBelow(size_t i) const {
  return i > 0 && (IsPartner(i - 1) || (i == 1 && m_stops[0].color == m_stops[1].color));
}
bool StopEditor::CanHaveBandBelow(size_t i) const {
  return i == 1 || (i > 1 && (HasBandBelow(i) || m_stops.size() < ColorScale::MAX_STOPS));
}
void StopEditor::SetBandBelow(size_t i, bool band) {
  if (i == 0 || band == HasBandBelow(i)) return;
  if (i == 1)  // down to the end of the scale: its last stop takes the colour
    m_stops[0].color = band ? m_stops[1].color : BLACK;
  else if (band)
    m_stops.insert(m_stops.begin() + std::ptrdiff_t(i), {m_stops[i].color, m_stops[i - 1].value + STEP});
  else
    m_stops.erase(m_stops.begin() + std::ptrdiff_t(i) - 1);
  Arrange();
}

size_t StopEditor::Insert(size_t i) {
  const auto at = [this](size_t place) { return m_stops.begin() + std::ptrdiff_t(place); };
  if (i + 1 == m_stops.size()) {  // above the highest
    m_stops.push_back({BLACK, m_stops[i].value + (m_stops[i].value - m_stops[0].value) / 2});
    return i + 1;
  }
  if (IsPartner(i + 1)) {  // the lower half of the band becomes a black one
    const double middle = (m_stops[i].value + m_stops[i + 2].value) / 2;
    const Rgb color = m_stops[i + 2].color;
    m_stops[i + 1].color = BLACK;
    m_stops.insert(at(i + 2), {{BLACK, middle}, {color, middle + STEP}});
    return i + 2;
  }
  ColorScale blend;
  const double middle = (m_stops[i].value + m_stops[i + 1].value) / 2;
  const bool isBlend = blend.SetStops({}, {m_stops[i], m_stops[i + 1]});
  m_stops.insert(at(i + 1), {isBlend ? blend.GetColor(middle) : m_stops[i].color, middle});
  return i + 1;
}

void StopEditor::Remove(size_t i) {
  if (GetShown().size() <= 2) return;
  if (IsPartner(i + 1) && i > 0) m_stops[i + 1].value = m_stops[i - 1].value + STEP;  // its band reaches further down
  const bool hasPartner = i > 0 && IsPartner(i - 1);
  m_stops.erase(m_stops.begin() + std::ptrdiff_t(i));
  if (hasPartner) m_stops.erase(m_stops.begin() + std::ptrdiff_t(i) - 1);
  Arrange();
}
}
