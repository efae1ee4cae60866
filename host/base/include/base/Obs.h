#pragma once
#include "base/Assert.h"

namespace BSS::TSK {
// What an event brings along beside its two numbers. The receiver finds it by dynamic_cast.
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

template <class T, class... A>
MsgPtr MakeMsg(A&&... args) {
  return std::make_shared<MsgObjectT<T>>(std::forward<A>(args)...);
}
}

namespace OBS {
// Empty: a base that classes may list beside their others.
class CommandC {
 public:
  virtual ~CommandC();
};

// Tells its observers (event, value, message). What the numbers mean stands where the subject is handed out.
class SubjectC {
 public:
  SubjectC();
  ~SubjectC();  // releases the observers and drops what is still queued
  // Observers are not copied: a copy starts without any, an assignment keeps the own ones.
  SubjectC(const SubjectC&);
  SubjectC& operator=(const SubjectC&);

  // Runs the observers now, in the order in which they came.
  void Notify(int event, int value = 0, const BSS::TSK::MsgPtr& = {});
  // Runs them later, on the user-interface thread; for any thread.
  void Post(int event, int value = 0, BSS::TSK::MsgPtr = {});
  bool HasObservers() const;

 private:
  friend class ObserverC;
  struct StateT;
  std::shared_ptr<StateT> m_state;
  std::atomic<bool> m_posted = false;
};

// Calls a function when a subject notifies. It is a member of the object that reacts and ends with it:
//   OBS::ObserverC m_observer{this, &PageC::OnPointChanged};
class ObserverC {
 public:
  // The member takes (int event, int value), or a const MsgPtr& too. It may be a private one.
  template <class T, class M>
  ObserverC(T* object, M member)
      : ObserverC([object, member](int event, int value, const BSS::TSK::MsgPtr& message) {
          if constexpr (std::is_invocable_v<M, T*, int, int, const BSS::TSK::MsgPtr&>)
            std::invoke(member, object, event, value, message);
          else
            std::invoke(member, object, event, value);
        }) {}

  // Anything else that can be called with these arguments. One template for both sets: a std::bind result fits either.
  template <class F>
  explicit ObserverC(F call) {
    if constexpr (std::is_invocable_v<F&, int, int, const BSS::TSK::MsgPtr&>)
      Bind(std::move(call));
    else
      Bind([call = std::move(call)](int event, int value, const BSS::TSK::MsgPtr&) mutable { call(event, value); });
  }

  ObserverC(const ObserverC&) = delete;
  ObserverC& operator=(const ObserverC&) = delete;
  ~ObserverC();  // detaches from all

  // It may listen to several subjects, to each once. False: there is none.
  bool Attach(SubjectC&);
  bool Attach(SubjectC*);
  bool Detach(SubjectC&);
  void Detach();  // from all
  bool IsAttached() const;
  void Enable(bool);  // false: keeps its place and calls nothing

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
