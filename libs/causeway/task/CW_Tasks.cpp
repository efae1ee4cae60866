#include <charconv>

#include "CW_Texts.h"
#include "app/Helpers.h"
#include "base/Clock.h"
#include "causeway/config/CW_Config.h"
#include "causeway/design/CW_RoadLayer.h"
#include "causeway/setout/CW_SetoutModel.h"
#include "causeway/task/CW_RoadTask.h"
#include "causeway/task/CW_TaskData.h"
#include "gui/Progress.h"
#include "job/Filters.h"

namespace CW {
using WizardT = ObjectWizardModelC;
namespace {
constexpr const wchar_t* APPLICATION = L"ApplCauseway";
constexpr size_t ROLE_LENGTH = 3, NAME_LENGTH = 15;
constexpr int ALONE_KIND = 2;
enum { HINGE_AtHeight = 0, HINGE_OnTerrain = 3 };  // types of a manual slope's hinge

int GetType() { return ConfigContainerC::Instance()->GetActiveSetoutType(); }

bool HasManualSlope() {
  const int type = GetType();
  return type == SO_ManualSlope || type == SO_CheckManualSlope || type == SO_LocalSlope || type == SO_CheckLocalSlope;
}

struct RoleS {
  std::initializer_list<int> types;
  const char* name;
  TextTokenT text;
};
const RoleS* FindRole(int setoutType) {
  static const RoleS ROLES[] = {{{SO_Line, SO_CheckLine}, "Stl", V_CW_STRINGLINE_TOK},
                                {{SO_Slope, SO_CheckSlope}, "Slp", V_CW_SLOPE_TOK},
                                {{SO_XSlope, SO_CheckXSlope}, "XSl", V_CW_XSLOPE_TOK},
                                {{SO_ManualSlope, SO_CheckManualSlope}, "MSl", V_CW_MANUALSLOPE_TOK},
                                {{SO_Crown, SO_CheckCrown}, "Cro", V_CW_CROWN_TOK},
                                {{SO_Layer, SO_CheckLayer}, "Lay", V_CW_LAYER_TOK},
                                {{SO_LocalLine, SO_CheckLocalLine}, "ISt", V_CW_INDIV_STRINGLINE_TOK},
                                {{SO_LocalSlope, SO_CheckLocalSlope}, "LMS", V_CW_INDV_MANUALSLOPE_TOK},
                                {{SO_CheckDtm}, "DTM", V_CW_DTM_TOK}};
  for (const RoleS& role : ROLES)
    if (std::find(role.types.begin(), role.types.end(), setoutType) != role.types.end()) return &role;
  return nullptr;
}
}

bool LastUsedItemC::Compare::operator()(const LastUsedItemC* a, const LastUsedItemC* b) const {
  if (!a || !b) return a && !b;
  return Order == SORT_Name ? a->Name < b->Name : Order == SORT_Stamp && a->LastUsed > b->LastUsed;
}

const char* WizardT::GetRoleNameAbbr(int setoutType) const {
  const RoleS* role = FindRole(setoutType);
  return QTN_ASSERT(role) ? role->name : "";
}
StringC WizardT::GetTaskTypeStr() const {
  const RoleS* role = FindRole(GetType());
  return QTN_ASSERT(role) ? Text(role->text) : StringC();
}
std::unique_ptr<DbRoadTaskAccessorC> WizardT::CreateTaskAccessor() const {
  return std::make_unique<DbRoadTaskAccessorC>();
}
void WizardT::OnStoreTask(DbRoadTaskAccessorC&) {}
void WizardT::OnLoadTask(DbRoadTaskAccessorC&) {}

// ---- Where tasks lie

ODM::DbDatabaseC* WizardT::GetSetoutDataJob() const {
  using JobsT = ABL::AppSystemInfoC;
  return GetType() == SO_CheckDtm ? JobsT::Instance()->GetJobDatabase(JobsT::JM_DtmJob)
                                  : ConfigContainerC::Instance()->GetActiveJob();
}

// Within the caller's transaction
bool WizardT::FindApplication(ODM::DbDatabaseC& job) {
  m->application = job.FindApplication(APPLICATION, ODM::DbApplicationC::AT_Causeway);
  if (m->application.IsNull()) {
    m->application =
        job.Add(ODM::DbApplicationC(APPLICATION, ODM::DbApplicationC::AK_Common, ODM::DbApplicationC::AT_Causeway, 1));
    m->application->SetTime(BSS::ClockC::Instance().NowUtc());
  }
  m->application->SetModificationTime(BSS::ClockC::Instance().NowUtc());
  return true;
}

// Kind of set-out and time of the last use, which orders the list; a point whatever the language
std::string WizardT::GetRecordName() const {
  std::array<char, 32> time{};
  const auto end = std::to_chars(time.data(), time.data() + time.size(), BSS::ClockC::Instance().NowUtc(),
                                 std::chars_format::fixed, 6);
  return (GetRoleNameAbbr(GetType()) + std::string(time.data(), end.ptr)).substr(0, NAME_LENGTH);
}

// ---- One task

bool WizardT::StoreTask(bool overwrite) {
  ODM::DbDatabaseC* job = GetSetoutDataJob();
  const auto accessor = CreateTaskAccessor();
  if (!QTN_ASSERT(job && accessor)) return false;
  const bool isThere = overwrite && (!m->taskJob || m->taskJob == job);  // not in another design
  uint32_t id = 0;
  const bool isStored = ABL::WriteToJob(job, [&] {
    if (!FindApplication(*job)) return false;
    const auto record =
        isThere ? job->Get<ODM::DbGenericResultC>(m->taskId) : job->Add(ODM::DbGenericResultC("", ALONE_KIND));
    if (record.IsNull()) return false;
    const double now = BSS::ClockC::Instance().NowUtc();
    if (!isThere) record->SetApplication(m->application), record->SetTime(now);
    record->SetModificationTime(now);
    record->SetTypeName(GetRecordName());
    if (!accessor->Attach(&*record)) return false;
    accessor->Store(m->task);
    accessor->SetSelectedLayer(uint32_t(GetType() == SO_CheckDtm ? m->task.SelectedDtm : m->task.SelectedLayer));
    accessor->SetSelectedLine(GetSelectedLineId(LINE_Centre).GetUniqueId(), LINE_Centre);
    accessor->SetPlotChainage(m->plotChainage);
    const SetoutModelC* model = ConfigContainerC::Instance()->GetActiveSetoutModel();
    if (model && HasManualSlope()) {
      accessor->StoreManualSlope(*model);
      if (model->GetLong(MVI_ManHngType) == HINGE_OnTerrain)
        accessor->SetManualSlopeHingeDtmLayer(uint32_t(m->task.SelectedDtm));
    }
    OnStoreTask(*accessor);
    id = record.GetUniqueId();
    return true;
  });
  if (!isStored) return false;
  m->taskId = id, m->taskJob = job, m->areTasksLoaded = false;
  StoreSetoutData();
  return true;
}

bool WizardT::LoadTask(uint32_t id) {
  const GUI::BusyC busy;
  ODM::DbDatabaseC* job = GetSetoutDataJob();
  const auto accessor = CreateTaskAccessor();
  if (!QTN_ASSERT(job && accessor)) return false;
  // It counts as used now; a job that can't be written leaves the former task
  const bool isOpen = ABL::WriteToJob(job, [&] {
    const auto record = job->Get<ODM::DbGenericResultC>(id);
    if (record.IsNull() || record->GetTypeName().substr(0, ROLE_LENGTH) != GetRoleNameAbbr(GetType())) return false;
    record->SetTypeName(GetRecordName());
    return accessor->Attach(&*record);
  });
  if (!isOpen) return false;

  const size_t formerLayer = m->task.SelectedLayer, formerDtm = m->task.SelectedDtm;
  accessor->Load(m->task);
  m->task.SelectedLayer = formerLayer, m->task.SelectedDtm = formerDtm;
  const uint32_t index = accessor->GetSelectedLayer();
  GetType() == SO_CheckDtm ? SetSelectedDTM(index) : SetSelectedLayer(index);
  m->plotChainage = accessor->GetPlotChainage();
  if (const auto layer = GetSelectedLayer()) {  // lines that the design has no more
    for (auto& line : m->task.Lines)
      if (!layer->GetStringlineById(line.GetUniqueId())) line.Init();
    if (const uint32_t centreline = accessor->GetSelectedLine(LINE_Centre); layer->GetStringlineById(centreline))
      QTN_ASSERT(SetSelectedLine({centreline, SRC_RoadJob, nullptr}, LINE_Centre));
  }
  OnLoadTask(*accessor);
  m->backup = m->task;
  m->taskId = id, m->taskJob = job, m->areTasksLoaded = false;

  SetoutModelC* model = ConfigContainerC::Instance()->GetActiveSetoutModel();
  if (!model) return true;
  const auto orZero = [](const RCL::DoubleC& value) { return value.IsValid() ? value : RCL::DoubleC(0.0); };
  model->InitSetoutData(0);
  if (!ConfigContainerC::Instance()->IsCheckSetoutActive()) {
    for (int item : {MVI_DefSta, MVI_DefStaBase, MVI_DefStaLast}) model->SetChainage(item, accessor->GetDefSta());
    model->SetDouble(MVI_DefStaInc, orZero(accessor->GetDefStaInc()));
  }
  model->SetDouble(MVI_DefHosStkRef, orZero(accessor->GetDefHosStkRef()));
  model->SetDouble(MVI_DefVosStkRef, orZero(accessor->GetDefVosStkRef()));
  if (!HasManualSlope()) return true;
  accessor->LoadManualSlope(*model);
  using JobsT = ABL::AppSystemInfoC;
  if (model->GetLong(MVI_ManHngType) != HINGE_OnTerrain) return true;
  if (!JobsT::Instance()->GetJobDatabase(JobsT::JM_DtmJob)) {
    model->SetLong(MVI_ManHngType, HINGE_AtHeight);
  } else if (GetDTMFromDb() && SetSelectedDTM(accessor->GetManualSlopeHingeDtmLayer())) {
    m->backup.SelectedDtm = m->task.SelectedDtm;
  }
  return true;
}

bool WizardT::StoreSetoutData() const {
  const SetoutModelC* model = ConfigContainerC::Instance()->GetActiveSetoutModel();
  ODM::DbDatabaseC* job = m->taskJob ? m->taskJob.Get() : GetSetoutDataJob();
  if (!QTN_ASSERT(model) || !job) return false;
  if (m->taskId == 0) return true;
  return ABL::WriteToJob(job, [&] {
    const auto record = job->Get<ODM::DbGenericResultC>(m->taskId);
    const auto accessor = CreateTaskAccessor();
    if (record.IsNull() || !accessor->Attach(&*record)) return false;
    if (GetType() != SO_CheckDtm) {
      accessor->SetDefSta(model->GetChainage(MVI_DefSta));
      accessor->SetDefStaInc(model->GetDouble(MVI_DefStaInc));
    }
    if (!model->GetBool(MVI_ApplyDefOff)) return true;  // the offsets stay for the next time
    accessor->SetDefHosStkRef(model->GetDouble(MVI_DefHosStkRef));
    accessor->SetDefVosStkRef(model->GetDouble(MVI_DefVosStkRef));
    return true;
  });
}

bool WizardT::DeleteTask(uint32_t id) {
  ODM::DbDatabaseC* job = GetSetoutDataJob();
  const auto isMeant = [=](const auto& task) { return task->Id == id; };
  if (!LoadAllTasks(false) || std::none_of(m->tasksByName.begin(), m->tasksByName.end(), isMeant)) return false;
  const bool isDeleted = ABL::WriteToJob(job, [&] {
    auto record = job->Get<ODM::DbGenericResultC>(id);
    if (!record.IsNull()) record.Delete();
    return true;
  });
  if (!isDeleted) return false;
  std::erase_if(m->tasksByName, isMeant), std::erase_if(m->tasksByStamp, isMeant);
  if (m->taskId == id) m->taskId = 0;
  return true;
}

// ---- All tasks

bool WizardT::LoadAllTasks(bool reload) {
  ODM::DbDatabaseC* job = GetSetoutDataJob();
  if (m->areTasksLoaded && !reload && m->tasksJob == job) return true;
  m->tasksByName.clear(), m->tasksByStamp.clear(), m->areTasksLoaded = false;
  m->tasksJob = job;
  if (!job) return false;
  const std::string role = GetRoleNameAbbr(GetType());
  const auto application = job->FindApplication(APPLICATION, ODM::DbApplicationC::AT_Causeway);
  ODM::DbGenericResultAloneFilterC isAlone;
  const ODM::DbGenericResultFilterListC filters{&isAlone};
  ODM::DbGenericResultIteratorC records;
  if (!application.IsNull()) ODM::DbGenericResultExtentC(*job).Select(records, &filters);
  for (bool more = records.First(); more; more = records.Next()) {
    const auto record = records.GetCurrent();
    const std::string name = record->GetTypeName();
    if (!(record->GetApplication() == application) || name.substr(0, ROLE_LENGTH) != role) continue;
    auto item = MakePtr<TaskItemC>();
    const DbRoadTaskAccessorC task(&*record);
    item->Id = record.GetUniqueId(), item->Stored = record->GetTime();
    std::from_chars(name.data() + role.size(), name.data() + name.size(), item->LastUsed);
    item->Name = task.GetText("_TaskName"), item->Creator = task.GetText("_TaskCreator");
    item->Description = task.GetText("_TaskDescrip1") + L" " + task.GetText("_TaskDescrip2");
    m->tasksByName.push_back(item);
  }
  m->tasksByStamp = m->tasksByName;
  const auto sort = [](auto& tasks, SortOrderT order) {
    std::stable_sort(
        tasks.begin(), tasks.end(),
        [compare = LastUsedItemC::Compare{order}](const auto& a, const auto& b) { return compare(a.Get(), b.Get()); });
  };
  sort(m->tasksByName, SORT_Name), sort(m->tasksByStamp, SORT_Stamp);
  m->areTasksLoaded = true;
  return true;
}
uint16_t WizardT::GetTaskCount() const { return uint16_t(m->tasksByName.size()); }
const TaskItemC* WizardT::GetTask(uint16_t i, SortOrderT order) const {
  const auto& tasks = order == SORT_Name ? m->tasksByName : m->tasksByStamp;
  return i < tasks.size() ? tasks[i].Get() : nullptr;
}
bool WizardT::IsTaskNameExists(const StringC& name) const {
  return std::any_of(m->tasksByName.begin(), m->tasksByName.end(),
                     [&](const auto& task) { return task->Name == name; });
}
bool WizardT::SelectTaskByName(const StringC& name) {
  for (const auto& task : m->tasksByName) {
    if (name.IsEmpty() || !(task->Name == name)) continue;
    m->taskId = task->Id, m->taskJob = m->tasksJob;
    return true;
  }
  return false;
}
StringC WizardT::GetDefaultTaskName() const {
  const StringC type = GetTaskTypeStr();
  StringC name;
  int number = 0;
  do {
    name = type + StringC(std::to_wstring(++number));
  } while (IsTaskNameExists(name));
  return name;
}
}
