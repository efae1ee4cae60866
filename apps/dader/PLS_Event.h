#pragma once
#include "PLS_Model.h"
#include "gui/Controller.h"

namespace PLS {
// Code, attributes and annotations of the model's event point. It keeps that point, whatever is stored meanwhile.
class EventControllerC : public GUI::ControllerC {
 public:
  explicit EventControllerC(DaderModelC*);
  ~EventControllerC() override;
  void OnReturned() override;
  void OnActiveControllerClosed(int id, int result) override;
  void OnF1Pressed() override;
  void OnF2Pressed() override;
  void OnF3Pressed() override;
  void OnF4Pressed() override;
  void OnF5Pressed() override;

 private:
  bool Store();

  Ptr<DaderModelC> m_model;
  class EventDialogC* m_dialog;
  bool m_areAnnotationsChanged = false;
};
}
