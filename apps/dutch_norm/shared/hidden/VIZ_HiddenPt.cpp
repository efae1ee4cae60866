#include "hidden/VIZ_HiddenPt.h"

#include "VIZ_Factories.h"
#include "app/AppSystemInfo.h"
#include "app/SystemState.h"
#include "base/Rsc.h"
#include "gui/Message.h"
#include "gui/TabbedDialog.h"
#include "gui/ValueText.h"
#include "hidden/VIZ_HiddenPtResult.h"

namespace VIZ {
namespace {
constexpr int DLG_Input = 0, DLG_Camera = 2;
constexpr double MOST_METRES = 1000;
using LineC = GUI::ComboLineCtrlC;

// The user stands on the line that it is about.
void ShowProblem(const StringC& text, GUI::CtrlC& line) {
  GUI::ShowMessage(GUI::MessageDialogC::MT_Error, 0, text);
  line.SetFocus();
}

// The azimuth from the known point to another one.
class AzimuthControllerC : public PointInputControllerC {
 public:
  explicit AzimuthControllerC(HiddenPtModelC* model) : PointInputControllerC(model) {
    auto page = std::make_unique<InputPageC>([this] { ShowKeys(); });
    m_page = page.get();
    m_page->SetTitle(Text(T_VIZ_CHOOSE_AZIMUTH_PT));
    m_point = m_page->AddPoint(Text(P_VIZ_AZIMUT_PT), model->AzimuthPoint);
    m_page->AddChoice(Text(P_VIZ_DIRECTION),
                      {{HiddenPtModelC::D_ToHidden, Text(V_VIZ_TO_HIDDEN_PT)},
                       {HiddenPtModelC::D_FromHidden, Text(V_VIZ_FROM_HIDDEN_PT)}},
                      model->Direction);
    QTN_ASSERT(AddDialog(DLG_Input, std::move(page), true));
  }
  void OnF1Pressed() override {
    if (!TakeInput()) return;
    const StringC problem = m_model->ComputeAzimuth();
    if (problem.IsEmpty())
      Close(GUI::EC_KEY_CONT);
    else
      ShowProblem(problem, *m_point);
  }

 private:
  InputPageC::PointLineC* m_point;
};
}

// ---- lines for points

InputPageC::PointLineC* InputPageC::AddPoint(const StringC& caption, ODM::DbTechnicalPointRefC& point) {
  ODM::DbDatabaseC* job = ABL::GetMeasJob();
  return AddOwnLine(
      caption, std::make_unique<PointLineC>(job),
      [&point](PointLineC& line) { point.IsValid() ? line.SetPointRef(point) : line.SetPointId({}); },
      [&point](PointLineC& line) { point = line.GetPointRef(); });
}
void InputPageC::OnChildFocusGot(int ctrlId) {
  SettingsPageC::OnChildFocusGot(ctrlId);
  m_onFocus();
}

PointInputControllerC::PointInputControllerC(HiddenPtModelC* model) : m_model(model) {
  SetTextApplId(VIZ_APP_ID);
  SetFunctionKey(GUI::FK1, HostText(HOST_Continue), this);
}
void PointInputControllerC::ShowKey(int key, unsigned text, bool shown) {
  if (shown)
    SetFunctionKey(key, HostText(text), this);
  else
    RemoveFunctionKey(key);
}
void PointInputControllerC::ShowKeys() {
  ShowKey(GUI::FK5, HOST_Measure, dynamic_cast<InputPageC::PointLineC*>(m_page->GetFocused()));
  RefreshFunctionKeys();
}
bool PointInputControllerC::TakeInput() {
  if (!m_page->ConfirmInput()) {  // the line that lacks something may stand behind the camera
    if (auto* tabs = dynamic_cast<GUI::TabbedDialogC*>(GetDialog(DLG_Input))) tabs->SetActivePage(0);
    return false;
  }
  m_page->UpdateData();
  return true;
}

void PointInputControllerC::OnF5Pressed() {
  m_measured = dynamic_cast<InputPageC::PointLineC*>(m_page->GetFocused());
  ControllerFactoryI* factory = ControllerFactoryContainerC::Instance()->GetActiveFactory();
  if (m_measured && factory)
    QTN_ASSERT(Run(CTL_Survey, [&] { return factory->CreateSurveyController(m_model->GetCommonModel(), true); }));
}
void PointInputControllerC::OnActiveControllerClosed(int id, int result) {
  if (id == CTL_Survey && result == GUI::EC_KEY_CONT) {
    const auto point = dynamic_cast<ABL::SurveyModelC&>(*GetController(id)->GetModel()).GetStoredPoint();
    m_measured->SetPointRef(point);
  }
  ControllerC::OnActiveControllerClosed(id, result);
  RemoveController(id);
}

// ---- the hidden point

HiddenPtCtrlC::HiddenPtCtrlC(BaseSurveyModelC* common)
    : PointInputControllerC(new HiddenPtModelC(common)), m_meter(*common->GetConfigModel()) {
  AddActivateListener(std::make_unique<ABL::LockActiveMeasSysC>());
  auto tabs = std::make_unique<GUI::TabbedDialogC>();
  tabs->SetTitle(Text(T_VIZ_HIDDENPT_MEASURE));
  m_page = tabs->AddPage(std::make_unique<InputPageC>([this] { ShowKeys(); }), Text(T_VIZ_HIDDENPT_MEASURE));
  AddLines();
  auto camera = std::make_unique<ABL::RangeletCameraDlgC>(DLG_Camera);
  if (m_meter.IsUsed() && camera->IsAvailable()) tabs->AddPage(std::move(camera), HostText(HOST_Camera));
  QTN_ASSERT(AddDialog(DLG_Input, std::move(tabs), true));
  SetFunctionKey(GUI::SHFK2, Text(TT_VIZ_HIDDEN_POINT), this);  // SHIFT F1 has those of the app
  m_onMeter.Attach(m_meter.GetSubject());
}

void HiddenPtCtrlC::AddLines() {
  HiddenPtModelC& model = *m_model;
  m_method = m_page->AddChoice(Text(P_VIZ_HIDDENPT_METHOD),
                               {{HP_Bearing, Text(V_VIZ_BEARING_DIST)},
                                {HP_TwoDistances, Text(V_VIZ_DOUBLE_DIST)},
                                {HP_BackBearing, Text(V_VIZ_BACKBEARING_DIST)}},
                               model.Method);
  m_point = m_page->AddPoint(Text(P_VIZ_POINT), model.Point);
  m_azimuth = m_page->AddNumber(LineC::IC_Azimuth, HostText(HOST_Azimuth), 0, 2 * ZETA::PI, model.Azimuth);
  m_distance = m_page->AddLength(Text(P_VIZ_HP_LEVEL_DISTANCE), 0, MOST_METRES, model.Distance);
  m_pointB = m_page->AddPoint(Text(P_VIZ_POINT_B), model.PointB);
  m_distanceB = m_page->AddLength(Text(P_VIZ_HP_LEVEL_DISTANCE_B), 0, MOST_METRES, model.DistanceB);
  GUI::BaseCtrlC* const location = m_page->AddChoice(
      Text(P_VIZ_LOCATION),
      {{HiddenPtModelC::L_Right, Text(V_VIZ_RIGHT_LINE_AB)}, {HiddenPtModelC::L_Left, Text(V_VIZ_LEFT_LINE_AB)}},
      model.Location);
  const auto usesTwo = [this] { return m_method->GetComboBoxInputCtrl()->GetSelectedId() == HP_TwoDistances; };
  m_page->ShowWhile(m_azimuth, [usesTwo] { return !usesTwo(); });
  for (GUI::BaseCtrlC* line :
       {static_cast<GUI::BaseCtrlC*>(m_pointB), static_cast<GUI::BaseCtrlC*>(m_distanceB), location})
    m_page->ShowWhile(line, usesTwo);
  m_onMethod.Attach(m_method->GetSubject());
  ShowMethod(model.Method);
}

void HiddenPtCtrlC::OnMethod(int event, int) {
  if (event != GUI::CE_SelectionChanged) return;
  ShowMethod(m_method->GetComboBoxInputCtrl()->GetSelectedId());
  FollowAzimuth();
}
void HiddenPtCtrlC::FollowAzimuth() {
  m_page->UpdateData();
  const double former = m_model->Azimuth;
  m_model->FollowAzimuth();
  if (m_model->Azimuth != former) m_azimuth->GetValueInputCtrl()->SetValue(m_model->Azimuth);
}
void HiddenPtCtrlC::ShowMethod(int method) {
  m_point->SetCaption(Text(method == HP_TwoDistances ? P_VIZ_POINT_A : P_VIZ_POINT));
}

bool HiddenPtCtrlC::IsOnAzimuth() const { return m_azimuth && m_page->GetFocused() == m_azimuth; }
bool HiddenPtCtrlC::IsOnDistance() const {
  const GUI::CtrlC* line = m_page->GetFocused();
  return line && (line == m_distance || line == m_distanceB);
}
void HiddenPtCtrlC::ShowKeys() {
  ShowKey(GUI::FK2, HOST_Distance, IsOnDistance() && m_meter.IsUsed());
  if (IsOnAzimuth() && m_model->GetConfig().UsesCompass && m_compass.IsAvailable())
    SetFunctionKey(GUI::FK2, Text(K_VIZ_COMPASS), this);
  ShowKey(GUI::FK4, HOST_Azimuth, IsOnAzimuth());
  PointInputControllerC::ShowKeys();
}

void HiddenPtCtrlC::OnControllerActivated() {
  PointInputControllerC::OnControllerActivated();
  if (m_meter.IsUsed()) m_meter.Enable(true);
}
void HiddenPtCtrlC::OnControllerClosed(int result) {
  if (m_meter.IsPresent()) m_meter.Enable(false);
  PointInputControllerC::OnControllerClosed(result);
}

void HiddenPtCtrlC::OnShown() {
  FollowAzimuth();
  ShowKeys();  // the settings may have switched meter or compass on
}

void HiddenPtCtrlC::OnF1Pressed() {
  if (!TakeInput()) return;
  ODM::DbTechnicalPointRefC* culprit = nullptr;
  const StringC problem = m_model->ComputePoint(&culprit);
  if (problem.IsEmpty())
    QTN_ASSERT(Run(CTL_Result, [this] { return std::make_unique<HiddenPtResultControllerC>(m_model.p); }));
  else
    ShowProblem(problem, culprit == &m_model->PointB ? *m_pointB : *m_point);
}

void HiddenPtCtrlC::OnF2Pressed() {
  if (IsOnAzimuth()) TakeHeading();
  if (!IsOnDistance()) return;
  m_measuredLine = static_cast<LineC*>(m_page->GetFocused());
  m_meter.Init();
  m_meter.Enable(true);  // the user may have ticked it on this page
  RSC::PlayNamedSound("MEAS_DIST_START");
  if (!m_meter.PerformMeasurement()) OnMeter(-1, 0);
  TakeHeading();
}
void HiddenPtCtrlC::TakeHeading() {
  double azimuth = 0, sigma = 0;
  const bool isWanted = m_method->GetComboBoxInputCtrl()->GetSelectedId() != HP_TwoDistances;
  if (isWanted && m_model->GetConfig().UsesCompass && m_compass.IsAvailable() && m_compass.GetHeading(azimuth, sigma))
    m_azimuth->GetValueInputCtrl()->SetValue(azimuth);
}
void HiddenPtCtrlC::OnMeter(int error, int) {
  bool isLevel = true;
  const double distance = error ? NAN : m_meter.GetDistance(isLevel);
  if (!std::isfinite(distance)) {
    GUI::ShowMessage(GUI::MessageDialogC::MT_Error, 0, VIZ_APP_ID, M_VIZ_INTERNAL_RANGELET_ERROR,
                     GUI::MessageDialogC::MBR_Ok, -1, error);
    return;
  }
  RSC::PlayNamedSound("MEAS_DIST_END");  // he looks at the wall
  GUI::ShowInfo(Text(I_VIZ_METER_DONE, GUI::Value2String(distance, LineC::IC_Distance, true)));
  if (m_measuredLine) m_measuredLine->GetValueInputCtrl()->SetValue(distance);
  if (!isLevel) GUI::ShowMessage(GUI::MessageDialogC::MT_Warning, 0, HostText(HOST_SlopeDistanceUsed));
}

void HiddenPtCtrlC::OnF4Pressed() {
  m_page->UpdateData();
  QTN_ASSERT(Run(CTL_Azimuth, [this] { return std::make_unique<AzimuthControllerC>(m_model.p); }));
}
void HiddenPtCtrlC::OnSHF2Pressed() {
  m_page->UpdateData();
  m_formerSetting = m_model->GetConfig().HiddenPtMethod;
  QTN_ASSERT(Run(CTL_Settings, [this] {
    ConfigModelC& config = m_model->GetConfig();
    return std::make_unique<SettingsPageControllerC>(&config, Text(T_VIZ_CONFIGURATION), CreateHiddenPtPage(config));
  }));
}

void HiddenPtCtrlC::OnActiveControllerClosed(int id, int result) {
  PointInputControllerC::OnActiveControllerClosed(id, result);
  if (id == CTL_Result) m_azimuth->GetValueInputCtrl()->SetValue(m_model->Azimuth);  // it may have followed its points
  if (result != GUI::EC_KEY_CONT) return;
  if (id == CTL_Result) Close(result);
  const HiddenPtMethodT setting = m_model->GetConfig().HiddenPtMethod;
  if (id == CTL_Settings && setting != m_formerSetting) m_model->Method = setting;
  if (id == CTL_Settings || id == CTL_Azimuth) {
    m_model->FollowAzimuth();
    m_page->RefreshControls();
    ShowMethod(m_model->Method);
  }
}
}
