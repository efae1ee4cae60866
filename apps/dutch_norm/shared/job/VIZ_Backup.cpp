#include "job/VIZ_Backup.h"

#include "VIZ_Texts.h"
#include "brannlib/files/IO_Files.h"
#include "brannlib/files/IO_ReplaceFile.h"
#include "brannlib/jobs/ODMEx_DbJob.h"
#include "files/VIZ_ExchangeFiles.h"
#include "gui/Message.h"

namespace VIZ {
namespace {
using SystemT = ABL::AppSystemInfoC;
constexpr SystemT::eDevicesT TARGET = SystemT::eLocalMemory;
constexpr int MSG_NoRoom = 8002, MSG_NotCopied = 8003;

bool IsElsewhere() {
  const auto device = SystemT::Instance()->GetJobDevice(SystemT::JM_MeasJob);
  StringC folder;
  return device != SystemT::eNone && device != TARGET && SystemT::GetDatabasePath(TARGET, folder);
}
}

bool BackUpJob() {
  if (!IsElsewhere()) return true;
  const ODM::DbDatabaseInfoC source = *SystemT::Instance()->GetJobInfo(SystemT::JM_MeasJob);
  const ODMEx::DbJob::CopyS order{.source = source,
                                  .fromDevice = SystemT::Instance()->GetJobDevice(SystemT::JM_MeasJob),
                                  .toDevice = TARGET,
                                  .newName = StringC::FromUtf8(source.GetDatabaseName()),
                                  .replace = true,
                                  .flag = false,
                                  .jobName = source.GetJobName()};
  ODM::DbDatabaseInfoC copy;
  ODMEx::DbJob::ResultT result;
  {
    GUIEx::ProgressDialog progress;
    result = ODMEx::DbJob::Copy(order, copy, &progress);
  }
  if (result == ODMEx::DbJob::CJ_Done) return true;
  const bool isInUse = result == ODMEx::DbJob::CJ_Exists;
  GUI::ShowMessage(GUI::MessageDialogC::MT_Error, MSG_NoRoom,
                   Text(isInUse                              ? M_VIZ_COPY_IN_USE
                        : result == ODMEx::DbJob::CJ_NoSpace ? M_VIZ_INSUFFICIENT_MEMORY
                                                             : M_VIZ_UNABLE_DO_BACKUP));
  return !isInUse;
}

bool CopyExchangeFiles() {
  if (!IsElsewhere()) return true;
  const StringC job = SystemT::Instance()->GetJobInfo(SystemT::JM_MeasJob)->GetJobName();
  const auto getPath = [](unsigned device, const StringC& file) {
    return IO::Path::Combine(IO::Utils::GetFolderPath(device, IO::F_Data), file);
  };
  bool isWhole = true;
  for (const StringC& file : {job + TPS_FILE_SUFFIX, job + GPS_FILE_SUFFIX}) {
    const StringC from = getPath(SystemT::Instance()->GetJobDevice(SystemT::JM_MeasJob), file);
    if (!IO::Path::IsValidFileName(file) || !IO::File::Exists(from)) continue;
    IO::ReplaceFileC fresh(getPath(TARGET, file));
    if (IO::File::Copy(from, fresh.GetPath(), true) && fresh.Commit()) continue;
    GUI::ShowMessage(GUI::MessageDialogC::MT_Error, MSG_NotCopied, VIZ_APP_ID, M_VIZ_COPY_FAILED,
                     GUI::MessageDialogC::MBR_Ok, -1, file);
    isWhole = false;
  }
  return isWhole;
}
}
