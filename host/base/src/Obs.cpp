#include "base/Obs.h"

#include "base/Queue.h"

BSS::TSK::MsgObjectI::~MsgObjectI() = default;

namespace OBS {
CommandC::~CommandC() = default;

// One attachment, known to both sides. Whichever side goes first cuts it.
struct ObserverC::LinkT {
  ObserverC* observer;
  std::weak_ptr<SubjectC::StateT> subject;
};

struct SubjectC::StateT {
  std::vector<std::shared_ptr<ObserverC::LinkT>> links;

  void Run(int event, int value, const BSS::TSK::MsgPtr& message) {
    const auto now = links;  // observers come and go while they are called
    for (const auto& link : now) {
      if (!link->observer || !link->observer->m_enabled) continue;
      const auto call = link->observer->m_call;
      (*call)(event, value, message);
    }
  }
};

SubjectC::SubjectC() : m_state(std::make_shared<StateT>()) {}
SubjectC::SubjectC(const SubjectC&) : SubjectC() {}
SubjectC& SubjectC::operator=(const SubjectC&) { return *this; }

SubjectC::~SubjectC() {
  if (m_posted) BSS::EventQueueC::Ui().Cancel(this);
  for (const auto& link : m_state->links) {
    if (link->observer) std::erase(link->observer->m_links, link);
    link->observer = nullptr;
  }
}

void SubjectC::Notify(int event, int value, const BSS::TSK::MsgPtr& message) {
  if (!QTN_ASSERT(BSS::EventQueueC::Ui().IsUiThread())) return Post(event, value, message);
  const auto state = m_state;  // an observer may destroy this subject
  state->Run(event, value, message);
}

void SubjectC::Post(int event, int value, BSS::TSK::MsgPtr message) {
  m_posted = true;
  BSS::EventQueueC::Ui().Post(
      [state = std::weak_ptr(m_state), event, value, message = std::move(message)] {
        if (const auto alive = state.lock()) alive->Run(event, value, message);
      },
      this);
}

bool SubjectC::HasObservers() const { return !m_state->links.empty(); }

ObserverC::~ObserverC() { Detach(); }

void ObserverC::Bind(CallT call) { m_call = std::make_shared<const CallT>(std::move(call)); }

bool ObserverC::Attach(SubjectC& subject) {
  for (const auto& link : m_links) {
    if (link->subject.lock() == subject.m_state) return true;
  }
  m_links.push_back(std::make_shared<LinkT>(LinkT{this, subject.m_state}));
  subject.m_state->links.push_back(m_links.back());
  return true;
}

bool ObserverC::Attach(SubjectC* subject) { return subject && Attach(*subject); }

bool ObserverC::Detach(SubjectC& subject) {
  const auto found =
      std::find_if(m_links.begin(), m_links.end(), [&](const auto& l) { return l->subject.lock() == subject.m_state; });
  if (found == m_links.end()) return false;
  (*found)->observer = nullptr;
  std::erase(subject.m_state->links, *found);
  m_links.erase(found);
  return true;
}

void ObserverC::Detach() {
  for (const auto& link : m_links) {
    link->observer = nullptr;
    if (const auto subject = link->subject.lock()) std::erase(subject->links, link);
  }
  m_links.clear();
}

bool ObserverC::IsAttached() const { return !m_links.empty(); }
void ObserverC::Enable(bool enabled) { m_enabled = enabled; }
}
