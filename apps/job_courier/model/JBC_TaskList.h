#pragma once
#include "brannlib/lists/GUIEx_PropertyTreeIterator.h"
#include "model/JBC_Task.h"

namespace JBC {
class JobListC;

// The tasks that the service has sent, by their numbers.
class TaskListIterator : public GUIEx::PropertyTreeIteratorC {
 public:
  // The answer of the service, whatever prefix it gives its elements. False: it holds no list of tasks, and there are
  // none now.
  bool ReadTasks(std::istream&);
  void SetJobs(const JobListC* jobs) { m_jobs = jobs; }  // where their states are found

  // ---- The current task. A text that is missing is empty

  StringC GetTaskName() const { return GetField("Task_No"); }
  StringC GetTaskDate() const { return GetField("Task_Date"); }
  StringC GetSurveyDueDate() const { return GetField("Survey_Due_Date"); }
  StringC GetAppType() const { return GetField("Task_Type_ID"); }
  StringC GetAppTypeEN() const { return GetField("Task_Type_English"); }
  StringC GetAppTypeAR() const { return GetField("Task_Type_Arabic"); }
  StringC GetZone() const { return GetField("Zone_Name"); }
  StringC GetSector() const { return GetField("Sector_Number"); }
  StringC GetPlot() const { return GetField("Plot_Number"); }
  int GetStatus() const;
  int GetStakedCount() const;
  int GetPointCount() const;
  // False: a coordinate cannot be read; badPoint names it. A height may be missing.
  bool GetPoints(std::vector<TaskPoint>& points, StringC& badPoint) const;

  bool GetElementImage(StringC& url) const override;

 private:
  StringC GetField(const char* name) const { return GetValueAt(QualifyName(name)); }
  std::unique_ptr<PropertyTreeIteratorC> GetPointRows() const;
  const JobListC* m_jobs = nullptr;
};
}
