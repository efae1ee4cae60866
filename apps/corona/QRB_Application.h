#pragma once
#include "QRB_Model.h"
#include "gui/Application.h"

namespace QRB {
// Surveys a microphone array: three microphones and a weather station.
class CoronaAppC : public GUI::ApplicationC, public GUI::ModelHandlerC {
 public:
  CoronaAppC();
  ~CoronaAppC() override;
  void OnInitApplication() override;
  void OnActiveControllerClosed(int id, int result) override;

 private:
  template <class ControllerT>
  void Show(int id);  // makes it when it is not there
  CoronaModelC* GetCoronaModel() const { return dynamic_cast<CoronaModelC*>(GetModel()); }
};
}
