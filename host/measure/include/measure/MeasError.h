#pragma once
#include "base/Std.h"
#include "measure/Sensor.h"
#include "gui/Controller.h"

namespace TBL {
class MeasErrorHandlerC {
public:
  explicit MeasErrorHandlerC(GUI::ControllerC* owner = nullptr); virtual ~MeasErrorHandlerC();   // deactivates
  virtual int HandleMeasError(int error, int source, int detail = 0);  // HOOK. Error: TPI::MeasErrorT
  virtual void Activate(int key = 0);  virtual void Deactivate(int key = 0);  virtual void Reset();   // closes an open message
  int TakeLastError();                        // and sets it to 1
  static int Ask(int error, int source, bool tell, int detail = 0);   // the active handlers, newest first; `tell`: the last resort is a message
private: GUI::ControllerC* m_owner = nullptr;  int m_lastError = TPI::ME_Void;  std::shared_ptr<bool> m_open = std::make_shared<bool>(false);   // a message of this handler is up
};
}
