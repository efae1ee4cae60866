#include "KNM_Store.h"

#include "KNM_Texts.h"
#include "app/AppSystemInfo.h"
#include "app/GivenPoints.h"
#include "app/Helpers.h"
#include "brannlib/survey/coding/ODMEx_Coding.h"
#include "brannlib/survey/instrument/TBLEx_Station.h"
#include "geometry/Mat.h"
#include "gui/Message.h"
#include "job/Filters.h"
#include "job/NewPoint.h"
#include "measure/Backsight.h"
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

// The instrument may have come into the job with the station of another one. Known points of a small site may have such
// coordinates as well: what is seen from the new station is not to lie among them.
bool IsTaken(ODM::DbDatabaseC& job, const SDI::PositionC& place) {
  constexpr double apart = 900;  // metres
  for (const auto& setup : ODM::DbTPSInstrumentSetupExtentC(job).Select()) {
    const SDI::PositionC station = setup->GetSetupData().GetStationPosition();
    if (MAT::GetPlanDistance(station, place) <= apart) return true;
  }
  ODM::DbTechPointCoordinateClassFilterC known(SDI::PositionC::CCF_Control);
  ODM::DbTechPointDistanceFilterC near(place, apart);
  const ODM::DbTechnicalPointFilterListC filters{&known, &near};
  std::vector<ODM::DbDatabaseC*> jobs = TBL::STP::SetupHelperC::GetJobsOfMarks();
  jobs.push_back(&job);
  return std::ranges::any_of(jobs, [&](auto* one) { return ODM::DbTechnicalPointExtentC(*one).Exists(&filters); });
}

ODM::DbTechnicalPointRefC CreateStationPoint(ODM::DbDatabaseC& job, const StringC& id) {
  auto record = job.FindApplication(RECORD_NAME, APP);
  if (record.IsNull()) record = job.Add(ODM::DbApplicationC(RECORD_NAME, RECORD_KIND, APP));
  DbJobAccessor counter;
  counter.AttachResults(record);
  int number = counter.GetStationCounter() + 1;
  while (IsTaken(job, TPI::GetAssumedPlace(number))) ++number;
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

// Also with assumed coordinates: it may have points by now, and the next ones are to fit to them.
bool IsKnown(ODM::DbDatabaseC& job, const StringC& id) {
  SDI::PositionC place;
  return HasPlan(job.FindTechnicalPoint(id, SDI::PositionC::CCF_All), place) || FindMark(id).GetNumOfDimensions() > 0;
}

// Into the job of the station. False: it has none to take.
bool TakeMark(ODM::DbDatabaseC& job, const StringC& id) {
  SDI::PositionC mark = FindMark(id), own;
  if (mark.GetNumOfDimensions() == 0 || HasPlan(job.FindTechnicalPoint(id, SDI::PositionC::CCF_All), own)) return false;
  const ABL::GivenPointS given{TBL::STP::SetupHelperC::FindInDataJobs(id).front().job, id, mark};
  return ABL::PutGiven(job, given, ODM::CreateTechnicalPoint(job, id, {})).IsValid();
}

void WriteLog(const ConfigModelC& config, ODM::DbDatabaseC& job) {
  ODM::DbApplicationTypeFilterC setups({SETUP_RECORD});
  const ODM::DbApplicationFilterListC filters{&setups};
  const ODM::DbApplicationSortCriterionC newestFirst(true);
  ODM::DbApplicationIteratorC it;
  ODM::DbApplicationExtentC(job).Select(it, &filters, &newestFirst);
  if (it.First()) ABL::AppLogWriterC::Write(config, &job, it.GetCurrent());  // tells when it fails
}
}

double FindAzimuth(const FastSetupModelC& model, double* distance, double* rise) {
  ODM::DbDatabaseC* job = model.GetConfigModel().m_bMeasOrientation ? ABL::GetMeasJob() : nullptr;
  if (!job) return GMP::NaN();
  const auto ownStation = job->FindTechnicalPoint(model.m_strStationId, SDI::PositionC::CCF_All);
  const auto ownBacksight = job->FindTechnicalPoint(model.m_strOrientationId, SDI::PositionC::CCF_All);
  SDI::PositionC station, backsight;
  if (!HasPlan(ownStation, station)) station = FindMark(model.m_strStationId);
  if (HasPlan(ownBacksight, backsight))
    backsight = TBL::STP::FindBacksight(ownStation, ownBacksight);
  else if (TBL::STP::IsOnMap(ownStation))
    backsight = FindMark(model.m_strOrientationId);
  if (station.GetNumOfDimensions() == 0 || backsight.GetNumOfDimensions() == 0) return GMP::NaN();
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
