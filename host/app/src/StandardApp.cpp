#include "app/StandardApp.h"

#include "app/Points.h"
#include "app/Registry.h"
#include "base/HostTexts.h"
#include "base/Queue.h"
#include "jobs/JobRoles.h"

namespace ABL {
namespace {
std::filesystem::path GetMeasJobPath() {
  const auto* job = AppSystemInfoC::Instance()->GetJobInfo(AppSystemInfoC::JM_MeasJob);
  return job ? job->GetPath() : std::filesystem::path();
}
}

StandardAppC::StandardAppC(int appId) { SetApplId(appId); }
StandardAppC::~StandardAppC() {
  LinesAreasManagerC::Instance()->EndApp(GetApplId());
  if (m_beginsAnew) BSS::EventQueueC::Ui().Post([id = GetApplId()] { AppLibrariesC::Start(id); });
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

void StandardAppC::OnJobEdited() {}
bool StandardAppC::GoesOnInOtherJob() const { return false; }

void StandardAppC::OnCovered() {
  if (!m_job) m_job = GetMeasJobPath();
  m_edits = JobRolesC::Instance().GetEdits();
}

void StandardAppC::OnReturned() {
  const bool isInOtherJob = GetMeasJobPath() != m_job;
  m_beginsAnew = isInOtherJob && !GoesOnInOtherJob();
  if (m_beginsAnew) {
    Close(GUI::EC_KEY_QUIT);
    return;
  }
  if (!isInOtherJob) m_job.reset();
  if (JobRolesC::Instance().GetEdits() != m_edits) OnJobEdited();
}
}
