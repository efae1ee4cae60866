#pragma once
#include "checks/HYB_Check.h"

namespace HYB {
// Runs one check on what stands in the model, shows it on a map, and brings it into the job.
class TaskCmd {
 public:
  TaskCmd(const CheckT& check, AppModel& model, GsvCanvas& canvas) : m_check(check), m_model(model), m_canvas(canvas) {}
  const CheckT& GetCheck() const { return m_check; }

  void DrawChoice() const;  // without a result
  bool Run();               // false: something is missing; the results are empty
  void Reset();             // empties the results but for what the user has entered
  // Out of tolerance the user is asked.
  bool ConfirmStore() const;
  // A record of its own each time. False: nothing is stored, and the user knows why.
  bool Store() const;
  // The same on a measured point, in the caller's write.
  bool StoreAt(const ODM::DbTechnicalPointRefC&, const ODM::DbApplicationRefC&) const;

 private:
  GUIEx::GModelQvbPersistence MakeRecord(int kind) const;
  const CheckT& m_check;
  AppModel& m_model;
  GsvCanvas& m_canvas;
};
}
