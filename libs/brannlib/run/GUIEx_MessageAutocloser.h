#pragma once
#include "base/Std.h"
#include "gui/Message.h"

namespace GUIEx {
// base of the link adapters of WatchPost and TeleMark
class MessageAutocloser : public OBS::CommandC, public GUI::FunctionKeyI {
 public:
  struct MessageData {
    int Type = 0, Nr = 0, Id = 0 /* running number */;
    StringC Text;
    double Time = 0;
    std::bitset<11> Keys;
    std::vector<StringC> Texts;
    int Pressed = 11;
    GUI::FunctionKeyI* Owner[6] = {};
  };

  // on connect and disconnect
  void StartWatching();
  void StopWatching();
  // key 0 to 5: such a message is answered at once and not reported; 11: the peer may answer it
  void AddRule(int messageNumber, int key);
  bool HasRule(int messageNumber) const;
  // 11: none
  bool HasRaisedMessages() const;
  const MessageData& GetLastRaisedMessage() const;
  void ClearRaisedMessages();
  int GetLastKey() const;
  // on the newest message that is open, when there is a rule for it and it offers the key
  bool PressKeyIfAllowed(int key);
  // F4 only where it says OK, F6 where it says cancel or back; the last takes the first cancel key, else
  // the last OK
  static bool CloseActiveDialogWithF4();
  static bool CloseActiveDialogWithF6();
  static bool CloseModalDialogs();

 protected:
  // base: nothing
  virtual void OnMessageRaised(const MessageData&);
  virtual void OnMessageClosed(const MessageData&);

 private:
  void OnRaised(int number, int, const BSS::TSK::MsgPtr&);
  void OnClosed(int number, int, const BSS::TSK::MsgPtr&);
  void OnAnswer(int id, int key);
  std::map<int, int> m_rules;
  std::vector<MessageData> m_vecMessagesRaised;
  MessageData m_last;
  int m_lastKey = 11, m_count = 0;
  OBS::SubjectC m_answer;
  OBS::ObserverC m_raised{this, &MessageAutocloser::OnRaised}, m_closed{this, &MessageAutocloser::OnClosed},
      m_answered{this, &MessageAutocloser::OnAnswer};
};
}
