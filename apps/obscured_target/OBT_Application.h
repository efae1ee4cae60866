#pragma once
#include "app/StandardApp.h"
#include "model/OBT_Model.h"

namespace OBT {
// Measures a point that no reflector can stand on: with two or three reflectors on a rod whose tip touches it.
class ObtApplicationC : public ABL::StandardAppC {
 public:
  ObtApplicationC();
  void OnInitApplication() override;
  void OnActiveControllerClosed(int id, int result) override;
  void OnApplicationClosed(int result) override;

 protected:
  ScreenT CreateSettings() override;

 private:
  void ShowStep(int id);  // made on its first run
  ScreenT CreateStep(int id);
  void ShowFirstStep();

  const Ptr<OBTModelC> m_model;
  ReflectorHeightC m_reflectorHeight;
  OBS::SubjectC m_subject;
  OBS::ObserverC m_configError;
};
}
