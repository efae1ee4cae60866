#include "FrontEnd.h"

#include <QAbstractEventDispatcher>
#include <QCoreApplication>
#include <QTimer>

#include "app/Registry.h"
#include "app/Restart.h"
#include "gui/AppMgnt.h"
#include "gui/Script.h"
#include "gui/Turn.h"
#include "screens/MainMenu.h"

namespace WND {
FrontEndC::FrontEndC(ScreenViewC& view) : m_view(view) { GUI::SetFrontEnd(this); }

void FrontEndC::Run() {
  try {
    GUI::RunUntil([this] { return IsOver(); });
  } catch (const GUI::ScriptEndedErrorC&) {  // closed while a message box or another modal page was up
  }
  BSS::EventQueueC& queue = BSS::EventQueueC::Ui();
  queue.RunNow([] { GUI::AppMgntC::Instance()->CloseAll(GUI::EC_KEY_QUIT); });
  constexpr int mostTurns = 10000;  // an app that never comes to its end must not keep the program
  for (int turns = 0; turns < mostTurns && queue.RunOne(); ++turns) {
  }
}

bool FrontEndC::IsOver() const { return m_ended || ABL::RestartC::IsRequested(); }

void FrontEndC::End() {
  m_ended = true;
  Wake();
}

GUI::FrontEndI::IdleT FrontEndC::OnIdle(std::optional<BSS::ClockTimeT> nextTimer) {
  if (IsOver()) return Exhausted;
  if (const auto input = m_view.TakeInput()) {
    (*input)();
    if (onChanged) onChanged();
    return Acted;
  }
  if (!GUI::AppMgntC::Instance()->GetActiveApp() && GUI::Screen().modalDepth == 0) {
    BSS::EventQueueC::Ui().RunNow([] { ABL::MainMenuC::Open(); });
    return Acted;
  }
  if (!std::exchange(m_hasBegun, true)) {
    if (const int app = ABL::RestartC::GetFirstApp()) {
      BSS::EventQueueC::Ui().RunNow([app] { ABL::AppLibrariesC::Start(app); });
      return Acted;
    }
  }
  QTimer due;
  due.setSingleShot(true);
  if (nextTimer) {
    const auto wait = *nextTimer - BSS::ClockC::Instance().Tick();
    due.start(int(std::clamp<long long>(wait.count(), 0, std::numeric_limits<int>::max())));
  }
  QCoreApplication::processEvents(QEventLoop::WaitForMoreEvents);
  return Acted;
}

void FrontEndC::Wake() {
  if (QAbstractEventDispatcher* dispatcher = QAbstractEventDispatcher::instance(m_view.thread())) dispatcher->wakeUp();
}

void FrontEndC::ScreenChanged() {
  m_view.Refresh();
  if (onChanged) onChanged();
}

bool FrontEndC::DrawNow() {
  m_view.Refresh();
  m_view.repaint();
  QCoreApplication::processEvents();
  return m_view.TakeCancel();
}
}
