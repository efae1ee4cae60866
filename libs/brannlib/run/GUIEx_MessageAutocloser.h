#pragma once
#include "base/Std.h"
#include "gui/Message.h"

namespace GUIEx {
// Lets a peer at the other end of a link see message boxes and answer some of them. The adapter of the link derives
// from it.
class MessageAutocloser : public OBS::CommandC, public GUI::FunctionKeyI {
 public:
  // A message box that came up.
  struct MessageData {
    int Type = 0, Nr = 0, Id = 0;  // Nr: of the message; Id: a running number
    StringC Text;
    double Time = 0;
    std::bitset<11> Keys;  // which it offers; Pressed 11: none yet
    std::vector<StringC> Texts;
    int Pressed = 11;
    GUI::FunctionKeyI* Owner[6] = {};
  };

  void StartWatching();  // when the link opens; StopWatching when it closes
  void StopWatching();
  // key 0 to 5: such a message is answered with it at once and not reported. 11: the peer may answer it.
  void AddRule(int messageNumber, int key);
  bool HasRule(int messageNumber) const;
  bool HasRaisedMessages() const;
  const MessageData& GetLastRaisedMessage() const;
  void ClearRaisedMessages();
  int GetLastKey() const;  // 11: none
  // On the newest message that is open, when there is a rule for it and it offers the key.
  bool PressKeyIfAllowed(int key);
  static bool CloseActiveDialogWithF4();  // only where F4 says OK
  static bool CloseActiveDialogWithF6();  // only where F6 says cancel or back
  static bool CloseModalDialogs();        // with the first cancel key, else the last OK

 protected:
  virtual void OnMessageRaised(const MessageData&);  // hooks; the base does nothing
  virtual void OnMessageClosed(const MessageData&);

 private:
  void OnRaised(int number, int, const BSS::TSK::MsgPtr&);
  void OnClosed(int number, int, const BSS::TSK::MsgPtr&);
  bool AnswerByRule(const MessageData&);  // false: there is none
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
