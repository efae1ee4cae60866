#include "Instrument.h"

#include "base/Archive.h"
#include "base/Cpi.h"
#include "geometry/Mat.h"
#include "measure/SettingsTrial.h"
#include "measure/Setup.h"

namespace TPI {
namespace {
using SIM::Between;
using SIM::GON;
using SIM::Scene;
using SIM::Turned;

constexpr double TILT_LIMIT = 0.0012;       // of the compensator
constexpr double ATR_FIELD = 1.5 * GON;     // of the aiming camera, from the axis
constexpr double TWO_TARGETS = 0.05 * GON;  // the distance meter cannot tell them apart
constexpr double COLUMN = 170 * GON;        // the telescope would hit the column below this zenith angle
constexpr double SWEEP_V = 40 * GON;        // a sweeping search sees that far above and below the horizon
constexpr double SWEEP_STEP = 0.1;          // radians between two notices
constexpr double SHORTEST = 1.5, FARTHEST_PRISM = 3500, FARTHEST_LONG_RANGE = 10000, FARTHEST_SURFACE = 1000;
constexpr double SIGMA_ANGLE = 0.0003 * GON;
constexpr int TRACK_MS = 200;
constexpr std::chrono::seconds RELOCK{5};

enum ArchiveKeyT : unsigned { AK_Config = 2301, AK_Setup = 2302, AK_Corrections = 2303 };
constexpr unsigned long ARCHIVE_VERSION = 1;

unsigned MeasuredFlags() {
  return MeasDataC::V_HzAngle | MeasDataC::V_VAngle | MeasDataC::V_SlopeDist | MeasDataC::V_HzDist |
         MeasDataC::V_HeightDiff;
}
bool OpenForReading(CPI::ArchiveC& archive) {
  unsigned long version = 0;
  return archive.Open() && archive.GetVersionNumber(&version) && version == ARCHIVE_VERSION;
}
constexpr double STANDARD_TEMPERATURE = 12, STANDARD_PRESSURE = 1013.25;  // the air for which distances need no ppm
CorrectionsC FactoryCorrections() {
  CorrectionsC corrections;
  corrections.SetRefractionCoefficient(0.13);
  corrections.SetReferenceRadius(SIM::EARTH_RADIUS);
  corrections.SetDryTemperature(STANDARD_TEMPERATURE);
  corrections.SetPressure(STANDARD_PRESSURE);
  return corrections;
}
InstrumentSetupC ProvisionalSetup() {
  InstrumentSetupC setup;
  auto position = SDI::PositionC::InGrid(0, 0, 0);
  position.SetCoordinateClass(SDI::PositionC::CC_Measured);
  setup.SetStationPosition(position);
  setup.SetSetupStatus(SDI::TPSSetupDataC::ISS_Active);
  return setup;
}
}

bool InstrumentSetupC::Clear() {
  *this = ProvisionalSetup();
  return Activate();
}

InstrumentC& InstrumentC::Instance() {
  static InstrumentC* instrument = new InstrumentC;
  return *instrument;
}

InstrumentC::InstrumentC() {
  m_onTimer.Attach(m_timer.GetSubject());
  m_onTrack.Attach(m_trackTimer.GetSubject());
  m_onLock.Attach(m_lockTimer.GetSubject());
  m_onRadio.Attach(m_radioTimer.GetSubject());
  m_onJob.Attach(ABL::AppSystemInfoC::Instance()->GetSubject());
}

void InstrumentC::OnJob(int role, int before) {
  if (role != ABL::AppSystemInfoC::JM_MeasJob) return;
  ReduceDistances();
  const bool isOtherJob = std::exchange(m_choosesJob, before != 0) || before;
  if (!isOtherJob) TBL::STP::SetupHelperC::OnCoordSystemChosen();
}

void InstrumentC::Reset() {
  Cancel();
  StopTracking();
  Unlock();
  m_inForce.reset();
  m_azimuth = 0;
  m_zenith = ZETA::PI / 2;
  m_face = 1;
  m_aimResidual = 0;
  m_last = 0;
  m_kept.clear();
  m_onAir.clear();
  m_radioTimer.Stop();
  laser = guideLight = false;
}

void InstrumentC::CutPower() {
  const auto then = std::exchange(m_then, nullptr);
  const DoneT each = m_each;
  const InForceS own = InForce();
  Reset();
  if (IsOnTrial(~unsigned(ST_Scale))) InForce().config = own.config;  // an app goes on in its own way
  if (IsOnTrial(ST_Scale)) InForce().corrections = own.corrections;
  if (m_trials > 0) InForce().setup = own.setup;
  if (each) BSS::EventQueueC::Ui().Post([each] { each(ME_AbortedOrOccupied); }, this);
  if (!then) return;
  if (Scene().hasTps) {
    Scene().failError = ME_AbortedOrOccupied;
    Scene().failCount = 1;
  }
  After(0, then);
}

void InstrumentC::ForgetStored() {
  Reset();
  m_inForce.emplace();
  StoreConfig();
  StoreSetup();
  StoreCorrections();
}

// ---- what an instrument keeps when it is switched off

InstrumentC::InForceS::InForceS() : setup(ProvisionalSetup()), corrections(FactoryCorrections()) {}

InstrumentC::InForceS& InstrumentC::InForce() const {
  if (m_inForce) return *m_inForce;
  m_inForce.emplace();
  LoadConfig(*m_inForce);
  LoadSetup(*m_inForce);
  LoadCorrections(*m_inForce);
  return *m_inForce;
}

void InstrumentC::StoreConfig() const {
  const MeasConfigC& c = InForce().survey;
  CPI::ConfigSetArchiveC archive(0, AK_Config);
  archive.SetVersionNumber(ARCHIVE_VERSION);
  for (int v : {c.m_edmKind, c.m_edmMode, c.m_atrMode, c.m_visibility, c.m_lowVisibility, c.m_avgNumber, c.m_reflector,
                c.m_prism})
    archive.Write(v);
  archive.Write(c.m_heights[0]);
  const auto& reflectors = InForce().config.m_reflectors;
  archive.Write(int(reflectors.size()));
  for (const ReflectorC& r : reflectors) {
    archive.Write(r.GetId());
    archive.Write(r.GetName());
    archive.Write(r.GetType());
    archive.Write(r.GetConstant());
  }
  archive.Write(c.m_heights[1]);
  archive.Write(c.m_prismAiming);
  archive.Store();
}

void InstrumentC::LoadConfig(InForceS& inForce) {
  CPI::ConfigSetArchiveC archive(0, AK_Config);
  if (!OpenForReading(archive)) return;
  MeasConfigC config;
  for (int* v : {&config.m_edmKind, &config.m_edmMode, &config.m_atrMode, &config.m_visibility, &config.m_lowVisibility,
                 &config.m_avgNumber, &config.m_reflector, &config.m_prism})
    if (!archive.Read(*v)) return;
  int count = 0;
  if (!archive.Read(config.m_heights[0]) || !archive.Read(count) || count <= 0) return;
  config.m_reflectors.clear();
  for (int i = 0; i < count; ++i) {
    int id = 0, type = 0;
    StringC name;
    double constant = 0;
    if (!archive.Read(id) || !archive.Read(name) || !archive.Read(type) || !archive.Read(constant)) return;
    ReflectorC& r = config.m_reflectors.emplace_back();
    r.SetId(id);
    r.SetName(name);
    r.SetType(type);
    r.SetConstant(constant);
  }
  if (!config.GetReflector().IsNone()) config.m_prismAiming = config.m_atrMode;
  archive.Read(config.m_heights[1]);  // former versions had one height, and no aiming to come back
  archive.Read(config.m_prismAiming);
  inForce.config = inForce.survey = config;
}

void InstrumentC::TryStations(bool on) {
  if (on) InForce();  // what is on disk is read first
  m_trials += on ? 1 : -1;
  if (m_trials == 0) StoreSetup();
}

void InstrumentC::StoreSetup() const {
  if (m_trials > 0) return;
  const InstrumentSetupC& s = InForce().setup;
  const SDI::PositionC& p = s.GetStationPosition();
  CPI::ConfigSetArchiveC archive(0, AK_Setup);
  archive.SetVersionNumber(ARCHIVE_VERSION);
  archive.Write(s.GetStationId());
  archive.Write(s.GetBacksightId());
  for (double v : {p.GetOrd1(), p.GetOrd2(), p.GetOrd3(), s.GetHzOrientationCorr(), s.GetStdDevOrientationCorr(),
                   s.GetDeltaAngleRightCorr(), s.GetDeltaAzimuthCorr(), s.GetTime()})
    archive.Write(v);
  for (int v : {int(p.GetCRS().GetSystemKind()), int(p.GetCRS().GetDatumKind()), int(p.GetCRS().GetHeightKind()),
                int(p.GetCoordinateClass()), int(s.GetSetupMethod()), int(s.GetStateFlags()), s.GetInstrHeightSource()})
    archive.Write(v);
  archive.Write(s.GetInstrumentHeight());
  archive.Store();
}

void InstrumentC::LoadSetup(InForceS& inForce) {
  CPI::ConfigSetArchiveC archive(0, AK_Setup);
  if (!OpenForReading(archive)) return;
  StringC id, backsight;
  std::array<double, 8> v{};
  std::array<int, 7> n{};
  float height = 0;
  if (!archive.Read(id) || !archive.Read(backsight)) return;
  for (double& x : v)
    if (!archive.Read(x)) return;
  for (int& x : n)
    if (!archive.Read(x)) return;
  if (!archive.Read(height)) return;
  InstrumentSetupC& s = inForce.setup;
  SDI::PositionC p;
  p.GetCRS() = SDI::CrsC(n[0], n[1], n[2]);
  p.SetCoordinates({v[0], v[1], v[2]});
  p.SetCoordinateClass(n[3]);
  s.SetStationId(id);
  s.SetBacksightId(backsight);
  s.SetStationPosition(p);
  s.SetHzOrientationCorr(v[3]);
  s.SetStdDevOrientationCorr(v[4]);
  s.SetDeltaAngleRightCorr(v[5]);
  s.SetDeltaAzimuthCorr(v[6]);
  s.SetTime(v[7]);
  s.SetSetupMethod(n[4]);
  s.SetStateFlags(unsigned(n[5]));
  s.SetInstrHeightSource(n[6]);
  s.SetInstrumentHeight(height);
}

void InstrumentC::TrySettings(unsigned what, bool on) {
  InForce();  // what is on disk is read first
  if (on) return void(m_settingTrials.insert(what));
  m_settingTrials.erase(m_settingTrials.find(what));
  if (what & ST_Scale) StoreCorrections();
}

bool InstrumentC::IsOnTrial(unsigned what) const {
  return std::ranges::any_of(m_settingTrials, [what](unsigned onTrial) { return onTrial & what; });
}

void InstrumentC::KeepConfig(const MeasConfigC& config) {
  MeasConfigC& kept = InForce().survey;
  const MeasConfigC before = std::exchange(kept, config);
  KeepAiming(kept, before);
  if (IsOnTrial(ST_ReflectorHeight)) kept.m_heights = before.m_heights;
  if (IsOnTrial(ST_Reflector | ST_Edm)) {  // one decides about the other
    kept.m_reflector = before.m_reflector;
    kept.m_prism = before.m_prism;
    kept.m_edmKind = before.m_edmKind;
  }
  if (IsOnTrial(ST_Edm | ST_EdmMode)) {
    kept.m_edmMode = before.m_edmMode;
    kept.m_avgNumber = before.m_avgNumber;
  }
  if (IsOnTrial(ST_Atr)) {
    kept.m_atrMode = before.m_atrMode;
    kept.m_prismAiming = before.m_prismAiming;
    kept.m_visibility = before.m_visibility;
    kept.m_lowVisibility = before.m_lowVisibility;
  }
  StoreConfig();
}

void InstrumentC::StoreCorrections() const {
  if (IsOnTrial(ST_Scale)) return;
  const CorrectionsC& c = InForce().corrections;
  CPI::ConfigSetArchiveC archive(0, AK_Corrections);
  archive.SetVersionNumber(ARCHIVE_VERSION);
  archive.Write(c.m_flags);
  for (double v : {c.GetReferenceRadius(), c.GetMeridianOffset(), c.GetMeridianScale(), c.GetDryTemperature(),
                   c.GetWetTemperature(), c.GetPressure(), c.GetRefractionCoefficient(), double(c.GetPpmProjection()),
                   double(c.GetPpmHeight()), double(c.GetPpmAtmospheric()), double(c.GetPpmIndividual()),
                   c.m_refraction, double(c.m_ppmProjection), double(c.m_ppmHeight), double(c.m_ppmIndividual)})
    archive.Write(v);
  archive.Store();
}

void InstrumentC::LoadCorrections(InForceS& inForce) {
  CPI::ConfigSetArchiveC archive(0, AK_Corrections);
  if (!OpenForReading(archive)) return;
  int flags = 0;
  std::array<double, 15> v{};
  if (!archive.Read(flags)) return;
  for (double& x : v)
    if (!archive.Read(x)) return;
  CorrectionsC& c = inForce.corrections;
  c.m_flags = flags;
  c.SetReferenceRadius(v[0]);
  c.SetMeridianOffset(v[1]);
  c.SetMeridianScale(v[2]);
  const bool hasAir = v[5] > 0;  // else nobody has named it yet
  if (hasAir) c.SetDryTemperature(v[3]);
  c.SetWetTemperature(v[4]);
  if (hasAir) c.SetPressure(v[5]);
  c.SetRefractionCoefficient(v[6]);
  c.SetPpmProjection(float(v[7]));
  c.SetPpmHeight(float(v[8]));
  c.SetPpmAtmospheric(hasAir ? float(v[9]) : 0);
  c.SetPpmIndividual(float(v[10]));
  c.m_refraction = v[11];
  c.m_ppmProjection = float(v[12]);
  c.m_ppmHeight = float(v[13]);
  c.m_ppmIndividual = float(v[14]);
}

void InstrumentC::ReduceDistances() {
  CorrectionsC& corrections = InForce().corrections;
  if (!corrections.IsOn(CorrectionsC::CF_SeaLevel) && !corrections.IsOn(CorrectionsC::CF_Projection)) return;
  const std::pair before(corrections.GetPpmHeight(), corrections.GetPpmProjection());
  corrections.ReduceAtStation();
  if (before != std::pair(corrections.GetPpmHeight(), corrections.GetPpmProjection())) StoreCorrections();
}

// What an app gives back, or the user has chosen in a question, measures the next points after a cut, too.
void InstrumentC::KeepPole(const MeasConfigC& config) {
  MeasConfigC kept = InForce().survey;
  if (kept.m_reflector == config.m_reflector && kept.m_heights == config.m_heights) return;
  kept.m_reflectors = config.m_reflectors;
  kept.Choose(config.m_reflector);
  kept.m_heights = config.m_heights;
  KeepConfig(kept);
}

int InstrumentC::GetAiming(const MeasConfigC& config) const {
  if (!Scene().hasTps) return config.m_atrMode;
  if (!Has(TPI::CAP_Aiming)) return MeasDataC::AM_Off;
  return config.m_atrMode == MeasDataC::AM_Lock && !Has(TPI::CAP_Lock) ? int(MeasDataC::AM_On) : config.m_atrMode;
}
// An instrument that cannot aim leaves the user's choice to the next one that can.
void InstrumentC::KeepAiming(MeasConfigC& next, const MeasConfigC& before) const {
  if (!next.GetReflector().IsNone() && next.m_atrMode == GetAiming(before)) next.m_atrMode = before.m_atrMode;
}

MeasConfigC& InstrumentC::GetConfig() { return m_front && !m_usesBeneath ? *m_front : InForce().config; }

void InstrumentC::SetBeneath(bool on) {
  m_beneath += on ? 1 : -1;
  if (m_beneath == 1 && on) m_front = InForce().config;
  if (m_beneath > 0) return;
  ActivateConfig(*std::exchange(m_front, std::nullopt));
}

bool InstrumentC::ActivateConfig(const MeasConfigC& config) {
  MeasConfigC& now = GetConfig();
  const auto known = now.m_reflectors;
  MeasConfigC next = config;
  next.TakeOverReflectors(now);  // one that was made meanwhile stays
  KeepAiming(next, now);
  const bool isOtherHeight = next.GetReflectorHeight() != now.GetReflectorHeight();
  const bool isOther = !(next.GetReflector() == now.GetReflector()) || isOtherHeight;
  now = next;
  if (!m_usesBeneath) KeepPole(next);
  if (&now == &InForce().config) {
    if (isOtherHeight) NoteLate(LATE_Height);
    if (isOther) RestartAverage();  // no mean of distances to two reflectors
    if (next.m_reflectors != known) StoreConfig();
    EndWhatNoLongerFits();
    if (m_front) return true;  // nothing has changed for the app in front
  }
  Tell([this] { GetSubject(SensorC::SU_Settings).Notify(m_last, 0); });
  return Scene().hasTps;
}

void InstrumentC::EndWhatNoLongerFits() {
  const MeasConfigC& config = InForce().config;
  if (IsLocked() && !m_hold && config.GetATRMode() != MeasDataC::AM_Lock) Unlock();
  const auto mode = MeasDataC::EDMModeT(config.GetEDMMode());
  if (!IsTracking() || MeasDataC::EDMIsInTrackingMode(mode) || m_average != 0) return;
  const DoneT each = m_each;
  StopTracking();
  each(ME_AbortedOrOccupied);
}

bool InstrumentC::Has(uint32_t capability) const {
  return Scene().hasTps && (Scene().capabilities & capability) == capability;
}
bool InstrumentC::IsLevel() const {
  const auto& s = Scene().station;
  return std::hypot(s.tiltLength, s.tiltCross) <= TILT_LIMIT;
}

// ---- telescope

double InstrumentC::AxisError(double zenith) const {
  const double sine = std::max(1e-6, std::sin(zenith));
  return (Scene().collimation + Scene().tiltingAxis * std::cos(zenith)) / sine;
}

double InstrumentC::GetOrientation() const { return InForce().setup.GetHzOrientationCorr() - Scene().station.zero; }

void InstrumentC::GetReading(double& hz, double& v) const {
  const double error = AxisError(m_zenith);
  const bool second = m_face == 2;
  hz = Turned(m_azimuth + GetOrientation() + (second ? ZETA::PI - error : error));
  v = (second ? 2 * ZETA::PI - m_zenith : m_zenith) + Scene().index;
}

void InstrumentC::TakeReading(double hz, double v) {
  m_face = v > ZETA::PI ? 2 : 1;
  const bool second = m_face == 2;
  m_zenith = std::clamp(second ? 2 * ZETA::PI - v + Scene().index : v - Scene().index, 0.0, ZETA::PI);
  const double error = AxisError(m_zenith);
  m_azimuth = Turned(hz - GetOrientation() - (second ? ZETA::PI - error : error));
  Moved();
}

void InstrumentC::PointTo(double azimuth, double zenith) {
  m_azimuth = Turned(azimuth);
  m_zenith = zenith;
  Moved();
}

void InstrumentC::TurnOver() {
  m_face = 3 - m_face;
  Moved();
}

void InstrumentC::Moved() { GetSubject(SensorC::SU_Direction).Notify(m_last, 0); }

// ---- operations

void InstrumentC::After(double seconds, std::function<void()> then) {
  m_busy = true;
  m_then = std::move(then);
  const unsigned operation = ++m_operation;
  const int ms = int(std::lround(seconds * Scene().speed * 1000));
  if (ms > 0) return m_timer.Start(ms, false);
  BSS::EventQueueC::Ui().Post(
      [this, operation] {
        if (operation == m_operation) OnTimer(0, 0);
      },
      this);
}

void InstrumentC::OnTimer(int, int) {
  if (!m_busy) return;
  m_busy = false;
  RestartAverage();  // no mean of distances in two directions
  const auto then = std::exchange(m_then, nullptr);
  then();
}

void InstrumentC::Cancel() {
  ++m_operation;
  m_timer.Stop();
  m_busy = false;
  m_then = nullptr;
}

int InstrumentC::TakeFailure() {
  if (!Scene().hasTps) return ME_AbortedOrOccupied;
  if (Scene().failCount <= 0) return ME_Void;
  --Scene().failCount;
  return Scene().failError;
}

bool InstrumentC::Turn(double hz, double v, DoneT done) {
  if (m_busy) return false;
  double nowHz, nowV;
  GetReading(nowHz, nowV);
  if (std::isnan(v)) {
    v = nowV;
    if (GetFace() == 2) hz = Turned(hz + ZETA::PI);
  }
  const double way = std::max(std::abs(Between(nowHz, hz)), std::abs(v - nowV));
  After(0.5 + way / ZETA::PI, [this, hz, v, done] {
    int error = TakeFailure();
    const double zenith = v > ZETA::PI ? 2 * ZETA::PI - v : v;
    if (error == ME_Void && (zenith > COLUMN || !std::isfinite(hz) || !std::isfinite(v))) error = ME_MotorStopReached;
    if (error == ME_Void) {
      Unlock();
      TakeReading(Turned(hz), v);
    }
    Keep(ReadAngles());
    done(error);
  });
  return true;
}

bool InstrumentC::Operate(double seconds, DoneT done, std::function<int()> act) {
  if (m_busy) return false;
  TakeTelescope();
  After(seconds, [this, act, done] {
    int error = TakeFailure();
    if (error == ME_Void) error = act();
    Keep(ReadAngles());
    done(error);
  });
  return true;
}

bool InstrumentC::ChangeFace(DoneT done) {
  return Operate(1.5, done, [this] {
    TurnOver();
    return ME_Void;
  });
}

bool InstrumentC::Aim(DoneT done) {
  return Operate(0.5, done, [this] { return IsLevel() ? AimNow() : int(ME_InclineOutOfRange); });
}

bool InstrumentC::Measure(bool aim, DoneT done) {
  if (m_busy) return false;
  TakeTelescope();
  After(1, [this, aim, done] {
    MeasDataC data;
    const int error = Shoot(aim, data);
    data.SetReturnCode(error);
    const uint16_t handle = Keep(data);
    if (error == ME_Void) GetSubject(SensorC::SU_Distance).Notify(handle, 0x2000);
    done(error);
  });
  return true;
}

namespace {
// Of the prisms that nothing hides, those that are wanted.
std::map<std::string, SIM::SightS> FindInSight(const std::function<bool(const SIM::SightS&)>& isWanted) {
  const SIM::PlaceC axis = SIM::TiltingAxis(Scene().station);
  std::map<std::string, SIM::SightS> found;
  for (const auto& [name, mover] : Scene().prisms) {
    if (!mover.prism.visible) continue;
    const auto sight = SIM::SightTo(axis, SIM::WhereIs(mover), Scene().station.refraction);
    if (!isWanted(sight)) continue;
    const auto hit = SIM::WorldC::Instance().Look({axis, sight.azimuth, sight.zenith}, {});
    if (hit && !hit->prism.empty()) found.emplace(name, sight);
  }
  return found;
}
}

// The prism nearest to the axis, taken to its centre.
int InstrumentC::AimNow() {
  const auto getWay = [this](const SIM::SightS& sight) { return SIM::Separation(sight, m_azimuth, m_zenith); };
  const auto inField = FindInSight([&](const SIM::SightS& sight) { return getWay(sight) <= ATR_FIELD; });
  if (inField.empty()) return ME_ATRNoPrismFoundSmallRange;
  const auto& [name, sight] =
      *std::ranges::min_element(inField, {}, [&](const auto& one) { return getWay(one.second); });
  m_aimResidual = SIM::NoiseC(~Scene().shots)(SIGMA_ANGLE);
  PointTo(sight.azimuth, sight.zenith);
  if (InForce().config.GetATRMode() == MeasDataC::AM_Lock && Has(TPI::CAP_Lock)) {
    m_locked = name;
    m_lostAt.reset();
    m_lockTimer.Start(TRACK_MS);
  }
  return ME_Void;
}

MeasDataC InstrumentC::ReadAngles() const {
  double hz, v;
  GetReading(hz, v);
  MeasDataC data;
  data.SetHzAngle(hz);
  data.SetVAngle(v);
  data.SetFaceKind(m_face);
  data.SetValidFlags(MeasDataC::V_HzAngle | MeasDataC::V_VAngle);
  const MeasConfigC& config = InForce().config;
  data.SetReflectorHeight(config.GetReflectorHeight());
  data.SetReflectorName(config.GetReflectorName());
  data.SetReflectorConstant(config.GetReflector().GetConstant());
  data.SetEDMKind(config.GetEDMKind());
  data.SetEDMMode(config.GetEDMMode());
  data.SetATRMode(Has(TPI::CAP_Aiming) ? config.GetATRMode() : int(MeasDataC::AM_NotAvailable));
  data.SetInclinationLength(Scene().station.tiltLength);
  data.SetInclinationCross(Scene().station.tiltCross);
  data.SetReturnCode(ME_Void);
  data.SetTime(BSS::ClockC::Instance().Now());
  data.SetTimeStampMs(BSS::ClockC::Instance().TickMs());
  return data;
}

int InstrumentC::Shoot(bool aim, MeasDataC& out) {
  out = ReadAngles();
  if (const int error = TakeFailure(); error != ME_Void) return error;
  if (!Has(TPI::CAP_Distance)) return ME_EDMGeneral;
  if (!IsLevel()) return ME_InclineOutOfRange;

  const MeasConfigC& config = InForce().config;
  const bool surface = config.GetEDMKind() == MeasDataC::EK_RL;
  if (IsLocked()) {
    const auto it = Scene().prisms.find(m_locked);
    if (it == Scene().prisms.end() || !it->second.prism.visible) return ME_LossOfLock;
    OnLock(0, 0);
  } else if (const int aiming = GetAiming(config);
             !surface && aiming != MeasDataC::AM_Off && (aim || aiming == MeasDataC::AM_Lock)) {
    if (const int error = AimNow(); error != ME_Void) return error;
  }

  const SIM::PlaceC axis = SIM::TiltingAxis(Scene().station);
  const auto hit = SIM::WorldC::Instance().Look({axis, m_azimuth, m_zenith}, {});
  if (!hit || (!surface && hit->prism.empty())) return ME_EDMSignalTooWeak;
  double constant = 0;
  if (!surface) {
    int targets = 0;
    for (const auto& [name, mover] : Scene().prisms)
      targets +=
          mover.prism.visible && SIM::Separation(SIM::SightTo(axis, SIM::WhereIs(mover), Scene().station.refraction),
                                                 m_azimuth, m_zenith) < TWO_TARGETS;
    if (targets > 1) return ME_EDMMultiTarget;
    constant = config.GetReflector().GetConstant() - Scene().prisms.at(hit->prism).prism.constant;
  }
  const double farthest = surface                                   ? FARTHEST_SURFACE
                          : config.GetEDMKind() == MeasDataC::EK_LO ? FARTHEST_LONG_RANGE
                                                                    : FARTHEST_PRISM;
  if (hit->distance > farthest) return ME_EDMDistRangeExceeded;
  if (hit->distance < SHORTEST) return ME_EDMDistanceTooShort;

  SIM::NoiseC noise(++Scene().shots);
  const double air = (InForce().corrections.GetPpmAtmospheric() - Scene().station.airPpm) * 1e-6;
  const double slope = (hit->distance + constant) * (1 + air) + noise(0.0006 + 1e-6 * hit->distance);
  out = ReadAngles();
  out.SetHzAngle(Turned(out.GetHzAngle() + noise(SIGMA_ANGLE)));
  out.SetVAngle(out.GetVAngle() + noise(SIGMA_ANGLE));
  out.SetSlopeDist(slope);
  ReduceToMarks(out, InForce().setup.GetInstrumentHeight());
  out.SetDistanceCount(1);
  out.SetValidFlags(MeasuredFlags());
  return ME_Void;
}

// ---- continuous measuring

namespace {
// About the first reading, so that it holds across the zero direction.
void TakeMean(const std::vector<MeasDataC>& shots, MeasDataC& mean) {
  double hz = 0, v = 0, slope = 0, level = 0, up = 0;
  const double n = double(shots.size());
  for (const MeasDataC& shot : shots) {
    hz += Between(shots[0].GetHzAngle(), shot.GetHzAngle()) / n;
    v += shot.GetVAngle() / n;
    slope += shot.GetSlopeDist() / n;
    level += shot.GetHorizontalDist() / n;
    up += shot.GetHeightDiff() / n;
  }
  mean.SetHzAngle(Turned(shots[0].GetHzAngle() + hz));
  mean.SetVAngle(v);
  mean.SetSlopeDist(slope);
  mean.SetHorizontalDist(level);
  mean.SetHeightDiff(up);
  mean.SetDistanceCount(int(shots.size()));
}
}

void InstrumentC::Track(int average, DoneT each) {
  if (const DoneT former = std::exchange(m_each, nullptr)) former(ME_AbortedOrOccupied);
  TakeTelescope();
  m_each = std::move(each);
  m_average = average;
  m_shots.clear();
  ++m_tracks;
  m_trackTimer.Start(TRACK_MS);
}

void InstrumentC::StopTracking() {
  m_trackTimer.Stop();
  m_each = nullptr;
  m_average = 0;
  m_shots.clear();
}

void InstrumentC::RestartAverage() { m_shots.clear(); }

void InstrumentC::OnTrack(int, int) {
  if (!m_each) return;
  MeasDataC data;
  const int error = Shoot(m_shots.empty(), data);
  if (error == ME_InclineOutOfRange) RestartAverage();  // levelled anew it stands elsewhere
  if (error == ME_Void && m_average > 0) {
    m_shots.push_back(data);
    TakeMean(m_shots, data);
  }
  data.SetReturnCode(error);
  const bool isLast = m_average > 0 && int(m_shots.size()) >= m_average;
  if (isLast) m_trackTimer.Stop();
  Tell([this, data, error, isLast, track = m_tracks] {
    if (!m_each || track != m_tracks) return;
    const DoneT each = m_each;
    const uint16_t handle = Keep(data);
    if (isLast) StopTracking();
    if (error == ME_Void) GetSubject(SensorC::SU_Distance).Notify(handle, 0x2000);
    each(error);
  });
}

void InstrumentC::Tell(std::function<void()> what) {
  if (!Scene().radioMs) return what();
  const std::chrono::milliseconds delay(*Scene().radioMs);
  m_onAir.emplace_back(BSS::ClockC::Instance().Tick() + delay, std::move(what));
  if (m_onAir.size() == 1) m_radioTimer.Start(*Scene().radioMs, false);
}

void InstrumentC::OnRadio(int, int) {
  if (m_onAir.empty()) return;
  const auto what = std::move(m_onAir.front().second);
  m_onAir.pop_front();
  if (!m_onAir.empty()) {
    const auto left = m_onAir.front().first - BSS::ClockC::Instance().Tick();
    m_radioTimer.Start(std::max(0, int(left.count())), false);
  }
  what();
}

bool InstrumentC::Lock() { return Has(TPI::CAP_Lock) && IsLevel() && AimNow() == ME_Void && IsLocked(); }

void InstrumentC::HoldLock(const LockHoldC& hold) { m_hold = IsLocked() ? &hold : nullptr; }

void InstrumentC::ReleaseLock(const LockHoldC& hold) {
  if (IsLockHeld(hold)) TakeTelescope();
}

// From now on a lock is that of the settings in force.
void InstrumentC::TakeTelescope() {
  if (std::exchange(m_hold, nullptr)) EndWhatNoLongerFits();
}

void InstrumentC::Unlock() {
  m_hold = nullptr;
  m_locked.clear();
  m_lostAt.reset();
  m_lockTimer.Stop();
}

void InstrumentC::OnLock(int, int) {
  const auto it = Scene().prisms.find(m_locked);
  if (it != Scene().prisms.end() && it->second.prism.visible) {
    const auto sight =
        SIM::SightTo(SIM::TiltingAxis(Scene().station), SIM::WhereIs(it->second), Scene().station.refraction);
    if (SIM::Separation(sight, m_azimuth, m_zenith) > 1e-9) PointTo(sight.azimuth, sight.zenith);
    if (!std::exchange(m_lostAt, std::nullopt)) return;
    RestartAverage();  // the prism may have been carried on unseen
    m_lockSubject.Notify(ME_LockedInAfterLossOfLock);
    return;
  }
  const auto now = BSS::ClockC::Instance().Tick();
  if (!m_lostAt) {
    m_lostAt = now;
    m_lockSubject.Notify(ME_LossOfLock);
  } else if (now - *m_lostAt > RELOCK) {
    Unlock();
  }
}

// ---- search

bool InstrumentC::Search(int kind, DoneT done) {
  if (m_busy) return false;
  const PrismSearchConfigC& area = InForce().search;
  const double offset = GetOrientation();
  const bool sweep = kind == 1 || kind == 2 || kind == 4, back = kind == 2, inArea = kind == 3;
  const double centreHz = inArea ? Turned(area.GetWorkingAreaCenterHz() - offset) : m_azimuth;
  const double centreV = inArea ? area.GetWorkingAreaCenterV() : m_zenith;
  const double rangeHz = inArea ? area.GetWorkingAreaRangeHz() : area.GetSearchWindowRangeHz();
  const double rangeV = inArea ? area.GetWorkingAreaRangeV() : area.GetSearchWindowRangeV();

  const auto isExcluded = [&](const SIM::SightS& sight) {
    return area.AreExclusionRegionsEnabled() && std::ranges::any_of(area.m_regions, [&](const auto& r) {
             return std::abs(Between(r.second.hz, Turned(sight.azimuth + offset))) <= r.second.tolHz &&
                    std::abs(r.second.v - sight.zenith) <= r.second.tolV &&
                    std::abs(r.second.dist - sight.distance) <= r.second.tolDist;
           });
  };
  const auto isInRange = [&](const SIM::SightS& sight) {
    if (sweep) return std::abs(sight.zenith - ZETA::PI / 2) <= SWEEP_V;
    const bool isNear =
        !inArea || area.GetWorkingAreaDistMax() <= 0 ||
        (sight.distance >= area.GetWorkingAreaDistMin() && sight.distance <= area.GetWorkingAreaDistMax());
    return isNear && std::abs(Between(centreHz, sight.azimuth)) <= rangeHz / 2 &&
           std::abs(sight.zenith - centreV) <= rangeV / 2;
  };
  const auto getWay = [&](const SIM::SightS& sight) {  // radians to turn until it is met
    if (!sweep) return SIM::Separation(sight, centreHz, centreV);
    const double way = Turned(back ? m_azimuth - sight.azimuth : sight.azimuth - m_azimuth);
    return way < 0.5 * GON ? way + 2 * ZETA::PI : way;  // the one it starts on comes last
  };
  double way = sweep ? 2 * ZETA::PI : std::max(rangeHz, rangeV);
  std::optional<SIM::SightS> found;
  for (const auto& [name, sight] : FindInSight([&](const auto& s) { return !isExcluded(s) && isInRange(s); }))
    if (!found || getWay(sight) < way) way = getWay(sight), found = sight;

  const double step = back ? -SWEEP_STEP : SWEEP_STEP;
  Unlock();
  TurnOn(way, sweep ? step : 0, [this, found, done] {
    int error = TakeFailure();
    if (error == ME_Void && !IsLevel()) error = ME_InclineOutOfRange;
    if (error == ME_Void && !found) error = ME_ATRNoPrismFoundWideRange;
    if (error == ME_Void) {
      PointTo(found->azimuth, found->zenith);
      if (InForce().config.GetATRMode() == MeasDataC::AM_Lock) AimNow();
    }
    Keep(ReadAngles());
    done(error);
  });
  return true;
}

void InstrumentC::TurnOn(double way, double step, std::function<void()> then) {
  After(6 * SWEEP_STEP / ZETA::PI, [this, way, step, then] {
    if (way <= SWEEP_STEP) return then();
    if (step != 0) PointTo(m_azimuth + step, m_zenith);
    TurnOn(way - SWEEP_STEP, step, then);
  });
}

bool InstrumentC::Sweep(double turns, DoneT done) {
  return Operate(12 * turns, done, [this] { return IsLevel() ? ME_Void : ME_InclineOutOfRange; });
}

std::vector<SIM::SightS> InstrumentC::FindPrisms(double low, double high) {
  const double offset = GetOrientation();
  std::vector<SIM::SightS> found;
  for (const auto& [name, sight] : FindInSight([&](const auto& s) { return s.zenith >= low && s.zenith < high; }))
    found.push_back(sight);
  std::sort(found.begin(), found.end(), [this](const SIM::SightS& a, const SIM::SightS& b) {
    return Turned(a.azimuth - m_azimuth) < Turned(b.azimuth - m_azimuth);
  });
  for (SIM::SightS& sight : found) sight.azimuth = Turned(sight.azimuth + offset);
  return found;
}

// ---- measurements

uint16_t InstrumentC::Keep(const MeasDataC& data) {
  m_last = m_last == 0xFFFF ? 1 : uint16_t(m_last + 1);
  m_kept.emplace_back(m_last, data);
  if (m_kept.size() > 256) m_kept.pop_front();
  GetSubject(SensorC::SU_TimeStamp).Notify(m_last, 0x2000);
  return m_last;
}

bool InstrumentC::Find(uint16_t handle, MeasDataC& out) const {
  const auto it = std::find_if(m_kept.rbegin(), m_kept.rend(), [&](const auto& k) { return k.first == handle; });
  if (it == m_kept.rend()) return false;
  out = it->second;
  return true;
}

uint16_t InstrumentC::Read() { return Keep(ReadAngles()); }

void InstrumentC::ResetDistance() {
  Read();
  m_resetSubject.Notify(m_last);
}

void InstrumentC::SetLight(bool& light, bool on) {
  if (light == on) return;
  light = on;
  GetSubject(SensorC::SU_Power).Notify(m_last, 0);
}

OBS::SubjectC& InstrumentC::GetSubject(int kind) {
  auto& subject = m_subjects[kind];
  if (!subject) subject = std::make_unique<OBS::SubjectC>();
  return *subject;
}

void ReduceToMarks(MeasDataC& data, double instrumentHeight) {
  double level = 0, up = 0;
  MAT::ReduceDistance(data.GetSlopeDist(), data.GetVAngle(), InstrumentC::Instance().InForce().corrections, level, up);
  data.SetHorizontalDist(level);
  data.SetHeightDiff(up + instrumentHeight - data.GetReflectorHeight());
}

bool TakeOverReflector(MeasDataC& data, const MeasDataC& from, double instrumentHeight) {
  const bool toSurface = data.GetEDMKind() == MeasDataC::EK_RL;
  if (!data.IsSlopeDistValid() || toSurface != (from.GetEDMKind() == MeasDataC::EK_RL)) return false;
  const auto reflector = [](const MeasDataC& m) {
    return std::tuple(m.GetReflectorName(), m.GetReflectorConstant(), m.GetReflectorHeight());
  };
  if (reflector(data) == reflector(from)) return false;
  if (!toSurface) data.SetSlopeDist(data.GetSlopeDist() + from.GetReflectorConstant() - data.GetReflectorConstant());
  data.SetReflectorName(from.GetReflectorName());
  data.SetReflectorConstant(from.GetReflectorConstant());
  data.SetReflectorHeight(from.GetReflectorHeight());
  ReduceToMarks(data, instrumentHeight);
  return true;
}

bool ComputePosition(const MeasDataC& data, const SDI::TPSSetupDataC& setup, SDI::PositionC& out) {
  if (!data.IsHorizontalAngleValid() || !(data.IsHorizontalDistValid() || data.IsSlopeDistValid()) ||
      setup.GetSetupStatus() == SDI::TPSSetupDataC::ISS_NullState)
    return false;
  SDI::PositionC position;
  const auto result = MAT::PolarPoint(position, setup.GetStationPosition(), data, 0, setup.GetInstrumentHeight());
  if (result != MAT::MAT_3DSolution && result != MAT::MAT_2DSolution) return false;
  if (data.GetValidFlags() & MeasDataC::V_Offsets) {
    double scale = 1, up = 0;  // offsets were taped
    MAT::ReduceDistance(1, ZETA::PI / 2, InstrumentC::Instance().InForce().corrections, scale, up);
    const double azimuth = data.GetAzimuth(), along = data.GetOffsetLength() * scale,
                 right = data.GetOffsetRight() * scale;
    const bool high = position.GetOrd3() > SDI::NO_HEIGHT;
    position.SetCoordinates({position.GetOrd1() + along * std::cos(azimuth) - right * std::sin(azimuth),
                             position.GetOrd2() + along * std::sin(azimuth) + right * std::cos(azimuth),
                             high ? position.GetOrd3() + data.GetOffsetUp() : position.GetOrd3()});
  }
  position.SetCoordinateClass(SDI::PositionC::CC_Measured);
  position.SetCoordinateSubClass(SDI::PositionC::CSC_TPS);
  position.SetInstrumentGroup(SDI::PositionC::IG_TPS);

  // along the ray the distance counts, across it the angles
  const double d = data.IsHorizontalDistValid() ? data.GetHorizontalDist() : data.GetSlopeDist();
  const double along = std::pow(0.0006 + 1e-6 * d, 2), across = std::pow(d * SIGMA_ANGLE, 2);
  const double s = std::sin(data.GetAzimuth()), c = std::cos(data.GetAzimuth());
  SDI::QualityC quality;
  quality.SetCovariance({along * c * c + across * s * s, (along - across) * s * c, 0, along * s * s + across * c * c, 0,
                         across + 0.0005 * 0.0005},
                        SDI::QualityC::QV_First | SDI::QualityC::QV_Second |
                            (result == MAT::MAT_3DSolution ? SDI::QualityC::QV_Height : 0));
  position.SetQuality(quality);
  out = position;
  return true;
}
}
