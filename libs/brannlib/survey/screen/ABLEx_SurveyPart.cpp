#include "base/HostTexts.h"
#include "brannlib/survey/screen/ABLEx_SurveyController.h"
#include "brannlib/survey/screen/ABLEx_ToolsMenu.h"
#include "gui/Message.h"

namespace ABLEx {
namespace {
enum ToolT { TOOL_PointIdMode = 1, TOOL_TwoFaceStore, TOOL_TwoFaceDist, TOOL_ResetBacksight, TOOL_CheckBacksight };
constexpr int CTL_MeasStart = 1, KIND_MeasuredByTps = 80;
}

SurveyPartC::SurveyPartC(SurveyControllerC& screen) : m_screen(screen) { screen.m_part = this; }
SurveyPartC::~SurveyPartC() { m_screen.m_part = nullptr; }
void SurveyPartC::RefreshTool(ToolsMenuControllerC& menu, int id) { m_screen.RefreshTool(menu, id); }
const SurveySetupT& SurveyPartC::GetSetup() const { return m_screen.m_setup; }

bool SurveyPartC::Store() {
  StoreStepsT steps = m_screen.GetStoreSteps();
  const bool outer = std::exchange(m_screen.m_isStoring, true);
  const bool isStored = StoreWith(steps);
  m_screen.m_isStoring = outer;
  return isStored;
}

void SurveyPartC::ShowAverage() {
  const int id = GetSetup().AverageId;
  if (QTN_ASSERT(m_screen.AddController(id, CreateAverage()))) QTN_ASSERT(m_screen.SetActiveController(id, true));
}

void SurveyPartC::CloseAfterOnePoint() {
  const bool isAsked = m_screen.GetSurveyModel()->GetOptions() & ABL::SO_OnePoint;
  if (isAsked && GetResults().IsStored() && !m_screen.GetActiveController()) m_screen.Close(GUI::EC_KEY_CONT);
}

// The measuring base has put its key for the other instrument on SHIFT+F2 when there is one to change to.
void SurveyPartC::LayOwnKeys(bool ready) {
  if (!m_screen.HasFunctionKey(GUI::SHFK2) && m_screen.GetMapCtrl())
    m_screen.SetFunctionKey(GUI::SHFK2, HostText(HOST_View), &m_screen);
  if (ready && !GetSetup().Tools.empty())
    m_screen.SetFunctionKey(GUI::SHFK6, HostText(HOST_Tools), &m_screen);
  else
    m_screen.RemoveFunctionKey(GUI::SHFK6);
  if (!IsUnderWay())
    for (const auto& choose : std::exchange(m_screen.m_choices, {})) choose();
  m_screen.RefreshScreen();
}

// It was for the target before.
void SurveyPartC::DropQuickCode() {
  if (!m_screen.ShowsQuickCode()) m_screen.GetSurveyModel()->SetQuickCode({});
}

// ---- total station

TpsPartC::TpsPartC(SurveyControllerC& screen, TBL::MeasurementC& measurement)
    : SurveyPartC(screen), m_measurement(measurement), m_keys(measurement, screen, GetSetup().TpsKeys) {
  if (!measurement.GetSurveyModel()) measurement.SetSurveyModel(new TBL::SurveyModelC);
  QTN_ASSERT(screen.AddGuardController(CTL_MeasStart, measurement.CreateMeasStartController(GetSetup().StartFlags)));
}

bool TpsPartC::MeasurePoint() {
  const bool isReady = m_measurement.GetMeasState() == TBL::SS_Ready;  // else it is stored at once
  const bool isStarted = m_measurement.TBL::MeasurementC::ExecuteAll();
  if (isReady && isStarted) LayOwnKeys(true);
  return isStarted;
}

void TpsPartC::Layout(TBL::SurveyStateT state) {
  m_measurement.TBL::MeasurementC::UpdateDisplay(state);
  m_screen.RemoveFunctionKey(GUI::SHFK5);
  m_keys.Layout(state);
  LayOwnKeys(state == TBL::SS_Ready);
}

bool TpsPartC::StoreWith(StoreStepsT& steps) { return TBLEx::StorePoint(m_measurement, steps); }
void TpsPartC::Activate() { m_measurement.ActivateMeasurement(); }
void TpsPartC::Deactivate(int result) { m_measurement.DeactivateMeasurement(result); }
void TpsPartC::Press(int key) {
  const bool isNew = key != GUI::FK3 && m_measurement.GetMeasState() == TBL::SS_Ready;
  if (isNew) DropQuickCode();
  if (key == GUI::FK1) m_keys.PressF1();
  if (key == GUI::FK2) m_keys.PressF2();
  if (key == GUI::FK3) m_keys.PressF3();
}
void TpsPartC::MeasureOrStore() { m_keys.MeasureOrStore(); }
bool TpsPartC::OnDialogClosed(int id, int result) { return m_keys.OnDialogClosed(id, result); }
bool TpsPartC::StopOnBack() { return m_keys.StopOnBack(); }
bool TpsPartC::MayQuit() { return true; }
ABL::MeasResultsC& TpsPartC::GetResults() { return *m_measurement.GetMeasResults(); }
ODM::DbApplicationRefC TpsPartC::CreateRecord() {
  const SurveySetupT& setup = GetSetup();
  return m_measurement.CreateApplication(setup.RecordName, ODM::DbApplicationC::AK_TPS, setup.AppId,
                                         int(setup.Version));
}
std::unique_ptr<GUI::ControllerC> TpsPartC::CreateAverage() {
  return m_measurement.CreatePntAverageController(nullptr);
}

GUI::ControllerC* TpsPartC::ShowTools(GUI::ControllerC* open) {
  auto* menu = dynamic_cast<TBLEx::SurveyToolsController*>(open);
  if (!menu)
    menu = m_screen.AddController(GetSetup().ToolsId, std::make_unique<TBLEx::SurveyToolsController>(GetSetup().AppId));
  if (!QTN_ASSERT(menu)) return nullptr;
  for (const int tool : GetSetup().Tools) {
    if (tool == TOOL_PointIdMode) menu->RefreshTogglePointIdItem(m_measurement.GetIdGenerator());
    if (tool == TOOL_TwoFaceStore) menu->RefreshTwoFaceStoreItem(&m_measurement);
    if (tool == TOOL_TwoFaceDist) menu->RefreshTwoFaceDistItem(&m_measurement);
    if (tool == TOOL_ResetBacksight) menu->RefreshResetBacksightPointItem();
    if (tool == TOOL_CheckBacksight) menu->RefreshCheckBacksightPointItem();
    if (tool > TOOL_CheckBacksight) RefreshTool(*menu, tool);
  }
  return menu;
}

// ---- receiver

GpsPartC::GpsPartC(SurveyControllerC& screen, GBL::MeasurementC& measurement)
    : SurveyPartC(screen), m_measurement(measurement), m_keys(measurement, screen, GetSetup().GnssKeys) {
  if (!measurement.GetSurveyModel()) measurement.SetSurveyModel(new GBL::SurveyModelC);
  QTN_ASSERT(screen.AddGuardController(CTL_MeasStart, measurement.CreateMeasStartController(GBL::MSF_Null)));
}

void GpsPartC::Layout(GBL::SurveyStateT state) {
  m_measurement.GBL::MeasurementC::UpdateDisplay(state);
  m_screen.RemoveFunctionKey(GUI::SHFK5);
  m_keys.Layout(state);
  LayOwnKeys(state == GBL::SS_Ready);
}

bool GpsPartC::StoreWith(StoreStepsT& steps) {
  if (steps.ResultKind == KIND_MeasuredByTps) steps.ResultKind = 0;
  if (!GBLEx::StorePoint(m_measurement, steps)) return false;
  CloseAfterOnePoint();
  return true;
}
void GpsPartC::Activate() {
  m_measurement.ActivateMeasurement();
  if (CVT::GetActiveDefinition()->IsEmpty()) GUI::ShowInfo(GUI::GetHostMessage(MESSAGE_NoCoordinateSystem, 0));
}
void GpsPartC::Deactivate(int result) {
  m_measurement.DeactivateMeasurement(result);
  m_measurement.GetSurveyModel()->EndSurvey();
}
void GpsPartC::Press(int key) {
  if (key == GUI::FK1 && m_measurement.GetMeasState() == GBL::SS_Ready) DropQuickCode();
  if (key == GUI::FK1) m_keys.PressF1();
  if (key == GUI::SHFK3) m_keys.PressSHF3();
  if (key == GUI::SHFK5) m_keys.PressSHF5();
}
void GpsPartC::MeasureOrStore() { m_keys.MeasureOrStore(); }
bool GpsPartC::OnDialogClosed(int, int) { return false; }
bool GpsPartC::StopOnBack() { return m_keys.StopOnBack(); }
bool GpsPartC::MayQuit() {
  if (!GetSetup().GnssKeys.AskOnBack) return true;
  const auto* front = m_screen.GetActiveController();  // a mean that is out of limits shows first
  return m_measurement.HandleEndSurvey() && m_screen.GetActiveController() == front;
}
ABL::MeasResultsC& GpsPartC::GetResults() { return *m_measurement.GetMeasResults(); }
ODM::DbApplicationRefC GpsPartC::CreateRecord() {
  const SurveySetupT& setup = GetSetup();
  return m_measurement.CreateApplication(setup.RecordName, ODM::DbApplicationC::AK_GPS, setup.AppId,
                                         int(setup.Version));
}
std::unique_ptr<GUI::ControllerC> GpsPartC::CreateAverage() {
  return m_measurement.CreatePntAverageController(nullptr);
}

GUI::ControllerC* GpsPartC::ShowTools(GUI::ControllerC* open) {
  auto* menu = dynamic_cast<GBLEx::SurveyToolsController*>(open);
  if (!menu)
    menu = m_screen.AddController(GetSetup().ToolsId, std::make_unique<GBLEx::SurveyToolsController>(GetSetup().AppId));
  if (!QTN_ASSERT(menu)) return nullptr;
  for (const int tool : GetSetup().Tools) {
    if (tool == TOOL_PointIdMode) menu->RefreshTogglePointIdItem(m_measurement.GetIdGenerator());
    if (tool > TOOL_CheckBacksight) RefreshTool(*menu, tool);
  }
  return menu;
}
}

namespace TBLEx {
TpsSurveyControllerC::TpsSurveyControllerC(int appId, const StringC& name, uint32_t version,
                                           Ptr<TBL::SurveyModelC> model,
                                           std::unique_ptr<GSV::GeospatialViewCtrlC> extraPage)
    : TpsSurveyT({.AppId = appId, .RecordName = name, .Version = version, .Tools = {1, 2, 3}}),
      m_newPage(std::move(extraPage)),
      m_extraPage(m_newPage.get()) {
  if (QTN_ASSERT(model)) SetSurveyModel(model);
}
GSV::GeospatialViewCtrlC* TpsSurveyControllerC::GetExtraPage() const { return m_extraPage; }
std::unique_ptr<GSV::GeospatialViewCtrlC> TpsSurveyControllerC::CreateMap() { return std::move(m_newPage); }
}
