#include "results/SAU_SurveyController.h"

#include "SAU_Texts.h"
#include "app/Helpers.h"
#include "app/HostNumbers.h"
#include "app/Registry.h"
#include "geometry/Cvt.h"
#include "gui/Message.h"
#include "model/SAU_AppDbResults.h"
#include "results/SAU_MapCommands.h"

namespace SAU {
namespace {
bool AreObjectsCodes(const AppModel& model) {
  return model.GetConfigModel()->GetFlag(AppConfigModel::MI_IfcDetailsAsCode);
}
ABLEx::SurveySetupT GetSetup(const AppModel& model, int resultKind) {
  return {.AppId = SAU_APP_ID,
          .RecordName = L"ShapeAuditSurvey",
          .ResultKind = resultKind,
          .CodingPage = !AreObjectsCodes(model)};
}
}

SurveyController::SurveyController(AppModel& model, std::function<void()> defineReference, int resultKind)
    : SurveyControllerC(GetSetup(model, resultKind)),
      m_model(model),
      m_defineReference(std::move(defineReference)),
      m_view(*this, model),
      m_hasCodingPage(!AreObjectsCodes(model)) {
  m_settings.Attach(model.GetConfigModel()->GetConfigSubject());
}

std::unique_ptr<GSV::GeospatialViewCtrlC> SurveyController::CreateMap() {
  auto map = m_view.CreateMap();
  AddMapCommands(m_view, m_defineReference);
  return map;
}
void SurveyController::AddOwnPages(ABLEx::SurveyTabbedDialog&) { m_view.AddPages(GetSurveyModel()); }

void SurveyController::OnControllerActivated() {
  SurveyControllerC::OnControllerActivated();
  m_view.Refresh();
}
void SurveyController::OnReturned() {
  m_view.RefreshOnReturn();  // first: points may be gone, and the results with them
  SurveyControllerC::OnReturned();
}

void SurveyController::OnControllerClosed(int result) {
  SurveyControllerC::OnControllerClosed(result);
  if (m_emptyRun.IsValid()) ABL::WriteToJob(m_emptyRun->GetDatabase(), [this] { return m_emptyRun.Delete(), true; });
  m_emptyRun.Reset();
}
void SurveyController::TakeReference(const ODM::DbApplicationRefC& run) { m_emptyRun = run; }

void SurveyController::ShowCodingPage() {
  const bool isWanted = !AreObjectsCodes(m_model);
  if (std::exchange(m_hasCodingPage, isWanted) == isWanted) return;
  auto& pages = GetSurveyDialog()->GetPagesBuilder();
  isWanted ? pages.InsertTagstreamPage() : pages.RemoveTagstreamPage();
  if (!isWanted) GetSurveyModel()->SetCode({});  // also when the user has no such page
}

void SurveyController::RefreshSurveyScreen() {
  SetTitle(Text(T_SAU_RESULTS_MEAS));
  SetFunctionKey(GUI::FK5, Text(K_SAU_SCREEN_SHOT), this);
  if (m_model.IsCalculated())
    SetFunctionKey(GUI::FK4, Text(K_SAU_SWITCH_COMP), this);
  else
    RemoveFunctionKey(GUI::FK4);
  int source = RS_Undefined;
  m_model.GetItemVal(MI_ReferenceSource, source);
  GetSurveyDialog()->GetPagesBuilder().LockLine(HOST_Code, source == RS_Ifc && AreObjectsCodes(m_model));
}
// What is measured now is shown again, no longer a point that was tapped.
void SurveyController::LetPointGo() {
  if (!m_view.IsPointTapped() || m_view.IsChoosingTriangle()) return;
  m_view.ClearChoice();
  UpdateCurrentPoint(dynamic_cast<ABL::SurveyModelPositionI&>(*GetSurveyModel()).GetPosition(), false);
}
void SurveyController::OnF1Pressed() {
  LetPointGo();
  SurveyControllerC::OnF1Pressed();
}
void SurveyController::OnF2Pressed() {
  LetPointGo();
  SurveyControllerC::OnF2Pressed();
}
void SurveyController::OnF4Pressed() {
  if (m_model.IsCalculated() && ConfirmClose(true)) Close(GUI::EC_KEY_CONT);  // as Escape, nothing measured is lost
}
void SurveyController::OnF5Pressed() { ABL::CommandFactoryContainerC::Instance()->ExecuteCommand(ABL::CMD_SCREENSHOT); }

void SurveyController::UpdateCurrentPoint(const SDI::PositionC& position, bool storing) {
  SDI::PositionC grid;
  if (storing || m_view.IsPointTapped()) return;
  const bool isPlace = CVT::TryToLocalGrid(position, grid) && grid.GetNumOfDimensions() == 3;
  m_view.ShowAim(isPlace ? std::optional(ToPoint(GMP::ToPoint(grid))) : std::nullopt);
}

// The deviation is that of the position in the job, whatever the instrument has shown last.
bool SurveyController::StoreMeasuredPoint(const ODM::DbTechnicalPointRefC& point,
                                          const ODM::DbApplicationRefC& record) {
  m_deviation = GMP::NaN();
  GMP::Point3DC place;
  const auto reference = m_model.GetReference();
  if (!ABL::DBCommonFunctionsC::GetPoint3dFromTechPointRef(point, place)) return true;  // no height: nothing to compare
  const ProjectionData data = m_model.Compare(ToPoint(place));
  if (!data.IsValid()) return true;
  const AppConfigModel& config = *m_model.GetConfigModel();
  if (!StoreResult(point, data, *reference, record) ||
      !StoreObject(
          point, reference->GetMember(data).GetObject(),
          {config.GetFlag(AppConfigModel::MI_IfcDetailsAsCode), config.GetFlag(AppConfigModel::MI_IfcGuidAsCodeInfo)}))
    return false;
  m_deviation = data[ProjectionData::S_Distance];
  return true;
}

void SurveyController::OnStored(ABL::MeasResultsC& results) {
  m_emptyRun.Reset();
  m_view.ClearChoice();
  const bool hasDeviation = !std::isnan(m_deviation);
  const bool lacksSystem = ABL::QuerySystemState() && CVT::GetActiveDefinition()->IsEmpty();
  if (hasDeviation) m_model.AddSurveyPoint(results.GetTechPointRef());
  const bool hasChanged = m_model.FollowPoints();  // the user may have overwritten it, or taken the mean
  if (hasDeviation)
    results.TellResult(Text(P_SAU_PRJ_DISTANCE), m_deviation);
  else
    GUI::ShowInfo(lacksSystem ? GUI::GetHostMessage(MESSAGE_NoCoordinateSystem, 0) : Text(M_SAU_NO_DEVIATION));
  hasChanged ? m_view.RefreshOnReturn() : m_view.RefreshSurvey();
}
}
