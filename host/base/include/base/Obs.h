#pragma once
#include "base/Assert.h"

namespace BSS::TSK {
// payload of an event
class MsgObjectI {
 public:
  virtual ~MsgObjectI();
};

template <class T>
class MsgObjectT : public MsgObjectI, public T {
 public:
  template <class... A>
  explicit MsgObjectT(A&&... args) : T(std::forward<A>(args)...) {}
};

using MsgPtr = std::shared_ptr<MsgObjectI>;

// one allocation
template <class T, class... A>
MsgPtr MakeMsg(A&&... args) {
  return std::make_shared<MsgObjectT<T>>(std::forward<A>(args)...);
}
}

namespace OBS {
// empty; apps list it in nearly every class that observes. No host class brings it, so it never doubles
class CommandC {
 public:
  virtual ~CommandC();
};

class SubjectC {
 public:
  // a copy starts without observers; assignment keeps the own ones
  SubjectC();
  SubjectC(const SubjectC&);
  SubjectC& operator=(const SubjectC&);
  ~SubjectC();  // destruction releases the observers and drops what is still queued
  // runs the observers now, in the order of attachment
  void Notify(int event, int value = 0, const BSS::TSK::MsgPtr& = {});
  // runs them later from the queue; any thread; returns at once
  void Post(int event, int value = 0, BSS::TSK::MsgPtr = {});
  bool HasObservers() const;

 private:
  friend class ObserverC;
  struct StateT;
  std::shared_ptr<StateT> m_state;
  std::atomic<bool> m_posted = false;
};

// owned by the object that reacts; destroyed with it
class ObserverC {
 public:
  template <class T, class M>
  ObserverC(T* object, M member)
      : ObserverC([object, member](int event, int value, const BSS::TSK::MsgPtr& message) {
          if constexpr (std::is_invocable_v<M, T*, int, int, const BSS::TSK::MsgPtr&>)
            std::invoke(member, object, event, value, message);
          else
            std::invoke(member, object, event, value);
        }) {}  // member (int, int) or (int, int, const MsgPtr&); also a private one, named inside its class

  template <class F>
  explicit ObserverC(F call) {
    if constexpr (std::is_invocable_v<F&, int, int, const BSS::TSK::MsgPtr&>)
      Bind(std::move(call));
    else
      Bind([call = std::move(call)](int event, int value, const BSS::TSK::MsgPtr&) mutable { call(event, value); });
  }  // anything callable with either set of arguments. One template, not two: a std::bind result fits both

  ObserverC(const ObserverC&) = delete;
  ObserverC& operator=(const ObserverC&) = delete;
  ~ObserverC();  // detaches from everything
  // several subjects allowed; a second attachment to the same one changes nothing; null: false
  bool Attach(SubjectC&);
  bool Attach(SubjectC*);
  // Detach(): from all at once
  bool Detach(SubjectC&);
  void Detach();
  bool IsAttached() const;
  void Enable(bool);  // keeps its place, calls nothing

 private:
  friend class SubjectC;
  using CallT = std::function<void(int, int, const BSS::TSK::MsgPtr&)>;
  struct LinkT;
  void Bind(CallT);
  std::shared_ptr<const CallT> m_call;  // a running call keeps it when the observer goes
  std::vector<std::shared_ptr<LinkT>> m_links;
  bool m_enabled = true;
};
}
