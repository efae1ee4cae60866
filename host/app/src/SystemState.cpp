#include "app/SystemState.h"

#include "SystemArchives.h"
#include "app/HostNumbers.h"
#include "app/Registry.h"
#include "app/Restart.h"
#include "base/Archive.h"
#include "base/Cpi.h"
#include "base/TestHost.h"

namespace ABL {
namespace {
int s_locksInFront = 0;
std::vector<const MeasSysSelectorC*> s_selectors;
bool s_isChosen = false;  // the present system, by the user; else it was the one that is there

bool IsThere(int instrument) {
  std::shared_ptr<BusinessI> business;
  BusinessContainerC::Instance()->GetBusiness(instrument, business);
  return business != nullptr;
}

// Where both stand ready, the one in use last, also before the program ended.
int FindMeasSys() {
  const int kind = CPI::SensorC::GetInstance()->GetSensorKind();
  if (kind != SystemStateC::MS_Tps) return kind;
  CPI::SystemArchiveC archive(0, SAK_MeasSys);
  int last = kind;
  archive.Open() && archive.Read(last);
  return last == SystemStateC::MS_Gps && IsThere(BUSINESS_GNSS_POSITION) ? last : kind;
}
void KeepMeasSys(int system) {
  if (system == SystemStateC::MS_None) return;
  CPI::SystemArchiveC archive(0, SAK_MeasSys);
  QTN_ASSERT(archive.SetVersionNumber(SYSTEM_ARCHIVE_VERSION) && archive.Write(system) && archive.Store());
}
// A watch that goes on by itself after a power cut needs the total station.
int FindFirstMeasSys() {
  return RestartC::GetFirstApp() ? CPI::SensorC::GetInstance()->GetSensorKind() : FindMeasSys();
}
}

SystemStateC* SystemStateC::Instance() {
  static SystemStateC& state = *new SystemStateC;
  static const bool reset = (BSS::TestHostC::AtReset([] { state.m_measSys.reset(), s_isChosen = false; }), true);
  (void)reset;
  return &state;
}
SystemStateC::MeasSysT SystemStateC::GetMeasSys() const {
  if (m_measSys.value_or(MS_None) == MS_None)  // an instrument may be connected later
    m_measSys = MeasSysT(FindFirstMeasSys());
  return *m_measSys;
}
bool SystemStateC::Query(int system) const { return system != MS_None && GetMeasSys() == system; }
bool SystemStateC::Query1() const { return Query(MS_Gps); }
bool SystemStateC::SetMeasSys(MeasSysT system) {
  if (system != GetMeasSys() && LockActiveMeasSysC::IsLocked()) return false;
  if (system == GetMeasSys() && !s_isChosen) KeepMeasSys(system);  // it stood in until now
  s_isChosen = true;
  GoBackTo(system);
  return true;
}
void SystemStateC::GoBackTo(MeasSysT system) {
  if (system == GetMeasSys()) return;
  if (s_isChosen) KeepMeasSys(system);
  Take(system);
}
void SystemStateC::TakeOneThatIsThere() {
  if (const int system = FindMeasSys(); system != MS_None && system != GetMeasSys()) {
    s_isChosen = false;
    Take(MeasSysT(system));
  }
}
void SystemStateC::Take(MeasSysT system) {
  m_measSys = system;
  m_subject.Notify(SS_MeasSys, system);
}
OBS::SubjectC& SystemStateC::GetSubject() { return m_subject; }

LockActiveMeasSysC::LockActiveMeasSysC() = default;
LockActiveMeasSysC::~LockActiveMeasSysC() { OnDeactivated(); }
void LockActiveMeasSysC::OnActivated() {
  if (!std::exchange(m_inFront, true)) ++s_locksInFront;
}
void LockActiveMeasSysC::OnDeactivated() {
  if (std::exchange(m_inFront, false)) --s_locksInFront;
}
bool LockActiveMeasSysC::IsLocked() { return s_locksInFront > 0; }

MeasSysControllerI::~MeasSysControllerI() = default;
void MeasSysControllerI::OfferMeasSysChange(bool offer) { m_offered = offer; }
bool MeasSysControllerI::IsMeasSysChangeOffered() const {
  auto names = [this](const MeasSysSelectorC* selector) { return selector->Names(this); };
  return m_offered || std::any_of(s_selectors.begin(), s_selectors.end(), names);
}

MeasSysSelectorC::MeasSysSelectorC(GUI::AppBaseC* owner, int gpsId, int tpsId)
    : m_owner(owner), m_gpsId(gpsId), m_tpsId(tpsId) {
  SystemStateC::Instance()->TakeOneThatIsThere();  // an app beneath has its own back when it returns
  s_selectors.push_back(this);
}
MeasSysSelectorC::~MeasSysSelectorC() { std::erase(s_selectors, this); }
int MeasSysSelectorC::GetGnssTpsCtrl(int otherwise) const {
  SystemStateC::Instance()->TakeOneThatIsThere();
  return GetCtrlOfActive(otherwise);
}
int MeasSysSelectorC::GetCtrlOfActive(int otherwise) const {
  switch (SystemStateC::Instance()->GetMeasSys()) {
    case SystemStateC::MS_Gps:
      return m_gpsId;
    case SystemStateC::MS_Tps:
      return m_tpsId;
    default:
      return otherwise;
  }
}
bool MeasSysSelectorC::IsMeasSysChange(int closedId, int result) const {
  return result == GUI::EC_KEY_CONT && (closedId == m_gpsId || closedId == m_tpsId) &&
         closedId != GetCtrlOfActive(closedId);
}
int MeasSysSelectorC::GetCtrlMeasSysNew() const { return GetCtrlOfActive(m_tpsId); }
bool MeasSysSelectorC::Names(const MeasSysControllerI* controller) const {
  auto is = [&](int id) { return dynamic_cast<const MeasSysControllerI*>(m_owner->GetController(id)) == controller; };
  return m_owner && controller && (is(m_gpsId) || is(m_tpsId));
}

bool MeasSysUtilC::SetupMeasSysChange(GUI::ControllerC* gps, GUI::ControllerC* tps) {
  auto* gpsSurvey = dynamic_cast<MeasSysControllerI*>(gps);
  auto* tpsSurvey = dynamic_cast<MeasSysControllerI*>(tps);
  if (gpsSurvey) gpsSurvey->OfferMeasSysChange(true);
  if (tpsSurvey) tpsSurvey->OfferMeasSysChange(true);
  return gpsSurvey && tpsSurvey;
}
}
