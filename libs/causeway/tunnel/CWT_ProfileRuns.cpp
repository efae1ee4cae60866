/*
 * Lays out places at a regular interval along a profile: between two distances, across elements,
 * around the top or above a height. Three of these ways work out a start and an end and leave the
 * stepping to Run, which hands each distance to a function that calculates the point.
 * GetPointsByDistFromTop steps by itself, as its places are multiples of the interval on both
 * sides of the top. Places whose point can't be calculated are left out of the run.
 */
#include "causeway/tunnel/CWT_TunnelCalc.h"

namespace CWT {
namespace {
// Takes up rounding, so that a step which falls a hair before the end doesn't add the end twice.
constexpr double SAME_PLACE = 1e-6;
constexpr int MOST_PLACES = 10000;
}

// Distances can go past the length of a closed profile
template <class AddT>
int TunnelCalcC::Run(double from, double to, double interval, const AddT& add) const {
  // The end is taken even if the last step is shorter: 0 to 10 by 3 gives 0, 3, 6, 9 and 10.
  if (!IsProfileValid()) return TS_EmptyProfile;
  // Written as negations so that NaN is refused too. The limit on the number of places stops a
  // tiny interval from filling the memory.
  if (!(interval > 0) || !(to > from) || (to - from) / interval > MOST_PLACES) return TS_BeyondProfile;
  // After a full round the end is the start again and is left out: a closed length of 10 by 2.5
  // gives 0, 2.5, 5 and 7.5.
  const bool isRound = m_isClosed && to - from > GetLength() - SAME_PLACE;
  const auto take = [&](double distance) { add(distance > GetLength() ? distance - GetLength() : distance); };
  for (int i = 0; from + i * interval < to - SAME_PLACE; ++i) take(from + i * interval);
  if (!isRound) take(to);
  return TS_Ok;
}

int TunnelCalcC::GetPointsByDistAlong(double from, double to, double interval, double profileOffset, RunT& run) const {
  run.clear();
  const int status = Run(from, std::min(to, GetLength()), interval, [&](double distance) {
    ProfilePointData place{.distanceAlong = distance, .profileOffset = profileOffset};
    if (CalcPointByDistAlong(distance, profileOffset, place.x, place.y) == TS_Ok) run.push_back(place);
  });
  // A good status from Run doesn't mean that a point was found, so an empty run is turned into a
  // failure here.
  return status == TS_Ok && run.empty() ? int(TS_BeyondProfile) : status;
}
int TunnelCalcC::GetPointsWholeProfile(double interval, double profileOffset, RunT& run) const {
  return GetPointsByDistAlong(0, GetLength(), interval, profileOffset, run);
}

int TunnelCalcC::GetPointsByElements(size_t startElement, size_t endElement, double startPercent, double endPercent,
                                     double interval, double profileOffset, RunT& run) const {
  run.clear();
  double from = 0, to = 0;
  if (GetDistAlongForElement(startElement, startPercent, from) != TS_Ok ||
      GetDistAlongForElement(endElement, endPercent, to) != TS_Ok || (to < from && !m_isClosed)) {
    return TS_NoElement;
  }
  // Leads the run on over the start of a closed profile: from 9 to 2 at a length of 10 becomes 9
  // to 12, and Run brings 11 back to 1.
  if (to < from) to += GetLength();
  return Run(from, to, interval, [&](double distance) {
    // A corner belongs to the element that ends there: it decides in which direction the offset counts
    const auto end = std::lower_bound(m_starts.begin() + 1, m_starts.end() - 1, distance - SAME_PLACE);
    // With starts at 0, 4 and 10, a distance of 4 gives element 0 and one of 7 element 1. The
    // first place keeps the element asked for, since at 0 percent the search would find the one
    // before it.
    const size_t element = run.empty() ? startElement : size_t(end - m_starts.begin()) - 1;
    ProfilePointData place{.element = int(element), .profileOffset = profileOffset};
    place.percent = 100 * (distance - m_starts[element]) / m_elements[element]->GetLength();
    if (CalcPointByElementPercent(element, place.percent.GetDbl(), profileOffset, place.x, place.y) == TS_Ok)
      run.push_back(place);
  });
}

int TunnelCalcC::GetPointsByDistFromTop(double from, double to, double interval, double profileOffset,
                                        RunT& run) const {
  run.clear();
  if (!IsProfileValid()) return TS_EmptyProfile;
  double top = 0, before = 0, behind = 0;
  if (GetTopPosition(top, before, behind) != TS_Ok) return TS_NoTop;
  // Positive distances lie on the same side whichever way the profile is drawn. With 4 before the
  // top and 6 behind it, the range is -4 to 6 if clockwise, else -6 to 4.
  const double low = std::max(from, m_isClockwise ? -before : -behind);
  const double high = std::min(to, m_isClockwise ? behind : before);
  if (!(interval > 0) || (high - low) / interval > MOST_PLACES) return TS_BeyondProfile;
  // The top itself is always one of them
  for (double i = std::ceil(low / interval - SAME_PLACE); i * interval <= high + SAME_PLACE; ++i) {
    // Unlike in Run, the limits themselves aren't added: -5 to 5 by 2 gives -4, -2, 0, 2 and 4.
    // The clamp pulls back a multiple that got in through the rounding margin.
    const double distance = std::clamp(i * interval, low, high);
    if (m_isClosed && !run.empty() && distance - run.front().distanceFromTop.GetDbl() > GetLength() - SAME_PLACE) {
      break;  // the lowest place again
    }
    ProfilePointData place{.distanceFromTop = distance, .profileOffset = profileOffset};
    if (CalcPointByDistFromTop(distance, profileOffset, place.x, place.y) == TS_Ok) run.push_back(place);
  }
  return run.empty() ? TS_BeyondProfile : TS_Ok;
}

int TunnelCalcC::GetPointsAboveHeight(double height, double interval, double profileOffset, RunT& run) const {
  run.clear();
  if (!IsProfileValid()) return TS_EmptyProfile;
  constexpr double FAR = 1000;
  // The height counts from m_height, not from the zero of the profile.
  const double level = height + m_height.GetDbl();
  const GMP::LineC line({-FAR, level}, {FAR, level});
  struct CrossingS {
    double x, along;
  };
  std::vector<CrossingS> crossings;
  for (size_t i = 0; i < m_elements.size(); ++i) {
    GMP::Point3DCollectionC places;
    GMP::Point3DC place, foot;
    double along = 0, offset = 0;
    if (m_elements[i]->Intersect(line, places) != 0) continue;
    for (int k = 0; places.GetPoint(k, place) == 0; ++k)
      if (m_elements[i]->ProjectPointToCurve(place, foot, along, offset) == 0)
        crossings.push_back({place.GetX(), m_starts[i] + along});
  }
  // Only the outermost crossings count, so parts of the profile between them that dip below the
  // level are still included.
  const auto [left, right] =
      std::minmax_element(crossings.begin(), crossings.end(), [](const auto& a, const auto& b) { return a.x < b.x; });
  // The test for no crossings must come first, as both iterators would then point past the end. A
  // level that just touches the profile has no width and is refused.
  if (crossings.empty() || right->x - left->x < SAME_PLACE) return TS_BeyondProfile;
  // Over the top, whichever way the profile is drawn
  double from = (m_isClockwise ? left : right)->along, to = (m_isClockwise ? right : left)->along;
  if (to < from && !m_isClosed) return TS_BeyondProfile;
  // The start of a closed profile can lie above the level; the run then passes over it.
  if (to < from) to += GetLength();
  return Run(from, to, interval, [&](double distance) {
    ProfilePointData place{.distanceAlong = distance, .profileOffset = profileOffset};
    if (CalcPointByDistAlong(distance, profileOffset, place.x, place.y) == TS_Ok) run.push_back(place);
  });
}
}
