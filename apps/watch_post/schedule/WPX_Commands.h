#pragma once
#include "schedule/WPX_Scheduler.h"

namespace WPX {
class AppModel;

// Starts the next cycle. While the last one waits for the user it ends that first.
class MeasureSetCmd : public SchedulerCommand {
 public:
  explicit MeasureSetCmd(AppModel& model) : m_model(model) {}
  bool Execute(const ScheduleEvent&) override;

 private:
  AppModel& m_model;
};

// Sets the station up anew, between two cycles.
class MeasureResectionCmd : public SchedulerCommand {
 public:
  explicit MeasureResectionCmd(AppModel& model) : m_model(model) {}
  bool Execute(const ScheduleEvent&) override;

 private:
  AppModel& m_model;
};

// Tries again what could not be sent.
class SendPendingCmd : public SchedulerCommand {
 public:
  explicit SendPendingCmd(AppModel& model) : m_model(model) {}
  bool Execute(const ScheduleEvent&) override;

 private:
  AppModel& m_model;
};

// Restarts the program, unless somebody presses the key of its notice within 30 s.
class ResetCmd : public SchedulerCommand {
 public:
  explicit ResetCmd(AppModel& model) : m_model(model) {}
  bool Execute(const ScheduleEvent&) override;

 private:
  AppModel& m_model;
};
}
