#include "brannlib/survey/instrument/TBLEx_InstrumentHeight.h"

#include "base/Cpi.h"
#include "base/HostTexts.h"
#include "gui/AppMgnt.h"
#include "gui/Message.h"
#include "gui/StandardDialog.h"
#include "gui/ValueText.h"

namespace TBLEx {
namespace {
using ModelT = MeasurePlumbmetryModel;
constexpr int LIGHT_INIT_VALUE = 4, LIGHT_MAX = 5;

void TellFailure(int error) {
  static const std::map<int, int> messages{{252, 291}, {253, 290}, {255, 292}, {256, 293}, {257, 294}, {258, 295}};
  const auto known = messages.find(error);
  GUI::ShowHostMessage(known == messages.end() ? 296 : known->second);
}

// False: the user has read why there is none.
bool ReadHeight(const ATH::PlumbmetryMsgT& answer, double& height) {
  if (answer.GetErrorCode() == 0 && answer.GetHeight(height) == CPI::RC_OK) return true;
  TellFailure(answer.GetErrorCode());
  return false;
}
}

// ---- the line

InstrumentHeightCtrl::InstrumentHeightCtrl(GUI::FunctionKeyEventI* dialog, int key, bool atOnce)
    : ComboLineCtrlC(IC_Distance), m_dialog(dialog), m_key(key), m_atOnce(atOnce) {
  SetCaption(HostText(HOST_InstrumentHeight));
  QTN_ASSERT(GetDistanceInputCtrl()->SetRangeStd(-100, 100));
}

void InstrumentHeightCtrl::OnFocusGot() {
  ComboLineCtrlC::OnFocusGot();
  TPI::InstrumentInfoC instrument;
  if (m_hasKey || !m_dialog || !instrument.Get() || !(instrument.GetCapabilities() & TPI::CAP_OwnHeight)) return;
  m_hasKey = true;
  m_lent.reset();
  if (m_dialog->HasFunctionKey(m_key)) m_lent = m_dialog->GetFunctionKey(m_key);
  m_dialog->SetFunctionKey(m_key, HostText(HOST_Automatic), this);
  m_dialog->RefreshFunctionKeys();
}

void InstrumentHeightCtrl::OnFocusLost() {
  ComboLineCtrlC::OnFocusLost();
  if (!std::exchange(m_hasKey, false)) return;
  m_lent ? m_dialog->SetFunctionKey(m_key, *m_lent) : m_dialog->RemoveFunctionKey(m_key);
  m_dialog->RefreshFunctionKeys();
}

void InstrumentHeightCtrl::OnF1Pressed() { Measure(); }
void InstrumentHeightCtrl::OnF2Pressed() { Measure(); }
void InstrumentHeightCtrl::OnF3Pressed() { Measure(); }
void InstrumentHeightCtrl::OnF4Pressed() { Measure(); }
void InstrumentHeightCtrl::OnF5Pressed() { Measure(); }
void InstrumentHeightCtrl::OnF6Pressed() { Measure(); }

void InstrumentHeightCtrl::Measure() {
  if (m_atOnce) {
    if (!m_instrument) m_instrument = std::make_unique<TBL::MeasurePlumbmetryC>();
    m_onMeasured.Attach(m_instrument->GetSubject());
    m_instrument->SetPlummetIntensity(100);
    if (m_instrument->StartPlumbmetryMeasurement() != CPI::RC_OK) TellFailure(0);
    return;
  }
  auto page = std::make_unique<MeasurePlumbmetryController>();
  m_onHeight.Detach();
  m_onHeight.Attach(page->GetResultSubject());
  auto app = std::make_unique<GUI::SingleControllerAppC>();
  if (QTN_ASSERT(app->SetController(std::move(page)))) GUI::AppMgntC::Instance()->SetActiveApp(std::move(app));
}

void InstrumentHeightCtrl::OnMeasured(int, int, const BSS::TSK::MsgPtr& message) {
  const auto* answer = dynamic_cast<const ATH::PlumbmetryMsgT*>(message.get());
  double height = 0;
  GetDistanceInputCtrl()->SetEmpty();  // the former one may be that of another tripod
  if (!answer || !ReadHeight(*answer, height)) return;
  TakeHeight(height);
  GUI::ShowInfo(HostText(HOST_InstrumentHeight) + L": " + GUI::Value2String(height, IC_Distance, true));
}

void InstrumentHeightCtrl::OnHeightMessage(int, int, std::shared_ptr<BSS::TSK::MsgObjectI> message) {
  if (const auto* result = dynamic_cast<const MeasurePlumbmetryMsg*>(message.get())) TakeHeight(result->Height);
}

void InstrumentHeightCtrl::TakeHeight(double height) {
  GetDistanceInputCtrl()->SetValueStd(height);
  NotifyUser(GUI::CE_EditEnd);
}

// ---- the measuring page

MeasurePlumbmetryModel::MeasurePlumbmetryModel() {
  AddItem(MI_PlummetIntensity, VT_Long);
  for (const int item : {MI_HeightMeasured, MI_Offset, MI_Height}) AddItem(item, VT_Real);
  SetItemVal(MI_PlummetIntensity, LIGHT_INIT_VALUE);
  SetItemVal(MI_Offset, 0.0);
}

MeasurePlumbmetryController::MeasurePlumbmetryController() { QTN_ASSERT(SetModel(new MeasurePlumbmetryModel)); }
OBS::SubjectC& MeasurePlumbmetryController::GetResultSubject() { return m_result; }
GUI::GModelC& MeasurePlumbmetryController::GetItems() const { return dynamic_cast<GUI::GModelC&>(*GetModel()); }

void MeasurePlumbmetryController::OnInitController() {
  m_onMeasured.Attach(m_instrument.GetSubject());
  m_instrument.SetPlummetIntensity(LIGHT_INIT_VALUE * 100 / LIGHT_MAX);  // without the instrument F2 says why not
  auto page = std::make_unique<GUI::StandardDialogC>();
  page->SetTitle(HostText(HOST_InstrumentHeight));
  const auto add = [&page](int item, unsigned caption, int kind) {
    auto line = std::make_unique<GUI::ComboLineCtrlC>(kind);
    line->SetId(item);
    line->SetCaption(HostText(caption));
    return page->AddCtrl(std::move(line));
  };
  using LineT = GUI::ComboLineCtrlC;
  add(ModelT::MI_PlummetIntensity, HOST_PlummetBrightness, LineT::IC_Slider)
      ->GetSliderInputCtrl()
      ->SetUp(LIGHT_INIT_VALUE, 0, LIGHT_MAX);
  GUI::AddOutput(*page, LineT::IC_Distance, HostText(HOST_MeasuredHeight))->SetId(ModelT::MI_HeightMeasured);
  LineT* offset = add(ModelT::MI_Offset, HOST_Offset, LineT::IC_Distance);
  GUI::AddOutput(*page, LineT::IC_Distance, HostText(HOST_InstrumentHeight))->SetId(ModelT::MI_Height);
  QTN_ASSERT(offset->GetDistanceInputCtrl()->SetRangeStd(-999.999, 999.999));
  page->Group(ModelT::MI_HeightMeasured, ModelT::MI_Height);
  for (const unsigned text : {HOST_PlummetHint, HOST_OffsetHint})
    page->AddCtrl(std::make_unique<GUI::TextCtrlC>())->SetText(HostText(text));
  AddUserEventHandler(std::make_unique<GUI::UserEventHandlerC>());
  SetFunctionKey(GUI::FK2, HostText(HOST_Measure), this);
  SetFunctionKey(GUI::FK1, {}, nullptr, false);  // nothing to take over yet
  if (QTN_ASSERT(AddDialog(1, std::move(page)))) SetActiveDialog(1, IsActive());
  GControllerC::OnInitController();
}

void MeasurePlumbmetryController::OnUserEvent(int event, int ctrlId) {
  GControllerC::OnUserEvent(event, ctrlId);
  int intensity = 0;
  if (ctrlId == ModelT::MI_PlummetIntensity && GetItems().GetItemVal(ctrlId, intensity))
    m_instrument.SetPlummetIntensity(intensity * 100 / LIGHT_MAX);
  if (ctrlId == ModelT::MI_Offset && event == GUI::CE_EditEnd) UpdateHeight();
}

void MeasurePlumbmetryController::UpdateHeight() {
  double measured = 0, offset = 0;
  if (!GetItems().GetItemVal(ModelT::MI_HeightMeasured, measured)) return;
  GetItems().GetItemVal(ModelT::MI_Offset, offset);
  QTN_ASSERT(GetItems().SetItemVal(ModelT::MI_Height, measured + offset));
}

void MeasurePlumbmetryController::OnMeasured(int, int, const BSS::TSK::MsgPtr& message) {
  const auto* answer = dynamic_cast<const ATH::PlumbmetryMsgT*>(message.get());
  if (!answer) return;
  double height = 0;
  const bool isMeasured = answer->GetErrorCode() == 0 && answer->GetHeight(height) == CPI::RC_OK;
  if (isMeasured) {
    GetItems().SetItemVal(ModelT::MI_HeightMeasured, height);
    UpdateHeight();
    SetFunctionKey(GUI::FK1, HostText(HOST_Ok), this);
  } else {
    GetItems().SetItemEmpty(ModelT::MI_HeightMeasured);
    GetItems().SetItemEmpty(ModelT::MI_Height);
    SetFunctionKey(GUI::FK1, {}, nullptr, false);
  }
  RefreshFunctionKeys();
  if (!isMeasured) TellFailure(answer->GetErrorCode());
}

void MeasurePlumbmetryController::OnF2Pressed() {
  if (m_instrument.StartPlumbmetryMeasurement() != CPI::RC_OK) TellFailure(0);
}

void MeasurePlumbmetryController::OnF1Pressed() {
  double height = 0;
  if (!GetItems().GetItemVal(ModelT::MI_Height, height)) return;
  m_onMeasured.Detach();
  m_result.Notify(0, 0, BSS::TSK::MakeMsg<MeasurePlumbmetryMsg>(height));
  Close(GUI::EC_KEY_CONT);
}
}
