#include "gui/Message.h"

#include "Frame.h"
#include "base/HostTexts.h"
#include "base/Log.h"
#include "base/Rsc.h"
#include "base/TestHost.h"
#include "base/Txt.h"
#include "gui/Unattended.h"

namespace GUI {
namespace {
struct ButtonT {
  int answer, caption;
};
constexpr ButtonT BUTTONS[] = {{MessageDialogC::MBR_Ok, HOST_Ok},
                               {MessageDialogC::MBR_Yes, HOST_Yes},
                               {MessageDialogC::MBR_No, HOST_No},
                               {MessageDialogC::MBR_Repeat, HOST_Repeat},
                               {MessageDialogC::MBR_Cancel, HOST_Cancel},
                               {MessageDialogC::MBR_Stop, HOST_Cancel},
                               {MessageDialogC::MBR_Ignore, HOST_PrismSearch},
                               {MessageDialogC::MBR_Accept, HOST_Continue}};

struct HostMessageT {
  int number;
  MessageDialogC::MessageTypeT type;
  int buttons;
};
// A third answer for Escape, where No gives something up: the caller leaves all as it is.
constexpr int YES_NO_OR_NEITHER = MessageDialogC::MBR_Yes | MessageDialogC::MBR_No | MessageDialogC::MBR_TimeOut;
constexpr HostMessageT HOST_MESSAGES[] = {{MESSAGE_AskDelete, MessageDialogC::MT_Question, 12},
                                          {MESSAGE_NoInternet, MessageDialogC::MT_Question, 12},
                                          {MESSAGE_AskOverwriteIn, MessageDialogC::MT_Question, 12},
                                          {MESSAGE_AskStorePoint, MessageDialogC::MT_Question, YES_NO_OR_NEITHER},
                                          {MESSAGE_AskRemoveTarget, MessageDialogC::MT_Question, 12},
                                          {MESSAGE_AskKeepHeight, MessageDialogC::MT_Question, 12},
                                          {MESSAGE_AskInternetSettings, MessageDialogC::MT_Question, 12},
                                          {6254, MessageDialogC::MT_Question, 44},
                                          {8208, MessageDialogC::MT_Question, 44},
                                          {8209, MessageDialogC::MT_Question, 44},
                                          {MESSAGE_InsertSdCard, MessageDialogC::MT_Warning, 34},
                                          {MESSAGE_InsertUsbStick, MessageDialogC::MT_Warning, 34},
                                          {MESSAGE_NotTurned, MessageDialogC::MT_Warning, 48},
                                          {MESSAGE_AskSearchAgain, MessageDialogC::MT_Warning, 2096},
                                          {MESSAGE_AskSearchPrism, MessageDialogC::MT_Warning, 2096},
                                          {MESSAGE_DatabaseInfo, MessageDialogC::MT_Info, 2},
                                          {MESSAGE_ReflectorHeightRange, MessageDialogC::MT_Info, 2},
                                          {MESSAGE_AskUseDirection, MessageDialogC::MT_Question, 12},
                                          {MESSAGE_AskUseStation, MessageDialogC::MT_Question, YES_NO_OR_NEITHER},
                                          {MESSAGE_AskKeepStation, MessageDialogC::MT_Question, YES_NO_OR_NEITHER}};

constexpr int NEVER = 65535, INFO_MS = 3000;

struct FadingT {  // takes the information line away again
  BSS::TimerC timer;
  OBS::ObserverC observer{[](int, int) { FrameC::Get().infoText.Empty(); }};
  FadingT() { observer.Attach(timer.GetSubject()); }
};
FadingT& Fading() {
  static auto* fading = new FadingT;
  return *fading;
}
const bool s_resets = (BSS::TestHostC::AtReset([] { Fading().timer.Stop(); }), true);
}

MessageDialogC::MessageDialogC() : m_info(std::make_shared<MessageInfoC>()) { m_answers.fill(-1); }

void MessageDialogC::SetType(MessageTypeT type, int number) {
  m_type = type;
  m_number = number;
}

void MessageDialogC::SetText(const StringC& text) { m_text = text; }

void MessageDialogC::SetButtons(int mask, int defaultButton) {
  const int known = std::accumulate(std::begin(BUTTONS), std::end(BUTTONS), int(MBR_TimeOut),
                                    [](int sum, const ButtonT& b) { return sum | b.answer; });
  m_mask = QTN_ASSERT((mask & ~known) == 0) ? mask : int(MBR_Ok);
  m_default = defaultButton;
}

void MessageDialogC::SetAutoClose(int seconds, int answer) {
  m_seconds = seconds;
  m_timeOutAnswer = answer;
}

const MessageInfoC& MessageDialogC::GetInfo() const { return *m_info; }

// Keys that the caller has labelled answer their index, the buttons of the mask their value.
void MessageDialogC::PlaceButtons() {
  for (int key = 0; key < 6; ++key) {
    if (m_buttons[key]) RemoveFunctionKey(key);  // of the last time
    m_answers[key] = HasFunctionKey(key) ? key : -1;
    if (!HasFunctionKey(key)) continue;
    FKDef own = GetFunctionKey(key);
    own.poOwner = this;
    SetFunctionKey(key, own);
  }
  m_buttons.reset();
  const bool hasOwn = std::any_of(m_answers.begin(), m_answers.end(), [](int answer) { return answer >= 0; });
  std::vector<ButtonT> buttons;
  for (const ButtonT& button : BUTTONS)
    if ((m_mask == 0 && !hasOwn ? int(MBR_Ok) : m_mask) & button.answer) buttons.push_back(button);
  static constexpr std::array<int, 6> PLACES[] = {{FK4}, {FK4, FK6}, {FK2, FK4, FK6}, {FK1, FK2, FK3, FK4, FK5, FK6}};
  const auto& places = PLACES[std::clamp<std::size_t>(buttons.size(), 1, 4) - 1];
  // Whoever taps the key that raised the box twice has not read it: such a tap does at most what Escape does.
  const int raisedBy = FrameC::Get().GetFreshKey();
  const int harmless = m_mask & MBR_TimeOut ? MBR_TimeOut : m_mask & MBR_Cancel ? MBR_Cancel : MBR_No;
  for (std::size_t i = 0; i < buttons.size() && i < 6; ++i) {
    const auto isUnsafe = [&](int key) { return key == raisedBy && buttons[i].answer != harmless; };
    int key = isUnsafe(places[i]) ? std::max<int>(FK1, places[i] - 2) : places[i];
    for (int tries = 0; tries < 6 && (HasFunctionKey(key) || isUnsafe(key)); ++tries) key = (key + 1) % 6;
    if (!QTN_ASSERT(!HasFunctionKey(key))) break;
    SetFunctionKey(key, HostText(buttons[i].caption), this);
    m_answers[key] = buttons[i].answer;
    m_buttons.set(key);
  }
}

int MessageDialogC::GetEscapeAnswer() const {
  if (m_mask & MBR_TimeOut) return MBR_TimeOut;
  for (const int answer : {int(MBR_Cancel), int(MBR_No), int(MBR_Ok)})
    for (int key = 0; key < 6; ++key)
      if (m_buttons[key] && m_answers[key] == answer) return answer;
  return m_buttons.none() ? -1 : int(MBR_TimeOut);
}

bool MessageDialogC::Close(int result, bool validate) {
  const bool escape = validate && result == EC_KEY_ESC;
  return DialogC::Close(escape ? GetEscapeAnswer() : result, false);
}

void MessageDialogC::Answer(int key) {
  if (m_answers[key] < 0 || !GetFunctionKey(key).bEnabled) return;
  m_info->pressed = key;
  Close(m_answers[key]);
}

void MessageDialogC::OnF1Pressed() { Answer(FK1); }
void MessageDialogC::OnF2Pressed() { Answer(FK2); }
void MessageDialogC::OnF3Pressed() { Answer(FK3); }
void MessageDialogC::OnF4Pressed() { Answer(FK4); }
void MessageDialogC::OnF5Pressed() { Answer(FK5); }
void MessageDialogC::OnF6Pressed() { Answer(FK6); }

bool MessageDialogC::OnKeyPress(Key key) {
  if (key != 0x01000004 && key != 0x01000005) return DialogC::OnKeyPress(key);
  const auto isKey = [](int answer) { return answer >= 0; };
  auto pressed = std::find(m_answers.begin(), m_answers.end(), m_default);
  if (m_default < 0 && std::count_if(m_answers.begin(), m_answers.end(), isKey) == 1)
    pressed = std::find_if(m_answers.begin(), m_answers.end(), isKey);
  if (pressed != m_answers.end() && isKey(*pressed)) Answer(int(pressed - m_answers.begin()));
  return false;
}

int MessageDialogC::DoModal() {
  const bool hasOwnTime = m_seconds >= 0 && m_seconds < NEVER;
  const int seconds = hasOwnTime ? m_seconds : UnattendedC::GetSeconds().value_or(NEVER);
  const int timeOutAnswer = hasOwnTime ? m_timeOutAnswer : int(MBR_TimeOut);
  if (seconds == 0) {
    if (!hasOwnTime) LOG::ChannelC::Get("Vireo").Write(LOG::Warning, "Nobody to tell (%d): %s", m_number, m_text);
    return timeOutAnswer;
  }
  PlaceButtons();
  // What leaves no choice is no question, whatever the caller named it.
  const bool hasChoice = std::count_if(m_answers.begin(), m_answers.end(), [](int a) { return a >= 0; }) > 1;
  const MessageTypeT type = m_type == MT_Question && !hasChoice ? MT_Info : m_type;
  MessageInfoC& info = *m_info;
  info = {type, m_number, m_text, {}, std::vector<StringC>(6), BSS::ClockC::Instance().Now(), {}};
  for (int key = 0; key < 6; ++key) {
    const FKDef& definition = GetFunctionKey(key);
    info.keys[key] = m_answers[key] >= 0 && definition.bEnabled;
    info.captions[key] = definition.strText;
    info.owner[key] = definition.poOwner;
  }
  static constexpr const char* SOUNDS[] = {"MESSAGE_ERROR", "MESSAGE_WARNING", "MESSAGE_QUESTION", "MESSAGE_INFO"};
  RSC::PlayNamedSound(SOUNDS[type]);
  MessageRaisedSubject().Notify(m_number, 0, BSS::TSK::MakeMsg<MessageInfoC>(info));
  BSS::TimerC timer;
  OBS::ObserverC onTime([=, this](int, int) { Close(timeOutAnswer); });
  onTime.Attach(timer.GetSubject());
  if (seconds < NEVER) timer.Start(seconds * 1000, false);
  const int answer = DialogC::DoModal();
  MessageClosedSubject().Notify(m_number, 0, BSS::TSK::MakeMsg<MessageInfoC>(info));
  return answer;
}

int ShowMessage(MessageDialogC::MessageTypeT type, int number, const StringC& text, int buttons, int def,
                int autoCloseSec) {
  MessageDialogC box;
  box.SetType(type, number);
  box.SetText(text);
  box.SetButtons(buttons, def);
  box.SetAutoClose(autoCloseSec);
  return box.DoModal();
}

bool Ask(int number, const StringC& question, MessageDialogC::MessageTypeT type) {
  using BoxT = MessageDialogC;
  return ShowMessage(type, number, question, BoxT::MBR_Yes | BoxT::MBR_No) == BoxT::MBR_Yes;
}

StringC GetHostMessage(int number, int appId) {
  if (appId != 0) return StringC(appId, number);
  StringC text;
  if (!RSC::TxtC::LoadMessage(number, text)) RSC::TxtC::Load(0, number, text);
  return text;
}

int ShowHostText(int number, const StringC& text) {
  const auto known = std::find_if(std::begin(HOST_MESSAGES), std::end(HOST_MESSAGES),
                                  [number](const auto& m) { return m.number == number; });
  const bool listed = known != std::end(HOST_MESSAGES);
  return ShowMessage(listed ? known->type : MessageDialogC::MT_Error, number, text,
                     listed ? known->buttons : int(MessageDialogC::MBR_Ok));
}

void ShowInfo(const StringC& text) {
  if (!FrameC::IsThread()) return;
  FrameC& frame = FrameC::Get();
  Keep(frame.infos, text);
  frame.infoText = text;
  const auto lines = int(1 + std::ranges::count(text.str(), L'\n'));
  Fading().timer.Start(lines * INFO_MS, false);
}

OBS::SubjectC& MessageRaisedSubject() {
  static auto* subject = new OBS::SubjectC;
  return *subject;
}

OBS::SubjectC& MessageClosedSubject() {
  static auto* subject = new OBS::SubjectC;
  return *subject;
}
}
