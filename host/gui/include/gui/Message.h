#pragma once
#include "base/Obs.h"
#include "base/Std.h"
#include "gui/Layout.h"

namespace GUI {
// A message box. It waits for an answer.
//
// A button of the mask answers its value; a key that the caller labelled himself answers its index, F1 0 to F6 5.
// Escape answers Cancel, else No, else OK; without any of them MBR_TimeOut, with keys of the caller's alone -1.
// Where No gives something up, MBR_TimeOut in the mask makes Escape answer that: the caller leaves all as it is.
//
// One button stands on F4; two on F4 and F6; three on F2, F4 and F6. A box that a key has just raised moves them, so
// that the second tap of an impatient finger does not answer: at most it says what Escape says.
class MessageDialogC : public DialogC {
 public:
  enum MessageTypeT { MT_Error = 0, MT_Warning = 1, MT_Question = 2, MT_Info = 3 };  // icon and sound, no more

  enum MessageBoxResultT : int {
    MBR_None = 0,
    MBR_Ok = 2,
    MBR_Yes = 4,
    MBR_No = 8,
    MBR_Repeat = 16,
    MBR_Cancel = 32,
    MBR_TimeOut = 128,
    MBR_Stop = 1024,
    MBR_Ignore = 2048,
    MBR_Accept = 8192
  };

  MessageDialogC();
  // The number identifies the box for remote control and tests; 0: none.
  void SetType(MessageTypeT type, int number);
  void SetText(const StringC&);  // line feeds allowed
  // Mask: sum of the values above. Own keys stand instead of it or beside it: SetFunctionKey(FK4, text, nullptr).
  void SetButtons(int mask, int defaultButton = -1);
  // 65535: never; 0: answers at once without showing.
  void SetAutoClose(int seconds, int answer = MBR_TimeOut);
  int DoModal();                        // the answer
  const MessageInfoC& GetInfo() const;  // as it is shown

  bool Close(int result, bool validate = false) override;
  bool OnKeyPress(Key) override;  // Return presses the default button
  void OnF1Pressed() override;
  void OnF2Pressed() override;
  void OnF3Pressed() override;
  void OnF4Pressed() override;
  void OnF5Pressed() override;
  void OnF6Pressed() override;

 private:
  friend class ScriptC;
  void PlaceButtons();
  void Answer(int key);
  int GetEscapeAnswer() const;
  MessageTypeT m_type = MT_Info;
  int m_number = 0, m_mask = 0, m_default = -1, m_seconds = 65535, m_timeOutAnswer = MBR_TimeOut;
  StringC m_text;
  std::array<int, 6> m_answers = {};  // of F1 to F6; -1: no key
  std::bitset<6> m_buttons;           // keys that came from the mask
  std::shared_ptr<MessageInfoC> m_info;
};

// ---- Telling and asking in one call. No transaction on a job may be open: the box waits

// Buttons: a mask as above; 2 is OK.
int ShowMessage(MessageDialogC::MessageTypeT, int number, const StringC& text, int buttons = 2, int def = -1,
                int autoCloseSec = 65535);
// With a text of the app's catalogue as format.
template <class... A>
int ShowMessage(MessageDialogC::MessageTypeT, int number, int appId, int token, int buttons, int def, const A&... args);
// A message of the host: kind, buttons and text belong to the number. One that the host does not know is an error with
// OK.
template <class... A>
int ShowHostMessage(int number, int appId = 0, const A&... args);
// Yes or No. True: yes.
bool Ask(int number, const StringC& question, MessageDialogC::MessageTypeT = MessageDialogC::MT_Question);
// Fades after three seconds for each of its lines, and never waits.
void ShowInfo(const StringC& text);

// ---- For those who listen to boxes or answer them from outside

OBS::SubjectC& MessageRaisedSubject();  // (number, 0, MessageInfoC as message object) before a box is shown
OBS::SubjectC& MessageClosedSubject();  // the same after it closed

struct MessageInfoC {
  int type, number;
  StringC text;
  std::bitset<11> keys;           // that can be pressed
  std::vector<StringC> captions;  // of F1 to F6
  double time;
  FunctionKeyI* owner[6];
  int pressed = 11;  // key index of the answer; 11: ended by Escape, by time or with its application
};

StringC GetHostMessage(int number, int appId);      // its text as a format; app 0: the host's
int ShowHostText(int number, const StringC& text);  // with the kind and the buttons of that number

template <class... A>
int ShowMessage(MessageDialogC::MessageTypeT type, int number, int appId, int token, int buttons, int def,
                const A&... args) {
  StringC text(appId, token);
  if constexpr (sizeof...(A) > 0) text.Format(text, args...);
  return ShowMessage(type, number, text, buttons, def);
}

template <class... A>
int ShowHostMessage(int number, int appId, const A&... args) {
  StringC text = GetHostMessage(number, appId);
  if constexpr (sizeof...(A) > 0) text.Format(text, args...);
  return ShowHostText(number, text);
}
}
