#include "KNM_Store.h"

#include "KNM_Texts.h"
#include "app/AppSystemInfo.h"
#include "app/Helpers.h"
#include "brannlib/jobs/ODMEx_SightedPoint.h"
#include "brannlib/survey/coding/ODMEx_Coding.h"
#include "brannlib/survey/instrument/TBLEx_Station.h"
#include "geometry/Mat.h"
#include "gui/Message.h"
#include "job/Filters.h"
#include "job/NewPoint.h"
#include "measure/ScaleChange.h"
#include "measure/Setup.h"
#include "screens/Marks.h"

namespace KNM {
namespace {
constexpr const wchar_t* RECORD_NAME = L"FastStatn";
constexpr int SETUP_RECORD = 10071, RECORD_KIND = 2;
constexpr uint32_t APP = 15029;

class DbJobAccessor : public ODM::DbGenericResultAccessorC {  // what the job knows of this app
 public:
  const char* GetAccessorName() const override { return "FastSetup"; }
  int GetStationCounter() const {
    ODM::DbVariantC value;
    return ReadValue("_StationCounter", value) ? int(value.GetLong()) : 0;
  }
  void SetStationCounter(int count) { StoreValue("_StationCounter", {ODM::DbVariantC::VT_Long, count}); }
};

// The instrument may have come into the job with the station of another one.
bool HasStationAt(ODM::DbDatabaseC& job, const SDI::PositionC& place) {
  ODM::DbTechPointCoordinateClassFilterC stations(SDI::PositionC::CCF_Reference);
  const ODM::DbTechnicalPointFilterListC filters{&stations};
  for (const auto& station : ODM::DbTechnicalPointExtentC(job).Select(&filters)) {
    const SDI::PositionC& other = station->GetPosition();
    if (other.GetOrd1() == place.GetOrd1() && other.GetOrd2() == place.GetOrd2()) return true;
  }
  return false;
}

ODM::DbTechnicalPointRefC CreateStationPoint(ODM::DbDatabaseC& job, const StringC& id) {
  auto record = job.FindApplication(RECORD_NAME, APP);
  if (record.IsNull()) record = job.Add(ODM::DbApplicationC(RECORD_NAME, RECORD_KIND, APP));
  DbJobAccessor counter;
  counter.AttachResults(record);
  int number = counter.GetStationCounter() + 1;
  while (HasStationAt(job, TPI::GetAssumedPlace(number))) ++number;
  counter.SetStationCounter(number);

  return ODM::CreateTechnicalPoint(job, id, TPI::GetAssumedPlace(number));
}

// The office may have put the marks into the data job. An assumed station of that job is none: the new one of the same
// name gets coordinates of its own.
SDI::PositionC FindMark(const StringC& id) {
  const SDI::PositionC mark = TBL::STP::SetupHelperC::FindInDataJob(id);
  return mark.GetNumOfDimensions() >= 2 && !TPI::IsAssumed(mark) ? mark : SDI::PositionC();
}

// Its height alone, from a line of levels, doesn't say where a mark lies.
bool HasPlan(const ODM::DbTechnicalPointRefC& point, SDI::PositionC& place) {
  return ABL::DBCommonFunctionsC::GetPosition(point, place) && place.GetNumOfDimensions() != 1;
}

double GetDistance(const SDI::PositionC& a, const SDI::PositionC& b) {
  return std::hypot(a.GetOrd1() - b.GetOrd1(), a.GetOrd2() - b.GetOrd2());
}

// With coordinates of the job or of the office, not assumed ones.
bool IsKnown(ODM::DbDatabaseC& job, const StringC& id) {
  SDI::PositionC place;
  if (HasPlan(job.FindTechnicalPoint(id, SDI::PositionC::CCF_All), place)) return !TPI::IsAssumed(place);
  return FindMark(id).GetNumOfDimensions() > 0;
}

// Into the job of the station. False: it has none to take.
bool TakeMark(ODM::DbDatabaseC& job, const StringC& id) {
  SDI::PositionC mark = FindMark(id), own;
  if (mark.GetNumOfDimensions() == 0 || HasPlan(job.FindTechnicalPoint(id, SDI::PositionC::CCF_All), own)) return false;
  mark.SetCoordinateClass(SDI::PositionC::CC_Control);
  return ODM::CreateTechnicalPoint(job, id, mark).IsValid();
}

void WriteLog(const ConfigModelC& config, ODM::DbDatabaseC& job) {
  ODM::DbApplicationTypeFilterC setups({SETUP_RECORD});
  const ODM::DbApplicationFilterListC filters{&setups};
  const ODM::DbApplicationSortCriterionC newestFirst(true);
  ODM::DbApplicationIteratorC it;
  ODM::DbApplicationExtentC(job).Select(it, &filters, &newestFirst);
  if (it.First()) ABL::AppLogWriterC::Write(config, &job, it.GetCurrent());  // tells when it fails
}

ODM::DbTechnicalPointRefC GetStation(const ODM::DbTechnicalPointRefC& sight) {
  const auto measurement = ODMEx::FindMeasurement(sight);
  const auto setup = measurement.IsValid() ? measurement->GetInstrumentSetup() : ODM::DbTPSInstrumentSetupRefC();
  return setup.IsValid() ? setup->GetStationPoint() : ODM::DbTechnicalPointRefC();
}

// The assumed station in whose coordinates a station lies: itself, or where its traverse has begun.
class OriginsC {
 public:
  SDI::PositionC Find(const ODM::DbTechnicalPointRefC& station) {
    SDI::PositionC place;
    if (!station.IsValid() || !HasPlan(station, place)) return {};
    if (TPI::IsAssumed(place)) return place;
    if (station->GetCoordinateClass() < SDI::PositionC::CC_Averaged) return {};
    const auto point = station->GetAbstractPoint();
    const auto [found, isNew] = m_found.try_emplace(point.GetUniqueId());
    if (!isNew) return found->second;
    for (const auto& sight : point->GetTechnicalPoints().Select())
      if (const SDI::PositionC origin = Find(GetStation(sight)); origin.GetNumOfDimensions() > 0)
        return found->second = origin;
    return {};
  }

 private:
  std::map<uint32_t, SDI::PositionC> m_found;  // by the station's point
};

struct SightT {
  SDI::PositionC place, origin;
};
std::vector<SightT> FindSights(ODM::DbDatabaseC& job, const StringC& id, OriginsC& origins) {
  std::vector<SightT> sights;
  const ODM::DbAbstractPointRefC point = job.FindPoint(id);
  if (!point.IsValid()) return sights;
  for (const auto& sight : point->GetTechnicalPoints().Select()) {
    SDI::PositionC place;
    const bool isLeftOut = sight->GetStatus() & ODM::DbTechnicalPointC::TS_Deleted;  // of the mean, by the user
    if (!isLeftOut && sight->GetCoordinateClass() == SDI::PositionC::CC_Measured && HasPlan(sight, place))
      sights.push_back({place, origins.Find(GetStation(sight))});
  }
  return sights;
}

bool IsMeasured(const SDI::PositionC& place) { return place.GetCoordinateClass() >= SDI::PositionC::CC_Averaged; }

// Several assumed stations may have measured the same tower, each in coordinates of its own. Takes those that begin
// nearest to `origin`, and returns how far: 0 when it was measured from there, maybe over others. Of a free station's
// sight, and of what was never measured, the distance to the other end has to tell.
double TakePlace(const std::vector<SightT>& sights, const SDI::PositionC& origin, const SDI::PositionC& otherEnd,
                 SDI::PositionC& place) {
  if (sights.empty()) return GetDistance(place, otherEnd);
  double nearest = std::numeric_limits<double>::infinity();
  SDI::PositionC sighted;
  for (const SightT& sight : sights) {
    const double distance =
        sight.origin.GetNumOfDimensions() > 0 ? GetDistance(sight.origin, origin) : GetDistance(sight.place, otherEnd);
    if (distance <= nearest) nearest = distance, sighted = sight.place;
  }
  // The job's mean tells more than one sight, unless others went into it, or those before the station was turned.
  constexpr double samePlace = 0.05;  // metres
  if (!IsMeasured(place) || GetDistance(place, sighted) > samePlace) place = sighted;
  return nearest;
}

// The same for a station with coordinates of its own. A free station may have them from points that only assumed ones
// have measured: they are near then.
double TakePlaceOnMap(const std::vector<SightT>& sights, const SDI::PositionC& otherEnd, SDI::PositionC& place) {
  const auto isOnMap = [](const SightT& sight) { return sight.origin.GetNumOfDimensions() == 0; };
  if (!IsMeasured(place) || std::ranges::all_of(sights, isOnMap)) return 0;
  const auto last = std::find_if(sights.rbegin(), sights.rend(), isOnMap);
  if (last == sights.rend()) return GetDistance(place, otherEnd);
  place = last->place;
  return 0;
}
}

double FindAzimuth(const FastSetupModelC& model, double* distance, double* rise) {
  ODM::DbDatabaseC* job = model.GetConfigModel().m_bMeasOrientation ? ABL::GetMeasJob() : nullptr;
  if (!job) return GMP::NaN();
  SDI::PositionC station, backsight;
  const std::array ends = {std::pair(&model.m_strStationId, &station),
                           std::pair(&model.m_strOrientationId, &backsight)};
  bool isOfOffice = false;
  for (auto [id, place] : ends) {
    const auto point = job->FindTechnicalPoint(*id, SDI::PositionC::CCF_All);
    if (!HasPlan(point, *place)) *place = FindMark(*id), isOfOffice = true;
    if (place->GetNumOfDimensions() == 0) return GMP::NaN();
  }
  // An assumed station, in whose coordinates both are looked for. Nothing: they lie on the site's map.
  OriginsC origins;
  const bool isFromBacksight = TPI::IsAssumed(backsight) && !TPI::IsAssumed(station);
  const SDI::PositionC origin =
      isFromBacksight ? backsight
                      : origins.Find(job->FindTechnicalPoint(model.m_strStationId, SDI::PositionC::CCF_All));
  const bool isAssumed = origin.GetNumOfDimensions() > 0;
  // What begins farther away lies in the coordinates of another assumed station. Marks of the office lie in neither.
  // Those of a site may have such coordinates by chance: what was measured from the assumed station tells more.
  const auto isApart = [&](const StringC& id, SDI::PositionC& place, const SDI::PositionC& otherEnd) {
    if (isAssumed && GetDistance(place, origin) == 0) return false;
    const auto sights = FindSights(*job, id, origins);
    return (isAssumed ? TakePlace(sights, origin, otherEnd, place) : TakePlaceOnMap(sights, otherEnd, place)) >
           TPI::ASSUMED_REACH;
  };
  if ((isAssumed && isOfOffice) || isApart(model.m_strStationId, station, backsight) ||
      isApart(model.m_strOrientationId, backsight, station))
    return GMP::NaN();
  double azimuth, zenith, slope, plan, height;
  MAT::Inverse(azimuth, zenith, slope, plan, height, station, backsight);
  if (distance) *distance = plan / TPI::GetScaleChange(station);  // as the sight was reduced
  if (rise) *rise = height;
  return azimuth;
}

bool AskForMarks(FastSetupModelC& model) {
  ODM::DbDatabaseC* const job = ABL::GetMeasJob();
  if (!job) return false;
  const auto ask = [&](StringC& id) {
    SDI::PositionC place;
    const auto own = job->FindTechnicalPoint(id, SDI::PositionC::CCF_All);
    const bool isMark = FindMark(id).GetNumOfDimensions() > 0;
    if (own.IsNull() && !isMark) ABL::TellOtherSystem(id);
    const bool isOneOfSeveral = isMark && TBL::STP::SetupHelperC::FindInDataJobs(id).size() > 1;
    if (!HasPlan(own, place) && !isOneOfSeveral) return false;  // the setup takes the mark when it is stored
    const StringC former = std::exchange(id, ABL::TakeFromDataJob(id, own));
    return id != former;
  };
  const bool isStationRenamed = ask(model.m_strStationId);
  const bool isBacksightRenamed = model.GetConfigModel().m_bMeasOrientation && ask(model.m_strOrientationId);
  return isStationRenamed || isBacksightRenamed;
}

bool IsBacksightSeen(const FastSetupModelC& model, OffS& off) {
  off = {};
  ODM::DbDatabaseC* const job = ABL::GetMeasJob();
  if (!job || !model.GetConfigModel().m_bMeasOrientation || model.m_bAzimuthForced) return true;
  double distance = 0, rise = 0;
  const double azimuth = FindAzimuth(model, &distance, &rise);
  if (std::isnan(azimuth))
    return !IsKnown(*job, model.m_strStationId) || GUI::Ask(0, Text(M_KNM_BACKSIGHT_UNKNOWN, model.m_strOrientationId));
  const TPI::MeasDataC& sight = model.GetSurveyModel().GetMeasData();
  constexpr double sameSight = 0.001, samePlace = 0.05;  // metres: a pole held by hand
  double hz = 0, v = 0;
  const double turn = TPI::Sensor()->GetAngles(hz, v) ? std::abs(MAT::AngleDifference(sight.GetHzAngle(), hz)) : 0;
  const bool isTurned = turn > sameSight && turn * sight.GetHorizontalDist() > samePlace;
  if (sight.IsHorizontalDistValid() && !isTurned) {
    TPI::InstrumentSetupC former;  // the sight was reduced with its height
    const double reduced = former.Get() ? double(former.GetInstrumentHeight()) : GMP::NaN();
    off = {sight.GetHorizontalDist() - distance,
           sight.GetHeightDiff() + double(model.m_fInstrumentHgt.value_or(0)) - reduced - rise};
    return ABL::IsBacksightSeen(model.m_strOrientationId, distance, sight.GetHorizontalDist()) &&
           ABL::AreHeightsRight(model.m_strOrientationId, off.height, double(model.m_fInstrumentHgt.value_or(0)),
                                double(sight.GetReflectorHeight()));
  }
  TPI::SensorC::ConvertToFace(1, hz, v);
  return ABL::IsBacksightAimedAt(model.m_strStationId, model.m_strOrientationId, azimuth, distance, hz, sight);
}

bool StoreSetup(FastSetupModelC& model) {
  ODM::DbDatabaseC* job = ABL::GetMeasJob();
  if (!QTN_ASSERT(job)) return false;
  const bool isExternal = model.m_eRunningMode == RM_External;
  const double known = FindAzimuth(model), azimuth = model.m_bAzimuthForced ? model.m_dAzimuth : known;
  ABL::TransactionManagerC guard(job);
  OBS::ObserverC onBox([&guard](int, int) { guard.Abort(); });  // nothing is open while a message waits
  onBox.Attach(GUI::MessageRaisedSubject());
  try {
    guard.Begin();
    const bool isTaken = TakeMark(*job, model.m_strStationId);
    if (!std::isnan(known)) TakeMark(*job, model.m_strOrientationId);
    // A sight to the point, from a station that was not set up or in a line of levels, is no place to stand on.
    TBLEx::StationT station{.Station = job->FindTechnicalPoint(model.m_strStationId, SDI::PositionC::CCF_All),
                            .InstrumentHeight = model.m_fInstrumentHgt.value_or(0)};
    const bool isNew = !station.Station.IsValid();
    if (isNew) station.Station = CreateStationPoint(*job, model.m_strStationId);
    if (!ODMEx::Coding::StoreCodeAndAttibute(station.Station, model.GetSurveyModel().GetCode(),
                                             isExternal ? &model.GetSurveyModel() : nullptr)) {
      GUI::ShowMessage(GUI::MessageDialogC::MT_Error, 0, Text(M_KNM_CODE_NOT_STORED));
      return false;
    }
    if (model.GetConfigModel().m_bMeasOrientation) station.BacksightId = model.m_strOrientationId;
    station.Azimuth = azimuth;
    if (!TBLEx::SetStationFromMeasurement(station, model.GetSurveyModel().GetMeasData())) return false;
    guard.Commit();
    if (isNew || isTaken)
      GUI::ShowInfo(Text(isNew ? I_KNM_ASSUMED_PLACE : I_KNM_PLACE_OF_DATA_JOB, model.m_strStationId));
  } catch (const ODM::DbErrorC& error) {
    guard.HandleError(error);
    return false;
  }
  WriteLog(model.GetConfigModel(), *job);
  return true;
}
}
