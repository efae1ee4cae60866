#include "measure/Backsight.h"

#include "app/Helpers.h"
#include "geometry/Cvt.h"
#include "geometry/Mat.h"
#include "job/Measurement.h"
#include "job/SightedPoint.h"
#include "measure/ScaleChange.h"

namespace TBL::STP {
namespace {
using PointT = ODM::DbTechnicalPointRefC;
using SetupT = ODM::DbTPSInstrumentSetupRefC;
using PositionT = SDI::PositionC;

PositionT GetPlace(const PointT& point) {
  PositionT place;
  const bool hasPlan = ABL::DBCommonFunctionsC::GetPosition(point, place) && CVT::TryToLocalGrid(place, place) &&
                       place.GetNumOfDimensions() > 1;
  return hasPlan ? place : PositionT();
}
// A benchmark has its plan from a measurement.
bool IsMeasured(const PointT& point) {
  return point->GetCoordinateClass() >= PositionT::CC_Averaged || point->GetPosition().GetNumOfDimensions() == 1;
}

// That it was measured from, not one that was found from it. Null: by satellites, or in another job.
SetupT GetSetup(const PointT& measured) {
  constexpr int orientation = 1;  // some apps store the targets of a free station anew, beside the known points
  for (const auto& sight : ODM::GetSights(measured))
    if (sight->GetMeasKind() != orientation || ODM::GetKnownPoint(*sight).IsValid()) return sight->GetInstrumentSetup();
  return {};
}

struct SightS {
  PositionT place;
  SetupT setup;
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
    sights.push_back({place, GetSetup(one)});
  }
  return sights;
}

// A mean of sights from several coordinates lies in none of them.
bool IsMixed(const PointT& point) {
  constexpr double apart = 10;  // metres: more than measurements differ, and less than assumed stations
  return point.IsValid() && point->GetCoordinateClass() == PositionT::CC_Averaged &&
         std::ranges::any_of(FindSights(point), [mean = GetPlace(point)](const SightS& sight) {
           return MAT::GetPlanDistance(sight.place, mean) > apart;
         });
}

// Coordinates are named after the assumed station that they begin at.
constexpr long MAP = 0, UNKNOWN = -1;
long GetOwnCoordinates(const PositionT& place) { return TPI::IsAssumed(place) ? std::lround(place.GetOrd1()) : MAP; }

bool IsFree(const SetupT& setup) {
  const auto method = setup->GetSetupData().GetSetupMethod();
  return method == SDI::TPSSetupDataC::SM_Resection || method == SDI::TPSSetupDataC::SM_ResectionHelmert;
}

// Looks back from the sights of a point, over the tripods before, to where its coordinates began.
class CoordinatesC {
 public:
  explicit CoordinatesC(const PointT& ofJob) {
    if (!ofJob.IsValid()) return;
    for (const auto& setup : ODM::DbTPSInstrumentSetupExtentC(*ofJob->GetDatabase()).Select())
      if (IsFree(setup)) m_free.push_back(setup);
  }
  // Tripods see each other: those that lead nowhere else lie where the one that was asked for does.
  long Get(const auto& pointOrSetup) {
    const long found = std::max(MAP, Find(pointOrSetup));
    for (auto& [setup, coordinates] : m_found)
      if (coordinates == UNKNOWN) coordinates = found;
    return found;
  }

 private:
  long Find(const PointT& point) {
    if (!point.IsValid()) return MAP;
    if (!IsMeasured(point)) {
      for (const SetupT& setup : m_free)
        if (setup->GetStationPoint() == point) return Find(setup);
      return GetOwnCoordinates(point->GetPosition());
    }
    const auto sights = FindSights(point);
    for (const SightS& sight : sights)
      if (const long found = Find(sight.setup); found != UNKNOWN) return found;
    return sights.empty() ? MAP : UNKNOWN;
  }
  long Find(const SetupT& setup) {
    if (!setup.IsValid()) return MAP;
    const auto [found, isNew] = m_found.try_emplace(setup.GetUniqueId(), UNKNOWN);
    if (isNew) found->second = FindNew(setup);
    return found->second;
  }
  long FindNew(const SetupT& setup) {
    const PositionT place = setup->GetSetupData().GetStationPosition();
    if (const long own = GetOwnCoordinates(place); own != MAP) return own;  // it may have its true ones by now
    const PointT station = setup->GetStationPoint();
    if (!station.IsValid()) return MAP;
    if (!IsMeasured(station) && !IsFree(setup)) return Find(station);
    constexpr double same = 1;  // metres: others have been measured since, from elsewhere
    for (const SightS& sight : FindSights(station))
      if (MAT::GetPlanDistance(sight.place, place) < same)
        if (const long found = Find(sight.setup); found != UNKNOWN) return found;
    std::vector<PointT> marks{setup->GetBacksightPoint()};
    for (const auto& sight : ODM::GetOrientationSights(setup)) {
      const PointT known = ODM::GetKnownPoint(*sight);
      marks.push_back(known.IsValid() ? known : sight->GetResultTechPoint());
    }
    for (const PointT& mark : marks)
      if (mark.IsValid() && !IsMixed(mark))
        if (const long found = Find(mark); found != UNKNOWN) return found;
    return UNKNOWN;
  }

  std::vector<SetupT> m_free;
  std::map<uint32_t, long> m_found;  // by the setup
};
}

bool IsOnMap(const PointT& station) { return CoordinatesC(station).Get(station) == MAP; }

void TakeFromMap(const PointT& point, PositionT& place) {
  if (!point.IsValid() || point->GetCoordinateClass() != PositionT::CC_Averaged) return;
  const PositionT found = FindBacksight({}, point);
  if (found.GetNumOfDimensions() > 0) place = found;
}

PositionT FindBacksight(const PointT& station, const PointT& backsight, bool* isGuessed) {
  struct PlaceS {
    PositionT place;
    long coordinates;
  };
  CoordinatesC coordinates(backsight);
  const long here = coordinates.Get(station);
  const PositionT from = GetPlace(station), own = GetPlace(backsight);
  if (own.GetNumOfDimensions() == 0 || IsMixed(station)) return {};
  std::vector<PlaceS> places;
  for (const SightS& sight : FindSights(backsight)) places.push_back({sight.place, coordinates.Get(sight.setup)});
  const auto isOnMap = [](const PlaceS& one) { return one.coordinates == MAP; };
  if (!IsMeasured(backsight) || (std::ranges::all_of(places, isOnMap) && !IsMixed(backsight)))
    places.push_back({own, coordinates.Get(backsight)});

  const auto isHere = [&](const PlaceS& one) { return one.coordinates == here; };
  // Typed points may lie in the coordinates of an assumed station, too: they are near then, as no other known ones are,
  // unless a small site got them after it.
  const auto isBeside = [&](const PlaceS& one) {
    return from.GetNumOfDimensions() > 0 && (here == MAP || isOnMap(one)) &&
           MAT::GetPlanDistance(from, one.place) <= TPI::ASSUMED_REACH;
  };
  auto found = std::find_if(places.rbegin(), places.rend(), isHere);
  if (isGuessed) *isGuessed = found == places.rend();
  if (found == places.rend()) found = std::find_if(places.rbegin(), places.rend(), isBeside);
  if (found == places.rend()) return {};
  // The job's mean tells more than one sight, unless others went into it, or those before the station was turned.
  constexpr double samePlace = 0.05;  // metres
  return MAT::GetPlanDistance(own, found->place) <= samePlace ? own : found->place;
}
}
