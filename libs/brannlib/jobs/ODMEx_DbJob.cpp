#include "brannlib/jobs/ODMEx_DbJob.h"

#include <fcntl.h>
#include <unistd.h>

#include <cstdio>

#include "app/Jobs.h"
#include "app/SystemState.h"
#include "base/Cpi.h"
#include "base/SafeFile.h"
#include "brannlib/files/IO_Files.h"
#include "brannlib/run/UTLEx_ThisApp.h"
#include "job/CoordSystem.h"
#include "job/JobFile.h"
#include "job/Transaction.h"

namespace fs = std::filesystem;

namespace ODMEx {
namespace {
using VariantT = ODM::DbVariantC;
using SystemT = ABL::AppSystemInfoC;

struct FormerFilterC : ABL::DMPointFilterAccessorC {
  const char* GetAccessorName() const override { return "FormerFilter"; }
  bool IsKept() const {
    VariantT kept;
    return ReadValue("IsKept", kept) && kept.GetLong() != 0;
  }
  void SetKept(bool kept) { StoreValue("IsKept", VariantT(VariantT::VT_Long, kept)); }
};

bool ChangeFilter(ODM::DbDatabaseC* job,
                  const std::function<void(ABL::DMPointFilterAccessorC& active, FormerFilterC& former)>& change) {
  if (!QTN_ASSERT(job)) return false;
  ODM::DbTransactionC transaction(job);
  try {
    transaction.Begin();
    ABL::DMPointFilterAccessorC active;
    FormerFilterC former;
    if (!active.Attach(*job) || !former.Attach(*job)) return false;
    change(active, former);
    transaction.Commit();
  } catch (const ODM::DbErrorC& error) {
    transaction.HandleError(error);
    return false;
  }
  job->GetSubject().Notify(3, 2);
  return true;
}
}

// ---- PointFilterC

bool PointFilterC::IsApplied(ODM::DbDatabaseC* job) {
  FormerFilterC former;
  return job && former.Attach(*job, false) && former.IsKept();
}

bool PointFilterC::Apply(ODM::DbDatabaseC* job, const ABL::DMPointFilterSettingC& setting) {
  return ChangeFilter(job, [&](ABL::DMPointFilterAccessorC& active, FormerFilterC& former) {
    if (!former.IsKept()) {
      former.SetSetting(active.GetSetting());
      former.SetOn(active.IsOn());
      former.SetKept(true);
    }
    active.SetSetting(setting);
    active.SetOn(true);
  });
}

bool PointFilterC::Restore(ODM::DbDatabaseC* job) {
  if (!IsApplied(job)) return job;
  return ChangeFilter(job, [](ABL::DMPointFilterAccessorC& active, FormerFilterC& former) {
    active.SetSetting(former.GetSetting());
    active.SetOn(former.IsOn());
    former.SetKept(false);
  });
}

// ---- coordinate systems

namespace {
bool IsWgs84(StringC name) {
  name.MakeUpper();
  name.Replace(L" ", L"");
  return name.IsEmpty() || name == L"WGS84" || name == L"WGS1984";
}
}

CoordSystemFitT CheckCoordSystem(const ABL::JobHelperC& job) {
  ODM::DbTransformationSetC set;
  const StringC ours = SystemT::Instance()->GetCoordSystemName();
  // An imported design without a system of its own lies in that of the site.
  const bool isDesign = job.GetJob() && job.GetJob()->GetKind() != ODM::DbJobC::SK_None;
  const StringC theirs = job.GetJobTrfSet(set) ? set.GetName() : isDesign ? ours : StringC();
  if (ABL::QuerySystemState() && (IsWgs84(theirs) || IsWgs84(ours))) return CSF_NotForGnss;
  return theirs.Compare(ours, false) == 0 ? CSF_Fits : CSF_Differs;
}

// ---- DbJob

namespace {
StringC JobsFolder(unsigned device) {
  StringC folder;
  CPI::Sensor()->GetPath(device, CPI::ftAddJobs, folder);
  return folder;
}

struct RemoverC {  // of what is not whole
  fs::path folder;
  ~RemoverC() {
    std::error_code error;
    if (!folder.empty()) fs::remove_all(folder, error);
  }
};

bool CopyBytes(const fs::path& from, const fs::path& to, GUIEx::ProgressManager& progress) {
  const auto in = IO::Utils::OpenFile(StringC::FromPath(from), L"rb");
  auto out = IO::Utils::OpenFile(StringC::FromPath(to), L"wb");
  std::vector<char> block(1 << 20);
  while (in && out) {
    const std::size_t read = std::fread(block.data(), 1, block.size(), in.get());
    if (read == 0) break;
    if (std::fwrite(block.data(), 1, read, out.get()) != read || !progress.Add(read)) return false;
  }
  const bool ok = in && out && !std::ferror(in.get()) && std::fflush(out.get()) == 0 && fsync(fileno(out.get())) == 0;
  return ok && std::fclose(out.release()) == 0 && fs::file_size(from) == fs::file_size(to);
}

bool IsInOwnFolder(const ODM::DbDatabaseInfoC& job) {
  return job.GetPath().parent_path().filename() == job.GetDatabaseName();
}

uint64_t GetSize(const ODM::DbDatabaseInfoC& job) {
  return IsInOwnFolder(job) ? IO::Directory::GetSize(StringC::FromPath(job.GetPath().parent_path()))
                            : IO::File::GetSize(StringC::FromPath(job.GetPath()));
}

// All files of the job; the database file alone takes the new name. Links that lead out of its folder stay behind.
bool CopyFiles(const ODM::DbDatabaseInfoC& job, const fs::path& to, const std::string& name,
               GUIEx::ProgressI* progress) {
  const fs::path from = job.GetPath().parent_path();
  GUIEx::ProgressManager manager(progress);
  manager.SetMaximum(GetSize(job));
  fs::create_directories(to);
  const auto onCopied = [&manager](uint64_t bytes) { return manager.Add(bytes); };
  const Ptr<ODM::DbDatabaseC> open = ODM::DbDatabaseC::Open(job, ODM::AS_Read_Only);  // others may be using it
  if (!ODM::CopyJobFile(*open, to / (name + job.GetPath().extension().string()), onCopied)) return false;
  if (!IsInOwnFolder(job)) return true;
  const fs::path journal = job.GetPath().string() + "-journal";  // an open job keeps it, and it is no part of it
  for (const auto& entry : fs::recursive_directory_iterator(from)) {
    const fs::path target = to / entry.path().lexically_relative(from);
    if (!BSS::LiesIn(entry.path(), from) || entry.path() == journal) continue;
    if (entry.is_directory())
      fs::create_directories(target);
    else if (entry.path() != job.GetPath() && !CopyBytes(entry.path(), target, manager))
      return false;
  }
  return true;
}

constexpr const char* MADE = "CopyMade";  // a record as old as the copy: what was measured there is newer

// Somebody went on there while the card with the job itself was elsewhere. Without the record it is a job of its own,
// or a copy of a former version: then by the ids.
bool HasNewPoints(const ODM::DbDatabaseInfoC& copy, const ODM::DbDatabaseInfoC& source) try {
  const Ptr<ODM::DbDatabaseC> job = ODM::DbDatabaseC::Open(copy, ODM::AS_Read_Only);
  const Ptr<ODM::DbDatabaseC> original = ODM::DbDatabaseC::Open(source, ODM::AS_Read_Only);
  const auto made = job->FindGenericResult(MADE);
  for (const auto& point : ODM::DbTechnicalPointExtentC(*job).Select()) {
    if (point->GetCoordinateClass() != SDI::PositionC::CC_Measured) continue;
    if (made.IsValid() ? point.GetUniqueId() > made.GetUniqueId() : original->FindPoint(point->GetPointId()).IsNull())
      return true;
  }
  return false;
} catch (const ODM::DbErrorC&) {
  return false;  // nobody can use that copy
}
}

bool DbJob::Exists(const StringC& jobName, unsigned device, const fs::path& exceptIn) {
  const StringC folder = JobsFolder(device);
  if (folder.IsEmpty()) return false;
  ODM::DbConnectionC jobs(folder);
  ODM::DbDatabaseInfoC info;
  for (bool more = jobs.First(info); more; more = jobs.Next(info)) {
    const bool hasName = info.GetJobName() == jobName || StringC::FromUtf8(info.GetDatabaseName()) == jobName;
    if (hasName && info.GetPath().parent_path() != exceptIn) return true;
  }
  return false;
}

bool DbJob::Delete(const ODM::DbDatabaseInfoC& job, unsigned device) {
  return ABL::JobManagementControllerC::DeleteJob(&job, static_cast<SystemT::eDevicesT>(device));
}

DbJob::ResultT DbJob::Copy(const CopyS& order, ODM::DbDatabaseInfoC& copy, GUIEx::ProgressI* progress) {
  const StringC jobs = JobsFolder(order.toDevice);
  if (jobs.IsEmpty() || JobsFolder(order.fromDevice).IsEmpty()) return CJ_NoDevice;
  const std::string name = order.newName.ToUtf8();
  const fs::path target = fs::weakly_canonical(jobs.ToPath()) / name;  // as jobs name their folders
  if (!IO::Path::IsValidFileName(order.newName) || target == order.source.GetPath().parent_path()) return CJ_Failed;
  const StringC jobName =
      (order.jobName.IsEmpty() ? order.newName : order.jobName).Left(ODM::DbJobC::MAX_JOB_NAME_SIZE);
  if (Exists(order.newName, order.toDevice, target) || Exists(jobName, order.toDevice, target)) return CJ_Exists;
  const std::string file = name + order.source.GetPath().extension().string();
  ODM::DbDatabaseInfoC taken = order.source;
  taken.SetPath(target / file);
  if (fs::exists(target) && (!order.replace || HasNewPoints(taken, order.source))) return CJ_Exists;
  uint64_t free = 0;
  if (CPI::Sensor()->GetFreeSpaceOnDevice(order.toDevice, &free) == CPI::RC_OK && free <= GetSize(order.source))
    return CJ_NoSpace;
  BSS::SweepHidden(jobs.ToPath());
  RemoverC fresh{BSS::HiddenBeside(target)}, former;
  try {
    if (!CopyFiles(order.source, fresh.folder, name, progress)) return CJ_Failed;
    ODM::DbDatabaseInfoC info = order.source;
    info.SetPath(fresh.folder / file);
    {
      const Ptr<ODM::DbDatabaseC> job = ODM::DbDatabaseC::Open(info);
      ODM::DbTransactionC transaction(job.Get());
      transaction.Begin();
      job->GetJob()->SetName(jobName);
      job->GetJob()->SetFlag(order.flag);
      if (auto former = job->FindGenericResult(MADE); former.IsValid()) former.Delete();
      job->Add(ODM::DbGenericResultC(MADE, 2));
      transaction.Commit();
    }
    if (!fs::exists(target)) {
      fs::rename(fresh.folder, target);
    } else if (renameat2(AT_FDCWD, fresh.folder.c_str(), AT_FDCWD, target.c_str(), RENAME_EXCHANGE) != 0) {
      const fs::path aside = BSS::HiddenBeside(target);  // a card that cannot exchange names in one step
      fs::rename(target, aside);
      std::error_code error;
      fs::rename(fresh.folder, target, error);
      if (error) fs::rename(aside, target);
      if (error) return CJ_Failed;
      former.folder = aside;
    }
    info.SetPath(target / info.GetPath().filename());
    info.SetJobName(jobName);
    copy = info;
    return CJ_Done;
  } catch (const std::exception& error) {  // of the job or of its files
    UTLEx::ThisAppC::Log().Write(6, "Copy of job %s failed: %s", order.source.GetJobName(), error.what());
    return CJ_Failed;
  }
}
}
