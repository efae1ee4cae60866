#include "Receiver.h"

#include "app/GivenPoints.h"
#include "base/Archive.h"
#include "job/Measurement.h"
#include "job/Points.h"

namespace GBL {
namespace {
constexpr unsigned ARCHIVE_KEY = 2304;
constexpr double SECOND = 1.0 / 86400;

struct AccuracyS {
  int solution;
  double plan, height;
};
constexpr AccuracyS ACCURACIES[] = {{4, 0.008, 0.015}, {3, 0.3, 0.5}, {2, 1.0, 2.0}};

// The same one on each day of a site.
SIM::PlaceC StationNear(const SIM::PlaceC& site) {
  constexpr double RASTER = 10000;
  return {std::round(site.easting / RASTER) * RASTER + 3210, std::round(site.northing / RASTER) * RASTER + 4320, 100};
}
StringC ReferenceName(int id) { return StringC::Formatted(L"REF%d", id); }
}

ReceiverC& ReceiverC::Instance() {
  static ReceiverC* receiver = new ReceiverC;
  return *receiver;
}

ReceiverC::ReceiverC() : m_onSecond(this, &ReceiverC::OnSecond) { m_onSecond.Attach(m_timer.GetSubject()); }

void ReceiverC::Reset() {
  m_timer.Stop();
  m_users = 0;
  m_epoch = {};
  m_antenna = {};
  m_loaded = false;
  m_corrected = true;
  m_references.clear();
  m_nearStation.reset();
  m_waiting.clear();
  m_pulses.clear();
  m_lastUtc = 0;
}

void ReceiverC::Use(bool on) {
  m_users = std::max(0, m_users + (on ? 1 : -1));
  if (m_users == 0) return m_timer.Stop();
  if (m_timer.IsRunning()) return;
  const bool isOld = BSS::ClockC::Instance().NowUtc() - m_lastUtc > 2 * SECOND;  // the pole stands elsewhere now
  if (isOld) m_epoch = {.number = m_epoch.number};
  m_waiting.clear();  // nobody has heard them
  m_timer.Start(1000);
}

SDI::AntennaC& ReceiverC::Antenna() {
  if (!m_loaded) {
    m_loaded = true;
    m_antenna = {L"SIM-ANT", 2.0f, 0};
    unsigned long version = 0;
    CPI::ConfigSetArchiveC archive(0, ARCHIVE_KEY);
    if (archive.Open() && archive.GetVersionNumber(&version) && version == 1) archive.Read(m_antenna.reading);
  }
  return m_antenna;
}
void ReceiverC::StoreAntenna() {
  CPI::ConfigSetArchiveC archive(0, ARCHIVE_KEY);
  archive.SetVersionNumber(1);
  archive.Write(m_antenna.reading);
  archive.Store();
}

// Spread evenly over the sky, which turns once in a sidereal day.
std::vector<ReceiverC::SatelliteS> ReceiverC::GetSatellites() const {
  constexpr int COUNT = 24;
  constexpr double GOLDEN = 2.39996322972865332, SIDEREAL = 1.00273790935, MASK = 10 * ZETA::PI / 180;
  const double turn = 2 * ZETA::PI * SIDEREAL * BSS::ClockC::Instance().NowUtc();
  std::vector<SatelliteS> all;
  for (int i = 0; i < COUNT; ++i) {
    const double elevation = std::asin((i + 0.5) / COUNT);
    all.push_back({SIM::Turned(GOLDEN * i + turn), elevation, SIM::Scene().solution > 0 && elevation > MASK});
  }
  return all;
}

void ReceiverC::SetCorrected(bool on) { m_corrected = on; }

void ReceiverC::Pulse(int channel) { m_waiting.push_back({channel, BSS::ClockC::Instance().NowUtc(), {}}); }

void ReceiverC::TakeCorrections(SDI::GPSMeasDataC& data, const CVT::ConverterC& converter) {
  constexpr double REACH = 30000;  // metres; further away another station of the network takes over
  constexpr int SINGLE_STATION = 3, RTCM3 = 3, FLOAT = 3;
  const SIM::SceneS& scene = SIM::Scene();
  const SIM::PlaceC& rover = scene.rover.ground;
  if (!m_nearStation ||
      std::hypot(m_nearStation->easting - rover.easting, m_nearStation->northing - rover.northing) > REACH)
    m_nearStation = StationNear(rover);
  const SIM::PlaceC place = scene.reference.ground.value_or(*m_nearStation);
  ReferenceS station{SDI::PositionC::InGrid(place.northing, place.easting, place.height),
                     scene.reference.antennaHeight};
  converter.ToWgs84Geodetic(station.position);
  station.position.SetCoordinateClass(SDI::PositionC::CC_Reference);
  station.position.SetInstrumentGroup(SDI::PositionC::IG_GPS);
  m_references[scene.reference.id] = station;

  data.SetReference(0, uint16_t(scene.reference.id), 0);
  data.SetCorrectionKind(SINGLE_STATION);
  data.SetCorrectionText(ReferenceName(scene.reference.id));
  if (data.GetSolutionType() < FLOAT) return;
  SDI::GPSMeasDataC::RtkInfoT rtk{};
  rtk.dataFormat = RTCM3;
  rtk.stationsUsed = 1;
  data.SetRtkInfo(&rtk);
}

void ReceiverC::StoreReference(ODM::DbDatabaseC& job, SDI::GPSMeasDataC& data, const StringC& pointId,
                               double time) const {
  uint16_t id = 0;
  uint32_t record = 0;
  if (!data.GetReference(0, id, record)) return;
  const auto heard = m_references.find(id);
  if (heard == m_references.end()) return;
  const ReferenceS& now = heard->second;
  const auto isSame = [&](const ODM::DbReferenceStationC& known) {
    const ODM::DbTechnicalPointRefC point = known.GetStationPoint();
    return known.GetReferenceId() == id && known.GetAntennaHeight() == now.antennaHeight && point.IsValid() &&
           !(point->GetStatus() & ODM::DbTechnicalPointC::TS_Deleted) && point->GetPosition() == now.position;
  };
  for (const auto& station : ODM::DbReferenceStationExtentC(job).Select())
    if (isSame(*station)) return data.SetReference(0, id, station.GetUniqueId());

  ODM::MeasuredPointS mark;
  constexpr unsigned bases = SDI::PositionC::CCF_Reference, own = SDI::PositionC::CCF_All & ~bases;
  const auto isTaken = [&](const StringC& name) {  // by a mark of the surveyor, or by the base at its former place
    const auto base = job.FindTechnicalPoint(name, bases);
    return name == pointId || job.FindTechnicalPoint(name, own).IsValid() ||
           (base.IsValid() && !(base->GetPosition() == now.position));
  };
  mark.pointId = ABL::FindFreeId(ReferenceName(id), isTaken);
  mark.position = now.position;
  mark.time = std::nextafter(time, 0);  // whoever asks for the latest point wants the measured one
  const auto station = job.Create<ODM::DbReferenceStationC>();
  station->SetTime(time);
  station->SetReferenceId(id);
  station->SetAntennaHeight(now.antennaHeight);
  station->SetStationPoint(job.StoreMeasuredPoint(mark).point);
  data.SetReference(0, id, station.GetUniqueId());
}

void ReceiverC::OnSecond(int, int) {
  const SIM::SceneS& scene = SIM::Scene();
  EpochS epoch;
  epoch.number = m_epoch.number == 0xFFFF ? 1 : uint16_t(m_epoch.number + 1);
  epoch.antenna = Antenna();
  if (!scene.hasReceiver) {  // its last position must not be taken for one of now
    m_waiting.clear();
    m_pulses.clear();
    m_epoch = epoch;
    m_subject.Notify(epoch.number);
    return;
  }
  epoch.data.SetTime(BSS::ClockC::Instance().Now());
  epoch.data.SetStartEpoch(epoch.data.GetTime());
  epoch.data.SetAntennaHeight(epoch.antenna.GetHeight());
  if (scene.solution > 0) epoch.data.SetDOPs({0.8, 1.7, 1.5, 1.2, 0.9});
  std::array<std::pair<uint8_t, uint8_t>, 3> counts{};
  const auto satellites = GetSatellites();
  for (size_t i = 0; i < satellites.size(); ++i) {
    ++counts[i % 3].first;
    counts[i % 3].second += satellites[i].used;
  }
  for (int system = 0; system < 3; ++system)
    epoch.data.SetSatInfo(SDI::GPSMeasDataC::SystemT(system), counts[system].first, counts[system].second);

  const int solution = m_corrected ? scene.solution : std::min(scene.solution, 2);
  const auto accuracy = std::find_if(std::begin(ACCURACIES), std::end(ACCURACIES),
                                     [&](const AccuracyS& a) { return a.solution == solution; });
  if (accuracy != std::end(ACCURACIES)) {
    SIM::NoiseC noise(0x40000000u + epoch.number);
    const double north = scene.rover.ground.northing + noise(accuracy->plan);
    const double east = scene.rover.ground.easting + noise(accuracy->plan);
    SDI::PositionC p =
        SDI::PositionC::InGrid(north, east, scene.rover.ground.height + scene.rover.pole + noise(accuracy->height));
    try {
      CVT::ConverterC converter;
      converter.SetDefinition(scene.system);
      converter.ToWgs84Geodetic(p);
      p.SetCoordinateClass(solution == 2 ? SDI::PositionC::CC_Navigated : SDI::PositionC::CC_Measured);
      p.SetCoordinateSubClass(SDI::PositionC::CSC_GPS);
      p.SetInstrumentGroup(SDI::PositionC::IG_GPS);
      p.SetSolutionType(solution);
      SDI::QualityC quality;
      const double plan = accuracy->plan * accuracy->plan, height = accuracy->height * accuracy->height;
      quality.SetCovariance({plan, 0, 0, plan, 0, height}, 7);
      p.SetQuality(quality);
      epoch.antennaPosition = epoch.position = p;
      epoch.position.SetCoordinates({p.GetOrd1(), p.GetOrd2(), p.GetOrd3() - epoch.antenna.GetHeight()});
      epoch.data.SetSolutionType(solution);
      if (m_corrected) TakeCorrections(epoch.data, converter);
    } catch (const CVT::ErrorC& error) {  // the rover stands where the scene's projection does not reach
      error.Report();
    }
  }

  // A pulse lies between the former epoch and this one. The antenna height may have been corrected in between.
  const double now = BSS::ClockC::Instance().NowUtc();
  for (PulseS& pulse : m_waiting) {
    const SDI::PositionC& a = m_epoch.antennaPosition;
    const SDI::PositionC& b = epoch.antennaPosition;
    pulse.position = epoch.position;
    if (a.GetNumOfDimensions() == 3 && b.GetNumOfDimensions() == 3 && now > m_lastUtc && now - m_lastUtc < 3 * SECOND) {
      const double part = std::clamp((pulse.time - m_lastUtc) / (now - m_lastUtc), 0.0, 1.0);
      const auto between = [&](double x, double y) { return x + (y - x) * part; };
      pulse.position.SetCoordinates({between(a.GetOrd1(), b.GetOrd1()), between(a.GetOrd2(), b.GetOrd2()),
                                     between(a.GetOrd3(), b.GetOrd3()) - epoch.antenna.GetHeight()});
    }
  }
  m_pulses = std::exchange(m_waiting, {});
  m_lastUtc = now;
  m_epoch = epoch;
  m_subject.Notify(epoch.number);
}
}
