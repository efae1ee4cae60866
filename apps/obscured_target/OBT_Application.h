#pragma once
#include "gui/Application.h"
#include "model/OBT_Model.h"

namespace OBT {
enum ControllerIdT { CTL_Config = 1, CTL_SelectionMenu = 2, CTL_SurveyPoint = 3, CTL_ResultPanel = 4 };

class ConfigControllerC;

// Measures a point that no reflector can stand on: with two or three reflectors on a rod whose tip touches it.
class ObtApplicationC : public GUI::ApplicationC, public GUI::ModelHandlerC {
 public:
  ObtApplicationC();
  ~ObtApplicationC() override;

  void OnInitApplication() override;
  void OnActiveControllerClosed(int id, int result) override;
  void OnApplicationClosed(int result) override;
  void OnSHF1Pressed() override;

  bool RunController(int id);  // made on its first run
  // Is the rod entered? The survey asks before it measures, with messages.
  bool CheckRodDefinition(bool showMessages);

 private:
  OBTModelC* GetObtModel() const;
  ConfigControllerC* GetConfigController() const;
  std::unique_ptr<GUI::ControllerC> CreateController(int id);
  void RunFirstStep();
  void ShowConfigError(int, int);

  ReflectorHeightC m_reflectorHeight;
  OBS::SubjectC m_subject;
  OBS::ObserverC m_configError;
};
}
