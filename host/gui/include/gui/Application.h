#pragma once
#include "base/Std.h"
#include "gui/Controller.h"

namespace GUI {
class ApplicationC : public AppBaseC {
 public:
  ApplicationC();
  ~ApplicationC() override;
  // hook, once, after the constructor: models, configuration, first controller. The base may be called
  // first or last
  virtual void OnInitApplication();
  // hook, once, after OnInitApplication; `Dader` selects its controller here, before the base
  virtual void OnApplicationActivated();
  // hook, once, while controllers and models still exist: apps restore instrument and job settings here
  virtual void OnApplicationClosed(int result);
  virtual bool OnCloseRequest();  // hook: the user or another app asks it to go. Base true
  OBS::SubjectC& GetSubject();    // (command id, app id) when a command started over this app has ended
  int GetApplId() const;

 private:
  OBS::SubjectC m_subject;
};

// wraps one controller to run on top of the current app
class SingleControllerAppC : public ApplicationC {
 public:
  SingleControllerAppC();
  bool SetController(std::unique_ptr<ControllerC>);  // ends with the controller, passing its result on
  void OnActiveControllerClosed(int id, int result) override;
};

// default constructed: forwards to the owner's OnUserEvent;
class UserEventHandlerC {
 public:  // or bound to any member operation of two ints
  UserEventHandlerC();

  template <class T>
  UserEventHandlerC(T* obj, void (T::*fn)(int, int)) : UserEventHandlerC() {
    m_handle = [obj, fn](int event, int id) { (obj->*fn)(event, id); };
  }

  // further sources beside the controls of the owner's dialogs
  void Attach(OBS::SubjectC&);
  void Detach();

 private:
  friend class ControllerC;
  friend class FrameC;
  void Handle(int event, int id);
  std::function<void(int, int)> m_handle;  // empty: the owner's OnUserEvent
  ControllerC* m_owner = nullptr;
  OBS::ObserverC m_observer{this, &UserEventHandlerC::Handle};
};
}
