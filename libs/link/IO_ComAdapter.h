#pragma once
#include "base/Clock.h"
#include "gui/Controller.h"
#include "gui/Layout.h"
#include "link/IO_Lines.h"
#include "link/Net_Channel.h"

namespace IO {
enum ComResultT : unsigned { RC_Ok = 0, RC_Failed = 1, RC_BadRequest = 3080, RC_NotOffered = 3081, RC_Busy = 3107 };

// A request is one line, and so is its answer; both end with CR LF:
//   %R8Q,id[,transaction]:values  ->  %R8P,0,transaction:code[,values]
// Events go out between them: %R8E:fields
struct ComProtocolS {
  std::string name = "R8";
  std::set<unsigned> ids;              // requests that are served
  unsigned unknown = RC_NotOffered;    // the answer to any other
  unsigned tooLong = RC_BadRequest;    // the answer to a line beyond 256 characters
  std::optional<unsigned> unreadable;  // the answer to a line that is no request; without: none
  std::set<unsigned> always;           // served also while another one waits
  std::set<unsigned> together;         // come in great numbers: see ProcessTogether
  int timeoutSec = 120;                // then the waiting request is answered with RC_Failed
};

// One request. Whoever keeps it may answer later; when nobody does, the peer gets RC_Failed.
class ComMessage {
 public:
  ComMessage() = default;
  ~ComMessage();
  ComMessage(const ComMessage&) = delete;
  ComMessage& operator=(const ComMessage&) = delete;

  unsigned GetId() const { return m_id; }
  unsigned GetTransactionId() const { return m_transaction; }
  const std::string& GetData() const { return m_data; }  // what stands after the colon

  // Once. False: it has been answered already, or its peer is gone.
  bool Reply(unsigned code = RC_Ok, std::string_view values = {});
  bool IsWaiting() const { return m_send != nullptr; }
  void Drop();  // there will be no answer

 private:
  friend class ComAdapter;
  unsigned m_id = 0, m_transaction = 0;
  std::string m_data;
  std::function<bool(const std::string& fields)> m_send;  // empty once answered
};

using ComMessagePtr = std::shared_ptr<ComMessage>;

// May a request work on this screen now? Not while another one covers it or a question waits for the user, who would
// answer it for something else.
bool IsInFront(const GUI::ControllerC&);

// What the user is typing on the page that shows counts for the request, as it does for a key of his. False: the text
// is refused.
bool FinishEdit(const GUI::ControllerC& screen);

// Requests, answers and events over one channel. One request is served at a time: another one that comes meanwhile gets
// RC_Busy. What waits for an answer ends with its peer.
class ComAdapter {
 public:
  explicit ComAdapter(const ComProtocolS&);
  virtual ~ComAdapter();
  ComAdapter(const ComAdapter&) = delete;
  ComAdapter& operator=(const ComAdapter&) = delete;

  // As Net::ChannelC::Open. The user is asked before a peer from another machine gets in; his yes holds for that
  // address until the program ends, his no until the next call.
  bool Connect(const Net::ChannelSettingsS&);
  void Disconnect();
  bool IsConnected() const;
  bool SendEvent(std::string_view fields);  // false also beyond 253 characters, more than peers have room for
  bool SendText(std::string_view);          // as it is, with its line end
  ComMessagePtr GetWaiting() const;         // the request that is being served; null: none
  void ProcessAgain();                      // the same, which could not be served at first
  Net::ChannelC& GetChannel();

 protected:
  // Answer it at once, or keep it.
  virtual void ProcessMsg(const ComMessagePtr&) = 0;
  // Requests that came one right after the other, at most a hundred of them. Answer each at once.
  virtual void ProcessTogether(const std::vector<ComMessagePtr>&) {}

 private:
  void OnChannel(int event, int);
  void OnTimeout(int, int);
  void AdmitStranger();
  void ForgetPeer();
  void ReadLines();
  void OnLine(const std::string& line, bool isTooLong);
  void ProcessCollected();

  ComProtocolS m_protocol;
  LineBufferC m_lines;
  Net::ChannelC m_channel;
  std::shared_ptr<bool> m_peer;  // ends with the peer, and with it what it may still be answered
  std::weak_ptr<ComMessage> m_waiting;
  std::vector<ComMessagePtr> m_collected;  // for ProcessTogether
  std::set<std::wstring> m_refused;
  BSS::TimerC m_timeout;
  OBS::ObserverC m_events{this, &ComAdapter::OnChannel}, m_onTimeout{this, &ComAdapter::OnTimeout};
};
}
