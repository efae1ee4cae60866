#include "brannlib/run/GUIEx_MessageAutocloser.h"

#include "base/HostTexts.h"
#include "brannlib/run/UTLEx_ThisApp.h"
#include "gui/FrontEnd.h"

namespace GUIEx {
namespace {
constexpr int NO_KEY = 11;

bool Shows(int key, std::initializer_list<unsigned> captions) {
  const GUI::FKDef& shown = GUI::Screen().keys[static_cast<std::size_t>(key)];
  return shown.bEnabled && shown.poOwner && std::any_of(captions.begin(), captions.end(), [&](unsigned token) {
           return shown.strText == HostText(token);
         });
}

bool PressShown(int key, const char* text) {
  UTLEx::ThisAppC::Log().Write(4, text);
  GUI::Screen().keys[static_cast<std::size_t>(key)].poOwner->Press(static_cast<GUI::FncKeys>(key));
  return true;
}
}

void MessageAutocloser::StartWatching() {
  m_raised.Attach(GUI::MessageRaisedSubject());
  m_closed.Attach(GUI::MessageClosedSubject());
  m_answered.Attach(m_answer);
}
void MessageAutocloser::StopWatching() {
  m_raised.Detach();
  m_closed.Detach();
  ClearRaisedMessages();
  m_last = {};
}

void MessageAutocloser::AddRule(int messageNumber, int key) { m_rules[messageNumber] = key; }
bool MessageAutocloser::HasRule(int messageNumber) const { return m_rules.contains(messageNumber); }

bool MessageAutocloser::HasRaisedMessages() const { return !m_vecMessagesRaised.empty(); }
const MessageAutocloser::MessageData& MessageAutocloser::GetLastRaisedMessage() const { return m_last; }
int MessageAutocloser::GetLastKey() const { return m_lastKey; }
void MessageAutocloser::ClearRaisedMessages() {
  m_vecMessagesRaised.clear();
  m_lastKey = NO_KEY;
}

void MessageAutocloser::OnMessageRaised(const MessageData&) {}
void MessageAutocloser::OnMessageClosed(const MessageData&) {}

void MessageAutocloser::OnRaised(int number, int, const BSS::TSK::MsgPtr& message) {
  const auto* info = dynamic_cast<const GUI::MessageInfoC*>(message.get());
  if (!QTN_ASSERT(info)) return;
  MessageData data{info->type, number, ++m_count, info->text, info->time, info->keys, info->captions};
  std::copy(std::begin(info->owner), std::end(info->owner), data.Owner);
  m_vecMessagesRaised.push_back(data);
  if (AnswerByRule(data)) return;
  m_last = data;
  OnMessageRaised(data);
}

bool MessageAutocloser::AnswerByRule(const MessageData& data) {
  const auto rule = m_rules.find(data.Nr);
  if (rule == m_rules.end() || rule->second < 0 || rule->second > 5) return false;
  m_answer.Post(data.Id, rule->second);  // it is not on the screen yet
  return true;
}

void MessageAutocloser::OnAnswer(int id, int key) {
  if (HasRaisedMessages() && m_vecMessagesRaised.back().Id == id) PressKeyIfAllowed(key);
}

void MessageAutocloser::OnClosed(int number, int, const BSS::TSK::MsgPtr& message) {
  const auto found = std::find_if(m_vecMessagesRaised.rbegin(), m_vecMessagesRaised.rend(),
                                  [number](const MessageData& data) { return data.Nr == number; });
  if (found == m_vecMessagesRaised.rend()) return;
  MessageData data = std::move(*found);
  m_vecMessagesRaised.erase(std::next(found).base());
  if (HasRaisedMessages()) AnswerByRule(m_vecMessagesRaised.back());  // it was covered when its answer came
  if (const auto* info = dynamic_cast<const GUI::MessageInfoC*>(message.get())) data.Pressed = info->pressed;
  const auto rule = m_rules.find(number);
  if (rule != m_rules.end() && rule->second != NO_KEY) return;
  std::fill(std::begin(data.Owner), std::end(data.Owner), nullptr);
  m_last = data;
  OnMessageClosed(data);
}

bool MessageAutocloser::PressKeyIfAllowed(int key) {
  if (key < 0 || key > 5 || !HasRaisedMessages()) return false;
  const MessageData msgData = m_vecMessagesRaised.back();
  if (!HasRule(msgData.Nr) || !msgData.Keys[static_cast<std::size_t>(key)]) return false;
  UTLEx::ThisAppC::Log().Write(3, "Processing FKey: %d", key);
  m_lastKey = key;
  if (!QTN_ASSERT(msgData.Owner[key] != 0)) return false;
  msgData.Owner[key]->Press(static_cast<GUI::FncKeys>(key));
  return true;
}

bool MessageAutocloser::CloseActiveDialogWithF4() {
  return Shows(GUI::FK4, {HOST_Ok}) && PressShown(GUI::FK4, "Closing active dialog with F4-OK!");
}
bool MessageAutocloser::CloseActiveDialogWithF6() {
  return Shows(GUI::FK6, {HOST_Cancel, HOST_Back}) && PressShown(GUI::FK6, "Closing active dialog with F6!");
}

bool MessageAutocloser::CloseModalDialogs() {
  int choice = -1;
  for (int key = GUI::FK2; key <= GUI::FK6; ++key) {
    if (Shows(key, {HOST_Cancel})) {
      choice = key;  // nobody has read the question, so nothing may be agreed to
      break;
    }
    if (Shows(key, {HOST_Ok})) choice = key;
  }
  return choice >= 0 && PressShown(choice, "Closing modal dialogs with OK or CANCEL");
}
}
