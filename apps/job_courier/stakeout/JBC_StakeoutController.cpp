#include "stakeout/JBC_StakeoutController.h"

#include "app/Helpers.h"
#include "app/HostNumbers.h"
#include "app/Points.h"
#include "app/Registry.h"
#include "app/SystemState.h"
#include "brannlib/run/UTLEx_ThisApp.h"
#include "brannlib/survey/coding/ODMEx_Coding.h"
#include "brannlib/survey/map/ABLEx_GsvTool.h"
#include "geometry/Cvt.h"
#include "gui/AppMgnt.h"
#include "lists/JBC_TaskEditor.h"
#include "model/JBC_Messages.h"
#include "stakeout/Controller.h"
#include "stakeout/Dialog.h"

namespace JBC {
namespace {
// Commands of the map's menu, with their host texts.
constexpr std::pair<int, unsigned> MENU[] = {{ABL::CMD_TURN_TO_HERE, HOST_TurnToHere},
                                             {ABL::CMD_TURN_TO_POINT, HOST_TurnToPoint},
                                             {ABL::CMD_CLEAR_SELECTED_OBJECT, HOST_ClearSelectedObject}};
}

StakeoutController::StakeoutController(AppModel& model)
    : m_model(model), m_map(AddDialog(DLG_Map, std::make_unique<GSV::GeospatialViewDialogC>(), true)->GetGsvCtrl()) {
  SetTextApplId(JBC_APP_ID);
  SetTitle(model.GetTask().Name);
  QTN_ASSERT(ABLEx::SetUpSurveyMap(*m_map, {.Menu = 0}));
  ABLEx::GsvTool tool(m_map);
  for (const auto& [command, text] : MENU) tool.AddContextMenuItem(command, HostText(text));
  SetFunctionKey(GUI::FK1, Text(P_JBC_STAKE), this);
  m_onChanged.Attach(m_changed);
  m_onJob.Attach(model.GetTaskJob()->GetSubject());
}
StakeoutController::~StakeoutController() = default;

void StakeoutController::OnControllerActivated() {
  ControllerC::OnControllerActivated();
  m_model.SaveTaskName();
  m_map->ZoomAll();
}

void StakeoutController::OnControllerClosed(int result) {
  ControllerC::OnControllerClosed(result);
  m_onJob.Detach();
  if (m_model.IsTaskActivated()) m_model.StoreDbTask();
  m_model.ClearTask();
}

// ---- The host's stake-out

void StakeoutController::OnF1Pressed() {
  if (!m_model.MeasureInTaskJob()) return;
  if (ABL::QuerySystemState() && CVT::GetActiveDefinition()->IsEmpty()) {
    Refuse(M_JBC_NO_GNSS_SYSTEM);
    return;
  }
  m_onJob.Detach();  // it may have been closed and opened again meanwhile
  m_onJob.Attach(m_model.GetTaskJob()->GetSubject());
  const auto& points = m_model.GetTask().Points;
  const auto selection = std::make_shared<ABL::SelectionItemsC>();
  const auto next = std::ranges::find_if_not(points, &TaskPoint::IsStaked);
  if (next != points.end()) selection->Items.push_back({next->m_qvbId, 0, m_model.GetTaskJob()});
  ApplyGraphicFilter();
  m_wasAllStaked = m_model.AllPointsStaked();
  m_opensEditor = false;
  GUI::AppMgntC& apps = *GUI::AppMgntC::Instance();
  m_onAppStarted.Attach(apps.GetAppStartedSubject());
  const ABL::SelectionManagerC::ScopeC scope(selection);
  const auto command = ABL::CommandFactoryContainerC::Instance()->CreateCommandObject(ABL::CMD_STAKEOUT);
  const bool isStarted = command && command->CanExecute() && command->Execute();
  if (isStarted) {
    m_onAppClosed.Attach(apps.GetAppClosedSubject());
  } else {
    m_onAppStarted.Detach();
    ODMEx::PointFilterC::Restore(m_model.GetTaskJob());
    Refuse(M_JBC_NO_STAKEOUT);
  }
}

// Only the corners of the task are offered. The job's own filter comes back afterwards.
void StakeoutController::ApplyGraphicFilter() {
  StringC ids;
  bool isNamed = true;  // the filter separates the ids by commas
  for (const TaskPoint& point : m_model.GetTask().Points) {
    const auto corner = m_model.GetTaskJob()->Get<ODM::DbTechnicalPointC>(point.m_qvbId);
    const StringC id = corner.IsValid() ? corner->GetPointId() : point.id;  // it may have been renamed in the job
    if (!ids.IsEmpty()) ids += L',';
    ids += id;
    isNamed = isNamed && id.Find(L',') < 0;
  }
  if (ids.IsEmpty()) return;
  if (!isNamed || ids.GetLength() >= ABL::DMPointFilterAccessorC::GetGraphicFilterStringMaxLen()) {
    UTLEx::ThisAppC::Log().Write(LOG::Warning, "A filter has no room for these points: all of the job are offered");
    return;
  }
  ABL::DMPointFilterSettingC filter;
  filter.SetMode(ABL::PFM_Graphic);
  filter.SetIdPattern(ids);
  ODMEx::PointFilterC::Apply(m_model.GetTaskJob(), filter);
}

// It is about the task, whatever control jobs there are, and what is stored gets the code of the task's type. Another
// app over it, a station setup above all, is offered all points of the job.
void StakeoutController::OnAppStarted(int appId, int) {
  if (appId != ABL::CMD_STAKEOUT) ODMEx::PointFilterC::Restore(m_model.GetTaskJob());
  const StringC code = m_model.GetCurrentTaskCfg().DefaultCode;
  GUI::ApplicationC* app = GUI::AppMgntC::Instance()->GetApp(ABL::CMD_STAKEOUT);
  if (appId != ABL::CMD_STAKEOUT || !app) return;
  m_onUncovered.Attach(app->GetSubject());
  const auto descriptor =
      code.IsEmpty() ? ODM::DbCodeDescriptorRefC() : ODMEx::Coding::CreateCode(m_model.GetTaskJob(), code, {});
  for (int id = 1; id <= app->GetControllerCount(); ++id) {  // one for each kind of instrument
    auto* stakeout = dynamic_cast<STO::StakeoutControllerC*>(app->GetController(id));
    if (!stakeout) continue;
    STO::StakeoutModelC& model = *stakeout->GetStakeModel();
    model.Set("DataJob", StringC::FromUtf8(m_model.GetTaskJob()->GetInfo().GetDatabaseName()));
    model.Set("DataDevice", int(ABL::AppSystemInfoC::Instance()->GetJobDevice(ABL::AppSystemInfoC::JM_MeasJob)));
    if (descriptor.IsValid()) model.GetSurveyModel()->SetCode(descriptor);
  }
}

void StakeoutController::OnAppClosed(int appId, int) {
  if (appId != ABL::CMD_STAKEOUT) return;
  m_onAppStarted.Detach();
  m_onAppClosed.Detach();
  ODMEx::PointFilterC::Restore(m_model.GetTaskJob());
  m_map->Refresh();
  if (std::exchange(m_opensEditor, false))
    QTN_ASSERT(Run(CTL_TaskEditor, [this] { return std::make_unique<TaskController>(m_model, TaskController::Send); }));
}

void StakeoutController::OnActiveControllerClosed(int id, int result) {
  ControllerC::OnActiveControllerClosed(id, result);
  RemoveController(id);
  if (id == CTL_TaskEditor && result == GUI::EC_KEY_CONT) Close(result);
}

// ---- What was staked out

// The host goes on by names, or with the one that the user wants: the nearest, or one that he has chosen himself.
void StakeoutController::GoOnAroundPlot(const std::vector<TaskPoint>& former) {
  GUI::ApplicationC* app = GUI::AppMgntC::Instance()->GetApp(ABL::CMD_STAKEOUT);
  auto* stakeout = app ? dynamic_cast<STO::StakeoutControllerC*>(app->GetActiveController()) : nullptr;
  STO::StakePageDialogC* page = stakeout ? stakeout->GetStakePage() : nullptr;
  if (!page) return;
  STO::StakeoutModelC& model = *stakeout->GetStakeModel();
  bool isChosen = false;
  model.Get("NextChosen", isChosen);
  if (isChosen || model.GetConfigModel()->GetClosestPt() == STO::Yes) return;
  const auto& points = m_model.GetTask().Points;
  size_t stored = 0;
  while (stored < points.size() && (!points[stored].IsStaked() || former[stored].IsStaked())) ++stored;
  if (stored == points.size()) return;  // one of them was staked out again
  size_t next = stored;
  while (points[next].IsStaked()) next = (next + 1) % points.size();
  const auto corner = m_model.GetTaskJob()->Get<ODM::DbTechnicalPointC>(points[next].m_qvbId);
  if (!corner.IsValid() || model.GetStakePt() == corner) return;
  page->ChoosePoint(corner);
}

// The stake-out ends its store first.
void StakeoutController::OnJobChanged(int event, int) {
  if (event != PointStored && event != PointRemoved) return;
  m_hasStored = m_hasStored || event == PointStored;
  if (!std::exchange(m_isWaiting, true)) m_changed.Post(0);
}

void StakeoutController::TakeChanges(int, int) {
  const bool hasStored = std::exchange(m_hasStored, false);
  m_isWaiting = false;
  if (!m_model.IsTaskActivated() || m_opensEditor) return;
  const std::vector<TaskPoint> former = m_model.GetTask().Points;
  if (!m_model.UpdateStaked(hasStored) || !m_model.StoreDbTask()) return;  // the lists show it, also after a cut
  const bool isComplete = m_model.AllPointsStaked();
  if (!isComplete) m_wasAllStaked = false;
  if (hasStored && !isComplete) GoOnAroundPlot(former);
  if (!hasStored || m_wasAllStaked || !isComplete) return;
  GUI::ApplicationC* front = GUI::AppMgntC::Instance()->GetActiveApp();  // a survey over it stores no corners
  m_opensEditor = front && front->GetApplId() == ABL::CMD_STAKEOUT && Ask(M_JBC_ALL_PTS_STAKEOUT);
  if (m_opensEditor) front->Close(GUI::EC_KEY_CONT);
}
}
