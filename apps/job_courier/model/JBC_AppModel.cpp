#include "model/JBC_AppModel.h"

#include <fstream>

#include "app/AppConfig.h"
#include "app/Helpers.h"
#include "app/SystemState.h"
#include "base/Clock.h"
#include "base/HostTexts.h"
#include "base/SafeFile.h"
#include "base/Secret.h"
#include "brannlib/files/IO_Files.h"
#include "brannlib/jobs/GUIEx_GModelPersistence.h"
#include "brannlib/run/GUIEx_Util.h"
#include "job/CoordSystem.h"
#include "job/Measurement.h"
#include "job/Media.h"
#include "measure/Setup.h"
#include "model/JBC_Messages.h"
#include "model/JBC_QvbHelper.h"

namespace JBC {
namespace {
using SystemT = ABL::AppSystemInfoC;
constexpr unsigned ARCHIVE_Credentials = 2, ARCHIVE_Server = 3, ARCHIVE_TaskName = 11, ARCHIVE_Token = 12,
                   VERSION_Server = 2;
constexpr const wchar_t *FOLDER_Tasks = L"JobCourier", *RECORD_NAME = L"JobCourier";

GUIEx::GModelPersistence MakeArchive(unsigned key, const std::vector<uint32_t>& items) {
  GUIEx::GModelPersistence archive(JBC_APP_ID, key, GUIEx::GModelPersistence::InConfigurationSet);
  archive.AddItems(items);
  return archive;
}
GUIEx::GModelPersistence MakeCredentials() {
  return MakeArchive(ARCHIVE_Credentials, {AppModel::MI_PlotDeskUser, AppModel::MI_PlotDeskPass});
}
GUIEx::GModelPersistence MakeServer() {
  return MakeArchive(ARCHIVE_Server, {AppModel::MI_UseCrSys, AppModel::MI_DefaultCrSec, AppModel::MI_PlotServer,
                                      AppModel::MI_PlotUrl, AppModel::MI_PlotUseHttps});
}
GUIEx::GModelPersistence MakeToken() { return MakeArchive(ARCHIVE_Token, {AppModel::MI_SecurityToken}); }
GUIEx::GModelPersistence MakeTaskName() { return MakeArchive(ARCHIVE_TaskName, {AppModel::MI_TaskName}); }

bool IsJobName(const StringC& name) {
  return !name.IsEmpty() && name.GetLength() < ODM::DbDatabaseInfoC::MAX_JOB_NAME && !(name == L".") &&
         !(name == L"..");
}

ODM::DbTransformationSetRefC GetCoordSystem(ODM::DbDatabaseC* job) {
  ODM::DbTransformationSetIteratorC systems;
  if (job) ODM::DbTransformationSetExtentC(*job).Select(systems);
  return job && systems.First() ? systems.GetCurrent() : ODM::DbTransformationSetRefC();
}

// An app beneath may hold the job in which it measures.
bool RefuseJob(const StringC& task) {
  if (SystemT::Instance()->CanChangeJob(SystemT::JM_MeasJob)) return Refuse(M_JBC_JOB_NOT_OPENED, task);
  GUI::ShowHostMessage(MESSAGE_JobHeldByOtherApps);
  return false;
}

// The name itself, or "name (2)" when there is such a job already: that of another user, who may still need it.
StringC FindFreeJobName(const StringC& name, SystemT::eDevicesT device) {
  ABL::DatabaseListIteratorC jobs(device);
  StringC free = name;
  for (int i = 2; !jobs.IsEmpty() && jobs.Search(free, false); ++i) {
    const StringC suffix = StringC::Formatted(L" (%d)", i);
    free = name.Left(ODM::DbDatabaseInfoC::MAX_JOB_NAME - 1 - suffix.GetLength()) + suffix;
  }
  return free;
}

// The one that is measured with. Null for a job that is not the measuring one.
ODM::DbInstrumentRefC GetInstrument(const ODM::DbDatabaseC* job) {
  using RecordsT = TBL::STP::CurrentRecordsC;
  if (ABL::GetMeasJob() != job) return {};
  return ABL::QuerySystemState() ? RecordsT::GetReceiver() : RecordsT::GetInstrument();
}

// A secret in its item, unreadable while the archive is written.
class ProtectedItemC {
 public:
  ProtectedItemC(AppModel& model, int item) : m_model(model), m_item(item), m_clear(model.GetText(item)) {
    model.SetItemVal(item, BSS::SecretC::Protect(m_clear));
  }
  ~ProtectedItemC() { m_model.SetItemVal(m_item, m_clear); }
  ProtectedItemC(const ProtectedItemC&) = delete;

 private:
  AppModel& m_model;
  const int m_item;
  const StringC m_clear;
};
}

AppModel::AppModel() {
  for (const int item : {MI_PlotDeskUser, MI_PlotDeskPass, MI_PlotServer, MI_PlotUrl, MI_TaskName, MI_TaskRemarkLn1,
                         MI_TaskRemarkLn2, MI_TaskRemarkLn3, MI_DefaultCrSec, MI_SecurityToken}) {
    AddItem(item, VT_WString);
    SetItemVal(item, StringC());
  }
  AddItem(MI_PlotUseHttps, VT_Boolean);
  AddItem(MI_UseCrSys, VT_Boolean);
  SetItemVal(MI_PlotUseHttps, true);
  SetItemVal(MI_UseCrSys, false);
  const ServiceContractS contract = ReadServiceContract();
  SetItemVal(MI_PlotServer, contract.server);
  SetItemVal(MI_PlotUrl, contract.path);
  LoadSettings();
  m_tasks.SetJobs(&m_jobs);
  const SystemT& system = *SystemT::Instance();
  if (const auto* info = system.GetJobInfo(SystemT::JM_MeasJob))
    m_formerJob = {*info, system.GetJobDevice(SystemT::JM_MeasJob), info->GetJobName()};
  ReadDbJobs();
}
AppModel::~AppModel() = default;

// ---- Settings

StringC AppModel::GetText(int item) const {
  StringC text;
  GetItemVal(item, text);
  return text;
}
bool AppModel::IsOn(int item) const {
  bool isOn = false;
  return GetItemVal(item, isOn) && isOn;
}

// A secret of another device is none here: the user types it again.
void AppModel::LoadSettings() {
  MakeServer().Load(this, VERSION_Server);
  MakeCredentials().Load(this);
  MakeToken().Load(this);
  for (const int item : {MI_PlotDeskPass, MI_SecurityToken}) {
    StringC clear;
    BSS::SecretC::Reveal(GetText(item), clear);
    SetItemVal(item, clear);
  }
}

bool AppModel::SaveCredentials() {
  const ProtectedItemC password(*this, MI_PlotDeskPass);
  return QTN_ASSERT(MakeCredentials().Store(this));
}
bool AppModel::SaveServerSettings() {
  const ProtectedItemC token(*this, MI_SecurityToken);
  return QTN_ASSERT(MakeServer().Store(this, VERSION_Server) && MakeToken().Store(this));
}
bool AppModel::SaveTaskName() { return QTN_ASSERT(MakeTaskName().Store(this)); }

ServiceS AppModel::GetService() const {
  return {GetText(MI_PlotServer),   GetText(MI_PlotUrl),   GetText(MI_PlotDeskUser),
          GetText(MI_PlotDeskPass), IsOn(MI_PlotUseHttps), GetText(MI_SecurityToken)};
}

bool AppModel::HasCredentials() const {
  return (!GetText(MI_PlotDeskUser).IsEmpty() && !GetText(MI_PlotDeskPass).IsEmpty()) || Refuse(M_JBC_NO_LOGIN);
}

void AppModel::OnUserChanged() {
  m_tasks.Clear();
  ReadDbJobs();
}

// ---- Tasks from the service

std::filesystem::path AppModel::GetTasksFilePath() const {
  const StringC folder = IO::Utils::GetDataFolder(SystemT::eLocalMemory, FOLDER_Tasks);
  QTN_ASSERT(!folder.IsEmpty());
  StringC name;
  name.Format(L"JBC_%s.xml", GetText(MI_PlotDeskUser));
  return IO::Path::Combine(folder, IO::Path::NormalizeFileName(name)).ToPath();
}

void AppModel::LoadJson() {
  std::ifstream file(GetTasksFilePath(), std::ios::binary);
  if (!file || !m_tasks.ReadTasks(file)) return m_tasks.Clear();
  RestoreTaskName();
}

void AppModel::RestoreTaskName() {
  if (!MakeTaskName().Load(this)) SetItemVal(MI_TaskName, StringC());
  if (!m_tasks.Search(GetText(MI_TaskName), false)) m_tasks.Reset();
}

void AppModel::SyncTaskStates() {
  const StringC now = GUIEx::TimeToIsoString(BSS::ClockC::Instance().Now());
  const StringC current = m_tasks.GetTaskName();
  m_tasks.Reset();
  for (bool more = !m_tasks.IsEmpty(); more; more = m_tasks.Advance()) {
    const QvbItem* item = m_jobs.Find(m_tasks.GetTaskName());
    if (!item) continue;
    const TaskRecordS& record = m_jobs.GetRecord(*item);
    if (record.sent <= 0 || (record.status != TS_Sent && record.status != TS_Rejected)) continue;
    ABL::JobHelperC job;
    ODM::DbDatabaseC* database = job.Open(item->DbInfo, item->Device);
    if (!database) continue;
    ABL::WriteToJob(database, [&] {
      TaskDbAccessor task;
      if (!task.AttachResults(FindAppRecord(*database), false)) return false;
      if (record.status == TS_Rejected) task.ClearRemarks();  // why it was given back
      task.SetStatus(TS_Changed);
      task.SetText("Reopened", now);  // reports compare it, too
      return true;
    });
    m_jobs.Forget(item->DbInfo);
  }
  if (!m_tasks.Search(current, false)) m_tasks.Reset();
}

// ---- Jobs

void AppModel::ReadDbJobs() { m_jobs.Read(GetText(MI_PlotDeskUser)); }

bool AppModel::DeleteJob(const QvbItem& given) {
  const QvbItem job = given;  // it may stand in the list that loses it
  const SystemT& system = *SystemT::Instance();
  const auto hasRole = [&](SystemT::JobModeT mode) {
    const auto* info = system.GetJobInfo(mode);
    return info && *info == job.DbInfo;
  };
  if (hasRole(SystemT::JM_DataJob)) ABL::JobComboBoxC::ReleaseRole(SystemT::JM_DataJob);
  if (hasRole(SystemT::JM_MeasJob) && !m_formerJob.DbInfo.IsEmpty())
    ABL::JobComboBoxC::ActivateJob(&m_formerJob.DbInfo, m_formerJob.Device);
  if (!ABL::JobManagementControllerC::DeleteJob(&job.DbInfo, job.Device)) return Refuse(M_JBC_JOB_NOT_DELETED);
  m_jobs.Remove(job);
  return true;
}

// ---- The open task

void AppModel::ClearTask() {
  m_task = {};
  m_isListed = false;
  m_reopened = 0;
  for (const int item : {MI_TaskRemarkLn1, MI_TaskRemarkLn2, MI_TaskRemarkLn3}) SetItemVal(item, StringC());
  JobHlp.Close();
}

bool AppModel::MeasureInTaskJob() {
  const QvbItem* job = m_jobs.Find(m_task.Name);
  return (job && ABL::JobComboBoxC::ActivateJob(&job->DbInfo, job->Device)) ||
         Refuse(M_JBC_JOB_NOT_OPENED, m_task.Name);
}

std::array<StringC, TaskDbAccessor::REMARKS> AppModel::GetRemarks() const {
  return {GetText(MI_TaskRemarkLn1), GetText(MI_TaskRemarkLn2), GetText(MI_TaskRemarkLn3)};
}

// Nothing is written before all questions are answered and all values can be read.
bool AppModel::ActivateQvbTask(const StringC& name) {
  ClearTask();
  if (!IsJobName(name)) return Refuse(M_JBC_BAD_TASK_NUMBER, name);
  if (m_tasks.IsEmpty()) LoadJson();
  m_isListed = m_tasks.Search(name, false);
  const TaskRecordS record = m_jobs.GetRecord(name);
  if (record.status == TS_Changed && !Ask(M_JBC_TASK_APPLY_CHANGES)) return false;
  if (record.status == TS_Rejected && !Ask(M_JBC_TASK_ALREADY_REJECT)) return false;
  if (record.status == TS_Sent && !Ask(M_JBC_TASK_ALREADY_SEND)) return false;

  ActiveTask task;
  StringC badPoint;
  if (m_isListed && !m_tasks.GetPoints(task.Points, badPoint)) return Refuse(M_JBC_BAD_COORDINATE, name, badPoint);
  ODM::DbTransformationSetRefC wanted;
  if (m_isListed && !FindCoordSystem(wanted)) return Refuse(M_JBC_NO_COORD_SYS, GetText(MI_DefaultCrSec));
  const StringC typeId = m_isListed ? m_tasks.GetAppType() : record.type;
  long type = -1;
  typeId.ToLong(type);
  task.Type = int(type);
  m_task = std::move(task);

  if (!OpenJob(name, wanted)) {
    ClearTask();
    return false;
  }
  SetItemVal(MI_TaskName, name);
  if (GetCurrentTaskCfg().Id < 0) GUI::ShowInfo(Text(M_JBC_UNKNOWN_TYPE, typeId));
  if (m_isListed && !(WriteDesignPoints() && StoreDbTask())) {
    ClearTask();
    return false;
  }
  BuildAttachmentList();
  TellMovedPoints();
  return true;
}

// Their pegs stand at a wrong place.
void AppModel::TellMovedPoints() const {
  constexpr int longestList = 100;
  StringC moved;
  for (const TaskPoint& point : m_task.Points)
    if (point.isMoved && moved.GetLength() < longestList) moved += (moved.IsEmpty() ? L"" : L", ") + point.id;
  if (!moved.IsEmpty()) Inform(M_JBC_POINTS_MOVED, moved);
}

// The one that the settings want for jobs of tasks. Null: as it is. False: there is none of that name.
bool AppModel::FindCoordSystem(ODM::DbTransformationSetRefC& wanted) const {
  const StringC name = GetText(MI_DefaultCrSec);
  if (!IsOn(MI_UseCrSys) || name.IsEmpty()) return true;
  ODM::DbTransformationSetIteratorC systems;
  ODM::DbDatabaseC* store = SystemT::Instance()->GetCoordSystemStore();
  if (!store) return false;
  ODM::DbTransformationSetExtentC(*store).Select(systems);
  for (bool more = systems.First(); more; more = systems.Next()) {
    wanted = systems.GetCurrent();
    if (wanted.IsValid() && wanted->GetName() == name) return true;
  }
  return false;
}

bool AppModel::UseCoordSystem(const ODM::DbTransformationSetRefC& wanted) {
  SystemT& system = *SystemT::Instance();
  return wanted.IsNull() || system.GetCoordSystemName() == wanted->GetName() || system.SetCoordSystem(wanted) ||
         Refuse(M_JBC_NO_COORD_SYS, wanted->GetName());
}

// A new job is a task's from its first moment, or it goes again.
bool AppModel::OpenJob(const StringC& name, const ODM::DbTransformationSetRefC& wanted) {
  const QvbItem* found = m_jobs.Find(name);
  const bool isNew = !found;
  QvbItem job = found ? *found : QvbItem();
  if (isNew && !CreateJob(name, wanted, job)) return Refuse(M_JBC_JOB_NOT_OPENED, name);
  m_task.Name = name;
  m_task.Status = TS_Open;
  m_jobInfo = job.DbInfo;
  if (!JobHlp.Open(job.DbInfo, job.Device) || (isNew && !StoreDbTask()) ||
      !ABL::JobComboBoxC::ActivateJob(&job.DbInfo, job.Device)) {
    JobHlp.Close();
    if (isNew) ABL::JobManagementControllerC::DeleteJob(&job.DbInfo, job.Device);
    return RefuseJob(name);
  }
  if (isNew) {
    job.RecordId = m_task.RecordId;
    m_jobs.Add(job);
    GUI::ShowInfo(Text(I_JBC_JOB_CREATED, job.DbInfo.GetJobName()));
  } else {
    ODMEx::PointFilterC::Restore(GetTaskJob());  // a stake-out was cut off
    if (!ReadDbTask()) return false;
  }
  return UseCoordSystem(wanted);
}

// On the device of the job that is measured in, with its coordinate system unless the settings want another one.
bool AppModel::CreateJob(const StringC& name, const ODM::DbTransformationSetRefC& wanted, QvbItem& job) {
  SystemT& system = *SystemT::Instance();
  job.Device = system.GetJobDevice(SystemT::JM_MeasJob);
  if (job.Device == SystemT::eNone) job.Device = SystemT::GetDefaultDevice();
  ABL::JobModelC model(job.Device);
  model.SetName(FindFreeJobName(name, job.Device));
  model.SetCreator(GetText(MI_PlotDeskUser));
  model.SetCoordSystem(wanted.IsNull() ? GetCoordSystem(ABL::GetMeasJob()) : wanted);
  if (!ABL::JobManagementControllerC::CreateNewJob(&model, false)) return false;
  job.DbInfo = model.GetDBInfo();
  job.JobName = name;
  return true;
}

bool AppModel::ReadDbTask() {
  return ReadJob(GetTaskJob(), [this] {
    TaskDbAccessor task;
    const ODM::DbApplicationRefC record = FindAppRecord(*GetTaskJob());
    if (!record.IsValid() || !task.AttachResults(record, false)) return;
    m_task.RecordId = record.GetUniqueId();
    m_task.Status = task.GetStatus();
    if (m_task.Status == TS_New || m_task.Status == TS_Changed) m_task.Status = TS_Open;
    m_reopened = GUIEx::IsoStringToTime(task.GetText("Reopened"));
    for (int i = 0; i < TaskDbAccessor::REMARKS; ++i) SetItemVal(MI_TaskRemarkLn1 + i, task.GetRemark(i));
  });
}

bool AppModel::StoreDbTask(bool sent) {
  ODM::DbDatabaseC* job = GetTaskJob();
  if (!QTN_ASSERT(JobHlp.IsOpen())) return false;
  m_jobs.Forget(m_jobInfo);
  const double now = BSS::ClockC::Instance().Now();
  return ABL::WriteToJob(job, [&] {
    ODM::DbApplicationRefC record = FindAppRecord(*job);
    if (!record.IsValid()) {
      SDI::VersionC version;
      QTN_ASSERT(ABL::AppConfigModelC::ReadAppVersion(JBC_APP_ID, version));
      record =
          job->Add(ODM::DbApplicationC(RECORD_NAME, ODM::DbApplicationC::AK_Common, JBC_APP_ID, version.GetNumber()));
    }
    m_task.RecordId = record.GetUniqueId();
    record->SetTime(now);
    if (const auto instrument = GetInstrument(job); instrument.IsValid()) {
      record->SetInstrument(instrument);
      m_task.InstrumentId = instrument->GetData().GetSerialNumber();
    }
    TaskDbAccessor task;
    if (!task.AttachResults(record)) return false;
    task.ClearRemarks();
    const auto remarks = GetRemarks();
    for (int i = 0; i < TaskDbAccessor::REMARKS; ++i) task.SetRemark(i, remarks[size_t(i)]);
    task.SetStatus(m_task.Status);
    if (!(m_jobInfo.GetJobName() == m_task.Name)) task.SetText("TaskNo", m_task.Name);
    if (sent) task.SetDate("Sent", now);
    if (!m_isListed) return true;
    task.SetCount("StakedNb", int(m_task.CountStaked()));
    task.SetText("Type", m_tasks.GetAppType());
    task.SetText("TypeAR", m_tasks.GetAppTypeAR());
    task.SetText("TypeEN", m_tasks.GetAppTypeEN());
    task.SetText("Plot", m_tasks.GetPlot());
    task.SetText("Zone", m_tasks.GetZone());
    task.SetText("Sector", m_tasks.GetSector());
    task.SetDate("CreationDate", GUIEx::IsoStringToTime(m_tasks.GetTaskDate()));
    task.SetDate("SurveyDate", GUIEx::IsoStringToTime(m_tasks.GetSurveyDueDate()));
    task.SetArea("DesignArea", GetDesignArea(m_task.Points));
    task.SetArea("MeasuredArea", GetMeasuredArea(m_task.Points));
    std::vector<StringC> corners;  // as the job calls them: reports list them all
    for (const TaskPoint& point : m_task.Points) {
      const auto corner = job->Get<ODM::DbTechnicalPointC>(point.m_qvbId);
      corners.push_back(corner.IsValid() ? corner->GetPointId() : point.id);
    }
    task.SetCorners(corners);
    return true;
  });
}

bool AppModel::WriteDesignPoints() {
  QvbHelper helper(GetTaskJob());
  const TaskCfg type = GetCurrentTaskCfg();
  const auto record = GetTaskJob()->Get<ODM::DbApplicationC>(m_task.RecordId);
  if (!helper.UpdatePoints(m_task.Points, record, m_tasks.GetPlot(), m_tasks.GetSector())) return false;
  if (!helper.UpdateStaked(m_task.Points, m_reopened) || !helper.UpdateStakedCode(m_task.Points, type.DefaultCode) ||
      !helper.RefreshQvbPoints(m_task.Points) ||
      !(type.Options.test(TaskCfg::TO_CreateArea) ? helper.UpdateAreas(m_task.Points) : helper.RemoveAreas()))
    return false;
  if (m_task.Status == TS_Staked && !AllPointsStaked()) m_task.Status = TS_New;
  return true;
}

bool AppModel::AllPointsStaked() const {
  return !m_task.Points.empty() && m_task.CountStaked() == m_task.Points.size();
}

bool AppModel::UpdateStaked(bool hasStored) {
  if (!m_isListed) return true;
  const auto isInJob = [this](const TaskPoint& corner) {
    return GetTaskJob()->Get<ODM::DbTechnicalPointC>(corner.m_qvbId).IsValid();
  };
  if (!std::ranges::all_of(m_task.Points, isInJob) && !WriteDesignPoints()) return false;  // deleted in front
  QvbHelper helper(GetTaskJob());
  const TaskCfg type = GetCurrentTaskCfg();
  if (!helper.UpdateStaked(m_task.Points, m_reopened) || !helper.UpdateStakedCode(m_task.Points, type.DefaultCode) ||
      !helper.RefreshQvbPoints(m_task.Points) ||
      (type.Options.test(TaskCfg::TO_CreateArea) && !helper.UpdateAreas(m_task.Points)))
    return false;
  int& status = m_task.Status;
  if (status == TS_Rejected && !hasStored) return true;
  if (AllPointsStaked())
    status = status == TS_Sent ? TS_Sent : TS_Staked;
  else if (status == TS_Staked || (status <= TS_Open && m_task.CountStaked() > 0))
    status = TS_Started;
  return true;
}

// ---- What goes back with it

StringC AppModel::GetReportStylesheet(int reportKind) const {
  const auto report = std::ranges::find(REPORT_KINDS, reportKind);
  if (!QTN_ASSERT(report != REPORT_KINDS.end())) return {};
  bool isUsed = false;
  StringC name;
  const StringC entry = GetCurrentTaskCfg().Report[size_t(report - REPORT_KINDS.begin())];
  if (!ParseReportEntry(entry, isUsed, name) || !isUsed) return {};
  return IO::Path::Combine(IO::Utils::GetFolderPath(SystemT::eLocalMemory, IO::F_Stylesheets),
                           IO::Path::GetFileName(name));
}

void AppModel::BuildAttachmentList() {
  const TaskCfg type = GetCurrentTaskCfg();
  m_task.Attachments.clear();
  const auto want = [&](int kind, bool isWanted) {
    if (isWanted) m_task.Attachments.push_back({.kind = kind});
  };
  for (size_t i = 0; i < type.ReqSign.size(); ++i) want(AK_Signature1 + int(i), type.ReqSign[i]);
  want(AK_Drawing, type.Options.test(TaskCfg::TO_CreateDxf));
  want(AK_Job, type.Options.test(TaskCfg::TO_AttachRawJob));
  for (size_t i = 0; i < type.Report.size(); ++i) want(REPORT_KINDS[i], IsReportUsed(type.Report[i]));
  ReadAttachments();
}

// A signature counts from the time on when it was written; the picture that it was made from tells.
void AppModel::ReadAttachments() {
  std::array<double, 4> signedAt{};
  ReadJob(GetTaskJob(), [&] {
    for (const auto& image : ODM::DbImgImageExtentC(*GetTaskJob()).Select()) {
      const int kind = GetAttachmentKind(image->GetName());
      if (!IsSignature(kind)) continue;
      double& time = signedAt[size_t(kind - AK_Signature1)];
      time = std::max(time, image->GetTime());
    }
  });
  int further = AK_Further;
  const std::filesystem::path folder = GetAttachmentFolder(*GetTaskJob());
  for (const StringC& path : IO::Directory::GetFiles(StringC::FromPath(folder), L"*")) {
    if (!BSS::LiesIn(path.ToPath(), folder.parent_path())) continue;  // a link, or the folder is one
    const StringC name = IO::Path::GetFileName(path);
    int kind = GetAttachmentKind(name);
    if (IsSignature(kind) && signedAt[size_t(kind - AK_Signature1)] < m_reopened) continue;
    if (kind == AK_Further || (kind == AK_Drawing && !(name == GetDrawingName(m_task.Name)))) kind = further++;
    m_task.SetAttachment({kind, IsSignature(kind) ? name : StringC(), path.ToPath()});
  }
  std::ranges::stable_sort(m_task.Attachments, {}, &Attachment::kind);
}
}
