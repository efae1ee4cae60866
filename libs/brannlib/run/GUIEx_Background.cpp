#include "brannlib/run/GUIEx_Background.h"

#include <thread>

#include "base/Clock.h"
#include "brannlib/run/UTLEx_ThisApp.h"

namespace GUIEx {
struct BackgroundC::StateS {
  std::function<int(std::stop_token)> work;  // kept here: what it holds goes on the user-interface thread
  std::function<void(int)> done;
  std::string failure;
  int result = 0;
  bool isRunning = false;
  BSS::TimerC limit;
  OBS::ObserverC onLimit{[this](int, int) { thread.request_stop(); }};
  std::jthread thread;

  void Run(const std::stop_token& stop) {
    try {
      result = work(stop);
    } catch (const std::exception& error) {
      failure = error.what();
      result = -1;
    } catch (...) {
      failure = "unknown exception";
      result = -1;
    }
  }
  void Finish() {
    thread.join();
    limit.Stop();
    work = nullptr;
    if (!failure.empty()) UTLEx::ThisAppC::Log().Write(6, "Work in the background failed: %s", failure);
    isRunning = false;
    std::exchange(done, nullptr)(result);
  }
};

BackgroundC::BackgroundC() : m(std::make_shared<StateS>()) { m->onLimit.Attach(m->limit.GetSubject()); }

BackgroundC::~BackgroundC() {
  Cancel();
  if (m->thread.joinable()) m->thread.join();
}

bool BackgroundC::Start(std::function<int(std::stop_token)> work, std::function<void(int)> done,
                        unsigned limitSeconds) {
  if (m->isRunning || !QTN_ASSERT(work && done)) return false;
  m->work = std::move(work);
  m->done = std::move(done);
  m->failure.clear();
  m->isRunning = true;
  if (limitSeconds > 0) m->limit.Start(static_cast<int>(std::min(limitSeconds, 2'000'000u) * 1000), false);
  m->thread = std::jthread([state = m.get(), alive = std::weak_ptr(m)](const std::stop_token& stop) {
    state->Run(stop);
    BSS::EventQueueC::Ui().Post([alive] {
      if (const auto running = alive.lock()) running->Finish();
    });
  });
  return true;
}

bool BackgroundC::IsRunning() const { return m->isRunning; }
void BackgroundC::Cancel() { m->thread.request_stop(); }
}
