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

constexpr double APART = 10;  // metres: more than measurements differ, and less than assumed stations

// A mean of sights from several coordinates lies in none of them.
bool IsMixed(const PointT& point) {
  return point.IsValid() && point->GetCoordinateClass() == PositionT::CC_Averaged &&
         std::ranges::any_of(FindSights(point), [mean = GetPlace(point)](const SightS& sight) {
           return MAT::GetPlanDistance(sight.place, mean) > APART;
         });
}

// Coordinates are named after the assumed station that they begin at. A setup notes its own, plus 1, above the other
// bits of its state.
constexpr long MAP = 0, STATE_BITS = 8;
long GetOwnCoordinates(const PositionT& place) { return TPI::IsAssumed(place) ? std::lround(place.GetOrd1()) : MAP; }

bool IsFree(const SetupT& setup) {
  const auto method = setup->GetSetupData().GetSetupMethod();
  return method == SDI::TPSSetupDataC::SM_Resection || method == SDI::TPSSetupDataC::SM_ResectionHelmert;
}

// Looks back from the sights of a point, over the tripods before, to a setup that has noted its coordinates, or to
// where they began. None: nothing tells.
using PassedT = std::set<uint32_t>;  // setups on the way
std::optional<long> Find(const SetupT&, PassedT&);
std::optional<long> Find(const PointT& point, const PositionT& place, PassedT& passed) {
  if (!point.IsValid()) return {};
  if (!IsMeasured(point)) {
    for (const auto& setup : ODM::DbTPSInstrumentSetupExtentC(*point->GetDatabase()).Select())
      if (IsFree(setup) && setup->GetStationPoint() == point) return Find(setup, passed);
    return GetOwnCoordinates(point->GetPosition());
  }
  for (const SightS& sight : FindSights(point))  // others have been measured since, from elsewhere
    if (MAT::GetPlanDistance(sight.place, place) < APART)
      if (const auto found = Find(sight.setup, passed)) return found;
  return {};
}
std::optional<long> Find(const SetupT& setup, PassedT& passed) {
  if (!setup.IsValid()) return MAP;
  const SDI::TPSSetupDataC& data = setup->GetSetupData();
  if (const long noted = data.GetStateFlags() >> STATE_BITS; noted > 0) return noted - 1;
  if (const long own = GetOwnCoordinates(data.GetStationPosition()); own != MAP) return own;
  if (!passed.insert(setup.GetUniqueId()).second) return {};
  if (!IsFree(setup))
    if (const auto found = Find(setup->GetStationPoint(), data.GetStationPosition(), passed)) return found;
  std::vector<PointT> marks{setup->GetBacksightPoint()};
  for (const auto& sight : ODM::GetOrientationSights(setup)) {
    const PointT known = ODM::GetKnownPoint(*sight);
    marks.push_back(known.IsValid() ? known : sight->GetResultTechPoint());
  }
  for (const PointT& mark : marks)
    if (const auto found = Find(mark, GetPlace(mark), passed)) return found;
  return {};
}
long GetCoordinates(const auto&... setupOrPointAndPlace) {
  PassedT passed;
  return Find(setupOrPointAndPlace..., passed).value_or(MAP);
}
}

void NoteCoordinates(const SetupT& setup) {
  SDI::TPSSetupDataC data = setup->GetSetupData();
  data.SetStateFlags(data.GetStateFlags() | unsigned(GetCoordinates(setup) + 1) << STATE_BITS);
  setup->SetSetupData(data);
}

bool IsOnMap(const PointT& station) { return !IsMixed(station) && GetCoordinates(station, GetPlace(station)) == MAP; }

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
  const PositionT from = GetPlace(station), own = GetPlace(backsight);
  const long here = GetCoordinates(station, from);
  if (own.GetNumOfDimensions() == 0 || IsMixed(station)) return {};
  std::vector<PlaceS> places;
  for (const SightS& sight : FindSights(backsight)) places.push_back({sight.place, GetCoordinates(sight.setup)});
  const auto isOnMap = [](const PlaceS& one) { return one.coordinates == MAP; };
  if (!IsMeasured(backsight) || (std::ranges::all_of(places, isOnMap) && !IsMixed(backsight)))
    places.push_back({own, GetCoordinates(backsight, own)});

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
