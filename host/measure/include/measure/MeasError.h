#pragma once
#include "base/Std.h"
#include "gui/Controller.h"
#include "measure/Sensor.h"

namespace TBL {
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
