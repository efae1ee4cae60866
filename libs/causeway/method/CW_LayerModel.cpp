#include "causeway/config/CW_Config.h"
#include "causeway/method/CW_LayerMethod.h"
#include "causeway/setout/CW_Records.h"
#include "causeway/setout/CW_SetoutData.h"
#include "causeway/task/CW_ObjectWizardModel.h"

namespace CW {
LayerModelC::LayerModelC() {
  AddSetoutData(std::make_unique<SetoutCentrelineDataC>());
  AddSetoutData(std::make_unique<SetoutCoordinateDataC>());
  AddSetoutData(std::make_unique<SetoutStringlineDataC>());
  AddSetoutData(std::make_unique<SetoutLayerDataC>());
  AddSetoutData(std::make_unique<SetoutXSlopeDataC>());
  AddSetoutData(std::make_unique<SetoutSlopeDataC>());
  AddSetoutData(std::make_unique<SetoutBullseyeDataC>());
  AddSetoutData(std::make_unique<SetoutErrorDataC>());
  AddSetoutData(std::make_unique<Setout2ndDtmDataC>());
  AddSetoutData(std::make_unique<SetoutManDtmDataC>());
  AddSetoutData(std::make_unique<Setout2ndLineDataC>());
  AddSetoutData(std::make_unique<SetoutInfoDataC>());
}

bool LayerModelC::StorePointResult(const ODM::DbPointResultRefC& point) {
  ACS::DbLayerPointsAccessorC record;
  if (point.IsNull() || !record.Attach(point)) return false;
  record.SetHeightDiffLeftStringline(GetDouble(MVI_ActVosPntStlLft));
  record.SetHeightDiffRightStringline(GetDouble(MVI_ActVosPntStlRht));
  record.SetLayerHeightDiff(GetDouble(MVI_ActVosPntLay));
  record.SetLeftStringlineName(GetStr(MVI_NamStlLft));
  record.SetOffsetFromLayer(GetDouble(MVI_ActHosPntLay));
  record.SetOffsetLeftStringline(GetDouble(MVI_ActHosPntStlLft));
  record.SetOffsetRightStringline(GetDouble(MVI_ActHosPntStlRht));
  record.SetRightStringlineName(GetStr(MVI_NamStlRht));
  record.SetSquareOffset(GetDouble(MVI_ActSosPnt));
  record.SetXSlopeRatio(GetDouble(MVI_ActRatXsl));
  const ObjectWizardModelC* task = ConfigContainerC::Instance()->GetActiveObjectWizardModel();
  return StoreCommonPointResult(record) && Store2ndDtmPointResult(point) &&
         (!task || !task->IsCalcProjToSecondLine() || Store2ndLinePointResult(point));
}

bool LayerModelC::StoreApplSettings() {
  ACS::DbLayerHeaderAccessorC header;
  if (GetDbApplication().IsNull() || !header.AttachSettings(GetDbApplication())) return false;
  header.SetLayerTask(GetStr(MVI_NamTskLay));
  return StoreCommonApplSettings(header);
}
void LayerModelC::GetSetoutTypeName(ACS::DbHeaderAccessorC& header) const {
  header.SetSetoutType(ConfigContainerC::Instance()->IsCheckSetoutActive() ? "Check Layer" : "Stake Layer");
}
}
