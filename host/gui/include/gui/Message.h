#pragma once
#include "base/Obs.h"
#include "base/Std.h"
#include "gui/Layout.h"

namespace GUI {
// the message box; always modal
class MessageDialogC : public DialogC {
 public:
  enum MessageTypeT { MT_Error = 0, MT_Warning = 1, MT_Question = 2, MT_Info = 3 };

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
  // number identifies the box for remote control and tests; 0 = none
  void SetType(MessageTypeT type, int number);
  void SetText(const StringC&);                       // line feeds allowed
  void SetButtons(int mask, int defaultButton = -1);  // sum of the values above
  // own keys instead of, or beside, a mask: SetFunctionKey(FK4, text, nullptr)
  // 65535 = never, 0 = answer at once without showing
  void SetAutoClose(int seconds, int answer = MBR_TimeOut);
  int DoModal();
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
}

namespace GUI {
int ShowMessage(MessageDialogC::MessageTypeT, int number, const StringC& text, int buttons = 2, int def = -1,
                int autoCloseSec = 65535);  // the short form nearly all callers want
template <class... A>
int ShowMessage(MessageDialogC::MessageTypeT, int number, int appId, int token, int buttons, int def,
                const A&... args);  // text token as printf-style format
// kind, buttons and text of that number
template <class... A>
int ShowHostMessage(int number, int appId = 0, const A&... args);
void ShowInfo(const StringC& text);  // "information message", message line: a line that fades, never waits

OBS::SubjectC& MessageRaisedSubject();  // (number, 0, MessageInfoC as message object) before a box is shown
// the same after it closed; `WatchPost` and `TeleMark` report both to the peer
OBS::SubjectC& MessageClosedSubject();

struct MessageInfoC {
  int type, number;
  StringC text;
  std::bitset<11> keys;
  std::vector<StringC> captions;
  double time;
  FunctionKeyI* owner[6];
  // key index of the answer; 11: ended by Escape, by time or with
  // its application
  int pressed = 11;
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
