#include "config/ATH_Config.h"

#include "ATH_Texts.h"
#include "base/Archive.h"
#include "base/Cpi.h"
#include "brannlib/files/IO_Files.h"
#include "brannlib/pages/GUIEx_InterfaceCfg.h"
#include "measure/Sensor.h"
#include "results/ATH_AppModel.h"

namespace ATH {
namespace {
constexpr unsigned VERSION = 3, VERSION_OnePort = 2;
constexpr double FARTHEST = 1e8;
constexpr std::array<EventConfigT, EV_PoleVault> s_standard = {
    {{1.25F, 2}, {1.0675F, 2}, {1.0675F, 2}, {8.0F, 2}, {0, 2}, {0, 2}}};

bool IsThrow(int event) { return event >= EV_Discus && event <= THROWS; }
}

void ThrowConfigModelC::SetCentre(int event, const GMPEx::Point& place) {
  if (QTN_ASSERT(IsThrow(event))) m_centres[size_t(event - 1)] = {true, place};
}
GMPEx::Point ThrowConfigModelC::GetCentre(int event) const {
  return IsThrow(event) ? m_centres[size_t(event - 1)].place : GMPEx::Point();
}
bool ThrowConfigModelC::IsCentreMeasured(int event) const {
  return IsThrow(event) && m_centres[size_t(event - 1)].isMeasured && std::isfinite(GetCentre(event).x);
}

bool PoleConfigModelC::HasBasePoints() const { return std::isfinite(Base1.x) && std::isfinite(Base2.x); }

AppConfigModelC::AppConfigModelC() : m_events(s_standard) {
  SetApplicationId(ATH_APP_ID);
  SetArchiveKey(1);
  SetArchiveVersion(VERSION);
  SetCaption(Text(T_ATH_MAINDLG_TITLE));
  Keep(LogFileName);
  Keep(IsLogWritten);
  for (EventConfigT& event : m_events) {
    if (event.Radius > 0) Keep(event.Radius, 0.01F, 100.F);
    Keep(event.Decimals, 1, 3);
  }
  Keep(IsSending);
  Keep(
      [this](CPI::ArchiveC* archive) {
        Connection = CT_Interface, Interface = GUIEx::GetRemotePorts().back().first, DeviceName = L"RS232";
        int connection = 0, port = 0;
        if (!archive || !archive->Read(connection) || GetStoredVersion() == VERSION_OnePort) return;
        if (connection == CT_DeviceByName) Connection = connection;
        if (archive->Read(port) && port >= 1 && port <= 4) Interface = port;
        archive->Read(DeviceName);
      },
      [this](CPI::ArchiveC& archive) {
        archive.Write(Connection);
        archive.Write(Interface);
        archive.Write(DeviceName);
      });
  Keep(Format, MF_Scoreboard, MF_ResultSentence);
  Keep(HzJump.IsMeasured);
  KeepPlace(HzJump.Start);
  KeepPlace(HzJump.End);
  for (auto& centre : Throw.m_centres) {
    Keep(centre.isMeasured);
    KeepPlace(centre.place);
  }
  Keep(Pole.IsMeasured);
  Keep(Pole.GroundZ, 1e-9, FARTHEST);
  Keep(Pole.GroundD, -FARTHEST, FARTHEST);
  KeepPlace(Pole.Base1);
  KeepPlace(Pole.Base2);
  Keep(EventChoice, EV_Discus, EV_PoleVault);
  KeepPlace(m_station);
  Keep(m_groundScale, 0.5, 2);
}

void AppConfigModelC::KeepPlace(GMPEx::Point& place) {
  for (double* value : {&place.x, &place.y, &place.z}) Keep(*value, -FARTHEST, FARTHEST);
}

bool AppConfigModelC::CanRead(unsigned version) const { return version == VERSION || version == VERSION_OnePort; }

const EventConfigT& AppConfigModelC::GetEventConfig(int event) const {
  return m_events[QTN_ASSERT(event >= EV_Discus && event <= EV_PoleVault) ? size_t(event - 1) : 0];
}

void AppConfigModelC::SetEventConfig(int event, float radius, int decimals) {
  if (!QTN_ASSERT(event >= EV_Discus && event <= EV_PoleVault)) return;
  EventConfigT& config = m_events[size_t(event - 1)];
  if (radius > 0 && IsThrow(event)) config.Radius = radius;
  if (decimals > 0) config.Decimals = uint8_t(decimals);
}

StringC AppConfigModelC::GetLogFilePath() const {
  const StringC name = IO::Path::IsValidFileName(LogFileName) ? LogFileName : IO::Path::NormalizeFileName(LogFileName);
  return IO::Path::Combine(IO::Utils::GetFolderPath(CPI::deviceLocalMemory, IO::F_Data), name);
}

void AppConfigModelC::TakeStation() {
  TPI::InstrumentSetupC station;
  if (!station.Get()) return;
  m_station = GMPEx::Point(station.GetStationPosition());
  m_groundScale = GetGroundScale();
}

bool AppConfigModelC::FollowDistanceFactor() {
  TPI::CorrectionsC now;
  if (!now.Get() || !(m_groundScale > 0)) return false;
  const double former = std::exchange(m_groundScale, GetGroundScale());
  if (former == m_groundScale) return false;
  Stretch(former / m_groundScale);
  return true;
}

void AppConfigModelC::Stretch(double factor) {
  std::vector<GMPEx::Point*> places{&HzJump.Start, &HzJump.End, &Pole.Base1, &Pole.Base2};
  for (auto& centre : Throw.m_centres) places.push_back(&centre.place);
  for (GMPEx::Point* place : places) {
    place->x = m_station.x + (place->x - m_station.x) * factor;
    place->y = m_station.y + (place->y - m_station.y) * factor;
  }
}

void AppConfigModelC::LoadLastEvent() {
  CPI::SystemArchiveC archive(ATH_APP_ID, 0);
  int event = 0;
  if (archive.Open() && archive.Read(event) && event >= EV_Discus && event <= EV_PoleVault) EventChoice = event;
}

void AppConfigModelC::StoreLastEvent() const {
  CPI::SystemArchiveC archive(ATH_APP_ID, 0);
  archive.SetVersionNumber(0);
  archive.Write(EventChoice);
  archive.Store();
}
}
