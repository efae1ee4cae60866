#pragma once
#include "base/Assert.h"

namespace BSS::TSK {
class MsgObjectI { public: virtual ~MsgObjectI(); };                       // payload of an event
template<class T> class MsgObjectT : public MsgObjectI, public T { public: template<class... A> explicit MsgObjectT(A&&...) { VIREO_TODO(); } };
using MsgPtr = std::shared_ptr<MsgObjectI>;
template<class T, class... A> MsgPtr MakeMsg(A&&...) { VIREO_TODO(); }                      // one allocation
}
namespace OBS {
class CommandC { public: virtual ~CommandC(); };  // empty; apps list it in nearly every class that observes. No host class brings it, so it never doubles
class SubjectC {
 public:
  SubjectC();  ~SubjectC();                       // destruction releases the observers and drops what is still queued
  void Notify(int event, int value = 0, const BSS::TSK::MsgPtr& = {});   // runs the observers now, in the order of attachment
  void Post  (int event, int value = 0, BSS::TSK::MsgPtr = {});          // runs them later from the queue; any thread; returns at once
  bool HasObservers() const;
};
class ObserverC {                                 // owned by the object that reacts; destroyed with it
 public:
  template<class T, class M> ObserverC(T* object, M member) { VIREO_TODO(); }             // member (int, int) or (int, int, const MsgPtr&); also a private one, named inside its class
  template<class F> explicit ObserverC(F) { VIREO_TODO(); }                               // anything callable with either set of arguments. One template, not two: a std::bind result fits both
  ~ObserverC();                                   // detaches from everything
  bool Attach(SubjectC&);  bool Attach(SubjectC*);  // several subjects allowed; a second attachment to the same one changes nothing; null: false
  bool Detach(SubjectC&);  void Detach();  bool IsAttached() const;      // Detach(): from all at once
  void Enable(bool);                              // keeps its place, calls nothing
};
}
