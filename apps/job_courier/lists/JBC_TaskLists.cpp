#include "lists/JBC_TaskLists.h"

#include "base/Cpi.h"
#include "brannlib/run/GUIEx_Util.h"
#include "gui/Menu.h"
#include "lists/JBC_Viewers.h"
#include "model/JBC_Messages.h"

namespace JBC {
namespace {
constexpr unsigned ARCHIVE_InboxView = 9, ARCHIVE_OutboxView = 10;
}

// ---- TasksController

TasksController::TasksController(AppModel& model, TextTokenT title, unsigned viewArchive)
    : m_model(model), m_viewArchive(viewArchive) {
  SetTextApplId(JBC_APP_ID);
  SetTitle(Text(title));
}

void TasksController::AddTable(GUI::ListIteratorC& rows, const TaskTablePage::LayoutS& layout) {
  m_table = AddDialog(DLG_Tasks, std::make_unique<TaskTablePage>(rows, layout), true);
  m_table->LoadView(m_viewArchive);
  m_onTable.Attach(m_table->GetTable()->GetSubject());
}

void TasksController::Reload() {
  ReadRows();
  m_table->Reload();
  UpdateFunctionKeys();
}

void TasksController::OpenTaskEditor(TaskController::ModeT mode) {
  QTN_ASSERT(Run(CTL_TaskEditor, [&] { return std::make_unique<TaskController>(m_model, mode); }));
}

void TasksController::OnActiveControllerClosed(int id, int result) {
  ControllerC::OnActiveControllerClosed(id, result);
  RemoveController(id);
  if (id == CTL_TaskEditor) m_model.ClearTask();
}

void TasksController::OnShown() {
  m_model.GetJobs().DropDeleted();
  Reload();
}

void TasksController::OnControllerClosed(int result) {
  ControllerC::OnControllerClosed(result);
  m_table->StoreView(m_viewArchive);
}

// ---- TasksJsonController

TasksJsonController::TasksJsonController(AppModel& model)
    : TasksController(model, T_JBC_INBOX, ARCHIVE_InboxView), m_tasks(model.GetTasks()) {
  if (m_tasks.IsEmpty()) m_model.LoadJson();
  const StringC type = Text(MD_JBC_TASK_TYPE);
  const auto getCells = [this] {
    const auto date = FormatDateAndTime(GUIEx::IsoStringToTime(m_tasks.GetTaskDate()));
    return std::vector<StringC>{m_tasks.GetTaskName(),
                                date[0],
                                date[1],
                                Text(V_JBC_MEASURED_COUNT, m_tasks.GetStakedCount(), m_tasks.GetPointCount()),
                                m_tasks.GetAppType(),
                                m_tasks.GetAppTypeEN(),
                                m_tasks.GetAppTypeAR(),
                                m_tasks.GetZone(),
                                m_tasks.GetSector(),
                                m_tasks.GetPlot()};
  };
  AddTable(m_tasks, {.titles = {HostText(HOST_Name), Text(MD_JBC_TASK_CREATION_DATE), Text(MD_JBC_TASK_CREATION_TIME),
                                Text(MD_JBC_STAKED_NB), type, type, type, Text(MD_JBC_TASK_ZONE),
                                Text(MD_JBC_TASK_SECTOR), Text(MD_JBC_TASK_PLOT)},
                     .views = {{0, 1, 2, 3}, {0, 7, 8, 9}, {5, 0, 4}, {6, 0, 4}},
                     .getCells = getCells});
}

void TasksJsonController::UpdateFunctionKeys() {
  const bool hasTasks = !m_tasks.IsEmpty();
  const auto show = [this](int key, const StringC& text, bool isShown) {
    if (isShown)
      SetFunctionKey(key, text, this);
    else
      RemoveFunctionKey(key);
  };
  show(GUI::FK1, HostText(HOST_Continue), true);
  show(GUI::FK2, Text(K_JBC_ATTACHMENTS), hasTasks);
  show(GUI::FK3, Text(K_JBC_INFO), hasTasks);
  show(GUI::FK6, Text(K_JBC_SEND), hasTasks && m_tasks.GetStakedCount() > 0);
  show(GUI::SHFK4, HostText(HOST_Delete), hasTasks && m_tasks.GetStatus() != TS_New);
  show(GUI::SHFK5, Text(K_JBC_REJECT), hasTasks);
  RefreshFunctionKeys();
}

void TasksJsonController::OnF1Pressed() {
  if (m_tasks.IsEmpty())
    Close(GUI::EC_KEY_ESC);
  else if (m_model.ActivateQvbTask(m_tasks.GetTaskName()))
    Close(GUI::EC_KEY_CONT);
  else
    Reload();
}

void TasksJsonController::Open(TaskController::ModeT mode) {
  if (m_model.ActivateQvbTask(m_tasks.GetTaskName()))
    OpenTaskEditor(mode);
  else
    Reload();
}
void TasksJsonController::OnF2Pressed() { Open(TaskController::Edit); }
void TasksJsonController::OnF6Pressed() { Open(TaskController::Send); }
void TasksJsonController::OnSHF5Pressed() { Open(TaskController::Reject); }

void TasksJsonController::OnF3Pressed() {
  QTN_ASSERT(Run(CTL_TaskView, [this] { return std::make_unique<JsonTaskViewerController>(m_tasks); }));
}

void TasksJsonController::OnSHF4Pressed() {
  const QvbItem* job = m_model.GetJobs().Find(m_tasks.GetTaskName());
  if (job && Ask(M_JBC_CONFIRM_DELETE) && m_model.DeleteJob(*job)) Reload();
}

// ---- TasksDbController

bool TasksDbController::TaskDbListIterator::GetElementImage(StringC& url) const {
  const bool isSent = m_jobs.GetRecord(GetElement()).status == TS_Sent;
  url = GUI::GetAppResourceUrl(JBC_APP_ID, isSent ? L"TaskSent.png" : L"TaskRejected.png");
  return true;
}

TasksDbController::TasksDbController(AppModel& model)
    : TasksController(model, T_JBC_OUTBOX, ARCHIVE_OutboxView),
      m_rows(model.GetJobs().GetReturned()),
      m_jobs(model.GetJobs(), m_rows) {
  m_jobs.Reset();
  const StringC type = Text(MD_JBC_TASK_TYPE);
  AddTable(m_jobs, {.titles = {HostText(HOST_Name), Text(MD_JBC_TASK_CREATION_DATE), Text(MD_JBC_TASK_CREATION_TIME),
                               HostText(HOST_Device), Text(MD_JBC_STAKED_NB), type, type, type, Text(MD_JBC_TASK_ZONE),
                               Text(MD_JBC_TASK_SECTOR), Text(MD_JBC_TASK_PLOT)},
                    .views = {{0, 1, 2, 4, 3}, {0, 8, 9, 10}, {6, 0, 5}, {7, 0, 5}},
                    .getCells = [this] { return GetCells(); }});
}

std::vector<StringC> TasksDbController::GetCells() const {
  const QvbItem& job = m_jobs.GetElement();
  const TaskRecordS& record = m_model.GetJobs().GetRecord(job);
  const auto date = FormatDateAndTime(record.sent);
  StringC device;
  CPI::Sensor()->GetDeviceName(job.Device, 0, device);
  return {job.JobName,
          date[0],
          date[1],
          device,
          Text(V_JBC_MEASURED_COUNT, record.stakedCount, record.pointCount),
          record.type,
          record.typeEN,
          record.typeAR,
          record.zone,
          record.sector,
          record.plot};
}

void TasksDbController::ReadRows() {
  const StringC marked = m_jobs.IsEmpty() ? StringC() : m_jobs.GetElementStr();
  m_rows = m_model.GetJobs().GetReturned();
  if (!m_jobs.Search(marked, false) && m_jobs.GetIndex() >= m_rows.size()) m_jobs.Reset(true);
}

void TasksDbController::UpdateFunctionKeys() {
  SetFunctionKey(GUI::FK1, HostText(HOST_Continue), this);
  if (m_rows.empty()) {
    RemoveFunctionKey(GUI::FK2);
    RemoveFunctionKey(GUI::FK4);
  } else {
    SetFunctionKey(GUI::FK2, Text(K_JBC_ATTACHMENTS), this);
    SetFunctionKey(GUI::FK4, HostText(HOST_Delete), this);
  }
  RefreshFunctionKeys();
}

void TasksDbController::OnF1Pressed() { Close(m_rows.empty() ? GUI::EC_KEY_ESC : GUI::EC_KEY_CONT); }

void TasksDbController::OnF2Pressed() {
  if (m_model.ActivateQvbTask(m_jobs.GetElementStr())) OpenTaskEditor(TaskController::Display);
}

void TasksDbController::OnF4Pressed() {
  if (!Ask(M_JBC_CONFIRM_DELETE) || !m_model.DeleteJob(m_jobs.GetElement())) return;
  m_jobs.Delete();
  Reload();
}
}
