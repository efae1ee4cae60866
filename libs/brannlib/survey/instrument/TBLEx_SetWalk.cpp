#include "brannlib/survey/instrument/TBLEx_SetWalk.h"

namespace TBLEx {
SetWalkC::SetWalkC(SetOrderT order, std::vector<size_t> targets, int firstFace, bool closes)
    : m_order(order),
      m_firstFace(firstFace),
      m_closes(closes),
      m_targets(std::move(targets)),
      m_sights(Plan(m_targets)) {}

std::vector<SightT> SetWalkC::Plan(const std::vector<size_t>& targets) const {
  std::vector<SightT> sights;
  const int first = m_firstFace, second = 3 - m_firstFace;
  const auto add = [&sights](size_t target, int face) { sights.push_back({target, face, false}); };
  if (m_order == SO_Alternating || m_order == SO_TargetByTarget) {
    for (size_t i = 0; i < targets.size(); ++i) {
      const bool turned = m_order == SO_Alternating && i % 2 == 1;
      add(targets[i], turned ? second : first);
      add(targets[i], turned ? first : second);
    }
  } else {
    for (const size_t target : targets) add(target, first);
    if (m_order == SO_Forward) {
      for (const size_t target : targets) add(target, second);
    } else if (m_order == SO_ThereAndBack) {
      for (size_t i = targets.size(); i > 0; --i) add(targets[i - 1], second);
    }
  }
  if (m_closes && !sights.empty()) sights.push_back({targets.front(), sights.back().Face, true});
  return sights;
}

const SightT* SetWalkC::GetCurrent() const { return m_index < m_sights.size() ? &m_sights[m_index] : nullptr; }
bool SetWalkC::Next() {
  if (m_index < m_sights.size()) ++m_index;
  return m_index < m_sights.size();
}
bool SetWalkC::Back() {
  if (m_index == 0) return false;
  --m_index;
  return true;
}

bool SetWalkC::Append(size_t target) {
  std::vector<size_t> targets = m_targets;
  targets.push_back(target);
  std::vector<SightT> sights = Plan(targets);
  if (!std::equal(m_sights.begin(), m_sights.begin() + static_cast<std::ptrdiff_t>(m_index), sights.begin()))
    return false;
  m_targets = std::move(targets);
  m_sights = std::move(sights);
  return true;
}

const std::vector<SightT>& SetWalkC::GetSights() const { return m_sights; }
size_t SetWalkC::GetIndex() const { return m_index; }

std::vector<size_t> OrderClockwise(std::span<const AimT> aims, double fromHz) {
  constexpr double TURN = 2 * std::numbers::pi, SAME = 1e-5;
  const auto within = [](double angle) { return angle - TURN * std::floor(angle / TURN); };
  struct PlaceT {
    double way, v;
    size_t index;
  };
  std::vector<PlaceT> places;
  std::vector<size_t> order, unknown;
  const bool isGiven = std::isfinite(fromHz);
  for (size_t i = 0; i < aims.size(); ++i) {
    if (std::isfinite(aims[i].Hz))
      places.push_back({within(aims[i].Hz - (isGiven ? fromHz : 0)), aims[i].V, i});
    else
      unknown.push_back(i);
  }
  const auto sort = [&places] {
    std::stable_sort(places.begin(), places.end(), [](const PlaceT& a, const PlaceT& b) { return a.way < b.way; });
  };
  sort();
  double start = -SAME;  // a hair to the left of where it begins counts as there
  if (!isGiven) {
    double widest = -1;
    for (size_t i = 0; i < places.size(); ++i) {
      const double next = places[(i + 1) % places.size()].way, gap = within(next - places[i].way);
      if (gap <= widest) continue;
      widest = gap;
      start = next;
    }
  }
  for (PlaceT& place : places) place.way = within(place.way - start);
  sort();

  for (auto group = places.begin(); group != places.end();) {
    const auto end =
        std::find_if(group, places.end(), [group](const PlaceT& place) { return place.way - group->way >= SAME; });
    std::stable_sort(group, end, [](const PlaceT& a, const PlaceT& b) { return a.v < b.v; });
    for (; group != end; ++group) order.push_back(group->index);
  }
  order.insert(order.end(), unknown.begin(), unknown.end());
  return order;
}
}
