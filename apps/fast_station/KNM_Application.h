#pragma once
#include "KNM_Model.h"
#include "gui/Application.h"

namespace KNM {
class FastStationAppC : public GUI::ApplicationC, public GUI::ModelHandlerC {  // job, station, then the survey
 public:
  FastStationAppC();
  void OnInitApplication() override;
  void OnActiveControllerClosed(int id, int result) override;

 private:
  void OnOtherApplicationClosed(int appId, int);
  Ptr<FastSetupModelC> m_model;
  OBS::ObserverC m_closedApps;
};
}
