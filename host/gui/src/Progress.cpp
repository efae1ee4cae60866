#include "gui/Progress.h"

#include "Frame.h"
#include "base/HostTexts.h"
#include "gui/SimpleCtrls.h"

namespace GUI {
namespace {
constexpr auto DRAWING_PAUSE = std::chrono::milliseconds(50);
}

ProgressDialogC::ProgressDialogC() = default;
ProgressDialogC::~ProgressDialogC() { std::erase(FrameC::Get().progress, this); }

void ProgressDialogC::Show() {
  auto& visible = FrameC::Get().progress;
  if (std::find(visible.begin(), visible.end(), this) == visible.end()) {
    visible.push_back(this);
    m_drawn = {};
  }
  Draw();
}

void ProgressDialogC::SetProgress(int percent) {
  m_percent = std::clamp(percent, 0, 100);
  Show();
}

int ProgressDialogC::GetProgress() const { return m_percent; }
const StringC& ProgressDialogC::GetText() const { return m_text; }

void ProgressDialogC::SetText(const StringC& text) {
  m_text = text;
  Draw();
}

void ProgressDialogC::ShowCancelKey(bool shown) {
  m_cancelKey = shown;
  if (shown)
    SetFunctionKey(FK6, HostText(HOST_Cancel), this);
  else
    RemoveFunctionKey(FK6);
}

bool ProgressDialogC::HasCancelKey() const { return m_cancelKey; }

bool ProgressDialogC::IsAborted() const {
  Draw();
  return m_aborted;
}

void ProgressDialogC::OnF6Pressed() { m_aborted = m_aborted || m_cancelKey; }

void ProgressDialogC::Reset() {
  Close(0);
  m_percent = 0;
  m_aborted = false;
}

bool ProgressDialogC::Close(int, bool) {
  std::erase(FrameC::Get().progress, this);
  FrameC::Get().changed = true;
  return true;
}

// The work that reports here holds the thread: this is the moment for the picture and for the cancel key, and for
// nothing else.
void ProgressDialogC::Draw() const {
  const FrameC& frame = FrameC::Get();
  if (!frame.frontEnd || std::find(frame.progress.begin(), frame.progress.end(), this) == frame.progress.end()) return;
  const auto now = std::chrono::steady_clock::now();
  if (!BSS::ClockC::Instance().IsManual() && now - m_drawn < DRAWING_PAUSE) return;
  m_drawn = now;
  if (frame.frontEnd->DrawNow() && m_cancelKey) m_aborted = true;
}

InfoDialogC::InfoDialogC() : m_text(SetLayout(std::make_unique<LayoutC>(4))->Add(std::make_unique<TextCtrlC>())) {}
void InfoDialogC::SetText(const StringC& text) { m_text->SetText(text); }

BusyC::BusyC(bool on) {
  if (on) Resume();
}

BusyC::~BusyC() { Pause(); }

void BusyC::Pause() {
  if (std::exchange(m_on, false)) --FrameC::Get().busy;
}

void BusyC::Resume() {
  FrameC& frame = FrameC::Get();
  if (std::exchange(m_on, true)) return;
  ++frame.busy;
  if (frame.frontEnd && frame.busy == 1) frame.frontEnd->DrawNow();
}

std::function<bool()> AskUserToGoOn() {
  const auto box = std::make_shared<ProgressDialogC>();
  box->ShowCancelKey(true);
  return [box, start = std::chrono::steady_clock::now()] {
    if (std::chrono::steady_clock::now() - start > std::chrono::seconds(1)) box->Show();
    return !box->IsAborted();
  };
}
}
