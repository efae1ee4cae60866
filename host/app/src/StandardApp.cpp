#include "app/StandardApp.h"

#include "ABL_Texts.h"
#include "app/CoveredApps.h"
#include "app/HostNumbers.h"
#include "app/Points.h"
#include "app/Registry.h"
#include "base/HostTexts.h"
#include "geometry/Cvt.h"
#include "gui/AppMgnt.h"
#include "gui/Message.h"
#include "jobs/JobRoles.h"

namespace ABL {
namespace {
using InfoT = AppSystemInfoC;
std::vector<StandardAppC*> s_covered;

ODM::DbDatabaseC* GetDataJob() { return InfoT::Instance()->GetJobDatabase(InfoT::JM_DataJob); }
}

StandardAppC::StandardAppC(int appId) : m_start(appId) { SetApplId(appId); }
StandardAppC::~StandardAppC() {
  std::erase(s_covered, this);
  LinesAreasManagerC::Instance()->EndApp(GetApplId());
  if (m_beginsAnew) GUI::AppMgntC::Instance()->StartNext([start = m_start] { AppLibrariesC::Start(start); });
}

StandardAppC::ScreenT StandardAppC::CreateMain() { return nullptr; }
StandardAppC::ScreenT StandardAppC::CreateSettings() { return nullptr; }

void StandardAppC::OnInitApplication() {
  if (CreateSettings()) SetFunctionKey(GUI::SHFK1, HostText(HOST_Settings), this);
  ApplicationC::OnInitApplication();
  if (ScreenT main = CreateMain())
    QTN_ASSERT(AddController(CTL_Main, std::move(main)) && SetActiveController(CTL_Main, false));
}

void StandardAppC::OnSHF1Pressed() {
  QTN_ASSERT(Run(CTL_Settings, [this] { return CreateSettings(); }));
}

void StandardAppC::OnActiveControllerClosed(int id, int result) {
  ApplicationC::OnActiveControllerClosed(id, result);
  if (result == GUI::EC_KEY_QUIT || id == CTL_Main)
    Close(result);
  else if (id == CTL_Settings)
    RemoveController(id);
}

// ---- its end

bool StandardAppC::ConfirmClose(bool esc) {
  return ApplicationC::ConfirmClose(esc) && (!LosesSights() || GUI::Ask(0, GetQuitQuestion()));
}
bool StandardAppC::LosesSights() const { return false; }
StringC StandardAppC::GetQuitQuestion() const { return Text(TXT_AskQuit); }

// ---- its job

void StandardAppC::OnJobEdited() {}
bool StandardAppC::HoldsJob() const { return LosesSights(); }
bool StandardAppC::GoesOnInOtherJob() const { return false; }
bool StandardAppC::UsesDataJob() const { return false; }

bool StandardAppC::IsJobHeld() {
  const auto* front = GUI::AppMgntC::Instance()->GetActiveApp();
  return std::ranges::any_of(s_covered, [=](const StandardAppC* app) { return app != front && app->HoldsJob(); });
}

void StandardAppC::KeepJobs() {
  if (GoesOnInOtherJob()) return;
  m_job = GetMeasJob();
  m_dataJob = GetDataJob();
  m_coordSystem = CVT::Describe(*CVT::GetActiveDefinition());
}

// Its own page may have a line that chooses a job, whose list covers the app, too.
void StandardAppC::OnJobChosen(int, int) {
  if (GUI::AppMgntC::Instance()->GetActiveApp() == this) KeepJobs();
}

void StandardAppC::OnCovered() {
  s_covered.push_back(this);
  m_edits = JobRolesC::Instance().GetEdits();
  KeepJobs();
  m_onJobChosen.Attach(InfoT::Instance()->GetSubject());
}

void StandardAppC::OnReturned() {
  std::erase(s_covered, this);
  m_onJobChosen.Detach();
  m_beginsAnew = IsOfFormerJob();
  if (m_beginsAnew) {
    Close(GUI::EC_KEY_QUIT);
    return;
  }
  m_job.Reset();
  m_dataJob.Reset();
  TellEdits();
}

bool StandardAppC::IsOfFormerJob() const {
  if (GoesOnInOtherJob()) return false;
  const bool isOfDataJob = UsesDataJob() && !HoldsJob();
  return m_job != GetMeasJob() || (isOfDataJob && m_dataJob != GetDataJob()) ||
         m_coordSystem != CVT::Describe(*CVT::GetActiveDefinition());
}
void StandardAppC::TellEdits() {
  const unsigned edits = JobRolesC::Instance().GetEdits();
  if (std::exchange(m_edits, edits) != edits) OnJobEdited();
}
void TellEditsToCoveredApps() {
  for (StandardAppC* app : std::vector(s_covered)) {
    if (!app->IsOfFormerJob()) app->TellEdits();
  }
}

int GetAppWithLines(int appId) {
  const auto hasLines = [](int id) { return !LinesAreasManagerC::Instance()->GetOfApp(id).empty(); };
  if (hasLines(appId)) return appId;
  const auto beneath =
      std::find_if(s_covered.rbegin(), s_covered.rend(), [&](const auto* app) { return hasLines(app->GetApplId()); });
  if (beneath != s_covered.rend()) return (*beneath)->GetApplId();
  return GUI::AppMgntC::Instance()->IsRunning(CMD_SURVEY) ? int(CMD_SURVEY) : appId;
}

namespace {
// Never shows. A single screen is part of the app beneath, which goes on measuring.
struct VisitC : GUI::SingleControllerAppC {
  void OnInitApplication() override {
    SingleControllerAppC::OnInitApplication();
    JobRolesC::Instance().CountEdit();
    Close(GUI::EC_KEY_ESC);
  }
};
}
void EditBeneath(int appId, const std::function<void()>& edit) {
  const unsigned before = JobRolesC::Instance().GetEdits();
  edit();
  GUI::AppMgntC& apps = *GUI::AppMgntC::Instance();
  const GUI::ApplicationC* front = apps.GetActiveApp();
  if (JobRolesC::Instance().GetEdits() == before || !front || front->GetApplId() == appId) return;
  apps.StartNext([&apps] { apps.SetActiveApp(std::make_unique<VisitC>()); });
}
}
