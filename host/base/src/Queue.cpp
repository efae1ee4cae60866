#include "base/Queue.h"

#include <thread>

#include "Timers.h"
#include "base/Log.h"

namespace BSS {
struct EventQueueC::StateT {
  struct TaskT {
    std::function<void()> run;
    const void* owner;
  };
  const std::thread::id uiThread = std::this_thread::get_id();
  mutable std::mutex mutex;  // of tasks and wake
  std::deque<TaskT> tasks;
  std::function<void()> wake;
  std::function<void(int)> turnHook;
  int depth = 0;
};

EventQueueC::EventQueueC() : m(std::make_shared<StateT>()) {}

EventQueueC& EventQueueC::Ui() {
  static auto* queue = new EventQueueC;
  return *queue;
}

void EventQueueC::Post(std::function<void()> task, const void* owner) {
  std::function<void()> wake;
  {
    std::lock_guard lock(m->mutex);
    m->tasks.push_back({std::move(task), owner});
    wake = m->wake;
  }
  if (wake) wake();
}

void EventQueueC::Cancel(const void* owner) {
  std::deque<StateT::TaskT> dropped;  // destroyed without the lock: what a task holds may post
  std::lock_guard lock(m->mutex);
  const auto kept =
      std::stable_partition(m->tasks.begin(), m->tasks.end(), [&](const auto& task) { return task.owner != owner; });
  std::move(kept, m->tasks.end(), std::back_inserter(dropped));
  m->tasks.erase(kept, m->tasks.end());
}

void EventQueueC::Clear() {
  std::deque<StateT::TaskT> dropped;
  std::lock_guard lock(m->mutex);
  dropped.swap(m->tasks);
  TimerListC::Instance().StopAll();
}

bool EventQueueC::IsUiThread() const { return std::this_thread::get_id() == m->uiThread; }

bool EventQueueC::RunOne() {
  StateT::TaskT task;
  {
    std::lock_guard lock(m->mutex);
    if (!m->tasks.empty()) {
      task = std::move(m->tasks.front());
      m->tasks.pop_front();
    }
  }
  if (task.run) {
    Turn(task.run);
  } else if (TimerListC::Instance().HasDue()) {
    Turn([] { TimerListC::Instance().FireOne(); });
  } else {
    return false;
  }
  return true;
}

void EventQueueC::RunNow(const std::function<void()>& input) { Turn(input); }

// What is no std::exception passes through: a script ends that way, and so does a fiber that is taken down.
void EventQueueC::Turn(const std::function<void()>& run) {
  struct LevelT {
    int& depth;
    explicit LevelT(int& d) : depth(d) { ++depth; }
    ~LevelT() { --depth; }
  };
  {
    const LevelT level(m->depth);
    try {
      run();
    } catch (const std::exception& e) {
      LOG::ChannelC::Get("Vireo").Write(LOG::Error, "Exception in a handler: %s", e.what());
      QTN::AssertFailed((std::string("exception: ") + e.what()).c_str(), QTN_UNIT, __LINE__);
    }
  }
  const auto hook = m->turnHook;
  if (hook) hook(m->depth + 1);
}

int EventQueueC::GetDepth() const { return m->depth; }
void EventQueueC::SetTurnHook(std::function<void(int)> hook) { m->turnHook = std::move(hook); }
std::optional<ClockTimeT> EventQueueC::GetNextTimer() const { return TimerListC::Instance().GetNext(); }

void EventQueueC::SetWake(std::function<void()> wake) {
  std::lock_guard lock(m->mutex);
  m->wake = std::move(wake);
}
}
