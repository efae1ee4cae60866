#include "measure/Setup.h"

#include "AtLoad.h"
#include "Instrument.h"
#include "MeasBase.h"
#include "SeenPoints.h"
#include "Texts.h"
#include "app/Average.h"
#include "app/Dependents.h"
#include "app/GivenPoints.h"
#include "app/Helpers.h"
#include "app/HostNumbers.h"
#include "app/Registry.h"
#include "base/Archive.h"
#include "base/HostTexts.h"
#include "base/Log.h"
#include "geometry/Cvt.h"
#include "gui/AppMgnt.h"
#include "gui/Menu.h"
#include "gui/Message.h"
#include "gui/ValueText.h"
#include "job/CoordSystem.h"
#include "job/NewPoint.h"
#include "job/Transaction.h"
#include "measure/Backsight.h"

namespace TBL::STP {
bool SetupHelperC::ActivateSetupMeasConfig() {
  TPI::MeasConfigC config;
  config.Get();
  config.SetEDMKind(TPI::MeasDataC::EK_IR);
  config.SetEDMMode(TPI::MeasDataC::EM_Standard);
  config.SetATRMode(TPI::MeasDataC::AM_On);  // refused without one
  return config.Activate();
}

namespace {
ODM::DbTPSInstrumentSetupRefC FindNewest(ODM::DbDatabaseC& job) {
  ODM::DbTPSInstrumentSetupSortCriterionC newest(true, 0);
  auto setups = ODM::DbTPSInstrumentSetupExtentC(job).Select(nullptr, &newest);
  return setups.First() ? setups.GetCurrent() : ODM::DbTPSInstrumentSetupRefC();
}
}
bool SetupHelperC::CanContinueOpenSetup() {
  ODM::DbDatabaseC* const job = ABL::GetMeasJob();
  const auto newest = job ? FindNewest(*job) : ODM::DbTPSInstrumentSetupRefC();
  return newest.IsValid() && newest->GetSetupData().GetSetupStatus() == SDI::TPSSetupDataC::ISS_Stored;
}

bool SetupHelperC::MayBegin() {
  return !GUI::LockSetupCmdExecuteC::IsLocked() && !GUI::AppMgntC::Instance()->IsRunning(ABL::APP_SETUP);
}

bool SetupHelperC::ResetBacksight() {
  if (GUI::LockSetupCmdExecuteC::IsLocked()) {  // an app beneath rests on its station
    ABL::TellToCloseApps();
    return false;
  }
  auto controller = ABL::ControllerFactoryContainerC::Instance()->Create(ABL::CTL_CHECK_BACKSIGHT);
  if (!controller) return false;
  controller->SetTitle(HostText(HOST_ResetBacksight));
  auto app = std::make_unique<GUI::SingleControllerAppC>();
  return app->SetController(std::move(controller)) &&
         GUI::AppMgntC::Instance()->SetActiveApp(std::move(app), ABL::CMD_FUNC_CHECK_PT_ID);
}

// ---- marks of the office

namespace {
constexpr double SAME = 0.001;  // metres, as a list shows them

// In the grid of the job. Without dimensions: it has no place there.
SDI::PositionC GetPlace(const ODM::DbTechnicalPointRefC& point) {
  SDI::PositionC place;
  const bool hasPlace = ABL::DBCommonFunctionsC::GetPosition(point, place) && CVT::TryToLocalGrid(place, place);
  return hasPlace ? place : SDI::PositionC();
}
bool IsLevelled(const SDI::PositionC& place) { return place.GetCoordinateSubClass() == SDI::PositionC::CSC_HeightOnly; }
}

std::vector<ODM::DbDatabaseC*> SetupHelperC::GetJobsOfMarks() {
  std::vector<ODM::DbDatabaseC*> jobs = ABL::ControlDataC::Instance()->GetJobs();
  ODM::DbDatabaseC* const data = ABL::AppSystemInfoC::Instance()->GetJobDatabase(ABL::AppSystemInfoC::JM_DataJob);
  if (jobs.empty() && data && data != ABL::GetMeasJob()) jobs.push_back(data);
  return jobs;
}

bool SetupHelperC::TakeOwnHeight(const StringC& id, SDI::PositionC& mark) {
  using PositionT = SDI::PositionC;
  constexpr double corrected = 1;
  ODM::DbDatabaseC* const job = ABL::GetMeasJob();
  const auto point = job ? job->FindTechnicalPoint(id, PositionT::CCF_All) : ODM::DbTechnicalPointRefC();
  const PositionT own = point.IsValid() ? point->GetPosition() : PositionT();
  const bool isHeightOwn =
      IsLevelled(own) || own.GetNumOfDimensions() == 1 || own.GetCoordinateSubClass() == PositionT::CSC_UserHeight;
  if (!isHeightOwn || mark.GetNumOfDimensions() < 2) return true;
  if (mark.GetNumOfDimensions() == 3 && std::abs(mark.GetOrd3() - own.GetOrd3()) > corrected) return false;
  mark.SetCoordinates({mark.GetOrd1(), mark.GetOrd2(), own.GetOrd3()});
  mark.SetCoordinateSubClass(IsLevelled(own) ? PositionT::CSC_HeightOnly : PositionT::CSC_UserHeight);
  return true;
}

SDI::PositionC SetupHelperC::FindInDataJob(const StringC& id) {
  const auto marks = FindInDataJobs(id);
  return marks.empty() ? SDI::PositionC() : marks.front().place;
}

std::vector<SetupHelperC::MarkS> SetupHelperC::FindInDataJobs(const StringC& id) {
  std::vector<MarkS> marks;
  for (ODM::DbDatabaseC* job : GetJobsOfMarks()) {
    if (ODM::HasOtherCoordSystem(*job)) continue;
    SDI::PositionC place = GetPlace(job->FindTechnicalPoint(id, SDI::PositionC::CCF_All));
    if (place.GetNumOfDimensions() == 0) continue;
    // Levelled in that job, it is known in this one: a line that closes there leaves it alone.
    if (IsLevelled(place)) place.SetCoordinateSubClass(SDI::PositionC::CSC_User);
    const auto isElsewhere = [&place](const MarkS& other) { return GetDistance(other.place, place) > SAME; };
    if (TakeOwnHeight(id, place) && std::ranges::all_of(marks, isElsewhere))
      marks.push_back({place, job->GetJob()->GetName(), job->GetJob()->GetCreated()});
  }
  return marks;
}

double SetupHelperC::GetDistance(const SDI::PositionC& from, const SDI::PositionC& to) {
  const GMP::Point3DC a = GMP::ToPoint(from), b = GMP::ToPoint(to);
  const double rise = a.GetZ() - b.GetZ();  // NaN: one has no height
  return std::hypot(a.GetX() - b.GetX(), a.GetY() - b.GetY(), std::isnan(rise) ? 0 : rise);
}

// ---- may the instrument stand elsewhere than its station says?

namespace {
// What was said of it waits on the disk, as the station does.
constexpr unsigned AK_DoubtedStation = 2309;   // its time; negative when just its point was moved
constexpr unsigned AK_AcceptedStation = 2310;  // when somebody said that the instrument still stands there
double ReadTime(unsigned key) {
  CPI::ConfigSetArchiveC archive(0, key);
  double time = 0;
  return archive.Open() && archive.Read(time) ? time : 0;
}
void WriteTime(unsigned key, double time) {
  CPI::ConfigSetArchiveC archive(0, key);
  archive.SetVersionNumber(1);
  archive.Write(time);
  QTN_ASSERT(archive.Store());
}

enum DoubtT {
  NO_DOUBT,
  POINT_MOVED,  // until the station's point lies there again
  NOT_TRUSTED   // until somebody accepts the station
};
DoubtT GetDoubt(const SDI::TPSSetupDataC& station) {
  const double time = ReadTime(AK_DoubtedStation);
  if (time == 0 || std::abs(time) != station.GetTime()) return NO_DOUBT;
  return time < 0 ? POINT_MOVED : NOT_TRUSTED;
}
void SetDoubt(const SDI::TPSSetupDataC& station, DoubtT doubt) {
  if (doubt == GetDoubt(station)) return;
  WriteTime(AK_DoubtedStation, doubt == NO_DOUBT ? 0 : doubt == POINT_MOVED ? -station.GetTime() : station.GetTime());
}

bool IsSamePlace(const SDI::TPSSetupDataC& a, const SDI::TPSSetupDataC& b) {
  return a.GetStationId() == b.GetStationId() && a.GetStationPosition() == b.GetStationPosition();
}

// Also of an instrument that is off.
TPI::InstrumentSetupC& GetStation() { return TPI::InstrumentC::Instance().InForce().setup; }

using SetupsT = std::vector<ODM::DbTPSInstrumentSetupRefC>;
// Those that the station in force has in a job. None: it came with another one.
SetupsT FindRecords(ODM::DbDatabaseC* job) {
  SetupsT records;
  if (!job) return records;
  for (const auto& record : ODM::DbTPSInstrumentSetupExtentC(*job).Select())
    if (IsSamePlace(record->GetSetupData(), GetStation())) records.push_back(record);
  return records;
}

// The record that counts among those of its id.
ODM::DbTechnicalPointRefC GetBest(const ODM::DbTechnicalPointRefC& point) {
  return point.IsValid() ? point->GetDatabase()->FindTechnicalPoint(point->GetPointId(), SDI::PositionC::CCF_All)
                         : point;
}

// Also with a height, where the station has one.
bool LiesAt(const ODM::DbTechnicalPointRefC& point, const SDI::PositionC& station) {
  const SDI::PositionC place = GetPlace(point);
  return place.GetNumOfDimensions() == station.GetNumOfDimensions() && SetupHelperC::GetDistance(place, station) < SAME;
}

// Where the station in force stands on the point, or was found from it.
void DoubtStationOn(const ABL::CorrectionS& corrected) {
  const auto& now = GetStation();
  const auto point = corrected.point->GetAbstractPoint();
  for (const auto& record : FindRecords(point->GetDatabase())) {
    if (const auto station = record->GetStationPoint(); station.IsValid() && station->GetAbstractPoint() == point) {
      if (GetDoubt(now) == NO_DOUBT) SetDoubt(now, POINT_MOVED);
      return;
    }
    const bool isInForce = record->GetSetupData().GetHzOrientationCorr() == now.GetHzOrientationCorr();
    if (isInForce && IsFoundFrom(record, {{{point.GetUniqueId(), corrected}}})) return SetDoubt(now, NOT_TRUSTED);
  }
}
const bool s_isDoubted = ABL::AddDependent({.follow = DoubtStationOn});

// Stations name the measured position that counts: a wrong one can be deleted then.
void HandOnStations(const ABL::CorrectionS& corrected) {
  const auto isMeasured = [](const ODM::DbTechnicalPointRefC& position) {
    const int cls = position->GetCoordinateClass();
    return cls >= SDI::PositionC::CC_Averaged && cls <= SDI::PositionC::CC_Navigated && !ABL::StandsByItself(position);
  };
  const auto& now = corrected.point;
  const auto isFormer = [&](const ODM::DbTechnicalPointRefC& position) {
    return position.IsValid() && position->GetAbstractPoint() == now->GetAbstractPoint() && isMeasured(position);
  };
  if (!isMeasured(now)) return;
  for (const auto& station : ODM::DbTPSInstrumentSetupExtentC(*now->GetDatabase()).Select()) {
    if (isFormer(station->GetStationPoint())) station->SetStationPoint(now);
    if (isFormer(station->GetBacksightPoint())) station->SetBacksightPoint(now);
  }
}
const bool s_areHandedOn = ABL::AddDependent({.follow = HandOnStations});
}

bool SetupHelperC::IsStationOfJob() {
  const auto& now = GetStation();
  if (!ABL::GetMeasJob()) return true;
  const DoubtT doubt = GetDoubt(now);
  return doubt != NOT_TRUSTED && std::ranges::any_of(FindRecords(ABL::GetMeasJob()), [&](const auto& record) {
           return doubt == NO_DOUBT || LiesAt(GetBest(record->GetStationPoint()), now.GetStationPosition());
         });
}

ODM::DbTechnicalPointRefC SetupHelperC::GetStationPoint() {
  ODM::DbTechnicalPointRefC point;
  for (const auto& record : FindRecords(ABL::GetMeasJob()))
    if (record->GetStationPoint().IsValid()) point = record->GetStationPoint();
  return point;
}
StringC SetupHelperC::GetStationId() {
  const auto point = GetStationPoint();
  return point.IsValid() ? point->GetPointId() : GetStation().GetStationId();
}

StringC SetupHelperC::DescribeStation() {
  const StringC id = GetStationId();
  ODM::DbDatabaseC* job = ABL::GetMeasJob();
  TPI::InstrumentSetupC now;
  if (!job || !now.Get()) return id;
  const double off =
      GetDistance(now.GetStationPosition(), GetPlace(job->FindTechnicalPoint(id, SDI::PositionC::CCF_All)));
  return off > SAME ? Text(T_StationBeside, id, GUI::Value2String(off, GUI::ComboLineCtrlC::IC_Distance, true)) : id;
}

// Where another job has moved its point, the doubt stays there.
void SetupHelperC::AcceptStation() {
  TPI::InstrumentSetupC now;
  if (!now.Get()) return;
  WriteTime(AK_AcceptedStation, BSS::ClockC::Instance().Now());
  if (GetDoubt(now) == NOT_TRUSTED) SetDoubt(now, NO_DOUBT);
  CurrentRecordsC::Update();
  if (!IsStationOfJob()) SetDoubt(now, NO_DOUBT);
}

bool SetupHelperC::IsStationOfFormerDay() {
  constexpr double day = 0.5;  // as long as people work
  const double made = GetStation().GetTime();
  return made > 0 && BSS::ClockC::Instance().Now() - std::max(made, ReadTime(AK_AcceptedStation)) > day;
}

void SetupHelperC::DoubtStation() {
  if (TPI::InstrumentSetupC now; now.Get() && !now.GetStationId().IsEmpty()) SetDoubt(now, NOT_TRUSTED);
}

void SetupHelperC::OnCoordSystemChosen() {
  const auto& now = GetStation();
  const auto point = GetBest(GetStationPoint());
  if (point.IsValid() && GetDoubt(now) == NO_DOUBT && !LiesAt(point, now.GetStationPosition()))
    SetDoubt(now, POINT_MOVED);
}

namespace {
// As all that was measured from there, it goes along with its point. Its directions turn with the grid.
void MoveStation(ODM::DbDatabaseC& job, const ABL::MoveT& toNewGrid) {
  SDI::TPSSetupDataC& now = GetStation();
  const SDI::PositionC before = now.GetStationPosition(), place = GetPlace(GetBest(SetupHelperC::GetStationPoint()));
  SDI::PositionC here = before, north = before;
  north.SetCoordinates({before.GetOrd1() + 100, before.GetOrd2(), before.GetOrd3()});
  if (place.GetNumOfDimensions() != before.GetNumOfDimensions() || !toNewGrid(here) || !toNewGrid(north)) return;
  const double off = SetupHelperC::GetDistance(here, place);
  if (!(off < SetupHelperC::GetDistance(before, place))) return;  // its point is known in the grid, and stays there
  if (GetDoubt(now) == POINT_MOVED && off > SAME) SetDoubt(now, NOT_TRUSTED);
  const double turn = std::atan2(north.GetOrd2() - here.GetOrd2(), north.GetOrd1() - here.GetOrd1());
  const auto move = [&](SDI::TPSSetupDataC& station) {
    station.SetStationPosition(place);
    station.SetHzOrientationCorr(SIM::Turned(station.GetHzOrientationCorr() + turn));
  };
  const SetupsT records = FindRecords(&job);
  for (const auto& record : records) {
    SDI::TPSSetupDataC station = record->GetSetupData();
    move(station);
    record->SetSetupData(station);
  }
  for (const auto& sight : ODM::DbTPSMeasurementExtentC(job).Select()) {
    if (std::ranges::count(records, sight->GetInstrumentSetup()) == 0) continue;
    SDI::TPSMeasDataC data = sight->GetMeasData();
    data.SetHzAngle(SIM::Turned(data.GetHzAngle() + turn));
    sight->SetMeasData(data);
  }
  move(now);
  TPI::InstrumentC::Instance().StoreSetup();
}
const bool s_isMoved = ABL::AddDependent({.changeGrid = MoveStation});
}

// ---- records of the measuring job that measurements refer to

namespace {
struct RecordsS {
  const ODM::DbDatabaseC* job = nullptr;
  ODM::DbInstrumentRefC instrument, receiver;
  ODM::DbTPSCalibrationRefC calibration;
  ODM::DbTPSCorrectionRefC correction;
  ODM::DbTPSInstrumentSetupRefC setup;
};
RecordsS& Records() {
  RecordsS& records = TheOnly<RecordsS>();
  const ODM::DbDatabaseC* job = ABL::GetMeasJob();
  if (records.job != job) {
    records = {};
    records.job = job;
  }
  return records;
}

bool IsSame(const SDI::TPSSetupDataC& a, const SDI::TPSSetupDataC& b) {
  return IsSamePlace(a, b) && a.GetInstrumentHeight() == b.GetInstrumentHeight() &&
         a.GetHzOrientationCorr() == b.GetHzOrientationCorr();
}
bool IsSame(const SDI::InstrumentInfoC& a, const SDI::InstrumentInfoC& b) {
  return a.GetKind() == b.GetKind() && a.GetSerialNumber() == b.GetSerialNumber() && a.GetName() == b.GetName();
}
bool IsSame(const SDI::TPSCorrectionDataC& a, const SDI::TPSCorrectionDataC& b) {
  return a.GetRefractionCoefficient() == b.GetRefractionCoefficient() && a.GetPressure() == b.GetPressure() &&
         a.GetDryTemperature() == b.GetDryTemperature() && a.GetWetTemperature() == b.GetWetTemperature() &&
         a.GetPpmAtmospheric() == b.GetPpmAtmospheric() && a.GetPpmHeight() == b.GetPpmHeight() &&
         a.GetPpmProjection() == b.GetPpmProjection() && a.GetPpmIndividual() == b.GetPpmIndividual();
}
bool IsSame(const SDI::TPSCalibrationDataC& a, const SDI::TPSCalibrationDataC& b) {
  return a.GetVerticalIndex() == b.GetVerticalIndex() && a.GetHzCollimation() == b.GetHzCollimation() &&
         a.GetTiltingAxis() == b.GetTiltingAxis();
}

// The record that holds `now`: the one known, the newest such one of the job, or a new one.
template <class RecordT, class DataT>
ODM::RefC<RecordT> Ensure(ODM::RefC<RecordT>& record, const DataT& now, const ODM::DbInstrumentRefC& instrument = {}) {
  constexpr bool isOfInstrument = std::is_same_v<RecordT, ODM::DbTPSCalibrationC>;
  const auto holds = [&](const ODM::RefC<RecordT>& one) {
    if constexpr (isOfInstrument)
      if (one->GetInstrument() != instrument) return false;
    return IsSame(one->GetData(), now);
  };
  if (record.IsValid() && holds(record)) return record;
  ODM::DbDatabaseC* job = ABL::GetMeasJob();
  ODM::SortC<RecordT> newest(true, 0);
  for (const auto& stored : ODM::ExtentC<RecordT>(*job).Select(nullptr, &newest))
    if (holds(stored)) return record = stored;
  ODM::DbTransactionC guard(job);
  guard.Begin();
  record = job->Create<RecordT>();
  record->SetData(now);
  if constexpr (isOfInstrument) record->SetInstrument(instrument);
  record->SetTime(BSS::ClockC::Instance().Now());
  guard.Commit();
  return record;
}
}

ODM::DbInstrumentRefC CurrentRecordsC::GetInstrument() {
  TPI::InstrumentInfoC info;
  if (!ABL::GetMeasJob() || !info.Get()) return {};
  return Ensure(Records().instrument, static_cast<const SDI::InstrumentInfoC&>(info));
}

ODM::DbInstrumentRefC CurrentRecordsC::GetReceiver() {
  constexpr int RECEIVER = 3;
  if (!ABL::GetMeasJob() || !SIM::Scene().hasReceiver) return {};
  SDI::InstrumentInfoC info;
  info.SetKind(RECEIVER);
  info.SetName(L"SIM-GNSS");
  info.SetSerialNumber(L"2000001");
  info.SetFamily(L"SIM");
  return Ensure(Records().receiver, info);
}

ODM::DbTPSCalibrationRefC CurrentRecordsC::GetCalibration() {
  TPI::CalibrationC calibration;
  auto& last = Records().calibration;
  if (!ABL::GetMeasJob()) return {};
  if (!calibration.Get()) return last.IsValid() ? last : ODM::DbTPSCalibrationRefC();  // who measured is off
  return Ensure(last, static_cast<const SDI::TPSCalibrationDataC&>(calibration), GetInstrument());
}

ODM::DbTPSCorrectionRefC CurrentRecordsC::GetCorrection() {
  TPI::CorrectionsC corrections;
  corrections.Get();  // those in force, also of an instrument that is off
  if (!ABL::GetMeasJob()) return {};
  return Ensure(Records().correction, static_cast<const SDI::TPSCorrectionDataC&>(corrections));
}

namespace {
// The instrument may have brought its station from another job: this one gets the point, under a name of its own when
// it has another point of that name elsewhere.
void EnsureStationPoint(ODM::DbDatabaseC& job, const ODM::DbTPSInstrumentSetupRefC& setup) {
  const SDI::TPSSetupDataC& station = setup->GetSetupData();
  if (setup->GetStationPoint().IsValid() || station.GetStationId().IsEmpty()) return;
  ODM::DbTransactionC guard(&job);
  guard.Begin();
  StringC name = station.GetStationId();
  SDI::PositionC place = station.GetStationPosition();
  // Its sights stay in the other job. The next one here would replace a mean without them.
  if (place.GetCoordinateClass() == SDI::PositionC::CC_Averaged) place.SetCoordinateClass(SDI::PositionC::CC_Measured);
  auto point = ABL::FindAt(job, place, name);
  if (point.IsNull()) point = ODM::CreateTechnicalPoint(job, name, place, setup->GetTime());
  setup->SetStationPoint(point);
  guard.Commit();
}
}

ODM::DbTPSInstrumentSetupRefC CurrentRecordsC::GetSetup() {
  const SDI::TPSSetupDataC& now = GetStation();
  ODM::DbDatabaseC* job = ABL::GetMeasJob();
  if (!job) return {};
  const auto isInForce = [&now](const auto& record) { return record.IsValid() && IsSame(record->GetSetupData(), now); };
  if (isInForce(Records().setup)) return Records().setup;
  const SetupsT known = FindRecords(job);  // the newest one may be that of an app with its own instrument height
  if (const auto newest = std::find_if(known.rbegin(), known.rend(), isInForce); newest != known.rend()) {
    EnsureStationPoint(*job, *newest);
    SetSetup(*newest);
    return *newest;
  }
  ODM::DbTransactionC guard(job);
  guard.Begin();
  const auto record = job->Create<ODM::DbTPSInstrumentSetupC>();
  record->SetSetupData(now);
  record->SetTime(now.GetTime() > 0 ? now.GetTime() : BSS::ClockC::Instance().Now());
  EnsureStationPoint(*job, record);
  record->SetInstrument(GetInstrument());
  NoteCoordinates(record);
  guard.Commit();
  SetSetup(record);
  return record;
}

void CurrentRecordsC::SetSetup(const ODM::DbTPSInstrumentSetupRefC& setup) { Records().setup = setup; }

bool CurrentRecordsC::Update() {
  try {
    return !GetInstrument().IsNull() && !GetCalibration().IsNull() && !GetCorrection().IsNull() && !GetSetup().IsNull();
  } catch (const ODM::DbErrorC& error) {
    LOG::ChannelC::Get("Measure").Write(LOG::Error, "records of the instrument: %s", error.what());
    return false;
  }
}

// ---- station by backsight

namespace {
struct FailureS {
  int message = 0;
  StringC detail;
};
FailureS& LastFailure() { return TheOnly<FailureS>(); }
}

bool StationSetupC::Apply() const {
  LastFailure() = {};
  const auto fail = [](int message) {
    LastFailure().message = message;
    return false;
  };
  const auto refuse = [](unsigned token) {
    LastFailure().detail = Text(token);
    return false;
  };
  ODM::DbDatabaseC* job = ABL::GetMeasJob();
  TPI::InstrumentSetupC setup;
  if (!job) return refuse(HOST_ChooseJobFirst);
  if (GUI::LockSetupCmdExecuteC::IsLocked()) return fail(MESSAGE_CloseOtherApps);  // one rests on its station
  if (!setup.Get()) return fail(MESSAGE_NoDistanceMeter);
  if (!sight.IsHorizontalAngleValid() || !std::isfinite(azimuth)) return fail(MESSAGE_AnglesNotMeasured);
  if (!std::isfinite(instrumentHeight)) return refuse(HOST_ValueMissing);
  if (!station.IsValid()) return fail(MESSAGE_NoSuchPoint);
  const SDI::PositionC place = GetPlace(station);
  if (place.GetNumOfDimensions() < 2) return fail(MESSAGE_NoUsableCoordinates);

  setup.SetStationId(station->GetPointId());
  setup.SetStationPosition(place);
  setup.SetInstrumentHeight(float(instrumentHeight));
  setup.SetInstrHeightSource(TPI::MeasDataC::DS_UserSpecified);
  setup.SetHzOrientationCorr(SIM::Turned(setup.GetHzOrientationCorr() + azimuth - sight.GetAzimuth()));
  setup.SetDeltaAzimuthCorr(0);
  setup.SetDeltaAngleRightCorr(0);
  setup.SetStdDevOrientationCorr(0);
  setup.SetSetupMethod(method);
  setup.SetSetupStatus(SDI::TPSSetupDataC::ISS_Active);
  setup.SetBacksightId(backsightId);
  setup.SetTime(BSS::ClockC::Instance().Now());

  if (!Write(*job, setup)) return false;
  return setup.Activate() || fail(MESSAGE_NoDistanceMeter);
}

bool StationSetupC::Write(ODM::DbDatabaseC& job, const TPI::InstrumentSetupC& setup) const {
  ODM::DbTransactionC guard(&job);
  try {
    guard.Begin();
    ODM::DbApplicationC application(L"StationSetup", ODM::DbApplicationC::AK_TPS, 10071);
    application.SetTime(setup.GetTime());
    application.SetModificationTime(setup.GetTime());
    const auto run = job.Add(application);
    const auto instrument = CurrentRecordsC::GetInstrument();
    const auto record = job.Create<ODM::DbTPSInstrumentSetupC>();
    record->SetSetupData(setup);
    record->SetTime(setup.GetTime());
    record->SetStationPoint(station);
    record->SetInstrument(instrument);
    if (!backsightId.IsEmpty()) {
      const auto backsight = job.FindTechnicalPoint(backsightId, SDI::PositionC::CCF_All);
      record->SetBacksightPoint(backsight);
      if (!backsight.IsValid())  // the log of the apps names it all the same
        run->GetResults(true)->SetField("BacksightId", ODM::DbVariantC(backsightId));
    }
    if (method == SDI::TPSSetupDataC::SM_Resection)  // from the third target on the worse ones count less
      run->GetResults(true)->SetField("_Method", StringC(others.size() < 2 ? L"Least Squares" : L"Robust"));
    run->SetInstrument(instrument);
    run->SetInstrumentSetup(record);

    // as the new station reads it: the direction is the bearing, and heights begin at its instrument
    TPI::InstrumentSetupC former;
    const double raised = former.Get() ? double(setup.GetInstrumentHeight()) - double(former.GetInstrumentHeight()) : 0;
    const auto write = [&](const ODM::DbTechnicalPointRefC& target, TPI::MeasDataC data) {
      data.SetHzAngle(SIM::Turned(data.GetHzAngle() + azimuth - sight.GetAzimuth()));
      if (data.GetValidFlags() & TPI::MeasDataC::V_HeightDiff) data.SetHeightDiff(data.GetHeightDiff() + raised);
      const auto measurement = job.Create<ODM::DbTPSMeasurementC>();
      measurement->SetMeasData(data);
      measurement->SetTime(data.GetTime() > 0 ? data.GetTime() : setup.GetTime());
      measurement->SetMeasKind(1);
      measurement->SetInstrumentSetup(record);
      measurement->SetApplication(run);
      measurement->SetResultTechPoint(target);
      measurement->SetCorrection(CurrentRecordsC::GetCorrection());
      measurement->SetCalibration(CurrentRecordsC::GetCalibration());
    };
    for (const auto& [target, data] : others) write(target, data);
    // A single one has no point: the backsight of the setup says where it went.
    write(others.empty() ? ODM::DbTechnicalPointRefC() : record->GetBacksightPoint(), sight);
    NoteCoordinates(record);
    guard.Commit();
    CurrentRecordsC::SetSetup(record);
    return true;
  } catch (const ODM::DbErrorC& error) {
    guard.HandleError(error);
    LastFailure() = {MESSAGE_DatabaseError, error.GetText()};
    return false;
  }
}

void StationSetupC::ShowLastError() {
  const FailureS failure = LastFailure();
  if (failure.message)
    GUI::ShowHostMessage(failure.message, 0, failure.detail);
  else if (!failure.detail.IsEmpty())
    GUI::ShowMessage(GUI::MessageDialogC::MT_Error, 0, failure.detail);
}

// ---- results of a setup

namespace {
std::string Key(const char* name, int slot) { return StrFormatA("_%s%02d", name, slot); }
}

void SetupResultsC::SetTarget(int slot, const ODM::DbTechnicalPointRefC& source,
                              const ODM::DbTechnicalPointRefC& computed, int usage) {
  if (slot < 1 || slot > MAX_TARGETS) return;  // further targets have their point results alone
  StoreValue(Key("Source", slot).c_str(), ODM::DbVariantC(source));
  StoreValue(Key("Computed", slot).c_str(), ODM::DbVariantC(computed));
  StoreValue(Key("Usage", slot).c_str(), ODM::DbVariantC(ODM::DbVariantC::VT_Long, usage));
}

void SetupResultsC::SetScale(double scale) { StoreValue("_Scale", ODM::DbVariantC(ODM::DbVariantC::VT_Real, scale)); }
void SetupResultsC::SetMethodName(const StringC& name) { StoreValue("_Method", ODM::DbVariantC(name)); }
void SetupResultsC::SetHelmertHeightMethod(int method) {
  StoreValue("_HeightMethod", ODM::DbVariantC(ODM::DbVariantC::VT_Long, method));
}
void SetupResultsC::SetTolerances(double ori, double pos, double height) {
  using V = ODM::DbVariantC;
  StoreValue("_TolOri", V(V::VT_Real, ori, V::U_Angle));
  StoreValue("_TolPos", V(V::VT_Real, pos, V::U_Length));
  StoreValue("_TolHeight", V(V::VT_Real, height, V::U_Length));
}
}
