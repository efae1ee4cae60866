#pragma once
#include "design/Dtm.h"
#include "design/Layer.h"
#include "gui/Controller.h"
#include "gui/StandardDialog.h"
#include "model/SAU_AppModel.h"

namespace SAU {
// Takes a terrain model of the design job as the reference. source: RS_Dtm or RS_DtmMesh
class TerrainController : public GUI::ControllerC {
 public:
  TerrainController(AppModel&, ReferenceSourceT source);
  void OnF1Pressed() override;

 private:
  void ShowTerrains();
  void OnJobChanged(int mode, int isBefore);
  AppModel& m_model;
  const ReferenceSourceT m_source;
  RCL::CollectionC<Ptr<RCL::DtmC>> m_terrains;
  GUI::ComboLineCtrlC* m_line;
  OBS::ObserverC m_jobChanged{this, &TerrainController::OnJobChanged};
};
}
