// May a survey with the total station begin, and go on from its station?
#include "TblEngine.h"
#include "Texts.h"
#include "app/HostNumbers.h"
#include "app/Registry.h"
#include "base/HostTexts.h"
#include "gui/Message.h"
#include "gui/Unattended.h"
#include "measure/Setup.h"

namespace TBL {
bool MeasurementC::CheckSensor(bool bTell) {
  ABL::MeasBaseC::TakeIfThere(ABL::SystemStateC::MS_Tps);
  unsigned reason = 0;
  if (!TPI::Sensor()->IsConnected())
    reason = T_NotConnected;
  else if (!ABL::SystemStateC::Instance()->Query(ABL::SystemStateC::MS_Tps))
    reason = T_TpsNotActive;
  else if (!TPI::InstrumentC::Instance().IsLevel())
    reason = T_NotLevel;
  if (reason && bTell) GUI::ShowMessage(GUI::MessageDialogC::MT_Error, 0, Text(reason));
  return reason == 0;
}

bool MeasurementC::CheckBeforeMeas() {
  TPI::InstrumentC::Instance().ReduceDistances();  // the marks of the first station may be new
  if (m_engine->IsUnattended()) return true;       // the error handlers hear why it failed
  if (TPI::Sensor()->IsConnected() && !TPI::InstrumentC::Instance().IsLevel()) m_engine->DoubtStation();
  return CheckSensor(true) && m_engine->IsStationWanted();
}

namespace {
// FK2: the user sets up a station, and comes back from there. FK4: he goes on as it is.
int AskForStation() {
  const bool hasStation = !STP::SetupHelperC::GetStationId().IsEmpty();
  auto* commands = ABL::CommandFactoryContainerC::Instance();
  const int open = ABL::CMD_FUNC_CONTINUE_OPEN_SETUP, fresh = ABL::CMD_FUNC_START_NEW_SETUP;
  const bool canOpen = commands->GetFactory(open) && STP::SetupHelperC::CanContinueOpenSetup();
  GUI::MessageDialogC box;
  box.SetType(GUI::MessageDialogC::MT_Question, 0);
  box.SetText(hasStation ? Text(T_GoOnWithStation, STP::SetupHelperC::DescribeStation()) : Text(T_NoSetup));
  if (canOpen || commands->GetFactory(fresh))
    box.SetFunctionKey(GUI::FK2, Text(canOpen ? HOST_OpenSetup : HOST_Station), nullptr);
  box.SetFunctionKey(GUI::FK4, Text(HOST_Continue), nullptr);
  box.SetFunctionKey(GUI::FK6, Text(HOST_Cancel), nullptr);
  const int answer = box.DoModal();
  if (answer == GUI::FK2 && !commands->ExecuteCommand(canOpen ? open : fresh)) return GUI::FK6;
  if (answer == GUI::FK4 && hasStation) STP::SetupHelperC::AcceptStation();
  return answer;
}

class MeasStartControllerC : public GUI::ControllerC {
 public:
  MeasStartControllerC(bool reminder, std::function<bool()> hasStation)
      : m_reminder(reminder), m_hasStation(std::move(hasStation)) {}
  void OnControllerActivated() override {
    GUI::ControllerC::OnControllerActivated();
    m_handover = ABL::MeasBaseC::TakeHandover();
    Check();
  }
  void OnReturned() override { Check(); }  // from the station setup

 private:
  void Check() {
    using StateC = ABL::SystemStateC;
    // An app that has this instrument alone takes it back from a survey that was opened above its first pages.
    if (TPI::Sensor()->IsConnected() && ABL::LockActiveMeasSysC::IsLocked())
      StateC::Instance()->GoBackTo(StateC::MS_Tps);
    if (m_reminder && TPI::Sensor()->IsConnected() &&
        (!TPI::InstrumentC::Instance().IsLevel() || STP::SetupHelperC::IsStationOfFormerDay()))
      STP::SetupHelperC::DoubtStation();
    if (!MeasurementC::CheckSensor(true)) {
      if (m_handover.model) StateC::Instance()->SetMeasSys(StateC::MS_Gps);  // they go on while it is not level
      Close(GUI::EC_KEY_ESC);
      return;
    }
    const int answer = !m_reminder || m_hasStation() ? int(GUI::FK4) : AskForStation();
    if (answer == GUI::FK4)
      ABL::MeasBaseC::HandOver(std::move(m_handover), *this);
    else if (answer != GUI::FK2)
      Close(GUI::EC_KEY_ESC);
  }
  bool m_reminder;
  std::function<bool()> m_hasStation;
  ABL::MeasBaseC::HandoverS m_handover;  // kept until the question is answered
};
}

std::unique_ptr<GUI::ControllerC> MeasurementC::CreateMeasStartController(unsigned flags) {
  m_engine->m_needsStation = flags & MSF_SetupReminder;
  return std::make_unique<MeasStartControllerC>(m_engine->m_needsStation,
                                                [engine = m_engine] { return engine->HasStation(); });
}

// In front of the page the station may have lost its ground, or gone. An app that begins anew now asks by itself.
void MeasurementC::EngineC::CheckStation() {
  m_asksForStation = m_needsStation;
  if (m_self && m_state == SS_Ready && !IsUnattended() && IsDistanceOutdated()) {
    m_self->SetMeasData(TPI::InstrumentC::Instance().Read());
    m_self->OnDistanceGone();
  }
  BSS::EventQueueC::Ui().Post([engine = weak_from_this()] {
    if (const auto keep = engine.lock()) keep->IsStationWanted();
  });
}

bool MeasurementC::EngineC::IsStationWanted() {
  // The page stayed open overnight. Another device that has measured all night goes on.
  if (!GUI::UnattendedC::IsActive() && STP::SetupHelperC::IsStationOfFormerDay()) DoubtStation();
  const bool asks = m_asksForStation && IsTop() && !IsUnattended() && TPI::Sensor()->IsConnected();
  const GUI::ControllerC* screen = asks ? GetController() : nullptr;
  if (!screen || !screen->IsActive()) return true;
  const auto keep = shared_from_this();
  if (!HasStation() && AskForStation() != GUI::FK4) return false;
  m_asksForStation = false;
  NoteStation();
  return m_self != nullptr;
}

bool MeasurementC::EngineC::HasStation() const {
  return STP::SetupHelperC::GetStationId().IsEmpty() ? m_jobWithoutStation == GetJobInfo()
                                                     : STP::SetupHelperC::IsStationOfJob();
}

void MeasurementC::EngineC::DoubtStation() {
  if (!m_needsStation || IsUnattended()) return;
  STP::SetupHelperC::DoubtStation();
  m_asksForStation = true;
}

void MeasurementC::EngineC::NoteStation() {
  m_jobWithoutStation = STP::SetupHelperC::GetStationId().IsEmpty() ? std::optional(GetJobInfo()) : std::nullopt;
}
}
