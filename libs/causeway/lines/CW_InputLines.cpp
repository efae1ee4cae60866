#include "causeway/lines/CW_InputLines.h"

#include "CW_Texts.h"
#include "causeway/config/CW_Config.h"
#include "causeway/design/CW_RoadLayer.h"
#include "causeway/lines/CW_SelectScope.h"
#include "causeway/method/CW_SetoutMethod.h"
#include "causeway/setout/CW_GeneralRoutines.h"
#include "causeway/setout/CW_SetoutModel.h"
#include "causeway/task/CW_ObjectWizardModel.h"

namespace CW {
namespace {
constexpr double MAX_OFFSET = 1000;

Ptr<RoadLayerC> GetLayer() {
  const ObjectWizardModelC* task = ConfigContainerC::Instance()->GetActiveObjectWizardModel();
  return task ? PtrCast<RoadLayerC>(task->GetSelectedLayer()) : nullptr;
}
void UpdateTarget(int typed) {
  SetoutMethodI* method = ConfigContainerC::Instance()->GetActiveSetoutMethod();
  if (!QTN_ASSERT(method)) return;
  method->KeepTyped(typed);
  if (const auto layer = GetLayer()) return layer->UpdateDefinedStation();
  method->OnRoadModelChanged(EV_Measured, 0);  // terrain is checked without a road
}

// While sides are toggled, the sign of the offset says on which side of the hinge the stake stands
void WarnOfWrongSide(const SetoutModelC& model) {
  const ObjectWizardModelC* task = ConfigContainerC::Instance()->GetActiveObjectWizardModel();
  const int type = ConfigContainerC::Instance()->GetActiveSetoutType();
  const RCL::DoubleC offset = model.GetDouble(MVI_DefHosStkRef);
  if (!task || !model.GetBool(MVI_TogglesSide)) return;
  const bool isLeft = task->GetRefHingeLine() == HINGE_Left;
  if (type == SO_Line && offset < 0.0) GenericMessageBox(6624, M_CW_ERROR_6624_TOK, 2, 0);
  if (type != SO_XSlope && type != SO_Crown) return;
  if (!isLeft && offset < 0.0) GenericMessageBox(6619, M_CW_WARNING_6619_TOK, 2, 1);
  if (isLeft && offset > 0.0) GenericMessageBox(6618, M_CW_WARNING_6618_TOK, 2, 1);
}

StringC Choose(TextTokenT stake, TextTokenT check) {
  return Text(ConfigContainerC::Instance()->IsCheckSetoutActive() ? check : stake);
}
}

// ---- Numbers

DistanceInComboLineC::DistanceInComboLineC(InputControlT input, int item, const DistanceT& distance,
                                           const StringC& caption)
    : RoadComboLineC(input, item, distance) {
  SetCaption(caption);
  SetCtrlState(CS_ReadWrite);
  if (input == IC_Distance) GetValueInputCtrl()->SetRangeStd(-MAX_OFFSET, MAX_OFFSET);
  m_inputObserver.Attach(GetSubject());
}
bool DistanceInComboLineC::Accept(const RCL::DoubleC&) { return true; }
void DistanceInComboLineC::OnAccepted() { UpdateTarget(GetItem()); }

void DistanceInComboLineC::OnCtrlChanged(int event, int) {
  if (event != GUI::CE_EditEnd || GetValueInputCtrl()->IsEditCancelled()) return;
  SetoutModelC* model = GetSetoutModel();
  const RCL::DoubleC typed = GetValueInputCtrl()->GetValue();
  if (!Accept(typed)) return RefreshControl();
  if (!typed.IsValid())
    model->InitValue(GetItem());
  else if (GetDistanceMode() == DT_Ground)
    model->SetOnGround(GetItem(), typed);
  else
    model->SetDouble(GetItem(), typed);
  model->Notify(GetItem());
  OnAccepted();
}

DefHosStkRefComboLineC::DefHosStkRefComboLineC()
    : DistanceInComboLineC(IC_Distance, MVI_DefHosStkRef, DT_Ground,
                           Choose(P_CW_DEF_HOS_STK_REF_TOK, P_CW_DEF_HOS_STK_REF_CHK_TOK)) {
  const int type = ConfigContainerC::Instance()->GetActiveSetoutType();
  if (type == SO_Layer || type == SO_CheckLayer) SetCaption(Choose(P_CW_CL_STAKE_OFFSET_TOK, P_CW_CL_CHECK_OFFSET_TOK));
}
void DefHosStkRefComboLineC::OnAccepted() {
  WarnOfWrongSide(*GetSetoutModel());
  DistanceInComboLineC::OnAccepted();
}
DefVosStkRefComboLineC::DefVosStkRefComboLineC()
    : DistanceInComboLineC(IC_Distance, MVI_DefVosStkRef, DT_Grid,
                           Choose(P_CW_DEF_VOS_STK_REF_TOK, P_CW_DEF_VOS_STK_REF_CHK_TOK)) {}
DefHos2ndLinComboLineC::DefHos2ndLinComboLineC()
    : DistanceInComboLineC(IC_Distance, MVI_2ndLineDefHos, DT_Ground, Text(P_CW_DEF_2ND_LINE_HZ_OFFSET_TOK)) {}
DefVos2ndLinComboLineC::DefVos2ndLinComboLineC()
    : DistanceInComboLineC(IC_Distance, MVI_2ndLineDefVos, DT_Grid, Text(P_CW_DEF_2ND_LINE_VT_OFFSET_TOK)) {}

DefOffsetAngleToCtlInOutComboLineC::DefOffsetAngleToCtlInOutComboLineC()
    : DistanceInComboLineC(IC_Angle, MVI_DefOffAngle, DT_Grid, Text(P_CW_DEF_ANGLE_TO_ALGN_TOK)) {
  constexpr double ALMOST_PI = 3.1415910827934663;
  GetValueInputCtrl()->SetRangeStd(-ALMOST_PI, ALMOST_PI);
}
bool DefOffsetAngleToCtlInOutComboLineC::Accept(const RCL::DoubleC& angle) {
  if (angle != 0.0) return true;
  GenericMessageBox(6632, M_CW_ERROR_6632_TOK, 2, 0);
  return false;
}

DefManualHeightInOutCombolineC::DefManualHeightInOutCombolineC()
    : DistanceInComboLineC(IC_Distance, MVI_ManHgt, DT_Grid, Text(P_CW_MANUAL_HEIGHT_TOK)) {
  GetValueInputCtrl()->SetRangeStd(-1e6, 1e6);
}
void DefManualHeightInOutCombolineC::RefreshControl() {
  const RCL::DoubleC typed = GetSetoutModel()->GetDouble(MVI_ManHgt);
  SetValue(typed.IsValid() ? typed : GetSetoutModel()->GetDouble(MVI_DesHgt));
}
void DefManualHeightInOutCombolineC::OnSetoutModelChanged(int item, int value) {
  DistanceInComboLineC::OnSetoutModelChanged(item == MVI_DesHgt ? int(MVI_ManHgt) : item, value);
}

DefStaIncComboLineC::DefStaIncComboLineC()
    : DistanceInComboLineC(IC_Distance, MVI_DefStaInc, DT_Ground, Text(P_CW_DEF_STA_INC_TOK)) {
  SetEmptyAllowed(false);
}
void DefStaIncComboLineC::OnAccepted() {  // the steps are counted from here
  GetSetoutModel()->SetChainage(MVI_DefStaBase, GetSetoutModel()->GetChainage(MVI_DefSta));
}

// ---- Chainage

DefStaComboLineC::DefStaComboLineC() : RoadComboLineC(IC_Chainage, MVI_DefSta, DT_Ground) {
  SetCaption(Text(P_CW_DEF_STA_TOK));
  SetCtrlState(CS_ReadWrite);
  m_inputObserver.Attach(GetSubject());
}
void DefStaComboLineC::RefreshControl() {
  const ObjectWizardModelC* task = ConfigContainerC::Instance()->GetActiveObjectWizardModel();
  if (QTN_ASSERT(task)) SetChainageRanges(*GetValueInputCtrl(), task->GetSelectedLayerIndex());
  RoadComboLineC::RefreshControl();
}

void DefStaComboLineC::OnCtrlChanged(int event, int) {
  if (event != GUI::CE_EditEnd || GetValueInputCtrl()->IsEditCancelled()) return;
  SetoutModelC* model = GetSetoutModel();
  const auto layer = GetLayer();
  if (!QTN_ASSERT(layer)) return;
  const RCL::DoubleC typed = GetValueInputCtrl()->GetValue();
  if (!typed.IsValid()) {
    for (int item : {MVI_DefSta, MVI_DefStaLast}) model->InitValue(item);
    ConfigContainerC::Instance()->GetActiveSetoutMethod()->RestoreSettingsExitStakePoint();
    layer->UpdateDefinedStation();
    model->Notify(EV_Calculated);
    return;
  }
  RCL::ChainageC chainage = model->GetChainage(MVI_DefSta);
  const auto line = layer->GetChainageStringline();
  if (!line || !SelectScope(*line, typed, chainage) || layer->DefineStation(chainage) != CW_OK) return RefreshControl();
  SetoutMethodI* method = ConfigContainerC::Instance()->GetActiveSetoutMethod();
  method->OnManualHeightChanged();
  method->OnRoadModelChanged(EV_Measured, 0);
}

// ---- Switches

RoadCheckBoxC::RoadCheckBoxC(int item, const StringC& text) : m_item(item) {
  SetText(text);
  QTN_ASSERT(SetModel(ConfigContainerC::Instance()->GetActiveSetoutModel()));
  if (GetModel()) m_modelObserver.Attach(GetModel()->GetSubject());
  m_inputObserver.Attach(GetSubject());
}
void RoadCheckBoxC::RefreshControl() {
  if (const auto* model = dynamic_cast<SetoutModelC*>(GetModel())) SetChecked(model->GetBool(m_item));
}
void RoadCheckBoxC::OnSetoutModelChanged(int item, int) {
  if (item == m_item) RefreshControl();
}
void RoadCheckBoxC::OnCtrlChanged(int event, int) {
  auto* model = dynamic_cast<SetoutModelC*>(GetModel());
  if (event != GUI::CE_Toggled || !model) return;
  model->SetBool(m_item, IsChecked());
  model->Notify(m_item);
  if (m_item == MVI_TogglesSide) WarnOfWrongSide(*model);
  UpdateTarget(m_item);
}
}
