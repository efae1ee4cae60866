#pragma once
#include "base/RefCount.h"
#include "service/JBC_PlotDesk.h"

namespace JBC {
class AppModel;

// One exchange with the service, beside the user interface: a box shows how far it is, with a key to cancel it. The
// message is left to the caller.
AnswerS RunExchange(const StringC& caption, const std::function<AnswerS(PlotDesk&)>& work);
// The same with the outcome told to the user. False: it failed, or he has cancelled it.
bool RunAndTell(const StringC& caption, const std::function<AnswerS(PlotDesk&)>& work);

// Commands tell the user what became of them.
class CmdDownloadTasks : public UTL::CommandI {
 public:
  explicit CmdDownloadTasks(AppModel& model) : m_model(model) {}
  bool Execute() override;

 private:
  AppModel& m_model;
};

// The open task, with all that its type wants.
class CmdSendTask : public UTL::CommandI {
 public:
  explicit CmdSendTask(AppModel& model) : m_model(model) {}
  bool CanExecute() override;
  bool Execute() override;

 private:
  bool ChoosePoints(std::vector<TaskPoint>&) const;
  bool MakeFiles() const;
  bool CheckFiles() const;
  AppModel& m_model;
};

// Gives it back undone.
class CmdRejectTask : public UTL::CommandI {
 public:
  explicit CmdRejectTask(AppModel& model) : m_model(model) {}
  bool CanExecute() override;
  bool Execute() override;

 private:
  AppModel& m_model;
};
}
