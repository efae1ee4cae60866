#include "measure/Backsight.h"

#include "app/Helpers.h"
#include "geometry/Cvt.h"
#include "job/Measurement.h"
#include "job/SightedPoint.h"
#include "measure/ScaleChange.h"

namespace TBL::STP {
namespace {
using PointT = ODM::DbTechnicalPointRefC;
using PositionT = SDI::PositionC;

PositionT GetPlace(const PointT& point) {
  PositionT place;
  const bool hasPlan = ABL::DBCommonFunctionsC::GetPosition(point, place) && CVT::TryToLocalGrid(place, place) &&
                       place.GetNumOfDimensions() > 1;
  return hasPlan ? place : PositionT();
}
double GetDistance(const PositionT& a, const PositionT& b) {
  return std::hypot(a.GetOrd1() - b.GetOrd1(), a.GetOrd2() - b.GetOrd2());
}
// A benchmark has its plan from a measurement.
bool IsMeasured(const PointT& point) {
  return point->GetCoordinateClass() >= PositionT::CC_Averaged || point->GetPosition().GetNumOfDimensions() == 1;
}

struct SightS {
  PositionT place;
  ODM::DbTPSInstrumentSetupRefC setup;  // null: by satellites
};
std::vector<SightS> FindSights(const PointT& point) {  // the oldest first
  std::vector<SightS> sights;
  for (const auto& one : point->GetAbstractPoint()->GetTechnicalPoints().Select()) {
    const bool isLeftOut = one->GetStatus() & ODM::DbTechnicalPointC::TS_Deleted;  // of the mean, by the user
    // A line of levels keeps the place that the point had.
    const bool isLevelled = one->GetPosition().GetCoordinateSubClass() == PositionT::CSC_HeightOnly;
    const PositionT place = GetPlace(one);
    if (isLeftOut || isLevelled || one->GetCoordinateClass() != PositionT::CC_Measured ||
        place.GetNumOfDimensions() == 0)
      continue;
    auto measurements = ODM::GetSights(one);
    sights.push_back({place, measurements.First() ? measurements.GetCurrent()->GetInstrumentSetup()
                                                  : ODM::DbTPSInstrumentSetupRefC()});
  }
  return sights;
}

// Coordinates are named after the assumed station that they begin at.
constexpr long MAP = 0, NOT_YET_FOUND = -1;
long GetOwnCoordinates(const PositionT& place) { return TPI::IsAssumed(place) ? std::lround(place.GetOrd1()) : MAP; }

// Those that a free station was found from. Others have none.
std::vector<PointT> FindMarks(const PointT& station) {
  std::vector<PointT> marks;
  for (const auto& setup : ODM::DbTPSInstrumentSetupExtentC(*station->GetDatabase()).Select()) {
    const auto method = setup->GetSetupData().GetSetupMethod();
    const bool isFree = method == SDI::TPSSetupDataC::SM_Resection || method == SDI::TPSSetupDataC::SM_ResectionHelmert;
    if (!isFree || setup->GetStationPoint() != station) continue;
    for (const auto& sight : ODM::GetOrientationSights(setup)) {
      const PointT known = ODM::GetKnownPoint(*sight);
      marks.push_back(known.IsValid() ? known : sight->GetResultTechPoint());
    }
  }
  return marks;
}

class CoordinatesC {
 public:
  long Find(const PointT& station) {
    if (!station.IsValid()) return MAP;
    const auto [found, isNew] = m_found.try_emplace(station->GetAbstractPoint().GetUniqueId(), NOT_YET_FOUND);
    if (isNew) found->second = std::max(MAP, FindNew(station));
    return found->second;
  }
  long Find(const ODM::DbTPSInstrumentSetupRefC& setup) {
    if (!setup.IsValid()) return MAP;
    const long own = GetOwnCoordinates(setup->GetSetupData().GetStationPosition());  // it may have its true ones by now
    return own != MAP ? own : Find(setup->GetStationPoint());
  }
  // The mean of several coordinates lies in none of them.
  bool IsMixed(const PointT& point) {
    if (!point.IsValid() || point->GetCoordinateClass() != PositionT::CC_Averaged) return false;
    const long here = Find(point);
    return std::ranges::any_of(FindSights(point), [&](const SightS& sight) {
      const long there = Find(sight.setup);
      return there != here && there != NOT_YET_FOUND;
    });
  }

 private:
  long FindNew(const PointT& station) {
    if (IsMeasured(station)) {
      const auto sights = FindSights(station);  // later ones may come from the tripods after it
      return sights.empty() ? MAP : Find(sights.front().setup);
    }
    for (const PointT& mark : FindMarks(station))
      if (!IsMixed(mark)) return Find(mark);
    return GetOwnCoordinates(station->GetPosition());
  }
  std::map<uint32_t, long> m_found;  // by the station's point
};
}

bool IsOnMap(const PointT& station) { return CoordinatesC().Find(station) == MAP; }

void TakeFromMap(const PointT& point, PositionT& place) {
  if (!point.IsValid() || point->GetCoordinateClass() != PositionT::CC_Averaged) return;
  const PositionT found = FindBacksight({}, point);
  if (found.GetNumOfDimensions() > 0) place = found;
}

PositionT FindBacksight(const PointT& station, const PointT& backsight) {
  struct PlaceS {
    PositionT place;
    long coordinates;
  };
  CoordinatesC coordinates;
  const long here = coordinates.Find(station);
  const PositionT from = GetPlace(station), own = GetPlace(backsight);
  if (own.GetNumOfDimensions() == 0 || coordinates.IsMixed(station)) return {};
  std::vector<PlaceS> places;
  for (const SightS& sight : FindSights(backsight)) places.push_back({sight.place, coordinates.Find(sight.setup)});
  const auto isOnMap = [](const PlaceS& one) { return one.coordinates == MAP; };
  if (!IsMeasured(backsight) || std::ranges::all_of(places, isOnMap))
    places.push_back({own, coordinates.Find(backsight)});

  const auto isHere = [&](const PlaceS& one) { return one.coordinates == here; };
  // Typed points may lie in the coordinates of an assumed station, too: they are near then, as no other known ones are.
  const auto isBeside = [&](const PlaceS& one) {
    return from.GetNumOfDimensions() > 0 && (here == MAP || isOnMap(one)) &&
           GetDistance(from, one.place) <= TPI::ASSUMED_REACH;
  };
  auto found = std::find_if(places.rbegin(), places.rend(), isHere);
  if (found == places.rend()) found = std::find_if(places.rbegin(), places.rend(), isBeside);
  if (found == places.rend()) return {};
  // The job's mean tells more than one sight, unless others went into it, or those before the station was turned.
  constexpr double samePlace = 0.05;  // metres
  return GetDistance(own, found->place) <= samePlace ? own : found->place;
}
}
