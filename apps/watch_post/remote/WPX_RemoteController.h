#pragma once
#include "brannlib/run/GUIEx_SleepTimer.h"
#include "gui/Unattended.h"
#include "remote/WPX_ComAdapter.h"
#include "remote/WPX_MessageData.h"
#include "sets/WPX_PositionSetModel.h"
#include "sets/WPX_ReflectorNames.h"

namespace WPX {
// While it is open a program outside defines sets, and starts them; the page tells what has come. The sets of the user
// come back with its end.
class RemoteController : public GUI::ControllerC {
 public:
  RemoteController(AppModel&, ComAdapter&);
  ~RemoteController() override;
  void OnControllerActivated() override;
  void OnControllerClosed(int result) override;
  void OnActiveControllerClosed(int id, int result) override;

  // Ends what the peer has started. False: nothing runs
  bool StopRun();
  // After a cut: with the run that was under way. A pause that the peer asked for ends it.
  void Resume(const SessionState& former);

 private:
  enum ControllerT { CTL_MonitoringSurvey = 1, CTL_ResectionSurvey = 2 };
  void Process(Message&);
  MsgAckT DefineMonitoring(const Message&);
  MsgAckT DefineResection(const Message&);
  template <class SetT>
  MsgAckT AddPosition(SetDefinition<SetT>&, const Message&, PositionSetModel& store, StringC savedText);
  void Start(Message&);
  bool LoadSet(unsigned messageId);
  void RunSurvey(int id, bool now);
  void OnSetupDue(int, int);
  void OnChannel(int event, int);
  void ShowStatus(const StringC&);

  const Ptr<AppModel> m_model;
  ComAdapter& m_link;
  const std::shared_ptr<MonitoringSet> m_formerSet;
  const std::shared_ptr<ResectionSet> m_formerSetup;
  SetDefinition<MonitoringSet> m_monitoring;
  SetDefinition<ResectionSet> m_resection;
  const ReflectorNames m_reflectors;
  std::vector<StringC> m_lines;
  GUI::TextCtrlC* m_status;
  GUIEx::SleepTimer m_nextSetup;
  std::optional<GUI::UnattendedC> m_unattended;
  OBS::ObserverC m_onNextSetup{this, &RemoteController::OnSetupDue}, m_onChannel{this, &RemoteController::OnChannel};
};
}
