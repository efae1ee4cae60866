#include "app/StandardApp.h"

#include "app/Points.h"
#include "app/Registry.h"
#include "base/HostTexts.h"
#include "gui/AppMgnt.h"
#include "jobs/JobRoles.h"

namespace ABL {
namespace {
std::vector<const StandardAppC*> s_covered;

using InfoT = AppSystemInfoC;
std::filesystem::path GetPath(InfoT::JobModeT mode) {  // one for each job, also when links lead to its folder
  const auto* job = InfoT::Instance()->GetJobInfo(mode);
  return job ? std::filesystem::weakly_canonical(job->GetPath()) : std::filesystem::path();
}
}

StandardAppC::StandardAppC(int appId)
    : m_onJob([this](int, int) {
        if (GUI::AppMgntC::Instance()->GetActiveApp() == this) RememberJobs();
      }),
      m_start(appId) {
  SetApplId(appId);
  RememberJobs();
  m_onJob.Attach(InfoT::Instance()->GetSubject());
}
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

// ---- its job

void StandardAppC::OnJobEdited() {}
bool StandardAppC::HoldsJob() const { return false; }
bool StandardAppC::GoesOnInOtherJob() const { return false; }
bool StandardAppC::UsesDataJob() const { return false; }

bool StandardAppC::IsJobHeld() {
  const auto* front = GUI::AppMgntC::Instance()->GetActiveApp();
  return std::ranges::any_of(s_covered, [=](const StandardAppC* app) { return app != front && app->HoldsJob(); });
}

void StandardAppC::RememberJobs() {
  m_job = GetPath(InfoT::JM_MeasJob);
  m_dataJob = GetPath(InfoT::JM_DataJob);
}

void StandardAppC::OnCovered() {
  s_covered.push_back(this);
  m_edits = JobRolesC::Instance().GetEdits();
  if (GoesOnInOtherJob()) return;
  m_openJob = GetMeasJob();
  m_openDataJob = InfoT::Instance()->GetJobDatabase(InfoT::JM_DataJob);
}

void StandardAppC::OnReturned() {
  std::erase(s_covered, this);
  m_beginsAnew = (GetPath(InfoT::JM_MeasJob) != m_job && !GoesOnInOtherJob()) ||
                 (GetPath(InfoT::JM_DataJob) != m_dataJob && UsesDataJob());
  if (m_beginsAnew) {
    Close(GUI::EC_KEY_QUIT);
    return;
  }
  m_openJob.Reset();
  m_openDataJob.Reset();
  if (JobRolesC::Instance().GetEdits() != m_edits) OnJobEdited();
}
}
