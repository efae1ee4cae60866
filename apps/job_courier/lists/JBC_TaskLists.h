#pragma once
#include "JBC_Texts.h"
#include "brannlib/lists/GUIEx_VectorListIterator.h"
#include "gui/Controller.h"
#include "lists/JBC_TaskEditor.h"
#include "lists/JBC_TaskTable.h"
#include "model/JBC_AppModel.h"

namespace JBC {
// What both lists have in common: a table, and the editor over it.
class TasksController : public GUI::ControllerC {
 public:
  TasksController(AppModel&, TextTokenT title, unsigned viewArchive);
  void OnActiveControllerClosed(int id, int result) override;
  void OnShown() override;
  void OnControllerClosed(int result) override;

 protected:
  enum { DLG_Tasks = 2, CTL_TaskView = 7, CTL_TaskEditor = 12 };
  void AddTable(GUI::ListIteratorC&, const TaskTablePage::LayoutS&);
  void OpenTaskEditor(TaskController::ModeT);
  void Reload();
  virtual void ReadRows() {}
  virtual void UpdateFunctionKeys() = 0;

  AppModel& m_model;

 private:
  TaskTablePage* m_table = nullptr;
  const unsigned m_viewArchive;
  OBS::ObserverC m_onTable{[this](int event, int) {
    if (event == GUI::EV_TableSelection) UpdateFunctionKeys();
  }};
};

// The tasks that the service has sent. Closes with EC_KEY_CONT when one is open to be staked out.
class TasksJsonController : public TasksController {
 public:
  explicit TasksJsonController(AppModel&);
  void OnF1Pressed() override;
  void OnF2Pressed() override;
  void OnF3Pressed() override;
  void OnF6Pressed() override;
  void OnSHF4Pressed() override;
  void OnSHF5Pressed() override;

 protected:
  void UpdateFunctionKeys() override;

 private:
  void Open(TaskController::ModeT);
  TaskListIterator& m_tasks;
};

// The jobs of tasks that went back to the service.
class TasksDbController : public TasksController {
 public:
  explicit TasksDbController(AppModel&);
  void OnF1Pressed() override;
  void OnF2Pressed() override;
  void OnF4Pressed() override;

 protected:
  void ReadRows() override;
  void UpdateFunctionKeys() override;

 private:
  struct NameT : StringC {
    explicit NameT(const QvbItem& job) : StringC(job.JobName) {}
  };
  class TaskDbListIterator : public GUIEx::VectorListIterator<QvbItem, NameT> {
   public:
    TaskDbListIterator(const JobListC& jobs, std::vector<QvbItem>& rows) : VectorListIterator(&rows), m_jobs(jobs) {}
    bool GetElementImage(StringC& url) const override;

   private:
    const JobListC& m_jobs;
  };
  std::vector<StringC> GetCells() const;

  std::vector<QvbItem> m_rows;
  TaskDbListIterator m_jobs;
};
}
