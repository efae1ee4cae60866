#include "survey/ATH_BaseController.h"

#include "ATH_Texts.h"
#include "app/AppSystemInfo.h"
#include "app/GivenPoints.h"
#include "app/Registry.h"
#include "base/Clock.h"
#include "gui/Message.h"
#include "job/Database.h"
#include "results/ATH_LogViewer.h"

namespace ATH {
namespace {
constexpr int MSG_ExitWithoutStore = 8600, MSG_NotLogged = 8607, CTL_MeasStart = 55;
using BoxT = GUI::MessageDialogC;
}

BaseCONFControllerC::BaseCONFControllerC(AppModelC* model) : m_model(model) {
  SetTextApplId(ATH_APP_ID);
  QTN_ASSERT(SetModel(model));
}

bool BaseCONFControllerC::AskQuestion(const StringC& text, int number) { return GUI::Ask(number, text); }

bool BaseCONFControllerC::ConfirmClose(bool) {
  return !m_isUnsaved || AskQuestion(Text(M_ATH_EXIT_WITHOUT_STORE), MSG_ExitWithoutStore);
}

void BaseCONFControllerC::OnActiveControllerClosed(int id, int result) {
  if (result == GUI::EC_KEY_CONT) GetConfig().Store();
  ControllerC::OnActiveControllerClosed(id, result);
  RemoveController(id);
}

void BaseCONFControllerC::OnReturned() {
  ControllerC::OnReturned();
  TellNewStation();
}

void BaseCONFControllerC::TellNewStation() {
  if (m_model->HasNewStation()) GUI::ShowMessage(BoxT::MT_Warning, 0, Text(M_ATH_STATION_CHANGED));
}

void BaseCONFControllerC::TellLog(bool isWritten) const {
  if (!isWritten) GUI::ShowMessage(BoxT::MT_Error, MSG_NotLogged, Text(M_ATH_NOT_LOGGED));
}

void BaseCONFControllerC::SetResultsKey(int key) {
  if (GetConfig().IsLogWritten)
    SetFunctionKey(key, HostText(HOST_Results), this);
  else
    RemoveFunctionKey(key);
}

void BaseCONFControllerC::ShowResults() {
  QTN_ASSERT(Run(CID_Results, [this] { return std::make_unique<LogViewerTableController>(GetAppModel()); }));
}

MeasuringControllerC::MeasuringControllerC(AppModelC* model, const StringC& pointId) : MeasuringT(model) {
  SetSurveyModel(Ptr<TBL::SurveyModelC>(new TBL::SurveyModelC));
  GetSurveyModel()->SetPointId(pointId, false);
  QTN_ASSERT(AddGuardController(CTL_MeasStart, CreateMeasStartController()));
}

void MeasuringControllerC::OnControllerActivated() {
  GetAppModel().ResetMeasurement();
  m_isUnsaved = false;
  MeasuringT::OnControllerActivated();
  TellNewStation();  // it may have been set up on the way here
}

void MeasuringControllerC::UpdateDisplay(TBL::SurveyStateT state) {
  if (HasFunctionKey(GUI::FK2))
    SetFunctionKey(GUI::FK2, HostText(state == TBL::SS_Ready ? HOST_Distance : HOST_Stop), this);
  RefreshFunctionKeys();
}

void MeasuringControllerC::OnF2Pressed() {
  if (GetMeasState() != TBL::SS_Ready) return StopMeas();
  if (!IsSightComing() && StartDist()) m_isUnsaved = true;
}

void MeasuringControllerC::OnOperationDistEvent(int event, int op) {
  MeasuringT::OnOperationDistEvent(event, op);
  if (event != ABL::OE_Success || op != OPERATION_Distance) return;
  if (const auto target = GetTarget()) OnDistance(*target);
}

// All heights of an event are seen from one station. Without a height of its own it stands at 0.
std::optional<GMPEx::Point> MeasuringControllerC::GetTarget() const {
  const SDI::PositionC& position = GetSurveyModel()->GetPosition();
  if (!IsDistanceMeasured() || position.GetNumOfDimensions() < 2) return {};
  GMPEx::Point target(position);
  if (position.GetNumOfDimensions() < 3) target.z = GetSurveyModel()->GetMeasData().GetHeightDiff();
  return std::isfinite(target.x) ? std::optional(target) : std::nullopt;
}

void MeasuringControllerC::ForgetDistance() {
  if (GetMeasState() == TBL::SS_Tracking) return;
  TPI::Sensor()->ResetDistance();
  GetSurveyModel()->Reset();
}

bool MeasuringControllerC::StoreInJob(const StringC& id) {
  ODM::DbDatabaseC* job = ABL::GetMeasJob();
  if (!job) return true;
  TBL::SurveyModelC& survey = *GetSurveyModel();
  const StringC shown = survey.GetPointId();
  survey.SetPointId(ABL::FindFreeId(id, [&](const StringC& name) { return job->FindPoint(name).IsValid(); }), false);
  bool isStored = PrepareStore();
  if (isStored) {
    GetMeasResults()->SetTime(BSS::ClockC::Instance().Now());
    isStored = GetMeasResults()->Store();
    GetMeasResults()->Finish();
  }
  survey.SetPointId(shown, false);
  return isStored;
}

std::unique_ptr<GUI::ComboLineCtrlC> MeasuringControllerC::CreateLine(int hostLine) const {
  return ABL::ControlFactoryContainerC::Instance()->Create(hostLine, GetSurveyModel());
}
}
