#include "service/JBC_Commands.h"

#include <semaphore>

#include "brannlib/run/GUIEx_Background.h"
#include "brannlib/run/GUIEx_Progress.h"
#include "brannlib/run/UTLEx_ThisApp.h"
#include "model/JBC_AppModel.h"
#include "model/JBC_Messages.h"
#include "report/JBC_Reporter.h"

namespace JBC {
namespace {
constexpr int TYPE_Repetition = 51;  // its corners are known: what was not staked out again goes back as designed
}

AnswerS RunExchange(const StringC& caption, const std::function<AnswerS(PlotDesk&)>& work) {
  struct FinishedS {
    std::binary_semaphore& isFinished;
    ~FinishedS() { isFinished.release(); }
  };
  const auto service = CreatePlotDesk();
  AnswerS answer;
  std::binary_semaphore isFinished{0};
  GUIEx::ProgressDialog progress;
  progress.SetCaption(caption);
  progress.ShowCancelKey();
  GUIEx::BackgroundC background;
  const bool isStarted = background.Start(
      [&](const std::stop_token& stop) {
        const FinishedS finished{isFinished};
        const std::stop_callback cancel(stop, [&] { service->Cancel(); });
        answer = work(*service);
        return 0;
      },
      [](int) {});
  while (isStarted && !isFinished.try_acquire_for(std::chrono::milliseconds(50))) {
    progress.UpdateProgress(service->GetPercent());
    if (progress.IsAborted()) background.Cancel();
  }
  return answer;
}

bool RunAndTell(const StringC& caption, const std::function<AnswerS(PlotDesk&)>& work) {
  using BoxT = GUI::MessageDialogC;
  constexpr int number = 8001;  // whatever the outcome is
  const AnswerS answer = RunExchange(caption, work);
  UTLEx::ThisAppC::Log().Write(answer.isDone ? LOG::Info : LOG::Error, "%s",
                               answer.isCancelled ? StringC(L"Cancelled") : answer.message);
  if (!answer.message.IsEmpty())
    GUI::ShowMessage(answer.isDone ? BoxT::MT_Info : BoxT::MT_Error, number, answer.message);
  return answer.isDone;
}

bool CmdDownloadTasks::Execute() {
  if (!m_model.HasCredentials()) return false;
  const ServiceS service = m_model.GetService();
  const auto file = m_model.GetTasksFilePath();
  if (!RunAndTell(Text(L_JBC_CONNECTING), [&](PlotDesk& desk) { return desk.GetQvbTasks(service, file); }))
    return false;
  m_model.LoadJson();
  m_model.SyncTaskStates();
  return true;
}

// ---- Back to the office

bool CmdRejectTask::CanExecute() { return m_model.IsTaskActivated(); }
bool CmdRejectTask::Execute() {
  if (!m_model.HasCredentials()) return false;
  const ServiceS service = m_model.GetService();
  ActiveTask& task = m_model.GetTask();
  UTLEx::ThisAppC::Log().Write(LOG::Detail, "Rejecting task %s", task.Name);
  const auto remarks = m_model.GetRemarks();
  if (!RunAndTell(Text(L_JBC_SENDING), [&](PlotDesk& desk) { return desk.SendTask(service, task, remarks, true); }))
    return m_model.StoreDbTask(), false;  // the reason waits for the next try
  task.Status = TS_Rejected;
  m_model.StoreDbTask(true);
  return true;
}

bool CmdSendTask::CanExecute() { return m_model.IsTaskActivated(); }

bool CmdSendTask::ChoosePoints(std::vector<TaskPoint>& chosen) const {
  const ActiveTask& task = m_model.GetTask();
  const StringC code = m_model.GetCurrentTaskCfg().DefaultCode;
  for (TaskPoint point : task.Points) {
    if (!point.IsStaked() && task.Type != TYPE_Repetition) continue;
    if (!point.IsStaked()) {
      point.staked = point.design;
      point.code = code + L" " + point.code;
    }
    chosen.push_back(std::move(point));
  }
  const size_t missing = task.Points.size() - chosen.size();
  return missing == 0 || Ask(M_JBC_UNSTAKED_POINTS, missing);
}

bool CmdSendTask::MakeFiles() const {
  ActiveTask& task = m_model.GetTask();
  Reporter reporter(m_model);
  const auto make = [&](int kind, const std::function<bool(std::filesystem::path&)>& write) {
    std::filesystem::path path;
    if (!write(path)) return Refuse(M_JBC_NOT_MADE, GetAttachmentLabel(kind));
    task.SetAttachment({kind, {}, path});
    return true;
  };
  for (const int kind : REPORT_KINDS) {
    const StringC styleSheet = m_model.GetReportStylesheet(kind);
    if (!styleSheet.IsEmpty() && !make(kind, [&](auto& path) { return reporter.CreateReport(path, styleSheet, kind); }))
      return false;
  }
  const auto options = m_model.GetCurrentTaskCfg().Options;
  return (!options.test(TaskCfg::TO_CreateDxf) ||
          make(AK_Drawing, [&](auto& path) { return reporter.ExportDxf(path); })) &&
         (!options.test(TaskCfg::TO_AttachRawJob) || make(AK_Job, [&](auto& path) { return reporter.ZipJob(path); }));
}

bool CmdSendTask::CheckFiles() const {
  for (const Attachment& attachment : m_model.GetTask().Attachments)
    if (attachment.kind < AK_Further && !HasContent(attachment.path))
      return Refuse(M_JBC_FILE_MISSING, GetAttachmentLabel(attachment.kind));
  return true;
}

bool CmdSendTask::Execute() {
  if (!m_model.HasCredentials() || !m_model.MeasureInTaskJob() || !m_model.UpdateStaked()) return false;
  ActiveTask& task = m_model.GetTask();
  UTLEx::ThisAppC::Log().Write(LOG::Detail, "Sending task %s", task.Name);
  std::vector<TaskPoint> points;
  if (!ChoosePoints(points) || !MakeFiles() || !CheckFiles()) return false;
  ActiveTask sent = task;
  sent.Points = std::move(points);
  std::erase_if(sent.Attachments, [](const Attachment& attachment) { return !HasContent(attachment.path); });
  const ServiceS service = m_model.GetService();
  const auto remarks = m_model.GetRemarks();
  if (!RunAndTell(Text(L_JBC_SENDING), [&](PlotDesk& desk) { return desk.SendTask(service, sent, remarks, false); }))
    return false;
  if (const Attachment* job = task.FindAttachment(AK_Job)) {
    std::error_code error;
    std::filesystem::remove(job->path, error);
  }
  task.Status = TS_Sent;
  m_model.StoreDbTask(true);
  return true;
}
}
