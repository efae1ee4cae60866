#pragma once
#include "QRB_Model.h"
#include "gui/Controller.h"

namespace QRB {
// The job that gets the points, and the coordinate system that it takes.
class JobSelectionControllerC : public GUI::ControllerC {
 public:
  explicit JobSelectionControllerC(CoronaModelC*);
  ~JobSelectionControllerC() override;
  void OnControllerActivated() override;
  void OnActiveControllerClosed(int id, int result) override;
  void OnF1Pressed() override;
  void OnSHF1Pressed() override;

 private:
  void LoadDefaultCoordSystem();
  bool StoreDefaultCoordSystem() const;
  bool SetJobCoordSystem(const StringC& name) const;

  Ptr<CoronaModelC> m_model;
};
}
