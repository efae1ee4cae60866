#include "AMB_AimBearing.h"

#include "AMB_Texts.h"
#include "app/Helpers.h"
#include "app/HostNumbers.h"
#include "app/Registry.h"
#include "brannlib/survey/map/ABLEx_GsvTool.h"
#include "gui/Message.h"
#include "gui/TabbedDialog.h"

namespace AMB {
namespace {
enum ControllerIdT { CTL_MeasTps = 2, CTL_MeasGps = 3 };
constexpr int MSG_NoAzimuth = 999;
}

InfoPageC::InfoPageC(AppModelC* model)
    : m_model(model),
      m_point(AddCtrl(std::make_unique<ABL::DataManagementPointCtrlC>(model->GetMeasJobHelper().GetDatabase()))),
      m_azimuth(AddCtrl(std::make_unique<GUI::ComboLineCtrlC>(GUI::ComboLineCtrlC::IC_Azimuth))) {
  m_point->SetId(AppModelC::MI_PointId);
  m_point->SetCaption(HostText(HOST_PointId));
  m_azimuth->SetId(AppModelC::MI_Azimuth);
  m_azimuth->SetCaption(HostText(HOST_Azimuth));
  auto* info = AddCtrl(std::make_unique<GUI::TextCtrlC>());
  info->SetId(5);
  info->SetText(Text(L_AMB_AIM_BEARING_INFO, HostText(HOST_Store)));
}

void InfoPageC::RefreshControls() {
  StandardDialogC::RefreshControls();
  m_point->SetPointRef(m_model->GetTargetPoint());
  if (const double azimuth = m_model->GetAzimuth(); azimuth >= 0)
    m_azimuth->GetValueInputCtrl()->SetValue(azimuth);
  else
    m_azimuth->GetValueInputCtrl()->SetEmpty();
}

AimBearingCtrlC::AimBearingCtrlC(AppModelC* model) : m_model(*model), m_selector(this, CTL_MeasGps, CTL_MeasTps) {
  QTN_ASSERT(SetModel(model));
  SetTitle(Text(T_AMB_AIM_BEARING));
  m_page = GetTabbedDialog()->AddPage(std::make_unique<InfoPageC>(model), L"Info");
  auto map = std::make_unique<GSV::GeospatialViewCtrlC>();
  QTN_ASSERT(ABLEx::SetUpSurveyMap(*map, {.Job = model->GetMeasJobHelper().GetDatabase()}));
  map->GetSelection()->SetMultiSelectionMode(true);
  m_canvas.SetGsvCtrl(map.get());
  m_mapBinding.SetOption(1);
  m_mapBinding.AttachGsv(map.get());
  m_mapBinding.AddCtrl(&m_page->GetPointLine(), {});
  GetTabbedDialog()->SetMapCtrl(std::move(map));
}

AimBearingCtrlC::~AimBearingCtrlC() = default;

void AimBearingCtrlC::OnInitController() {
  m_modelEvents.Attach(m_model.GetItemSubject(AppModelC::MI_Azimuth));
  m_model.PreselectPoint();
  const auto proposed = m_model.GetTargetPoint();  // of its id the best position counts
  m_page->GetPointLine().SetPointId(proposed.IsValid() ? proposed->GetPointId() : StringC());
  m_model.SetTargetPoint(m_page->GetPointLine().GetPointRef());
  m_page->RefreshControls();
  m_ctrlEvents.Attach(m_page->GetPointLine().GetSubject());
  m_ctrlEvents.Attach(m_page->GetAzimuthLine().GetSubject());
  SetFunctionKeys();
  TabbedControllerC::OnInitController();
}

// Another app may have measured the point anew.
void AimBearingCtrlC::OnReturned() {
  TabbedControllerC::OnReturned();
  m_model.MoveTargetPoint(m_page->GetPointLine().GetPointRef());
  m_page->RefreshControls();
  DrawDirection();
}

void AimBearingCtrlC::SetFunctionKeys() {
  SetFunctionKey(GUI::FK1, HostText(HOST_Store), this);
  SetFunctionKey(GUI::FK5, Text(K_AMB_ORIENTATION_PT), this);
  if (m_model.GetAzimuth() >= 0)
    SetFunctionKey(GUI::SHFK4, HostText(HOST_Delete), this);
  else
    RemoveFunctionKey(GUI::SHFK4);
}

void AimBearingCtrlC::OnCtrlEvent(int event, int id) {
  if (id == AppModelC::MI_PointId && event == GUI::CE_SelectionChanged) {
    m_model.SetTargetPoint(m_page->GetPointLine().GetPointRef());
    m_page->RefreshControls();
    SetFunctionKeys();
  } else if (id == AppModelC::MI_Azimuth && event == GUI::CE_EditEnd) {
    auto& line = m_page->GetAzimuthLine();
    const double azimuth = line.IsEmpty() ? -1 : line.GetValueInputCtrl()->GetValue();
    if (azimuth == m_model.GetAzimuth()) return;  // only looked at
    m_model.ReleaseAuxPoint();                    // the typed azimuth does not come from it
    if (line.IsEmpty())
      m_model.SetItemEmpty(AppModelC::MI_Azimuth);
    else
      m_model.SetItemVal(AppModelC::MI_Azimuth, azimuth);
    SetFunctionKeys();
  }
}

void AimBearingCtrlC::DrawDirection() { m_canvas.DrawDirection(m_model.GetPoint(), m_model.GetAzimuth()); }

bool AimBearingCtrlC::HasTarget() {
  if (m_model.GetTargetPoint().IsValid()) return true;
  GetTabbedDialog()->SetActivePage(0);
  m_page->GetPointLine().SetFocus();
  GUI::ShowHostMessage(MESSAGE_NoSuchPoint);
  return false;
}

void AimBearingCtrlC::OnF1Pressed() {
  if (!HasTarget()) return;
  if (m_model.GetAzimuth() < 0) {
    GUI::ShowMessage(GUI::MessageDialogC::MT_Error, MSG_NoAzimuth, Text(M_AMB_ENTRY_AZ));
    return;
  }
  if (!m_model.StoreResult()) return;
  m_model.ReleaseAuxPoint();
  GUI::ShowInfo(Text(I_AMB_RESULTS_STORED));
  if (m_model.GetConfig().Autoclose) Close(GUI::EC_KEY_CONT);
}

void AimBearingCtrlC::OnF5Pressed() {
  if (!HasTarget()) return;
  m_model.BeginAuxPoint();
  m_azimuthBefore = m_model.GetAzimuth();
  RunMeasController(m_selector.GetGnssTpsCtrl(CTL_MeasTps));
}

void AimBearingCtrlC::OnSHF4Pressed() {
  if (!HasTarget() || !GUI::Ask(0, Text(M_AMB_DELETE_AIM_BEARING))) return;
  if (!m_model.DeleteResult()) return;
  m_model.ReleaseAuxPoint();
  m_model.SetItemEmpty(AppModelC::MI_Azimuth);
  m_page->RefreshControls();
  SetFunctionKeys();
}

void AimBearingCtrlC::RunMeasController(int id) {
  if (!GetController(id)) {
    auto survey = ABL::ControllerFactoryContainerC::Instance()->Create(id == CTL_MeasGps ? ABL::CTL_MEASURE_GNSS_POINT
                                                                                         : ABL::CTL_MEASURE_TPS_POINT);
    if (!QTN_ASSERT(survey)) return;
    survey->AddActivateListener(std::make_unique<SurveyModC>(survey.get(), &m_model));
    survey->SetTitle(Text(T_AMB_MEAS_ORIENT_POINT));
    AddController(id, std::move(survey));
  }
  QTN_ASSERT(SetActiveController(id, IsActive()));
}

void AimBearingCtrlC::OnActiveControllerClosed(int id, int result) {
  if (id != CTL_MeasTps && id != CTL_MeasGps) return TabbedControllerC::OnActiveControllerClosed(id, result);
  if (result == GUI::EC_KEY_QUIT) {
    Close(GUI::EC_KEY_QUIT);
    return;
  }
  const bool otherSystem = m_selector.IsMeasSysChange(id, result);
  const auto* survey = dynamic_cast<ABL::SurveyModelC*>(GetController(id)->GetModel());
  const auto point =
      survey && !otherSystem && result == GUI::EC_KEY_CONT ? survey->GetStoredPoint() : ODM::DbTechnicalPointRefC();
  if (point.IsValid()) {
    m_model.SetAuxPoint(point);
  } else if (m_azimuthBefore >= 0) {
    m_model.SetItemVal(AppModelC::MI_Azimuth, m_azimuthBefore);
  } else {
    m_model.SetItemEmpty(AppModelC::MI_Azimuth);
  }
  RemoveController(id);
  if (otherSystem) return RunMeasController(m_selector.GetCtrlMeasSysNew());
  m_page->RefreshControls();
  SetFunctionKeys();
  TabbedControllerC::OnActiveControllerClosed(id, result);
}

void AimBearingCtrlC::OnControllerClosed(int result) {
  TabbedControllerC::OnControllerClosed(result);
  m_model.ReleaseAuxPoint();
}
}
