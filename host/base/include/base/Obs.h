#pragma once
#include "base/Assert.h"

namespace BSS::TSK {
class MsgObjectI { public: virtual ~MsgObjectI(); };                       // payload of an event
template<class T> class MsgObjectT : public MsgObjectI, public T { public: template<class... A> explicit MsgObjectT(A&&... args) : T(std::forward<A>(args)...) {} };
using MsgPtr = std::shared_ptr<MsgObjectI>;
template<class T, class... A> MsgPtr MakeMsg(A&&... args) { return std::make_shared<MsgObjectT<T>>(std::forward<A>(args)...); }                      // one allocation
}
namespace OBS {
class CommandC { public: virtual ~CommandC(); };  // empty; apps list it in nearly every class that observes. No host class brings it, so it never doubles
class SubjectC {
 public:
  SubjectC();  SubjectC(const SubjectC&);  SubjectC& operator=(const SubjectC&);   // a copy starts without observers; assignment keeps the own ones
  ~SubjectC();                                    // destruction releases the observers and drops what is still queued
  void Notify(int event, int value = 0, const BSS::TSK::MsgPtr& = {});   // runs the observers now, in the order of attachment
  void Post  (int event, int value = 0, BSS::TSK::MsgPtr = {});          // runs them later from the queue; any thread; returns at once
  bool HasObservers() const;

 private:
  friend class ObserverC;
  struct StateT;
  std::shared_ptr<StateT> m_state;
  std::atomic<bool> m_posted = false;
};
class ObserverC {                                 // owned by the object that reacts; destroyed with it
 public:
  template<class T, class M> ObserverC(T* object, M member) : ObserverC([object, member](int event, int value, const BSS::TSK::MsgPtr& message) {
    if constexpr (std::is_invocable_v<M, T*, int, int, const BSS::TSK::MsgPtr&>) std::invoke(member, object, event, value, message);
    else std::invoke(member, object, event, value);
  }) {}             // member (int, int) or (int, int, const MsgPtr&); also a private one, named inside its class
  template<class F> explicit ObserverC(F call) {
    if constexpr (std::is_invocable_v<F&, int, int, const BSS::TSK::MsgPtr&>) Bind(std::move(call));
    else Bind([call = std::move(call)](int event, int value, const BSS::TSK::MsgPtr&) mutable { call(event, value); });
  }                               // anything callable with either set of arguments. One template, not two: a std::bind result fits both
  ObserverC(const ObserverC&) = delete;  ObserverC& operator=(const ObserverC&) = delete;
  ~ObserverC();                                   // detaches from everything
  bool Attach(SubjectC&);  bool Attach(SubjectC*);  // several subjects allowed; a second attachment to the same one changes nothing; null: false
  bool Detach(SubjectC&);  void Detach();  bool IsAttached() const;      // Detach(): from all at once
  void Enable(bool);                              // keeps its place, calls nothing

 private:
  friend class SubjectC;
  using CallT = std::function<void(int, int, const BSS::TSK::MsgPtr&)>;
  struct LinkT;
  void Bind(CallT);
  std::shared_ptr<const CallT> m_call;               // a running call keeps it when the observer goes
  std::vector<std::shared_ptr<LinkT>> m_links;
  bool m_enabled = true;
};
}
