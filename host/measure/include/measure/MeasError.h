#pragma once
#include "base/Std.h"
#include "gui/Controller.h"
#include "measure/Sensor.h"

namespace TBL {
// What failed.
enum ErrorSourceT { ES_Angles = 1, ES_Distance = 2, ES_Lock = 3, ES_Positioning = 4, ES_Aiming = 5 };

// What a handler answers.
enum ErrorAnswerT {
  HK_NotHandled = 0,  // the next handler is asked, at last a message
  HK_ErrorMsgOk = 1,  // told: the step fails
  HK_ErrorTold = 2,   // the same
  HK_Repeat = 3,
  HK_ErrorInProcess = 4,  // a message about it is open already: the step fails
  HK_ErrorIgnored = 5,    // nothing was shown: the step fails
  // The instrument searches for a prism, and the step fails: it may find another one than the user wanted, so he looks
  // and measures himself.
  HK_Search = 6,
};

// Decides what happens when the instrument fails. The active handlers of the app that measures are asked, the newest
// first; the last resort is a message. An app that runs unattended answers HK_ErrorIgnored: a box on an empty site
// waits for ever.
class MeasErrorHandlerC {
 public:
  explicit MeasErrorHandlerC(GUI::ControllerC* owner = nullptr);
  virtual ~MeasErrorHandlerC();  // deactivates
  virtual void Activate(int key = 0);
  virtual void Deactivate(int key = 0);

  // Hook. Error: TPI::MeasErrorT. Source: ErrorSourceT. Returns ErrorAnswerT. Base: the message, and what the user
  // answers.
  virtual int HandleMeasError(int error, int source, int detail = 0);
  virtual void Reset();  // closes the message when it is open

  int TakeLastError();  // TPI::ME_Void when there was none since

  // Asks the active handlers. Tell: a message when none of them has handled it. Measuring: null is the app in front.
  static int Ask(int error, int source, bool tell, const GUI::ControllerC* measuring = nullptr);

 private:
  GUI::ControllerC* m_owner = nullptr;
  int m_lastError = TPI::ME_Void;
  std::shared_ptr<bool> m_open = std::make_shared<bool>(false);  // a message of this handler
};
}
