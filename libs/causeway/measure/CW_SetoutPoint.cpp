#include "causeway/measure/CW_SetoutPoint.h"

#include "CW_Texts.h"
#include "causeway/config/CW_Config.h"
#include "causeway/config/CW_ConfigModels.h"
#include "causeway/method/CW_SetoutMethod.h"
#include "gui/Message.h"
#include "screens/DataManagement.h"
#include "screens/PointLines.h"

namespace CW {
namespace {
using ConfigT = RoadConfigModelC;
using BoxT = GUI::MessageDialogC;

// The height of the point can be the one to stake
void AskForHeight(const GMP::Point3DC& place, SetoutModelC& model, SetoutMethodI& method, ConfigT& config) {
  if (std::isnan(place.GetZ())) return GUI::ShowInfo(Text(L_CW_2D_POINT_DEF_HEIGHT_UNCHANGED_TOK));
  if (!GUI::Ask(6630, Text(M_CW_SET_POINT_HGT_AS_MANUAL_HGT_TOK))) return;
  model.SetDouble(MVI_ManHgt, place.GetZ());
  if (!GetSetting<bool>(ConfigT::MI_bUseManualHeight)) {
    config.SetItemVal(ConfigT::MI_bUseManualHeight, true);
    method.StoreRoadConfig();
    config.Notify(EV_ManualHeight);
  }
  method.OnManualHeightChanged();
  model.Notify(MVI_ManHgt);
}
}

bool StakeIndividualPoint(const ODM::DbTechnicalPointRefC& point) {
  const ConfigContainerC* container = ConfigContainerC::Instance();
  SetoutModelC* model = container->GetActiveSetoutModel();
  SetoutMethodI* method = container->GetActiveSetoutMethod();
  ConfigT* config = container->GetActiveRoadConfigModel();
  GMP::Point3DC place;
  if (!point.IsValid() || !QTN_ASSERT(model && method && config)) return false;
  if (!ABL::DBCommonFunctionsC::GetPoint3dFromTechPointRef(point, place, false) || !place.HasPlan()) {
    GUI::ShowHostMessage(MESSAGE_NoPlanCoordinates);
    return false;
  }
  const bool isFirst = method->BackupSettingsOnStakePoint();
  const RCL::DoubleC east = model->GetDouble(MVI_DefEst), north = model->GetDouble(MVI_DefNor);
  model->SetDouble(MVI_DefEst, place.GetX()), model->SetDouble(MVI_DefNor, place.GetY());
  if (container->GetActiveSetoutType() != SO_CheckDtm) {
    if (method->SetDefChainageToDefCoords() != CW_OK) {
      model->SetDouble(MVI_DefEst, east), model->SetDouble(MVI_DefNor, north);
      if (isFirst) method->RestoreSettingsExitStakePoint();
      GUI::ShowMessage(BoxT::MT_Info, 0, CW_APP_ID, M_CW_INDV_POINT_OUT_ALIGNMENT_TOK, BoxT::MBR_Ok, -1,
                       point->GetPointId());
      return false;
    }
    method->CalcDesignPoint(true);
    model->Notify(MVI_ApplyDefOff);
  }
  AskForHeight(place, *model, *method, *config);
  method->OnRoadModelChanged(EV_Measured, 0);
  return true;
}

namespace {
enum { CTL_Points = 1 };
}

SetoutPointControllerC::SetoutPointControllerC() { ShowPoints(); }
void SetoutPointControllerC::ShowPoints() {
  RemoveController(CTL_Points);
  if (ConfigContainerC::Instance()->ControlDataSetUsed()) {
    AddController(CTL_Points, std::make_unique<ABL::CdatPointSelectionListC>(ABL::DMPointFilterSettingC()), true);
    return;
  }
  constexpr int POINTS_ONLY = 1;
  AddController(CTL_Points,
                std::make_unique<ABL::DataManagementControllerC>(ABL::GetMeasJob(), ABL::DMSettingsC(POINTS_ONLY)),
                true);
}

void SetoutPointControllerC::OnActiveControllerClosed(int id, int result) {
  ControllerC::OnActiveControllerClosed(id, result);
  if (id != CTL_Points) return;
  if (result != GUI::EC_KEY_CONT) {
    Close(result);
    return;
  }
  GUI::ControllerC* const points = GetController(CTL_Points);
  auto* ofJob = dynamic_cast<ABL::DataManagementControllerC*>(points);
  const auto* ofControl = dynamic_cast<ABL::CdatPointSelectionListC*>(points);
  const ODM::DbTechnicalPointRefC point = ofJob       ? ofJob->GetModel()->GetSelectedPoint()
                                          : ofControl ? ofControl->GetSelectedPoint()
                                                      : ODM::DbTechnicalPointRefC();
  ShowPoints();  // behind the message, for another choice
  if (StakeIndividualPoint(point)) Close(GUI::EC_KEY_CONT);
}
}
