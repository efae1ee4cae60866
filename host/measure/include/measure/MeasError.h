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
  HK_ErrorInProcess = 4,    // a message about it is open already: the step fails
  HK_ErrorIgnored = 5,      // nothing was shown: the step fails
  HK_SearchThenRepeat = 6,  // for the prism
};

class MeasErrorHandlerC {
 public:
  // deactivates
  explicit MeasErrorHandlerC(GUI::ControllerC* owner = nullptr);
  virtual ~MeasErrorHandlerC();
  virtual int HandleMeasError(int error, int source, int detail = 0);  // HOOK. Error: TPI::MeasErrorT
  // closes an open message
  virtual void Activate(int key = 0);
  virtual void Deactivate(int key = 0);
  virtual void Reset();
  int TakeLastError();  // and sets it to 1
  // the active handlers, newest first; `tell`: the last resort is a message
  static int Ask(int error, int source, bool tell, int detail = 0);

 private:
  // a message of this handler is up
  GUI::ControllerC* m_owner = nullptr;
  int m_lastError = TPI::ME_Void;
  std::shared_ptr<bool> m_open = std::make_shared<bool>(false);
};
}
