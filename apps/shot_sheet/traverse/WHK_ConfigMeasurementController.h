#pragma once
#include "gui/Controller.h"
#include "traverse/WHK_TraverseModel.h"

namespace WHK {
// A step of the traverse: a page where it begins, then the measurement. Going back leads from one to the other.
class ConfigMeasurementControllerC : public GUI::ControllerC {
 public:
  enum { DID_Begin = 100, CID_Measurement = 100 };
  void OnInitController() override;
  void OnActiveDialogClosed(int id, int result) override;
  void OnActiveControllerClosed(int id, int result) override;

 protected:
  explicit ConfigMeasurementControllerC(ConfigModelC&);
  TraverseModelC& GetTraverseModel() const { return *m_model; }
  void Measure();
  virtual std::unique_ptr<GUI::BaseDialogC> CreateBeginDialog() = 0;
  virtual std::unique_ptr<GUI::ControllerC> CreateMeasController() = 0;
  virtual void OnMeasured() { Close(GUI::EC_KEY_CONT); }

 private:
  const Ptr<TraverseModelC> m_model;
};
}
