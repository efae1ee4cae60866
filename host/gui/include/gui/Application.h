#pragma once
#include "base/Std.h"
#include "gui/Controller.h"

namespace GUI {
// An app while it runs: owns its controllers and decides which one shows next.
//
// The user's quit key asks OnCloseRequest and ConfirmClose(false), then closes the innermost controller with
// EC_KEY_QUIT; its owners pass that on.
//
// An app may close itself in OnInitApplication; that runs to its end, and the app never shows. At the end children
// close first, innermost first, then OnApplicationClosed runs, while they and the models still exist.
class ApplicationC : public AppBaseC {
 public:
  ApplicationC();
  ~ApplicationC() override;

  // ---- Hooks, in this order

  virtual void OnInitApplication();       // once, after the constructor: models, settings, first controller
  virtual void OnApplicationActivated();  // once, next. Base: shows the selected child
  // Something foreign comes over it: another app, the main menu, the page that a line opens. OnReturned follows when
  // all that has gone, before those of its controllers. Base empty.
  virtual void OnCovered();
  virtual void OnReturned();
  virtual bool OnCloseRequest();  // the user or another app asks it to go. Base: true
  // Once. What the app changed on the instrument or the job is put back here.
  virtual void OnApplicationClosed(int result);

  int GetApplId() const;
  // (command id, app id) when a command started over this app has ended, (0, 0) for a page like the main menu.
  OBS::SubjectC& GetSubject();

 private:
  OBS::SubjectC m_subject;
};

// Runs one controller over the current app, and ends with it, with its result.
class SingleControllerAppC : public ApplicationC {
 public:
  SingleControllerAppC();
  bool SetController(std::unique_ptr<ControllerC>);
  void OnActiveControllerClosed(int id, int result) override;
};

// Takes the events of a controller's controls: to OnUserEvent of the controller, or to any member of two ints.
class UserEventHandlerC {
 public:
  UserEventHandlerC();

  template <class T>
  UserEventHandlerC(T* obj, void (T::*fn)(int, int)) : UserEventHandlerC() {
    m_handle = [obj, fn](int event, int id) { (obj->*fn)(event, id); };
  }

  // Further sources beside the controls of the controller's dialogs.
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
