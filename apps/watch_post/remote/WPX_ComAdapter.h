#pragma once
#include "brannlib/run/GUIEx_MessageAutocloser.h"
#include "link/IO_Lines.h"
#include "link/Net_Channel.h"
#include "model/WPX_AppModel.h"
#include "remote/WPX_MessageQueue.h"
#include "remote/WPX_RunReporter.h"

namespace WPX {
// The serial line to a program outside, closed until Connect. It answers what can be answered at any time and hands on
// the rest, tells what runs do, and shows the peer the message boxes; it may close those that only tell something.
//
// With acknowledgements, which a run asks for by its set, one message is under way at a time and the others wait.
// While any waits, the peer's own wishes are refused.
class ComAdapter : public GUIEx::MessageAutocloser, public RunReporterI {
 public:
  // Turns a request into its answer. Cleared it has been answered already, or an event will tell how it went.
  using CommandT = std::function<void(Message&)>;

  ComAdapter(AppModel&, SessionGuard&);
  ~ComAdapter() override;

  bool Connect();  // false: there is no such port now, or it is taken. It is tried again
  void Disconnect();
  bool IsOn() const { return m_channel.IsOpen(); }
  OBS::SubjectC& GetChannelSubject() { return m_channel.GetSubject(); }

  void SetStateChanger(CommandT changer) { m_changeState = std::move(changer); }  // another AppStateT is wanted
  void SetSession(CommandT session) { m_session = std::move(session); }  // sets and runs of the peer; empty: refused

  bool SendReply(const Message&);
  // Kept for a start after a cut, and told: as the answer, or as an event of its own.
  void SetAppState(int, Message* answer = nullptr);
  void TellAppState();
  // The next run answers that request.
  void SetRequest(const Message&);

  // What a former session could not deliver.
  void RestoreMessages() { m_queue.Restore(); }
  bool HasMessages() const { return !m_queue.IsEmpty(); }
  void SendMessages() { SendFirst(); }
  void DropMessages();

  // ---- From the runs

  void OnRunBegins(MeasurementEngineI&, const PositionSet&) override;
  void OnRunEnds(MeasurementEngineI&) override;
  void OnMeasuringState(int engineState) override;
  void OnPositionMeas(const PositionMeasReport&) override;
  void OnResectionResidual(const ResidualReport&) override;
  void OnResectionResult(const ResectionReport&) override;

 protected:
  void OnMessageRaised(const MessageData&) override;
  void OnMessageClosed(const MessageData&) override;

 private:
  enum KindT { RK_Monitoring = 1, RK_Resection = 2 };
  struct RunS {
    MeasurementEngineI* engine;
    KindT kind;
    StringC setName;
    unsigned transactionId;
  };
  void OnChannel(int event, int);
  void ReadLines();
  void ProcessMsg(Message&);
  bool AnswerAlways(Message&);
  void AnswerAppState(Message&);
  void AnswerSet(Message&) const;
  void SteerRun(Message&);
  void RestartRun(Message&);
  MsgAckT PressFunctionKey(const Message&);

  bool Send(const Message&);
  bool SendOfRun(unsigned id, const std::string& values);
  bool Write(const Message&);
  void SendFirst();
  void ProcessWhileWaiting(Message&);
  void OnAcknowledged(Message&);
  void OnQuiet(int, int);
  void UpdateSessionState();

  AppModel& m_model;
  SessionGuard& m_guard;
  CommandT m_changeState, m_session;
  Net::ChannelC m_channel;
  IO::LineBufferC m_lines{{.limit = 4096}};
  std::vector<RunS> m_runs;
  unsigned m_request = 0;
  std::string m_measuringState;
  std::vector<std::pair<int, bool>> m_boxes;  // that are open, with whether they only tell something

  MessageQueue m_queue;
  bool m_isAcknowledged = false, m_isCountWanted = false;
  // A peer that comes back may find several copies of one message, and acknowledges each. These acknowledgements must
  // not be taken for the next message's.
  int m_copies = 0, m_staleAcks = 0;
  BSS::TimerC m_quiet;

  OBS::ObserverC m_onChannel{this, &ComAdapter::OnChannel}, m_onQuiet{this, &ComAdapter::OnQuiet};
};
}
