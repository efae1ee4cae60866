#include "app/AblTest.h"

#include "app/Jobs.h"
#include "base/Assert.h"
#include "jobs/JobRoles.h"
#include "registry/Commands.h"

namespace ABL {
ODM::DbDatabaseC* AblTestC::NewJob(const char* name, AppSystemInfoC::JobModeT mode) {
  constexpr int terrain = 7;
  JobModelC model(AppSystemInfoC::GetDefaultDevice());
  model.SetName(StringC::FromUtf8(name));
  if (mode == AppSystemInfoC::JM_DtmJob) model.GetDBInfo().SetKind(terrain);
  if (mode >= AppSystemInfoC::JM_RoadJob)
    model.GetDBInfo().SetKind(mode - AppSystemInfoC::JM_RoadJob + ODM::DbJobC::SK_Road);
  const bool isActive = JobManagementControllerC::CreateNewJob(&model, false) &&
                        JobComboBoxC::ActivateJob(&model.GetDBInfo(), model.GetDevice(), mode);
  return isActive ? AppSystemInfoC::Instance()->GetJobDatabase(mode) : nullptr;
}
void AblTestC::ChooseAgain(AppSystemInfoC::JobModeT mode) {
  const auto* role = JobRolesC::Instance().Find(mode);
  if (!QTN_ASSERT(role)) return;
  const auto info = role->Info;
  const auto device = role->Device;
  JobRolesC::Instance().Clear(mode);
  QTN_ASSERT(JobRolesC::Instance().Activate(info, device, mode));
}
std::vector<int> AblTestC::GetCommandLog() { return CommandLogC::Instance().Numbers; }
void AblTestC::SetJobSpaceUsed(bool used) { JobSpaceSettingsC::SetUsed(used); }
}
