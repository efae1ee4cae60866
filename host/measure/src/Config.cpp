#include "Instrument.h"
#include "app/AppSystemInfo.h"
#include "app/Helpers.h"
#include "base/Assert.h"
#include "base/Cpi.h"
#include "geometry/Cvt.h"
#include "geometry/Mat.h"
#include "job/CoordSystem.h"
#include "job/Filters.h"
#include "measure/LockHold.h"
#include "measure/ScaleChange.h"
#include "measure/SettingsTrial.h"

namespace TPI {
int ReflectorC::GetId() const { return m_id; }
StringC ReflectorC::GetName() const { return m_name; }
int ReflectorC::GetType() const { return m_type; }
double ReflectorC::GetConstant() const { return m_constant; }
bool ReflectorC::IsNone() const { return m_type == 1; }
void ReflectorC::SetId(int id) { m_id = id; }
void ReflectorC::SetName(const StringC& name) { m_name = name; }
void ReflectorC::SetType(int type) { m_type = type; }
void ReflectorC::SetConstant(double constant) { m_constant = constant; }
bool ReflectorC::operator==(const ReflectorC& o) const {
  return m_id == o.m_id && m_type == o.m_type && m_name == o.m_name && m_constant == o.m_constant;
}

bool InstrumentInfoC::Get() {
  const auto& scene = SIM::Scene();
  if (!scene.hasTps) return false;
  SetKind(1);
  SetName(L"SIM-TPS");
  SetSerialNumber(L"1000001");
  SetFamily(L"SIM");
  SetType(StringC::Formatted(L"%d", scene.typeNumber));
  m_typeNumber = scene.typeNumber;
  m_capabilities = scene.capabilities;
  m_tiltingAxis = scene.tiltingAxis;
  return true;
}
bool HasMotors() {
  InstrumentInfoC instrument;
  return instrument.Get() && (instrument.GetCapabilities() & CAP_Motors);
}
bool InstrumentInfoC::GetTypeNumber(int& number) const {
  if (m_typeNumber == 0) return false;
  number = m_typeNumber;
  return true;
}
bool InstrumentInfoC::IsRemote() const { return SIM::Scene().radioMs.has_value(); }
uint32_t InstrumentInfoC::GetCapabilities() const { return m_capabilities; }
double InstrumentInfoC::GetTiltingAxisError() const { return m_tiltingAxis; }

// ---- measuring settings

std::vector<ReflectorC> MeasConfigC::FactoryReflectors() {
  struct RowS {
    const wchar_t* name;
    int type;
    double constant;
  };
  static constexpr RowS rows[] = {{L"Orrin Round Prism", 2, 0},  {L"360 Prism", 3, 0.030},
                                  {L"Mini Prism", 4, 0.030},     {L"Mini Prism 0", 5, 0},
                                  {L"Mini 360 Prism", 6, 0.030}, {L"Foil", 7, 0.030},
                                  {L"Scan Target", 11, 0.030},   {L"Reflectorless", 1, 0.030}};
  std::vector<ReflectorC> all;
  for (const RowS& row : rows) {
    ReflectorC r;
    r.SetId(int(all.size()) + 1);
    r.SetName(row.name);
    r.SetType(row.type);
    r.SetConstant(row.constant);
    all.push_back(r);
  }
  return all;
}

ReflectorC* MeasConfigC::Find(const StringC& name) {
  const auto it =
      std::find_if(m_reflectors.begin(), m_reflectors.end(), [&](const ReflectorC& r) { return r.GetName() == name; });
  return it == m_reflectors.end() ? nullptr : &*it;
}

namespace {
// One that is away has them when it is back.
bool MayHave(uint32_t capability) { return !SIM::Scene().hasTps || InstrumentC::Instance().Has(capability); }
}
bool MeasConfigC::Get() {
  *this = InstrumentC::Instance().GetConfig();
  m_read = true;
  m_atrMode = InstrumentC::Instance().GetAiming(*this);
  return SIM::Scene().hasTps;
}
bool MeasConfigC::Activate() const { return m_read && InstrumentC::Instance().ActivateConfig(*this); }

int MeasConfigC::GetEDMKind() const { return m_edmKind; }
bool MeasConfigC::SetEDMKind(int kind) {
  if (kind < SDI::TPSMeasDataC::EK_IR || kind > SDI::TPSMeasDataC::EK_LO) return false;
  if (kind == SDI::TPSMeasDataC::EK_RL) {
    const auto none =
        std::find_if(m_reflectors.begin(), m_reflectors.end(), [](const ReflectorC& r) { return r.IsNone(); });
    if (none == m_reflectors.end()) return false;
    Choose(none->GetId());
    return true;
  }
  if (GetReflector().IsNone()) Choose(m_prism);
  if (m_edmKind == SDI::TPSMeasDataC::EK_LO && kind != m_edmKind) m_atrMode = m_prismAiming;
  m_edmKind = kind;
  return true;
}

int MeasConfigC::GetEDMMode() const { return m_edmMode; }
bool MeasConfigC::SetEDMMode(int mode) {
  if (mode < SDI::TPSMeasDataC::EM_Standard || mode > SDI::TPSMeasDataC::EM_Precise) return false;
  if (mode == SDI::TPSMeasDataC::EM_Precise && !MayHave(CAP_PreciseMode)) return false;
  if (mode == SDI::TPSMeasDataC::EM_SyncTrack && !MayHave(CAP_Lock)) return false;
  m_edmMode = mode;
  return true;
}
bool MeasConfigC::SetEdmModeTracking() {
  return SetEDMMode(m_atrMode == SDI::TPSMeasDataC::AM_Lock ? SDI::TPSMeasDataC::EM_SyncTrack
                                                            : SDI::TPSMeasDataC::EM_Tracking);
}
int MeasConfigC::GetDefaultMode(int) const { return SDI::TPSMeasDataC::EM_Standard; }

int MeasConfigC::GetATRMode() const { return m_atrMode; }
bool MeasConfigC::SetATRMode(int mode) {
  if (mode == SDI::TPSMeasDataC::AM_NotAvailable) mode = SDI::TPSMeasDataC::AM_Off;
  if (mode < SDI::TPSMeasDataC::AM_Off || mode > SDI::TPSMeasDataC::AM_Lock) return false;
  if (mode != SDI::TPSMeasDataC::AM_Off) {
    if (!MayHave(CAP_Aiming) || GetReflector().IsNone()) return false;
    if (mode == SDI::TPSMeasDataC::AM_Lock && !MayHave(CAP_Lock)) return false;
  }
  m_atrMode = mode;
  const bool isTooFar = m_edmKind == SDI::TPSMeasDataC::EK_LO && mode == SDI::TPSMeasDataC::AM_Off;
  if (!GetReflector().IsNone() && !isTooFar) m_prismAiming = mode;
  return true;
}
int MeasConfigC::GetATRVisibility() const { return m_visibility; }
void MeasConfigC::SetATRVisibility(int visibility) { m_visibility = visibility; }
int MeasConfigC::GetAvgNumber() const { return m_avgNumber; }
void MeasConfigC::SetAvgNumber(int number) { m_avgNumber = std::clamp(number, 2, 999); }
int MeasConfigC::GetLowVisibility() const { return m_lowVisibility; }
bool MeasConfigC::SetLowVisibility(int on) {
  m_lowVisibility = on;
  return true;
}

const ReflectorC& MeasConfigC::GetReflector() const {
  const auto it = std::find_if(m_reflectors.begin(), m_reflectors.end(),
                               [&](const ReflectorC& r) { return r.GetId() == m_reflector; });
  return it == m_reflectors.end() ? m_reflectors.front() : *it;
}
StringC MeasConfigC::GetReflectorName() const { return GetReflector().GetName(); }

void MeasConfigC::Choose(int id) {
  if (GetReflector().IsNone()) m_atrMode = m_prismAiming;
  m_reflector = id;
  if (GetReflector().IsNone()) {
    m_edmKind = SDI::TPSMeasDataC::EK_RL;
    m_atrMode = SDI::TPSMeasDataC::AM_Off;
    return;
  }
  m_prism = id;
  if (m_edmKind == SDI::TPSMeasDataC::EK_RL) m_edmKind = SDI::TPSMeasDataC::EK_IR;
}
bool MeasConfigC::SetReflector(const StringC& name) {
  const ReflectorC* found = Find(name);
  if (!found) return false;
  Choose(found->GetId());
  return true;
}
bool MeasConfigC::SetReflector(const ReflectorC& reflector) {
  if (reflector.GetName().IsEmpty()) return false;
  ReflectorC* known = Find(reflector.GetName());
  if (!known) {
    int id = 0;
    for (const ReflectorC& r : m_reflectors) id = std::max(id, r.GetId());
    m_reflectors.push_back(reflector);
    known = &m_reflectors.back();
    known->SetId(id + 1);
  } else {
    known->SetType(reflector.GetType());
    known->SetConstant(reflector.GetConstant());
  }
  Choose(known->GetId());
  return true;
}
const std::vector<ReflectorC>& MeasConfigC::GetReflectors() const { return m_reflectors; }

bool MeasConfigC::TakeOverReflectors(const MeasConfigC& from) {
  int id = 0;
  for (const ReflectorC& r : m_reflectors) id = std::max(id, r.GetId());
  const size_t before = m_reflectors.size();
  for (ReflectorC r : from.m_reflectors) {
    if (Find(r.GetName())) continue;
    r.SetId(++id);
    m_reflectors.push_back(r);
  }
  return m_reflectors.size() > before;
}

float MeasConfigC::GetReflectorHeight() const { return m_heights[GetReflector().IsNone()]; }
void MeasConfigC::SetReflectorHeight(float height, int source) {
  m_heights[GetReflector().IsNone()] = height;
  m_heightSource = source;
}
void MeasConfigC::TakeOverReflectorHeights(const MeasConfigC& from) { m_heights = from.m_heights; }
bool MeasConfigC::operator==(const MeasConfigC& o) const {
  return m_reflectors == o.m_reflectors && m_reflector == o.m_reflector && m_edmKind == o.m_edmKind &&
         m_edmMode == o.m_edmMode && m_atrMode == o.m_atrMode && m_visibility == o.m_visibility &&
         m_lowVisibility == o.m_lowVisibility && m_avgNumber == o.m_avgNumber && m_heights == o.m_heights &&
         m_prismAiming == o.m_prismAiming;
}

// ---- station

bool InstrumentSetupC::Get() {
  *this = InstrumentC::Instance().InForce().setup;
  return SIM::Scene().hasTps;
}
bool InstrumentSetupC::Activate() {
  if (GetSetupStatus() == ISS_NullState) return false;
  SetSetupStatus(ISS_Active);
  InstrumentC& instrument = InstrumentC::Instance();
  InstrumentC::InForceS& inForce = instrument.InForce();
  const bool moved = !(inForce.setup.GetStationPosition() == GetStationPosition());
  inForce.setup = *this;
  instrument.StoreSetup();
  if (moved) instrument.ReduceDistances();
  instrument.GetSubject(SensorC::SU_Station).Notify(instrument.GetLastHandle(), 0);
  // Every direction reads differently now.
  instrument.GetSubject(SensorC::SU_Direction).Notify(instrument.GetLastHandle(), 0);
  return SIM::Scene().hasTps;
}
StringC InstrumentSetupC::GetBacksightId() const { return m_backsightId; }
void InstrumentSetupC::SetBacksightId(const StringC& id) { m_backsightId = id; }

bool InstrumentSetupC::IsSameStation(const InstrumentSetupC& other) const {
  return GetStationId() == other.GetStationId() && GetStationPosition() == other.GetStationPosition() &&
         GetInstrumentHeight() == other.GetInstrumentHeight() && GetHzOrientationCorr() == other.GetHzOrientationCorr();
}

StationTrialC::StationTrialC() { InstrumentC::Instance().TryStations(true); }
StationTrialC::~StationTrialC() { InstrumentC::Instance().TryStations(false); }

bool CalibrationC::Get() {
  const auto& scene = SIM::Scene();
  if (!scene.hasTps) return false;
  SetVerticalIndex(scene.index);
  SetHzCollimation(scene.collimation);
  SetTiltingAxis(scene.tiltingAxis);
  return true;
}

// ---- corrections

SettingsTrialC::SettingsTrialC(unsigned what) : m_what(what) { InstrumentC::Instance().TrySettings(m_what, true); }
SettingsTrialC::~SettingsTrialC() { InstrumentC::Instance().TrySettings(m_what, false); }

SettingsBeneathC::SettingsBeneathC() : m_wasHeld(InstrumentC::Instance().IsLockHeld()) {
  InstrumentC::Instance().GetReading(m_hz, m_v);
  InstrumentC::Instance().SetBeneath(true);
}
SettingsBeneathC::~SettingsBeneathC() { InstrumentC::Instance().SetBeneath(false); }
bool SettingsBeneathC::IsOneThere() { return InstrumentC::Instance().HasBeneath(); }
void SettingsBeneathC::TurnBack() const {
  InstrumentC& instrument = InstrumentC::Instance();
  if (!m_wasHeld && instrument.Has(CAP_Motors)) instrument.Turn(m_hz, m_v, [](int) {});
}
void SettingsBeneathC::Use(const std::function<void()>& call) {
  const bool former = InstrumentC::Instance().UseBeneath(true);
  const std::shared_ptr<void> atEnd(nullptr, [former](void*) { InstrumentC::Instance().UseBeneath(former); });
  call();
}

LockHoldC::LockHoldC() { InstrumentC::Instance().HoldLock(*this); }
LockHoldC::~LockHoldC() { InstrumentC::Instance().ReleaseLock(*this); }
bool LockHoldC::IsOn() const { return InstrumentC::Instance().IsLockHeld(*this); }

bool CorrectionsC::Get() {
  *this = InstrumentC::Instance().InForce().corrections;
  m_read = true;
  return SIM::Scene().hasTps;
}
bool CorrectionsC::Activate() const {
  if (!m_read) return false;
  InstrumentC& instrument = InstrumentC::Instance();
  instrument.InForce().corrections = *this;
  instrument.StoreCorrections();
  instrument.GetSubject(SensorC::SU_Settings).Notify(instrument.GetLastHandle(), 0);
  return SIM::Scene().hasTps;
}

// A value that is switched off reads 0 in the record and waits beside it.
void CorrectionsC::UpdateFlags(int set, int clear) {
  const int flags = (m_flags | set) & ~clear;
  const auto update = [&](FlagT flag, auto& waiting, auto get, auto put) {
    const auto now = (this->*get)();
    if (m_flags & ~flags & flag) waiting = now, (this->*put)(0);
    if ((flags & ~m_flags & flag) && now == 0) (this->*put)(waiting);
  };
  update(CF_SeaLevel, m_ppmHeight, &CorrectionsC::GetPpmHeight, &CorrectionsC::SetPpmHeight);
  update(CF_Projection, m_ppmProjection, &CorrectionsC::GetPpmProjection, &CorrectionsC::SetPpmProjection);
  update(CF_Individual, m_ppmIndividual, &CorrectionsC::GetPpmIndividual, &CorrectionsC::SetPpmIndividual);
  update(CF_Refraction, m_refraction, &CorrectionsC::GetRefractionCoefficient, &CorrectionsC::SetRefractionCoefficient);
  m_flags = flags;
}
bool CorrectionsC::IsOn(FlagT flag) const { return m_flags & flag; }

constexpr int ASSUMED_SPACING = 1000;
SDI::PositionC GetAssumedPlace(int number) {
  constexpr double height = 1000;
  const double diagonal = double(number) * ASSUMED_SPACING;
  auto place = SDI::PositionC::InGrid(diagonal, diagonal, height);
  place.SetCoordinateClass(SDI::PositionC::CC_Reference);
  place.SetCoordinateSubClass(SDI::PositionC::CSC_User);
  place.SetCoordinateSourcePos(SDI::PositionC::CSRC_Entered);
  place.SetCoordinateSourceHgt(SDI::PositionC::CSRC_Entered);
  place.SetInstrumentGroup(SDI::PositionC::IG_TPS);
  return place;
}
bool IsAssumed(const SDI::PositionC& station) {
  return station.GetCoordinateClass() == SDI::PositionC::CC_Reference &&
         station.GetCoordinateSourcePos() == SDI::PositionC::CSRC_Entered && station.GetOrd1() == station.GetOrd2() &&
         std::fmod(station.GetOrd1(), ASSUMED_SPACING) == 0;
}

namespace {
constexpr double LONGEST_TRAVERSE = 5000;  // metres: from an assumed station on, in its coordinates

// They are near by the place alone: no sight leads to a station on a typed or computed point.
class AssumedStationsC {
 public:
  explicit AssumedStationsC(ODM::DbDatabaseC* job) {
    if (!job) return;
    ODM::DbTechPointCoordinateClassFilterC stations(SDI::PositionC::CCF_Reference);
    const ODM::DbTechnicalPointFilterListC filters{&stations};
    for (const auto& point : ODM::DbTechnicalPointExtentC(*job).Select(&filters))
      if (IsAssumed(point->GetPosition())) m_stations.push_back(point->GetPosition());
  }
  bool AreNear(const SDI::PositionC& place) const {
    // A small site without a map may have known points beside them.
    const double reach = CVT::GetActiveDefinition()->projection ? LONGEST_TRAVERSE : ASSUMED_REACH;
    return std::any_of(m_stations.begin(), m_stations.end(),
                       [&](const SDI::PositionC& station) { return MAT::GetPlanDistance(station, place) < reach; });
  }

 private:
  std::vector<SDI::PositionC> m_stations;
};

// Before the job's first station it tells where the site lies: what was given or measured in the job, else in those
// with the known points. The receiver's base may stand far away, and a levelling station lies on a map of its own, as
// the sights of a free station do before it is there.
SDI::PositionC FindSite() {
  using PositionT = SDI::PositionC;
  ODM::DbTechPointCoordinateClassFilterC onSite(PositionT::CCF_Control | PositionT::CCF_Averaged |
                                                PositionT::CCF_Measured);
  const ODM::DbTechnicalPointFilterListC filters{&onSite};
  PositionT place, withoutHeight;
  std::vector<ODM::DbDatabaseC*> jobs = ABL::ControlDataC::Instance()->GetJobs();
  jobs.insert(jobs.begin(), ABL::GetMeasJob());
  jobs.push_back(ABL::AppSystemInfoC::Instance()->GetJobDatabase(ABL::AppSystemInfoC::JM_DataJob));
  for (ODM::DbDatabaseC* job : jobs) {
    if (!job || ODM::HasOtherCoordSystem(*job)) continue;
    const AssumedStationsC assumed(job);
    for (const auto& point : ODM::DbTechnicalPointExtentC(*job).Select(&filters)) {
      if (!ABL::DBCommonFunctionsC::GetPosition(point, place) || !CVT::TryToLocalGrid(place, place)) continue;
      // A small site may have its marks where stations are assumed.
      if (point->GetCoordinateClass() != PositionT::CC_Control && assumed.AreNear(place)) continue;
      if (place.GetNumOfDimensions() == 3) return place;
      if (place.GetNumOfDimensions() == 2) withoutHeight = place;
    }
    if (withoutHeight.GetNumOfDimensions() > 0) break;
  }
  return withoutHeight;
}

// One of another job may have stood far away, or on another map.
bool IsInJob(const InstrumentSetupC& station) {
  constexpr double near = 1000;
  ODM::DbDatabaseC* job = ABL::GetMeasJob();
  const SDI::PositionC& place = station.GetStationPosition();
  SDI::PositionC point;
  return job &&
         ABL::DBCommonFunctionsC::GetPosition(job->FindTechnicalPoint(station.GetStationId(), SDI::PositionC::CCF_All),
                                              point) &&
         CVT::TryToLocalGrid(point, point) && MAT::GetPlanDistance(point, place) < near;
}

// A station of another job is not found among its assumed ones any more. Their places lie on one line.
bool IsLikeAssumed(const SDI::PositionC& place) {
  const double nearest =
      ASSUMED_SPACING * std::max(1.0, std::round((place.GetOrd1() + place.GetOrd2()) / 2 / ASSUMED_SPACING));
  return std::hypot(place.GetOrd1() - nearest, place.GetOrd2() - nearest) < LONGEST_TRAVERSE;
}

void Reduce(CorrectionsC& corrections, SDI::PositionC station) {
  const CVT::ConverterC converter;
  const bool hasPlan = CVT::TryToLocalGrid(station, station) && station.GetNumOfDimensions() >= 2;
  if (hasPlan && AssumedStationsC(ABL::GetMeasJob()).AreNear(station)) station = FindSite();
  if (station.GetNumOfDimensions() == 0) {  // the last station is nearer than the grid's origin
    if (!converter.GetDefinition().projection) corrections.SetPpmProjection(0);
    return;
  }
  if (corrections.IsOn(CorrectionsC::CF_Projection)) {
    double scale = 1;
    try {
      if (hasPlan) scale = converter.GetPointScale(station.GetOrd1(), station.GetOrd2());
    } catch (const CVT::ErrorC&) {  // the job has no projection
    }
    corrections.SetPpmProjection(float(CorrectionsC::ConvertScaleFactorToPPM(scale)));
  }
  if (corrections.IsOn(CorrectionsC::CF_SeaLevel)) {
    converter.ToEllipsoidal(station);  // without a geoid the height counts as it is
    const double height = hasPlan && station.GetNumOfDimensions() == 3 ? station.GetOrd3() : 0;
    corrections.SetPpmHeight(
        float(CorrectionsC::ConvertScaleFactorToPPM(SIM::EARTH_RADIUS / (SIM::EARTH_RADIUS + height))));
  }
}
double GetGridScale(const CorrectionsC& corrections) {
  return CorrectionsC::ConvertPPMToScaleFactor(double(corrections.GetPpmProjection()) + corrections.GetPpmHeight() +
                                               corrections.GetPpmIndividual());
}
}

void CorrectionsC::ReduceAtStation() {
  const InstrumentSetupC& setup = InstrumentC::Instance().InForce().setup;
  SDI::PositionC station = IsInJob(setup) ? setup.GetStationPosition() : FindSite();
  const bool isOnMap = !setup.GetStationId().IsEmpty() && !IsLikeAssumed(setup.GetStationPosition());
  if (station.GetNumOfDimensions() == 0 && isOnMap) station = setup.GetStationPosition();
  Reduce(*this, station);
}
void CorrectionsC::TakeOverScales(const CorrectionsC& from) {
  constexpr int scales = CF_SeaLevel | CF_Projection | CF_Individual;
  UpdateFlags(from.m_flags & scales, ~from.m_flags & scales);
  m_ppmIndividual = from.IsOn(CF_Individual) ? from.GetPpmIndividual() : from.m_ppmIndividual;
  if (IsOn(CF_Individual)) SetPpmIndividual(m_ppmIndividual);
  ReduceAtStation();
}
double GetScaleChange(const SDI::PositionC& station) {
  const CorrectionsC& now = InstrumentC::Instance().InForce().corrections;
  CorrectionsC there = now;
  if (station.GetNumOfDimensions() < 2) return 1;
  Reduce(there, station);
  if (station.GetNumOfDimensions() == 2) there.SetPpmHeight(now.GetPpmHeight());
  return GetGridScale(there) / GetGridScale(now);
}
void CorrectionsC::SetScaleFactor(double factor) {
  m_ppmIndividual = float(ConvertScaleFactorToPPM(factor));
  if (m_flags & CF_Individual) SetPpmIndividual(m_ppmIndividual);
}
double CorrectionsC::ZenithOnGround(double gridZenith) {
  CorrectionsC now;
  if (!now.Get()) return gridZenith;
  return std::atan2(std::sin(gridZenith) / GetGridScale(now), std::cos(gridZenith));
}
double CorrectionsC::ConvertPPMToScaleFactor(double ppm) { return 1 + ppm * 1e-6; }
double CorrectionsC::ConvertScaleFactorToPPM(double factor) { return (factor - 1) * 1e6; }

// ---- prism search

bool PrismSearchConfigC::Get() {
  *this = InstrumentC::Instance().InForce().search;
  m_read = true;
  return SIM::Scene().hasTps;
}
bool PrismSearchConfigC::Activate() const {
  if (!m_read) return false;
  InstrumentC& instrument = InstrumentC::Instance();
  instrument.InForce().search = *this;
  instrument.GetSubject(SensorC::SU_Settings).Notify(instrument.GetLastHandle(), 0);
  return SIM::Scene().hasTps;
}
std::map<uint32_t, PrismSearchConfigC::RegionC>& PrismSearchConfigC::GetRegions() { return m_regions; }
bool PrismSearchConfigC::AreExclusionRegionsEnabled() const { return m_exclude; }
void PrismSearchConfigC::EnableExclusionRegions(bool on) { m_exclude = on; }
int PrismSearchConfigC::GetWorkingAreaMode() const { return m_areaMode; }
double PrismSearchConfigC::GetWorkingAreaCenterHz() const { return m_centreHz; }
double PrismSearchConfigC::GetWorkingAreaCenterV() const { return m_centreV; }
double PrismSearchConfigC::GetWorkingAreaRangeHz() const { return m_rangeHz; }
double PrismSearchConfigC::GetWorkingAreaRangeV() const { return m_rangeV; }
double PrismSearchConfigC::GetWorkingAreaDistMin() const { return m_distMin; }
double PrismSearchConfigC::GetWorkingAreaDistMax() const { return m_distMax; }
double PrismSearchConfigC::GetSearchWindowRangeHz() const { return m_windowHz; }
double PrismSearchConfigC::GetSearchWindowRangeV() const { return m_windowV; }
void PrismSearchConfigC::SetWorkingAreaMode(int mode) { m_areaMode = mode; }
void PrismSearchConfigC::SetSearchWindowRangeHz(double range) { m_windowHz = range; }
void PrismSearchConfigC::SetSearchWindowRangeV(double range) { m_windowV = range; }
bool PrismSearchConfigC::IsATRFovReductionEnabled() const { return m_narrow; }
void PrismSearchConfigC::EnableATRFovReduction(bool on) { m_narrow = on; }
}
